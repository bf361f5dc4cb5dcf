// flyers.ts: who and what has left the aircraft: the wind takes them astern, past the engines or into them.

import { Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { isPerson } from '../../body/human/person';
import { pull } from '../../core/gravity';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { LooseItem } from '../../world/loose/loose';
import type { Airbus } from '../airliner';
import { rho } from '../flight/atmosphere';
import type { Flyer } from '../records';
import { intakeOn } from './ingestion';

const STEP = 0.01; // s: at 236 m/s an intake is passed in less than a frame
const PERSON = 0.005; // m2/kg, drag
const BOX = 1.05; // drag coefficient
const SPINS = 0.1; // rad2/s2: a thing that turns slower begins to tumble
const TUMBLES = 6; // rad/s
const GONE = { after: 3, behind: -150 }; // s and m
const REACH = 3; // m, bounding sphere of a body that flies

const wind = new Vector3();
const was = new Vector3();
const core = new Vector3();
const part = new Vector3();
const axis = new Vector3();
const turn = new Quaternion();

// ---- leaving

export function eject(a: Airbus, c: Creature): void {
  if (c._abOut) return;
  c._abOut = true;
  a._detach(c);
  const { x, px } = c.rag;
  const k = 3 * c.def.CORE;
  const p = new Vector3().fromArray(x, k);
  const v = new Vector3().fromArray(px, k).sub(p).multiplyScalar(-S.sim.physicsHz);
  v.z += (Math.sign(p.z) || 1) * uniform(4, 12);
  const w = new Vector3().randomDirection().multiplyScalar(uniform(3, 8));
  a.flyers.push({ kind: 'c', c, p, v, w, t: 0, k: PERSON, done: false });
  if (isPerson(c)) c.brain._scream('terror', 1, 3);
}

export function ejectItem(a: Airbus, it: LooseItem): void {
  it.out = true;
  const { p, v, w, half, m } = it;
  v.z += Math.sign(p.z) * uniform(3, 9);
  if (w.lengthSq() <= SPINS) w.randomDirection().multiplyScalar(TUMBLES);
  const area = 4 * Math.max(half.x * half.y, half.y * half.z);
  a.flyers.push({ kind: 'item', it, p, v, w, t: 0, k: (0.5 * area * BOX) / m, done: false });
}

/** Nothing aboard knows the body any more; it is still seen. */
export function detach({ game }: Airbus, c: Creature): void {
  game.detach(c);
  if (isPerson(c) && c.brain.seat?.by === c) c.brain.seat.by = null;
  if (c._abMask) c._abMask.worn = null;
  c._abMask = null;
}

// ---- on the way

/** Once a frame of dt s of world time. */
export function flyers(a: Airbus, dt: number): void {
  for (let i = a.flyers.length - 1; i >= 0; i--) {
    const f = a.flyers[i];
    f.t += dt;
    for (let r = dt; r > 1e-6 && !f.done; r -= STEP) fly(a, f, Math.min(STEP, r));
    if (!f.done) a._flyerPose(f, dt);
    if (f.t > GONE.after || f.p.x < GONE.behind) a._flyerEnd(f);
    if (f.done) a.flyers.splice(i, 1);
  }
}

/** The air outside comes from ahead, as fast as the aircraft flies. */
function fly(a: Airbus, f: Flyer, h: number): void {
  const { p, v, k } = f;
  wind.set(-a.V, 0, 0).sub(v);
  v.addScaledVector(wind, rho(a.alt) * k * wind.length() * h);
  v.y += (a.acc.y - pull()) * h;
  was.copy(p);
  p.addScaledVector(v, h);
  const i = intakeOn(a, was, p);
  if (i >= 0) a._ingest(f, i);
}

export function flyerPose(f: Flyer, dt: number): void {
  const spin = f.w.length();
  turn.identity();
  if (spin > 1e-6) turn.setFromAxisAngle(axis.copy(f.w).divideScalar(spin), spin * dt);
  if (f.kind === 'item') f.it.q.premultiply(turn).normalize();
  else if (f.kind === 'panel') {
    f.d.g.position.copy(f.p);
    f.d.g.quaternion.premultiply(turn).normalize();
  } else if (f.c) poseBody(f.c, f.p);
}

/** Turned about its core by `turn`. What was severed stays where it lies. */
function poseBody(c: Creature, to: Vector3): void {
  const { x, px, x0, detached } = c.rag;
  core.fromArray(x, 3 * c.def.CORE);
  for (let i = 0; i < c.def.NP; i++) {
    if (detached[i]) continue;
    part
      .fromArray(x, 3 * i)
      .sub(core)
      .applyQuaternion(turn)
      .add(to)
      .toArray(x, 3 * i);
  }
  px.set(x);
  x0.set(x);
  c.syncPose();
  if (c.mesh.boundingSphere) c.mesh.boundingSphere.radius = REACH;
}

// ---- the end

export function flyerEnd(a: Airbus, f: Flyer): void {
  if (f.done) return;
  f.done = true;
  if (f.kind === 'item') a.loose.remove(f.it);
  else if (f.kind === 'panel') f.d.g.visible = false;
  else f.c?.dispose();
}
