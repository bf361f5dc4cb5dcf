/*
 * Strikes a body and compares it with an unstruck twin, so that the difference is the reel alone
 * and not breath or habit. The later tests read the springs themselves, right after the blows or
 * one update later.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { trialWorld } from '../ragdoll/trial';
import { P } from '../skeleton/particles';
import type { HitRegion } from './locomotion';
import { FRAME, Walker } from './trial';

const floor = trialWorld();
const back = new Vector3(0, 0, -1); // blows come from the front

/** How far the particles are from those of a twin that wasn't struck, m, after each frame. */
function struck(region: HitRegion, seconds: number, blows = 1): (i: number) => { z: number; y: number } {
  // A new Locomotion draws its habits and clock at random, so the twin takes both over before the
  // first step; otherwise the two would differ without a blow.
  const [hurt, sound] = [new Walker(floor), new Walker(floor)];
  Object.assign(sound.loco.sty, hurt.loco.sty);
  sound.loco._t = hurt.loco._t;
  for (const walker of [hurt, sound]) walker.step();
  for (let n = 0; n < blows; n++) hurt.loco.hit(-1, 0, region, 0, 1, back, 8);
  hurt.run(seconds);
  sound.run(seconds);
  const moved = (i: number, k: number) => hurt.loco.out[3 * i + k] - sound.loco.out[3 * i + k];
  return (i) => ({ y: moved(i, 1), z: moved(i, 2) });
}

test('a blow to the belly throws the chest back before the body folds over it', () => {
  expect(struck('abdomen', 0.1)(P.NECK).z).toBeLessThan(-0.05);
  // The 0.42 rad of queued bend comes in at 2.2 rad/s, over about 0.19 s, while the jolt back acts
  // at once.
  expect(struck('abdomen', 0.7)(P.NECK).z).toBeGreaterThan(0.05);
  expect(Math.abs(struck('abdomen', 12)(P.NECK).z)).toBeLessThan(0.01);
});

test('an arm is flung alone', () => {
  const moved = struck('armR', 0.05);
  expect(moved(P.WRI_R).z).toBeLessThan(-0.15);
  expect(Math.abs(moved(P.WRI_L).z)).toBeLessThan(0.12);
});

test('a struck leg sags, a struck head snaps back', () => {
  expect(struck('legL', 0.3)(P.PELVIS).y).toBeLessThan(-0.08);
  expect(struck('head', 0.1)(P.HEAD).z).toBeLessThan(-0.15);
});

test('nine pellets in one frame shake the body but do not fold it up', () => {
  const walker = new Walker(floor);
  for (let n = 0; n < 9; n++) walker.loco.hit(-1, 0.3, 'torso', 0.5, 1, back, 3);
  const { rPitch, rCrouch, rPushZ } = walker.loco;
  // With r = 1.2 each pellet adds -2.88 to the pitch speed, so the second already meets the cap of
  // 4.5; the push, 0.48 a pellet, meets its 1.8 at the fourth.
  expect(rPitch.v).toBe(-4.5);
  expect(rCrouch.v).toBe(2.6);
  expect(rCrouch.b).toBe(0.22);
  expect(rPushZ.v).toBe(-1.8);
  let low = 1;
  walker.run(2, () => {
    low = Math.min(low, walker.loco.pelvisH);
  });
  expect(low).toBeGreaterThan(0.75);
});

test('a blow from above pushes nobody aside', () => {
  const { loco } = new Walker(floor);
  // Nothing of this direction is level, and `push` returns before it would divide by that zero.
  loco.hit(0, 0, 'torso', 0, 1, new Vector3(0, -1, 0));
  loco.update(FRAME, floor);
  expect([loco.rPushX.x, loco.rPushZ.x]).toEqual([0, 0]);
});
