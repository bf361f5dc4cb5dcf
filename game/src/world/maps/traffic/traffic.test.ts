/*
 * Builds the traffic map six times, since its cars and plants are drawn at random, and measures
 * the finished worlds with rays, collision boxes and vertices. The two house tests go through all
 * six streets. Walking, parking and the start are tried on the first one alone, W.
 */
import { Mesh, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { Nav } from '../../nav';
import { World } from '../../world';
import { FACADE } from './site';
import { traffic } from './traffic';

const normal = new Vector3();
const streets = Array.from({ length: 6 }, () => new World(null, null, traffic)); // each is another one
const [W] = streets;

/** m from the pavement's inner edge to the house there. Between two houses are 2 cm. */
function toHouse(W: World, side: number, z: number, y: number): number {
  // The rays are 2.2 cm apart, more than the gap between houses, so they can't both slip through
  // it, and the shorter one counts. They start 2 cm before the front, which is taken off again
  // below.
  const ways = [z - 0.011, z + 0.011].map((at) =>
    W.raycast(side * (FACADE - 0.02), y, at, side, 0, 0, 30, normal),
  );
  return Math.min(...ways) - 0.02;
}

test('houses stand side by side to both ends, and their doorways are open', () => {
  for (const W of streets) {
    for (const side of [-1, 1]) {
      let open = 0;
      for (let z = -87.9; z < 88; z += 0.1) {
        expect(toHouse(W, side, z, 3.2), `at ${side}, ${z}`).toBeLessThan(0.03);
        const deep = toHouse(W, side, z, 1.2);
        // Down here a front is either flush or set back by 0.5 m, as a doorway is. At ten samples
        // a metre, each side needs more than 80 deep ones.
        expect(deep < 0.03 || Math.abs(deep - 0.5) < 0.01).toBe(true);
        if (deep > 0.4) open++;
      }
      expect(open / 10).toBeGreaterThan(8); // m
    }
  }
});

test('no house is too narrow for a shop, and all signs fit on their texture', () => {
  for (const W of streets) {
    // The hidden blocks that close the ends are 28 m wide and would pass for houses.
    const houses = W._boxList.filter(({ min, max, hidden }) => !hidden && max[0] - min[0] > 11);
    for (const { min, max } of houses) expect(max[2] - min[2]).toBeGreaterThan(3.99);
    W.scene.traverse((thing) => {
      if (!(thing instanceof Mesh)) return;
      const { position, uv } = thing.geometry.attributes;
      expect(position.array.every(Number.isFinite)).toBe(true);
      if (thing.renderOrder === 1) expect(Math.min(...uv.array)).toBeGreaterThanOrEqual(0);
    });
  }
});

test('people walk along both pavements, over the road and up to a shop', () => {
  const nav = new Nav(W);
  nav._build();
  for (const [x, z] of [
    [-12, 60],
    [12, -60],
    [12, 60],
    [0, 0],
    [-13.2, 0],
  ]) {
    expect(nav.joined(-12, -60, x, z), `to ${x}, ${z}`).toBe(true);
  }
});

test('cars park where the scenario says, clear of what stands on the pavement', () => {
  const { cars, scenario } = W.course;
  const at = (i: number) => [cars[i].x, cars[i].z, cars[i].heading];
  if (scenario?.kind !== 'traffic') throw new Error('No car is stopped here.');
  // Order counts: the second spot belongs to car 3, because car 2 is the police backup.
  expect(scenario.civ.map(at)).toEqual(scenario.spots);
  expect(scenario.traffic?.map((i) => at(i).slice(0, 2))).toEqual(scenario.trafficGarage);
  expect(cars).toHaveLength(10);
  const near = new Int32Array(64);
  for (const { x, z } of cars) {
    const [x0, x1, z0, z1] = [x - 1, x + 1, z - 2.5, z + 2.5];
    // boxesIn fills near and returns how many it found. The 0.2 m limit leaves out the pavement,
    // 0.14 m high.
    const touched = [...near.subarray(0, W.boxesIn(x0, z0, x1, z1, near))].filter((i) => {
      const { min, max } = W._boxList[i];
      return max[1] > 0.2 && min[0] < x1 && max[0] > x0 && min[2] < z1 && max[2] > z0;
    });
    expect(touched).toEqual([]);
  }
});

test('nobody leaves the street, and the player starts on free ground', () => {
  const { x, y, z } = W.course.spawn!;
  expect(W.groundAt(x, z, y + 0.1)).toBe(0);
  expect(W.blocked(x, z, 0.3)).toBe(false);
  for (let a = 0; a < 360; a += 0.5) {
    const [dx, dz] = [Math.sin(a), Math.cos(a)];
    expect(W.raycast(x, 2.2, z, dx, 0, dz, 200, normal)).toBeLessThan(200);
  }
});
