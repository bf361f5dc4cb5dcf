// rollover-contacts.ts: a rolling car against the ground: 18 points of its body, and impulses that keep them out of
// it, solved one after the other.

import { Matrix3, Matrix4, type Quaternion, Vector3 } from 'three';
import type { World } from '../../world/world';
import type { Car } from '../car';
import type { Tumble } from '../parts';
import type { CarSpec } from '../specs/spec';

interface Hull {
  readonly points: Float64Array; // m from the centre of mass, x y z each: tyres first
  readonly inertia: Vector3; // inverse, about the car's own axes, 1/(kg m2)
}

/** What the contacts of the last substep were like. */
export const ground = {
  wheels: 0, // that stand
  deepest: 0, // m
  low: 0, // m, of the body
  high: 0,
  hard: 0, // m/s of the hardest blow, downwards,
  hardAt: 0, // and the point that took it
  scrape: 0, // m/s of the fastest that slides,
  scrapeAt: 0,
};

const POINTS = 18;
const TYRES = 4;
const PASSES = 4;
const TOUCH = 0.005; // m over the ground that count as contact
const SLOP = 0.01; // m that may stay inside it
const SUNK = 0.3; // m up to which a point in the ground finds back out of it
const BOUNCE = 0.15;
const UPRIGHT = 0.5; // of the up axis
const GRIP = 0.95; // friction: a standing wheel across its way,
const RUBBER = 0.8; // any other tyre,
const STEEL = 0.55; // and the body

const hulls = new WeakMap<CarSpec, Hull>();
const turn = new Matrix3();
const unturn = new Matrix3();
const arms = new Float64Array(3 * POINTS); // from the centre of mass, world
const floors = new Float64Array(POINTS);
const pushed = new Float64Array(POINTS); // N s upwards
const rubbed = new Float64Array(POINTS); // and along the ground

/** Turns the points and the inertia with the car, and asks for the ground below. */
export function sample(car: Car, { Q, C, Iw }: Tumble, world: World): void {
  const { points, inertia } = hullOf(car.spec);
  rotation(Q, turn);
  unturn.copy(turn).transpose();
  const [a, b, c, d, e, f, g, h, i] = turn.elements;
  const { x: ix, y: iy, z: iz } = inertia;
  Iw.set(a * ix, d * iy, g * iz, b * ix, e * iy, h * iz, c * ix, f * iy, i * iz).multiply(unturn);
  ground.low = Number.POSITIVE_INFINITY;
  ground.high = ground.deepest = Number.NEGATIVE_INFINITY;
  for (let p = 0; p < POINTS; p++) {
    const k = 3 * p;
    const x = points[k];
    const y = points[k + 1];
    const z = points[k + 2];
    arms[k] = a * x + d * y + g * z;
    arms[k + 1] = b * x + e * y + h * z;
    arms[k + 2] = c * x + f * y + i * z;
    const high = C.y + arms[k + 1];
    const sunk = arms[k + 1] > 0 ? 0 : SUNK; // what it meets with its upper half is a ceiling
    floors[p] = world.groundAt(C.x + arms[k], C.z + arms[k + 2], high + sunk);
    ground.low = Math.min(ground.low, high);
    ground.high = Math.max(ground.high, high);
    ground.deepest = Math.max(ground.deepest, floors[p] - high);
  }
}

/** Several passes, since one point's push changes how fast the others move. */
export function solve(tumble: Tumble, mass: number): void {
  pushed.fill(0);
  rubbed.fill(0);
  ground.wheels = ground.hard = ground.scrape = 0;
  findAxle();
  for (let pass = 0; pass < PASSES; pass++) {
    for (let p = 0; p < POINTS; p++) {
      const inside = floors[p] - tumble.C.y - arms[3 * p + 1];
      if (inside >= -TOUCH) touch(tumble, mass, p, inside, pass === 0);
    }
  }
}

/** The car's left-right axis, level, and whether it stands upright. */
const axle = { x: 0, z: 0, upright: false };

function findAxle(): void {
  const { elements: R } = turn;
  const level = Math.sqrt(R[0] ** 2 + R[2] ** 2);
  axle.x = level > 0 ? R[0] / level : 0;
  axle.z = level > 0 ? R[2] / level : 0;
  axle.upright = R[4] > UPRIGHT;
}

function touch(tumble: Tumble, mass: number, p: number, inside: number, first: boolean): void {
  const { V, w, Iw } = tumble;
  const rx = arms[3 * p];
  const ry = arms[3 * p + 1];
  const rz = arms[3 * p + 2];
  const I = Iw.elements;

  // Upwards: r x n = (-rz, 0, rx)
  const uy = V.y + w.z * rx - w.x * rz;
  const bx = -I[0] * rz + I[6] * rx;
  const by = -I[1] * rz + I[7] * rx;
  const bz = -I[2] * rz + I[8] * rx;
  const gives = 1 / mass + bz * rx - bx * rz;
  const back = first ? BOUNCE * Math.max(0, -uy) : 0;
  const out = Math.min(0.6, 6 * Math.max(0, inside - SLOP));
  const before = pushed[p];
  pushed[p] = Math.max(0, before + (back + out - uy) / gives);
  const j = pushed[p] - before;
  V.y += j / mass;
  w.x += bx * j;
  w.y += by * j;
  w.z += bz * j;

  const wheel = p < TYRES && axle.upright;
  if (first) noteBlow(p, -uy);
  let tx = V.x + w.y * rz - w.z * ry;
  let tz = V.z + w.x * ry - w.y * rx;
  if (wheel) {
    const across = tx * axle.x + tz * axle.z; // it rolls the other way
    tx = across * axle.x;
    tz = across * axle.z;
  }
  const slides = Math.sqrt(tx * tx + tz * tz);
  if (first && !wheel && slides > ground.scrape) {
    ground.scrape = slides;
    ground.scrapeAt = p;
  }
  const most = (wheel ? GRIP : p < TYRES ? RUBBER : STEEL) * pushed[p] - rubbed[p];
  if (slides > 1e-4 && most > 0) rub(tumble, mass, p, -tx / slides, -tz / slides, slides, most);
}

