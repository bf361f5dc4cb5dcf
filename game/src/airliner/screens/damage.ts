// damage.ts: what shots and blows do to a screen, and how that looks on it.

import type { Pen } from '../../core/drawn-texture';
import { chance, randomizer, uniform } from '../../core/random';
import { type Ray, traceStar } from '../fittings/star';
import type { ScreenDamage } from '../records';
import { INK, SIZE } from './page';

/**
 * Keeps a record of a screen's cracks, blots and stray lines, adds to it at each hit and paints it
 * over the page. strike decides by chance what a hit leaves behind and whether the screen dies,
 * while drawDamage only reads the record. Sizes and seeds are stored at the hit, so a redraw gives
 * the same marks.
 */
const LINE_SPREAD = 60; // px from the hit

export const whole = (): ScreenDamage => ({ cracks: [], lines: [], blots: [], hits: 0, dead: false });

// ---- a hit

/** At (x, y) in px. `k`: strength of a blow, which a bullet doesn't need. */
export function strike(dmg: ScreenDamage, x: number, y: number, hole: boolean, k: number): void {
  // A blow counts by its strength: two of 0.5 weigh as much as one bullet.
  dmg.hits += hole ? 1 : k;
  if (hole || k > 0.6 || chance(0.5 * k)) {
    const r = (hole ? 60 : 50 + 80 * k) * uniform(0.7, 1.3);
    dmg.cracks.push({ x, y, r, hole, seed: Math.floor(1e6 * Math.random()) });
  }
  dmg.blots.push({ x, y, r: (hole ? 16 : 22 * k) + uniform(0, 26) });
  // A dead screen still gathers cracks and blots, but must not reach the draw below, which could
  // set dead back to false.
  if (dmg.dead) return;
  if (chance(hole ? 0.75 : 0.4)) breakLines(dmg, y);
  // hits already includes this one: a first bullet kills with a chance of 0.25 + 0.15 = 0.4, a
  // second with 0.55.
  dmg.dead = chance((hole ? 0.25 : 0.08 * k) + 0.15 * dmg.hits); // none outlives a fifth bullet
}

function breakLines({ lines }: ScreenDamage, y: number): void {
  for (let n = Math.floor(uniform(1, 4)); n > 0; n--) {
    lines.push({
      y: y + uniform(-LINE_SPREAD, LINE_SPREAD),
      w: uniform(1, 4),
      a: uniform(0.4, 0.9),
      g: chance(0.5),
    });
  }
}

// ---- its look

/** Over the page. A dead screen shows nothing but its cracks, and a faint glow. */
export function drawDamage(pen: Pen, { blots, lines, cracks, dead }: ScreenDamage): void {
  if (!dead) {
    for (const blot of blots) drawBlot(pen, blot);
    for (const { y, w, a, g } of lines) {
      pen.globalAlpha = a;
      pen.fillStyle = g ? INK.green : INK.white;
      pen.fillRect(0, y, SIZE, w);
    }
    // The pen keeps its alpha, so without this the cracks and the next page would come out faint.
    pen.globalAlpha = 1;
  }
  for (const crack of cracks) drawCrack(pen, crack);
}

export function drawGlow(pen: Pen): void {
  const [middle, r] = [SIZE / 2, 40];
  const glow = pen.createRadialGradient(middle, middle, 0, middle, middle, r);
  glow.addColorStop(0, 'rgba(60, 90, 80, 0.25)');
  glow.addColorStop(1, 'rgba(60, 90, 80, 0)');
  pen.fillStyle = glow;
  pen.fillRect(middle - r, middle - r, 2 * r, 2 * r);
}

function drawBlot(pen: Pen, { x, y, r }: ScreenDamage['blots'][number]): void {
  pen.save();
  pen.translate(x, y);
  pen.scale(1.3, 1);
  const blot = pen.createRadialGradient(0, 0, 0, 0, 0, r);
  blot.addColorStop(0, 'rgba(0, 0, 0, 0.95)');
  blot.addColorStop(1, 'rgba(0, 0, 0, 0)');
  pen.fillStyle = blot;
  pen.beginPath();
  pen.arc(0, 0, r, 0, 2 * Math.PI);
  pen.fill();
  pen.restore();
}

/** Its seed makes it look the same every time. */
function drawCrack(pen: Pen, { x, y, r, hole, seed }: ScreenDamage['cracks'][number]): void {
  // The order of calls to random is part of the look: one more or one fewer changes all that is
  // drawn from it afterwards.
  const random = randomizer(seed || 1);
  const n = 9 + Math.floor(6 * random());
  const rays = Array.from({ length: n }, (_, i) => ray(x, y, r, ((i + 0.6 * random()) / n) * 6.283, random));
  pen.beginPath();
  traceStar(pen, rays);
  // The same path is stroked twice, wide and dark first, so that the thin light line keeps a dark
  // rim.
  for (const [width, color] of [
    [2.2, 'rgba(0, 0, 0, 0.5)'],
    [1, 'rgba(225, 230, 235, 0.75)'],
  ] as const) {
    pen.lineWidth = width;
    pen.strokeStyle = color;
    pen.stroke();
  }
  pen.fillStyle = hole ? 'rgba(5, 5, 6, 0.95)' : 'rgba(200, 205, 210, 0.35)';
  pen.beginPath();
  pen.arc(x, y, hole ? 4 : 7, 0, 2 * Math.PI);
  pen.fill();
}

function ray(x: number, y: number, r: number, start: number, random: () => number): Ray {
  // For r = 60 each of the six steps is 5 to 13 px long, and each turns by up to 0.25 rad.
  const step = (r * (0.5 + 0.8 * random())) / 6;
  const path: Ray = [[x, y]];
  let angle = start;
  for (let i = 0; i < 6; i++) {
    const [fromX, fromY] = path[i];
    angle += 0.5 * (random() - 0.5);
    path.push([fromX + step * Math.cos(angle), fromY + step * Math.sin(angle)]);
  }
  return path;
}
