// car-fire.ts: a vehicle burns, seen by somebody who stands before it.
// --arg kind=sedan|ev|bus
// --arg start=fire|battery|spray   how it begins; `spray`: somebody puts it out again after 20 s
// --arg beside=M                   an electric car stands so far beside it, from side to side
// --arg people=N                   sit in it, with minds of their own
// --arg tank=1                     it holds enough to burst
// --arg from=X,Y,Z                 the eye, m from the vehicle

import { Vector3 } from 'three';
import { Extinguishers } from '../../../game/src/aid/fire/extinguishers';
import { addMind, live } from '../../../game/src/body/mind/trial';
import type { Car } from '../../../game/src/cars/car';
import { runaway } from '../../../game/src/cars/fire/battery';
import { startBurn } from '../../../game/src/cars/fire/ignition';
import type { CarKind } from '../../../game/src/cars/specs/spec';
import { addCar, roadHub, roll } from '../../../game/src/cars/trial';
import { Doors } from '../../../game/src/doors/doors';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Effects } from '../../../game/src/fx/effects';
import { Shards } from '../../../game/src/fx/splinters';
import type { Game } from '../../../game/src/game';
import { explode } from '../../../game/src/weapons/blast/explosion';
import { GrenadeTool } from '../../../game/src/weapons/thrown/grenade-tool';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: Record<string, CarKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus' };

const STARTS: Record<string, (car: Car) => void> = {
  fire: (car) => startBurn(car, 0.7),
  battery: runaway,
  spray: (car) => startBurn(car, 0.7),
};

const SPRAYS_AT = 20; // s
const PUFFS = 34; // 1/s
const PARTICLES_EVERY = 0.045; // s: minutes of fire are waited for

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build: () => emptyCourse() });
  const game = roadHub(world);
  game.blood = new BloodFX(world, renderer);
  game.shards = new Shards(game);
  game.ext = new Extinguishers(game);
  game.effects = new Effects(world);
  game.grenades = new GrenadeTool(game);
  game.onGunshot = () => {};
  game.explode = (pos, opts) => explode(game, pos, opts);
  const doors = new Doors(game, [], []);
  game.doors = doors;
  const car = addCar(game, choose(args, 'kind', KINDS, 'sedan'));
  const beside = args.get('beside');
  if (beside) addCar(game, 'ev', Number(beside) + (car.spec.wid + 1.96) / 2);
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);
  world.followShadow(car.pos);
  if (car.fuel && !args.has('tank')) car.fuel.L = 1;
  const people = Number(args.get('people') ?? 0);
  for (const seat of car.seats.slice(0, people)) addMind(game).h.sitInCar(car, seat);
  const [x, y, z] = (args.get('from') ?? (car.spec.bus ? '9,1.7,9' : '4.2,1.7,6')).split(',').map(Number);
  camera.fov = 60;
  camera.updateProjectionMatrix();
  const look = () => {
    camera.position.set(car.pos.x + x, y, car.pos.z + z);
    camera.lookAt(car.pos.x, 1.3, car.pos.z);
  };
  look();
  game.camera = camera;
  const begin = args.get('start') ?? (car.spec.ev ? 'battery' : 'fire');
  choose(args, 'start', STARTS, begin)(car);
  let t = 0;
  let since = 0; // s, as particles have been moved
  return {
    step(dt) {
      t += dt;
      since += dt;
      if (people > 0) live(game, dt);
      else roll(game, dt);
      if (since < PARTICLES_EVERY) return;
      if (begin === 'spray' && t > SPRAYS_AT && car.burn) spray(game, since);
      game.ext.step(since);
      for (const each of game.cars) each.update(since);
      game.effects.update(since);
      game.shards.update(since);
      game.blood.surf.syncBodies();
      game.blood.update(since, game.creatures);
      game.blood.surf.flush(since);
      game.fire.update(since, game.creatures);
      since = 0;
      look();
    },
    caption: () =>
      [
        ...game.cars.map(describe),
        ...game.creatures.map(({ state, burning }) => `${state}${burning ? ` alight ${burning}` : ''}`),
        `${game.fire.flames.n} flames, ${game.fire.smoke.n} smoke`,
      ].join('; '),
  };
};

function describe({ burn, batt, char }: Car): string {
  const fire = burn ? `burns ${burn.level.toFixed(2)}` : 'out';
  const battery = batt?.run ? `, battery ${batt.t.toFixed(0)} s` : batt?.dead ? ', battery dead' : '';
  return `${fire}, charred ${char.toFixed(2)}${battery}`;
}

const way = new Vector3();
const nozzle = new Vector3();

/** From where the eye is, at the middle of the fire. */
function spray({ ext, camera, cars }: Game, dt: number): void {
  way.copy(cars[0].pos).setY(0.8).sub(camera.position).normalize();
  nozzle.copy(camera.position).addScaledVector(way, 2);
  ext.spray(nozzle, way, dt, null, PUFFS);
}
