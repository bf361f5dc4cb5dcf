// lens-dirt.ts: smudges, fingerprints and dust on the lens, white on black. They show where light falls on them.

import { CanvasTexture } from 'three';
import { blankCanvas, type Pen } from '../../core/drawn-texture';
import { randomizer } from '../../core/random';

const WIDTH = 512; // px
const HEIGHT = 288;
const FINGERS = [
  [0.78, 0.22],
  [0.18, 0.74],
];

/**
 * Gives null when there is no canvas to draw on. All marks take their numbers from one seeded
 * sequence, so another count or order changes everything drawn after it.
 */
export function lensDirt(): CanvasTexture | null {
  const pen = blankCanvas(WIDTH, HEIGHT);
  if (!pen) return null;
  const rnd = randomizer(517);
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  for (let i = 0; i < 18; i++) smudge(pen, rnd);
  for (const [x, y] of FINGERS) fingerprint(pen, rnd, x * WIDTH, y * HEIGHT);
  for (let i = 0; i < 260; i++) speck(pen, rnd);
  return new CanvasTexture(pen.canvas);
}

type Chance = () => number;

const white = (opacity: number) => `rgba(255,255,255,${opacity})`;

function smudge(pen: Pen, rnd: Chance): void {
  const x = rnd() * WIDTH;
  const y = rnd() * HEIGHT;
  const r = 20 + 90 * rnd();
  const oil = pen.createRadialGradient(x, y, 0, x, y, r);
  oil.addColorStop(0, white(0.08 + 0.18 * rnd()));
  // Fades to nothing at r, so the filled square shows no edges.
  oil.addColorStop(1, white(0));
  pen.fillStyle = oil;
  pen.fillRect(x - r, y - r, 2 * r, 2 * r);
}

function fingerprint(pen: Pen, rnd: Chance, x: number, y: number): void {
  pen.strokeStyle = white(0.14);
  pen.lineWidth = 1.2;
  // Radii go from 3 to 31.8 px in steps of 2.4. Each ridge starts and ends elsewhere and stays an
  // open arc, which keeps the rings from looking drawn with compasses.
  for (let ridge = 0; ridge < 13; ridge++) {
    const r = 3 + 2.4 * ridge;
    pen.beginPath();
    pen.ellipse(x, y, 1.3 * r, r, 0.4, 0.6 * rnd(), Math.PI * (1.4 + 0.5 * rnd()));
    pen.stroke();
  }
}

function speck(pen: Pen, rnd: Chance): void {
  pen.fillStyle = white(0.15 + 0.5 * rnd());
  // Nine in ten specks are one pixel wide, the others 2 to 4.
  const side = rnd() < 0.9 ? 1 : 2 + 2 * rnd();
  pen.fillRect(rnd() * WIDTH, rnd() * HEIGHT, side, side);
}
