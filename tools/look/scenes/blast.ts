// blast.ts: a hand grenade goes off on the floor before somebody, after half a second.
// --arg at=0.5    m before the feet; high=1.2: m above the floor
// --arg wall=1    with a wall between them
// --arg tnt=0.75  another charge, kg
// --arg people=8  in a ring round it; the first one is followed
// --arg slow=0.1  slow motion; from=near|side|far

import { Vector3, type Vector3Tuple } from 'three';
import { finishAnatomy } from '../../../game/src/body/anatomy/warm-up';
import { addMind } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { blastHub, watch } from '../../../game/src/weapons/blast/trial';
import { choose } from '../choose';
import { injuries } from '../injuries';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

const BEGINS = 0.5; // s
const WALL: TrialBox = [0, 1.2, -0.35, 4, 2.4, 0.15];

const VIEWS: Record<string, Vector3Tuple> = {
  near: [1.1, 1.1, -1.6],
  side: [3.6, 1.5, -2.2],
  far: [8, 2.2, -6],
};

export const show: Show = async ({ renderer, scene, camera, args }) => {
  const number = (name: string, or: number) => Number(args.get(name) ?? or);
  const at = number('at', 0.5);
  const view = choose(args, 'from', VIEWS, 'side');
  const game = blastHub(args.has('wall') ? [WALL] : []);
  game.blood = new BloodFX(game.world, renderer);
  showWorld(scene, game.world);
  game.blood.surf.envRT?.capture();

  const centre = new Vector3(0, number('high', 0.03), -at);
  const n = number('people', 1);
  const people = Array.from({ length: n }, (_, i) => {
    const a = (2 * Math.PI * i) / n;
    const place = { x: at * Math.sin(a), z: at * Math.cos(a) - at, heading: a + Math.PI };
    return addMind(game, place).h;
  });
  await finishAnatomy();

  const look = () => {
    const { x, z } = people[0].pelvis;
    camera.position.set(x + view[0], view[1], z + view[2]);
    camera.lookAt(x, 0.7, z);
    game.world.followShadow(people[0].pelvis);
  };
  look();
  const slow = number('slow', 1);
  let t = 0;
  return {
    step(dt) {
      const before = t;
      t += dt;
      if (before < BEGINS && t >= BEGINS) game.explode(centre, { tnt: number('tnt', 0.25) });
      const simDt = t < BEGINS ? dt : dt * slow;
      watch(game, simDt);
      game.effects.update(simDt);
      game.blood.update(simDt, game.creatures);
      look();
    },
    caption: () => people.map((h) => `${h.state}: ${injuries(h)}`).join(' | '),
  };
};
