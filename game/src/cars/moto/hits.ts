// hits.ts: what strikes a motorbike, and whom it strikes.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { chance, uniform } from '../../core/random';
import { ANY_WAY, mark } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import { isShielded, SHIELDED } from '../../weapons/blast/shelter';
import { massSetInMotion } from '../damage/struck-bodies';
import { vehBlast, vehShot } from '../fire/vehicle';
import type { VehicleHit } from '../ray-vehicles';
import { breakLight, breakLightsNear } from '../shell/broken-lamps';
import type { Moto } from './moto';

// ---- bullets

const ENGINE = { top: 0.68, half: 0.35 }; // m
const HOLE = 0.0055; // m, half of a bullet's

/** As `shot` of a car. Nothing on it slows a bullet. */
export function shot(m: Moto, hit: VehicleHit, p: Vector3, dir: Vector3, frag: boolean, E: number): boolean {
  hit.slow = 1;
  const { audio } = m.game;
  if (hit.part === 'wheel') {
    const wheel = m.dmg.w[hit.wi];
    if (wheel.flat === 0) wheel.leak = 1;
    if (!frag) audio.impact('tire', p);
    return false;
  }
  if (hit.part === 'part') {
    const part = m.parts[hit.wi];
    breakLight(m, part.light);
    if (!frag || chance(0.5)) m.dropLoose(part.loose, 0.5);
    if (!frag) audio.impact(part.light >= 0 ? 'glass' : 'metal', p);
    return !frag;
  }
  strikeBody(m, hit, p, frag);
  vehShot(m, hit, dir, frag, E); // last: a tank that bursts throws fragments of its own
  return !frag;
}

function strikeBody(m: Moto, { hit, wn }: VehicleHit, p: Vector3, frag: boolean): void {
  const { audio, blood } = m.game;
  const layer = m.mover.blood;
  if (layer) {
    const face = blood.surf.bodyFace(layer, hit.rn.x, hit.rn.y, hit.rn.z);
    const r = frag ? uniform(0.003, 0.007) : HOLE;
    mark(blood.surf, face, BR.HOLE, hit.rest, hit.rn, ANY_WAY, r, r, frag ? 0.8 : 1);
  }
  const { y, z } = hit.p;
  if (y < ENGINE.top && Math.abs(z) < ENGINE.half) {
    m.dmg.engine = Math.max(0, m.dmg.engine - (frag ? 0.04 : 0.15));
  }
  if (!frag || chance(0.3)) strikeSparks(m, p, wn);
  if (!frag) audio.impact('metal', p);
  if (!frag || chance(0.4)) breakLightsNear(m, hit.rest, 0.01);
}

function strikeSparks({ game }: Moto, p: Vector3, n: Vector3): void {
  for (let i = 0; i < 5; i++) {
    const vx = 2 * n.x + uniform(-1.5, 1.5);
    const vy = 2 * n.y + uniform(0, 2);
    const vz = 2 * n.z + uniform(-1.5, 1.5);
    game.fire?.flames.spawn(p.x, p.y, p.z, vx, vy, vz, 0.012, 0, uniform(0.08, 0.16), 1.5);
  }
}

const at = new Vector3();

/** The side on which it lies scrapes along the road. */
export function sparks(m: Moto): void {
  const { game, downSide, mat, slide, speed, heading } = m;
  const bx = -0.3 * (speed * Math.sin(heading) + slide.x);
  const bz = -0.3 * (speed * Math.cos(heading) + slide.y);
  for (let i = 0; i < 4; i++) {
    const { x, y, z } = at.set(0.3 * downSide, 0.05, uniform(-0.6, 0.6)).applyMatrix4(mat);
    const vx = bx + uniform(-1.5, 1.5);
    const vz = bz + uniform(-1.5, 1.5);
    const size = uniform(0.012, 0.022);
    game.fire?.flames.spawn(x, y, z, vx, uniform(0, 2), vz, size, 0, uniform(0.08, 0.2), 1.6);
  }
}

// ---- blasts

const REACH = 10; // m
const MIDDLE = 0.6; // m over the ground
const LEAST = 8; // kPa
const FALLS = 25;
const FASTEST = 10; // m/s

const middle = new Vector3();
const way = new Vector3();

/** `OP`: kPa at r m from the centre. */
export function blast(m: Moto, centre: Readonly<Vector3>, OP: (r: number) => number): void {
  const { pos, heading, game, spec, lights, dmg } = m;
  middle.copy(pos).setY(pos.y + MIDDLE);
  const dist = way.copy(middle).sub(centre).length();
  if (dist > REACH) return;
  if (dist > 0) way.divideScalar(dist);
  else way.set(0, 1, 0);
  const share = isShielded(game, at.copy(centre), middle, dist) ? SHIELDED : 1;
  const p = share * OP(Math.max(0.3, dist - 0.4));
  if (p < LEAST) return;
  const dv = Math.min(FASTEST, spec.blastK * p);
  m._shed(Math.min(1, (p - LEAST) / 60));
  for (let i = 0; i < lights.length; i++) if (chance(Math.min(0.8, (p - 40) / 120))) breakLight(m, i);
  m.push(way.x * dv, way.z * dv);
  m.vy += 0.3 * dv;
  if (p > FALLS) {
    const side = way.x * Math.cos(heading) - way.z * Math.sin(heading) >= 0 ? 1 : -1;
    if (m.down)
      m.downSide = side; // it rolls over
    else m._crashDown(1.2 * dv, side);
  }
  m._shed((p - 15) / 60);
  if (dist < 2) for (const i of [0, 2]) if (chance(p / 400)) dmg.w[i].flat = 1;
  vehBlast(m, p, at.copy(centre).applyMatrix4(m.inv)); // last: a tank that bursts is an explosion of its own
}

// ---- people

const FELT = 2; // m/s
const PAUSE = 0.25; // s in which contacts are one and the same
const OVER_THE_BARS = 5; // m/s

/** In every substep in which they touch, at v m/s. */
export function hit(m: Moto, c: Creature | null, v: number, mass: number): void {
  if (!c) return;
  const { game, spec } = m;
  const more = massSetInMotion(game, c, mass);
  if (more > 0) m.speed *= 1 - Math.min(0.5, (0.5 * more) / spec.mass);
  if (v < FELT || game.simTime < (c._carHitT ?? 0)) return;
  c._carHitT = game.simTime + PAUSE;
  if (m.driver) game.lastTouched = c;
  c._impactZone = 'panel';
  game.audio.thud(v, undefined, m.pos);
  if (v > OVER_THE_BARS) m._crashDown(0.7 * v);
}
