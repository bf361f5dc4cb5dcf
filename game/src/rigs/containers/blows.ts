// blows.ts: what strikes a box: the ground, another box, bullets and blasts.

import { Quaternion, Vector3 } from 'three';
import { DROP } from '../../body/health/fluids';
import { clamp } from '../../core/maths';
import { ANY_WAY, mark } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import type { ContainerBody } from './body';
import { pressCar } from './cars';
import { type BoxContact, inBox } from './contacts';
import type { Containers } from './containers';
import { impulse } from './solver';

const DENTS = 1.6; // m/s
const PAUSE = 0.15; // s between two dents from impacts
const SHAKES = 6; // m/s

const arm = new Vector3();
const at = new Vector3();
const way = new Vector3();

/** What a contact did, once it is solved. */
export function land(C: Containers, c: BoxContact, h: number): void {
  const { a, o, car, p, n, jn, vn0 } = c;
  if (car) {
    if (jn === 0) return;
    a.car = car;
    pressCar({ o: car, a, p, jn, vn0 }, h);
    return;
  }
  const v = -vn0;
  if (v < DENTS || (a.hitCD > 0 && (!o || o.hitCD > 0))) return;
  const E = (0.5 * v * v) / (a.invM + (o?.invM ?? 0)); // J
  const depth = Math.min(0.55, 0.0006 * Math.sqrt(E));
  const rad = 0.8 + 3 * depth;
  a.hitCD = PAUSE;
  C.dent(a, p, n, depth, rad);
  if (o) {
    o.hitCD = PAUSE;
    C.dent(o, p, way.copy(n).negate(), 0.85 * depth, rad);
  }
  const { audio, player, camera } = C.game;
  if (audio && !audio.crash(Math.min(30, 1.6 * v), p)) audio.clank(Math.min(1, v / 12), p);
  if (v > SHAKES) player?.addShake(Math.min(0.6, E / 4e6 / Math.max(3, p.distanceTo(camera.position))));
}

export function shot(
  C: Containers,
  b: ContainerBody,
  p: Readonly<Vector3>,
  dir: Readonly<Vector3>,
  E: number,
): void {
  C.dent(b, p, dir, Math.min(0.04, 0.0007 * Math.sqrt(E)), 0.14);
  C.game.audio.impact(b.sound, p);
  scar(C, b, p, dir);
  strike(C, b, p, dir, 0.02 * Math.sqrt(E));
}

const HOLE = 0.0055; // m, half of a bullet's
const INTO = 0.01; // m
const face = new Vector3();
const turned = new Quaternion();

/** A hole in the paint, with what flies off it: chips, and sparks off steel. */
function scar({ game }: Containers, b: ContainerBody, p: Readonly<Vector3>, dir: Readonly<Vector3>): void {
  const { blood, fire } = game;
  if (inBox(b, at.copy(p).addScaledVector(dir, INTO), face) === 0) return;
  way.copy(face).multiplyScalar(0.8).addScaledVector(dir, -0.3).normalize();
  blood?.spray(p, way, 5, 0.8, 3, 0.5, 0.003, 0.008, 0, DROP.DUST);
  if (b.sound === 'metal') fire?.sparks(p, face, dir, 4);
  const layer = b.mover.blood;
  if (!layer) return;
  turned.copy(b.quat).conjugate();
  at.subVectors(p, b.pos).applyQuaternion(turned);
  face.applyQuaternion(turned);
  const side = blood.surf.bodyFace(layer, face.x, face.y, face.z);
  mark(blood.surf, side, BR.HOLE, at, face, ANY_WAY, HOLE, HOLE, 1);
}

const REACH = 12; // m
const WEAKEST = 10; // kPa
const LASTS = 0.003; // s
const FASTEST = 8; // m/s, however near and many the blasts are

/**
 * It pushes against one long side: low, it lifts that side. From nearby it reaches no more of it than a disc as wide as it
 * is far.
 */
export function blast(
  C: Containers,
  b: ContainerBody,
  centre: Readonly<Vector3>,
  OP: (d: number) => number,
): void {
  const { pos, half, rad, D } = b;
  const away = pos.distanceTo(centre);
  if (away > rad + REACH) return;
  const d = Math.max(0.3, away - 0.8 * Math.min(half.z, half.x));
  const kPa = OP(d);
  if (kPa < WEAKEST) return;
  way.subVectors(pos, centre).divideScalar(away || 1);
  at.copy(pos).addScaledVector(way, -0.8 * half.z);
  at.y = clamp(centre.y, pos.y - 0.6 * half.y, pos.y + half.y);
  const area = Math.min(0.7 * D.L * D.H, Math.PI * d * d); // m2
  const most = FASTEST - clamp(b.vel.dot(way), 0, FASTEST); // m/s that are left to gain
  strike(C, b, at, way, Math.min(1000 * kPa * area * LASTS, most * b.mass));
  C.dent(b, at, way, Math.min(0.45, 0.0009 * kPa), 1.2 + Math.min(1.5, 0.004 * kPa));
}

/** With J N s along d. */
function strike(
  C: Containers,
  b: ContainerBody,
  p: Readonly<Vector3>,
  d: Readonly<Vector3>,
  J: number,
): void {
  if (b.holdBy) return;
  C.wake(b);
  C._inertia(b);
  impulse(b, arm.subVectors(p, b.pos), d, J);
}
