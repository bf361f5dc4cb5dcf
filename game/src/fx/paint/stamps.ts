// stamps.ts: the four prints that bodies leave in blood: hand, shoe, paw and wiping fingers. Drawn at start, in memory,
// and the same every time. A print's front points to the right; its grey is the share of the blood that it leaves.

import { DataTexture, LinearFilter, RedFormat } from 'three';
import { clamp } from '../../core/maths';
import { randomizer } from '../../core/random';

const CELL = 256; // px of one print
const WIDTH = 4 * CELL;
const MARGIN = 4; // px around each print that stay clean

type Point = readonly [x: number, y: number];
type Outline = readonly Point[];
type Shade = (x: number, y: number) => number;

/** In the order of `STAMP`, side by side. */
export function makeStamps(): DataTexture {
  const picture = new Picture();
  const random = randomizer(11);
  for (const [cell, draw] of PRINTS.entries()) {
    picture.left = cell * CELL;
    draw(picture, random);
  }
  const texture = new DataTexture(picture.soft(), WIDTH, CELL, RedFormat);
  texture.minFilter = LinearFilter;
  texture.magFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

// ---- the prints, in pixels of their cell from its top left corner

const FINGERS = [
  { dy: -40, length: 54, width: 17, turn: -0.14 },
  { dy: -14, length: 66, width: 19, turn: -0.04 },
  { dy: 12, length: 63, width: 18, turn: 0.05 },
  { dy: 36, length: 48, width: 15, turn: 0.15 },
];

/** t: place along the finger, share: of its length, grey: in the middle. Between the joints nothing is printed. */
const JOINTS = [
  { t: 0.18, share: 0.3, grey: 0.55 },
  { t: 0.55, share: 0.22, grey: 0.6 },
  { t: 0.86, share: 0.17, grey: 0.8 },
];

function hand(picture: Picture, random: () => number): void {
  pad(picture, blob(random, 70, 104, 34, 30, 0.22), 0.75, 0.4); // outer heel of the palm
  pad(picture, blob(random, 72, 150, 32, 30, 0.22), 0.8, 0.4); // base of the thumb
  pad(picture, blob(random, 118, 128, 22, 60, 0.25), 0.7, 0.4); // bases of the fingers
  for (const { dy, length, width, turn } of FINGERS)
    for (const { t, share, grey } of JOINTS) {
      const along = length * t;
      const x = 132 + along * Math.cos(turn);
      const y = 128 + 0.9 * dy + along * Math.sin(turn) + 0.1 * dy * t;
      const across = 0.5 * width * (0.85 + 0.25 * random());
      pad(picture, blob(random, x, y, 0.5 * length * share + 3, across, 0.25, 16, turn), grey, 0.35);
    }
  for (const [t, rx, grey] of [
    [0.35, 15, 0.6],
    [0.8, 13, 0.8],
  ])
    pad(picture, blob(random, 92 + 50 * t, 172 + 40 * t, rx, 11, 0.25, 16, 0.68), grey, 0.35); // thumb

  picture.cut(blob(random, 96, 128, 17, 21, 0.6, 24).outline, 0.6); // hollow of the palm
  for (let dot = 0; dot < 220; dot++) {
    const opacity = 0.2 + 0.6 * random();
    const [x, y] = [30 + 210 * random(), 50 + 170 * random()];
    picture.cut(disc(x, y, 0.8 + 3.5 * random()), opacity);
  }
  picture.cut(crease([108, 168], [70, 140], [92, 92]), 0.75);
  picture.cut(crease([112, 80], [100, 110], [108, 150]), 0.75);
}

function shoe(picture: Picture, random: () => number): void {
  flat(picture, blob(random, 182, 128, 56, 44, 0.04).outline, 0.45);
  flat(picture, blob(random, 64, 128, 44, 38, 0.04).outline, 0.45);
  flat(picture, rectangle(64, 104, 118, 46), 0.4);
  for (let x = 30; x < 240; x += 13) picture.cut(rectangle(x, 70, 5, 116), 0.85); // ribs of the sole
  picture.cut(rectangle(104, 60, 20, 140), 0.9); // the arch
}

function paw(picture: Picture, random: () => number): void {
  pad(picture, blob(random, 100, 128, 34, 40, 0.15, 20), 0.8, 0.45);
  for (const [dx, dy] of [
    [54, -38],
    [70, -13],
    [70, 13],
    [54, 38],
  ])
    pad(picture, blob(random, 100 + dx, 128 + dy, 14, 12, 0.15, 14), 0.8, 0.45);
}

function wipe(picture: Picture, random: () => number): void {
  for (let finger = 0; finger < 4; finger++) {
    const line = 80 + 30 * finger + 6 * (random() - 0.5);
    for (let k = 0; k < 40; k++) {
      const t = k / 40;
      const y = line + 2 * (random() - 0.5);
      const patch = blob(random, 30 + 196 * t, y, 10, 9 * (1 - 0.6 * t), 0.1);
      flat(picture, patch.outline, 0.22 * (1 - 0.5 * t));
    }
  }
}

const PRINTS = [hand, shoe, paw, wipe];

// ---- shapes

interface Blob {
  x: number;
  y: number;
  reach: number; // px, the longer radius
  outline: Outline;
}

/** An ellipse with a jagged edge, turned from +x towards +y. */
function blob(
  random: () => number,
  x: number,
  y: number,
  rx: number,
  ry: number,
  jagged: number,
  corners = 30,
  turn = 0,
): Blob {
  const [three, seven] = [6.28 * random(), 6.28 * random()];
  const [c, s] = [Math.cos(turn), Math.sin(turn)];
  const outline = Array.from({ length: corners + 1 }, (_, i): Point => {
    const a = (2 * Math.PI * i) / corners;
    const waves = 0.35 + 0.25 * Math.sin(3 * a + three) + 0.15 * Math.sin(7 * a + seven) + 0.25 * random();
    const k = 1 - 0.5 * jagged + jagged * waves;
    const [u, v] = [rx * k * Math.cos(a), ry * k * Math.sin(a)];
    return [x + u * c - v * s, y + u * s + v * c];
  });
  return { x, y, reach: Math.max(rx, ry), outline };
}

const rectangle = (x: number, y: number, width: number, height: number): Outline => [
  [x, y],
  [x + width, y],
  [x + width, y + height],
  [x, y + height],
];

const disc = (x: number, y: number, r: number): Outline => arc(x, y, r, 0, 2 * Math.PI);

function arc(x: number, y: number, r: number, from: number, turn: number): Point[] {
  const STEPS = 16;
  return Array.from({ length: STEPS + 1 }, (_, i): Point => {
    const a = from + (turn * i) / STEPS;
    return [x + r * Math.cos(a), y + r * Math.sin(a)];
  });
}

/** A line 2.5 px wide with round ends, along a curve that `pull` bends. */
function crease(from: Point, pull: Point, to: Point): Outline {
  const STEPS = 24;
  const HALF = 1.25;
  const left: Point[] = [];
  const right: Point[] = [];
  let angle = 0;
  for (let i = 0; i <= STEPS; i++) {
    const t = i / STEPS;
    const at = (k: 0 | 1) => (1 - t) ** 2 * from[k] + 2 * t * (1 - t) * pull[k] + t * t * to[k];
    const way = (k: 0 | 1) => (1 - t) * (pull[k] - from[k]) + t * (to[k] - pull[k]);
    angle = Math.atan2(way(1), way(0));
    const [dx, dy] = [-HALF * Math.sin(angle), HALF * Math.cos(angle)];
    left.push([at(0) + dx, at(1) + dy]);
    right.unshift([at(0) - dx, at(1) - dy]);
  }
  const start = Math.atan2(pull[1] - from[1], pull[0] - from[0]);
  return [
    ...left,
    ...arc(...to, HALF, angle + Math.PI / 2, -Math.PI),
    ...right,
    ...arc(...from, HALF, start - Math.PI / 2, -Math.PI),
  ];
}

const grey = (v: number) => Math.floor(255 * clamp(v, 0, 1) + 0.5);

function flat(picture: Picture, outline: Outline, v: number): void {
  const shade = grey(v);
  picture.add(outline, () => shade);
}

/** Skin presses hardest in the middle. */
function pad(picture: Picture, { x, y, reach, outline }: Blob, middle: number, edge: number): void {
  const [a, b, c] = [middle, 0.8 * middle + 0.2 * edge, edge].map(grey);
  picture.add(outline, (px, py) => {
    const t = Math.min(1, Math.hypot(px - x, py - y) / (1.05 * reach));
    return t < 0.6 ? a + ((b - a) * t) / 0.6 : b + ((c - b) * (t - 0.6)) / 0.4;
  });
}

// ---- the picture

const LINES = 4; // per pixel, on which the coverage of its edges is measured
const SOFTNESS = 1.5; // px, standard deviation

class Picture {
  left = 0; // px, of the cell that is drawn into
  private readonly greys = new Float32Array(WIDTH * CELL); // 0..255, from the top

  /** What lies above one another adds up. */
  add(outline: Outline, shade: Shade): void {
    this.cover(outline, (i, share, x, y) => {
      this.greys[i] = Math.min(255, this.greys[i] + share * shade(x, y));
    });
  }

  cut(outline: Outline, opacity: number): void {
    this.cover(outline, (i, share) => {
      this.greys[i] *= 1 - share * opacity;
    });
  }

  /** Softened, and from the bottom, as textures are. */
  soft(): Uint8Array<ArrayBuffer> {
    const greys = blur(blur(this.greys, 1), WIDTH);
    const out = new Uint8Array(WIDTH * CELL);
    for (let y = 0; y < CELL; y++)
      for (let x = 0; x < WIDTH; x++) out[(CELL - 1 - y) * WIDTH + x] = greys[y * WIDTH + x] + 0.5;
    return out;
  }

  /** Calls `mark` for each pixel that a simple outline covers, with the covered share and the pixel's centre. */
  private cover(outline: Outline, mark: (index: number, share: number, x: number, y: number) => void): void {
    const [x0, x1] = extent(outline, 0);
    const [y0, y1] = extent(outline, 1);
    const shares = new Float32Array(CELL);
    for (let y = y0; y < y1; y++) {
      shares.fill(0);
      for (let line = 0; line < LINES; line++) coverLine(outline, y + (line + 0.5) / LINES, shares);
      for (let x = x0; x < x1; x++)
        if (shares[x] > 0) mark(y * WIDTH + this.left + x, shares[x] / LINES, x + 0.5, y + 0.5);
    }
  }
}

/** The pixels of the cell that an outline can reach, from the first to before the last. */
function extent(outline: Outline, axis: 0 | 1): [from: number, to: number] {
  const all = outline.map((p) => p[axis]);
  return [
    Math.max(MARGIN, Math.floor(Math.min(...all))),
    Math.min(CELL - MARGIN, Math.ceil(Math.max(...all))),
  ];
}

/** Adds to each pixel the share of it that lies inside the outline along a horizontal line. */
function coverLine(outline: Outline, y: number, shares: Float32Array): void {
  const crossings: number[] = [];
  for (let i = 0, j = outline.length - 1; i < outline.length; j = i++) {
    const a = outline[j];
    const b = outline[i];
    if (a[1] > y !== b[1] > y) crossings.push(a[0] + ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]));
  }
  crossings.sort((a, b) => a - b);
  for (let k = 0; k + 1 < crossings.length; k += 2) {
    const from = clamp(crossings[k], 0, CELL);
    const to = clamp(crossings[k + 1], 0, CELL);
    for (let x = Math.floor(from); x < to; x++) shares[x] += Math.min(to, x + 1) - Math.max(from, x);
  }
}

/** Between values that lie `step` apart. Beyond the picture's edges it is black, as all prints' margins are. */
function blur(from: Float32Array, step: number): Float32Array {
  const out = new Float32Array(from.length);
  const reach = Math.ceil(3 * SOFTNESS);
  for (let k = -reach; k <= reach; k++) {
    const weight = Math.exp(-0.5 * (k / SOFTNESS) ** 2) / (SOFTNESS * Math.sqrt(2 * Math.PI));
    const last = Math.min(from.length, from.length - k * step);
    for (let i = Math.max(0, -k * step); i < last; i++) out[i] += weight * from[i + k * step];
  }
  return out;
}
