/*
 * Tests how bodies of different creatures push each other apart, mostly with two limp bodies whose
 * heads are laid into contact by a chosen overlap. Each test gets fresh bodies, since a collision
 * changes places and can wake a sleeper, which then also takes a harder press to wake again. Flags
 * such as sleeping and frozen have to be set before the collision runs.
 */
import { beforeEach, expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import { collideCreatures } from './creature-contacts';
import type { Ragdoll } from './ragdoll';
import { H, limpBody, run, trialWorld } from './trial';

const world = trialWorld();
const { HEAD } = P;
let lower: Ragdoll;
let upper: Ragdoll;
beforeEach(() => {
  lower = limpBody(world, { height: 1 });
  upper = limpBody(world, { height: 5, tilt: Math.PI }); // head down
});
/** Brings the two heads together from above, `overlap` deep in contact. */
function touch(overlap: number): void {
  const o = HEAD * 3;
  // Contact starts at 0.9 of both radii together, 2 * 0.9 * 0.095 = 0.171 m, so an overlap of 0.05
  // leaves the centres 0.121 m apart.
  const y = lower.x[o + 1] + 2 * 0.9 * 0.095 - overlap;
  const [dx, dy, dz] = [lower.x[o] - upper.x[o], y - upper.x[o + 1], lower.x[o + 2] - upper.x[o + 2]];
  for (let p = 0; p < upper.x.length; p += 3) {
    // Moving the previous places along keeps the jump from counting as speed.
    for (const points of [upper.x, upper.px]) {
      points[p] += dx;
      points[p + 1] += dy;
      points[p + 2] += dz;
    }
  }
}
const meet = () => collideCreatures([{ rag: lower }, { rag: upper }], H);
const y = (r: Ragdoll) => r.x[HEAD * 3 + 1];

// The first waking takes more than 3 mm. A sleeper can't be moved, so the upper head takes the
// whole correction, 0.6 of the overlap: 1.2 mm of 2 mm. The 0.59 leaves room for rounding.
test.each([
  { overlap: 0.002, wakes: false },
  { overlap: 0.004, wakes: true },
])('$overlap m into a sleeper: it is not moved, and wakes: $wakes', ({ overlap, wakes }) => {
  lower.sleeping = true;
  touch(overlap);
  const before = [y(lower), y(upper)];
  meet();
  expect(y(lower)).toBe(before[0]);
  expect(y(upper) - before[1]).toBeGreaterThanOrEqual(overlap * 0.59);
  expect(lower.sleeping).toBe(!wakes);
});

test('two sleepers, or a passenger whom the car carries, are left alone', () => {
  touch(0.05);
  const x = upper.x.slice();
  lower.sleeping = true;
  upper.sleeping = true;
  meet();
  // Awake again, the upper body gets past the test for two sleepers, so now only `frozen` spares
  // it.
  upper.sleeping = false;
  upper.frozen = true;
  meet();
  expect(upper.x).toEqual(x);
});

test('a limp body stops on another and does not bounce', () => {
  touch(0.01);
  // A previous place 5 * H higher means that the head comes down at 5 m/s.
  upper.px[HEAD * 3 + 1] += 5 * H;
  meet();
  expect(y(upper) - upper.px[HEAD * 3 + 1]).toBeCloseTo(0, 5);
  expect(upper.touchO[HEAD]).toBe(1);
});

test('an arm does not slip between the joints of a leg', () => {
  const lying = limpBody(world, { tilt: Math.PI / 2 });
  run([lying], 2, () => lying.sleeping);
  const [hip, knee, hand] = [P.HIP_L * 3, P.KNEE_L * 3, P.HAND_L * 3];
  const t = 0.25; // beside the sphere in the middle of the thigh
  for (let k = 0; k < 3; k++) {
    upper.x[hand + k] = lying.x[hip + k] * (1 - t) + lying.x[knee + k] * t + (k === 1 ? 0.04 : 0);
  }
  const before = upper.x[hand + 1];
  collideCreatures([{ rag: lying }, { rag: upper }], H);
  expect(upper.x[hand + 1]).toBeGreaterThan(before + 0.01);
});

test('only the first 64 creatures collide', () => {
  touch(0.05);
  const x = upper.x.slice();
  // Behind the lower body and these 63, the upper one is the 65th and ignored; with one fewer it
  // is the 64th and gets pushed.
  const far = Array.from({ length: 63 }, (_, n) => ({ rag: limpBody(world, { x: 10 + n * 3, height: 1 }) }));
  collideCreatures([{ rag: lower }, ...far, { rag: upper }], H);
  expect(upper.x).toEqual(x);
  collideCreatures([{ rag: lower }, ...far.slice(1), { rag: upper }], H);
  expect(upper.x).not.toEqual(x);
});
