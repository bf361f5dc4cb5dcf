/*
 * Throws drops into small trial worlds, steps the blood for a set time, and checks where each drop
 * ended. What a drop left is read from the list of watched paint, from a body's splats, or from
 * mocks in place of water and puddles; what still flies is read from the flat arrays of
 * `fx.drops`, of which only the first `fx.n` places count. Settings are shared by all tests, so
 * whoever changes them puts them back.
 */
import { expect, test, vi } from 'vitest';
import { TrialCreature, trialGame } from '../../body/creature/trial';
import { DROP, FL } from '../../body/health/fluids';
import { trialWorld } from '../../body/ragdoll/trial';
import { STAIN } from '../../body/skin/marks';
import { S } from '../../core/settings';
import { pass, trialBlood, watchPaint } from './trial';

const WALL = [0, 1.5, 2.25, 6, 3, 0.5] as const; // its face looks to -z at z = 2

/** Throws one drop at the wall and returns how high on it it lands. */
function heightOnWall(frame: number): number {
  const { fx, painted } = trialBlood([WALL]);
  // 2 m at 4 m/s take 0.5 s; drag of 0.25 + 0.0008 / 0.003 = 0.52 per second adds a little, so 1 s
  // is enough.
  fx.spawn(0, 1.5, 0, 0, 1, 4, 0.003, 0.01);
  pass(fx, 1, frame);
  expect(painted).toHaveLength(1);
  expect(painted[0].p.z).toBeCloseTo(2);
  return painted[0].p.y;
}

test('a drop flies in an arc and ends on the wall, in slow motion at the same place', () => {
  const y = heightOnWall(1 / 60);
  expect(y).toBeGreaterThan(0.1);
  // Drag slows both directions alike, so without gravity the drop would land at 1.5 + 2 / 4 = 2 m.
  expect(y).toBeLessThan(0.8);
  // Speed changes once a step, before the move, so the height depends slightly on the frame's
  // length.
  expect(Math.abs(heightOnWall(1 / 600) - y)).toBeLessThan(0.06);
});

test.each([60, 20])('dust does not pass a wall of plywood, at %i frames a second', (hz) => {
  // The board is 2 cm thick, while at 20 frames a second the fastest grain moves about 0.39 m a
  // step: a test of end points alone would miss it.
  const { fx } = trialBlood([[0, 1.5, 1, 6, 3, 0.02]]);
  const throwAt = (z: number) => {
    fx.spray({ x: 0, y: 1.5, z }, { x: 0, y: 0, z: 1 }, 200, 1.5, 9, 0.5, 0.006, 0.02, 0, DROP.DUST);
    // Shorter than the shortest life of dust, 0.9 s, so no grain is lost to age.
    pass(fx, 0.6, 1 / hz);
    const beyond = [...fx.drops.pos.subarray(0, 3 * fx.n)].filter((at, k) => k % 3 === 2 && at > 1).length;
    const left = fx.n;
    fx.clear();
    return { beyond, left };
  };
  expect(throwAt(0.6).beyond).toBe(0);
  expect(throwAt(1.1)).toEqual({ beyond: 200, left: 200 }); // nothing in its way
});

test('while the world stands still drops hang in the air', () => {
  const { fx } = trialBlood();
  fx.spawn(0, 1, 0, 1, 0, 0, 0.003, 0.1);
  // Copied, since a subarray would change along with the drops.
  const before = [...fx.drops.pos.subarray(0, 3), fx.drops.life[0], fx.time];
  fx.update(0, [], 0.5);
  expect([...fx.drops.pos.subarray(0, 3), fx.drops.life[0], fx.time]).toEqual(before);
});

