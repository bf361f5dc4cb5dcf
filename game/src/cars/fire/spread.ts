// spread.ts: what a burning vehicle does to those near it: other vehicles bake until they catch fire too, people in it
// and beside it are scorched, and their clothes catch.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { isPerson } from '../../body/human/person';
import { offFeet } from '../../body/human/states';
import { clamp } from '../../core/maths';
import { chance } from '../../core/random';
import { wallBefore } from '../../world/sight';
import type { Car } from '../car';
import { DEEP, startBurn } from './ignition';
import type { CarFire } from './records';

// ---- vehicles

const RAD_R = 4.5; // m between two bodies
const EVERY = 0.25; // s
const CATCHES = 6; // radiant heat
const BURNT = 0.5; // charred: it has too little left to catch fire once more

export function heatCars(car: Car, burn: CarFire, h: number): void {
  burn.radT -= h;
  if (burn.radT > 0) return;
  burn.radT += EVERY;
  for (const other of car.game.cars) {
    if (other === car || !other.group.visible || other.sub > DEEP) continue;
    const gap = gapBetween(car, other);
    if (gap < RAD_R) bake(other, burn.level * (1 - gap / RAD_R) ** 1.5 * EVERY);
  }
}

/** m, roughly. What hangs high over a fire is far from it. */
function gapBetween(a: Car, b: Car): number {
  return Math.max(0, a.pos.distanceTo(b.pos) - 0.3 * (a.spec.len + b.spec.len));
}

function bake(car: Car, k: number): void {
  if (car.fuel && !car.fuel.done) car.fuel.heat += 0.6 * k;
  if (car.burn || car.char > BURNT) return;
  car.radHeat += k;
  if (car.radHeat > CATCHES * (car.spec.igK ?? 1)) startBurn(car, 0.7);
}

// ---- people

const OUTSIDE = 1.2; // m from its body
const CATCH_FROM = 0.3; // level: 6 s after the first flame whoever is quick has left
const SCORCHES = 0.04; // 1/s
const LIGHTS_INSIDE = 1.2; // 1/s, each part of a body, in a full fire
const LIGHTS_OUTSIDE = 0.25;

const local = new Vector3();

export function heatPeople(car: Car, burn: CarFire, h: number): void {
  const { game, pos, spec } = car;
  const near = (spec.len + spec.wid) / 2 + OUTSIDE;
  for (const c of game.creatures) {
    if (c.invuln) continue;
    const root = 3 * c.def.ROOT;
    const { x } = c.rag;
    if (Math.abs(x[root] - pos.x) > near || Math.abs(x[root + 2] - pos.z) > near) continue;
    local.set(x[root], x[root + 1], x[root + 2]).applyMatrix4(car.inv);
    const gap = gapTo(car);
    if (gap > OUTSIDE) continue;
    const fire = burn.level * fireAt(burn, local);
    if (gap < 0) scorch(c, fire, LIGHTS_INSIDE, fire, h);
    else scorch(c, 0.35 * fire * (1 - gap / OUTSIDE), LIGHTS_OUTSIDE, fire, h);
    if (gap < 0 && fire > CATCH_FROM) c.brain?.onTrauma(0.3 * h);
  }
}

const WARNS_FROM = 0.2; // level: before that, smoke is all there is
const WARNS_EVERY = 1; // s
const SEEN = 5; // m from its body
const EYES = 1.5; // m
const LASTS = 1.5; // s: less, and people would throw themselves down as before a grenade

const flank = new Vector3();
const look = new Vector3();

/** Who stands near runs off. Crews have come for it, riders know how to get out, and who burns has other worries. */
export function warnPeople(car: Car, burn: CarFire, h: number): void {
  burn.warnT -= h;
  if (burn.warnT > 0 || burn.level < WARNS_FROM) return;
  burn.warnT = WARNS_EVERY;
  const { game, pos, spec, inv, mat } = car;
  for (const c of game.creatures) {
    if (!isPerson(c) || c.medic || c.ride || c.inCab || c.burning || offFeet(c)) continue;
    const { pelvis } = c;
    if (pelvis.distanceTo(pos) > SEEN + spec.len) continue;
    local.copy(pelvis).applyMatrix4(inv);
    flank.set(clamp(local.x, -spec.wid / 2, spec.wid / 2), 0, clamp(local.z, -spec.len / 2, spec.len / 2));
    flank.applyMatrix4(mat).setY(pos.y + EYES);
    look.subVectors(flank, pelvis).setY(0);
    const d = look.length();
    if (d > SEEN || (d > 0 && wallBefore(game.world, pelvis.setY(flank.y), look.divideScalar(d), d)))
      continue;
    c.brain.onDanger(flank, SEEN, LASTS);
  }
}

/** m from the point `local` to its body; -1 inside. Who stands on it touches it, who walks below a hanging one doesn't. */
function gapTo({ spec }: Car): number {
  const { x, y, z } = local;
  const beside = Math.max(Math.abs(x) - spec.wid / 2, Math.abs(z) - spec.len / 2);
  if (beside < 0 && y > 0 && y < spec.y1) return -1;
  return Math.max(0, beside, y - spec.y1 - 1, -y - 1);
}

/** 1 where it burns, 0 where the fire has yet to come to. */
export const fireAt = ({ x, z, reach }: CarFire, at: Readonly<Vector3>): number =>
  clamp(reach - Math.max(Math.abs(at.x - x), Math.abs(at.z - z)), 0, 1);

function scorch(c: Creature, k: number, lights: number, fire: number, h: number): void {
  const { marks, rag } = c;
  const catches = (lights * k * h * Math.max(0, fire - CATCH_FROM)) / (1 - CATCH_FROM);
  for (let i = 0; i < c.def.NP; i++) {
    if (rag.attached[i]) continue;
    marks.addHeat(i, SCORCHES * k * h);
    if (catches > 0 && chance(catches)) c.ignite(i, 0.3);
  }
}
