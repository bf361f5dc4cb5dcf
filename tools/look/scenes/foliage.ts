// foliage.ts: a street tree, a bush with grass round it, and more trees down the street, in the wind.
// --arg from=near|sunny|under|bush|far   the eye stands 8 m before the tree, under it, at the bush, or 60 m away
// --arg trees=N                    so many down the street (6)

import { emptyCourse } from '../../../game/src/world/course';
import { Foliage } from '../../../game/src/world/foliage/foliage';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

type Point = [x: number, y: number, z: number];

const VIEWS: Record<string, readonly [from: Point, to: Point]> = {
  near: [
    [-1.5, 1.7, -8],
    [-0.5, 2.6, 0],
  ],
  under: [
    [0.8, 1.7, -0.6],
    [0.2, 4, 0.6],
  ],
  bush: [
    [-2.6, 1.5, -1.6],
    [-2.6, 0.6, 0],
  ],
  sunny: [
    [3, 1.7, 8],
    [0, 2.6, 0],
  ],
  far: [
    [-4, 1.7, -60],
    [0, 2.5, 0],
  ],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const plants = new Foliage(7);
  const world = new World(renderer, null, {
    id: 'trial',
    build(W) {
      W.bg = 0xb3bdc6;
      W.half = 90;
      plants.tree(0, 0);
      plants.bush(-2.6, 0.6, 0, 0.4);
      for (let i = 0; i < 5; i++) {
        const a = (2 * Math.PI * i) / 5;
        plants.tuft(-2.6 + 0.33 * Math.cos(a), 0.6, 0.33 * Math.sin(a), 0.27);
      }
      W._box(-2.6, 0.3, 0, 0.9, 0.6, 0.9, 0x9a9890);
      for (let n = 0; n < Number(args.get('trees') ?? 6); n++) plants.tree(n % 2 === 0 ? 5 : -9, 3 + 4 * n);
      W.deco.add(plants.build());
      return { ...emptyCourse(), animate: (dt) => plants.tick(dt) };
    },
  });
  showWorld(scene, world);
  world.followShadow({ x: 0, z: 0 });
  const [from, to] = choose(args, 'from', VIEWS, 'near');
  camera.position.set(...from);
  camera.lookAt(...to);
  return { step: (dt) => world.animate(dt), caption: () => `${renderer.info.render.triangles} triangles` };
};
