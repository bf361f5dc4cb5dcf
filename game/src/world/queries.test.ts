/*
 * Checks the world's spatial queries in two ways. Two seeded random fields are asked hundreds of
 * random questions, and the answers compared with plain searches through all boxes; a small
 * hand-built room then covers single cases with numbers that can be worked out by hand. The
 * references read box corners and holes from the same world, so they test the searching and not
 * the stored data. Queries write normals into the shared vector N, which has to be examined before
 * the next query overwrites it. Each later test builds its own room, because some of them replace
 * methods or attach objects.
 */
import { BoxGeometry, Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { randomizer } from '../core/random';
import { ContainerBody } from '../rigs/containers/body';
import { emptyCourse } from './course';
import { randomField } from './random-field';
import { type DynamicSet, World } from './world';

const N = new Vector3();
const P = new Vector3();

// About as many as in the lab, and so many that most of them overlap
const fields = { few: randomField(300, 1, 20), many: randomField(4500, 2, 40) };

// Slow references: every box, one face or one corner after the other

interface Box {
  min: number[];
  max: number[];
}

function boxesOf(W: World): Box[] {
  // Six numbers a box, the lower corner before the upper. The order is kept, so a position in this
  // array is also the box's index in the world, which the boxesIn test relies on.
  return Array.from({ length: W.boxCount }, (_, i) => ({
    min: Array.from(W.boxes.subarray(i * 6, i * 6 + 3)),
    max: Array.from(W.boxes.subarray(i * 6 + 3, i * 6 + 6)),
  }));
}

const inside = ({ min, max }: Box, p: number[], grown = 0) =>
  p.every((v, k) => v > min[k] - grown && v < max[k] + grown);

/** Smallest t >= 0 at which o + d t crosses a face from outside. */
function faceHit(box: Box, o: number[], d: number[]): number {
  const hits = [0, 1, 2].flatMap((axis) => {
    // Just the face turned toward the ray counts on each axis: the min side when moving up the
    // axis, else the max side. With a box from 1 to 2, o = 0 and d = 0.5, t is 2; from inside, t
    // is negative and dropped.
    const t = ((d[axis] > 0 ? box.min : box.max)[axis] - o[axis]) / d[axis];
    const on = [0, 1, 2].every((k) => {
      const v = o[k] + d[k] * t;
      // The hit axis is exempt, as rounding could put the point a hair off its own plane.
      return k === axis || (v >= box.min[k] && v <= box.max[k]);
    });
    return t >= 0 && on ? [t] : [];
  });
  return Math.min(Number.POSITIVE_INFINITY, ...hits);
}

function floorHit(W: World, o: number[], d: number[]): number {
  const t = -o[1] / d[1];
  const [x, z] = [o[0] + d[0] * t, o[2] + d[2] * t];
  // The floor stops only what comes from above: from y = 1 with d[1] = -0.5 it is met at t = 2,
  // unless a hole is there.
  return d[1] < 0 && t >= 0 && !W.inHole(x, z) ? t : Number.POSITIVE_INFINITY;
}

function depthIn({ min, max }: Box, p: number[], r: number): number {
  const nearest = p.map((v, k) => Math.min(max[k], Math.max(min[k], v)));
  const d = Math.hypot(...p.map((v, k) => v - nearest[k]));
  // Outside, the overlap is the radius less the distance to the box; inside, the radius plus the
  // way to the nearest face. With r = 0.5, a centre 0.2 outside gives 0.3 and one 0.1 inside gives
  // 0.6. Without contact the result is negative.
  if (d > 1e-5) return r - d;
  return r + Math.min(...p.flatMap((v, k) => [v - min[k], max[k] - v]));
}

describe.each(Object.entries(fields))('among %s boxes, exact against a slow reference:', (_, W) => {
  const boxes = boxesOf(W);
  // All tests of a field draw from this one sequence, so a test that runs alone gets other points
  // than in a full run.
  const random = randomizer(7);
  const near = (size: number) => (random() * 2 - 1) * size;
  const point = () => [near(W.half), 4 * random(), near(W.half)];
  const expectOutward = (o: number[], d: number[], t: number) => {
    const [x, y, z] = o.map((v, k) => v + d[k] * t);
    expect(N.length()).toBeCloseTo(1, 9);
    expect(N.x * d[0] + N.y * d[1] + N.z * d[2]).toBeLessThan(0);
    // A little behind the surface is a box, or what lies under the floor
    const behind = [x - N.x * 1e-3, y - N.y * 1e-3, z - N.z * 1e-3];
    expect(behind[1] < 0 || boxes.some((box) => inside(box, behind, 1e-6))).toBe(true);
  };

  test('raycast', () => {
    for (let i = 0; i < 400; i++) {
      const o = point();
      const d = new Vector3(near(1), near(1), near(1)).normalize().toArray();
      const maxT = 30 * random();
      const t = W.raycast(o[0], o[1], o[2], d[0], d[1], d[2], maxT, N);
      // A ray passes through boxes it starts in, whereas a segment answers 0 there.
      const outsideOf = boxes.filter((box) => !inside(box, o));
      const hits = outsideOf.map((box) => faceHit(box, o, d));
      const floor = floorHit(W, o, d);
      // Rays meet the floor only as far as 1 m beyond the field: with a half size of 20, a hit at
      // x = 20.5 counts and one at 21.5 doesn't.
      const drawn = Math.max(Math.abs(o[0] + d[0] * floor), Math.abs(o[2] + d[2] * floor)) <= W.half + 1;
      const best = Math.min(drawn ? floor : Number.POSITIVE_INFINITY, ...hits);
      if (best < maxT) {
        expect(t).toBeCloseTo(best, 5);
        expectOutward(o, d, t);
      } else expect(t).toBe(Number.POSITIVE_INFINITY);
    }
  });

  test('segment', () => {
    for (let i = 0; i < 400; i++) {
      const o = point();
      const d = [near(3), near(3), near(3)];
      const t = W.segment(o[0], o[1], o[2], o[0] + d[0], o[1] + d[1], o[2] + d[2], N);
      const started = boxes.some((box) => inside(box, o));
      // `d` is the whole way and not a unit vector, so t is a share of it: 1 is its end, and 2
      // stands for a free way.
      const best = started ? 0 : Math.min(floorHit(W, o, d), ...boxes.map((box) => faceHit(box, o, d)));
      if (best > 1) expect(t).toBe(2);
      else expect(t).toBeCloseTo(best, 5);
      if (!started && t <= 1) expectOutward(o, d, t);
    }
  });

  test('sphere', () => {
    for (let i = 0; i < 1000; i++) {
      const p = point();
      const r = 0.05 + random();
      const floor = W.inHole(p[0], p[2]) ? 0 : r - p[1];
      // The deepest single overlap is expected, not a sum, and 0 when nothing touches.
      const best = Math.max(0, floor, ...boxes.map((box) => depthIn(box, p, r)));
      expect(W.sphere(p[0], p[1], p[2], r, N)).toBeCloseTo(best, 5);
      if (best > 0) expect(N.length()).toBeCloseTo(1, 5);
    }
  });

  const over = ({ min, max }: Box, x: number, z: number, grown = 0) =>
    x > min[0] - grown && x < max[0] + grown && z > min[2] - grown && z < max[2] + grown;
  const aside = ({ min, max }: Box, x: number, z: number) =>
    Math.hypot(Math.max(min[0] - x, 0, x - max[0]), Math.max(min[2] - z, 0, z - max[2]));

  test('groundAt', () => {
    for (let i = 0; i < 1000; i++) {
      const [x, y, z] = point();
      // Tops up to 5 cm above the asking height still count as ground: from y = 1, one at 1.04
      // does and one at 1.06 doesn't.
      const under = boxes.filter((box) => over(box, x, z) && box.max[1] <= y + 0.05);
      const floor = W.inHole(x, z) ? -1000 : 0;
      expect(W.groundAt(x, z, y)).toBe(Math.max(floor, ...under.map((box) => box.max[1])));
    }
  });

  test('nearestWall', () => {
    const [minTop, maxBottom, reach] = [1, 2, 1.5];
    const walls = boxes.filter(({ min, max }) => max[1] >= minTop && min[1] <= maxBottom);
    for (let i = 0; i < 1000; i++) {
      const [x, y, z] = point();
      // Boxes directly above or below the point have distance 0 and give no direction, so they are
      // left out.
      const distances = walls.map((box) => aside(box, x, z)).filter((d) => d >= 0.0001);
      const nearest = Math.min(reach, ...distances);
      expect(W.nearestWall(x, y, z, reach, minTop, P, N, maxBottom)).toBeCloseTo(nearest, 9);
    }
  });

  test('blocked', () => {
    const r = 0.3;
    const { x0, x1, z0, z1 } = W.pool;
    const pool = { min: [x0, 0, z0], max: [x1, 0, z1] };
    const obstacles = boxes.filter(({ min, max }) => max[1] >= 0.25 && min[1] <= 1.9);
    for (let i = 0; i < 1000; i++) {
      const [x, , z] = point();
      const inField = Math.max(Math.abs(x), Math.abs(z)) <= W.half - r;
      // The pool is kept 0.3 m farther away than the boxes, which are grown by the radius alone.
      const free = inField && !over(pool, x, z, r + 0.3) && !obstacles.some((box) => over(box, x, z, r));
      expect(W.blocked(x, z, r)).toBe(!free);
    }
  });

  test('boxesIn', () => {
    const r = 0.3;
    const list = new Int32Array(W.boxCount);
    for (let i = 0; i < 1000; i++) {
      const [x, , z] = point();
      const found = list.subarray(0, W.boxesIn(x - r, z - r, x + r, z + r, list));
      expect(new Set(found).size).toBe(found.length);
      // Checked one way only: no overlapping box may be missing, but extra neighbours are allowed.
      expect(boxes.flatMap((box, k) => (over(box, x, z, r) && !found.includes(k) ? [k] : []))).toEqual([]);
    }
  });
});

/** A 20 m field with the lab's kind of pool, a wall 0.3 m thick, a step, and a slab overhead. */
function room(): World {
  return new World(null, null, {
    id: 'room',
    build(W) {
      W.half = 10;
      W.floorRect = { x0: -9, x1: 9, z0: -9, z1: 9 };
      W.pool = { x0: 2, x1: 8, z0: 2, z1: 6, lip: 0.04, water: -0.12, floor: -2.35, ramp: { x0: 2, x1: 5 } };
      W.pools = [W.pool];
      // Its upper face, -2.5 + 0.15 = -2.35, agrees with the pool's `floor`.
      W._box(5, -2.5, 4, 6, 0.3, 4, 0xffffff); // the pool's bottom
      W._box(-4, 1, 0, 0.3, 2, 4, 0xffffff); // wall x -4.15 .. -3.85
      W._box(-7, 0.1, 0, 1, 0.2, 1, 0xffffff); // step
      W._box(-7, 2.7, 5, 2, 0.2, 2, 0xffffff); // overhead
      return emptyCourse();
    },
  });
}

test('a ray of nonsense comes to an end', () => {
  // Comparisons with NaN are false, so a grid walk that waits for a true one to stop would hang
  // here.
  expect(room().raycast(0, 1, 0, Number.NaN, 0, Number.NaN, 9, N)).toBe(Number.POSITIVE_INFINITY);
});

test('floor and pool', () => {
  const W = room();
  expect(W.segment(0, 0.5, 0, 0, -0.5, 0, N)).toBe(0.5);
  expect(N.toArray()).toEqual([0, 1, 0]);
  expect(W.segment(4, 0.5, 4, 4, -0.5, 4, N)).toBe(2);
  expect(W.raycast(0, -1, 0, 0, 1, 0, 9, N)).toBe(Number.POSITIVE_INFINITY);
  // The same spot stops a segment in the next line: the drawn floor ends at 9, but the floor for
  // moving points goes on.
  expect(W.raycast(9.5, 1, 0, 0, -1, 0, 9, N)).toBe(Number.POSITIVE_INFINITY); // beyond the drawn floor
  expect(W.segment(9.5, 1, 0, 9.5, -1, 0, N)).toBe(0.5);
  expect(W.sphere(0, -1, 0, 0.1, N)).toBeCloseTo(1.1);
  expect(W.groundAt(4, 4, 0)).toBeCloseTo(-2.35);
  // From -3 the bottom at -2.35 is too high to be ground, which leaves the open hole.
  expect(W.groundAt(4, 4, -3)).toBe(-1000);

  expect(W.waterDepth(4, -1, 4)).toBeCloseTo(0.88);
  expect(W.waterDepth(0, -1, 0)).toBe(-1);
  expect(W.poolAt(2, 4)).toBeNull(); // on its edge
  expect(W.nearestPool(0, 0)).toBe(W.pool);
});

test('a map that replaces what counts as a hole and as water changes every query', () => {
  const W = room();
  // Replaced on the instance, so the queries have to ask the world each time and not keep an
  // answer of their own.
  W.inHole = (x) => x < 0;
  W.waterY = () => 3;
  expect(W.segment(-1, 1, -5, -1, -1, -5, N)).toBe(2);
  expect(W.sphere(-1, 0, -5, 0.1, N)).toBe(0);
  expect(W.groundAt(-1, -5, 0)).toBe(-1000);
  expect(W.waterDepth(0, 1, 0)).toBe(2);
});

test('a particle that sank into a wall goes back out of the side it came from', () => {
  const W = room();
  const list = W._allIdx;
  const x = -3.9; // 5 cm short of the far side
  // The last three numbers are where the particle came from. From x = -4.5 it must go back through
  // the face at -4.15, 0.25 m away; without them the nearer face at -3.85 wins, 0.05 m away.
  expect(W.sphereList(x, 1, 0, 0.06, N, list, 4, -4.5, 1, 0)).toBeCloseTo(0.25 + 0.06);
  expect(N.x).toBe(-1);
  expect(W.sphereList(x, 1, 0, 0.06, N, list, 4)).toBeCloseTo(0.05 + 0.06);
  expect(N.x).toBe(1);
});

test.each([
  { what: 'out of a wall', from: [-3.7, 0], to: [-3.55, 0] },
  { what: 'out of the middle of a wall', from: [-4.1, 0], to: [-4.45, 0] },
  { what: 'not off a low step', from: [-7, 0], to: [-7, 0] },
  { what: 'not out from under a slab', from: [-7, 5], to: [-7, 5] },
  { what: 'back from a pool', from: [8.1, 4], to: [8.3, 4] },
  { what: 'not from its shallow end', from: [1.9, 4], to: [1.9, 4] },
  { what: 'not out of a pool it fell into', from: [7, 4], to: [7, 4] },
  { what: 'back into the field', from: [0, 12], to: [0, 9.7] },
])('a walker is pushed $what', ({ from, to }) => {
  const p = { x: from[0], y: 0, z: from[1] };
  const moved = room().pushCircle(p, 0.3, 0.3);
  expect(p.x).toBeCloseTo(to[0], 5);
  expect(p.z).toBeCloseTo(to[1], 5);
  expect(moved).toBe(p.x !== from[0] || p.z !== from[1]);
});

test('loose objects, doors and cabins join in', () => {
  const W = room();
  const crate = new ContainerBody(W.movers, { kind: 'c20', x: 0, z: 0 }, 'c20', new BoxGeometry());
  const dyn: DynamicSet = {
    lastHit: crate,
    lastSph: crate,
    raycast(_x, _y, _z, _dx, _dy, _dz, maxT, outN) {
      // Keeps to the limit it is given, so a nearer floor hit makes it report nothing.
      if (maxT <= 1) return Number.POSITIVE_INFINITY;
      outN.set(0, 0, 1);
      return 1;
    },
    sphere: (_x, _y, _z, _r, outN) => {
      outN.set(0, 0, 1);
      return 0.2;
    },
    groundAt: (_x, _z, _y, g) => Math.max(g, 0.7),
    pushCircle: () => true,
    blocks: () => true,
  };
  W.dyn = dyn;
  expect(W.raycast(0, 1, 0, 0, 0, 1, 5, N)).toBe(1);
  expect(W.rayDyn).toBe(crate);
  expect(W.raycast(0, 0.5, 0, 0, -1, 0, 5, N)).toBe(0.5); // the floor is nearer
  // Has to be cleared by each ray, or the crate from the ray before would still be named.
  expect(W.rayDyn).toBeNull();
  expect(N.y).toBe(1);
  // Met after 1 m of a 4 m way, hence a share of 0.25.
  expect(W.segmentDyn(0, 1, 0, 0, 1, 4, N)).toBeCloseTo(0.25);
  expect(W.segDyn).toBe(crate);
  expect(W.sphereDyn(0, 1, 0, 0.1, N)).toBe(0.2);
  expect(W.groundAt(0, 0, 1)).toBe(0.7);
  expect(W.blocked(0, 0, 0.3)).toBe(true);
  expect(W.pushCircle({ x: 0, y: 0, z: 0 }, 0.3, 0.3)).toBe(true);

  const bus = { cabWet: true, aboard: [], cabinWaterY: () => -1, floorAt: () => 5 };
  W.cars = [bus];
  // The flooded cabin's level wins over the pool's -0.12 even with nobody aboard; only its floor
  // depends on passengers.
  expect(W.waterY(4, 0, 4)).toBe(-1);
  expect(W.groundAt(0, 0, 1)).toBe(0.7); // nobody aboard
});
