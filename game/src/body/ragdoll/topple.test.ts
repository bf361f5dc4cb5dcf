/*
 * Kills forty standing people at once, by a shot to the head or by stopping the heart, and checks
 * how they fall. After 1.5 s every neck must be below 0.7 m; after 3 s more, `rest` sorts each
 * body by the directions between its particles, and back, face and side must each occur.
 */
import { Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { randomizer } from '../../core/random';
import { traceShot } from '../health/ballistics';
import type { Human } from '../human/human';
import { addPerson, play, testHub } from '../human/test-hub';
import { P } from '../skeleton/particles';

afterEach(() => vi.restoreAllMocks());

/** From in front, through the middle of the head. */
function shootHead(h: Human): void {
  const from = new Vector3().fromArray(h.rag.x, 3 * P.HEAD).add(new Vector3(0, 0, 5));
  const res = traceShot(h, from.x, from.y, from.z, 0, 0, -1, 10, 62);
  if (res) h.applyShot(res, from, new Vector3(0, 0, -1), 375);
}

/** How somebody rests: on which side, or not lying at all. */
function rest({ x }: Human['rag']): 'back' | 'face' | 'side' | 'folded' {
  const way = (to: number, from: number) =>
    new Vector3()
      .fromArray(x, 3 * to)
      .sub(new Vector3().fromArray(x, 3 * from))
      .normalize();
  const trunk = way(P.NECK, P.PELVIS);
  const left = way(P.SHO_L, P.SHO_R);
  const thighs = way(P.KNEE_L, P.HIP_L).add(way(P.KNEE_R, P.HIP_R)).normalize();
  const sits = Math.abs(trunk.y) > 0.5 || x[3 * P.PELVIS + 1] > 0.3; // m
  const hipsFlat = Math.abs(way(P.HIP_L, P.HIP_R).y) < 0.55;
  const onSide = Math.abs(left.y) > 0.55;
  // Thighs run from hip to knee, so a straight body gives a dot near -1; above 0.35 they point
  // within about 70 degrees of the trunk's direction, knees drawn toward the head. Whoever still
  // stands counts as folded, too.
  if (sits || (hipsFlat && !onSide && trunk.dot(thighs) > 0.35)) return 'folded';
  if (onSide) return 'side';
  // Left cross trunk points out of the chest, so upward means on the back. `cross` overwrites
  // `left`, which is why `onSide` is worked out before.
  return left.cross(trunk).y > 0 ? 'back' : 'face';
}

test.each([
  { who: 'people shot in the head where they stand', die: shootHead },
  { who: 'people whose heart stops where they stand', die: (h: Human) => h.phys.kill('debug') },
])('$who come to lie, on their back, face or side', ({ die }) => {
  vi.spyOn(Math, 'random').mockImplementation(randomizer(5));
  const game = testHub();
  const people = Array.from({ length: 40 }, (_, n) =>
    addPerson(game, { x: (n % 8) * 4, z: Math.floor(n / 8) * 8 }),
  );
  play(game, 0.5);
  people.forEach(die);
  play(game, 1.5);
  expect(Math.max(...people.map(({ rag }) => rag.x[3 * P.NECK + 1]))).toBeLessThan(0.7); // m: nobody floats down
  play(game, 3);
  const count = { back: 0, face: 0, side: 0, folded: 0 };
  for (const { rag } of people) count[rest(rag)]++;
  // Three of 40 may stay folded; a fourth fails the test.
  expect(count.folded).toBeLessThan(4);
  expect(Math.min(count.back, count.face, count.side)).toBeGreaterThan(0);
});
