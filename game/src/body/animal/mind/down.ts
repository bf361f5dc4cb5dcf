// down.ts: an animal on the ground: it waits, gets up, drags itself along, or writhes where it is pinned.

import { Vector3 } from 'three';
import { flat } from '../../../core/maths';
import { heldDown } from '../../biting/attack';
import { isAdrift } from '../../ragdoll/rest';
import type { Animal } from '../animal';
import { isFalling } from '../fall';
import { Q } from '../quadruped/particles';
import { USELESS } from '../states';
import type { AnimalBrain } from './animal-brain';
import { lookOver } from './goals';
import { fearOfPain } from './threat';

const TRIES = 5; // to stand up

export function fallen(b: AnimalBrain): void {
  const { a } = b;
  const { phys, stateT } = a;
  if (b.knowsThreat) lookOver(a, b.threat, 0.8);
  if (a.grabbed || heldDown(a) || isFalling(a) || stateT < 1.2 + 1.5 * b.attempts) return;
  if (canDrag(a) && phys.conscious > 0.6 && b.fear > 0.3 && !a.pinned) a.setState('drag');
  else if (canRise(a) && b.attempts < TRIES) a.setState('getup');
}

/** On exactly two legs. */
export function canDrag({ caps }: Animal): boolean {
  let useless = 0;
  let strong = 0;
  for (const leg of caps.leg) {
    if (leg < USELESS) useless++;
    else if (leg > 0.5) strong++;
  }
  return useless === 2 && strong === 2;
}

export function canRise({ caps, phys }: Animal): boolean {
  let good = 0;
  for (const leg of caps.leg) if (leg > 0.45) good++;
  return good >= 3 && phys.conscious > 0.62 && phys.vf > 0.62;
}

export function getUp(b: AnimalBrain): void {
  const { a } = b;
  if (isAdrift(a.rag) || hasLostGround(a)) a.setState('fallen');
  else if (a.loco.mode === 'stand') {
    b.attempts = 0;
    a.setState(b.fear > 0.35 ? 'flee' : 'calm');
  } else if (a.support < 0.25 && a.loco.seqStage === 'stand') {
    b.attempts++;
    a.setState('fallen');
  }
}

/** It hangs below where it got up: a car has fallen away under it, say, and its legs would draw it back up there. */
const hasLostGround = ({ loco, rag }: Animal): boolean => rag.x[3 * Q.LUMBAR + 1] < loco.root.y;

/** Whether it still drags itself; else it lies down. */
export function keepsDragging(a: Animal): boolean {
  const { caps, grabbed, loco, phys } = a;
  let fails = grabbed || phys.conscious < 0.5;
  for (let leg = 0; leg < 4; leg++) if (!loco.drag[leg] && caps.leg[leg] < 0.4) fails = true;
  if (fails) a.setState('fallen');
  return !fails;
}

/** m/s: forelegs pull better than hind legs push. */
export function dragSpeed({ loco, phys }: Animal): number {
  const pulls = loco.drag[2] && loco.drag[3];
  return (pulls ? 0.5 : 0.3) * Math.sqrt(loco.Z.H) * (1 - 0.3 * Math.min(1, phys.pain / 2));
}

const WORN_OFF = 0.03;
const goal = new Vector3();

export function pullAlong(b: AnimalBrain): void {
  const { a, threat } = b;
  const { root, heading } = a.loco;
  if (!keepsDragging(a)) return;
  if (b.knowsThreat) lookOver(a, threat, 0.8);
  if (b.fear <= Math.max(0.2, fearOfPain(b) + WORN_OFF)) return; // pain alone drives none on for minutes
  const dx = root.x - threat.x;
  const dz = root.z - threat.z;
  const d = flat(dx, dz);
  if (b.knowsThreat && d > 0.01) goal.set(root.x + (4 * dx) / d, 0, root.z + (4 * dz) / d);
  else goal.set(root.x + 4 * Math.sin(heading), 0, root.z + 4 * Math.cos(heading));
  b._steer(goal, dragSpeed(a), 0.3);
}

/** Pinned by the player. False: it lies or gets up as ever. */
export function pinnedDown(b: AnimalBrain, dt: number): boolean {
  const { a, threat } = b;
  if (a.state === 'drag') a.setState('fallen');
  if (a.state === 'fallen' || a.state === 'getup') return false;
  if (b.fear > 0.4) {
    b.twist += dt;
    const { x } = a.rag;
    const o = 3 * Q.PELVIS;
    a.face = Math.atan2(x[o] - threat.x, x[o + 2] - threat.z) + 1.2 * Math.sin(2.3 * b.twist);
    a.loco.crouch = 0.3 + 0.2 * Math.sin(4.1 * b.twist);
  }
  if (b.knowsThreat) lookOver(a, threat, 0.8);
  return true;
}
