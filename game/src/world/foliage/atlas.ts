// atlas.ts: the picture of leaves from which all plants are cut: twigs on the left, a bush at the top right, grass below it.

import type { CanvasTexture } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { once } from '../../core/once';
import { randomizer } from '../../core/random';
import type { Region } from './shapes';

/**
 * `uv` counts v from the bottom, the canvas counts y from the top: the bush, painted at y 0 to
 * 256, therefore has v from 0.5 to 1.
 */
export const UV_LEAF: Region = { uv: [0, 0, 0.5, 1], painted: [-1, -0.86, 0.94, 0.54] };
export const UV_BUSH: Region = { uv: [0.5, 0.5, 1, 1], painted: [-0.52, -1, 0.53, 1] };
export const UV_GRASS: Region = { uv: [0.5, 0, 1, 0.5], painted: [-0.57, -1, 0.53, 1] };

/**
 * The painters below use pixel numbers that fit this size; another one needs them changed too.
 */
export const SIZE = { w: 1024, h: 512 }; // px

/** Null without a page. */
export const leafPicture = once((): CanvasTexture | null => {
  const g = blankCanvas(SIZE.w, SIZE.h);
  if (!g) return null;
  // All three painters draw from this one generator in turn, so one more random number taken in
  // `twigs` changes the bush and the grass as well.
  const rnd = randomizer(11);
  g.lineCap = 'round';
  within(g, 0, 0, 512, 512, () => twigs(g, rnd));
  within(g, 512, 0, 512, 256, () => bush(g, rnd));
  within(g, 512, 256, 512, 256, () => grass(g, rnd));
  const picture = textureOf(g, 4);
  picture.premultiplyAlpha = true; // between a leaf and nothing its colour would be mixed with black
  return picture;
});

/** Nothing reaches over into the neighbour's part. */
function within(g: Pen, x: number, y: number, w: number, h: number, draw: () => void): void {
  // A clip can only shrink the one before: without `restore` the second part would be cut to
  // nothing.
  g.save();
  g.beginPath();
  g.rect(x, y, w, h);
  g.clip();
  draw();
  g.restore();
}

/** A muted green. Lightness from `base` up, %. */
function green(rnd: () => number, base: number): string {
  return `hsl(${86 + 26 * rnd()} ${30 + 22 * rnd()}% ${base + 16 * rnd()}%)`;
}

/** From its stalk at (x, y) in the direction `a`. `wide` is half its width. */
function leaf(g: Pen, x: number, y: number, a: number, long: number, wide: number, color: string): void {
  g.save();
  g.translate(x, y);
  g.rotate(a);
  g.beginPath();
  g.moveTo(0, 0);
  // A quadratic curve bulges only half as far as its control point lies: with `wide` at 20 the
  // leaf reaches 10 px to either side of its rib.
  g.quadraticCurveTo(0.45 * long, wide, long, 0);
  g.quadraticCurveTo(0.45 * long, -wide, 0, 0);
  g.fillStyle = color;
  g.fill();
  g.beginPath();
  g.moveTo(0.05 * long, 0);
  g.lineTo(0.9 * long, 0);
  g.strokeStyle = 'rgba(40,60,20,0.35)';
  g.lineWidth = Math.max(1, 0.12 * wide);
  g.stroke();
  g.restore();
}

function twigs(g: Pen, rnd: () => number): void {
  for (let k = 0; k < 5; k++) {
    const x = 256 + 40 * (rnd() - 0.5);
    // Canvas y points down, so minus a quarter turn is upwards. The five branches fan out 0.42 rad
    // apart, from -0.84 to 0.84 rad about it, each off by up to 0.1.
    const a = -Math.PI / 2 + (k - 2) * 0.42 + 0.2 * (rnd() - 0.5);
    branch(g, rnd, x, 456, a, 170 + 50 * rnd(), 6, true);
  }
  // Its middle would have a hole
  for (let i = 0; i < 40; i++) {
    const a = 2 * Math.PI * rnd();
    const d = 150 * rnd();
    const way = 2 * Math.PI * rnd();
    const [x, y] = [256 + d * Math.cos(a), 256 + 0.9 * d * Math.sin(a)];
    leaf(g, x, y, way, 40 + 26 * rnd(), 13 + 7 * rnd(), green(rnd, 26));
  }
}

function branch(
  g: Pen,
  rnd: () => number,
  x: number,
  y: number,
  a: number,
  long: number,
  thick: number,
  parts: boolean,
): void {
  const along = (k: number) => [x + k * long * Math.cos(a), y + k * long * Math.sin(a)] as const;
  g.strokeStyle = '#6b5a45';
  g.lineWidth = thick;
  g.beginPath();
  g.moveTo(x, y);
  g.lineTo(...along(1));
  g.stroke();
  const nodes = 4 + Math.floor(3 * rnd());
  for (let i = 1; i <= nodes; i++) {
    // The 0.4 keeps the last pair off the tip, which gets a leaf of its own: with 4 nodes that
    // pair sits at 4 / 4.4 = 0.91 of the length.
    const at = along(i / (nodes + 0.4));
    for (const side of [-1, 1]) {
      if (rnd() >= 0.85) continue;
      const way = a + side * (0.6 + 0.5 * rnd());
      leaf(g, ...at, way, 46 + 30 * rnd(), 15 + 8 * rnd(), green(rnd, 30));
    }
  }
  leaf(g, ...along(1), a + 0.3 * (rnd() - 0.5), 52 + 22 * rnd(), 17 + 6 * rnd(), green(rnd, 32));
  if (!parts) return;
  for (const side of [-1, 1]) {
    // `false` ends the recursion after one level: a branch of 200 px gets two of 120 px.
    branch(g, rnd, ...along(0.45), a + side * (0.5 + 0.4 * rnd()), 0.6 * long, 0.65 * thick, false);
  }
}

function bush(g: Pen, rnd: () => number): void {
  for (let i = 0; i < 260; i++) {
    const a = 2 * Math.PI * rnd();
    // The square root spreads the leaves evenly over the disc; a plain `rnd()` would crowd them in
    // the middle.
    const d = 118 * Math.sqrt(rnd());
    const way = 2 * Math.PI * rnd();
    const [x, y] = [768 + d * Math.cos(a), 128 + d * Math.sin(a)];
    leaf(g, x, y, way, 18 + 12 * rnd(), 7 + 4 * rnd(), green(rnd, 24));
  }
}

function grass(g: Pen, rnd: () => number): void {
  for (let i = 0; i < 70; i++) {
    const x = 768 + 140 * (rnd() - 0.5);
    const h = 120 + 120 * rnd();
    const lean = 180 * (rnd() - 0.5);
    g.lineWidth = 3 + 4 * rnd();
    g.strokeStyle = `hsl(${80 + 30 * rnd()} ${28 + 25 * rnd()}% ${26 + 22 * rnd()}%)`;
    g.beginPath();
    // Strokes are up to 7 px wide with round ends, so a root at 508 reaches down to 511.5 and
    // stays inside its part, which ends at 512.
    g.moveTo(x, 508);
    g.quadraticCurveTo(x + 0.2 * lean, 508 - 0.6 * h, x + lean, 508 - h);
    g.stroke();
  }
}
