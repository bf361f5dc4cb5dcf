// shots.ts: how many shots a second can be followed through bodies, and what the first of a frame costs, when the
// skin near its path is brought into the pose.

import { newBallisticsFrame, traceShot } from '../../game/src/body/health/ballistics';
import { posedSkin, posePatch } from '../../game/src/body/health/posed-skin';
import { bendAtRandom, seeded } from '../../game/src/body/ragdoll/random-pose';
import { limpBody, trialWorld } from '../../game/src/body/ragdoll/trial';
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
  ];
}

/** Microseconds a call, in the best round. */
function micros(work: (n: number) => void): number {
  const ms = bestRound(ROUNDS, () => {
    for (let n = 0; n < RAYS; n++) work(n);
  });
  return (ms * 1000) / RAYS;
}
