// thrown.ts: people who fly off a motorbike: how hard they land, and the skin that they leave on the road.

import { Quaternion, Vector3 } from 'three';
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
const LEAVES_ALONE = 3; // substeps, renewed as long as they are in the bike's collider, where they start
const PARTS = 0.8; // m/s: out of it at once would be a kick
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

export function thrownStep(m: Moto, h: number): void {
  const { thrown, game } = m;
  for (let k = thrown.length - 1; k >= 0; k--) {
    const one = thrown[k];
    one.t += h;
    const lies = isWithin(m, one.c, h);
    if (lies) one.c.rag.noCarN = LEAVES_ALONE;
    if (!game.creatures.includes(one.c) || (one.t > WATCHED && !lies)) thrown.splice(k, 1);
    else if (one.t <= WATCHED) follow(one, game.simTime, h);
  }
}

const l = new Vector3(); // in the collider's frame
const back = new Quaternion();

/** Whether any of it is in the bike's collider; it slowly comes out, to the nearer side or upwards. */
function isWithin({ mover }: Moto, { rag, def }: Creature, h: number): boolean {
  const { pos, quat, half } = mover;
  const { x, px, attached } = rag;
  back.copy(quat).conjugate();
  let within = false;
  for (let i = 0, o = 0; i < def.NP; i++, o += 3) {
    if (attached[i]) continue;
    l.fromArray(x, o).sub(pos).applyQuaternion(back);
    const r = def.RADIUS[i];
    const side = half.x + r - Math.abs(l.x);
    const up = half.y + r - l.y;
    if (side <= 0 || up <= 0 || Math.abs(l.y) > half.y + r || Math.abs(l.z) > half.z + r) continue;
    within = true;
    if (side < up) l.set(Math.sign(l.x) * Math.min(side, PARTS * h), 0, 0);
    else l.set(0, Math.min(up, PARTS * h), 0);
    l.applyQuaternion(quat);
    for (let k = 0; k < 3; k++) {
      const by = l.getComponent(k);
      x[o + k] += by;
      px[o + k] += by;
    }
  }
  return within;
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
function abrasion(c: Creature, j: number, vx: number, vz: number, v: number): void {
  const { rag, def, phys } = c;
  const x = rag.x[3 * j];
  const y = rag.x[3 * j + 1] - def.RADIUS[j];
  const z = rag.x[3 * j + 2];
  along.set(vx / v, 0, vz / v);
  const w = c.gash(c.nearestBone(x, y, z), x, y, z, 0, -1, 0, along, 0.02 + Math.min(0.04, 0.004 * v), 0.004);
  phys.addBleed('tissue', 'a.abrasion', 0.25 + 0.04 * v, false, w, 0.3);
  c.structVer++;
}
