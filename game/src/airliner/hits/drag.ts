// drag.ts: sticks, levers and loose things in the hand of the drag tool.

import { Quaternion, Vector3 } from 'three';
import { clamp, wrapPi } from '../../core/maths';
import type { LooseItem } from '../../world/loose/loose';
import type { Airbus } from '../airliner';
import type { PlaneGrab, SideStick, ThrustLever } from '../records';
import { CL_DETENT } from '../state';
import { passes } from './sphere';

const STICK = 0.07; // m, radius in which it is found
const LEVER = 0.06;
const FULL = 0.12; // m from its pivot at which a stick is pushed all the way
const SNAPS = 0.03; // rad from the detent
const PULL = 12; // 1/s
const HEAVY = 40; // kg: lighter things follow the hand at once
const TURN = { rate: 8, most: 4 }; // 1/s and rad/s, of a trolley

const held = new Vector3();
const wanted = new Vector3();
const ahead = new Vector3();
const back = new Quaternion();

export function dragPick(a: Airbus, o: Vector3, d: Vector3, reach: number): PlaneGrab | null {
  let grab: PlaneGrab | null = null;
  for (const s of a.sticks) {
    const t = passes(o, d, reach, s.top, STICK);
    if (t >= 0 && t < (grab?.t ?? Number.POSITIVE_INFINITY)) grab = { kind: 'stick', s, t };
  }
  for (const L of a.levers) {
    const t = passes(o, d, reach, L.top, LEVER);
    if (t >= 0 && t < (grab?.t ?? Number.POSITIVE_INFINITY)) grab = { kind: 'lever', L, t };
  }
  const thing = a.loose.ray(o, d, grab?.t ?? reach);
  if (!thing) return grab;
  const { it, t } = thing;
  const lp = new Vector3().copy(d).multiplyScalar(t).add(o).sub(it.p);
  return { kind: 'item', it, t, lp: lp.applyQuaternion(back.copy(it.q).conjugate()) };
}

/** Returns the point that is held. */
export function dragPull(a: Airbus, g: PlaneGrab, target: Vector3, dt: number): Vector3 {
  if (g.kind === 'stick') return moveStick(g.s, target);
  if (g.kind === 'lever') return moveLever(a, g.L, target);
  const { it } = g;
  a.loose.wake(it);
  if (g.yaw0 === undefined) {
    g.yaw0 = yawOf(it) - a.game.player.yaw;
    if (it.kind === 'cart' && it.brake) {
      it.brake = false;
      a.game.audio.click(0.4);
    }
  }
  held.copy(g.lp).applyQuaternion(it.q).add(it.p);
  const cart = it.kind === 'cart';
  const share = Math.min(1, PULL * dt * (cart ? 1 : Math.min(1, HEAVY / it.m)));
  it.v.lerp(wanted.subVectors(target, held).multiplyScalar(PULL), share);
  if (cart) {
    const off = wrapPi(a.game.player.yaw + g.yaw0 - yawOf(it));
    it.w.set(0.9 * it.w.x, clamp(TURN.rate * off, -TURN.most, TURN.most), 0.9 * it.w.z);
  } else it.w.multiplyScalar(0.92);
  return held;
}

/** rad, of its own +X. */
function yawOf({ q }: LooseItem): number {
  ahead.set(1, 0, 0).applyQuaternion(q);
  return Math.atan2(-ahead.z, ahead.x);
}

function moveStick(s: SideStick, { x, z }: Vector3): Vector3 {
  s.ix = clamp((z - s.z) / FULL, -1, 1);
  s.iy = clamp((s.x - x) / FULL, -1, 1);
  Object.assign(s, { held: true, pilot: false, vx: 0, vy: 0 });
  return held.copy(s.top);
}

function moveLever(a: Airbus, L: ThrustLever, { x, y }: Vector3): Vector3 {
  a.levRet = false;
  a.apOff(true);
  L.ang = clamp(Math.atan2(x - L.x, Math.max(0.02, y - L.y)), L.min, L.max);
  if (Math.abs(L.ang - CL_DETENT) < SNAPS) L.ang = CL_DETENT;
  return held.copy(L.top);
}

/** A stick springs back, a lever stays, a thing flies on. */
export function dragRelease(g: PlaneGrab): void {
  if (g.kind === 'stick') g.s.held = false;
}
