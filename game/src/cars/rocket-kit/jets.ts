// jets.ts: the white gas that a car's thrusters blow out, the cloud that it raises on the ground, and its hiss.

import { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import type { Sprites } from '../../fx/sprites';
import type { CarSpec } from '../specs/spec';
import { groundBelow } from './flight';
import type { Rocket } from './rocket';

const RATE = 300; // particles a second from each nozzle: fewer are beads on a string
const CLOUD = 3; // m up to which the jets raise one

interface Nozzles {
  readonly bottom: readonly Vector3[]; // front left, front right, rear left, rear right
  readonly rear: readonly Vector3[];
  readonly side: readonly Vector3[]; // left front, left rear, right front, right rear
}

const known = new WeakMap<CarSpec, Nozzles>();
const way = new Vector3();
const at = new Vector3();

export function blowJets(kit: Rocket, dt: number): void {
  const { car, jets } = kit;
  const { audio, ext } = car.game;
  const { bottom, rear, front, side } = jets;
  if (bottom + rear + front + side > 0.05) audio.spray(kit, car.pos);
  const mist = ext?.powder?.mist;
  if (!mist) return;
  const from = nozzlesOf(car.spec);
  raiseCloud(kit, mist, dt);
  for (let i = 0; i < 4; i++) blow(kit, mist, from.bottom[i], 0, -1, 0, bottom, dt);
  for (let i = 0; i < 2; i++) {
    blow(kit, mist, from.rear[i], 0, 0, -1, rear, dt);
    blow(kit, mist, from.bottom[i], 0, -0.3, 1, front, dt);
  }
  if (side > 0.05) blowSideways(kit, mist, from.side, dt);
}

/** In a hop one side blows up and the other one down; else one end to the left and the other one to the right. */
function blowSideways(kit: Rocket, mist: Sprites, from: readonly Vector3[], dt: number): void {
  const { side, sideS } = kit.jets;
  const s = sideS || 1;
  if (kit.mode === 'hop') {
    for (let i = 0; i < 4; i++) {
      const left = i < 2 ? 1 : -1;
      blow(kit, mist, from[i], 0.25 * left, s * left, 0, side, dt);
    }
    return;
  }
  blow(kit, mist, from[s > 0 ? 0 : 2], s, 0, 0, side, dt);
  blow(kit, mist, from[s > 0 ? 3 : 1], -s, 0, 0, side, dt);
}

/** A thin, straight column along (dx, dy, dz) of the car's frame. */
function blow(
  { car }: Rocket,
  mist: Sprites,
  from: Vector3,
  dx: number,
  dy: number,
  dz: number,
  k: number,
  dt: number,
): void {
  if (k < 0.05) return;
  way.set(dx, dy, dz).transformDirection(car.mat);
  for (let n = wholeOf(dt * RATE * k); n > 0; n--) {
    const speed = uniform(13, 18);
    at.copy(from)
      .applyMatrix4(car.mat)
      .addScaledVector(way, speed * dt * Math.random());
    const [jx, jy, jz] = [uniform(-0.3, 0.3), uniform(-0.3, 0.3), uniform(-0.3, 0.3)];
    const { x, y, z } = way;
    const life = uniform(0.22, 0.34);
    mist.spawn(at.x, at.y, at.z, x * speed + jx, y * speed + jy, z * speed + jz, 0.06, 1.1, life, 1);
  }
}

function raiseCloud(kit: Rocket, mist: Sprites, dt: number): void {
  const { car, jets } = kit;
  const ground = groundBelow(car, car.game.world);
  if (kit.burst) {
    kit.burst = false;
    for (let n = 0; n < 70; n++) puff(kit, mist, ground, 6, 0.35);
  }
  const near = 1 - (car.pos.y - ground) / CLOUD;
  if (jets.bottom > 0.2 && near > 0 && chance(dt * 30 * jets.bottom * near)) puff(kit, mist, ground, 4, 0.3);
}

function puff({ car }: Rocket, mist: Sprites, ground: number, speed: number, size: number): void {
  const angle = uniform(0, 2 * Math.PI);
  const [s, c] = [Math.sin(angle), Math.cos(angle)];
  const r = uniform(0.6, 2.2);
  const v = speed * uniform(0.5, 1.2);
  const { x, z } = car.pos;
  const y = ground + uniform(0.15, 0.4);
  mist.spawn(x + s * r, y, z + c * r, s * v, uniform(0.3, 0.9), c * v, size, 2.4, uniform(1.2, 2.1), 0.8);
}

/** The fraction becomes one more as often as it says. */
const wholeOf = (n: number): number => Math.floor(n) + Number(chance(n % 1));

function nozzlesOf(spec: CarSpec): Nozzles {
  const found = known.get(spec);
  if (found) return found;
  const { y0, wid, len } = spec;
  const [hw, hl] = [wid / 2, len / 2];
  const pairs = (...places: [x: number, y: number, z: number][]) =>
    places.flatMap(([x, y, z]) => [new Vector3(x, y, z), new Vector3(-x, y, z)]);
  const [front, back] = [hl - 0.42, -(hl - 0.4)];
  const sides = [hw + 0.005, -hw - 0.005].flatMap((x) =>
    [front, back].map((z) => new Vector3(x, y0 + 0.14, z)),
  );
  const nozzles = {
    bottom: pairs([hw - 0.28, y0 - 0.02, hl - 0.62], [hw - 0.28, y0 - 0.02, -(hl - 0.55)]),
    rear: pairs([0.36, y0 + 0.24, -hl - 0.01]),
    side: sides,
  };
  known.set(spec, nozzles);
  return nozzles;
}
