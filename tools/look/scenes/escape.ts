// escape.ts: somebody climbs out of a wreck.
// --arg kind=sedan|ev|bus, lie=up|left|right|roof, seat=N
// --arg exit=w4|d2  the window or door that has just opened; without it they find their own way, behind jammed doors
// --arg from=side|behind|ahead|top, near=M

import { Vector3 } from 'three';
import { live } from '../../../game/src/body/mind/trial';
import { addWreck, leaveBy, seatIn, wreckHub } from '../../../game/src/cars/escape/trial';
import type { CarKind } from '../../../game/src/cars/specs/spec';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const KINDS: Record<string, CarKind> = { sedan: 'sedan', ev: 'ev', bus: 'bus' };
const LYING = { up: 'up', left: 'left', right: 'right', roof: 'roof' } as const;

/** Where the eye stands from the car, in the world. */
const VIEWS = {
  side: new Vector3(-4.6, 1.7, 0.4),
  behind: new Vector3(-2.6, 1.9, -4.2),
  ahead: new Vector3(-2.4, 1.9, 4.4),
  top: new Vector3(2.6, 3.6, 1.6),
};

export const show: Show = ({ scene, camera, args }) => {
  const game = wreckHub();
  showWorld(scene, game.world);
  const exit = args.get('exit');
  const car = addWreck(game, choose(args, 'kind', KINDS, 'sedan'), choose(args, 'lie', LYING, 'up'), !exit);
  game.blood.surf.envRT?.capture();
  const h = seatIn(game, car, Number(args.get('seat') ?? 1));
  if (exit) leaveBy(car, exit);
  else h.setState('flee');
  camera.fov = 40;
  camera.updateProjectionMatrix();
  const eye = choose(args, 'from', VIEWS, 'side');
  const near = Number(args.get('near') ?? 1);
  const to = new Vector3(-0.5, 0.7, 0.1);
  const middle = new Vector3();
  const look = () => {
    camera.position.copy(eye).multiplyScalar(near).add(middle.copy(car.pos).setY(0));
    camera.lookAt(middle.add(to));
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
