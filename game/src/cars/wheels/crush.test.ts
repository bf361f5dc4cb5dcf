/*
 * Drives cars over bodies laid on the road and checks what the wheels do to both. Most cases start
 * the car just short of the body, run the game with a callback that steers it or records peaks in
 * each step, and then compare lifts, harm and movement with limits. The cases go from rolling over
 * and standing still on somebody to sliding, falling and the wear of a tyre. Each builds its own
 * game, so no harm or cooldown carries over.
 */
import { expect, test, vi } from 'vitest';
import { equipArmor } from '../../body/armor/wear';
import { live } from '../../body/mind/trial';
import type { Car } from '../car';
import type { CarKind } from '../specs/spec';
import { addCar, driven, layDown, press, roadHub } from '../trial';

const WHEELS = 0.78; // m to the left of a sedan's middle

/** On the way at v m/s, a metre before its front wheels meet whoever lies at z = 0. */
function comes(car: Car, v: number): void {
  // The front axle is zf ahead of the car's middle, so this puts it at z = -1.
  car.pos.z = -car.spec.zf - 1;
  car.setVel(0, v);
}

interface Ride {
  kind?: CarKind;
  v?: number;
  x?: number; // m
  lies?: 'back' | 'belly' | 'side';
  heading?: number;
  alive?: boolean;
}

/** A car drives over somebody. */
function overrun({ kind = 'sedan', v = 8, x = WHEELS, lies, heading, alive }: Ride) {
  const game = roadHub([]);
  Object.assign(game.world, { half: 500 });
  const h = layDown(game, x, lies, heading, alive);
  const was = h.pelvis.clone();
  const car = driven(game, kind);
  // The spy still calls the real method; it only records how hard each blow was.
  const struck = vi.spyOn(car, '_hit');
  comes(car, v);
  const most = { lift: 0, up: 0, body: 0, slowest: v };
  // At v m/s this covers 1.2 v + 5 m: 14.6 m at 8 and 8.6 m at 3, so slow cars get past the body
  // too.
  live(game, 1.2 + 5 / v, () => {
    press(car, { throttle: car.speed < v ? 1 : 0 });
    most.lift = Math.max(most.lift, ...car._lifts);
    most.up = Math.max(most.up, car.pos.y);
    most.body = Math.max(most.body, h.pelvis.y);
    most.slowest = Math.min(most.slowest, car.speed);
  });
  return { car, h, struck, moved: h.pelvis.distanceTo(was), ...most };
}

test.each<Ride & { what: string }>([
  { what: 'on the back, across' },
  { what: 'on the belly, along, fast', lies: 'belly', heading: 0, v: 15 },
  { what: 'on the side, slowly', lies: 'side', v: 3 },
  { what: 'alive', alive: true },
  { what: 'under an electric car', kind: 'ev', x: 0.83 },
  { what: 'under a bus', kind: 'bus', x: 1.05 },
])('wheels climb over who lies $what, and leave him where he was', ({ what, ...ride }) => {
  const { car, h, struck, moved, lift, up, body, slowest } = overrun(ride);
  // The 0 stands for a run in which the body of the car struck nobody.
  const hardest = Math.max(0, ...struck.mock.calls.map(([, v]) => v));
  expect(hardest).toBeLessThan(2); // nothing but the tyres strikes him
  // A greater load on each wheel presses a body flatter, so a bus climbs less.
  expect(lift).toBeGreaterThan(ride.kind === 'bus' ? 0.05 : 0.1);
  expect(up).toBeLessThan(0.15);
  expect(body).toBeLessThan(0.4);
  expect(moved).toBeLessThan(0.35);
  // Each wheel that passes over him takes about 4 percent under a sedan's load; two in a row leave
  // 0.96 x 0.96, about 0.92.
  expect(slowest).toBeGreaterThan(0.85 * (ride.v ?? 8));
  expect(car.game.lastTouched).toBe(h);
  expect(h.dmgLog.length).toBeGreaterThan(2);
  for (const { t, part, zone } of h.dmgLog) {
    expect(zone).toBe('under');
    // A part is hurt again only after 0.6 s, whichever wheel meets it. Every entry finds itself
    // here, so a length of 1 means no other blow within 0.5 s.
    const again = h.dmgLog.filter((other) => other.part === part && Math.abs(other.t - t) < 0.5);
    expect(again).toHaveLength(1);
  }
  expect(Math.max(...car.wheels.map(({ wet }) => wet))).toBeGreaterThan(0.2);
  expect(Math.max(...car._lifts)).toBe(0);
});

