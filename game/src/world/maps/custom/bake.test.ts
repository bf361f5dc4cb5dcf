/*
 * Builds small three.js shapes, turns them into bare triangles and bakes those into boxes. Shapes
 * with one obvious answer are compared corner by corner. Ramps, grounds and walls are probed
 * instead, by asking whether a point is solid or how high the boxes reach above a spot. The last
 * test bakes nothing and looks only at the frame of a turned object.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  ExtrudeGeometry,
  Matrix4,
  Mesh,
  PlaneGeometry,
  Shape,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { describe, expect, test } from 'vitest';
import { type Box, bakeTriangles } from './bake';
import { frameBox, triangles } from './triangles';

const mesh = (shape: BufferGeometry): Mesh => new Mesh(shape);
const bake = (...shapes: BufferGeometry[]) => bakeTriangles(triangles(shapes.map(mesh)));
/**
 * One mesh out of several shapes. The index goes first, because mergeGeometries refuses a mix of
 * indexed and non-indexed ones.
 */
const joined = (...shapes: BufferGeometry[]) => mergeGeometries(shapes.map((shape) => shape.toNonIndexed()));
const cuboid = ([x0, y0, z0, x1, y1, z1]: Box) =>
  new BoxGeometry(x1 - x0, y1 - y0, z1 - z0).translate((x0 + x1) / 2, (y0 + y1) / 2, (z0 + z1) / 2);
/**
 * PlaneGeometry stands upright and faces +z; the quarter turn lays it down facing up, with `d`
 * along z.
 */
const lying = (w: number, d: number) => new PlaneGeometry(w, d).rotateX(-Math.PI / 2);

const isSolid = (boxes: readonly Box[], x: number, y: number, z: number): boolean =>
  boxes.some((b) => x >= b[0] && x <= b[3] && y >= b[1] && y <= b[4] && z >= b[2] && z <= b[5]);

/**
 * -Infinity where no box covers the spot, so a hole fails the comparison instead of passing for
 * ground.
 */
const topAt = (boxes: readonly Box[], x: number, z: number): number =>
  Math.max(...boxes.filter((b) => x >= b[0] && x <= b[3] && z >= b[2] && z <= b[5]).map((b) => b[4]));

function expectBoxes(boxes: readonly Box[], wanted: readonly Box[]): void {
  // Tenths of a millimetre swallow the error of 32-bit floats. Adding 0 turns -0 into 0, which
  // toEqual tells apart.
  const rounded = (box: Box) => box.map((v) => Math.round(v * 1e4) / 1e4 + 0);
  expect(boxes.map(rounded)).toEqual(wanted.map(rounded));
}

// A lone cuboid or sheet is recognised whole and skips the columns. Two solids in one mesh have
// corners inside their common bounds, such as y = 0.5 between 0 and 2.5, and so must pass through
// them.
test.each<{ what: string; shape: BufferGeometry; wanted: Box[] }>([
  {
    what: 'a cuboid keeps its very corners',
    shape: cuboid([0.013, 0.021, 1, 2.017, 0.333, 1.4]),
    wanted: [[0.013, 0.021, 1, 2.017, 0.333, 1.4]],
  },
  {
    what: 'a lying sheet gets a thickness downwards',
    shape: lying(2, 2).translate(0, 1, 0),
    wanted: [[-1, 0.8, -1, 1, 1, 1]],
  },
  {
    what: 'an upright sheet gets one to both sides',
    shape: new PlaneGeometry(2, 2).translate(0, 1, 5),
    wanted: [[-1, 0, 4.95, 1, 2, 5.05]],
  },
  {
    what: 'whatever its triangles',
    shape: new PlaneGeometry(2, 2, 3, 3).translate(0, 1, 5),
    wanted: [[-1, 0, 4.95, 1, 2, 5.05]],
  },
  {
    what: 'two solids over each other stay apart',
    shape: joined(cuboid([0, 0, 0, 1, 0.5, 1]), cuboid([0, 2, 0, 1, 2.5, 1])),
    wanted: [
      [0, 0, 0, 1, 0.5, 1],
      [0, 2, 0, 1, 2.5, 1],
    ],
  },
  {
    what: 'what is thinner than a step of the heights is one step thick',
    shape: joined(cuboid([0, 0.01, 0, 1, 0.02, 1]), cuboid([0, 2, 0, 1, 2.5, 1])),
    wanted: [
      [0, -0.05, 0, 1, 0, 1],
      [0, 2, 0, 1, 2.5, 1],
    ],
  },
])('$what', ({ shape, wanted }) => expectBoxes(bake(shape), wanted));

