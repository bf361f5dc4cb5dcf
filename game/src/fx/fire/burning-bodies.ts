// burning-bodies.ts: the flames on people and animals who burn, and how fire gets onto them. How it burns on a body is the
// body's own matter.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { comeNear, isThere, lookInto } from './body-boxes';
import type { FireFX } from './fire-fx';
import type { FirePatch } from './patches';

const PASSES_ON = 0.3; // s of fuel: what is about to burn out lights nobody
const TOUCH = 0.04; // m

const at = new Vector3();

// ---- flames

const LASTS = 0.5; // s, in the mean
const MOST = 1200; // flames on all bodies; where they would be more, there are fewer and larger ones
const CARRIED = 0.8; // of the body's speed: without it, who runs would leave the flames behind

export function flameBodies(fire: FireFX, dt: number, creatures: readonly Creature[]): void {
  let wanted = 0;
  for (let n = 0; n < creatures.length; n++) {
    if (creatures[n].burning === 0) continue;
    const { fuel } = creatures[n];
    for (let i = 0; i < fuel.length; i++) wanted += LASTS * rate(fuel[i]);
  }
  if (wanted === 0) return;
  const share = Math.min(1, MOST / wanted);
  const larger = 1 / Math.sqrt(share);
  for (const c of creatures) {
    if (c.burning === 0) continue;
    for (let i = 0; i < c.fuel.length; i++) {
      if (chance(dt * share * rate(c.fuel[i]))) flame(fire, c, i, larger);
    }
  }
}

const rate = (fuel: number) => (fuel > 0 ? 14 + 4 * fuel : 0); // flames a second

function flame({ flames, smoke }: FireFX, { rag, def }: Creature, i: number, larger: number): void {
  const o = 3 * i;
  const r = def.RADIUS[i];
  const x = rag.x[o] + uniform(-0.5, 0.5) * r;
  const y = rag.x[o + 1] + uniform(-0.3, 0.7) * r;
  const z = rag.x[o + 2] + uniform(-0.5, 0.5) * r;
  const root = 3 * def.ROOT;
  const taken = CARRIED * S.sim.physicsHz;
  const vx = uniform(-0.15, 0.15) + taken * (rag.x[root] - rag.px[root]);
  const vz = uniform(-0.15, 0.15) + taken * (rag.x[root + 2] - rag.px[root + 2]);
  flames.spawn(
    x,
    y,
    z,
    vx,
    uniform(0.5, 1),
    vz,
    larger * (0.08 + 1.1 * r),
    0.45,
    uniform(0.35, 0.65),
    1,
    2.4,
  );
  if (chance(0.12)) smoke.spawn(x, rag.x[o + 1] + 0.4, z, 0, 0.9, 0, 0.25, 0.6, 3, 0.8, 0.3);
}

// ---- from a patch

const TOP = 0.9; // m above the patch, as far as its heat reaches
const FLAMES_TOP = 0.35; // m

export function burnWhoStandsIn({ x, y, z, r }: FirePatch, dt: number, creatures: readonly Creature[]): void {
  lookInto(x - r, y - 0.1, z - r, x + r, y + TOP, z + r);
  for (let n = 0; n < creatures.length; n++) {
    if (!isThere(n)) continue;
    const c = creatures[n];
    const { rag, def } = c;
    if (c.invuln) continue;
    for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
      const above = rag.x[o + 1] - y;
      if (above < -0.1 || above > TOP || rag.attached[i]) continue;
      if ((rag.x[o] - x) ** 2 + (rag.x[o + 2] - z) ** 2 > r * r) continue;
      c.marks.addHeat(i, 0.05 * dt * (1 - Math.max(0, above) / TOP));
      if (above < FLAMES_TOP && chance(1.5 * dt)) c.ignite(i, 0.4);
    }
  }
}

// ---- from body to body, and to doors

export function spreadFire({ game }: FireFX, dt: number, creatures: readonly Creature[]): void {
  for (let n = 0; n < creatures.length; n++) {
    const c = creatures[n];
    if (c.burning === 0) continue;
    for (let m = 0; m < creatures.length; m++) {
      const d = creatures[m];
      if (d === c || d.invuln || !comeNear(n, m, TOUCH)) continue;
      if (passOn(c, d, m, dt)) d.brain?.onTrauma(0.3);
    }
    if (game.doors) lightDoors(c, game.doors, dt);
  }
}

/** True when d, the m-th body, has caught fire. */
function passOn(c: Creature, d: Creature, m: number, dt: number): boolean {
  const { x } = c.rag;
  let lit = false;
  for (let i = 0; i < c.fuel.length; i++) {
    if (c.fuel[i] < PASSES_ON || c.rag.attached[i]) continue;
    const r = c.def.RADIUS[i] + TOUCH;
    const o = 3 * i;
    lookInto(x[o] - r, x[o + 1] - r, x[o + 2] - r, x[o] + r, x[o + 1] + r, x[o + 2] + r);
    if (!isThere(m)) continue;
    for (let j = 0; j < d.fuel.length; j++) {
      if (d.fuel[j] > 0 || d.rag.attached[j] || !touch(c, i, d, j)) continue;
      d.marks.addHeat(j, 0.05 * dt);
      if (!chance(1.2 * dt)) continue;
      d.ignite(j, 0.5);
      lit = true;
    }
  }
  return lit;
}

function touch(c: Creature, i: number, d: Creature, j: number): boolean {
  const p = c.rag.x;
  const q = d.rag.x;
  const a = 3 * i;
  const b = 3 * j;
  const reach = c.def.RADIUS[i] + d.def.RADIUS[j] + TOUCH;
  return (p[a] - q[b]) ** 2 + (p[a + 1] - q[b + 1]) ** 2 + (p[a + 2] - q[b + 2]) ** 2 <= reach ** 2;
}

function lightDoors(c: Creature, doors: NonNullable<FireFX['game']['doors']>, dt: number): void {
  for (let i = 0; i < c.fuel.length; i++) {
    if (c.fuel[i] < PASSES_ON) continue;
    at.fromArray(c.rag.x, 3 * i);
    for (const piece of doors.list) doors.touchFire(piece, at, c.def.RADIUS[i], dt);
  }
}
