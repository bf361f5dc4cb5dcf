// cooler.ts: a water cooler that has been shot, on a stand, and the bomb site before it with a charge in it.
// --arg shots=N   how often (3)

import { Vector3 } from 'three';
import { BombSite } from '../../../game/src/rigs/bomb-site';
import { WaterCooler } from '../../../game/src/rigs/water-cooler';
import { rangeHub } from '../../../game/src/weapons/trial';
import { type Course, emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Shoots holes into a water cooler before the first picture, then lets it run while a charge lies
 * in the bomb site next to it. The course that build returns places both, and the cooler and site
 * are made from it. Each step moves the cooler first, and the site is updated after the grenades.
 */
const STEP = 1 / 120; // s
const STAND = 1; // m high

export const show: Show = ({ renderer, scene, camera, args }) => {
  const world = new World(renderer, null, { id: 'trial', build });
  const game = rangeHub(world);
  const { cooler: place, bombSite } = world.course;
  if (!place || !bombSite) throw new Error('The map has neither.');
  const cooler = new WaterCooler(game, place);
  const site = new BombSite(game, bombSite);
  game.cooler = cooler;
  for (let n = 0; n < Number(args.get('shots') ?? 3); n++) {
    // Each shot starts 0.03 m further right and 0.09 m higher: the usual three at heights 1.15,
    // 1.24 and 1.33 m, above the stand's top at 1 m.
    const shot = game.weapon.shot(new Vector3(0.03 * n - 0.06, 1.15 + 0.09 * n, 3), new Vector3(0, 0, -1));
    game.weapon.step(shot, 5);
  }
  game.grenades.spawn(new Vector3(1.6, 0.05, 0.9), new Vector3(), Number.POSITIVE_INFINITY, 'c4');
  showWorld(scene, world);
  camera.position.set(1.2, 1.7, 3.2);
  camera.lookAt(0.7, 0.7, 0);
  return {
    step(dt) {
      // Half a STEP of slack keeps rounding from adding a step: a dt of 1/60 s gives exactly two.
      for (let t = 0; t < dt - STEP / 2; t += STEP) cooler.step(STEP);
      cooler.update(dt);
      game.grenades.step(dt);
      site.update();
      game.water.update(dt, camera);
    },
    caption: () =>
      `${(1000 * cooler.level).toFixed(0)} mm, ${cooler.holes.length} holes, ${site.armed.size} charges`,
  };
};

function build(W: World): Course {
  W.half = 20;
  W._box(0, STAND / 2, 0, 0.32, STAND, 0.32, 0xe8e8e4);
  W._box(0, 1.5, -1.5, 6, 3, 0.2, 0xb9b5a8);
  return { ...emptyCourse(), cooler: { x: 0, y: STAND, z: 0 }, bombSite: { x: 1.6, z: 0.9, r: 0.75 } };
}
