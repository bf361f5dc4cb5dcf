// carried.ts: blood that bodies take with them. --arg do=walk: out of a pool, leaving prints
// artery: a stream that beats with the heart
// drag: a bleeding body is pulled by the chest   lean: a bloody hand along a wall
// fall: into a pool   --arg from=ground: stays behind

import * as THREE from 'three';
import { trialGame } from '../../../game/src/body/creature/trial';
import { WOUND } from '../../../game/src/body/creature/wounds';
import type { Human } from '../../../game/src/body/human/human';
import { addPerson, play } from '../../../game/src/body/human/test-hub';
import { B } from '../../../game/src/body/skeleton/bones';
import { P } from '../../../game/src/body/skeleton/particles';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import type { Game } from '../../../game/src/game';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Stages one act with a single person and plenty of blood, picked by --arg do, and films it. An
 * act's begin runs once on the finished game and person, and reads game.blood, so the BloodFX has
 * to be set before it. After that, order steers the person through the callback given to
 * addPerson, while each runs ahead of every step. The game is then played, the blood updated and
 * the camera placed last, so that it sees where the pelvis has just come to.
 */
interface Act {
  begin(game: Game, h: Human): void;
  order?(h: Human, t: number): void;
  each?(h: Human, t: number): void;
}

const ahead = (h: Human, speed: number) => h.want.set(0, 0, speed);

function bloodyHands({ blood }: Game, h: Human): void {
  for (const pair of h.def.HANDS) for (const i of pair) blood._body(h).wet[i] = 0.9;
}

/** Pulls the trunk along at so many m/s. */
function pull({ rag }: Human, speed: number): void {
  rag.wake();
  // The gap between x and the previous position px is a particle's velocity per step of 1/120 s:
  // at 0.9 m/s px is put 0.0075 m behind in z. Motion along x and y stays as it was.
  for (const i of [P.PELVIS, P.SPINE, P.CHEST, P.SHO_L, P.SHO_R])
    rag.px[3 * i + 2] = rag.x[3 * i + 2] - speed / 120;
}

const ACTS: Record<string, Act> = {
  walk: {
    begin({ blood }) {
      blood._feedPool(0, 0, 0.7, 500);
    },
    order: (h, t) => ahead(h, t < 2 ? 0 : 1.3),
  },
  drag: {
    begin(_, h) {
      const wound = h.addWound(B.CHEST, 0.05, 1.3, 0.13, 0, 0, 1, WOUND.ENTRY, 0.006);
      h.phys.addBleed('tissue', 'a.muscle', 8, false, wound, 0.3);
      h.setState('unconscious');
    },
    each(h, t) {
      if (t > 3) pull(h, 0.9);
    },
  },
  artery: {
    begin(_, h) {
      const wound = h.addWound(B.NECK, 0.04, 1.5, 0.04, 0.8, 0, 0.6, WOUND.ENTRY, 0.005, { arterial: true });
      h.phys.addBleed('artery', 'a.carotid', 22, false, wound, 0.3);
    },
    order: (h, t) => ahead(h, t < 6 ? 0 : 1.6),
  },
  lean: {
    begin: bloodyHands,
    order(h, t) {
      const { loco } = h;
      ahead(h, t < 1 ? 0 : 0.6);
      loco.leanF = 0.15;
      loco.armMode[0] = 'brace';
      // The wall from build is 0.2 m thick around x = 0.6, so its near face lies at 0.5, where the
      // hand goes. The target is set anew from root.z, 0.3 m ahead, and so slides along the wall
      // with the walker.
      loco.armTarget[0].set(0.5, 1.15, loco.root.z + 0.3);
      loco.armNormal[0].set(-1, 0, 0);
      loco.braceTan[0].set(0, 0, 1);
    },
  },
  fall: {
    begin({ blood }, h) {
      for (const z of [-1, 1]) blood._feedPool(0, 0, z, 900); // whichever way the fall goes
      h.loco.hit(-1, 0, 'head', 0, 1, new THREE.Vector3(0, 0, 1), 12);
    },
    each(h, t) {
      // A window of 0.02 s is wider than a step of 1/60 s, which therefore cannot jump over it.
      if (t > 3 && t < 3.02) h.setState('unconscious');
    },
  },
};

const VIEWS: Record<string, THREE.Vector3Tuple> = { side: [-2.6, 2, 0.4], ground: [-0.4, 1.7, 1.9] };

export const show: Show = ({ renderer, scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'walk');
  const view = choose(args, 'from', VIEWS, 'side');
  const follows = view !== VIEWS.ground;
  const world = new World(renderer, null, {
    id: 'carried',
    build(W) {
      W._box(0.6, 1.25, 3, 0.2, 2.5, 8, 0xc9c4ba);
      return emptyCourse();
    },
  });
  const game = trialGame(world);
  game.blood = new BloodFX(world, renderer);
  showWorld(scene, world);
  game.blood.surf.envRT?.capture();
  const h = addPerson(game, {}, (person) => act.order?.(person, person.time));
  act.begin(game, h);
  const step = (dt: number) => {
    act.each?.(h, h.time);
    play(game, dt);
    game.blood.update(dt, game.creatures);
    const { pelvis } = h;
    camera.position.fromArray(view);
    // Adding the pelvis also raises the eye by its height; setY puts it back to the view's own, so
    // it does not sink when the body falls.
    if (follows) camera.position.add(pelvis).setY(view[1]);
    camera.lookAt(follows ? pelvis.x : 0, follows ? 0.3 : 0, follows ? pelvis.z - 0.6 : 1.8);
    world.followShadow(pelvis);
  };
  // The camera is placed only inside step, so one runs before the first picture.
  step(1 / 60);
  return {
    step,
    caption: () => `${h.state}  pools ${game.blood.pools.length}  ${game.blood.surf.tilesText}`,
  };
};
