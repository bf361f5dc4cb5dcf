/*
 * Plays short key sequences on a Locomotion and compares the particles in `out` with the poses
 * that went in. Every sequence starts from the kneeling pose, and a key is placed in the world as
 * it is added, so the root's position at that moment counts. The tests then step the clock by hand
 * to check the curve, the limit on keys and the turn of the head.
 */
import { expect, test } from 'vitest';
import { trialWorld } from '../ragdoll/trial';
import { P, REST } from '../skeleton/particles';
import { Locomotion } from './locomotion';
import { MAIN } from './pose-builder';
import { POSES } from './poses';
import { FRAME } from './trial';

const floor = trialWorld();

/** A kneeling body that stands up through the given keys. */
function begun(keys: [pose: Float32Array | 'stand', dur: number][], kind: 'getup' | 'chairup' = 'chairup') {
  const loco = new Locomotion();
  loco._seqBegin(kind, POSES.kneel, 'stand');
  for (const [n, [pose, dur]] of keys.entries()) loco._seqAdd(`key ${n}`, pose, dur);
  return loco;
}

const expectPose = (out: Float32Array, pose: ArrayLike<number>) => {
  // The floor may lift toes by 5 mm, and the bones of a designed pose are up to 1 cm off.
  for (let o = 0; o < 3 * MAIN; o++) expect(Math.abs(out[o] - pose[o])).toBeLessThan(0.012);
};

test('begins at the pose of the body, passes its keys without a jump and ends on the last one', () => {
  const loco = begun([
    [POSES.halfKneel, 0.6],
    [POSES.lunge, 0],
    ['stand', 0.7],
  ]);
  // With no time gone the fade is 0, so leads and smoothing vanish and the first key comes out.
  loco.update(0, floor);
  expectPose(loco.out, POSES.kneel);
  expect(loco.seqStage).toBe('key 0');

  const calm = begun([
    [POSES.halfKneel, 0.6],
    ['stand', 0.7],
  ]);
  let before = Float32Array.from(POSES.kneel);
  while (!calm.seqDone) {
    calm.update(FRAME, floor);
    for (let o = 0; o < 3 * MAIN; o++) expect(Math.abs(calm.out[o] - before[o])).toBeLessThan(0.06); // 3.6 m/s
    // The player writes every frame into the same array, so the last one has to be copied.
    before = calm.out.slice();
  }
  expectPose(calm.out, REST);

  loco.update(9, floor);
  expect(loco.out.every(Number.isFinite)).toBe(true);
  expectPose(loco.out, REST);
});

test('a key stays where the body was when it was added, and a full sequence takes no more', () => {
  const loco = begun([]);
  for (let n = 1; n < 15; n++) {
    loco.root.x = n;
    loco._seqAdd('step', 'stand', 0.1);
  }
  // The starting pose takes one buffer, so 11 of the 14 additions fit: the last key kept has x =
  // 11, though the root went on to 14.
  expect(loco.seqN).toBe(12);
  loco.update(2, floor);
  expect(loco.out[3 * P.HEAD]).toBeCloseTo(11);
  expect(loco.seqDone).toBe(true);
  loco.mode = 'hold';
  expect(loco.seqDone).toBe(false);
});

test.each([
  { kind: 'getup', pose: 'stand', turned: 0.84 },
  { kind: 'getup', pose: POSES.allFours, turned: 0 },
  { kind: 'chairup', pose: 'stand', turned: 0 },
] as const)('$kind: the head turns by $turned rad to a threat behind', ({ kind, pose, turned }) => {
  const loco = begun([[pose, 0.1]], kind);
  loco.lookActive = true;
  // Behind on the left, about 135 degrees off the facing; the wanted turn is cut to 1.1 rad, then
  // scaled by how upright the body is.
  loco.look.set(5, 1, -5);
  for (let n = 0; n < 120; n++) loco.update(FRAME, floor);
  const x = loco.out[3 * P.FACE] - loco.out[3 * P.NECK];
  const z = loco.out[3 * P.FACE + 2] - loco.out[3 * P.NECK + 2];
  expect(Math.atan2(x, z)).toBeCloseTo(turned, 1);
});
