// possession.ts: an animal that the player leads. Its body, its wounds and its falls stay its own.

import { Vector3 } from 'three';
import { flat } from '../../../core/maths';
import type { PossessInput } from '../../../player/chip/host-keys';
import { heldDown } from '../../biting/attack';
import { frontOf } from '../../biting/front';
import { isShutIn } from '../../biting/shut-in';
import type { AnimalBrain } from './animal-brain';
import { ATK_SMALL, DOWN_A, growl, growlNow, pounce, snapAt, snapInAir } from './attacks';
import { canDrag, canRise, dragSpeed, keepsDragging } from './down';
import { lookAt } from './goals';
import { stands, topSpeed } from './standing';

/** True: it drives the body. */
export function possessed(b: AnimalBrain, input: PossessInput, dt: number): boolean {
  const { a } = b;
  // `onGuard` ends in flight only above 0.3, so fear held here can't make it bolt from there.
  b.fear = Math.min(0.3, b.fear);
  b.anger = 0;
  b.eatOn = null;
  // `strike` pounces only once this is 0, so it has to run down here as it does in `hunt`.
  a.hunt.cd = Math.max(0, a.hunt.cd - dt);
  // Getting up is left to the animal itself. The limits above hold during it all the same.
  if (a.state === 'getup') return false;
  // If the legs don't carry it, `stands` sets 'fallen' itself; `lead` is then skipped, and the
  // next update comes to `lie`.
  if (a.state === 'fallen') lie(b, input);
  else if (a.state === 'drag') drag(b, input);
  else if (stands(b)) lead(b, input, dt);
  return true;
}

function lie({ a }: AnimalBrain, { aimPt, jumpJust, mag }: PossessInput): void {
  const { conscious } = a.phys;
  if (conscious > 0.6) lookAt(a, aimPt);
  if (a.grabbed || heldDown(a) || a.stateT < 0.6) return;
  // Space goes before the keys, but if it can't rise yet, the keys may still make it drag itself.
  if (jumpJust && canRise(a)) a.setState('getup');
  else if (mag > 0.3 && canDrag(a) && conscious > 0.6) a.setState('drag');
}

const goal = new Vector3();

function drag(b: AnimalBrain, { aimPt, mag, mx, mz }: PossessInput): void {
  const { a } = b;
  const { root } = a.loco;
  if (!keepsDragging(a)) return;
  // Set anew from the root in each frame, 4 m off at full input, so it stays beyond the 0.3 m that
  // count as arrival.
  if (mag > 0.1) b._steer(goal.set(root.x + 4 * mx, 0, root.z + 4 * mz), dragSpeed(a), 0.3);
  lookAt(a, aimPt);
}

const WALKS = 1.3; // m/s, of an animal 1 m high

function lead(b: AnimalBrain, input: PossessInput, dt: number): void {
  const { a } = b;
  const { loco } = a;
  const runs = input.sprint && input.mag > 0.1;
  a.setState(runs ? 'hunt' : 'calm');
  // Relies on `stands` having just marked the lifted legs, which slow it down.
  const vmax = topSpeed(b);
  // Grows with the root of the height: 0.64 m high, it walks at 1.3 x 0.8 = 1.04 m/s. A lame one
  // may be slower still.
  const speed = runs ? vmax : Math.min(vmax, WALKS * Math.sqrt(loco.Z.H));
  a.want.set(input.mx * speed, 0, input.mz * speed);
  a.face = input.face;
  lookAt(a, input.aimPt);
  loco.crouch = input.crouch ? 0.4 : runs ? 0.2 : 0;
  if (input.aim) {
    // Raises the 0.2 of a run to 0.3, but leaves a deeper crouch of 0.4.
    loco.crouch = Math.max(0.3, loco.crouch);
    growl(b, dt, 1.4, 1);
  }
  if (!runs && aimsLow(b, input.aimPt)) loco.headDown = 1;
  // Comes last, since a pounce changes the state, which `setState` above would otherwise
  // overwrite.
  if (input.fireJust) strike(b, input);
}

/** m from its loins to whom it strikes at. */
const reach = ({ a, temper }: AnimalBrain): number => a.def.bodyR + (temper.size === 'l' ? 1.4 : 1.1);

/** At who lies before its paws: that one it bites only with the muzzle down. */
function aimsLow(b: AnimalBrain, { x, y, z }: Vector3): boolean {
  const { root, Z } = b.a.loco;
  return y < root.y + 0.6 * Z.H && flat(x - root.x, z - root.z) < reach(b);
}

const AHEAD = 0.8; // rad

function strike(b: AnimalBrain, { aimDir }: PossessInput): void {
  const { a, temper } = b;
  const large = temper.size === 'l';
  const target = frontOf(a, aimDir, reach(b), AHEAD, (c) => c.alive && !isShutIn(c, a));
  // Whoever may not be pounced on, by a small one because he lies or by either size during the
  // pause, gets a snap instead.
  if (target && a.hunt.cd <= 0 && (large || !DOWN_A.has(target.state))) pounce(b, target);
  else if (!target || !snapAt(a, target, 0.5, ATK_SMALL)) {
    // Nobody in reach, or the snap has missed: the click still shows and is heard.
    snapInAir(a, aimDir);
    growlNow(b);
  }
}
