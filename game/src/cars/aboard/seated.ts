// seated.ts: what holds somebody in the seat of a car, and keeps them in its cabin.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Ragdoll } from '../../body/ragdoll/ragdoll';
import type { BodyDef, Particle } from '../../body/shape/body-def';
import { NP, P } from '../../body/skeleton/particles';
import { G } from '../../core/gravity';
import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import type { Car } from '../car';
import { cabGap } from './gaps';
import type { DoorSwing, Rider } from './records';
import { type Room, roomAt, setBack } from './room';

const DAMPING = 12; // 1/s
const FIRM = 3; // x a particle's own mass: it holds its neighbours, too

/** Pulls a particle towards a point of the world with at most `maxF` N, for one substep. Wakes nobody. */
export function seatSpring(
  r: Ragdoll,
  def: BodyDef,
  i: Particle,
  tx: number,
  ty: number,
  tz: number,
  kp: number,
  maxF: number,
): void {
  const { x, px } = r;
  const o = 3 * i;
  const m = FIRM * def.MASS[i];
  const damp = DAMPING * S.sim.physicsHz;
  const fx = m * (kp * (tx - x[o]) - damp * (x[o] - px[o]));
  const fy = m * (kp * (ty - x[o + 1]) - damp * (x[o + 1] - px[o + 1])) + def.MASS[i] * G;
  const fz = m * (kp * (tz - x[o + 2]) - damp * (x[o + 2] - px[o + 2]));
  const f = Math.sqrt(fx * fx + fy * fy + fz * fz);
  const k = f > maxF ? maxF / f : 1;
  r.ext[o] += k * fx;
  r.ext[o + 1] += k * fy;
  r.ext[o + 2] += k * fz;
}

// Where the springs pull, from the middle of the seat's top. A body hangs a little lower.
const PELVIS_UP = 0.17; // m
const PELVIS_BACK = 0.05;
const CHEST_BACK = 0.12;

const at = new Vector3();

/** Pelvis and back. The dead and the unconscious are held at the pelvis alone, and slump. */
export function holdInSeat(car: Car, { c, sl, ws, swing }: Rider): void {
  const { rag, def } = c;
  const holds = holdsItself(c);
  const { ROOT, CHEST, REST } = def;
  const slide = ws.hold?.slide ?? 0;
  const z = swing ? swing.z : sl.z - PELVIS_BACK + slide;
  at.set(swing ? swing.x : sl.x, sl.y + PELVIS_UP, z).applyMatrix4(car.mat);
  seatSpring(rag, def, ROOT, at.x, at.y, at.z, 300, holds ? 2200 : 900);
  if (!holds || CHEST < 0) return;
  const back = ws.hold?.back ?? 0;
  const long = REST[3 * CHEST + 1] - REST[3 * ROOT + 1];
  const up = sl.y + PELVIS_UP + long * Math.cos(back);
  const behind = sl.z - CHEST_BACK + slide - long * Math.sin(back);
  at.set(swing ? swing.cx : sl.x, up, swing ? swing.cz : behind).applyMatrix4(car.mat);
  seatSpring(rag, def, CHEST, at.x, at.y, at.z, 60, 420);
  // Its muscles push against the seat: in the air they could only move its parts against each other, and a body that hangs
  // on two springs would slowly turn about them.
  if (c.state === 'sitchair') rag._air = 1;
}

export const holdsItself = (c: Human): boolean => c.alive && c.phys.conscious > 0.3;

const IS_ARM = new Uint8Array(NP);
for (const i of [P.ELB_L, P.ELB_R, P.FA_L, P.FA_R, P.WRI_L, P.WRI_R, P.HAND_L, P.HAND_R]) IS_ARM[i] = 1;

const l = new Vector3();
const box: Room = { x: 0, y0: 0, y1: 0, z0: 0, z1: 0 };
const TURNS_WITHIN = 0.6; // m along the car
const ARMREST = 0.02; // m that arms sink into the doors

export function keepSeated(car: Car, { c, swing }: Rider, h: number): void {
  const { rag, def } = c;
  const { RADIUS } = def;
  for (let i = 0; i < NP; i++) {
    const r = RADIUS[i];
    l.fromArray(rag.x, 3 * i).applyMatrix4(car.inv);
    roomAt(car, l, r, box);
    box.x += ARMREST;
    if (rag.cabinFloor) loosen(box);
    const fits = l.y >= box.y0 && l.y <= box.y1 && l.z >= box.z0 && l.z <= box.z1;
    const out = Math.abs(l.x) > box.x;
    if (fits && !out) continue;
    if (out && fits && IS_ARM[i] && cabGap(car, l, r)) continue; // a hand out of the window
    if (out && swing && legOut(car, swing, r)) continue;
    l.y = clamp(l.y, box.y0, box.y1);
    l.x = clamp(l.x, -box.x, box.x);
    l.z = clamp(l.z, box.z0, box.z1);
    setBack(car, rag, i, l, h, 0.5);
  }
}

/** A slumped body meets the walls by itself: this box only stops what has been thrown through them. */
function loosen(box: Room): void {
  box.x += THROUGH;
  box.y0 -= THROUGH;
  box.y1 += THROUGH;
  box.z0 -= THROUGH;
  box.z1 += THROUGH;
}

const THROUGH = 0.04; // m

/** Legs that are already out of the door to which somebody turns; `l` is where. */
function legOut(car: Car, swing: DoorSwing, r: number): boolean {
  const hw = car.spec.cab?.hw ?? 0;
  return Math.abs(l.z - swing.z) < TURNS_WITHIN && (Math.abs(l.x) > hw || cabGap(car, l, r));
}
