// bus.ts: the way out of a bus: on foot along the aisle, or swimming when it has run full.

import { Vector3 } from 'three';
import { flat } from '../../core/maths';
import { S } from '../../core/settings';
import type { HumanState } from '../human/states';
import { P } from '../skeleton/particles';
import type { Brain } from './brain';
import { lookAt } from './looking';
import { cryInFlames } from './voice';

const AT_DOOR = 0.6; // m along the bus: straight out from there ...
const LEFT_DOOR = 1.5; // ... until it has drifted that far

const force = new Vector3();

/** Overwrites the goal of somebody who swims in a bus: 'wait' before a shut door, 'go' otherwise; null in no bus. */
export function busExit(b: Brain, dt: number, goal: Vector3): 'wait' | 'go' | null {
  const { h } = b;
  const bus = h.onBus;
  if (!bus) return null;
  b._busDirect = bus.nearDoorZ(h) < (b._busDirect ? LEFT_DOOR : AT_DOOR);
  const open = bus.busExitTarget(h, goal, b._busDirect);
  const o = 3 * P.CHEST;
  force.set(goal.x - h.rag.x[o], 0, goal.z - h.rag.x[o + 2]);
  const d = force.length();
  if (!open && d < AT_DOOR) return 'wait';
  if (d > 0.2 && h.phys.conscious > 0.45) {
    // Pulls itself along the backs of the seats.
    const arms = Math.min(1, h.caps.arm[0] + h.caps.arm[1]);
    force.multiplyScalar((150 * arms * (0.4 + 0.6 * b.stamina)) / d);
    h.rag.impulse(P.CHEST, force.x * dt, 0, force.z * dt, 1 / S.sim.physicsHz); // a force would last one substep
    b.stamina = Math.max(0, b.stamina - 0.01 * dt);
  }
  return 'go';
}

const OTHERWISE_BUSY: ReadonlySet<HumanState> = new Set([
  'fallen',
  'getup',
  'sitchair',
  'sitwall',
  'roll',
  'dead',
  'unconscious',
]);

const target = new Vector3();

/** On foot to an open door. False for those who lie, sit or rise. */
export function busWalk(b: Brain): boolean {
  const { h } = b;
  const bus = h.onBus;
  if (!bus || OTHERWISE_BUSY.has(h.state)) return false;
  const { loco, want } = h;
  const crawls = h.state === 'crawl';
  if (cryInFlames(b) && !crawls) {
    h.setState('flee'); // there is no room to roll
    loco.armMode[0] = loco.armMode[1] = 'flail';
  }
  const open = bus.busExitTarget(h, target, crawls);
  const dx = target.x - loco.root.x;
  const dz = target.z - loco.root.z;
  const d = flat(dx, dz) || 1;
  if (b.knowsThreat) lookAt(b, b.threat.x, 1.4, b.threat.z);
  if (crawls) {
    if (loco.mode === 'seq') return true; // turns over
    if (open || d >= 0.3) want.set(dx / d, 0, dz / d);
    return true;
  }
  if (!open && d < 0.35) {
    h.face = Math.atan2(dx, dz); // waits for the driver
    return true;
  }
  const panics = b.fear > 0.35;
  const pace = Math.min(panics ? 3.2 : S.body.walkSpeed * b.speedMul, 0.5 + 1.5 * d);
  want.set((dx / d) * pace, 0, (dz / d) * pace);
  if (panics) loco.panic = Math.min(1, b.fear);
  return true;
}
