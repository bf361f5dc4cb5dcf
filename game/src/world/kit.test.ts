/*
 * Checks the shapes and colours that a `Kit` gathers, and those of `roundedBox`, by measuring
 * their vertices. Parts are chained onto a kit, which then gives either one geometry or a group
 * with a mesh for each cell. Several tests count on triangles without an index, where a plain box
 * takes 36 vertices: that number tells where one part ends and how many boxes a mesh holds.
 */
import { Box3, type BufferGeometry, Color, type Mesh, Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { Kit, roundedBox } from './kit';

const RED = 0xff0000;

/**
 * Rounds to four digits, because positions are stored as 32-bit floats and would hardly ever equal
 * the plain numbers in the tables. `computeBoundingBox` fills in the box, so the empty one is
 * there for the type, which allows null.
 */
function extent(g: BufferGeometry): { size: number[]; centre: number[] } {
  g.computeBoundingBox();
  const box = g.boundingBox ?? new Box3();
  const round = (v: Vector3) => v.toArray().map((n) => Number(n.toFixed(4)) + 0); // + 0 turns -0 into 0
  return { size: round(box.getSize(new Vector3())), centre: round(box.getCenter(new Vector3())) };
}

describe('placing', () => {
  // Every part is placed so that its middle comes to (1.5, 2, 3), and one check of the centre fits
  // all rows. Turned about X first and then about Z, the last box would measure 2 by 4 by 1
  // instead.
  test.each([
    { what: 'a bar along X', kit: new Kit().seg(1, 2, 3, 2, 2, 3, 0.1, RED), size: [1, 0.1, 0.1] },
    { what: 'a bar pointing back', kit: new Kit().seg(1.5, 2, 4, 1.5, 2, 2, 0.1, RED), size: [0.1, 0.1, 2] },
    {
      what: 'a prism',
      kit: new Kit().prism(
        [
          [-1, -1],
          [1, -1],
          [0, 1],
        ],
        0.5,
        RED,
        1.5,
        2,
        3,
      ),
      size: [2, 2, 0.5],
    },
    // A quarter turn about Z lays the long side along Y, then one about X lays it along Z.
    {
      what: 'a box turned twice',
      kit: new Kit().box(4, 1, 2, RED, 1.5, 2, 3, Math.PI / 2, 0, Math.PI / 2),
      size: [1, 2, 4],
    },
  ])('$what lies where it was put', ({ kit, size }) => {
    const { size: got, centre } = extent(kit.geometry());
    expect(got).toEqual(size);
    expect(centre).toEqual([1.5, 2, 3]);
  });

  test('a cone is wide at the bottom', () => {
    const p = new Kit().cone(0.15, 0.02, 1, RED).geometry().attributes.position;
    const reach = { low: 0, high: 0 };
    for (let i = 0; i < p.count; i++) {
      // The sign of y tells the ends apart, which needs a cone that stands half below y = 0 and
      // half above it. Taking the largest distance from the axis leaves out any vertex in the
      // middle of a cap.
      const end = p.getY(i) < 0 ? 'low' : 'high';
      reach[end] = Math.max(reach[end], Math.hypot(p.getX(i), p.getZ(i)));
    }
    expect(reach.low).toBeCloseTo(0.15);
    expect(reach.high).toBeCloseTo(0.02);
  });
});

test('colours: hex values become linear, triples are taken as they are, each part keeps its own', () => {
  const kit = new Kit().box(1, 1, 1, 0x808080).sphere(1, [0.1, 0.2, 0.3]);
  const g = kit.geometry();
  const at = (i: number) => new Color().fromBufferAttribute(g.attributes.color, i).toArray();
  // 0x80 is 128 / 255 = 0.502 in sRGB, and 0.2159 in linear light.
  expect(at(0)[0]).toBeCloseTo(0.2159, 3);
  expect(at(35)[0]).toBeCloseTo(0.2159, 3);
  // The box fills vertices 0 to 35, so 36 is the first of the sphere. A colour that ran over from
  // one part to the next would show at this border.
  for (const i of [36, g.attributes.color.count - 1]) {
    expect(at(i).map((n) => Number(n.toFixed(5)))).toEqual([0.1, 0.2, 0.3]);
  }
  expect(g.index).toBeNull();
  expect(g.attributes.normal.count).toBe(g.attributes.position.count);
});

test.each([
  { r: 0.02, bevel: 0.02 },
  { r: 0.2, bevel: 0.045 }, // a plate 0.1 m thick takes no more
  { r: 0, bevel: 0 },
])('a box rounded by $r keeps its size, has closed corners and smooth normals', ({ r, bevel }) => {
  const g = roundedBox(1, 0.1, 2, r);
  const { position, normal } = g.attributes;
  expect(extent(g).size).toEqual([1, 0.1, 2]);
  const topEnds: number[] = []; // x of the corners where the top is still flat
  const normals = new Map<string, Vector3>(); // by place
  for (let i = 0; i < position.count; i++) {
    const p = new Vector3().fromBufferAttribute(position, i);
    const n = new Vector3().fromBufferAttribute(normal, i);
    expect(n.length()).toBeCloseTo(1);
    // Only the flat top has normals that point straight up, so its furthest x tells where the
    // rounding begins: 0.5 - 0.02 = 0.48 for the first row.
    if (n.y > 0.999) topEnds.push(p.x);
    const place = p
      .toArray()
      .map((v) => Math.round(v * 1e5))
      .join();
    const neighbour = normals.get(place);
    // Triangles that meet at a place each bring their own vertex, and the surface looks smooth
    // only if their normals agree. Without a bevel the sides meet at sharp corners, where normals
    // must differ.
    if (bevel > 0 && neighbour) expect(n.distanceTo(neighbour)).toBeLessThan(1e-4);
    normals.set(place, n);
  }
  expect(Math.max(...topEnds)).toBeCloseTo(0.5 - bevel);
});

test('large scenery falls into one mesh for each cell, in the order the cells appear', () => {
  const kit = new Kit();
  // Cells are 24 m wide. The boxes at 23.9, 0.1 and 1 share one, although the first reaches to
  // 24.4: a box goes whole into one cell. Those at 24.1 and -0.1 get a mesh each.
  for (const x of [23.9, 24.1, 0.1, -0.1, 1]) kit.box(1, 1, 1, RED, x);
  const group = kit.meshChunks({ shadow: false });
  const meshes = group.children as Mesh[];
  expect(meshes.map((m) => m.geometry.attributes.position.count / 36)).toEqual([3, 1, 1]);
  expect(new Set(meshes.map((m) => m.material)).size).toBe(1);
  expect(meshes.every((m) => !m.castShadow && m.receiveShadow)).toBe(true);
  // With cells of 100 m only the border at 0 is left between the boxes, so -0.1 stands alone.
  expect(kit.meshChunks({ size: 100 }).children).toHaveLength(2);
});

test('a line as long as the street is cut at the cells, so that each can go out of view', () => {
  // The beam runs backwards in z, from 60 to -50. The box lies in the cell from 0 to 24 that the
  // beam crosses as well, so it adds neither a mesh nor any length to the sums below.
  const kit = new Kit().beam([0, 0.1], [0, 0.01], [60, -50], RED).box(1, 1, 1, RED, 1, 0, 1);
  const pieces = (kit.meshChunks().children as Mesh[]).map(({ geometry }) => extent(geometry));
  expect(pieces).toHaveLength(6); // up to -48, -24, 0, 24, 48 and 60
  expect(Math.max(...pieces.map(({ size }) => size[2]))).toBeCloseTo(24);
  // 2 + 4 * 24 + 12 = 110 m, the whole beam: the pieces leave no gap and don't overlap.
  expect(pieces.reduce((sum, { size }) => sum + size[2], 0)).toBeCloseTo(110);
});
