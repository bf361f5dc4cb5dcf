/*
 * Throws pieces into a small trial world with one table and checks how they fly, settle, get
 * replaced, swept and heard. Each test spawns pieces, lets `run` advance the clock, then reads
 * poses back from the instance matrices or counts calls to the audio. Sizes, spins and chances are
 * random, so many expectations are ranges.
 */
import { Matrix4, Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { trialGame } from '../body/creature/trial';
import { trialWorld } from '../body/ragdoll/trial';
import type { Game } from '../game';
import { Shards } from './splinters';

/**
 * The middle at 0.74 and a thickness of 0.04 put the top at 0.76; the edge is at x = 1.
 */
const TABLE = [0, 0.74, 0, 2, 0.04, 2] as const;
/**
 * Must equal the ring's size in splinters.ts, which isn't exported.
 */
const MAX = 700;

let game: Game;
let shards: Shards;

beforeEach(() => {
  game = trialGame(trialWorld([TABLE]));
  shards = new Shards(game);
});

function run(seconds: number, step = 1 / 60): void {
  for (let t = 0; t < seconds; t += step) {
    // Clinks are spaced by `simTime`, so it has to advance along with the pieces.
    game.simTime += step;
    shards.update(step);
  }
}

const matrix = new Matrix4();
/** Where a piece is, and how it lies: the upward part of its thickness' direction. */
function piece(i: number): { at: Vector3; flat: number } {
  shards.mesh.getMatrixAt(i, matrix);
  // The third column is the piece's Z axis times its thickness; dividing by its length leaves the
  // direction.
  const [, , , , , , , , x, y, z] = matrix.elements;
  return { at: new Vector3().setFromMatrixPosition(matrix), flat: Math.abs(y) / Math.hypot(x, y, z) };
}

test.each([
  { step: 1 / 20, glass: true },
  { step: 1 / 60, glass: true },
  { step: 1 / 240, glass: true },
  { step: 1 / 60, glass: false },
])(
  'pieces thrown onto a table slide, and lie flat on it or on the floor: glass $glass, $step s a frame',
  ({ step, glass }) => {
    for (let i = 0; i < 40; i++) shards.spawn(-0.5, 1.2, 0, 1.5, -9, 0, 0.06, 0xffffff, glass);
    run(4, step);
    expect(shards.moving).toBe(0);
    const pieces = Array.from({ length: 40 }, (_, i) => piece(i));
    for (const { at, flat } of pieces) {
      expect(flat).toBeGreaterThan(0.999);
      expect(at.y - (at.x < 1 ? 0.76 : 0)).toBeGreaterThan(0.001);
      // A sliver's middle rests at half of 0.25 * 0.06, or 0.0075, plus at most 15 layers of
      // 0.0004: 0.0135.
      expect(at.y - (at.x < 1 ? 0.76 : 0)).toBeLessThan(0.015);
    }
    const slid = pieces.reduce((sum, { at }) => sum + at.x + 0.5, 0) / 40;
    expect(slid).toBeGreaterThan(0.35); // however long the steps
    expect(slid).toBeLessThan(0.75);
  },
);

test('the newest piece takes the place of the oldest, and a cleared ring begins anew', () => {
  for (let i = 0; i <= MAX; i++) shards.spawn(i, 5, 0, 0, 0, 0, 0.05, 0xffffff);
  // Piece 700 wraps round to slot 0, whose old piece was still flying, so `moving` doesn't grow.
  expect([shards.n, shards.moving, piece(0).at.x, piece(1).at.x]).toEqual([MAX, MAX, MAX, 1]);
  shards.clear();
  shards.spawn(3, 5, 0, 0, 0, 0, 0.05, 0xffffff);
  expect([shards.mesh.count, shards.moving, piece(0).at.x]).toEqual([1, 1, 3]);
});

test('the mop takes what lies near its middle, some at its rim, and nothing that flies', () => {
  for (const x of [2, 2.2, 2.5, 3])
    for (let i = 0; i < 20; i++) shards.spawn(x, 0.1, 0, 0, 0, 0, 0.05, 0xffffff);
  run(3);
  for (let i = 0; i < 20; i++) shards.spawn(2, 0.1, 0, 0, 0, 0, 0.05, 0xffffff);
  // At x = 2.5 the distance is about one radius, where a share of 0.25 takes each piece with a
  // chance of one half.
  const swept = shards.wipe(2, 0, 0, 0.5, 0.25);
  expect(swept).toBeGreaterThan(42); // the inner forty and half of those at the rim
  expect(swept).toBeLessThan(58);
  run(3);
  expect(shards.wipe(2, 0, 0, 0.5, 0)).toBe(20);
});

test('a bursting pane clinks now and then; wood and what drops gently never do', () => {
  const sound = vi.spyOn(game.audio, 'sfx');
  const burst = (glass: boolean, height: number) => {
    sound.mockClear();
    // The staggered heights spread the landings over time, or the gap between clinks would swallow
    // nearly all.
    for (let i = 0; i < 200; i++)
      shards.spawn(3 + 0.01 * i, height + 0.01 * i, 0, 0, 0, 0, 0.05, 0xffffff, glass);
    run(2);
    return sound.mock.calls.length;
  };
  const clinks = burst(true, 1);
  expect(clinks).toBeGreaterThan(2);
  expect(clinks).toBeLessThan(2 / 0.12);
  // From -1.95 the highest flake starts at 0.04 m, too low to land louder than 1.5 m/s.
  expect([burst(false, 1), burst(true, -1.95)]).toEqual([0, 0]);
});
