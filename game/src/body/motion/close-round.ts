// close-round.ts: a hand that closes round a bar: a nozzle, the fore-end of a gun.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Arm } from './arm-modes';
import type { Locomotion } from './locomotion';

/** m from the wrist to the bend of the fingers, and out of the palm. */
export const BEND = { along: 0.105, out: 0.028 };
const ASLANT = 0.7; // tangent: what points ahead lies across the palm like the handle of a sword

const across = new Vector3();

/** Sets wrist, fingers and palm. `at`: where on the bar; `bar`: the way it runs out of the hand beside the thumb. */
export function closeRound(
  { palm }: Locomotion,
  arm: Arm,
  at: Readonly<Vector3>,
  bar: Readonly<Vector3>,
): void {
  across.subVectors(at, arm.shoulder).normalize();
  const ahead = across.dot(bar);
  across.addScaledVector(bar, -ahead).normalize();
  palm[arm.i].crossVectors(across, bar).multiplyScalar(arm.side);
  arm.fingers
    .copy(across)
    .addScaledVector(bar, clamp(ahead, 0, ASLANT))
    .normalize();
  arm.wrist.copy(at).addScaledVector(arm.fingers, -BEND.along).addScaledVector(palm[arm.i], -BEND.out);
}
