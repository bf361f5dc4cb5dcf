/*
 * Builds indoor maps as whole worlds and checks what a player would notice: floors that connect,
 * seats one can leave, people who stand free, walls without holes. The first group runs the same
 * checks on five maps, each with one world and one navigation grid that its tests share. Collision
 * queries move the point they are given, so the tests hand them fresh vectors and compare these
 * with where they began. The tests after the group build worlds of their own for what only one map
 * has.
 */
import { InstancedMesh, Matrix4, Mesh, Points, Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { floorAt, groundUnder, walkFloor } from '../floor';
import { Nav } from '../nav';
import { World } from '../world';
import { bedroom } from './bedroom/bedroom';
import { closeQuarters } from './close-quarters/close-quarters';
import { metro } from './metro/metro';
import { platform } from './platform/platform';
import { buildSchool, school } from './school/school';

const BODY = 0.24; // m
const STEP = 0.4499; // m
/**
 * raycast wants a vector for the normal; nothing here reads it, so one serves for all.
 */
const normal = new Vector3();

// Seats and people have to match exactly, while draws is an upper limit.
describe.each([
  { map: metro, seats: 44, people: 13, draws: 6 },
  { map: school, seats: 50, people: 33, draws: 40 },
  { map: platform, seats: 0, people: 15, draws: 4 },
  { map: bedroom, seats: 3, people: 3, draws: 18 },
  { map: closeQuarters, seats: 0, people: 0, draws: 30 },
])('$map.id', ({ map, seats, people, draws }) => {
  // This runs while the tests are being collected, before the first of them starts, so the grid is
  // ready for all.
  const W = new World(null, null, map);
  const nav = new Nav(W);
  const floor = walkFloor(W);
  const { plan = [], spawn } = W.course;
  nav._build();

  // Furniture leaves corners that nobody reaches in the house that is new each time
  test.skipIf(map === closeQuarters)('has one walking area, on its floor', () => {
    const areas = new Set<number>();
    nav.walk.forEach((free, cell) => {
      if (!free) return;
      areas.add(nav.area[cell]);
      // Cells are 0.5 m wide and numbered row by row along x; the half added gives the middle.
      // With 40 cells in a row, cell 83 is column 3, row 2: 1.75 m and 1.25 m from the corner. The
      // grid is square, so x0 serves for z too.
      const x = nav.x0 + ((cell % nav.N) + 0.5) * 0.5;
      const z = nav.x0 + (Math.floor(cell / nav.N) + 0.5) * 0.5;
      expect(Math.abs(groundUnder(W, x, z) - floor)).toBeLessThan(0.05);
    });
    expect(areas.size).toBe(1);
  });

  test('is drawn in few pieces', () => {
    let pieces = 0;
    W.scene.traverse((part) => {
      // An InstancedMesh is a Mesh as well, so a whole row of copies counts as one piece.
      if (part instanceof Mesh || part instanceof Points) pieces++;
    });
    expect(pieces).toBeLessThanOrEqual(draws);
  });

  test('leaves room to get up from every seat', () => {
    expect(W.seats).toHaveLength(seats);
    for (const { x, y, z, fx, fz, ex, ez } of W.seats) {
      // A seat may name its own way out; if it gives only one of the two offsets, the other counts
      // as 0. Without any, one gets up 0.36 m to the front.
      const aside = ex !== undefined || ez !== undefined;
      const at = new Vector3(x + (aside ? (ex ?? 0) : 0.36 * fx), floor, z + (aside ? (ez ?? 0) : 0.36 * fz));
      const wished = at.clone();
      W.pushCircle(at, BODY, groundUnder(W, x, z) > y ? floor + STEP : at.y + STEP, true);
      // Getting pushed a little by the furniture is fine, but 0.2 m or more means there is no room
      // to stand.
      expect(at.distanceTo(wished), `from ${x}, ${z}`).toBeLessThan(0.2);
      const [dx, dz] = [wished.x - x, wished.z - z];
      const way = Math.hypot(dx, dz);
      // Looks from just above the seat to the place to stand; a shorter result than the way itself
      // means that something is in between.
      const free = W.raycast(x, y + 0.25, z, dx / way, 0, dz / way, way, normal);
      expect(free, `way from ${x}, ${z}`).toBeGreaterThanOrEqual(way);
      // The last person of the plan stands for the rest of the map. Maps without seats never get
      // here, so an empty plan does no harm.
      expect(nav.joined(at.x, at.z, plan[plan.length - 1].x, plan[plan.length - 1].z)).toBe(true);
    }
  });

  test('places everybody on the ground with nothing in the way, the player too', () => {
    expect(plan).toHaveLength(people);
    for (const { x, y = 0, z, mode } of plan) {
      if (mode === 'chair') continue;
      expect(W.groundAt(x, z, y + 0.1)).toBeCloseTo(y, 1);
      const at = new Vector3(x, y, z);
      W.pushCircle(at, BODY, y + STEP, true);
      // Whoever stands free isn't pushed at all; 1 cm only allows for rounding.
      expect(at.distanceTo({ x, y, z }), `${mode} at ${x}, ${z}`).toBeLessThan(0.01);
    }
    const { x, y, z } = spawn ?? { x: 0, y: -1, z: 0 };
    expect(W.groundAt(x, z, y + 0.1)).toBeCloseTo(y, 1);
  });

  test('is closed all round: nobody falls out of it or shoots out of it', () => {
    const gaps: string[] = [];
    for (const { x, y = 0, z } of [...plan, ...(spawn ? [spawn] : [])]) {
      for (const up of [0.5, 1.4, 2]) {
        for (let a = 0; a < 360; a += 3) {
          const [dx, dz] = [Math.sin(a), Math.cos(a)];
          // A ray that meets nothing comes back with its full 200 m, so that result marks a hole.
          // Collecting them shows every hole in one failure.
          if (W.raycast(x, y + up, z, dx, 0, dz, 200, normal) >= 200) gaps.push(`from ${x}, ${y + up}, ${z}`);
        }
      }
    }
    expect(gaps).toEqual([]);
  });
});

test('a plain school has no computers, and nobody is locked in', () => {
  // Called without further options, buildSchool gives 32 people, one fewer than the school in the
  // table above.
  const W = new World(null, null, { id: 'school', build: (W) => buildSchool(W) });
  expect(W.bodyProps ?? []).toEqual([]);
  expect(W.course.plan).toHaveLength(32);
  expect(W.course.plan?.some(({ mode }) => mode === 'dev')).toBe(false);
});

test('heights count from the platform, and on the track from the track', () => {
  const W = new World(null, null, platform);
  expect([floorAt(W, 0, 5), floorAt(W, 0, 6.5), floorAt(W, 0, 0)]).toEqual([1, 1, 0]);
  expect([W.blocked(0, 5, 0.3), W.blocked(4, 6.5, 0.3), W.blocked(0, 0, 0.3)]).toEqual([false, true, true]);
});

test('the tunnel goes by steadily and comes round without a gap', () => {
  const W = new World(null, null, metro);
  const rows = W.deco.children.filter((part) => part instanceof InstancedMesh);
  expect(rows).toHaveLength(2); // ribs and lamps
  const at = new Matrix4();
  // Reads every second instance only, and of its matrix element 12, the shift along x. Sorting is
  // needed because pieces that come round change their place in the order.
  const places = (row: InstancedMesh) =>
    Array.from({ length: row.count / 2 }, (_, i) => {
      row.getMatrixAt(2 * i, at);
      return at.elements[12];
    }).sort((a, b) => a - b);
  for (const row of rows) {
    const apart = 60 / (row.count / 2);
    for (let n = 0; n < 40; n++) {
      const [first] = places(row);
      W.course.animate?.(0.1);
      const next = places(row);
      // A piece that came round may now be the first, so the movement is known only up to the
      // spacing: 40 pieces on 60 m stand 1.5 m apart, and 1.9 m then shows as 0.4.
      const moved = (first - next[0] + apart) % apart; // they all look alike
      expect(moved).toBeCloseTo(1.9 % apart, 3);
      // The row keeps its full extent at each step, so a piece that leaves at one end has come in
      // at the other.
      expect(next[next.length - 1] - next[0]).toBeCloseTo(60 - apart, 3);
    }
  }
});

test('the metro car jolts as much at any frame rate', () => {
  const W = new World(null, null, metro);
  const shaken = (rate: number) => {
    let shake = 0;
    const player = { addShake: (a: number) => (shake += a) };
    // Seven seconds at either rate. Reflect.apply takes its arguments unchecked by type, so a
    // player with nothing but addShake will do.
    for (let n = 0; n < 7 * rate; n++) Reflect.apply(W.course.animate ?? test, null, [1 / rate, { player }]);
    return shake;
  };
  const slow = shaken(30);
  expect(slow).toBeGreaterThan(0.5);
  expect(Math.abs(shaken(144) - slow)).toBeLessThan(0.15);
});
