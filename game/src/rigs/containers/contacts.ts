// contacts.ts: where boxes touch the world, each other and cars. Every sample point of a moving box that is in
// something makes one contact.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { setXYZ } from '../../core/maths';
import type { World } from '../../world/world';
import type { ContainerBody } from './body';
import { inCar, roofEdge, yields } from './cars';
import type { Containers } from './containers';

const MU = 0.5; // on the ground and the world's boxes
const MU_STEEL = 0.38; // between containers and on cars
const SKIN = 0.02; // m around a sample point
const NEAR = 0.05; // m
const UPWARDS = 0.7;
const AHEAD = 0.03; // m over a roof: a box that comes down a little askew meets it with all its points at once
const OVERHANG = 0.03; // m: boxes of one size stand edge on edge
const PARALLEL = 0.99; // about 8 degrees: two faces that lie on each other
const MOST_BOXES = 4096; // of the world, for each container: a hill of a custom map is finely cut
const WAY_BACK = 0.5; // m: further than any point sinks in

export class BoxContact {
  a!: ContainerBody; // whose point touches,
  o: ContainerBody | null = null; // another box,
  car: Car | null = null; // or a car, or neither: the world
  readonly p = new Vector3();
  readonly n = new Vector3(); // out of what it touches
  pen = 0.5; // m; below 0 it touches only if it goes on
  mu = 0.5;
  jn = 0.5; // N s in this substep, along n,
  readonly jt = new Vector3(); // and across it
  readonly rA = new Vector3(); // from the middle of a,
  readonly rB = new Vector3(); // and of o, to p
  kN = 0.5; // 1/kg along n
  vn0 = 0.5; // m/s along n before anything was solved
  gives = false; // a roof that breaks in
}

/** They are kept: a box that lies still in a heap makes the same ones again and again. */
export class ContactList {
  readonly all: BoxContact[] = [];
  count = 0;

  add(
    a: ContainerBody,
    o: ContainerBody | null,
    car: Car | null,
    at: Vector3,
    normal: Vector3,
    pen: number,
    mu: number,
  ): void {
    if (this.count === this.all.length) this.all.push(new BoxContact());
    const c = this.all[this.count++];
    c.a = a;
    c.o = o;
    c.car = car;
    c.p.copy(at);
    c.n.copy(normal);
    c.pen = pen;
    c.mu = mu;
    c.jn = 0;
    setXYZ(c.jt, 0, 0, 0);
    c.gives = car !== null && normal.y > UPWARDS && yields(car);
    c.rA.subVectors(at, a.pos);
    if (o) c.rB.subVectors(at, o.pos);
  }
}

const near = new Int32Array(MOST_BOXES);
const nearCars: Car[] = [];
const p = new Vector3();
const from = new Vector3();
const n = new Vector3();

/** Of one free, wakeful box with the world and with cars. */
export function touchThings(C: Containers, b: ContainerBody): void {
  const { pts, pos, R } = b;
  findCars(C.game.cars, b);
  const count = boxesAround(C.game.world, b);
  for (let i = 0; i < pts.length; i += 3) {
    setXYZ(p, pts[i], pts[i + 1], pts[i + 2]);
    p.applyMatrix3(R).add(pos);
    touchWorld(C, b, i, count);
    for (const car of nearCars) touchCar(C, b, car);
  }
  for (const car of nearCars) lieOnRoof(C, b, car);
}

function findCars(cars: readonly Car[], { pos, rad }: ContainerBody): void {
  nearCars.length = 0;
  for (const car of cars) {
    if (!car.hoist && pos.distanceToSquared(car.pos) < (rad + car.spec.len) ** 2) nearCars.push(car);
  }
}

/** Fills `near` with the world's boxes that it may touch: mostly none. */
function boxesAround(world: World, { pos, rad }: ContainerBody): number {
  const reach = rad + NEAR;
  const { boxes } = world;
  const found = world.boxesIn(pos.x - reach, pos.z - reach, pos.x + reach, pos.z + reach, near);
  let count = 0;
  for (let i = 0; i < found; i++) {
    const k = near[i] * 6;
    if (boxes[k] > pos.x + reach || boxes[k + 3] < pos.x - reach) continue;
    if (boxes[k + 2] > pos.z + reach || boxes[k + 5] < pos.z - reach) continue;
    if (boxes[k + 1] < pos.y + reach && boxes[k + 4] > pos.y - reach) near[count++] = near[i];
  }
  return count;
}

/** The sample point at `i` is at `p`. Which way is out of a thin roof or a block of the sea floor tells the way it came. */
function touchWorld({ game, _contacts }: Containers, b: ContainerBody, i: number, count: number): void {
  const { pressed, pts, wasPos, wasQuat } = b;
  if (pressed[i] || pressed[i + 1] || pressed[i + 2]) {
    setXYZ(from, pressed[i], pressed[i + 1], pressed[i + 2]);
    from.multiplyScalar(WAY_BACK).add(p);
  } else {
    setXYZ(from, pts[i], pts[i + 1], pts[i + 2]);
    from.applyQuaternion(wasQuat).add(wasPos);
  }
  const pen = game.world.sphereList(p.x, p.y, p.z, SKIN, n, near, count, from.x, from.y, from.z);
  if (pen <= 0) setXYZ(n, 0, 0, 0);
  pressed[i] = n.x;
  pressed[i + 1] = n.y;
  pressed[i + 2] = n.z;
  if (pen > 0) _contacts.add(b, null, null, p, n, pen, MU);
}

