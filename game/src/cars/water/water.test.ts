import { Quaternion, Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { addMind, live } from '../../body/mind/trial';
import { withDoors } from '../../doors/trial';
import type { Car } from '../car';
import { begin } from '../driving/rollover-start';
import { SPECS } from '../specs/kinds';
import type { CarKind } from '../specs/spec';
import { addCar, roadHub, roll } from '../trial';
import { hullOf } from './hull';
import { npcPush } from './pressure';
import { waterExitFor } from './trapped';

/** In the deep part of the wading pool, level, with dry seats. */
function afloat(kind: CarKind = 'sedan'): Car {
  const car = addCar(roadHub(), kind, kind === 'bus' ? 39.5 : 41, -39, Math.PI / 2);
  car.pos.y = -0.6;
  return car;
}

const opens = ({ doorSt: [door] }: Car) => Object.assign(door, { a: 1, om: 0, latched: false });

test.each([
  { what: 'a shut sedan', kind: 'sedan', from: 28, to: 42 },
  { what: 'a sedan with an open door', kind: 'sedan', open: true, from: 4, to: 9 },
  { what: 'a shut electric car', kind: 'ev', from: 33, to: 50 },
  { what: 'a bus', kind: 'bus', from: 20, to: 40 },
] as const)('$what floats nose down, and sinks in $from to $to s', ({ kind, open, from, to }: Sinks) => {
  const car = afloat(kind);
  let floats = 0; // s
  let pitch = 0;
  roll(car.game, to + 5, (t) => {
    if (open) opens(car);
    if (t > 2 && t < 4) expect(car.pitch).toBeLessThan(-0.4 * car.spec.tilt);
    if (!car.afloat) return;
    floats = t;
    pitch = car.pitch;
  });
  expect(pitch).toBeLessThan(-0.75 * car.spec.tilt); // it dips deeper as it fills
  expect(floats).toBeGreaterThan(from);
  expect(floats).toBeLessThan(to);
  expect(car.cabAir).toBe(false);
  expect(car.power).toBe(0);
});

interface Sinks {
  kind: CarKind;
  open?: boolean;
  from: number;
  to: number;
}

test('water holds a door as hard as its levels say, and each person pushes as hard as it can', () => {
  const car = addCar(roadHub([]), 'sedan');
  const [door] = car.doorSt;
  car.cabWet = true;
  const need = (outside: number, inside = 0.34) => {
    Object.assign(car, { oLy: outside, wLy: inside });
    return car.doorPushNeed(door);
  };
  const levels = [0.5, 0.72, 0.8, 1, 1.07, 1.38, 2];
  const forces = [44, 248, 363, 748, 915, 1857, 4071]; // N on a level car
  expect(levels.map((level) => need(level) / (door.d.gap[1] - door.d.gap[0]))).toEqual(
    forces.map((f) => expect.closeTo(f / 0.7, -1)),
  );
  expect(need(1.2, 1.2)).toBe(0);
  need(0.8);
  car.bilge.slz = 0.2; // nose down
  expect(car.doorPushNeed(car.doorSt[0])).toBeGreaterThan(1.5 * car.doorPushNeed(car.doorSt[1]));
  const { h, b } = addMind(car.game);
  Object.assign(h, { _push: 500 });
  b.stamina = 1;
  expect(npcPush(h)).toBeCloseTo(500);
  Object.assign(h, { _push: 250 });
  b.stamina = 0;
  h.phys.conscious = 0.45;
  expect(npcPush(h)).toBeLessThan(60);
});

test('who sits behind gets out by the door, a weak one in front when the car is full, and swims', () => {
  const car = afloat();
  roll(car.game, 6); // it has stopped bobbing
  const [front, rear] = [0, 2].map((seat) => {
    const { h } = addMind(car.game, { x: 30, z: -30 });
    h._push = 300;
    h.sitInCar(car, car.seats[seat]);
    return h;
  });
  const out = new Map<typeof front, number>(); // when the cabin was so full
  live(car.game, 45, () => {
    for (const h of [front, rear]) if (!h.ride && !out.has(h)) out.set(h, car.flood);
    if (car.doorSt[1].a > 0 && out.has(rear))
      Object.assign(car.doorSt[1], { a: 0, om: 0, target: null, latched: true });
  });
  expect(out.get(rear)).toBeLessThan(0.6);
  expect(out.get(front)).toBe(1);
});

test('a smashed window lets in water and people, from a third of its glass on', () => {
  const car = afloat();
  withDoors(car.game);
  expect(car.glass).toHaveLength(0);
  car.glass = car.game.doors?.addAttached(car, car.glassSpecs()) ?? [];
  const leaves = (desperate = false) => {
    car.game.simTime += 1; // it is counted anew
    return waterExitFor(car, 0.37, 0, [], desperate);
  };
  const kill = (window: number, share: number) => {
    const { alive, inShape } = car.glass[window].sheet;
    const cells = inShape.reduce((sum, n) => sum + n, 0);
    let dead = Math.ceil(share * cells);
    for (let c = 0; dead > 0; c++) {
      if (inShape[c] && alive[c]) dead--;
      alive[c] = 0;
    }
  };
  kill(2, 0.33);
  expect(leaves()).toBeNull();
  kill(2, 0.05);
  expect(leaves()).toEqual({ win: 2 });
  kill(4, 1);
  car.glass[2].sheet.reset();
  expect([leaves(), leaves(true)]).toEqual([null, { win: 4 }]); // across the car
});

test('put down ashore it runs out and drips for 22 s, then costs nothing; a repair dries it at once', () => {
  const car = afloat();
  const pour = vi.spyOn(car.game.audio, 'pour');
  roll(car.game, 3, () => opens(car));
  car.update(1 / 60);
  expect(pour).toHaveBeenLastCalledWith(car, expect.anything(), expect.any(Number));
  car.pos.set(10, 0, -20);
  car.pitch = 0;
  roll(car.game, 1);
  expect([car.bilge.draining, car.cabWet, car.cabAir]).toEqual([true, false, true]);
  roll(car.game, 20);
  expect(car.bilge.wet).toBe(true);
  roll(car.game, 2);
  expect([car.bilge.wet, car.flood, car.power]).toEqual([false, 0, 0]);
  car.update(1 / 60);
  expect(pour).toHaveBeenLastCalledWith(car, null, 0);
  car.repair(true);
  expect(car.power).toBeGreaterThan(0);
});

test('a full car that is lifted halfway out runs out down to the pool', () => {
  const car = afloat();
  roll(car.game, 12, () => opens(car));
  expect(car.flood).toBe(1);
  const pos = car.pos.clone().setY(-0.9);
  car.hoist = { pos, heading: 0, pitch: 0, roll: 0, yawRate: 0, vel: new Vector3() };
  roll(car.game, 5, () => opens(car));
  expect(car.wLy).toBeCloseTo(car.oLy, 1);
  expect(car.oLy).toBeLessThan(0.8);
});

test('dropped in on its roof it turns over in the water, not in the air, and never leaps out of it', () => {
  const car = afloat();
  const { C, Q } = begin(car);
  C.setY(3);
  Q.multiply(new Quaternion(0, 0, 1, 0));
  const up = () => car.mat.elements[5];
  roll(car.game, 0.6);
  expect([up() < -0.99, car.sub]).toEqual([true, 0]);
  let highest = Number.NEGATIVE_INFINITY;
  roll(car.game, 4, (t) => {
    if (t > 0.6) highest = Math.max(highest, car.pos.y);
  });
  expect(up()).toBeGreaterThan(0.95);
  expect(highest).toBeLessThan(-0.2);
  expect(car.afloat).toBe(true);
});

test('within the body the cabin level holds, outside it the pool', () => {
  const car = afloat();
  roll(car.game, 8);
  const { world } = car.game;
  const level = (x: number, y: number, z: number) => {
    const at = car.intPos.clone().set(x, y, z).applyMatrix4(car.mat);
    return world.waterY(at.x, at.y, at.z);
  };
  expect(level(0.4, 0.8, 0)).toBe(car.cabWY);
  expect(car.cabWY).toBeLessThan(world.pool.water - 0.1);
  for (const [x, y, z] of [
    [1.1, 0.8, 0],
    [0, 1.2, 1.6],
    [0, 1.6, 0],
  ])
    expect(level(x, y, z)).toBe(world.pool.water);
  expect(hullOf(SPECS.bus)).toBeNull();
});
