/*
 * Crashes cars in a bare world and checks which airbags fire, how the cushions stand, sag and
 * shrivel, and how much they soften a blow. A blow only sets the `t` of a bag to 0; `_bagStep`
 * then advances it and places the mesh, so a shape can be measured only after a step. Positions
 * are in the car's frame, where +x is left and +z is ahead.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, roadHub } from '../trial';
import type { Airbag } from './records';

/**
 * The first flag of `respawn` arms the airbags. A car that was merely added fires none, as `plain`
 * shows below.
 */
function armed(kind: CarKind = 'sedan'): Car {
  const car = addCar(roadHub([]), kind);
  car.respawn(true, true);
  return car;
}

const NAMES = ['left', 'right'];
const sideOf = ({ sg }: Airbag) => NAMES[sg > 0 ? 0 : 1];
/**
 * `t` is -1 until a bag fires and 0 at that instant, so one that hasn't been stepped yet counts
 * too.
 */
const fired = ({ bags }: Car) =>
  bags.filter(({ t }) => t >= 0).map((bag) => `${bag.front ? 'front' : 'side'} ${sideOf(bag)}`);

const SIDES = ['side left', 'side right'];
const ALL = ['front left', 'front right', ...SIDES];

/** Its corners in the car's frame, as they are drawn. */
function bounds({ mesh }: Airbag) {
  // These are the corners of the full form. The vertex shader blends in the limp one, so sagging
  // shows only in `def`, never in these bounds.
  const { position } = mesh.geometry.attributes;
  const p = new Vector3();
  const min = new Vector3(9, 9, 9);
  const max = new Vector3(-9, -9, -9);
  for (let i = 0; i < position.count; i++) {
    p.fromBufferAttribute(position, i).applyMatrix4(mesh.matrix);
    min.min(p);
    max.max(p);
  }
  return { min, max };
}

describe('a crash fires', () => {
  // The side threshold includes its own value, 6.5, but the other two must be exceeded: 8 fires
  // nothing and 8.1 does. At x 0.3, z 2.2 the blow counts as an end, since 2.2 > 1.2 * 0.3; at x
  // -0.8, z 0.3 it doesn't, since 0.3 < 0.96.
  test.each([
    { what: 'nothing at 6.4 m/s', x: 0.8, z: 0, v: 6.4, which: [] },
    { what: 'the curtains on the side that is struck', x: -0.8, z: 0.3, v: 6.5, which: ['side right'] },
    { what: 'nothing from ahead at 8 m/s', x: 0, z: 2.2, v: 8, which: [] },
    { what: 'those ahead from ahead', x: 0.3, z: 2.2, v: 8.1, which: ['front left', 'front right'] },
    { what: 'nothing from behind', x: 0, z: -2.2, v: 14, which: [] },
    { what: 'all above 15 m/s', x: 0, z: -2.2, v: 15.1, which: ALL },
  ])('$what', ({ x, z, v, which }) => {
    const car = armed();
    car.crash(x, 0.6, z, 0, 0, -1, 0, v);
    // Several curtains share a side and thus a label, hence the set.
    expect([...new Set(fired(car))].sort()).toEqual([...which].sort());
    const plain = addCar(roadHub([]), 'sedan');
    plain.crash(x, 0.6, z, 0, 0, -1, 0, v);
    expect(fired(plain)).toEqual([]);
  });

  test('those that are left at the second blow, until a respawn packs them away', () => {
    const car = armed('ev');
    expect(car.bags).toHaveLength(12);
    car._airbags(0.9, 0, 9);
    car._bagStep(1);
    car._airbags(0.9, 0, 20);
    expect(fired(car)).toHaveLength(12);
    // The first blow fired three curtains and two seat bags on the left. The second adds the other
    // seven at 0 and doesn't restart these five.
    expect(car.bags.filter(({ t }) => t === 1)).toHaveLength(5);
    car.respawn(false, true);
    expect(fired(car)).toEqual([]);
    expect(car.bags.some(({ mesh }) => mesh.visible)).toBe(false);
    car._airbags(0.9, 0, 20);
    expect(fired(car)).toEqual([]);
  });

  test('only after the post with the second button was used', () => {
    const game = roadHub([]);
    const car = new Car(game, 'ev', 0, 0, 0, undefined, { x: 5, y: 1, z: 0, bags: [5, 1, 1] });
    const [plain, withBags] = game.interact.list.filter(({ label }) => /Respawn/.test(label()));
    // The arming button goes first, so that the final false comes from the plain respawn and not
    // from the initial state.
    const arms = [withBags, plain].map(({ fn }) => {
      fn();
      return car.airbagsOn;
    });
    expect(arms).toEqual([true, false]);
  });

  test('none in a bus', () => {
    const bus = armed('bus');
    expect([bus.bags.length, bus.airbagsOn]).toEqual([0, false]);
  });
});

