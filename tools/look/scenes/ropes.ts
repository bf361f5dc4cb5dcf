// ropes.ts: people in ropes. --arg do=hang: by the neck, from a beam   wrist   apart: between two walls
// slack: a loose noose, and a rope over a crate   four: by hands and feet   pair: one drags the other   --arg from=near

import { Vector3 } from 'three';
import { addMind, standPlayer } from '../../../game/src/body/mind/trial';
import type { TrialBox } from '../../../game/src/body/ragdoll/trial';
import { P } from '../../../game/src/body/skeleton/particles';
import { BloodFX } from '../../../game/src/fx/blood/blood-fx';
import { bodyEnd, endAt, type RopeEnd } from '../../../game/src/handling/rope/ends';
import { nail, ropeHub, runRopes } from '../../../game/src/handling/rope/trial';
import { choose } from '../choose';
import { showWorld } from '../show-world';
import type { Show } from '../stage';

/**
 * Ties one or two people to beams, walls, the ground or each other, and watches the ropes take
 * their weight. An act gives the boxes to build and the ropes by body particle. The people first
 * stand for a moment, then each rope is cut to the distance it has to span plus some slack, so
 * that it doesn't jerk at once. Acts with a reel length then have their ropes shortened notch by
 * notch while the simulation runs.
 */
interface Act {
  boxes: readonly TrialBox[];
  /** What is tied to each particle of the first person, or to the second one's. */
  ropes: readonly (readonly [part: number, to: RopeEnd | number])[];
  loose?: number; // m
  reel?: number; // m, to which they are reeled in, a notch every half second
}

/**
 * Centre, then full size: the underside lies at 2.95 - 0.1 = 2.85, where the nails are.
 */
const BEAM: TrialBox = [0, 2.95, 0, 4, 0.2, 0.2];
/**
 * The inner faces are at x = 3 and -3, just where side ties its ropes.
 */
const SIDES: TrialBox[] = [
  [-3.1, 1.25, 0, 0.2, 2.5, 2],
  [3.1, 1.25, 0, 0.2, 2.5, 2],
];
const side = (x: number): RopeEnd => ({
  k: 'world',
  p: new Vector3(x, 1.7, 0),
  n: new Vector3(-Math.sign(x), 0, 0),
});

/**
 * Every act needs at least one rope, as the near view follows the particle of the first.
 */
const ACTS: Record<string, Act> = {
  hang: { boxes: [BEAM], ropes: [[P.HEAD, nail(0, 2.85, 0)]], reel: 0.75 },
  wrist: { boxes: [BEAM], ropes: [[P.WRI_L, nail(0, 2.85, 0)]], reel: 0.6 },
  apart: {
    boxes: SIDES,
    ropes: [
      [P.WRI_L, side(3)],
      [P.ANK_R, side(-3)],
    ],
    reel: 0.8,
  },
  slack: {
    boxes: [BEAM, [-0.9, 0.4, 0.9, 0.7, 0.8, 0.7]],
    ropes: [
      [P.HEAD, nail(0.3, 2.85, 0)],
      [P.WRI_R, { k: 'world', p: new Vector3(-2.2, 0, 1.6), n: new Vector3(0, 1, 0) }],
    ],
    loose: 0.8,
  },
  four: {
    boxes: [BEAM, [0, 2.95, -1.5, 4, 0.2, 0.2]],
    ropes: [
      [P.WRI_L, nail(1, 2.85, 0)],
      [P.WRI_R, nail(-1, 2.85, 0)],
      [P.ANK_L, nail(1, 2.85, -1.5)],
      [P.ANK_R, nail(-1, 2.85, -1.5)],
    ],
    reel: 1.2,
  },
  pair: { boxes: [], ropes: [[P.HEAD, P.ANK_L]], loose: 0.5 },
};

export const show: Show = ({ renderer, scene, camera, args }) => {
  const act = choose(args, 'do', ACTS, 'hang');
  const game = ropeHub(act.boxes);
  const { world, ropes } = game;
  game.blood = new BloodFX(world, renderer);
  showWorld(scene, world);
  game.blood.surf.envRT?.capture();
  standPlayer(game, 0, 9, { x: 0, z: 0 });
  const { h } = addMind(game);
  // A second person is made only if some rope ends at a particle number; otherwise this is the
  // first one again and goes unused.
  const second = act.ropes.some(([, to]) => typeof to === 'number') ? addMind(game, { x: 1.2 }).h : h;
  runRopes(game, 0.1);
  for (const [part, to] of act.ropes) {
    const end = bodyEnd(h, part);
    const other = typeof to === 'number' ? bodyEnd(second, to) : to;
    const way = endAt(end, new Vector3()).distanceTo(endAt(other, new Vector3()));
    // Over a distance of 1.2, a slack of 0.5 gives a rope of 1.7.
    ropes.add(end, other, way + (act.loose ?? 0.03));
  }

  const near = args.get('from') === 'near';
  let t = 0;
  const look = () => {
    const [x, y, z] = near ? h.rag.x.subarray(3 * act.ropes[0][0]) : [0, 1.4, 0];
    camera.position.set(near ? 0.8 * x + 0.3 : 1.6, y + (near ? 0.25 : 0.3), z + (near ? 0.9 : 5));
    camera.lookAt(x, y, z);
    // Cloned, as setY would otherwise drop the camera itself to the ground.
    world.followShadow(camera.position.clone().setY(0));
  };
  look();
  return {
    step(dt) {
      // True when this step passes a half second: from 0.49 to 0.51 the floor goes from 0 to 1.
      const notch = Math.floor(2 * t) !== Math.floor(2 * (t + dt));
      t += dt;
      // Tested before shortening, so no notch goes below reel: for 0.75, a rope of 1 stops at
      // 0.85. Without reel, 99 keeps ropes as they are.
      if (notch) for (const rope of ropes.list) if (rope.want - 0.15 >= (act.reel ?? 99)) rope.change(-0.15);
      runRopes(game, dt);
      game.blood.update(dt, game.creatures);
      look();
    },
    caption: () => {
      // Only ends on a body have a pull to show; flatMap drops the others.
      const pull = ropes.list.flatMap(({ a }) => (a.k === 'body' ? [`${a.T.toFixed(0)} N`] : []));
      return `${h.state} ${h.phys.conscious.toFixed(2)}  ${pull.join(' ')}  ${renderer.info.render.calls} calls`;
    },
  };
};
