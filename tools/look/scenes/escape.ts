// escape.ts: somebody climbs out of a wreck.
// --arg kind=sedan|ev|bus, lie=up|left|right|roof, seat=N
// --arg exit=w4|d2  the window or door that has just opened; without it they find their own way, behind jammed doors
// --arg from=side|behind|ahead|top, near=M

import { Vector3 } from 'three';
import { addMind, live } from '../../../game/src/body/mind/trial';
import { glaze } from '../../../game/src/cars/build';
import type { Car } from '../../../game/src/cars/car';
import { startCrawl } from '../../../game/src/cars/escape/crawl';
import { enrol } from '../../../game/src/cars/escape/enrol';
import type { CarKind } from '../../../game/src/cars/specs/spec';
import { addCar, roadHub, roll } from '../../../game/src/cars/trial';
import { Doors } from '../../../game/src/doors/doors';
import { Shards } from '../../../game/src/fx/splinters';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: Record<string, CarKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus' };
const LIES = { up: 0, left: -Math.PI / 2, right: Math.PI / 2, roof: Math.PI };

/** Where the eye stands from the car, in the world. */
const VIEWS = {
  side: new Vector3(-4.6, 1.7, 0.4),
  behind: new Vector3(-2.6, 1.9, -4.2),
  ahead: new Vector3(-2.4, 1.9, 4.4),
  top: new Vector3(2.6, 3.6, 1.6),
};

export const show: Show = ({ scene, camera, args }) => {
  const game = roadHub([]);
  game.shards = new Shards(game);
  game.doors = game.world.doors = new Doors(game, [], []);
  showWorld(scene, game.world);
  const car = addCar(game, choose(args, 'kind', KINDS, 'sedan'));
  glaze(car);
  layOver(car, choose(args, 'lie', LIES, 'up'));
  roll(game, 2);
  game.blood.surf.envRT?.capture();
  car.crashT = game.simTime;
  const { h } = addMind(game, { x: 20 });
  h.sitInCar(car, car.seats[Number(args.get('seat') ?? 1)]);
  const exit = args.get('exit');
  if (exit) leaveBy(car, exit);
  else {
    for (const st of car.doorSt) st.jam = true;
    h.setState('flee');
  }
  camera.fov = 40;
  camera.updateProjectionMatrix();
  const eye = choose(args, 'from', VIEWS, 'side');
  const near = Number(args.get('near') ?? 1);
  const to = new Vector3(-0.5, 0.8, 0.1);
  const look = () => {
    camera.position.copy(eye).multiplyScalar(near).add(car.pos);
    camera.lookAt(new Vector3().copy(to).add(car.pos));
    game.world.followShadow(car.pos);
  };
  look();
  return {
    step(dt) {
      live(game, dt);
      car.update(dt, 1);
      look();
    },
    caption: () => `${h.state} ${h._ex?.mode ?? ''} ${h._ex?.act?.key ?? ''}`,
  };
};

/** On its side or roof, about to settle. */
function layOver(car: Car, turn: number): void {
  if (turn === 0) return;
  const { spec } = car;
  const t = car._tumbleInit();
  t.Q.setFromAxisAngle(new Vector3(0, 0, 1), turn);
  t.C.y = (Math.abs(turn) > 2 ? spec.y1 - spec.hcg : spec.wid / 2) + 0.05;
}

function leaveBy(car: Car, exit: string): void {
  const [{ c }] = car.riders;
  const n = Number(exit.slice(1));
  const e = enrol(car, c, 0.3, 0);
  if (exit.startsWith('d')) {
    const st = car.doorSt[n];
    car.toggleDoor(st, true);
    st.a = st.d.max;
    startCrawl(car, c, e, { k: 'door', st }, 0);
  } else {
    car.smashWindow(n);
    startCrawl(car, c, e, { k: 'win', i: n }, 0);
  }
}
