// handwriting.ts: writes and draws on a canvas as if by hand with a marker. Sizes in canvas pixels; everything wavers by
// chance that repeats with its seed.

import { congruential } from '../../core/random';

export type Ink = CanvasRenderingContext2D;

/** A line that stands on the board, for marks drawn on it. */
export interface Line {
  x: number; // where its baseline begins
  y: number;
  px: number; // font size
  rot: number; // rad
  w: number;
  at: number[]; // offset along the line of each character's boundaries
  seed: number;
}

const FONTS = '"Marker Felt", "Segoe Print", "Comic Sans MS", "Chalkboard SE", "Bradley Hand", cursive';

/** Shrinks to `maxW`, so that another font never pushes text off the board. */
export function write(
  c: Ink,
  text: string,
  x: number,
  y: number,
  size: number,
  color: string,
  rot = 0,
  seed = 1,
  maxW = Number.POSITIVE_INFINITY,
): Line {
  const px = fitted(c, text, size, maxW);
  const random = congruential(seed);
  const at = [0];
  let w = 0;
  c.save();
  c.translate(x, y);
  c.rotate(rot);
  c.fillStyle = color;
  c.textBaseline = 'alphabetic';
  for (const letter of text) {
    c.fillText(letter, w, (random() - 0.5) * 0.07 * px);
    w += c.measureText(letter).width;
    at.push(w);
  }
  c.restore();
  return { x, y, px, rot, w, at, seed };
}

/** Sets the font and returns its size. */
function fitted(c: Ink, text: string, size: number, maxW: number): number {
  c.font = `${size}px ${FONTS}`;
  const wide = widthOf(c, text);
  if (wide <= maxW) return size;
  const px = (size * maxW) / wide;
  c.font = `${px}px ${FONTS}`;
  return px;
}

/** Letter by letter, as it is written: without the font's own kerning. */
function widthOf(c: Ink, text: string): number {
  let w = 0;
  for (const letter of text) w += c.measureText(letter).width;
  return w;
}

export function measure(c: Ink, text: string, size: number): number {
  c.font = `${size}px ${FONTS}`;
  return widthOf(c, text);
}

// ---- marks on a line; `from` and `to` count its boundaries

function onLine(c: Ink, line: Line, color: string, width: number, draw: () => void): void {
  c.save();
  c.translate(line.x, line.y);
  c.rotate(line.rot);
  stroke(c, color, width, draw);
  c.restore();
}

function stroke(c: Ink, color: string, width: number, draw: () => void): void {
  c.strokeStyle = color;
  c.lineWidth = width;
  c.lineCap = c.lineJoin = 'round';
  c.beginPath();
  draw();
  c.stroke();
}

/** A loop that overshoots: its ends don't meet. */
export function circle(c: Ink, line: Line, color: string, from = 0, to = line.at.length - 1): void {
  const random = congruential(line.seed * 7 + 3);
  const { px, at } = line;
  const [a, b] = [at[from], at[to]];
  const start = -2.6 + 0.3 * random();
  onLine(c, line, color, 0.075 * px, () => {
    for (let i = 0; i <= 64; i++) {
      const angle = start + (i / 64) * 2.15 * Math.PI;
      const k = 1 + (random() - 0.5) * 0.025 + 0.06 * (i / 64);
      const x = (a + b) / 2 + k * ((b - a) / 2 + 0.5 * px) * Math.cos(angle);
      c.lineTo(x, -0.32 * px + k * 0.82 * px * Math.sin(angle));
    }
  });
}

export function underline(
  c: Ink,
  line: Line,
  color: string,
  twice = false,
  from = 0,
  to = line.at.length - 1,
): void {
  const { px, at } = line;
  const once = (seed: number, lower: number, later: number): void => {
    const random = congruential(seed * 7 + 3);
    const a = at[from] - 0.1 * px + later;
    const b = at[to] + 0.15 * px;
    onLine(c, line, color, 0.07 * px, () => {
      for (let i = 0; i <= 12; i++) {
        const y = 0.2 * px + lower + (random() - 0.5) * 0.06 * px + (0.05 * px * i) / 12;
        c.lineTo(a + ((b - a) * i) / 12, y);
      }
    });
  };
  once(line.seed, 0, 0);
  if (twice) once(line.seed + 13, 0.17 * px, 0.2 * px);
}

export function scribble(c: Ink, line: Line, color: string, from = 0, to = line.at.length - 1): void {
  const random = congruential(line.seed * 7 + 3);
  const { px, at } = line;
  const a = at[from] - 0.05 * px;
  const b = at[to] + 0.05 * px;
  const n = Math.max(10, Math.round((b - a) / (0.08 * px)));
  onLine(c, line, color, 0.12 * px, () => {
    c.moveTo(a, -0.3 * px);
    for (let i = 1; i <= n; i++) {
      const x = a + ((b - a) * i) / n + (random() - 0.5) * 0.05 * px;
      c.lineTo(x, (i % 2 ? -0.7 : 0.05) * px + (random() - 0.5) * 0.1 * px);
    }
    for (const y of [-0.45 * px, -0.2 * px]) {
      c.moveTo(a, y);
      c.lineTo(b, y + (random() - 0.5) * 0.08 * px);
    }
  });
}

// ---- anywhere

export function arrow(
  c: Ink,
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  color: string,
  width = 4,
): void {
  const mx = (x0 + x1) / 2 + 0.15 * (y1 - y0);
  const my = (y0 + y1) / 2 - 0.15 * (x1 - x0);
  const way = Math.atan2(y1 - my, x1 - mx);
  stroke(c, color, width, () => {
    c.moveTo(x0, y0);
    c.quadraticCurveTo(mx, my, x1, y1);
    for (const side of [-0.45, 0.45]) {
      c.moveTo(x1, y1);
      c.lineTo(x1 - 4.5 * width * Math.cos(way + side), y1 - 4.5 * width * Math.sin(way + side));
    }
  });
}

/** Drawn in one go, and left open. */
export function heart(c: Ink, x: number, y: number, s: number, color: string): void {
  stroke(c, color, 0.14 * s, () => {
    c.moveTo(x, y + 0.35 * s);
    c.bezierCurveTo(x - 0.9 * s, y - 0.2 * s, x - 0.45 * s, y - 0.85 * s, x, y - 0.35 * s);
    c.bezierCurveTo(x + 0.45 * s, y - 0.85 * s, x + 0.95 * s, y - 0.15 * s, x + 0.04 * s, y + 0.38 * s);
  });
}

/** What an eraser leaves of older writing. */
export function ghosts(c: Ink, seed: number): void {
  const random = congruential(seed);
  for (let i = 0; i < 14; i++) {
    c.save();
    c.fillStyle = `rgba(120, 126, 134, ${0.025 + 0.03 * random()})`;
    c.translate(random() * c.canvas.width, random() * c.canvas.height);
    c.rotate((random() - 0.5) * 0.3);
    const left = -120 - 200 * random();
    const top = -18 - 20 * random();
    const wide = 240 + 400 * random();
    c.fillRect(left, top, wide, 36 + 40 * random());
    c.restore();
  }
}