function noteBlow(p: number, speed: number): void {
  if (p < TYRES) ground.wheels++;
  if (speed <= ground.hard) return;
  ground.hard = speed;
  ground.hardAt = p;
}

/** Slows the point along the level direction d, by `most` N s at most. */
function rub(
  { V, w, Iw }: Tumble,
  mass: number,
  p: number,
  dx: number,
  dz: number,
  slides: number,
  most: number,
): void {
  const rx = arms[3 * p];
  const ry = arms[3 * p + 1];
  const rz = arms[3 * p + 2];
  const tx = ry * dz;
  const ty = rz * dx - rx * dz;
  const tz = -ry * dx;
  const I = Iw.elements;
  const bx = I[0] * tx + I[3] * ty + I[6] * tz;
  const by = I[1] * tx + I[4] * ty + I[7] * tz;
  const bz = I[2] * tx + I[5] * ty + I[8] * tz;
  const j = Math.min(most, slides / (1 / mass + tx * bx + ty * by + tz * bz));
  rubbed[p] += j;
  V.x += (dx * j) / mass;
  V.z += (dz * j) / mass;
  w.x += bx * j;
  w.y += by * j;
  w.z += bz * j;
}

/** Height of the lowest point over a box's footprint, for a car whose centre of mass has moved to (x, z). */
export function lowestOver({ C }: Tumble, x: number, z: number, boxes: Float32Array, k: number): number {
  let low = Number.POSITIVE_INFINITY;
  for (let p = 0; p < POINTS; p++) {
    const px = x + arms[3 * p];
    const pz = z + arms[3 * p + 2];
    if (px < boxes[k] || px > boxes[k + 3] || pz < boxes[k + 2] || pz > boxes[k + 5]) continue;
    low = Math.min(low, C.y + arms[3 * p + 1]);
  }
  return low;
}

/** Writes the ground below a point of the body. */
export function groundBelow({ C }: Tumble, p: number, out: Vector3): Vector3 {
  return out
    .fromArray(arms, 3 * p)
    .add(C)
    .setY(floors[p]);
}

/** Writes it in the car's frame. */
export function localPoint({ spec }: Car, p: number, out: Vector3): Vector3 {
  out.fromArray(hullOf(spec).points, 3 * p);
  out.y += spec.hcg;
  return out;
}

// ---- shape and inertia of a kind

function hullOf(spec: CarSpec): Hull {
  let hull = hulls.get(spec);
  if (!hull) {
    hull = { points: hullPoints(spec), inertia: inverseInertia(spec) };
    hulls.set(spec, hull);
  }
  return hull;
}

/** Tyres, bottom and belt corners, roof corners, the middles of both sides. */
function hullPoints({ W, tw, wid, len, y0, y1, hoodY, cabin, bus, hcg }: CarSpec): Float64Array {
  const hw = wid / 2;
  const hl = len / 2 - 0.08;
  const belt = hoodY ?? (y0 + y1) / 2;
  const roof = bus ? hw - 0.05 : 0.72 * hw;
  const sides = [-1, 1];
  const points = [
    ...W.map(([x, z]) => [x + (Math.sign(x) * tw) / 2, 0.02, z]),
    ...sides.flatMap((x) =>
      sides.flatMap((z) => [
        [x * hw, y0, z * hl],
        [0.97 * x * hw, belt, 0.97 * z * hl],
      ]),
    ),
    ...sides.flatMap((x) => (cabin ?? [-0.85 * hl, 0.85 * hl]).map((z) => [x * roof, y1, z])),
    ...sides.map((x) => [x * hw, (y0 + belt) / 2, 0]),
  ];
  return Float64Array.from(points.flatMap(([x, y, z]) => [x, y - hcg, z]));
}

/** Of a box from half the floor's height to the roof. */
function inverseInertia({ mass, len, wid, y0, y1 }: CarSpec): Vector3 {
  const high = (y1 - y0 / 2) ** 2;
  const long = len ** 2;
  const wide = wid ** 2;
  return new Vector3(1 / (high + long), 1 / (long + wide), 1 / ((wide + high) * 1.15)).multiplyScalar(
    12 / mass,
  );
}

const rotated = new Matrix4();

const rotation = (Q: Quaternion, out: Matrix3): Matrix3 =>
  out.setFromMatrix4(rotated.makeRotationFromQuaternion(Q));
