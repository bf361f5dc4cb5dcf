// covers.ts: what of a body the mosaic has to hide: balls around its wounds and burns, near ones joined into one.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { WOUND } from '../../body/creature/wound-kind';
import type { Wound } from '../../body/creature/wounds';
import type { Mosaic } from './mosaic';

const MOST_WOUND = 0.3; // m, radius up to which balls grow as they join
const MOST_BURN = 0.42;
const LOOP = 0.13; // m around the middle of gut that hangs out
const BURNT = 0.05; // share burnt through that is hidden
const JOINS = 0.75; // of both radii: balls whose centres are that close become one

/** x, y, z, radius and greatest radius of each ball of one body, m. */
const balls = new Float64Array(5 * 256);
let count = 0;

const at = new Vector3();

export function coverInjuries(c: Creature, mosaic: Mosaic): void {
  count = 0;
  for (const w of c.wounds) {
    if (w.detached && w.kind !== WOUND.STUMP) continue; // both faces of a cut are covered
    c.woundWorld(w, at);
    addBall(at.x, at.y, at.z, woundRadius(w), MOST_WOUND);
  }
  for (const { x, out, mesh } of c.viscera) {
    if (!mesh.visible) continue; // with less gore
    const o = 3 * (out >> 1);
    addBall(x[o], x[o + 1], x[o + 2], LOOP, MOST_WOUND);
  }
  if (c.charView) coverBurns(c);
  for (let o = 0; o < 5 * count; o += 5) mosaic.cover(balls[o], balls[o + 1], balls[o + 2], balls[o + 3]);
}

function woundRadius({ kind, hole, slitL = 0.03 }: Wound): number {
  if (kind >= WOUND.DEFECT) return 0.09 + 1.6 * hole;
  if (kind === WOUND.STUMP) return 0.15;
  return kind === WOUND.SLIT ? 0.08 + slitL : 0.075;
}

function coverBurns({ marks: { cons }, rag: { x }, def: { RADIUS } }: Creature): void {
  for (let i = 0; i < cons.length; i++) {
    if (cons[i] < BURNT) continue;
    const r = RADIUS[i] * (1.2 + 0.9 * Math.min(1, 2 * cons[i])) + 0.04;
    addBall(x[3 * i], x[3 * i + 1], x[3 * i + 2], r, MOST_BURN);
  }
}

/** The first ball near enough takes the new one in. */
function addBall(x: number, y: number, z: number, r: number, most: number): void {
  for (let o = 0; o < 5 * count; o += 5) {
    const d = Math.hypot(x - balls[o], y - balls[o + 1], z - balls[o + 2]);
    if (d >= JOINS * (r + balls[o + 3])) continue;
    enclose(o, x, y, z, r, d);
    balls[o + 4] = Math.max(balls[o + 4], most);
    balls[o + 3] = Math.min(balls[o + 3], balls[o + 4]);
    return;
  }
  const o = 5 * count;
  if (o === balls.length) return;
  balls[o] = x;
  balls[o + 1] = y;
  balls[o + 2] = z;
  balls[o + 3] = r;
  balls[o + 4] = most;
  count++;
}

/** Makes the ball at o the smallest one around itself and another, d m away. */
function enclose(o: number, x: number, y: number, z: number, r: number, d: number): void {
  const own = balls[o + 3];
  if (d + r <= own) return;
  const radius = d + own <= r ? r : (d + own + r) / 2;
  const k = d + own <= r ? 1 : (radius - own) / d;
  balls[o] += k * (x - balls[o]);
  balls[o + 1] += k * (y - balls[o + 1]);
  balls[o + 2] += k * (z - balls[o + 2]);
  balls[o + 3] = radius;
}
