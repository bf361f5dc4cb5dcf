// leap.ts: the legs of somebody who runs or walks off a wall. There is nothing to step on, so the gait waits: one foot
// reaches for the ground, the other trails, and the first that lands takes the next step.

import { approach, wrapPi } from '../../core/maths';
import type { Stride } from './feet';
import { ANKLE_H } from './limb-ik';
import type { Locomotion } from './locomotion';

/**
 * Legs that go on moving when the feet leave the ground set the whole body turning, and it lands on its face. So at first
 * they stay as they are.
 */
const STAYS = 0.1; // s
const EASES = 6; // 1/s
const REACHES = 0.26; // m ahead of the hips
const TRAILS = 0.3; // m behind them, and as much higher, when running

/** One frame in the air. */
export function leap(loco: Locomotion, stride: Stride, dt: number): void {
  const { feet, root, vel, heading, _l } = loco;
  stride.advance = 0;
  if (loco._leaps < 0) jumpOff(loco, dt);
  const share = loco.airT > STAYS ? approach(EASES, dt) : 0;
  for (let i = 0; i < 2; i++) {
    const foot = feet[i];
    const { cur, fromRoot } = foot;
    const first = i === loco._leaps;
    const trails = first ? 0 : TRAILS * stride.runB;
    const ahead = (first ? REACHES : -trails) / Math.max(stride.speed, 0.5); // s
    const aside = foot.side * stride.halfWidth;
    cur.sub(fromRoot);
    cur.x += (ahead * vel.x + aside * _l.x - cur.x) * share;
    cur.y += (ANKLE_H + trails - cur.y) * share;
    cur.z += (ahead * vel.z + aside * _l.z - cur.z) * share;
    cur.add(root);
    fromRoot.copy(root);
    foot.yaw += wrapPi(heading - foot.yaw) * share;
    foot.pitch -= foot.pitch * share;
  }
}

/** The foot that is farther ahead will land first, if its leg carries. */
function jumpOff(loco: Locomotion, dt: number): void {
  const { feet, hop, root, vel } = loco;
  const [left, right] = feet;
  const leads = (left.cur.x - right.cur.x) * vel.x + (left.cur.z - right.cur.z) * vel.z;
  loco._leaps = hop >= 0 ? 1 - hop : leads > 0 ? 0 : 1;
  for (const foot of feet) {
    foot.fromRoot.copy(root).addScaledVector(vel, -dt);
    foot.swing = true;
  }
}

/** The gait goes on where the first foot has just come down. */
export function touchDown(loco: Locomotion, { swing }: Stride): void {
  for (const foot of loco.feet) {
    foot.pos.set(foot.cur.x, loco.root.y, foot.cur.z);
    foot.swing = false;
    foot.at = 1;
  }
  loco.phase = (swing + 0.5 * loco._leaps) % 1;
  loco.stepEvent = loco._leaps;
  loco._leaps = -1;
}
