// sinking.ts: a car that drives into the wading pool, floats, fills and sinks, with people in it.
// --arg kind=sedan|ev|bus
// --arg push=450,250        N with which those in it push a door, one seat after another; 0: nobody sits there
// --arg open=1              the front left door stands open
// --arg drop=DEG            it falls into the deep part instead, rolled over so far
// --arg ashore=S            after S seconds it is put down beside the pool
// --arg from=edge|near|under|inside|behind

import { MathUtils, Quaternion, Vector3 } from 'three';
import { addMind, live } from '../../../game/src/body/mind/trial';
import type { Car } from '../../../game/src/cars/car';
import { begin } from '../../../game/src/cars/driving/rollover-start';
import type { CarKind } from '../../../game/src/cars/specs/spec';
import { addCar, roadHub } from '../../../game/src/cars/trial';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { mirrorWorld } from '../mirror-world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: Record<string, CarKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus' };

/** Eye and what it looks at: in the world, round the car, or in its frame. */
const VIEWS: Record<string, readonly [from: Vector3, at: Vector3, where: 'round' | 'in']> = {
  edge: [new Vector3(-3, 3.4, 6.5), new Vector3(0, 0, 0), 'round'],
  near: [new Vector3(1.4, 1.9, 3.6), new Vector3(0, 0.3, 0), 'round'],
  under: [new Vector3(1.5, -0.9, 2.9), new Vector3(0, -0.5, 0), 'round'],
  behind: [new Vector3(-5.5, 1.9, 2.2), new Vector3(0, 0, 0), 'round'],
  inside: [new Vector3(0.1, 1.28, -0.75), new Vector3(0.1, 0.75, 1), 'in'],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const game = roadHub(new World(renderer));
  showWorld(scene, game.world);
  const kind = choose(args, 'kind', KINDS, 'sedan');
  const car = addCar(game, kind, kind === 'bus' ? 12 : 16, -39, Math.PI / 2);
  (args.get('push') ?? '').split(',').forEach((push, i) => {
    if (!Number(push)) return;
    const { h } = addMind(game, { x: i, z: -34 });
    h._push = Number(push);
    h.sitInCar(car, car.seats[i]);
  });
  if (args.has('drop')) drop(car, Number(args.get('drop')));
  else car.setVel(kind === 'bus' ? 12 : 22, 0);
  game.blood.surf.envRT?.capture();
  mirrorWorld(renderer, game, new Vector3(33, 1.6, -39));
  const [from, at, where] = choose(args, 'from', VIEWS, 'edge');
  const ashore = Number(args.get('ashore') ?? Number.POSITIVE_INFINITY);
  const open = args.has('open');
  let t = 0;
  const look = () => {
    if (where === 'in') {
      car.group.updateMatrixWorld(true);
      camera.position.copy(from).applyMatrix4(car.body.matrixWorld);
      camera.lookAt(at.clone().applyMatrix4(car.body.matrixWorld));
    } else {
      const middle = car.rpos.clone().setY(Math.max(0, car.rpos.y));
      camera.position.copy(from).add(middle);
      camera.lookAt(at.clone().add(middle));
    }
  };
  look();
  game.world.followShadow(camera.position);
  return {
    step(dt) {
      if (t < ashore && t + dt >= ashore) putDown(car);
      if (open) Object.assign(car.doorSt[0], { a: 1.1, om: 0, latched: false });
      t += dt;
      live(game, dt);
      for (const each of game.cars) each.update(dt);
      look();
      game.world.followShadow(camera.position);
      game.water.update(dt, camera);
    },
    caption() {
      const people = game.creatures.map(({ state, inWater }) => `${state}${inWater ? ' in water' : ''}`);
      const { wLy, oLy, churn, flood } = car;
      return `${t.toFixed(1)} s, inside ${wLy.toFixed(2)} outside ${oLy.toFixed(2)} flood ${flood.toFixed(2)} churn ${churn.toFixed(2)} ${people.join(', ')}`;
    },
  };
};

function drop(car: Car, degrees: number): void {
  const { C, Q } = begin(car);
  C.set(38, 2.5, -39);
  Q.multiply(new Quaternion().setFromAxisAngle(new Vector3(0, 0, 1), MathUtils.degToRad(degrees)));
}

function putDown(car: Car): void {
  car.pos.set(30, 0, -29);
  car.pitch = car.roll = car.vy = 0;
  car.setVel(0, 0);
  car._syncMover();
  car.update(0);
}
