// zone-fog.ts: a street that ends in fog: at 35, 45, 50 and 60 m each a person, a car, and a fire with its smoke.
// --arg at=Z   where the player stands (20): from 42 m on in the fog

import { addMind, live } from '../../../game/src/body/mind/trial';
import { glaze } from '../../../game/src/cars/build';
import { addCar, roadHub } from '../../../game/src/cars/trial';
import { Doors } from '../../../game/src/doors/doors';
import { emptyCourse } from '../../../game/src/world/course';
import { CAR_COLORS } from '../../../game/src/world/street/car-colours';
import { installZoneFog } from '../../../game/src/world/street/zone-fog';
import { ZONE, ZONE_ESC, ZONE_FULL } from '../../../game/src/world/street/zones';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const ROWS = [35, 45, 50, 60]; // m
const APART = 5; // m

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build: street });
  const game = roadHub(world);
  game.doors = new Doors(game, [], []);
  // Spreads the rows sideways around the camera's line, x = 7.5, 2.5, -2.5 and -7.5, so a near car
  // does not stand in front of a far one.
  const places = ROWS.map((z, i) => ({ z, x: (1.5 - i) * APART }));
  places.forEach(({ x, z }, i) => {
    // Takes the colours 5, 8, 11 and 14, so another row would need CAR_COLORS to reach index 17.
    addCar(game, 'sedan', x, z, 0.6).paint(CAR_COLORS[3 * i + 5]);
    addMind(game, { x: x + 2, z: z - 1.5, heading: Math.PI });
  });
  game.cars.forEach(glaze);
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);
  const at = Number(args.get('at') ?? 20);
  // At eye height in the middle of the street, looking along +z, the way the rows recede. The
  // target moves with `at`, so the direction stays the same wherever the player stands.
  camera.position.set(0, 1.7, at);
  camera.lookAt(0, 2.2, at + 20);
  world.followShadow(camera.position);
  return {
    step(dt) {
      live(game, dt);
      // The fires are fed anew in every step, 2 m to the other side of the car than the person,
      // and before fire.update moves on what was spawned.
      for (const { x, z } of places) burn(x - 2, z - 1.5);
      for (const car of game.cars) car.update(dt);
      game.fire.update(dt, game.creatures);
    },
  };

  // Amounts are per call and not scaled by dt: at the stage's 60 steps a second that makes 120
  // flames and about 24 puffs of smoke a second for each place.
  function burn(x: number, z: number): void {
    const { flames, smoke } = game.fire;
    for (let i = 0; i < 2; i++) {
      flames.spawn(x + Math.random() - 0.5, 0.2, z, 0, 1.5, 0, 0.8, 0.3, 0.7, 1, 2);
    }
    if (Math.random() < 0.4) smoke.spawn(x, 1.5, z, 0.2, 2, 0, 0.8, 0.7, 3, 1, 0.6);
  }
};

function street(W: World): ReturnType<typeof emptyCourse> {
  installZoneFog(ZONE, ZONE_FULL, ZONE + 2, ZONE_ESC + 6);
  W.half = 90;
  W.bg = 0xb3bdc6;
  W.fogNear = 60;
  W.fogFar = 200;
  // A block on either side every 15 m, in a colour of its own per side, gives the fog something to
  // swallow step by step.
  for (const z of [10, 25, 40, 55, 70]) {
    for (const side of [-1, 1]) W._box(side * 19, 6, z, 8, 12, 14, side > 0 ? 0x8a6f5c : 0x7c8790);
  }
  return emptyCourse();
}
