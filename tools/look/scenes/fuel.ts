// fuel.ts: fuel that has leaked onto the ground, seen by somebody who stands there: a pool from which a trail winds away.
// --arg on=asphalt|concrete|tiles|lab
// --arg from=standing|near|above|low
// --arg litres=1.5   in the pool; --arg thin=0.01  litres for each metre of the trail
// --arg light=1      the trail's far end is lit after a second

import { type PerspectiveCamera, Vector3 } from 'three';
import { roadHub } from '../../../game/src/cars/trial';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { FuelPuddles } from '../../../game/src/fx/fuel/fuel-puddles';
import type { FuelNode } from '../../../game/src/fx/fuel/trails';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const GROUNDS: Record<string, number | null> = {
  asphalt: 0x3c3e40,
  concrete: 0x7d8386,
  tiles: 0xe6e8e4,
  lab: null,
};

const EYES: Record<string, [x: number, y: number, z: number]> = {
  standing: [0, 1.65, 2.6],
  near: [0.3, 0.8, 1],
  above: [0, 5, 0.1],
  low: [0, 0.35, 3],
};

const TRAIL = 24; // drips

export const show: Show = ({ renderer, scene, camera, args }) => {
  const colour = choose(args, 'on', GROUNDS, 'asphalt');
  const world = colour === null ? new World(renderer) : plainGround(renderer, colour);
  const middle = colour === null ? new Vector3(-17, 0, 2) : new Vector3(0, 0.1, 0);
  const game = roadHub(world);
  game.blood = new BloodFX(world, renderer);
  game.fuel = new FuelPuddles(game); // reflects what the blood does
  game.blood.surf.envRT?.capture();
  showWorld(scene, world);
  world.followShadow(middle);
  const look = choose(args, 'from', EYES, 'standing');
  place(camera, middle, look);

  const { x, y, z } = middle;
  const thin = Number(args.get('thin') ?? 0.01) / 4;
  let link: FuelNode | null = game.fuel.add(x - 0.6, y, z, Number(args.get('litres') ?? 1.5));
  for (let i = 0; i < TRAIL; i++) {
    const s = 0.25 * (i + 1);
    link = game.fuel.drip(x - 0.6 + 0.9 * s, y, z - 0.35 * s + 0.5 * Math.sin(1.4 * s), thin, link);
  }
  const end = new Vector3(link?.x, 0, link?.z);
  let lit = !args.has('light');
  return {
    step(dt) {
      game.simTime += dt;
      if (!lit && game.simTime > 1) {
        lit = true;
        game.fuel.ignite(end.x, end.z, 0.1);
      }
      game.fire.update(dt, []);
      game.fuel.update(dt, []);
    },
    caption: () => `${game.fuel.list.length} spots, ${game.fire.patches.length} fires`,
  };
};

function plainGround(renderer: Parameters<Show>[0]['renderer'], colour: number): World {
  return new World(renderer, null, {
    id: 'trial',
    build(w) {
      w._box(0, 0.05, 0, 20, 0.1, 20, colour);
      return emptyCourse();
    },
  });
}

function place(camera: PerspectiveCamera, at: Vector3, eye: [number, number, number]): void {
  camera.position.set(...eye).add(at);
  camera.lookAt(at);
}
