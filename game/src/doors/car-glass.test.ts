/*
 * Strikes, cracks, smashes and blasts car windows and checks how many cells they lose and when
 * their pieces go. Each test builds its own scene with glazed, acts through the door hub, and
 * mostly calls run before it counts, because blows only queue the regrouping that drops loose
 * glass. The wooden door is added first, so index 1 in lost means the window. Blows are partly
 * random, hence bounds rather than exact counts.
 */
import { Matrix4, Object3D, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { overpressure } from '../weapons/blast/overpressure';
import { doorHub, LEAF, lost } from './trial';

const AHEAD = new Vector3(0, 0, -1);
const POLY = [
  [0, 0],
  [1.2, 0],
  [1, 0.6],
  [0.2, 0.6],
] as const;

/** A car at the origin with one window, 1 m over the ground; a door stands behind it. */
function glazed() {
  const trial = doorHub([{ kind: 'wood', ...LEAF, z: -1 }]);
  const car = { mat: new Matrix4(), body: new Object3D() };
  const local = new Matrix4().makeTranslation(0, 1, 0);
  const [pane] = trial.doors.addAttached(car, [{ local, w: 1.2, h: 0.6, poly: POLY }]);
  // The outline is narrower at the top than its 1.2 by 0.6 m box, so only cells inside it are
  // summed.
  return { ...trial, trial, car, pane, whole: pane.sheet.inShape.reduce((sum, n) => sum + n, 0) };
}

/**
 * Looking along AHEAD, this meets the pane 1 m on at its middle, u = 0.6 and v = 0.3.
 */
const from = new Vector3(0.6, 1.3, 1);

test.each([
  { what: 'a fist', E: 60, least: 0, most: 12 },
  { what: 'a head in a crash', E: 900, least: 4, most: 120 },
])('$what against the window of a car', ({ E, least, most }) => {
  const { doors, trial, car, run } = glazed();
  // True says that the ray met the window, not that a cell broke. The harm reaches 0.08 + sqrt(E)
  // / 250 m: 0.11 m for the fist, 0.2 m for the head.
  expect(doors.hitCarGlass(car, from, AHEAD, 2, E)).toBe(true);
  run(0.1);
  expect(lost(trial, 1)).toBeGreaterThanOrEqual(least);
  expect(lost(trial, 1)).toBeLessThanOrEqual(most);
});

test('hammering only cracks it, the breaker takes all, a door in front shields it, and a respawn mends it', () => {
  const { doors, trial, car, pane, run, game, whole } = glazed();
  for (let n = 0; n < 20; n++) expect(doors.crackCarGlass(car, from, AHEAD, 2, 500)).toBe(true);
  run(0.1);
  expect(lost(trial, 1)).toBe(0);
  // From here the wooden door comes first on the ray, so the window is not hit.
  const behind = new Vector3(0.6, 1.3, -2);
  expect(doors.hitCarGlass(car, behind, AHEAD.clone().negate(), 3, 900)).toBe(false);

  const impact = vi.spyOn(game.audio, 'impact');
  // The second call finds no cell left to kill and returns false.
  expect([doors.smashCarGlass(pane, AHEAD), doors.smashCarGlass(pane, null)]).toEqual([true, false]);
  run(0.1);
  expect([lost(trial, 1), pane.ents.length]).toEqual([whole, 0]);
  expect(impact).toHaveBeenCalled();
  // Moved before the reset: the new pane has to appear where the car is now, at 5 + 0 and 1 m up.
  car.mat.makeTranslation(5, 0, 0);
  doors.resetAttached(car);
  run(0.1);
  expect(lost(trial, 1)).toBe(0);
  expect(new Vector3().applyMatrix4(pane.ents[0].M)).toEqual(new Vector3(5, 1, 0));
  // Moved without a reset this time, so the pane must follow the car by itself.
  car.mat.makeTranslation(9, 0, 0);
  run(0.1);
  expect(doors.hitCarGlass(car, new Vector3(9.6, 1.3, 1), AHEAD, 2, 60)).toBe(true);
});

test('hit upon hit it falls out in crumbs, never as a pane that flies', () => {
  const { doors, trial, car, pane, run, whole } = glazed();
  for (let n = 0; n < 12; n++) {
    doors.hitCarGlass(car, new Vector3(0.3 + 0.05 * n, 1.15 + 0.03 * n, 1), AHEAD, 1.5, 1200);
    run(0.05);
    expect(pane.ents.every(({ fixed }) => fixed)).toBe(true);
  }
  expect(lost(trial, 1)).toBeGreaterThan(0.3 * whole);
});

test.each([
  { away: 1, left: 0 },
  { away: 5, left: 1 },
])('a grenade $away m off leaves $left of a window', ({ away, left }) => {
  const { doors, trial, whole } = glazed();
  // Counted without run, since the blast kills cells at once.
  doors.blast(new Vector3(0.6, 1.3, away), (r) => overpressure(r));
  expect(1 - lost(trial, 1) / whole).toBeCloseTo(left, 1);
});

test('a blast breaks the windows of a car one after the other; a bullet in between meets none', () => {
  const { doors, car, run } = glazed();
  const more = [1.5, 3].map((x) => ({
    ...{ local: new Matrix4().makeTranslation(x, 1, 0), w: 1.2, h: 0.6, poly: POLY },
  }));
  // The filter runs before addAttached adds the other two; the other way round they would be
  // listed twice.
  const panes = [...doors.doors.filter(({ attach }) => attach), ...doors.addAttached(car, more)];
  run(0.1);
  const left = () => panes.filter(({ ents }) => ents.length > 0).length;
  // The rays end at z = -0.5, short of the door, so only glass can stop them.
  const stopped = () => [0.6, 2.1, 3.6].filter((x) => doors.raycast(new Vector3(x, 1.3, 1), AHEAD, 1.5));
  expect([left(), stopped().length]).toEqual([3, 3]);
  doors.blast(new Vector3(2.1, 1.3, 0.8), (r) => overpressure(r, 1.5));
  // The cells are dead already, though all three panes still have their pieces: regroup takes one
  // car window at a time.
  expect([left(), stopped().length]).toEqual([3, 0]);
  run(1 / 120);
  expect(left()).toBe(2);
  run(0.05);
  expect(left()).toBe(0);
});