test('somebody in the way takes a drop, also one with a wall right behind; nobody is hit by their own', () => {
  const game = trialGame(trialWorld([[0, 1.5, 0.6, 6, 3, 1]])); // from z = 0.1, where their back is
  const c = new TrialCreature(game, 0, -0.03);
  const { blood } = game;
  const painted = watchPaint(blood);
  const throwAt = (kind: number, own: number) => {
    // Emptied in place: the watcher goes on writing to this same array.
    c.marks.splats.length = painted.length = 0;
    blood.spawn(0, 1.3, -0.6, 0, 0, 6, 0.003, 0.1, kind, own);
    for (let n = 0; n < 30; n++) blood.update(1 / 60, game.creatures);
    return c.marks.splats.map(({ type }) => type);
  };
  expect(throwAt(DROP.BLOOD, 0)).toEqual([STAIN.BLOOD]);
  // The body wins over the wall even where the step ends inside it.
  expect(painted).toEqual([]);
  // `own` is id + 1, so id + 2 names somebody else and the drop still hits.
  expect(throwAt(DROP.VOMIT, c.id + 2)).toEqual([STAIN.VOMIT]);
  expect(throwAt(DROP.DUST, 0)).toEqual([]);
  expect(throwAt(DROP.BLOOD, c.id + 1)).toEqual([]);
  expect(painted.length).toBeGreaterThan(0);
});

test('drops that fall into a pool ripple it, and blood clouds the water', () => {
  const { fx, painted } = trialBlood();
  fx.world.pool = fx.world.pools[0] = { x0: -2, x1: 2, z0: -2, z1: 2, lip: 0.04, water: -0.12, floor: -2 };
  const water = { ripple: vi.fn(), blood: vi.fn() };
  fx.water = water;
  fx.spawn(0, 1, 0, 0, 0, 0, 0.003, 0.4);
  fx.spawn(1, 1, 0, 0, 0, 0, 0.003, 0.4, DROP.URINE);
  fx.spawn(0, -1, 0, 0, 0, 0, 0.003, 0.3); // of a wound under water
  pass(fx, 1);
  // The third drop starts below the surface and makes no ripple; urine ripples but does not cloud.
  expect([water.ripple.mock.calls.length, water.blood.mock.calls.length]).toEqual([2, 2]);
  expect([fx.n, painted.length]).toEqual([0, 0]);
});

test('what is not blood runs into puddles, and dust leaves nothing', () => {
  const { fx, painted } = trialBlood();
  const add = vi.fn();
  fx.excreta = { add };
  for (const kind of [DROP.VOMIT, DROP.URINE, DROP.BLOODY_VOMIT, DROP.DUST]) {
    fx.spawn(kind, 0.5, 0, 0, -1, 0, 0.003, 5, kind);
  }
  // Dust lives 1.5 s at most.
  pass(fx, 1.5);
  // All three land in one frame. `remove` fills the first gap with the last drop, the dust, which
  // keeps the others in this order.
  expect(add.mock.calls.map(([x, , , puddle, ml]) => [Math.round(x), puddle, ml])).toEqual([
    [DROP.VOMIT, FL.VOMIT, 5],
    [DROP.URINE, FL.URINE, 5],
    [DROP.BLOODY_VOMIT, FL.BVOMIT, 5],
  ]);
  expect([fx.n, painted.length]).toEqual([0, 0]);
});

test('each setting keeps its own kinds out of the air, never dust; a full store forgets old drops', () => {
  const { fx } = trialBlood();
  const kinds = Object.values(DROP);
  const flying = (off: Partial<typeof S.fx>) => {
    const before = { ...S.fx };
    Object.assign(S.fx, off);
    for (const kind of kinds) fx.spawn(0, 1, 0, 0, 0, 0, 0.003, 0.1, kind);
    Object.assign(S.fx, before);
    const flown = [...fx.drops.kind.subarray(0, fx.n)];
    fx.clear();
    return flown;
  };
  expect(flying({})).toEqual(kinds);
  expect(flying({ blood: false })).toEqual([DROP.DUST, DROP.VOMIT, DROP.URINE, DROP.BLOODY_VOMIT]);
  expect(flying({ vomit: false, excreta: false })).toEqual([DROP.BLOOD, DROP.DUST, DROP.ARTERIAL]);

  const up = { x: 0, y: 1, z: 0 };
  fx.spray(up, up, fx.drops.cap + 50, 1, 2, 0.3, 0.002, 0.002, -1);
  expect(fx.n).toBe(fx.drops.cap);
  // A ball of radius 2 mm: 4/3 π × 0.002³ × 1e6 = 0.0335 ml.
  expect(fx.drops.vol[0]).toBeCloseTo(0.0335, 4);
});
