// firefighter.ts: one of the two who come to a burning car: where they stand, and how they fight the fire.

import { Vector3 } from 'three';
import type { CrewRole, Human } from '../../body/human/human';
import type { Car } from '../../cars/car';
import { flat } from '../../core/maths';
import { faceTo, walk } from '../crew/moves';
import { type Can, DRAIN, hold, newCan, sprayAt } from './can';
import type { FireCrew } from './crew';
import type { HeldCan } from './held-can';

export interface FireRole extends CrewRole {
  readonly crew: FireCrew;
  readonly role: 0 | 1;
  readonly fire: true;
}

export interface Firefighter {
  readonly h: Human;
  readonly job: FireRole;
  readonly ff: Can;
  readonly side: 1 | -1; // of the car
  spraying: boolean;
  prop: HeldCan | null;
}

export function firefighter(crew: FireCrew, h: Human, role: 0 | 1): Firefighter {
  const drive = (_: Human, dt: number) => fight(crew, member, dt);
  const job: FireRole = { crew, role, fire: true, at: false, drive };
  const member: Firefighter = {
    ...{ h, job, ff: newCan(), side: role === 0 ? 1 : -1 },
    ...{ spraying: false, prop: null },
  };
  h.medic = job;
  return member;
}

const APART = 2.3; // m from the body
const ALONG = 0.12; // x its length, ahead and behind: the two don't spray each other
const BODY = 0.35; // m
const BREAST = 1.2; // m: they spray over what is lower

const way = new Vector3();
const normal = new Vector3();

/** On the own side; where a wall takes that place or cuts it off, before or behind the car. */
export function spotOf(car: Car, side: 1 | -1, out: Vector3): Vector3 {
  const { wid, len } = car.spec;
  const end = side * (len / 2 + APART);
  if (isFree(car, out.set(side * (wid / 2 + APART), 0, side * ALONG * len))) return out;
  if (!isFree(car, out.set(0, 0, end))) out.set(0, 0, -end).applyMatrix4(car.mat);
  return out;
}

/** Takes a point out of the car's frame into the world. */
function isFree({ game: { world }, mat, pos }: Car, at: Vector3): boolean {
  at.applyMatrix4(mat);
  if (world.blocked(at.x, at.z, BODY)) return false;
  const d = way.subVectors(at, pos).setY(0).length();
  way.divideScalar(d);
  return world.raycast(pos.x, pos.y + BREAST, pos.z, way.x, 0, way.z, d, normal) >= d;
}

/** m over its underside. */
const BASE = 0.35;

/** What they aim at. */
export const fireBase = ({ spec, mat }: Car, z: number, out: Vector3): Vector3 =>
  out.set(0, spec.y0 + BASE, z).applyMatrix4(mat);

/** It burns, or fuel does on it or within `near` m of its ends. */
export function burns(car: Car, near: number): boolean {
  if (car.burn) return true;
  const reach = car.spec.len / 2 + near;
  return car.game.fire.patches.some(
    ({ host, x, z }) => host === car || flat(x - car.pos.x, z - car.pos.z) < reach,
  );
}

const HURRIES = 4.5; // m from the spot
const SPENT = 0.85; // x what the player's can loses

const spot = new Vector3();
const base = new Vector3();

/** Every frame in which somebody of the crew is on their feet. */
function fight(crew: FireCrew, member: Firefighter, dt: number): void {
  const { h, job, ff } = member;
  const { brain, loco } = h;
  const { car, phase } = crew;
  brain.fear = 0;
  brain.knowsThreat = member.spraying = job.at = false;
  if (phase === 'leave') {
    walk(h, crew.exit, 1.4, 1);
    hold(h, ff, false, dt);
    return;
  }
  spotOf(car, member.side, spot);
  const d = flat(spot.x - loco.root.x, spot.z - loco.root.z);
  job.at = d < 0.6;
  if (d > HURRIES) {
    walk(h, spot, 2.8, 0.5);
    hold(h, ff, false, dt);
    return;
  }
  if (job.at) h.want.set(0, 0, 0);
  else walk(h, spot, 1, 0.5);
  fireBase(car, 0, base);
  faceTo(h, base);
  const fire = phase === 'fight' && crew.burns;
  hold(h, ff, fire, dt);
  member.spraying = fire && ff.charge > 0;
  if (member.spraying) sprayAt(h.game.ext, h, ff, base, SPENT * DRAIN, dt);
}
