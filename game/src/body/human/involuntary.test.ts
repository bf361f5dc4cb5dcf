/*
 * Runs the involuntary movements one at a time on a person and measures how far each pushes the
 * ragdoll's targets T from its current points x. Since these movements add to T or overwrite it, T
 * is first set back to x wherever an earlier offset would count. The burnt-limbs test plays the
 * whole simulation instead and reads x itself.
 */
import { expect, test } from 'vitest';
import { P } from '../skeleton/particles';
import type { Human } from './human';
import { addPerson, play, testHub } from './test-hub';

/** Somebody who has lain on the floor for a while. */
function lying(): Human {
  const game = testHub();
  const h = addPerson(game);
  h.setState('fallen');
  play(game, 3);
  h.rag.T.set(h.rag.x);
  return h;
}

/** m that the target of i was moved. */
const moved = ({ rag }: Human, i: number) =>
  Math.hypot(...[0, 1, 2].map((k) => rag.T[3 * i + k] - rag.x[3 * i + k]));

test('strong current makes a plank of a body: one jolt, then arms to the chest', () => {
  const h = addPerson(testHub());
  const tz = {
    on: 1,
    kNow: 0,
    k: 0.8,
    t: 0,
    total: 0,
    peak: 0,
    started: true,
    jolt: 1,
    atP: P.CHEST,
    hold: 0,
  };
  h.tz = { ...tz, hold0: 0 };
  h._tazeTonic();
  expect(h.tz.jolt).toBe(0);
  // The knee is drawn equally toward hip and ankle, which nearly cancels out in a straight leg, so
  // only the arms travel far.
  expect(moved(h, P.HAND_L)).toBeGreaterThan(0.15);
  expect(moved(h, P.KNEE_L)).toBeLessThan(0.06);
});

test('a seizure jerks quickly, and slowly at its end, however long the game has run', () => {
  const h = lying();
  const jerks = (from: number, to: number) => {
    let count = 0;
    let before = 0;
    for (let left = from; left > to; left -= 1 / 60) {
      h.time += 1 / 60;
      h.phys.convulse = left;
      h.rag.T.set(h.rag.x);
      h._convulse();
      const now = moved(h, P.WRI_L);
      // The beat is cut to 0 for half of each cycle, so a jerk counts once, when the offset leaves
      // 0.
      if (now > 0 && before === 0) count++;
      before = now;
    }
    return count / (from - to); // 1/s
  };
  h.time = 600;
  // Above 8 s left the phase runs at 6 + 16 = 22 rad/s, and 22 / 2π is about 3.5 jerks a second.
  expect(jerks(20, 10)).toBeCloseTo(3.5, 0);
  expect(jerks(3, 0.01)).toBeLessThan(2);
});

test('held by one wrist, the other hand goes for the grip; held by the collar, both flail', () => {
  const h = lying();
  h.rag.lastGrab = P.WRI_R;
  h._struggle(1 / 60);
  // Exactly 0, because the held arm is skipped altogether.
  expect(moved(h, P.WRI_R)).toBe(0);
  expect(moved(h, P.WRI_L)).toBeGreaterThan(0.05);
  h.rag.T.set(h.rag.x);
  h.rag.lastGrab = P.NECK;
  h._struggle(1 / 60);
  expect(moved(h, P.WRI_R)).toBeGreaterThan(0.05);
  expect(h._struggling).toBe(true);
});

// With equal heat everywhere the mean is `burnt`: 2.5 * (0.65 - 0.45) = 0.5, while 0.9 gives
// 1.125, capped at 1.
test.each([
  { burnt: 0.45, pug: 0 },
  { burnt: 0.65, pug: 0.5 },
  { burnt: 0.9, pug: 1 },
])('a body burnt to $burnt draws its limbs together', ({ burnt, pug }) => {
  const h = lying();
  h.marks.heat.fill(burnt);
  h._pugilistic();
  expect(h._pug).toBeCloseTo(pug);
  expect(moved(h, P.WRI_L) > 0).toBe(pug > 0);
});

test('the arms of the burnt fold, also straight ones, and then the bodies lie still', () => {
  const game = testHub();
  const people = Array.from({ length: 12 }, (_, n) => addPerson(game, { x: 3 * n }));
  for (const h of people) h.phys.kill('burns');
  play(game, 4);
  /** 1 for a straight arm. */
  const reach = ({ rag: { x } }: Human, s: number) => {
    const way = (i: number, j: number) => Math.hypot(...[0, 1, 2].map((k) => x[3 * i + k] - x[3 * j + k]));
    const [shoulder, elbow, wrist] = [P.SHO_L + s, P.ELB_L + s, P.WRI_L + s];
    return way(shoulder, wrist) / (way(shoulder, elbow) + way(elbow, wrist));
  };
  const straight = () => people.flatMap((h) => [reach(h, 0), reach(h, 1)]).filter((r) => r > 0.9).length;
  const before = straight();
  for (const h of people) {
    h.marks.heat.fill(0.9);
    h.rag.wake();
  }
  play(game, 6);
  expect(straight()).toBeLessThan(0.3 * before); // the others lie under their body
  // The pull kept in _drawn fades to 0 within 15 s of its onset; 6 + 16 = 22 s outlasts that.
  play(game, 16);
  expect(people.filter(({ rag }) => !rag.sleeping).length).toBeLessThan(2);
});

test('cuffed hands lie behind the back, side by side', () => {
  const h = addPerson(testHub());
  h._cuffHold();
  const { T } = h.rag;
  expect(T[3 * P.WRI_L + 2]).toBeLessThan(h.pelvis.z - 0.1);
  // Each wrist lies 0.055 m from the middle.
  expect(T[3 * P.WRI_L] - T[3 * P.WRI_R]).toBeCloseTo(0.11);
});