test('a ramp becomes steps of 5 cm, and the same when its faces look inwards', () => {
  const side = new Shape().moveTo(0, 0).lineTo(6, 0).lineTo(6, 1.5);
  const wedge = new ExtrudeGeometry(side, { depth: 2, bevelEnabled: false });
  const boxes = bake(wedge);
  // The ramp rises 1.5 m over 6 m, hence x / 4. The tolerance holds half a height step, 0.025,
  // plus the 0.0125 it climbs over half a cell of 0.1 m.
  for (let x = 0.1; x < 6; x += 0.07) expect(Math.abs(topAt(boxes, x, 1) - x / 4)).toBeLessThan(0.04);
  const inwards = triangles([mesh(wedge)]);
  for (let o = 0; o < inwards.length; o += 9) {
    // Swapping the second and third corner flips the normal. It takes a copy by slice, since a
    // subarray would be overwritten by copyWithin before it is put back.
    const second = inwards.slice(o + 3, o + 6);
    inwards.copyWithin(o + 3, o + 6, o + 9).set(second, o + 6);
  }
  expect(bakeTriangles(inwards)).toEqual(boxes);
});

test.each([
  { what: 'a slope', height: (x: number, _: number) => 0.3 * x },
  { what: 'a valley with high rims', height: (x: number, z: number) => (x * x + z * z) / 12 },
])('ground without an underside is solid down to its lowest point: $what', ({ height }) => {
  const ground = new PlaneGeometry(8, 8, 16, 16).rotateX(-Math.PI / 2);
  const { position } = ground.attributes;
  // Only after the rotation is y the height and are x and z the place in plan.
  for (let i = 0; i < position.count; i++) position.setY(i, height(position.getX(i), position.getZ(i)));
  const boxes = bake(ground);
  const lowest = Math.min(height(-4, 0), height(0, 0));
  for (let x = -3.9; x < 4; x += 0.3) {
    expect(Math.abs(topAt(boxes, x, 1) - height(x, 1))).toBeLessThan(0.07);
    // A mere crust of 0.2 m under the surface would be hollow here wherever the ground is high.
    expect(isSolid(boxes, x, lowest + 0.01, 1)).toBe(true);
  }
  // At the lowest point only the least thickness of 0.2 m is left, and rounding to steps may take
  // 0.05 of it.
  expect(Math.min(...boxes.map((box) => box[4] - box[1]))).toBeGreaterThan(0.14);
});

describe('no wall is lost', () => {
  // 20.4 m square is 416 m2, just over the 400 from which cells are 0.25 m.
  const ground = cuboid([-10.2, -0.2, -10.2, 10.2, 0, 10.2]); // large: its cells are wider than the walls
  // From 0 to 0.25 m, a whole cell, so that the wall meets the grid at each centimetre of offset.
  const centimetres = Array.from({ length: 26 }, (_, i) => i / 100);

  test.each([0.15, 0.1, 0.04, 0])('%s m thick, in whatever place', (thick) => {
    for (const at of centimetres) {
      const wall = thick
        ? cuboid([at, 0, at - 5, at + thick, 2, at + 5])
        : new PlaneGeometry(10, 2, 7, 3).rotateY(Math.PI / 2).translate(at, 1, at);
      const boxes = bake(joined(ground, wall));
      // The ground ends at height 0, so whatever reaches 1.9 m and crosses z = 0 belongs to the
      // wall.
      const hit = boxes.filter((box) => box[4] > 1.9 && box[2] < 0 && box[5] > 0);
      const [from, to] = [Math.min(...hit.map((box) => box[0])), Math.max(...hit.map((box) => box[3]))];
      expect(hit.length, `at ${at}`).toBeGreaterThan(0);
      expect(Math.abs((from + to) / 2 - at - thick / 2), `at ${at}`).toBeLessThan(0.1);
      expect(to - from, `at ${at}`).toBeLessThan(thick + 0.2);
      // Half a metre beside the wall the ground must stay bare: a thin wall may not spread.
      expect(topAt(boxes, at + 0.5, 0)).toBe(0);
      const end = Math.max(...hit.map((box) => box[5]));
      expect(Math.abs(end - at - 5), `its end, at ${at}`).toBeLessThan(thick < 0.1 ? 0.09 : 0.055);
    }
  });

  test('askew, on its whole length', () => {
    const turn = new Matrix4().makeRotationY(0.3);
    for (const thick of [0.15, 0.03]) {
      const boxes = bake(joined(ground, cuboid([-5, 0, 0, 5, 2, thick]).applyMatrix4(turn)));
      for (let s = -4.9; s < 4.9; s += 0.05) {
        // Thirty points, 2 cm apart, on a line through the wall from 0.3 m before its middle to
        // 0.28 m behind it. One solid point is enough to stop somebody there.
        const across = Array.from({ length: 30 }, (_, i) => (i - 15) / 50 + thick / 2);
        const stops = across.some((d) =>
          isSolid(boxes, s * Math.cos(0.3) + d * Math.sin(0.3), 1, -s * Math.sin(0.3) + d * Math.cos(0.3)),
        );
        expect(stops, `${thick} m thick, at ${s}`).toBe(true);
      }
    }
  });
});

