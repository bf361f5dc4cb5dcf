/*
 * Plays the wound courses without a screen and checks their outcome. The table of fates gives
 * ranges in minutes for the first faint and for death, and a watcher notes both moments while a
 * course runs. The second test looks instead at the body that is left when the course is over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { COURSES, type Course, play } from './wound-courses';

beforeEach(() => {
  // One fixed draw for all chance, so that the ranges below are met or missed alike on every run.
  vi.spyOn(Math, 'random').mockReturnValue(0.4);
});

/**
 * A range left out means that this must not happen during the whole course.
 */
interface Fate {
  course: keyof typeof COURSES;
  faints?: [from: number, to: number]; // min
  dies?: [from: number, to: number]; // min
}

test.each<Fate>([
  { course: 'graze' },
  { course: 'femoral', faints: [2, 4.5], dies: [5, 10] },
  { course: 'tourniquet' },
  { course: 'carotid', faints: [0.1, 0.5], dies: [3, 7] },
  { course: 'lung' },
  { course: 'liver', faints: [4, 10], dies: [15, 45] },
  { course: 'heart', faints: [0.1, 0.25], dies: [0.1, 0.4] },
  { course: 'brainstem', faints: [0, 0.01], dies: [0, 0.01] },
  { course: 'drowning', faints: [2, 3], dies: [4, 6] },
  { course: 'untreated', faints: [0.1, 0.25], dies: [0.1, 0.25] },
])('$course: who faints and dies, and when', ({ course, faints, dies }) => {
  const fate = watch(COURSES[course]);
  expectWithin(fate.faint, faints);
  expectWithin(fate.death, dies);
});

test('a rescue in time saves the drowning, a defibrillator the heart; compressions alone only win time', () => {
  const rescued = play(COURSES.rescue, () => {});
  expect(rescued.dead).toBe(false);
  expect(rescued.conscious).toBeGreaterThan(0.5);
  expect(rescued.drownStage).toBe('');

  const shocked = play(COURSES.defibrillator, () => {});
  expect(shocked.dead).toBe(false);
  expect(shocked.conscious).toBeGreaterThan(0.5);

  // Both are cut to 6 minutes, so that the two bodies are compared at the same moment.
  const compressed = play({ ...COURSES.compressions, minutes: 6 }, () => {});
  const untreated = play({ ...COURSES.untreated, minutes: 6 }, () => {});
  expect(compressed.revivable).toBe(true);
  expect(untreated.revivable).toBe(false);
});

/** Minutes until the first faint and until death. */
function watch(course: Course): { faint?: number; death?: number } {
  const fate: { faint?: number; death?: number } = {};
  play(course, (p, t) => {
    // `??=` keeps the first moment only; waking and fainting again later does not move it.
    if (p.conscious < 0.5) fate.faint ??= t / 60;
    if (p.dead) fate.death ??= t / 60;
  });
  return fate;
}

function expectWithin(minutes: number | undefined, range: [number, number] | undefined): void {
  if (!range) {
    expect(minutes).toBeUndefined();
    return;
  }
  expect(minutes).toBeGreaterThanOrEqual(range[0]);
  expect(minutes).toBeLessThanOrEqual(range[1]);
}
