// thrown.ts: people who fly off a motorbike: how hard they land, and the skin that they leave on the road.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { flat } from '../../core/maths';
import { chance } from '../../core/random';
import type { Moto } from './moto';

export interface Thrown {
  readonly c: Creature;
  t: number; // s since then
  readonly pv: Float32Array; // m/s a substep ago, of each particle
  readonly cd: Float32Array; // s of world time before which it reports no other blow
  rash: number; // scrapes so far
  init: boolean; // `pv` holds speeds
  readonly vmax: number; // m/s: what a solver's jitter adds is no blow
}

const WATCHED = 5; // s
const LEAVES_ALONE = 120; // substeps: they start within the bike's collider
const HARD = 5.5; // m/s
const HARDEST = 30;
const AGAIN = 0.3; // s
const SCRAPES = 3; // m/s
const MOST_SCRAPES = 10;

/** Of somebody who leaves the bike at v m/s. */
export function thrownRec(m: Moto, c: Creature, v = 10): Thrown {
  c.rag.noCar = m;
  c.rag.noCarN = LEAVES_ALONE;
  return {
    c,
    t: 0,
    pv: new Float32Array(c.rag.x.length),
    cd: new Float32Array(c.def.NP),
    rash: 0,
    init: false,
    vmax: v + 3,
  };
}

export function thrownStep({ thrown, game }: Moto, h: number): void {
  for (let k = thrown.length - 1; k >= 0; k--) {
    const one = thrown[k];
    one.t += h;
    if (one.t > WATCHED || !game.creatures.includes(one.c)) thrown.splice(k, 1);
    else follow(one, game.simTime, h);
  }
}

function follow(one: Thrown, now: number, h: number): void {
  const { pv, init, c } = one;
  const { x, px, attached, contact } = c.rag;
  for (let i = 0, o = 0; i < contact.length; i++, o += 3) {
    if (attached[i]) continue;
    const vx = (x[o] - px[o]) / h;
    const vy = (x[o + 1] - px[o + 1]) / h;
    const vz = (x[o + 2] - px[o + 2]) / h;
    if (init && contact[i]) {
      const dx = vx - pv[o];
      const dy = vy - pv[o + 1];
      const dz = vz - pv[o + 2];
      strike(one, i, Math.sqrt(dx * dx + dy * dy + dz * dz), now);
      const along = flat(vx, vz);
      if (along > SCRAPES && one.rash < MOST_SCRAPES && chance(0.6 * h * along)) {
        one.rash++;
        abrasion(c, i, vx, vz, along);
      }
    }
    pv[o] = vx;
    pv[o + 1] = vy;
    pv[o + 2] = vz;
  }
  one.init = true;
}

/** The body reads it once a frame. */
function strike({ c, cd, vmax }: Thrown, i: number, dv: number, now: number): void {
  const v = Math.min(vmax, dv);
  if (v <= HARD || now < cd[i]) return;
  cd[i] = now + AGAIN;
  const { rag } = c;
  if (v <= rag.hitImpact) return;
  rag.hitImpact = Math.min(HARDEST, v);
  rag.hitPart = i;
  c._impactZone = 'ground';
}

const along = new Vector3();

/** Road rash, where particle j slides along (vx, vz) at v m/s. */
export function abrasion(c: Creature, j: number, vx: number, vz: number, v: number): void {
  const { rag, def, phys } = c;
  const x = rag.x[3 * j];
  const y = rag.x[3 * j + 1] - def.RADIUS[j];
  const z = rag.x[3 * j + 2];
  along.set(vx / v, 0, vz / v);
  const w = c.gash(c.nearestBone(x, y, z), x, y, z, 0, -1, 0, along, 0.02 + Math.min(0.04, 0.004 * v), 0.004);
  phys.addBleed('tissue', 'a.abrasion', 0.25 + 0.04 * v, false, w, 0.3);
  c.structVer++;
}
