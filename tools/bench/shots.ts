// shots.ts: how many shots a second can be followed through bodies; what the first of a frame costs, when the skin near its
// path is brought into the pose; and how long a blast holds up the world that cuts off five limbs of one person.

import { Vector3 } from 'three';
import { play, TrialCreature, trialGame } from '../../game/src/body/creature/trial';
import { newBallisticsFrame, traceShot } from '../../game/src/body/health/ballistics';
import { posedSkin, posePatch } from '../../game/src/body/health/posed-skin';
import { bendAtRandom, seeded } from '../../game/src/body/ragdoll/random-pose';
import { limpBody, trialWorld } from '../../game/src/body/ragdoll/trial';
import { LONG } from '../../game/src/body/skeleton/particles';
import type { Row } from './rows';
import { bestRound } from './timing';

const RAYS = 1024;
const ROUNDS = 20;

export function benchShots(): Row[] {
  const random = seeded(4);
  const world = trialWorld();
  const bodies = Array.from({ length: 10 }, () => {
    const rag = limpBody(world);
    bendAtRandom(rag, random, 0.6);
    return { def: rag.def, rag, cutMask: 0 };
  });
  const rays = Array.from({ length: RAYS }, () => 2 * Math.PI * random());

  /** From 5 m away, all round, at one particle after the other. */
  const shoot = (n: number, crowd: number) => {
    const c = bodies[n % crowd];
    const o = 3 * (n % c.def.NP);
    const x = Math.sin(rays[n]);
    const z = Math.cos(rays[n]);
    const at = c.rag.x;
    traceShot(c, at[o] - 5 * x, at[o + 1], at[o + 2] - 5 * z, x, 0, z, 20, 62);
  };
  const wholeSkin = (n: number) => {
    newBallisticsFrame();
    const skin = posedSkin(bodies[n % 10]);
    for (let i = 0; i < skin.shown; i++) posePatch(skin, skin.which[i]);
  };
  const firstShot = (n: number) => {
    newBallisticsFrame();
    shoot(n, 10);
  };
  return [
    { what: 'shots on one body', value: 1000 / micros((n) => shoot(n, 1)), unit: 'thousand/s' },
    { what: 'shots on ten bodies in turn', value: 1000 / micros((n) => shoot(n, 10)), unit: 'thousand/s' },
    { what: 'first shot of a frame on a body', value: micros(firstShot), unit: 'us' },
    { what: 'posing all of its skin', value: micros(wholeSkin), unit: 'us' },
    {
      what: 'five limbs cut off in one blast: slowest frame',
      value: slowestOfBlast(),
      unit: 'ms (goal: 12)',
    },
  ];
}

const BLASTS = 40;
const FRAME = 1 / 60; // s
const LIMBS = [LONG.HUMERUS_L, LONG.HUMERUS_R, LONG.FEMUR_L, LONG.FEMUR_R, LONG.TIBIA_L];

/** A person is torn apart, shot at in the next frame, and falls: the slowest frame of the typical blast, ms. */
function slowestOfBlast(): number {
  const slowest = Array.from({ length: BLASTS }, () => {
    const game = trialGame();
    const c = new TrialCreature(game);
    play(game, 0.2);
    const frame = (work: () => void) => {
      const start = performance.now();
      newBallisticsFrame();
      work();
      play(game, FRAME);
      return performance.now() - start;
    };
    const [x, y, z] = c.rag.x;
    const away = new Vector3(1, 0, 0.5).normalize();
    const blast = frame(() => {
      for (const limb of LIMBS) c.sever(limb, away, 6);
    });
    const shot = frame(() => traceShot(c, x, y, z + 5, 0, 0, -1, 10, 62));
    return Math.max(blast, shot, ...Array.from({ length: 30 }, () => frame(() => {})));
  });
  return slowest.sort((a, b) => a - b)[BLASTS / 2];
}

/** Microseconds a call, in the best round. */
function micros(work: (n: number) => void): number {
  const ms = bestRound(ROUNDS, () => {
    for (let n = 0; n < RAYS; n++) work(n);
  });
  return (ms * 1000) / RAYS;
}
