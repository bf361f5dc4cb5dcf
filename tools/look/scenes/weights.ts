// weights.ts: people with an iron ball locked on a part, each on another one. --arg on=ANK_L: one of them, from near
// --arg speed=1.35: m/s at which they want to walk

import { trialGame } from '../../../game/src/body/creature/trial';
import { addPerson } from '../../../game/src/body/human/test-hub';
import { Grips } from '../../../game/src/body/motion/grips';
import { P } from '../../../game/src/body/skeleton/particles';
import { Factions } from '../../../game/src/factions/factions';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { Restraints } from '../../../game/src/handling/restraints';
import { runParts } from '../../../game/src/main/frame-parts';
import { FrameState } from '../../../game/src/main/frame-state';
import { WORLD } from '../../../game/src/main/step-world';
import { emptyCourse } from '../../../game/src/world/course';
import { World } from '../../../game/src/world/world';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * The keys are what --arg on= accepts, and their order is the order of the people along x when no
 * single part is asked for.
 */
const PARTS = {
  ANK_L: P.ANK_L,
  KNEE_R: P.KNEE_R,
  WRI_L: P.WRI_L,
  PELVIS: P.PELVIS,
  CHEST: P.CHEST,
  NECK: P.NECK,
};
const APART = 1.3; // m
const PUT_ON = 0.5; // s

export const show: Show = ({ renderer, scene, camera, args }) => {
  const speed = Number(args.get('speed') ?? 0);
  // With `on` the list holds one part, so there is one person and the camera comes near. Without
  // it every part in PARTS gets its own person.
  const parts = args.has('on') ? [choose(args, 'on', PARTS, 'ANK_L')] : Object.values(PARTS);
  const game = trialGame(new World(renderer, null, { id: 'weights', build: emptyCourse }));
  game.blood = new BloodFX(game.world, renderer);
  game.blood.surf.envRT?.capture();
  game.factions = new Factions(game);
  game.grips = new Grips(game);
  game.restraints = new Restraints(game);
  showWorld(scene, game.world);
  // People and parts share their index: people[n] later gets the ball on parts[n]. Six parts stand
  // at x = 0 to 6.5 m.
  const people = parts.map((_, n) => addPerson(game, { x: n * APART }, (h) => h.want.set(0, 0, speed)));
  const f = new FrameState();
  let time = 0;
  const look = () => {
    const { pelvis } = people[0];
    // Half the row's length from the first person: 5 * 1.3 / 2 = 3.25 m for six, and 0 for one
    // alone.
    const middle = pelvis.x + ((parts.length - 1) * APART) / 2;
    const near = parts.length === 1;
    const { restraints } = game;
    // Until the ball is put on there is no weights[0], so the near view aims at 0.8 m first and
    // takes its height from the weight afterwards.
    const y = near && restraints.weights[0] ? restraints.weights[0].p[13] : 0.8;
    camera.position.set(middle + (near ? 0.7 : 0), y + (near ? 0.35 : 0.8), pelvis.z + (near ? 1.1 : 6));
    camera.lookAt(middle, y, pelvis.z);
    game.world.followShadow(pelvis);
  };
  look();
  return {
    step(dt) {
      time += dt;
      // The list is empty until the first addWeight, so this loop is not entered again once the
      // balls are on.
      if (time > PUT_ON && game.restraints.weights.length === 0) {
        for (const [n, h] of people.entries()) game.restraints.addWeight(h, parts[n]);
      }
      f.simDt = dt;
      runParts(WORLD, game, f);
      game.restraints.update(dt);
      // Comes last, so that camera and shadow follow where this step has left the first person.
      look();
    },
    caption: () => people.map(({ state }) => state).join(' '),
  };
};
