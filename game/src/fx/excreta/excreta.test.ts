/*
 * Checks how puddles spread, join, give way and are mopped up, on a floor at 0 m with one table.
 * Puddles that `add` returns are the very objects in the list, so later steps are read from them
 * directly. Positions, volumes and radii follow from the arithmetic in Excreta; the random seed
 * and stretch touch none of them.
 */
import { expect, test } from 'vitest';
import { FL } from '../../body/health/fluids';
import { trialWorld } from '../../body/ragdoll/trial';
import { Excreta } from './excreta';

const TABLE = [3, 0.4, 0, 1, 0.8, 1] as const; // its top is at 0.8 m

const setUp = () => new Excreta(trialWorld([TABLE]));

test.each([
  { type: FL.URINE, r100: 0.146, r1000: 0.461, largest: 0.9, after1s: 0.7 },
  { type: FL.FECES, r100: 0.063, r1000: 0.199, largest: 0.45, after1s: 0.95 },
  { type: FL.VOMIT, r100: 0.089, r1000: 0.282, largest: 0.45, after1s: 0.87 },
  { type: FL.BVOMIT, r100: 0.089, r1000: 0.282, largest: 0.45, after1s: 0.87 },
])('kind $type spreads as wide as its thickness lets it', ({ type, r100, r1000, largest, after1s }) => {
  const excreta = setUp();
  const p = excreta.add(0, 1, 0, type, 100);
  if (!p) throw new Error('There is ground here.');
  expect(p.rT).toBeCloseTo(r100, 3);
  for (let i = 0; i < 60; i++) excreta.update(1 / 60);
  expect(p.r / p.rT).toBeCloseTo(after1s, 1);
  excreta.add(0, 1, 0, type, 900);
  expect(p.rT).toBeCloseTo(r1000, 3);
  excreta.add(0, 1, 0, type, 9000);
  expect(p.rT).toBe(largest);
});

test('more of the same runs into a puddle from its side; other kinds and other floors have their own', () => {
  const excreta = setUp();
  const first = excreta.add(2.4, 0.2, 0, FL.VOMIT, 100);
  excreta.update(60);
  expect(first).toMatchObject({ y: 0, dryT: 60 });
  // The newcomer brings 300 of 400 ml, so the centre moves by 0.4 x 0.75 = 0.3 of the 0.1 m
  // between them, to 2.43.
  expect(excreta.add(2.5, 0.2, 0, FL.VOMIT, 300)).toBe(first);
  expect(first).toMatchObject({ vol: 400, dryT: 0 });
  expect(first?.x).toBeCloseTo(2.43);
  const others = [
    excreta.add(2.43, 0.2, 0, FL.URINE, 10),
    excreta.add(2.55, 1, 0, FL.VOMIT, 10), // on the table
    excreta.add(2.43, 0.2, 0.4, FL.VOMIT, 10),
  ];
  expect(excreta.list).toEqual([first, ...others]);
  expect(others[1]?.y).toBeCloseTo(0.8);
});

test('water takes what falls into it, and of too many puddles the oldest goes', () => {
  const excreta = setUp();
  // Points 1 m apart are too far to join, so the 321st pushes out the first, which had 1 ml.
  for (let i = 0; i < 321; i++) excreta.add((i % 18) - 20, 0.1, Math.floor(i / 18) - 20, FL.FECES, 1 + i);
  excreta.update(0.1);
  expect([excreta.list.length, excreta.list[0].vol]).toEqual([320, 2]);

  const world = trialWorld();
  world.pools[0] = { x0: -1, x1: 1, z0: -1, z1: 1, lip: 0.04, water: -0.12, floor: -2 };
  expect(new Excreta(world).add(0, 1, 0, FL.URINE, 100)).toBeNull();
});

test('a mopped puddle shrinks, does not grow back and is gone in the end', () => {
  const excreta = setUp();
  const p = excreta.add(0, 0.1, 0, FL.URINE, 1000);
  const far = excreta.add(3, 0.9, 0, FL.URINE, 1000); // on the table
  for (let i = 0; i < 600; i++) excreta.update(1 / 60);
  const full = p?.rT ?? 0;
  // The mop's edge covers about 0.22 of it, which takes 13 % off the radius. The full stroke after
  // it leaves 0.4 of the rest, about 0.35 of `full`.
  expect(excreta.wipe(full + 0.2, 0, 0, 0.3, 1)).toBe(1); // grazes it
  expect(p?.rT).toBeGreaterThan(0.5 * full);
  expect(excreta.wipe(0, 0, 0, 0.3, 1)).toBe(1);
  const left = p?.rT ?? 0;
  expect(left).toBeLessThan(0.4 * full);
  excreta.update(10);
  expect(p?.r).toBeCloseTo(left);
  // Wiping has cut the volume to about 121 ml. Were it still 1000, this one drop would bring the
  // old radius back.
  excreta.add(0, 0.1, 0, FL.URINE, 1);
  expect(p?.rT).toBeLessThan(1.1 * left);
  excreta.update(1 / 60);
  expect(excreta.mesh.count).toBe(2);
  for (let i = 0; i < 4; i++) excreta.wipe(0, 0, 0, 0.3, 1);
  expect(excreta.list).toEqual([far]);
  excreta.update(0); // also while the world stands still
  expect(excreta.mesh.count).toBe(1);
});