test('they stand within 30 ms, before the driver and over the windows, and hang limp after 3 s', () => {
  const car = armed();
  car._airbags(0, 2.2, 16);
  const [driver, passenger, ...curtains] = car.bags;
  car._bagStep(0.03);
  const { min, max } = bounds(driver);
  const [, eyeY, eyeZ] = car.spec.eye;
  expect(max.x - min.x).toBeCloseTo(0.62, 1);
  expect(min.z).toBeGreaterThan(eyeZ);
  expect(max.y).toBeGreaterThan(eyeY - 0.1);
  expect(bounds(passenger).max.x).toBeLessThan(0);
  for (const bag of curtains) {
    const { win } = bag.door ?? { win: [] };
    const { o } = car.spec.windows[win[0]];
    const room = bounds(bag);
    expect(room.min.z < o.z && room.max.z > o.z && room.min.y < o.y && room.max.y > o.y).toBe(true);
    expect(Math.abs(room.min.x + room.max.x) / 2).toBeLessThan(Math.abs(o.x)); // inside the glass
  }
  expect(driver.def.value).toBe(0);
  // 3.03 s is past the 0.3 s of holding plus 2.5 s of sagging. Age alone stops at 0.9; only fire
  // brings `def` to 1.
  for (let t = 0; t < 3; t += 0.05) car._bagStep(0.05);
  expect(driver.def.value).toBeCloseTo(0.9, 2);
});

test('a curtain swings with its door, also long after, and fire shrivels the others', () => {
  const car = armed();
  car._airbags(0, 2.2, 16);
  // At 5 s the bags have settled: from here on a step moves only those on a door, or those whose
  // burn has changed.
  for (let t = 0; t < 5; t++) car._bagStep(1);
  const [driver, , curtain] = car.bags;
  const { st } = curtain;
  const shut = bounds(curtain).max.x;
  const wide = bounds(driver).max.x - bounds(driver).min.x;
  if (st) st.a = st.d.max;
  car._doorPose();
  // (0.75 - 0.25) / 0.5 gives a full burn, which leaves 1 - 0.45 = 0.55 of the width.
  car.char = 0.75;
  car._bagStep(0.1);
  expect(bounds(curtain).max.x).toBeGreaterThan(shut + 0.4);
  expect((bounds(driver).max.x - bounds(driver).min.x) / wide).toBeCloseTo(0.55, 2);
  expect(driver.def.value).toBe(1);
});

test('while they are fresh they soften the blow for who sits behind or beside them', () => {
  const car = armed();
  const [driver, passenger, back] = [0.37, -0.37, 0.4].map((x, i) => {
    // This reads as (z > 0) === (i < 2): 0.37 and 0.4 are too close to tell front from back by x
    // alone.
    const seat = car.seats.find((sl) => Math.abs(sl.x - x) < 0.1 && sl.z > 0 === i < 2);
    if (!seat) throw new Error(`no seat at ${x}`);
    return seat;
  });
  car._airbags(0.9, 0, 8); // the left side
  expect([driver, passenger, back].map((sl) => car._bagK(sl))).toEqual([0.6, 1, 0.6]);
  car._bagStep(1.5);
  car._airbags(0, 2.2, 9);
  expect([driver, passenger, back].map((sl) => car._bagK(sl))).toEqual([0.35, 0.35, 0.6]);
  car._bagStep(2);
  // The side bags are now 3.5 s old, past the 3 s for which they soften; those ahead are only 2 s
  // old.
  expect([driver, passenger, back].map((sl) => car._bagK(sl))).toEqual([0.35, 0.35, 1]);
});
