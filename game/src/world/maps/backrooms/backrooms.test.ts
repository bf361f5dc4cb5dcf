/*
 * Pins down the generated maze, so that a change to its hash or its rules shows up as a failed
 * test. One world is built when the module loads, and the tests read it without changing it. Some
 * ask the pure functions about cells, others look at the blocks, things and holes of the finished
 * course. Lengths are in metres, with cells of 4 m, zones of 16 m and a period of 64 m.
 */
import { expect, test } from 'vitest';
import { World } from '../../world';
import { backrooms } from './backrooms';
import { cellNumber, hash } from './hash';
import { DIM, lightAt } from './light';
import { brHole, nearestPit, PIT } from './pits';
import { edgeOf, pillarAt } from './walls';
import { brZones, kindOfCell } from './zones';

const W = new World(null, null, backrooms);
const { blocks = [], items = [], corpses = new Map<number, object>() } = W.course.backrooms ?? {};
/**
 * The 16 by 16 cells of one period, as [i, j]: n = 37 gives [2, 5].
 */
const period = Array.from({ length: 256 }, (_, n) => [Math.floor(n / 16), n % 16] as const);

test('one period has its walls, doorways, pillars and pits where they always were', () => {
  // Each cell answers for two of its edges, so the whole period asks about 512 without counting a
  // shared wall twice.
  const walls = period
    .flatMap(([i, j]) => [edgeOf(i, j, 0), edgeOf(i, j, 1)])
    .filter((wall) => wall !== null);
  expect(walls).toHaveLength(167);
  expect(walls.filter(({ door }) => door >= 0)).toHaveLength(84);
  expect(period.filter(([i, j]) => pillarAt(i, j))).toHaveLength(27);
  expect(PIT.filter((pit) => pit !== null)).toHaveLength(17);
  const zones = brZones.map(({ zi, zj, ty }) => `${zi}${zj} ${ty}`);
  expect(zones).toEqual([
    '03 atrium-down',
    '11 atrium',
    '21 dark',
    '23 pits',
    '31 pits',
    '32 hall',
    '33 dark',
  ]);
});

test('the player, the car and the computers stand in their places', () => {
  expect(W.course.spawn).toEqual({ x: 6, y: 0, z: 6, yaw: -Math.PI / 2 });
  const [car] = W.course.cars;
  expect(car).toMatchObject({ kind: 'sedan', color: 0x5a2f4f, fixed: true });
  expect([car.x, car.z, car.heading]).toEqual([18.08, 7.99, 3.187].map((v) => expect.closeTo(v, 2)));
  const cells = items.map(({ kind, p }) => [kind, Math.floor(p.x / 4), Math.floor(p.z / 4)]);
  expect(cells).toEqual([
    ['laptop', -8, 0],
    ['tablet', -8, -8],
  ]);
  // Corpses are keyed by cell number. None may lie in a cell with a pit, nor in one with a
  // computer.
  for (const n of corpses.keys()) {
    expect(PIT[n]).toBeNull();
    expect(cells.map(([, i, j]) => cellNumber(Number(i), Number(j)))).not.toContain(n);
  }
});

// Shifts are multiples of 16 cells, also negative ones, which a plain remainder would get wrong.
test('every copy of the period is the same', () => {
  for (const [i, j] of period) {
    expect(hash(i + 16, j - 32, 7)).toBe(hash(i, j, 7));
    expect(edgeOf(i - 16, j + 16, 0)).toEqual(edgeOf(i, j, 0));
    expect(kindOfCell(i - 48, j)).toBe(kindOfCell(i, j));
  }
  const at = ({ ref }: (typeof blocks)[number]) => ref.min.map((v, axis) => (v + ref.max[axis]) / 2);
  // A Map keeps the last entry of a repeated key, so the copies are measured against the last
  // block with that key. Their centres must lie whole multiples of 64 m apart on each axis.
  const first = new Map(blocks.map((block) => [block.key, at(block)]));
  for (const block of blocks) {
    const apart = at(block).map((v, axis) => v - (first.get(block.key)?.[axis] ?? Number.NaN));
    for (const d of apart) expect(Math.abs(d % 64)).toBeCloseTo(0, 5);
  }
});

test('there is no floor over a pit, but there is on its rim', () => {
  const pit = PIT[cellNumber(-2, 4)];
  if (!pit) throw new Error('that pit is gone');
  // The pit's bounds count from its cell's corner: cell (-2, 4) begins at x = -8, z = 16.
  const [x, z] = [-8 + pit.x0, 16 + pit.z0];
  expect([brHole(x, z + 0.1), brHole(x + 1e-3, z + 0.1)]).toEqual([false, true]);
  // Along z = 56 the opening runs from 4 to 12. Both edges still count as floor; 1 cm further in
  // does not.
  expect([brHole(4, 56), brHole(4.01, 56), brHole(12, 56), brHole(8, 56)]).toEqual([
    false,
    true,
    false,
    true,
  ]);
  expect(W.groundAt(8, 56, 1)).toBe(-1000);
  // A precision of -1 allows 5 m either way: this asks for the right pit, not for its exact
  // middle.
  expect(nearestPit({ x: -6, z: 18 })).toEqual({ x: expect.closeTo(-6, -1), z: expect.closeTo(18, -1) });
});

test.each([
  { where: 'in the middle of a dark zone', x: 40, z: 24, light: DIM },
  { where: 'where the dark ends', x: 33, z: 24, light: DIM },
  { where: 'half way out', x: 30.5, z: 24, light: 0.69 },
  { where: 'far from it', x: 27.9, z: 24, light: 1 },
])('$where the light is $light', ({ x, z, light }) => {
  expect(lightAt(x, z)).toBeCloseTo(light, 5);
});
