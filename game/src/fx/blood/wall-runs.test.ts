/*
 * Tests blood that runs down walls: when a run starts, how far it gets, how its painted pieces
 * join and where it ends. Blood goes in through `_wallFeed`, frames pass, and the tests read
 * `fx.runs`, `fx.pools` and the recorded marks.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { BR } from '../paint/brushes';
import { pass, trialBlood } from './trial';

const WALL = [0, 3, 2.25, 6, 6, 0.5] as const; // its face looks to -z at z = 2
const STOREY = [0, 2.9, 0, 6, 0.2, 4] as const; // a floor at 3 m
const OUT = new Vector3(0, 0, -1);

function wallOf(frame = 1 / 60) {
  const { fx, painted } = trialBlood([WALL, STOREY]);
  const feed = (y: number, ml: number) => fx._wallFeed(new Vector3(0, y, 2), ml, OUT);
  const live = (seconds: number) => pass(fx, seconds, frame);
  return { fx, painted, feed, live };
}

test('a single spot stays where it is; with enough blood a run starts, and more makes it longer', () => {
  const { fx, painted, feed, live } = wallOf();
  feed(2, 0.5);
  expect(fx.runs).toHaveLength(0);
  // Brings the cell to 0.8 ml, past the 0.7 that start a run. Its length is 0.05 + 0.35 * 0.8 =
  // 0.33 m, plus up to 0.1 by chance.
  feed(2, 0.3);
  const [run] = fx.runs;
  expect(run.max).toBeGreaterThan(0.33);
  expect(run.max).toBeLessThan(0.43);
  live(20);
  expect(run.done).toBe(true);
  expect(run.len).toBeCloseTo(run.max, 3);
  expect(painted.at(-1)?.type).toBe(BR.DROP); // the bead at its end
  const { len } = run;
  feed(2, 1);
  live(20);
  expect(run.len).toBeCloseTo(len + 0.3);
});

test.each([1 / 60, 1 / 1200])('a run is one trail without gaps, frame by frame of %f s', (frame) => {
  const { painted, feed, live } = wallOf(frame);
  feed(2, 1);
  live(12);
  const trail = painted.filter(({ type }) => type === BR.RUN);
  let end = 0;
  // `params[0]` is the length painted before this piece and `long` is half the piece, so each must
  // begin where the last one ended.
  for (const { params, long, p } of trail) {
    expect(params[0]).toBeCloseTo(end, 6);
    expect(p.y).toBeCloseTo(2 - end - long, 6);
    end += 2 * long;
  }
  expect(end).toBeGreaterThan(0.35);
});

test.each([
  { below: 'flush with it', off: 0, goesOn: true },
  { below: 'further in', off: 0.03, goesOn: false },
])('below its block a run meets one that is $below: it goes on there: $goesOn', ({ off, goesOn }) => {
  const { fx, painted } = trialBlood([
    [0, 1.35, 2.25, 6, 0.9, 0.5],
    [0, 0.45, 2.25 + off, 6, 0.9, 0.5],
  ]);
  fx._wallFeed(new Vector3(0, 1, 2), 1, OUT);
  pass(fx, 12);
  // The blocks meet at y = 0.9; the limit of 0.89 leaves out a piece painted right at the joint.
  const lower = painted.filter(({ type, p }) => type === BR.RUN && p.y < 0.89);
  expect(lower.length > 10).toBe(goesOn);
  for (const { p, n, face } of lower) expect(face).toBe(fx.surf.faceAt(p.x, p.y, p.z, n.x, n.y, n.z));
});

test.each([
  { where: 'on the ground', ground: 0 },
  { where: 'upstairs', ground: 3 },
])('a run $where ends in one small pool', ({ ground }) => {
  const { fx, painted, feed, live } = wallOf();
  feed(ground + 0.2, 3);
  live(20);
  const { length } = painted;
  // The run has already fed its pool, so this blood neither lengthens it nor adds to the 0.6 ml
  // below.
  feed(ground + 0.2, 3);
  live(20);
  expect(painted).toHaveLength(length); // no second bead over the first
  expect(fx.runs[0].len).toBeCloseTo(0.195, 3);
  expect(fx.pools).toHaveLength(1);
  expect(fx.pools[0].y).toBeCloseTo(ground);
  expect(fx.pools[0].vol).toBeCloseTo(0.6);
});
