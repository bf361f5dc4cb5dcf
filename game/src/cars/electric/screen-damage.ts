// screen-damage.ts: what bullets, fists and bats leave on the screen of an electric car: cracked glass, dark blots where
// its crystal is crushed, and lines of dead pixels. Any blow may be its last.

import type { Pen } from '../../core/drawn-texture';
import { chance, oneOf, randomizer, uniform } from '../../core/random';
import { disc } from './burnt-look';

export const LAYER = { w: 512, h: 320 }; // px

const COLOURS = ['#ff2bd6', '#26ff6a', '#2ce8ff', '#ffffff', '#ff3b30', '#fff23a'];

// Places and lengths in px of the layer
interface Crack {
  readonly x: number;
  readonly y: number;
  readonly r: number;
  readonly hole: boolean;
  readonly seed: number;
}

interface DeadLine {
  readonly vert: boolean;
  readonly p: number; // x of an upright one, y of a level one
  readonly w: number;
  readonly c: string;
  readonly a: number;
}

interface Blot {
  readonly x: number;
  readonly y: number;
  readonly r: number;
}

export interface ScreenDamage {
  readonly cracks: Crack[];
  readonly lines: DeadLine[];
  readonly blots: Blot[];
  hits: number; // each as heavy as it was, a bullet 1
  dead: boolean; // for good, until it is repaired
}

export const unharmed = (): ScreenDamage => ({ cracks: [], lines: [], blots: [], hits: 0, dead: false });

export const isMarked = ({ cracks, lines, blots }: ScreenDamage): boolean =>
  cracks.length + lines.length + blots.length > 0;

/** A blow at (u, v); `s` says how hard a blunt one is. `dark`: the display shows nothing any more. */
export function strikeScreen(
  dmg: ScreenDamage,
  u: number,
  v: number,
  bullet: boolean,
  s: number,
  dark: boolean,
): void {
  const [x, y] = [(u + 0.5) * LAYER.w, (0.5 - v) * LAYER.h];
  dmg.hits += bullet ? 1 : s;
  if (bullet || s > 0.6 || chance(0.5 * s)) {
    const r = (bullet ? 70 : 60 + 90 * s) * uniform(0.7, 1.3);
    dmg.cracks.push({ x, y, r, hole: bullet, seed: Math.floor(uniform(0, 1e6)) });
  }
  dmg.blots.push({ x, y, r: (bullet ? 18 : 25 * s) + uniform(0, 30) });
  if (!dark && chance(bullet ? 0.7 : 0.35 + 0.4 * s)) {
    for (let n = oneOf([1, 2, 3]); n > 0; n--) dmg.lines.push(deadLine(x, y));
  }
  if (chance((bullet ? 0.2 : 0.08 * s) + 0.12 * dmg.hits)) dmg.dead = true;
}

function deadLine(x: number, y: number): DeadLine {
  const vert = chance(0.75);
  const p = vert ? x + uniform(-80, 80) : y + uniform(-50, 50);
  return { vert, p, w: uniform(1, 5), c: oneOf(COLOURS), a: uniform(0.5, 1) };
}

/** A dark display shows its broken glass alone. */
export function drawDamage(pen: Pen, { cracks, lines, blots }: ScreenDamage, dark: boolean): void {
  pen.clearRect(0, 0, LAYER.w, LAYER.h);
  if (!dark) {
    for (const blot of blots) drawBlot(pen, blot);
    for (const line of lines) drawLine(pen, line);
  }
  for (const crack of cracks) drawCrack(pen, crack);
}

function drawBlot(pen: Pen, { x, y, r }: Blot): void {
  const fill = pen.createRadialGradient(0, 0, 0, 0, 0, r);
  fill.addColorStop(0, 'rgba(0,0,0,0.95)');
  fill.addColorStop(0.7, 'rgba(0,0,0,0.7)');
  fill.addColorStop(1, 'rgba(0,0,0,0)');
  pen.save();
  pen.translate(x, y);
  pen.scale(1.3, 1);
  pen.fillStyle = fill;
  disc(pen, 0, 0, r);
  pen.restore();
}

function drawLine(pen: Pen, { vert, p, w, c, a }: DeadLine): void {
  pen.globalAlpha = a;
  pen.fillStyle = c;
  if (vert) pen.fillRect(p, 0, w, LAYER.h);
  else pen.fillRect(0, p, LAYER.w, w);
  pen.globalAlpha = 1;
}

type Ray = readonly (readonly [x: number, y: number])[];

const STROKES = [
  { width: 2.2, colour: 'rgba(0,0,0,0.5)' },
  { width: 1, colour: 'rgba(225,230,235,0.75)' },
];

function drawCrack(pen: Pen, crack: Crack): void {
  const { x, y, hole, seed } = crack;
  const next = randomizer(seed || 1);
  const count = 9 + Math.floor(6 * next());
  const rays = Array.from({ length: count }, (_, i) => crackRay(crack, i / count, 0.6 / count, next));
  for (const { width, colour } of STROKES) {
    pen.lineWidth = width;
    pen.strokeStyle = colour;
    pen.beginPath();
    for (const ray of rays) {
      pen.moveTo(x, y);
      for (const point of ray) pen.lineTo(...point);
    }
    web(pen, rays, next);
    pen.stroke();
  }
  pen.fillStyle = hole ? 'rgba(5,5,6,0.95)' : 'rgba(200,205,210,0.35)';
  disc(pen, x, y, hole ? 4 : 7);
  pen.lineWidth = 1;
  pen.strokeStyle = 'rgba(230,232,236,0.8)';
  pen.beginPath();
  pen.arc(x, y, hole ? 9 : 12, 0, 2 * Math.PI);
  pen.stroke();
}

/** Its points from the middle outwards; it sets out at `turn` of a full circle, or up to `more` beyond. */
function crackRay({ x, y, r }: Crack, turn: number, more: number, next: () => number): Ray {
  let angle = (turn + more * next()) * 6.283;
  const step = (r * (0.5 + 0.8 * next())) / 6;
  const at = [x, y];
  return Array.from({ length: 6 }, () => {
    angle += (next() - 0.5) * 0.5;
    at[0] += step * Math.cos(angle);
    at[1] += step * Math.sin(angle);
    return [at[0], at[1]];
  });
}

/** From ray to ray, a third and two thirds of the way out; some links are missing. */
function web(pen: Pen, rays: readonly Ray[], next: () => number): void {
  for (const i of [1, 3]) {
    rays.forEach((ray, n) => {
      if (next() >= 0.75) return;
      pen.moveTo(...ray[i]);
      pen.lineTo(...rays[(n + 1) % rays.length][i]);
    });
  }
}
