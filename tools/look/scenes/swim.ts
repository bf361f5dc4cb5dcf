// swim.ts: somebody in the lab's pool, seen from its edge.
// --arg who=large|small: an animal instead
// --arg skill=0.1  how well it swims, 0..1   --arg is=dead|airless|saved|ladder  --arg n=8 people  --arg from=edge|under|top|near

import * as THREE from 'three';
import { addWild } from '../../../game/src/body/animal/mind/trial';
import { addMind, live, mindHub, standPlayer } from '../../../game/src/body/mind/trial';
import { quayWorld } from '../../../game/src/body/motion/swimming/trial';
import { P } from '../../../game/src/body/skeleton/particles';
import { choose } from '../choose';
import { mirrorWorld } from '../mirror-world';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

type Person = ReturnType<typeof addMind>;

/**
 * Each runs once per person, after the person is in the water and has a skill. The empty entries
 * still have to be here so that their names can be chosen; what sets them apart is done in show.
 */
const BEGINS: Record<string, (p: Person) => void> = {
  awake() {},
  dead: ({ h }) => h.phys.kill('debug'),
  // The death comes first and the two amounts of air are written over whatever it left, so this
  // body begins with less air than the plain dead one may have.
  airless({ h }) {
    h.phys.kill('debug');
    h.phys.lungAir = 0.25;
    h.clothAir = 0.1;
  },
  saved() {}, // lifted out once it has breathed water
  ladder() {}, // in a basin with high walls
};

const VIEWS: Record<string, [eye: THREE.Vector3Tuple, at: THREE.Vector3Tuple]> = {
  edge: [
    [-1.2, 1.5, 12.4],
    [-5, -0.5, 9.2],
  ],
  under: [
    [-2.4, -0.9, 11.5],
    [-5, -0.7, 9.3],
  ],
  top: [
    [-5, 4.5, 9.6],
    [-5, 0, 9.5],
  ],
  quay: [
    [0.6, 0.9, 2.6],
    [-2.7, -0.7, 0],
  ],
  near: [
    [-3.4, 0.35, 10.8],
    [-5, -0.3, 9.4],
  ],
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const is = args.get('is') ?? 'awake';
  const begin = choose(args, 'is', BEGINS, 'awake');
  // The basin with high walls is another world at another place, so the ladder case starts from
  // its own view. The other views look at the pool around x -5 and z 9.5.
  const [eye, at] = choose(args, 'from', VIEWS, is === 'ladder' ? 'quay' : 'edge');
  const quay = is === 'ladder';
  const game = mindHub(quay ? quayWorld() : undefined);
  standPlayer(game, 6, -6, { x: 8, z: -8 }); // looks elsewhere
  showWorld(scene, game.world);
  const who = args.get('who');
  // Any word but small gives the large animal.
  if (who) addWild(game, who === 'small' ? 'animal_s' : 'animal_l', { x: -5, z: 9.5, y: -1.9, heading: 1.2 });
  // An animal takes the place of the people: n is then 0, the list stays empty and h below is
  // undefined.
  const n = who ? 0 : Number(args.get('n') ?? 1);
  const people = Array.from({ length: n }, (_, i) => {
    // Rows of four, 0.9 m apart, each row 1 m further back. With n=8 the person at i=5 gets x = -5
    // + 0.9 - 1.3 = -5.4 and z = 8.5. The 1.3 roughly centres a full row, and one alone stays at
    // -5.
    const x = -5 + (i % 4) * 0.9 - (n > 1 ? 1.3 : 0);
    const p = addMind(game, quay ? { z: 0.8, y: -3.3 } : { x, z: 9.5 - Math.floor(i / 4), y: -1.75 });
    // The skill is kept in two places, the mind and the body, and both must get the same number.
    p.b.skill = p.h.phys.skill = Number(args.get('skill') ?? 0.8);
    begin(p);
    return p;
  });
  camera.position.set(...eye);
  camera.lookAt(...at);
  game.world.followShadow(camera.position);
  mirrorWorld(renderer, game, quay ? new THREE.Vector3() : new THREE.Vector3(-5, 1.6, 9.5));
  const h = people[0]?.h;
  return {
    step(dt) {
      // Only the first person is lifted, and the hold is set again in each step while the water in
      // the lungs is above 60. It precedes live, so the step that follows already feels the pull.
      if (h && is === 'saved' && h.phys.lungWater > 60) h.rag.setGrab(P.CHEST, -5, 1.2, 5.6);
      live(game, dt);
      game.blood.update(dt, game.creatures);
      game.water.update(dt, camera);
    },
    caption: () => game.creatures.map((c) => `${c.state} ${c.phys.drownStage}`).join(', '),
  };
};
