/*
 * Builds small worlds without a renderer and checks what baking leaves behind: the order of the
 * boxes, the vertex ranges, the quads and the collision data. Each test adds its boxes inside the
 * build callback, since the World constructor bakes right after it, and then reads the arrays that
 * tie a box's index to its vertices.
 */
import { Box3, type Color, Triangle, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { type BoxSpec, emptyCourse } from './course';
import { World } from './world';

function build(fill: (W: World) => void): World {
  return new World(null, null, {
    id: 'test',
    build(W) {
      // A field 12 m wide: its floor measures 144 m2 and is cut into 4 x 4 quads of 3 m.
      W.half = 6;
      fill(W);
      return emptyCourse();
    },
  });
}

const white = 0xffffff;

test('boxes are baked ordinary, without shadow, hidden; records keep their places', () => {
  let first: BoxSpec | undefined;
  const W = build((w) => {
    first = w._box(0, 1, 0, 1, 1, 1, 1, { hidden: true, shadow: false });
    w._box(0, 1, 0, 1, 1, 1, 2, { shadow: false });
    w._box(0, 1, 0, 1, 1, 1, 3);
    w._box(0, 1, 0, 1, 1, 1, 4, { hidden: true });
    w._box(0, 1, 0, 1, 1, 1, 5);
  });
  // The colours 1 to 5 serve as names, in the order the boxes were added.
  const names = (list: { color: Color }[]) => list.map((box) => box.color.getHex());
  // Within a group the order of adding stays. Box 1 is both hidden and without shadow, and counts
  // as hidden.
  expect(names(W._boxList)).toEqual([3, 5, 2, 1, 4]);
  expect(first?.index).toBe(3);
  // The floor takes 16 quads x 6 vertices = 96, each 1 m box 6 x 6 = 36; hidden boxes have no
  // vertices, hence -1.
  expect(Array.from(W._boxV0)).toEqual([96, 132, 168, -1, -1]); // behind the floor's 4 x 4 quads

  // The shadow pass draws what casts one, out of the same mesh
  const { mesh } = W;
  const { drawRange } = mesh.geometry;
  Reflect.apply(mesh.onBeforeShadow, mesh, []);
  // The two ordinary boxes, 2 x 36 vertices. The floor before them and the box without shadow
  // behind them are left out, which works only because baking sorts the boxes into groups.
  expect(drawRange).toEqual({ start: 96, count: 72 });
  Reflect.apply(mesh.onAfterShadow, mesh, []);
  expect(drawRange).toEqual({ start: 0, count: Number.POSITIVE_INFINITY });
});

/** Where a drawn face lies and looks: face 0 is the floor, then come the sides of each box. */
function placeOf(W: World, face: number): { axis: number; sign: number; plane: number } {
  if (face === 0) return { axis: 1, sign: 1, plane: 0 };
  const box = Math.floor((face - 1) / 6);
  const side = (face - 1) % 6; // +y -y +z -z +x -x
  const axis = [1, 2, 0][side >> 1];
  const sign = side % 2 === 0 ? 1 : -1;
  // Face 9, for example, is box 1, side 2: axis z, sign +1, so its plane is boxes[6 + 2 + 3], the
  // box's max z.
  return { axis, sign, plane: W.boxes[box * 6 + axis + (sign > 0 ? 3 : 0)] };
}

test('each drawn quad lies on its face, at most 3 m long, seen from outside, with metres as texture', () => {
  const W = build((w) => {
    w._box(1, 2, 0.5, 4, 2, 7, white);
    w._box(-4, 0.5, 0, 1, 1, 1, white);
  });
  const { position, uv } = W.mesh.geometry.attributes;
  const corner = (v: number) => new Vector3().fromBufferAttribute(position, v);
  const areas: number[] = [];
  W.quadFace.forEach((face, quad) => {
    const { axis, sign, plane } = placeOf(W, face);
    // Quads share no vertices: each is two triangles of three in a row.
    for (const first of [quad * 6, quad * 6 + 3]) {
      const triangle = new Triangle(corner(first), corner(first + 1), corner(first + 2));
      const { a, b, c } = triangle;
      for (const p of [a, b, c]) expect(p.getComponent(axis)).toBe(plane);
      // The normal follows from the order of the corners, so a face wound the wrong way round
      // fails here.
      expect(triangle.getNormal(new Vector3()).getComponent(axis)).toBeCloseTo(sign);
      const size = new Box3().setFromPoints([a, b, c]).getSize(new Vector3());
      expect(Math.max(...size)).toBeLessThanOrEqual(3);
      const metres = [
        [a.z, a.y],
        [a.x, a.z],
        [a.x, a.y],
      ];
      expect([uv.getX(first), uv.getY(first)]).toEqual(metres[axis]);
      areas[face] = (areas[face] ?? 0) + triangle.getArea();
    }
  });
  // The floor, then 4 x 7, 4 x 2 and 2 x 7 m in pairs for the first box, then the unit cube. Sums
  // that match show that no quad is missing or doubled.
  const expected = [144, 28, 28, 8, 8, 14, 14, 1, 1, 1, 1, 1, 1]; // m2
  expect(areas).toHaveLength(expected.length);
  for (const [face, m2] of expected.entries()) expect(areas[face]).toBeCloseTo(m2, 4);
});

test('a removed box is gone for good, and only its own vertices go to the screen again', () => {
  const W = build((w) => {
    w._box(0, 1, 0, 1, 2, 1, white);
    w._box(3, 1, 0, 1, 2, 1, white);
    w._box(-3, 1, 0, 1, 2, 1, white, { hidden: true });
  });
  const position = W.mesh.geometry.getAttribute('position');
  expect(W.hideBox(1)).toBe(true);
  expect(W.hideBox(1)).toBe(false);
  expect(W.blocked(3, 0, 0.3)).toBe(false);
  expect(W.blocked(0, 0, 0.3)).toBe(true);
  // The vertices stay in the buffer, sunk far below the floor, so those of other boxes keep their
  // places.
  expect(position.getY(W._boxV0[1])).toBe(-60);
  expect(position.getY(W._boxV0[0])).toBeGreaterThanOrEqual(0);
  // Counted in numbers, not vertices: box 1 starts at vertex 132, so 108 numbers from 396 on.
  expect('updateRanges' in position && position.updateRanges).toEqual([
    { start: W._boxV0[1] * 3, count: 36 * 3 },
  ]);
  expect(W.hideBox(2)).toBe(true); // never drawn: nothing to send
  expect('updateRanges' in position && position.updateRanges).toHaveLength(1);
});
