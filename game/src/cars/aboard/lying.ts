// lying.ts: people on foot or on the floor of a cabin: its walls, who pulls them out, and when they are out of it.

import { type Matrix4, Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { clamp } from '../../core/maths';
import type { Car } from '../car';
import { REAR_WINDOW, WINDSCREEN } from '../escape/openings';
import { cabGap, inWin } from './gaps';
import type { PullOut } from './records';
import { type Room, roomAt, setBack } from './room';
import { seatSpring } from './seated';

const l = new Vector3();
const chest = new Vector3();

/** `before` takes a point into the car's frame at the start of the substep. */
export function isOutside(car: Car, c: Human, before: Matrix4): boolean {
  const { cab, y1, len } = car.spec;
  if (!cab || (c._boardT ?? 0) > car.game.simTime) return false;
  rootOf(c, l).applyMatrix4(before);
  if (c.extractPull && !c.extractPull.release && l.length() < len) return false; // further away: the car was put elsewhere
  const beside = Math.abs(l.x) > cab.hw + 0.15 && (car._stepAt(l) === null || hangsOut(car, c, before));
  if (!beside && l.z >= cab.z0 - 0.5 && l.z <= cab.z1 + 0.5 && l.y <= y1 + 0.3) return false;
  return !car.spec.car || !reachesIn(car, c, before);
}

/** Fell head first over a bus' doorstep, which would lift the head back up from below. `l`: the hips. */
function hangsOut(car: Car, { state, rag, def }: Human, before: Matrix4): boolean {
  if (state !== 'fallen' || def.CHEST < 0) return false;
  chest.fromArray(rag.x, 3 * def.CHEST).applyMatrix4(before);
  return Math.abs(chest.x) > Math.abs(l.x) && car._stepAt(chest) === null;
}

/** Somebody who is dragged out goes free with the last limb, also with feet under the car; on top of a car that lies on its side nobody is in it. */
function reachesIn({ spec: { cab, y1 } }: Car, { rag, def, extractPull }: Human, before: Matrix4): boolean {
  if (!cab) return false;
  const lies = !extractPull && l.y < cab.floor - SUNK; // `l`: the hips, on the ground; feet may stay on the sill
  for (let i = 0; i < def.NP; i++) {
    if (lies && def.FEET.some((foot) => foot.includes(i))) continue;
    l.fromArray(rag.x, 3 * i).applyMatrix4(before);
    if (
      l.y > cab.floor - SUNK &&
      l.y < y1 &&
      Math.abs(l.x) < cab.hw - 0.02 &&
      l.z > cab.z0 &&
      l.z < cab.z1 + 0.45
    )
      return true;
  }
  return false;
}

export function pullAlong(c: Human, pull: PullOut): void {
  if (pull.until !== undefined && c.time > pull.until) {
    c.extractPull = null; // whoever did it has fallen, or is gone
    return;
  }
  const { rag, def } = c;
  const { x, y, z, kp = 90, f = 700, cx = 0, cy = 0.25, cz = 0, legs, carries = 1 } = pull;
  rag.wake();
  seatSpring(rag, def, def.ROOT, x, y, z, kp, f);
  if (def.CHEST >= 0) seatSpring(rag, def, def.CHEST, x + cx, y + cy, z + cz, 0.7 * kp, 0.6 * f);
  if (!legs) return;
  const kl = 70 * carries;
  const fl = 280 * carries;
  for (const [ankle] of def.FEET) seatSpring(rag, def, ankle, legs.x, legs.y, legs.z, kl, fl);
  if (carries === 1) return;
  const bent = Math.max(y, legs.y) + KNEES_UP;
  for (const knee of KNEES) seatSpring(rag, def, knee, (x + legs.x) / 2, bent, (z + legs.z) / 2, kl, fl);
  // Arms lie on the belly
  for (const [wrist] of def.HANDS) {
    seatSpring(rag, def, wrist, x + cx / 2, y + cy / 2 + ON_BELLY, z + cz / 2, kl, fl);
  }
}

const ON_BELLY = 0.15; // m
const KNEES = [P.KNEE_L, P.KNEE_R];
const KNEES_UP = 0.05; // m: under them it is held, or they would catch behind a sill

const WALL = 0.3; // m, from where a wall may have an opening
const SUNK = 0.05; // m under the floor, which holds bodies by itself
const FALLS_THROUGH = 0.5;

const box: Room = { x: 0, y0: 0, y1: 0, z0: 0, z1: 0 };
const was = new Vector3();

export function keepAboard(car: Car, c: Human, h: number): void {
  const { cab, bus, len } = car.spec;
  if (!cab) return;
  const { rag, def } = c;
  const { RADIUS, NP } = def;
  const { _outside: outside } = c; // through an opening: a shove into the wall doesn't count, or the wall would keep it there
  const cut = c.extractPull?.window ?? c._ex?.mv?.cutWin ?? -1;
  for (let i = 0; i < NP; i++) {
    if (rag.rideOut?.[i]) continue; // the colliders hold it from outside
    const r = RADIUS[i];
    l.fromArray(rag.x, 3 * i).applyMatrix4(car.inv);
    if (cut >= 0 && inWin(car, l, cut, r)) continue;
    const gap = Math.abs(l.x) > cab.hw - WALL && cabGap(car, l, r);
    if (gap && Math.abs(l.x) > cab.hw) {
      if (outside) outside[i] = 1;
      continue; // the world and the car's colliders take over
    }
    if (outside?.[i]) {
      was.fromArray(rag.px, 3 * i).applyMatrix4(car.inv);
      if (Math.abs(was.x) > cab.hw) {
        if (!gap) holdOut(car, c, i, r);
        else if (!bus && l.y < cab.floor) {
          l.x = was.x; // so does the sill
          l.applyMatrix4(car.mat).toArray(rag.x, 3 * i);
        }
        continue;
      }
      outside[i] = 0;
    }
    roomAt(car, l, r, box);
    if (cut >= 0 || c.extractPull) box.x = cab.hw - r; // it has to get past the window's frame
    if (cut === WINDSCREEN) box.z1 = len / 2;
    else if (cut === REAR_WINDOW) box.z0 = -len / 2;
    const { x, y, z } = l;
    if (y < box.y0 - SUNK && y > cab.floor - FALLS_THROUGH) l.y = box.y0;
    if (!gap) {
      if (!bus) l.y = Math.min(l.y, box.y1);
      l.x = clamp(x, -box.x, box.x);
    }
    l.z = clamp(z, box.z0, box.z1);
    if (l.x !== x || l.y !== y || l.z !== z) setBack(car, rag, i, l, h, 0.6);
  }
}

/** Marks what of somebody who comes aboard is still out of the cabin's walls. */
export function markOutside(car: Car, c: Human): void {
  const { cab } = car.spec;
  const { rag, def } = c;
  c._outside = new Uint8Array(def.NP);
  for (let i = 0; cab && i < def.NP; i++) {
    c._outside[i] = Number(Math.abs(l.fromArray(rag.x, 3 * i).applyMatrix4(car.inv).x) > cab.hw);
  }
}

/** The wall holds it from outside. */
function holdOut({ spec: { cab }, mat }: Car, { rag }: Human, i: number, r: number): void {
  if (!cab) return;
  const out = cab.hw + r;
  if (Math.abs(l.x) >= out || l.z < cab.z0 - 0.3 || l.z > cab.z1 + 0.5) return;
  l.x = was.x < 0 ? -out : out;
  l.applyMatrix4(mat).toArray(rag.x, 3 * i);
}
