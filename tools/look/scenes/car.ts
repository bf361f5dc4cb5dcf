// car.ts: one car on an empty floor, from outside and from its seats.
// --arg kind=sedan|ev|bus|moto
// --arg from=quarter,front,...  one view a second: quarter front back side under top door hinge doorway, driver passenger rear (inside)
// --arg color=7a1f1f        built in it
// --arg lamps=drive|brake|left, paint=7a1f1f, char=0.4, dent=front|door, police=12, gear=plow, steer=1
// --arg wheels=runflat|spike|heavy
// --arg doors=DEG           its doors stand open; 66 is all the way
// --arg hurt=0.6             so much of their hinges' life is gone; from 1 they fall off
// --arg blood=N             so many drops fall onto its front
// --arg bags=S              its airbags fired S seconds ago
// --arg near=M              how far the eye is outside
// --arg eye=X,Y,Z:X,Y,Z     the eye instead, and what it looks at; several for one a second, with / between

import { Vector3 } from 'three';
import type { Car } from '../../../game/src/cars/car';
import { makeVehicle } from '../../../game/src/cars/make';
import { dressPolice } from '../../../game/src/cars/police/dress';
import { mdtScreen } from '../../../game/src/cars/police/mdt-screen';
import type { GearType } from '../../../game/src/cars/specs/front-gear';
import { roadHub } from '../../../game/src/cars/trial';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { emptyCourse, type VehicleKind } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose, entry } from '../choose';
import { showWorld } from '../show-world';
import type { Scenery, Show } from '../stage';

/** Where the eye stands outside, in half lengths of the car, and its height in m. */
const OUTSIDE: Record<string, readonly [x: number, y: number, z: number]> = {
  quarter: [1.05, 1.7, 1.75],
  behind: [-1.05, 1.7, -1.75],
  front: [0, 1.2, 2.4],
  back: [0, 1.2, -2.4],
  side: [2.2, 1.1, 0],
  top: [0.5, 4.5, 1.2],
  under: [1.2, 0.08, 1.4],
  corner: [-0.75, 1.75, -1.35],
  door: [0.95, 1.62, -0.5],
  hinge: [0.95, 1.62, 0.75],
  doorway: [-1, 1.62, 0.55], // of the bus, too
};

const INSIDE = ['driver', 'passenger', 'rear'];

const KINDS: Record<string, VehicleKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus', moto: 'moto' };

const LAMPS: Record<string, (car: Car) => void> = {
  off() {},
  drive(car) {
    car.npcDrive = true;
  },
  brake(car) {
    car.npcDrive = true;
    car.ctl.brake = true;
  },
  left(car) {
    car.npcDrive = true;
    car.blinker = 1;
  },
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build: () => emptyCourse() });
  const game = roadHub(world);
  game.blood = new BloodFX(world, renderer);
  const paint = args.get('paint');
  const color = Number.parseInt(args.get('color') ?? 'd9d6cf', 16);
  const car = makeVehicle(game, choose(args, 'kind', KINDS, 'sedan'), 0, 0, 0, color);
  game.cars.push(car);
  if (paint) car.paint(Number.parseInt(paint, 16));
  choose(args, 'lamps', LAMPS, 'off')(car);
  dent(car, args.get('dent'));
  patrol(car, args.get('police'));
  openDoors(car, (Number(args.get('doors') ?? 0) * Math.PI) / 180);
  const hurt = Number(args.get('hurt') ?? 0);
  for (const door of car.doorSt) car._doorDamage(door, hurt);
  fireBags(car, Number(args.get('bags') ?? -1));
  const gear = args.get('gear');
  if (gear) car.setGear(gear as GearType);
  car.setWheels(args.get('wheels') ?? car.wheelType);
  car.steer = Number(args.get('steer') ?? 0) * car.spec.maxSteer;
  car.char = car.charU.uChar.value = Number(args.get('char') ?? 0);
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);
  world.followShadow(car.pos);
  const views = (args.get('from') ?? 'quarter').split(',');
  const rain = Number(args.get('blood') ?? 0);
  for (let n = 0; n < rain; n++) bleed(game.blood, n / rain);
  const closeUps = args.get('eye')?.split('/') ?? [];
  const look = (t: number) => {
    const close = closeUps[Math.min(closeUps.length - 1, Math.floor(t + 0.01))];
    if (close) {
      lookClosely(close, camera);
      return;
    }
    const view = views[Math.min(views.length - 1, Math.floor(t + 0.01))];
    if (INSIDE.includes(view)) sit(car, view, camera);
    else stand(car, entry(OUTSIDE, view, 'from'), Number(args.get('near') ?? 1), camera);
  };
  look(0);
  let t = 0;
  return {
    step(dt) {
      t += dt;
      game.simTime += dt;
      car.police?.flash(t, true);
      if (hurt > 0) for (let n = 0; n < 2; n++) car._doorStep(dt / 2);
      car.update(dt);
      if (rain > 0) {
        game.blood.surf.syncBodies();
        game.blood.update(dt, []);
        game.blood.surf.flush(dt);
      }
      look(t);
    },
    caption: () => `${renderer.info.render.calls} draws, ${renderer.info.programs?.length} programs`,
  } satisfies Scenery;
};