test.each([4, 22, 25])('a box without a lid, %s m wide, is a basin or a fence: somebody fits in', (side) => {
  const corners = triangles([mesh(cuboid([0, 0, 0, side, 2, side]))]);
  // Three corners at 2 m add up to 6, while a triangle of a side has at most two up there and
  // reaches 4.
  const isLid = (o: number) => corners[o + 1] + corners[o + 4] + corners[o + 7] > 5.9;
  const boxes = bakeTriangles(corners.filter((_, i) => !isLid(i - (i % 9))));
  const edge = side - 0.02;
  expect(isSolid(boxes, 2, 1, 2)).toBe(false);
  for (const [x, z] of [
    [0.02, 2],
    [edge, 2],
    [2, 0.02],
    [2, edge],
  ])
    expect(isSolid(boxes, x, 1, z)).toBe(true);
  // The floor looks down and has nothing above it, so it becomes a slab 0.1 m thick from height 0.
  expect(isSolid(boxes, 2, 0, 2)).toBe(true);
});

test.each([3, 4, 5])('a corner that is nowhere costs one triangle and no more', (at) => {
  const corners = triangles([mesh(joined(cuboid([0, 0, 0, 1, 1, 1]), cuboid([3, 0, 0, 4, 1.5, 1])))]);
  // Indices 3 to 5 are x, y and z of the first triangle's second corner. Left in, the NaN would
  // spread into the bounds of everything.
  corners[at] = Number.NaN;
  const boxes = bakeTriangles(corners);
  expect(topAt(boxes, 3.5, 0.5)).toBeCloseTo(1.5);
  expect(topAt(boxes, 0.5, 0.5)).toBeCloseTo(1);
});

test('a wide object gets coarser cells, never more than there may be', () => {
  const wide = new PlaneGeometry(300, 300, 10, 10).rotateX(-Math.PI / 2);
  // Vertex 60 of 11 by 11 is the middle one. Raised, it makes the faces around it askew; a flat
  // sheet would come back as a single box.
  wide.attributes.position.setY(60, 3);
  const widths = new Set(
    bakeTriangles(triangles([mesh(wide)]), { maxCells: 10_000 }).map((b) => b[3] - b[0]),
  );
  // 10,000 cells are at most 100 by 100 here, so none is narrower than 3 m.
  expect(Math.min(...widths)).toBeGreaterThan(300 / Math.sqrt(10_000) - 0.01);
  const reached = bakeTriangles(triangles([mesh(wide)]), { reach: 10 });
  // Without this the loop below would pass on an empty list.
  expect(reached.length).toBeGreaterThan(0);
  for (const [x0, , z0, x1, , z1] of reached) expect(Math.max(-x0, -z0, x1, z1)).toBeLessThanOrEqual(10);
});

test("an object's box lies in its own turned frame and has its scale", () => {
  const crate = mesh(new BoxGeometry(1, 1, 1));
  crate.position.set(3, 1, 2);
  crate.rotation.y = 0.7;
  crate.scale.setScalar(2);
  // Position, rotation and scale enter matrixWorld only on an update, which no renderer does here.
  crate.updateMatrixWorld();
  const { size, c, ax } = frameBox(crate, [crate]);
  expect(size.toArray().map((v) => +v.toFixed(5))).toEqual([2, 2, 2]);
  expect(c.distanceTo(crate.position)).toBeLessThan(1e-6);
  // The crate's own x axis after a turn of 0.7 about y: cos 0.7 and -sin 0.7, of length 1 despite
  // the scale of 2.
  expect([ax.x, ax.z].map((v) => +v.toFixed(5))).toEqual([0.76484, -0.64422]);
});
