import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import type { DoorPiece } from './records';
import { doorHub, LEAF } from './trial';

const AHEAD = new Vector3(0, 0, -1);
const eye = (x: number, y: number, z = 1) => new Vector3(x, y, z);

/** Takes the cells within r m of a point out of a sheet, as blows do. */
function hole({ sheet }: DoorPiece, u: number, v: number, r: number): void {
  const mid = new Vector3();
  for (let c = 0; c < sheet.alive.length; c++) {
    if (sheet.center(c, mid).distanceTo(new Vector3(u, v, 0)) < r) sheet.hurt(c, 1e9);
  }
}

test('a ray meets the leaf, passes through its holes, and meets their rims', () => {
  const { doors, leaf } = doorHub([{ kind: 'wood', ...LEAF }]);
  const hit = doors.raycast(eye(0.5, 1.2), AHEAD, 3);
  expect(hit?.door).toBe(leaf);
  expect([hit?.mat, hit?.t, hit?.t1]).toEqual([0, expect.closeTo(0.979, 3), expect.closeTo(1.021, 3)]);
  expect(hit?.lp.toArray()).toEqual([0.5, 1.2, 0.021].map((v) => expect.closeTo(v, 5)));
  expect(hit?.wn.toArray()).toEqual([0, 0, 1].map((v) => expect.closeTo(v, 5)));
  expect(doors.raycast(eye(0.5, 1.2), AHEAD, 0.9)).toBeNull();

  hole(leaf, 0.5, 1.2, 0.15);
  expect(doors.raycast(eye(0.5, 1.2), AHEAD, 3)).toBeNull();
  expect(doors.raycast(eye(0.5, 1.2), AHEAD, 3, null, true)?.door).toBe(leaf); // for the axe
  // Nearly along the leaf: in through the hole, and into its wall
  const askew = new Vector3(0.99, 0, -0.1).normalize();
  const from = new Vector3(0.5, 1.2, 0.021).addScaledVector(askew, -0.5);
  const rim = doors.raycast(from, askew, 3);
  expect(rim?.t).toBeGreaterThan(0.52);
  expect(rim?.wn.z).toBeCloseTo(1);
});

test('looks pass through glass, not through frames; windows are hit before the box that stands behind them', () => {
  const window = { cx: 0.45, cy: 1, cz: -3, sx: 2, sy: 2, sz: 0.04 };
  const behind = { kind: 'wood', ...LEAF, z: -6 } as const;
  const { doors } = doorHub([{ kind: 'glass', ...LEAF }, behind], [], [window]);
  expect(doors.occludes(eye(0.45, 1), AHEAD, 6)).toBe(false);
  expect(doors.occludes(eye(0.45, 1), AHEAD, 9)).toBe(true);
  expect(doors.occludes(eye(0.03, 1), AHEAD, 6)).toBe(true);
  const hit = doors.raycast(eye(0.45, 1, -2), AHEAD, 9);
  expect([hit?.door.kind, hit?.cell, hit?.mat]).toEqual(['window', -1, doors.GLASS_MAT]);
  expect(hit?.t).toBeCloseTo(1 - 0.022, 5);
});

test('a swinging leaf is met where it is, and every point of it has its own speed', () => {
  const { doors, leaf } = doorHub([{ kind: 'wood', ...LEAF }]);
  Object.assign(leaf, { latched: false, th: Math.PI / 2, om: 2 });
  doors._pose(leaf);
  expect(doors.raycast(eye(0.5, 1), AHEAD, 3)).toBeNull();
  const side = doors.raycast(eye(1, 1, -0.5), new Vector3(-1, 0, 0), 3);
  expect(side?.t).toBeCloseTo(0.979, 3);
  const out = new Vector3();
  expect(doors.pointVel(leaf, new Vector3(0, 1, -0.9), out).toArray()).toEqual(
    [-1.8, 0, 0].map((v) => expect.closeTo(v, 5)),
  );
});