/** Gull wings as far up as the others are out. */
function openDoors(car: Car, angle: number): void {
  if (angle === 0) return;
  for (const door of car.doorSt) {
    door.latched = false;
    door.a = door.was = Math.min(1, angle / 1.15) * door.d.max;
  }
  car._doorPose();
}

function fireBags(car: Car, seconds: number): void {
  if (seconds < 0) return;
  for (const bag of car.bags) bag.t = 0;
  car._bagStep(seconds);
}

/** A drop that falls onto the front, in the world: the car stands at its middle. */
function bleed(blood: BloodFX, k: number): void {
  const turn = 137.5 * k * 40;
  const r = 0.5 * Math.sqrt(k);
  blood.spawn(
    0.4 + r * Math.cos(turn),
    1.6 + k,
    1.7 + r * Math.sin(turn),
    0,
    -2,
    0.6,
    0.003 + 0.004 * k,
    0.05,
  );
}

type Eye = Parameters<Show>[0]['camera'];

function stand({ spec }: Car, [x, y, z]: readonly [number, number, number], near: number, eye: Eye): void {
  const half = spec.len / 2;
  eye.fov = 40;
  eye.near = 0.03;
  eye.updateProjectionMatrix();
  eye.position.set(x * half * near, y * (spec.bus ? 1.6 : 1), z * half * near);
  eye.lookAt(0, 0.4 * spec.y1, 0);
}

function lookClosely(way: string, eye: Eye): void {
  const [from, to] = way.split(':').map((point) => new Vector3().fromArray(point.split(',').map(Number)));
  eye.fov = 40;
  eye.near = 0.03;
  eye.updateProjectionMatrix();
  eye.position.copy(from);
  eye.lookAt(to);
}

function sit({ spec, seats }: Car, view: string, eye: Eye): void {
  const [x, y, z] = spec.eye;
  const back = seats[Math.min(3, seats.length - 1)];
  const at =
    view === 'driver' ? [x, y, z] : view === 'passenger' ? [-x, y, z] : [back.x, y - 0.06, back.z + 0.05];
  eye.fov = 75;
  eye.near = 0.03;
  eye.updateProjectionMatrix();
  eye.position.set(at[0], at[1], at[2]);
  eye.lookAt(new Vector3(at[0] * 0.75, at[1] - 0.22, at[2] + 1));
}

function dent({ deform, spec }: Car, where: string | null): void {
  if (where === 'front') deform.dent(0.4, 0.6, spec.len / 2, 0, 0, -1, 0.4, 0.38 + 1.3 * 0.4, spec.maxCrush);
  if (where === 'door') deform.dent(spec.wid / 2, 0.7, 0.3, -1, 0, 0, 0.2, 0.6, spec.maxCrush);
}

/** With something on its laptop. */
function patrol(car: Car, unit: string | null): void {
  if (!unit) return;
  const { mdt } = dressPolice(car, unit, { mdt: true });
  const rows = [
    ['STATUS', 'TRAFFIC STOP'],
    ['PLATE', 'QV 4071'],
    ['WARRANTS', '1 ACTIVE - FELONY', true],
  ] as const;
  const content = { title: `MDT  UNIT ${unit}`, sub: '21:40', rows, bar: 0.4, foot: 'RUNNING LICENSE' };
  mdt?.draw('look', (ctx, w, h) => mdtScreen(ctx, w, h, content));
}
