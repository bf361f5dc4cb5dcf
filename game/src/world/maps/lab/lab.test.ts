/*
 * Holds the lists of a built course against the world's own geometry: ground, sphere and ray
 * queries must agree with where people, buttons, steps and glass are said to be. All tests query
 * one World, built once when the module loads. In the first two, exact counts keep a loop over an
 * empty list from passing.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { Point } from '../../course';
import { World } from '../../world';

const W = new World(null);
const { course } = W;

test('everybody on the course stands on the ground, with nothing in the way', () => {
  const normal = new Vector3();
  const people = [...course.stairs, ...course.npcs];
  expect(people).toHaveLength(18);
  for (const { x, y, z } of people) {
    expect(W.groundAt(x, z, y + 0.1)).toBeCloseTo(y);
    expect(W.sphere(x, y + 1, z, 0.3, normal)).toBe(0);
  }
});

test('every button lies on a cap that can be seen', () => {
  const buttons: Point[] = [W.paneReset, course.trainButton, course.windmill?.button, course.skeet?.button]
    .concat(course.pendulum?.button)
    .filter((b) => b !== undefined);
  for (const { button } of course.cars) {
    if (!button) continue;
    buttons.push(button);
    if (button.bags) buttons.push(new Vector3(...button.bags));
  }
  expect(buttons).toHaveLength(11);
  for (const { x, y, z } of buttons) expect(Math.abs(W.groundAt(x, z, y + 0.1) - y)).toBeLessThan(0.015);
});

test('the small stair is level with each step of the fall test', () => {
  for (const { x, y } of course.stairs) expect(W.groundAt(x + 0.8, -12, 10)).toBeCloseTo(y);
});

test('the wading ramp goes down in small steps, the first two dry', () => {
  const { water, floor } = W.pool;
  // Depth counts downward from y = 0, so water at -0.12 lies at depth 0.12. Treads are 16 / 47 =
  // 0.34 m long, their tops 0.025, 0.075 and 0.125 m deep: the third, under x = 20.8, is the first
  // below water.
  const depth = (x: number) => -W.groundAt(x, -39, 1);
  expect([depth(20.1), depth(20.5)].every((d) => d < -water)).toBe(true);
  expect(depth(20.8)).toBeGreaterThan(-water);
  // Samples 0.1 m apart cross at most one 5 cm riser; the extra millimetre absorbs rounding.
  for (let x = 19.9; x < 45.9; x += 0.1) expect(depth(x + 0.1) - depth(x)).toBeLessThan(0.051);
  expect(depth(40)).toBeCloseTo(-floor);
});

test('the glass room holds its own glass and no other door', () => {
  const within = (x: number, z: number) => x > -16.5 && x < -11 && z > 10 && z < 16.5;
  expect(W.doorSpecs.filter((d) => within(d.x, d.z)).map((d) => d.kind)).toEqual([
    'glass',
    'pane',
    'pane',
    'pane',
  ]);
  expect(W.windowSpecs.every((w) => within(w.cx, w.cz))).toBe(true);
  // The window stops a ray although the doors draw it.
  expect(W.raycast(-9, 1.5, 14.3, -1, 0, 0, 10, new Vector3())).toBeCloseTo(2.485);
});
