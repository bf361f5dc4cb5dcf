/*
 * Runs the list of world parts on a trial game, one frame at a time, and checks the rules that the
 * parts keep together. These concern how frame time becomes substeps, how queued jobs share a
 * frame, what happens when something throws, and when posed bodies are worked out anew. Each test
 * builds its own game, so only mocks on shared objects such as `console` and `performance` can
 * outlive it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { TrialCreature, trialGame } from '../body/creature/trial';
import { newBallisticsFrame, posedSkin } from '../body/health/posed-skin';
import { P } from '../body/skeleton/particles';
import { Factions } from '../factions/factions';
import type { Game, Job } from '../game';
import { runParts } from './frame-parts';
import { FrameState } from './frame-state';
import { WORLD } from './step-world';

afterEach(() => vi.restoreAllMocks());

/** Its bodies have no hands that grip. */
function world(): Game {
  // Grips are called without a check for absence, so a stepped body needs these stubs.
  const game = Object.assign(trialGame(), {
    grips: { update() {}, pre() {}, post() {} },
    firstAid: { step() {} },
    ext: { step() {} },
  });
  // Made last, as it takes the finished game. Each substep calls its `applyDrags`.
  game.factions = new Factions(game);
  return game;
}

/**
 * Without `f` the accumulator starts at 0, so no remainder passes from one call to the next.
 */
function step(game: Game, simDt: number, f = new FrameState()): FrameState {
  f.simDt = simDt;
  runParts(WORLD, game, f);
  return f;
}

// A substep lasts 1/120 s: 0.004 s runs none and leaves alpha 0.004 * 120 = 0.48. With 0 s physics
// is skipped, and alpha keeps its initial 1.
test.each([
  { simDt: 0, substeps: 0, left: 0, alpha: 1 },
  { simDt: 0.004, substeps: 0, left: 0.004, alpha: 0.48 },
  { simDt: 1 / 60, substeps: 2, left: 0, alpha: 0 },
  { simDt: 0.0335, substeps: 4, left: 0, alpha: 0 }, // less than one is left over, and dropped too
  { simDt: 0.05, substeps: 4, left: 0, alpha: 0 },
])('$simDt s of world time: $substeps substeps', ({ simDt, substeps, left, alpha }) => {
  const game = world();
  const seen = vi.fn();
  game.onSubstep = seen;
  const f = step(game, simDt);
  expect(seen).toHaveBeenCalledTimes(substeps);
  expect(f.acc).toBeCloseTo(left, 9);
  expect(game.physAlpha).toBeCloseTo(alpha);
});

test('queued work runs in order, only while time runs, and what fails does not come back', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const game = world();
  const done: string[] = [];
  game.later.push(
    () => done.push('first'),
    () => {
      done.push('broken');
      throw new Error('job');
    },
    () => done.push('last'),
  );
  step(game, 0);
  expect(done).toEqual([]);
  step(game, 0.01);
  // A failed job put back into the queue would show up here as a second 'broken'.
  step(game, 0.01);
  expect(done).toEqual(['first', 'broken', 'last']);
});

test('one slow job a frame is enough', () => {
  const game = world();
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  // The clock moves only inside the job, so its 20 ms alone use up the frame's time.
  const slow = vi.fn(() => {
    now += 20;
  });
  game.later.push(slow, slow);
  step(game, 0.01);
  expect(slow).toHaveBeenCalledTimes(1);
});

test('a job marked `alone` shares its frame with no other', () => {
  const game = world();
  const done: string[] = [];
  const job = (name: string, alone = false): Job => Object.assign(() => void done.push(name), { alone });
  game.later.push(job('a'), job('b'), job('limb', true), job('limb', true), job('c'), job('d'));
  const frames = [1, 2, 3, 4].map(() => {
    step(game, 0.01);
    return done.splice(0).join();
  });
  // The frame ends after 'b' because the next job is marked, and after each 'limb' because that
  // one is.
  expect(frames).toEqual(['a,b', 'limb', 'limb', 'c,d']);
});

test('a body whose mind fails does not hold up the others, and is told once', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const game = world();
  const broken = new TrialCreature(game);
  const sound = new TrialCreature(game, 3);
  vi.spyOn(broken, 'update').mockImplementation(() => {
    throw new Error('mind');
  });
  for (let i = 0; i < 3; i++) step(game, 1 / 60);
  expect(sound.time).toBeCloseTo(0.05);
  expect(error).toHaveBeenCalledTimes(1);
});

test('physics goes on when one of its systems fails', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const game = world();
  const body = new TrialCreature(game, 0, 0, 0, 2);
  const y = () => body.rag.x[1];
  const start = y();
  // This cuts short only `pullBodies`; the other steps of the substep still run, `moveBodies`
  // among them.
  game.factions.applyDrags = () => {
    throw new Error('drags');
  };
  for (let i = 0; i < 30; i++) step(game, 1 / 60);
  expect(y()).toBeLessThan(start - 0.5);
});

test('a bullet meets a body where physics has put it, though queued work traced it earlier in the frame', () => {
  const game = world();
  const person = new TrialCreature(game);
  person.rag.impulse(P.CHEST, 200, 0, 0, 1 / 120);
  game.later.push(() => posedSkin(person));
  step(game, 1 / 60);
  // A copy, since the next call may fill the same array.
  const met = posedSkin(person).mats.slice();
  newBallisticsFrame();
  expect(met).toEqual(posedSkin(person).mats);
});
