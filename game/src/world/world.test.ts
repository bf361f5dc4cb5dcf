import type { Color } from 'three';
import { expect, test } from 'vitest';
import { emptyCourse } from './course';
import { World } from './world';

function build(fill: (W: World) => void): World {
  return new World(null, null, {
    id: 'test',
    build(W) {
      W.half = 6;
      fill(W);
      return emptyCourse();
    },
  });
}

const white = 0xffffff;

test('boxes are baked ordinary, without shadow, hidden; records keep their places', () => {
  const W = build((w) => {
    w._box(0, 1, 0, 1, 1, 1, 1, { hidden: true, shadow: false });
    w._box(0, 1, 0, 1, 1, 1, 2, { shadow: false });
    w._box(0, 1, 0, 1, 1, 1, 3);
    w._box(0, 1, 0, 1, 1, 1, 4, { hidden: true });
    w._box(0, 1, 0, 1, 1, 1, 5);
  });
  const names = (list: { color: Color }[]) => list.map((box) => box.color.getHex());
  expect(names(W._boxList)).toEqual([3, 5, 2, 1, 4]);
  expect(Array.from(W._boxV0)).toEqual([96, 132, 168, -1, -1]); // behind the floor's 4 x 4 quads

  // The shadow pass draws what casts one, out of the same mesh
  const { mesh } = W;
  const { drawRange } = mesh.geometry;
  Reflect.apply(mesh.onBeforeShadow, mesh, []);
  expect(drawRange).toEqual({ start: 96, count: 72 });
  Reflect.apply(mesh.onAfterShadow, mesh, []);
  expect(drawRange).toEqual({ start: 0, count: Number.POSITIVE_INFINITY });
});

test('each drawn quad lies on its face, at most 3 m long, seen from outside, with metres as texture', () => {
  const W = build((w) => {
    w._box(1, 2, 0.5, 4, 2, 7, white);
    w._box(-4, 0.5, 0, 1, 1, 1, white);
  });
  const at = (name: string, v: number) => {
    const attribute = W.mesh.geometry.getAttribute(name);
    return Array.from({ length: attribute.itemSize }, (_, k) => attribute.getComponent(v, k));
  };
  const area = new Map<number, number>();
  W.quadFace.forEach((face, q) => {
    const side = (face - 1) % 6;
    const axis = face === 0 ? 1 : [1, 2, 0][side >> 1];
    const sign = face === 0 || side % 2 === 0 ? 1 : -1;
    const box = face === 0 ? -1 : Math.floor((face - 1) / 6);
    const plane = face === 0 ? 0 : W.boxes[box * 6 + axis + (sign > 0 ? 3 : 0)];
    for (const first of [q * 6, q * 6 + 3]) {
      const [a, b, c] = [0, 1, 2].map((k) => at('position', first + k));
      expect([a[axis], b[axis], c[axis]]).toEqual([plane, plane, plane]);
      const [u, v] = [(axis + 1) % 3, (axis + 2) % 3];
      const cross = (b[u] - a[u]) * (c[v] - a[v]) - (b[v] - a[v]) * (c[u] - a[u]);
      expect(cross * sign).toBeGreaterThan(0);
      area.set(face, (area.get(face) ?? 0) + Math.abs(cross) / 2);
      expect(Math.max(Math.abs(b[u] - a[u]), Math.abs(c[v] - b[v]))).toBeLessThanOrEqual(3);
      expect(at('uv', first)).toEqual(
        [
          [a[2], a[1]],
          [a[0], a[2]],
          [a[0], a[1]],
        ][axis],
      );
    }
  });
  const areas = [144, 28, 28, 8, 8, 14, 14, 1, 1, 1, 1, 1, 1];
  areas.forEach((m2, face) => {
    expect(area.get(face)).toBeCloseTo(m2, 4);
  });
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
  expect(position.getY(W._boxV0[1])).toBe(-60);
  expect(position.getY(W._boxV0[0])).toBeGreaterThanOrEqual(0);
  expect('updateRanges' in position && position.updateRanges).toEqual([
    { start: W._boxV0[1] * 3, count: 36 * 3 },
  ]);
  expect(W.hideBox(2)).toBe(true); // never drawn: nothing to send
  expect('updateRanges' in position && position.updateRanges).toHaveLength(1);
});