function touchCar(C: Containers, b: ContainerBody, car: Car): void {
  const pen = inCar(car, p, n, AHEAD);
  if (pen > 0) C._contacts.add(b, null, car, p, n, pen - AHEAD, MU_STEEL);
}

/** A roof is narrower than a container: without the roof's own edges only points in the middle would carry it. */
function lieOnRoof(C: Containers, b: ContainerBody, car: Car): void {
  for (let i = 0; roofEdge(car, i, p, AHEAD); i++) {
    const pen = inBox(b, p, n);
    if (pen > 0 && n.y < -UPWARDS) C._contacts.add(b, null, car, p, n.negate(), pen - AHEAD, MU_STEEL);
  }
}

// ---- two boxes

const axis = new Vector3();
const way = new Vector3(); // from o to b
const least = { depth: 0.5, x: 0.5, y: 0.5, z: 0.5 };

/**
 * They part by the shortest way that leads b out of o. Sample points alone would choose it by their own nearest face: at the
 * edge of a stack that is the side.
 */
export function touchEachOther(C: Containers, b: ContainerBody, o: ContainerBody): void {
  way.subVectors(b.pos, o.pos);
  if (way.lengthSq() > (b.rad + o.rad) ** 2) return;
  least.depth = Number.POSITIVE_INFINITY;
  for (let i = 0; i < 3; i++) if (!overlaps(b, o, o, i) || !overlaps(b, o, b, i)) return;
  const { x, y, z } = least;
  pointsIn(C, b, o, x, y, z);
  pointsIn(C, o, b, -x, -y, -z);
}

/** Along an axis of one of the two; keeps the least depth. */
function overlaps(b: ContainerBody, o: ContainerBody, whose: ContainerBody, i: number): boolean {
  axis.fromArray(whose.R.elements, 3 * i);
  const apart = way.dot(axis);
  const depth = reach(b, axis) + reach(o, axis) - Math.abs(apart);
  if (depth <= 0) return false;
  if (depth < least.depth) {
    const side = apart < 0 ? -1 : 1;
    least.depth = depth;
    least.x = side * axis.x;
    least.y = side * axis.y;
    least.z = side * axis.z;
  }
  return true;
}

function reach({ R: { elements: e }, half }: ContainerBody, { x, y, z }: Vector3): number {
  return (
    half.x * Math.abs(x * e[0] + y * e[1] + z * e[2]) +
    half.y * Math.abs(x * e[3] + y * e[4] + z * e[5]) +
    half.z * Math.abs(x * e[6] + y * e[7] + z * e[8])
  );
}

/** Of a's sample points, those behind that face of o that looks along (x, y, z). */
function pointsIn(C: Containers, a: ContainerBody, o: ContainerBody, x: number, y: number, z: number): void {
  const { R, half, pos } = o;
  const e = R.elements;
  let face = -1;
  for (let i = 0; i < 3; i++) {
    const along = e[3 * i] * x + e[3 * i + 1] * y + e[3 * i + 2] * z;
    if (Math.abs(along) < PARALLEL) continue;
    face = i;
    axis.fromArray(e, 3 * i).multiplyScalar(Math.sign(along));
  }
  if (face < 0) return;
  const top = half.getComponent(face);
  const { pts } = a;
  for (let i = 0; i < pts.length; i += 3) {
    setXYZ(p, pts[i], pts[i + 1], pts[i + 2]);
    p.applyMatrix3(a.R).add(a.pos);
    const dx = p.x - pos.x;
    const dy = p.y - pos.y;
    const dz = p.z - pos.z;
    const pen = top - (dx * axis.x + dy * axis.y + dz * axis.z);
    if (pen <= 0 || pen > top) continue;
    if (face !== 0 && Math.abs(dx * e[0] + dy * e[1] + dz * e[2]) > half.x + OVERHANG) continue;
    if (face !== 1 && Math.abs(dx * e[3] + dy * e[4] + dz * e[5]) > half.y + OVERHANG) continue;
    if (face !== 2 && Math.abs(dx * e[6] + dy * e[7] + dz * e[8]) > half.z + OVERHANG) continue;
    C._contacts.add(a, o, null, p, axis, pen, MU_STEEL);
  }
}

/** How deep a point is in a box, m; 0 outside. Writes the way out, by the nearest face. */
export function inBox({ pos, half, R }: ContainerBody, at: Readonly<Vector3>, outN: Vector3): number {
  const e = R.elements; // its columns are the box's axes
  const dx = at.x - pos.x;
  const dy = at.y - pos.y;
  const dz = at.z - pos.z;
  const lx = dx * e[0] + dy * e[1] + dz * e[2];
  const ly = dx * e[3] + dy * e[4] + dz * e[5];
  const lz = dx * e[6] + dy * e[7] + dz * e[8];
  const ex = half.x - Math.abs(lx);
  const ey = half.y - Math.abs(ly);
  const ez = half.z - Math.abs(lz);
  if (ex <= 0 || ey <= 0 || ez <= 0) return 0;
  const k = ey <= ex && ey <= ez ? 3 : ex <= ez ? 0 : 6;
  const side = (k === 3 ? ly : k === 0 ? lx : lz) < 0 ? -1 : 1;
  setXYZ(outN, side * e[k], side * e[k + 1], side * e[k + 2]);
  return k === 3 ? ey : k === 0 ? ex : ez;
}
