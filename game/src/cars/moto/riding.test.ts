/*
 * Tests how the motorbike drives, leans, falls and crosses edges, with roll stepping the game and
 * press setting the controls. The expected numbers follow from the constants in riding.ts, so a
 * change there can move them. Callbacks that set speed or position run during the roll and hold
 * the bike in the state under test.
 */
import { describe, expect, test } from 'vitest';
import { press, roll } from '../trial';
import type { Moto } from './moto';
import { bike } from './trial';

/** At a steady v m/s, the bars turned as far as they go. */
function curve(v: number, more = {}): Moto {
  // The 1.5 s let steering and lean settle before `more` overrides the controls.
  const m = bike();
  press(m, { throttle: 1, steer: 1 });
  roll(m.game, 1.5, () => {
    m.speed = v;
  });
  press(m, { throttle: 1, steer: 1, ...more });
  return m;
}

const fallsWithin = (m: Moto, seconds: number): number => {
  // Infinity stands for no fall; the minimum keeps the first moment it was down.
  let at = Number.POSITIVE_INFINITY;
  roll(m.game, seconds, (t) => {
    if (m.down) at = Math.min(at, t);
  });
  return at;
};

test('full throttle settles at 25.4 m/s', () => {
  const m = bike();
  press(m, { throttle: 1 });
  roll(m.game, 24, () => m.pos.set(0, 0, 0));
  // Here the engine's pull equals the drag: 0.3 + 0.0024 x 25.37^2, about 1.84 m/s2.
  expect(m.speed).toBeCloseTo(25.37, 1);
});

describe('in a curve with full lock', () => {
  test('at 10 m/s it leans by 0.73 rad into it and stays up', () => {
    const m = curve(10);
    // Full lock asks for 0.85 of the grip, and the lean is the arctangent of the sideways pull
    // over gravity.
    expect(m.roll).toBeCloseTo(0.729, 2);
    const { heading } = m;
    expect(fallsWithin(m, 8)).toBe(Number.POSITIVE_INFINITY);
    expect(m.heading).toBeGreaterThan(heading + 3);
  });

  // Braking in a lean halves the grip, so 0.85 of it becomes 1.7 of what is left, past the limit
  // of 1.15. It must slip for 0.4 s above 7 m/s: from 9 m/s the brake gets below that in about 0.2
  // s, from 12 m/s in about 0.5 s.
  test.each([
    { v: 9, falls: false },
    { v: 12, falls: true },
    { v: 20, falls: true },
  ])('the brake at $v m/s throws it after 0.4 s: $falls', ({ v, falls }) => {
    const at = fallsWithin(curve(v, { throttle: 0, brake: true }), 2);
    if (falls) expect(at).toBeCloseTo(0.4, 1);
    else expect(at).toBe(Number.POSITIVE_INFINITY);
  });

  test('fuel under a wheel throws it, and it slides on with sparks', () => {
    const m = curve(12);
    const { game, pos } = m;
    let sparks = 0;
    m._sparks = () => {
      sparks++;
    };
    // A grid of 10 by 10 spots, 2 m apart, from -9 to 9 m around the bike.
    for (let i = 0; i < 100; i++) {
      game.fuel.add(pos.x + 2 * (i % 10) - 9, 0, pos.z + 2 * Math.floor(i / 10) - 9, 9);
    }
    for (const spot of game.fuel.list) spot.r = 1.4; // it has spread
    expect(fallsWithin(m, 1)).toBeLessThan(0.6);
    expect(game.player.vehicle).toBeNull();
    expect(sparks).toBeGreaterThan(3);
    roll(game, 3);
    expect([m.speed, Math.abs(m.roll)]).toEqual([0, expect.closeTo(1.36, 2)]);
  });
});

test('the brake stops it dead, and holds it against the throttle', () => {
  const m = bike();
  m.speed = 10;
  press(m, { brake: true });
  roll(m.game, 2);
  expect(m.speed).toBe(0);
  press(m, { brake: true, throttle: 1 });
  roll(m.game, 1);
  expect(m.speed).toBe(0);
});

const LEDGE = 0.9; // m, from z = -3 to 3

// Below 4 m/s it tips over the edge, forwards or backwards; at 12 m/s it flies off. Landing from
// 0.9 m at about 4.2 m/s stays under the 6 m/s that throw it.
test.each([1.5, -1.5, 12])('at %f m/s it leaves a ledge and never sinks into it', (v) => {
  const m = bike([[0, LEDGE / 2, 0, 10, LEDGE, 6]]);
  m.pos.y = LEDGE;
  let lowest = LEDGE;
  roll(m.game, 4, () => {
    if (m.pos.y > 0.6) m.speed = v;
    if (Math.abs(m.pos.z) < 3) lowest = Math.min(lowest, m.pos.y);
  });
  expect(lowest).toBeGreaterThan(LEDGE - 0.05);
  expect([m.pos.y, m.down]).toEqual([0, false]);
  expect(m.pitch).toBeCloseTo(0, 2);
});

test('it rides up a step of 0.38 m, and lies after a fall from 3 m', () => {
  const m = bike([[0, 0.19, 13, 10, 0.38, 20]]);
  m.speed = 10;
  press(m, { throttle: 1 });
  roll(m.game, 1);
  expect([m.pos.y, m.down]).toEqual([expect.closeTo(0.38), false]);
  // A fall of 3 m ends at about 7.7 m/s, after 0.8 s.
  m.pos.y += 3;
  roll(m.game, 1);
  expect(m.down).toBe(true);
});

test('a crate that its frame scrapes over at 17 m/s hardly slows it', () => {
  // It spans x from 0.1 to 0.9, just beside the line of the wheels at x = 0.
  const m = bike([[0.5, 0.2, 4.5, 0.8, 0.4, 0.8]]);
  m.speed = 17;
  press(m, { throttle: 1 });
  let top = 0;
  roll(m.game, 0.6, () => {
    top = Math.max(top, m.pos.y);
  });
  expect(top).toBeGreaterThan(0.03);
  expect(m.speed).toBeGreaterThan(15);
});

test('it is drawn between its last two substeps, lean and bars too', () => {
  const m = curve(10);
  // Steering the other way makes lean and bars both fall, so the earlier substep has the greater
  // values.
  press(m, { throttle: 1, steer: -1 });
  roll(m.game, 0.1);
  const shown = [0, 0.5, 1].map((alpha) => {
    m.update(0.001, alpha);
    return [-m.lean.rotation.z, m.rig?.fork.rotation.y ?? 0];
  });
  expect(shown[2]).toEqual([expect.closeTo(m.roll), expect.closeTo(m.steer)]);
  for (const k of [0, 1]) {
    expect(shown[0][k]).toBeGreaterThan(shown[2][k]);
    expect(shown[1][k]).toBeCloseTo((shown[0][k] + shown[2][k]) / 2, 6);
  }
});
