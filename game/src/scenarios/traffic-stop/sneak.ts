// sneak.ts: an attacker who walks up with empty hands, and draws when he is near.

import type { Vector3 } from 'three';
import { groundTo } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import type { Brain } from '../../body/mind/brain';
import { flat } from '../../core/maths';
import { oneOf } from '../../core/random';
import { S } from '../../core/settings';
import { tr } from '../../core/text';
import { lookAt } from '../../factions/goals';
import { canLead, getOut } from './leading';
import { type Occupant, roleOf } from './occupant';
import type { TrafficStop } from './stop';
import { speaker } from './talk';

const PACE = 1.05; // x the speed of a walk
const CAUGHT = 0.9; // s with a gun on him
const LURKS = { near: 1.2, player: 12 }; // m from his goal, and from there to the player
const BLOCKED = 2; // s on the spot: something keeps him from getting nearer

/** Draws within `near` m of the player; or at the goal, from where he then hunts. */
export function sneakUp(stop: TrafficStop, h: Human, near: number, goal?: Vector3): void {
  const role = roleOf(h);
  role.walkScript = (_h, b, dt) => {
    if (h.ride) getOut(h);
    else if (!canLead(h)) return false;
    else if (draws(role, b, dt, near, goal)) draw(stop, h, goal ? 'hunt' : 'advance');
    else walk(h, goal);
    return true;
  };
}

function draws(role: Occupant, b: Brain, dt: number, near: number, goal?: Vector3): boolean {
  const { h } = b;
  const { vehicle, position } = h.game.player;
  const { x, z } = vehicle?.pos ?? position;
  const d = groundTo(h, x, z);
  role.aimedT = b._aimed(14) ? role.aimedT + dt : 0;
  const { vel } = h.loco;
  role.stuckT = flat(vel.x, vel.z) < 0.2 ? role.stuckT + dt : 0;
  const there = role.stuckT > BLOCKED || (!!goal && groundTo(h, goal.x, goal.z) < LURKS.near);
  return d < near || role.aimedT > CAUGHT || role.hurt || (there && d < LURKS.player);
}

function draw(stop: TrafficStop, h: Human, style: 'hunt' | 'advance'): void {
  stop._hostile(h, 'glock', { style });
  stop._say(speaker(stop, h), oneOf([tr('Hey!', '喂！'), tr('Surprise.', '驚喜吧。'), '...']), 1.4);
}

function walk(h: Human, goal?: Vector3): void {
  const { position, eyePos } = h.game.player;
  h.brain._steer(goal ?? position, PACE * S.body.walkSpeed, 0.8);
  lookAt(h, eyePos);
}
