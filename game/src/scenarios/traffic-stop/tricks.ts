// tricks.ts: how an attacker gets at the player during the licence check.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { oneOf } from '../../core/random';
import { tr } from '../../core/text';
import type { Post } from '../../factions/fighter';
import type { ArmKind } from '../../weapons/carried/record';
import type { EventId } from './events';
import { getOut } from './leading';
import { able } from './occupant';
import { sneakUp } from './sneak';
import type { TrafficStop } from './stop';
import { speaker } from './talk';

type Trick = (stop: TrafficStop, h: Human) => void;

/**
 * Function declarations are hoisted, so the table can name them here. For an event without an
 * entry `trigger` sets `trig` and does no more.
 */
const TRICKS: Partial<Record<EventId, Trick>> = { exit: stepOut, carcover: takeCover, flank, ambush };

/** The event's trick, or flight. */
export function trigger(stop: TrafficStop): void {
  const { event, attacker } = stop;
  if (event === 'run' || event === 'drive') {
    stop._bolt();
    return;
  }
  // From now on `step` leaves the car's doors unlocked and `end` keeps the event, even if the
  // attacker is no longer able to act.
  stop.trig = true;
  if (able(attacker)) TRICKS[event]?.(stop, attacker);
}

function stepOut(stop: TrafficStop, h: Human): void {
  // The pistol is 2 of 4 entries for the driver, 1 of 3 for a passenger.
  const arms: readonly ArmKind[] =
    h === stop.driver ? ['glock', 'glock', 'shotgun', 'knife'] : ['glock', 'shotgun', 'knife'];
  const arm = oneOf(arms);
  stop._hostile(h, arm, arm === 'glock' ? { style: 'advance' } : {});
  getOut(h);
  const words = oneOf([
    tr('Get away from me!', '別過來！'),
    tr("You're not taking me in!", '你抓不到我的！'),
  ]);
  stop._say(speaker(stop, h), words, 2);
}

/** Behind the front of his own car, round his open door. */
function takeCover(stop: TrafficStop, h: Human): void {
  const { car, drvSeat } = stop;
  // Mirrors the places below to whichever side the driver sits on.
  const side = Math.sign(drvSeat.x);
  const front = car.spec.len / 2;
  const spot = (x: number, z: number): Post => {
    at.set(side * x, 0, z).applyMatrix4(car.mat);
    return { x: at.x, z: at.z, face: car.heading + Math.PI, crouch: true };
  };
  const arm = oneOf<ArmKind>(['glock', 'glock', 'revolver', 'ak', 'ar']);
  // Out past the door, forward beyond the bumper, then in behind the front. In a car 4.6 m long
  // `front` is 2.3, so z runs 0.9, 3.15, 2.85.
  const via = [spot(2.25, 0.9), spot(1.5, front + 0.85)];
  stop._hostile(h, arm, { style: 'hold', post: spot(0.55, front + 0.55), via });
  getOut(h);
}

/**
 * Shared by the calls of `spot`, which copies the numbers out before the next one overwrites them.
 */
const at = new Vector3();

/** Along the houses to the patrol car's side. */
function flank(stop: TrafficStop, h: Human): void {
  // A vector of its own, since the walk script keeps it from frame to frame. Having a goal also
  // makes him hunt once he draws.
  const goal = new Vector3(-12.3, 0, stop.police.pos.z + 3);
  sneakUp(stop, h, 3.5, goal);
}

function ambush(stop: TrafficStop, h: Human): void {
  // As the walker he is among the suspects while his hands are still empty. Without a goal he
  // heads for the player himself.
  stop.walker = h;
  sneakUp(stop, h, 4.5);
  const words = oneOf([
    tr('Officer? Hey, officer! Can I ask you something?', '警察先生？欸，警察先生！我可以問一下嗎？'),
    tr("Hey, how long is this gonna take? I'm late.", '欸，這要多久？我趕時間。'),
  ]);
  stop._say(speaker(stop, h), words, 3);
}