test('who stops on somebody stands on him, holds him there, and drives off without a jump', () => {
  const game = roadHub([]);
  const h = layDown(game, WHEELS, 'back', Math.PI / 2, true);
  const car = driven(game, 'sedan');
  comes(car, 3);
  const lifts: number[] = [];
  const places: number[] = [];
  let was = 0;
  let jump = 0;
  live(game, 7, (t) => {
    // True from when the front wheels have passed z = 0 until 5 s are over; after that the
    // throttle takes the car off him.
    const stands = t < 5 && car.pos.z > -car.spec.zf;
    press(car, { throttle: stands ? 0 : 1, brake: stands });
    // With no speed the wheels no longer count as rolling, and only the lift they already have
    // keeps them pressing on him.
    if (stands) car.setVel(0, 0);
    if (stands && t > 1) {
      lifts.push(car._lifts[0]);
      places.push(h.pelvis.x);
      // Pulls sideways in each step. A pressed part is put back to where it was in the last
      // substep if it moved less than 0.05 m, so he must stay in place.
      h.rag.force(h.def.CHEST, -1000, 0, 0); // somebody pulls at him
    }
    // Compares the car's height with the step before, also while it drives off. The first second
    // is left out, as the climb belongs to it.
    if (t > 1) jump = Math.max(jump, Math.abs(car.pos.y - was));
    was = car.pos.y;
  });
  lifts.sort((a, b) => a - b);
  // The spread between the tenth and ninetieth percentile ignores the few steps in which he stirs.
  const after = (share: number) => lifts[Math.floor(share * lifts.length)]; // he lives, and stirs for a moment
  expect(lifts[0]).toBeGreaterThan(0.08);
  expect(after(0.9) - after(0.1)).toBeLessThan(0.03);
  expect(Math.max(...places) - Math.min(...places)).toBeLessThan(0.1);
  expect(jump).toBeLessThan(0.015);
  expect(car.pos.z).toBeGreaterThan(3);
});

test.each([
  { what: 'the chest', x: WHEELS - 0.35, air: false },
  { what: 'the legs', x: WHEELS + 0.6, air: true },
])('who lies with $what under a standing wheel: air $air; once it drives off he breathes', ({ x, air }) => {
  const game = roadHub([]);
  // With the body along x, shifting it by x chooses which part the left wheels meet. Only a
  // pressed chest or neck stops the breath, so the legs must leave it free.
  const { phys } = layDown(game, x, 'back', -Math.PI / 2, true); // the head away from the car
  const car = driven(game, 'sedan');
  comes(car, 3);
  const held: number[] = [];
  live(game, 9, (t) => {
    const stands = t < 4 && car.pos.z > -car.spec.zf;
    press(car, { throttle: stands ? 0 : 1, brake: stands });
    if (stands) car.setVel(0, 0);
    if (stands) held.push(phys.apneaT);
  });
  if (air) expect(Math.max(...held)).toBe(0);
  else expect(Math.max(...held)).toBeGreaterThan(2);
  // Read 5 s after the car was let go: the time without breath must be back at 0, and the heart
  // still beating.
  expect([phys.cardiacArrest, phys.apneaT]).toEqual([false, 0]);
});

test('a corpse sleeps under a parked car, and wakes when it drives on', () => {
  const game = roadHub([]);
  const { rag } = layDown(game, WHEELS);
  const car = addCar(game, 'sedan', 0, -2.4);
  // Rolls on at 2 m/s until the front wheels are over him, then is held there.
  live(game, 4, () => car.setVel(0, car.pos.z > -car.spec.zf ? 0 : 2));
  expect(car._lifts[0]).toBeGreaterThan(0.08);
  expect(rag.sleeping).toBe(true);
  // Above 0.2 m/s the wheels roll again, and a rolling wheel wakes whoever it presses.
  car.setVel(0, 2);
  live(game, 0.1);
  expect(rag.sleeping).toBe(false);
});

test('a car that slides sideways runs over people, too', () => {
  const game = roadHub([]);
  const h = layDown(game, 2.5);
  const car = driven(game, 'sedan', 0, -1.35);
  car.slide.set(8, 0);
  live(game, 0.6);
  expect(h.dmgLog.length).toBeGreaterThan(2);
});

test('a car in the air crushes nobody below it, nor its own rider, but whom it lands on', () => {
  const game = roadHub([]);
  const h = layDown(game, WHEELS);
  const car = addCar(game, 'sedan', 0, -1.4);
  car.pos.y = 1;
  // Fast enough for the wheels to count as rolling, so only their height over him spares him here.
  car.setVel(0, 1);
  live(game, 0.2);
  expect(h.dmgLog).toHaveLength(0);
  // Without speed along the ground, it is the fall, at 1 m/s down or more, that lets the wheels
  // hurt him.
  car.setVel(0, 0);
  live(game, 0.5);
  expect(h.dmgLog.length).toBeGreaterThan(0);
  expect(car._lifts[0]).toBeGreaterThan(0.1);

  const harm = h.dmgLog.length;
  // Whoever rides this car is skipped by its wheels, so the count must stay as it was although the
  // car moves over him.
  h.rag.rideCar = car;
  car.setVel(0, 1);
  live(game, 0.7);
  expect(h.dmgLog).toHaveLength(harm);
});

test('plates of armour soon ruin a tyre', () => {
  const wear = (armoured: boolean) => {
    const game = roadHub([]);
    const h = layDown(game, WHEELS);
    if (armoured) equipArmor(h, 'steel', 'none');
    const car = driven(game, 'sedan');
    comes(car, 5);
    live(game, 0.6);
    return car.dmg.w[0].wear;
  };
  // One body wears a wheel's tyre once a second at most, by 0.07, or 0.32 in armour, times 0.5 +
  // speed / 10. At 5 m/s that factor is about 1.
  expect(wear(false)).toBeCloseTo(0.07, 2);
  expect(wear(true)).toBeCloseTo(0.32, 1);
});
