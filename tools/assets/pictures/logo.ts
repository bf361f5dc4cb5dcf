// logo.ts: the game's name over the title screen: heavy letters with a cut through the whole word, and what runs out of
// it. A dark rim keeps it readable on white.

import { coverage, type Outline, type Point, paint } from './outlines';
import { type Picture, pngFile } from './picture-file';

const WIDTH = 1536;
const HEIGHT = 490;
const LEFT = 44; // px
const TOP = 52;
const ACROSS = 2.18; // px per unit
const DOWN = 3.5;
const SLANT = 0.1; // px to the right for each px up
const GAP = 12; // units between letters
const CLOSER = new Map([
  ['LV', 26],
  ['VA', 14],
]); // units

const CUT_FROM = 318; // px below the top at the left edge
const CUT_RISE = 0.115;
const CUT_WIDTH = 7; // px
const CUT_SHIFT: Point = [13, -4]; // px that the upper half has slid

const RIM = 8; // px
const DARK = [11, 11, 12] as const;
const PALE = [242, 242, 242] as const;
const BLOOD = [190, 14, 24] as const;

/** Outlines in a box 100 units high; a hole runs the other way round. */
const LETTERS: Record<string, readonly (readonly number[])[]> = {
  Q: [
    [16, 0, 68, 0, 84, 10, 84, 90, 68, 100, 16, 100, 0, 90, 0, 10],
    [31, 17, 26, 21, 26, 79, 31, 83, 53, 83, 58, 79, 58, 21, 53, 17],
    [42, 74, 62, 69, 96, 107, 71, 107],
  ],
  U: [[0, 0, 26, 0, 26, 79, 31, 83, 53, 83, 58, 79, 58, 0, 84, 0, 84, 90, 68, 100, 16, 100, 0, 90]],
  I: [[0, 0, 26, 0, 26, 100, 0, 100]],
  L: [[0, 0, 26, 0, 26, 83, 68, 83, 68, 100, 0, 100]],
  V: [[0, 0, 27, 0, 44, 72, 61, 0, 88, 0, 58, 100, 30, 100]],
  A: [
    [30, 0, 58, 0, 88, 100, 61, 100, 57, 84, 31, 84, 27, 100, 0, 100],
    [35, 68, 53, 68, 44, 26],
  ],
  N: [[0, 0, 27, 0, 58, 60, 58, 0, 84, 0, 84, 100, 57, 100, 26, 40, 26, 100, 0, 100]],
  E: [[0, 0, 70, 0, 70, 17, 26, 17, 26, 42, 61, 42, 61, 58, 26, 58, 26, 83, 70, 83, 70, 100, 0, 100]],
};

/** Place, length and radius in px; each starts on a letter. */
const DRIPS: readonly (readonly [x: number, length: number, radius: number])[] = [
  [84, 84, 7],
  [102, 40, 5],
  [286, 52, 6],
  [420, 118, 8],
  [590, 66, 6],
  [790, 96, 7],
  [985, 44, 5.5],
  [1180, 128, 8],
  [1328, 62, 6],
];

export async function make(): Promise<Uint8Array> {
  const picture: Picture = { width: WIDTH, height: HEIGHT, data: new Uint8ClampedArray(4 * WIDTH * HEIGHT) };
  const letters = slice(word([0, 0]), word(CUT_SHIFT));
  const blood = drips(letters);
  paint(picture, grown(letters, RIM), DARK, 0.92);
  paint(picture, grown(blood, 3), DARK, 0.9);
  paint(picture, letters, PALE);
  paint(picture, blood, BLOOD);
  return pngFile(picture);
}

function word([dx, dy]: Point): Float32Array {
  const outlines: Outline[] = [];
  let pen = 0;
  let before = '';
  for (const letter of 'QUILVANE') {
    const at = pen - (CLOSER.get(before + letter) ?? 0);
    before = letter;
    const place = (x: number, y: number): Point => {
      const down = y * DOWN;
      return [LEFT + dx + (at + x) * ACROSS + SLANT * (100 * DOWN - down), TOP + dy + down];
    };
    for (const flat of LETTERS[letter]) {
      outlines.push(flat.flatMap((x, i) => (i % 2 === 0 ? [place(x, flat[i + 1])] : [])));
    }
    pen = at + GAP + Math.max(...LETTERS[letter][0].filter((_, i) => i % 2 === 0));
  }
  return coverage(outlines, WIDTH, HEIGHT);
}

/** px that a point lies below the cut. */
const belowCut = (x: number, y: number) => y - (CUT_FROM - CUT_RISE * x);

function slice(lower: Float32Array, upper: Float32Array): Float32Array {
  return lower.map((below, i) => {
    const depth = belowCut(i % WIDTH, Math.floor(i / WIDTH));
    const open = Math.min(1, Math.max(0, Math.abs(depth) - CUT_WIDTH / 2));
    return open * (depth > 0 ? below : upper[i]);
  });
}

/** The cut is wet, and runs wherever a letter is there to bleed. */
function drips(letters: Float32Array): Float32Array {
  return letters.map((_, i) => {
    const [x, y] = [i % WIDTH, Math.floor(i / WIDTH)];
    const depth = belowCut(x, y);
    const under = Math.round(CUT_FROM - CUT_RISE * x + CUT_WIDTH);
    const wet =
      letters[under * WIDTH + x] * Math.min(1, Math.max(0, CUT_WIDTH / 2 + 2.5 - Math.abs(depth - 2)));
    return DRIPS.reduce((most, drip) => Math.max(most, dripAt(x, depth, drip)), wet);
  });
}

/** Thin on its way, with a heavy drop at its end. */
function dripAt(x: number, depth: number, [at, length, radius]: (typeof DRIPS)[number]): number {
  if (depth < 0 || depth > length + radius + 1) return 0;
  const thin = radius * (0.42 + 0.5 * (1 - depth / length) ** 8 + 0.3 * Math.max(0, depth / length) ** 12);
  const stem = depth <= length ? thin - Math.abs(x - at) : -1;
  const drop = radius - Math.hypot(x - at, (depth - length) * (depth < length ? 0.5 : 1));
  return Math.min(1, Math.max(0, 0.5 + Math.max(stem, drop)));
}

/** What lies within so many pixels of the shape. */
function grown(shape: Float32Array, radius: number): Float32Array {
  const disc: [dx: number, dy: number][] = [];
  for (let dy = -radius; dy <= radius; dy++) {
    for (let dx = -radius; dx <= radius; dx++) {
      if (Math.hypot(dx, dy) <= radius + 0.3) disc.push([dx, dy]);
    }
  }
  const out = new Float32Array(shape.length);
  shape.forEach((value, i) => {
    if (value === 0) return;
    const [x, y] = [i % WIDTH, Math.floor(i / WIDTH)];
    for (const [dx, dy] of disc) {
      const [px, py] = [x + dx, y + dy];
      if (px < 0 || px >= WIDTH || py < 0 || py >= HEIGHT) continue;
      const j = py * WIDTH + px;
      if (value > out[j]) out[j] = value;
    }
  });
  return out;
}
