/*
 * Builds small maps from plain objects and checks what the world and its course hold afterwards.
 * Each object goes through `sanitizeCompiled` and then `buildCustom`, with no model, so boxes,
 * spawn and doors come from the data alone. Results are read from the course, from the world's
 * lists, or by casting rays into it.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { World } from '../../world';
import { buildCustom } from './build';
import { HIDDEN } from './format';
import { sanitizeCompiled } from './sanitize';

const built = (compiled: object): World =>
  new World(null, null, {
    id: 'custom',
    build: (W) => buildCustom(W, { compiled: sanitizeCompiled(compiled), gltf: null }),
  });

const box = (...corners: number[]) => [...corners, 0xffffff, HIDDEN];
const HILL = box(-5, -1, -5, 5, 3, 5);
const ROOM = [...box(-5, 0, -5, 5, 0.1, 5), ...box(-5, 2.5, -5, 5, 2.7, 5)];

test.each([
  { what: 'on top of a hill', boxes: HILL, spawn: undefined, y: 3 },
  { what: 'on the floor of a room', boxes: ROOM, spawn: undefined, y: 0.1 },
  { what: 'on its roof', boxes: ROOM, spawn: { y: 2.6 }, y: 2.7 },
  { what: 'in the air, to fall', boxes: HILL, spawn: { y: 6 }, y: 6 },
  { what: 'beside all that', boxes: HILL, spawn: { x: 8 }, y: 0 },
])('the player starts $what', ({ boxes, spawn, y }) => {
  const { course } = built({ boxes, spawn, npcs: [{ x: spawn?.x, y: spawn?.y }] });
  expect(course.spawn?.y).toBeCloseTo(y, 5);
  expect(course.plan?.[0].y).toBeCloseTo(y, 5);
});

test('a far sun casts the shadows of a near one', () => {
  const sunOf = (sunPos: number[]) => built({ light: { sunPos } }).light?.sunPos;
  expect(sunOf([50, 50, 50])?.map((m) => m.toFixed(3))).toEqual(sunOf([2, 2, 2])?.map((m) => m.toFixed(3)));
  expect(new Vector3(...sunOf([50, 50, 50])!).length()).toBeLessThan(20);
});

test('windows that look alike are drawn at once, and their boxes hide nobody', () => {
  const windows = [0, 5].map((cx) => ({
    cx,
    cy: 1.5,
    cz: 4,
    sx: 2,
    sy: 1,
    sz: 0.03,
    look: { opacity: 0.3 },
  }));
  // The first two match the windows within 2 cm, as 4 - 0.03 / 2 = 3.985. The third matches none
  // and must go on blocking the view.
  const boxes = [
    ...box(-1, 1, 3.985, 1, 2, 4.015),
    ...box(4, 1, 3.985, 6, 2, 4.015),
    ...box(-6, 0, 4, -2, 2, 5),
  ];
  const W = built({ boxes, windows });
  expect(W.windowSpecs[0].look).toBe(W.windowSpecs[1].look);
  const sees = (x: number) => W.look(x, 1.5, 0, 0, 0, 1, 10, new Vector3()) === Number.POSITIVE_INFINITY;
  expect([0, 5, -4].map(sees)).toEqual([true, true, false]);
  expect(W.raycast(0, 1.5, 0, 0, 0, 1, 10, new Vector3())).toBeCloseTo(3.985);
});

test('a locked door is locked, and a loaded container as heavy as its author says', () => {
  const { doorSpecs, course } = built({
    doors: [{ locked: true }],
    movables: [{ shape: 'container20', mass: 30_000 }],
  });
  expect(doorSpecs[0].locked).toBe(true);
  // 30,000 less the container's own 2,300.
  expect(course.containers?.[0].cargo).toBe(27_700);
});

test('nothing leaves the field, unless its author wants it', () => {
  const way = (compiled: object) => built(compiled).raycast(0, 20, 0, 1, 0, 0, 100, new Vector3());
  expect([way({ half: 30 }), way({ half: 30, boundary: false })]).toEqual([30, Number.POSITIVE_INFINITY]);
});
