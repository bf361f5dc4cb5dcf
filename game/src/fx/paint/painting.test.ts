/*
 * Checks how marks and mop strokes become brushes in atlas tiles, on a small fixed world and on
 * moving bodies. The surface gets no renderer, so nothing is drawn: the tests read how many tiles
 * the main and the coarse atlas hold, and what is queued in the passes. Painting takes tiles at
 * once, while a tile given up still counts until a flush, so the order of paint, wipe and flush
 * matters.
 */
import { BoxGeometry, Group, Mesh, MeshStandardMaterial, Vector3 } from 'three';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { trialWorld } from '../../body/ragdoll/trial';
import { PAD, PPM } from './atlas';
import { BloodSurface } from './blood-surface';
import type { BloodBody } from './bodies';
import { BR } from './brushes';
import { passesOf } from './passes';

let surf: BloodSurface;

beforeEach(() => {
  surf = new BloodSurface(null, trialWorld([[4, 0.5, 0, 1, 1, 1]]));
});

const paint = (type: number, x: number, z: number, size = 0.01, amount = 1, y = 0, wide = size) =>
  surf.paint(x, y, z, 0, 1, 0, type, size, wide, 1, 0, 0, amount, 0.5);
const tiles = () => [surf.used, surf.usedC];

// A tile is 0.5 m wide. The large scorch reaches 1.3 * 0.8 = 1.04 m from the middle of its tile,
// so its square covers 5 by 5 tiles, but the corner ones begin 1.06 m away and drop out: 25 - 4 =
// 21.
test.each([
  { what: 'a drop in the middle of a tile', type: BR.DROP, x: 0.25, z: 0.25, tiles: [1, 0] },
  { what: 'a drop across an edge', type: BR.DROP, x: 0.49, z: 0.25, tiles: [2, 0] },
  { what: 'a drop on a corner', type: BR.DROP, x: 0.49, z: 0.49, tiles: [4, 0] },
  {
    what: 'a large scorch, without the corners of its square',
    type: BR.SOOT,
    x: 0.25,
    z: 0.25,
    size: 0.8,
    tiles: [0, 21],
  },
  { what: 'a small scorch', type: BR.SOOT, x: 0.25, z: 0.25, size: 0.1, tiles: [1, 0] },
  { what: 'faint mist', type: BR.MIST, x: 0.25, z: 0.25, amount: 0.4, tiles: [0, 1] },
  { what: "a fragment's pit", type: BR.HOLE, x: 0.25, z: 0.25, amount: 0.8, tiles: [0, 1] },
  { what: "a knife's scratch", type: BR.HOLE, x: 0.25, z: 0.25, amount: 0.35, wide: 0.0015, tiles: [1, 0] },
  { what: 'a drop on the edge of a crate', type: BR.DROP, x: 3.51, z: 0.25, y: 1, tiles: [1, 0] },
])('$what: tiles $tiles', ({ type, x, z, size, amount, y, wide, tiles: taken }) => {
  expect(paint(type, x, z, size, amount, y, wide)).toBe(true);
  expect(tiles()).toEqual(taken);
});

test('a fine mark on a coarse tile brings it into the main atlas, a faint one stays where the tile is', () => {
  paint(BR.MIST, 0.25, 0.25, 0.01, 0.4);
  paint(BR.DROP, 0.25, 0.25);
  surf.flush(0.1);
  // Faintness picks the atlas only for a tile without a slot, so this mist follows the tile to
  // where the drop took it.
  paint(BR.MIST, 0.25, 0.25, 0.01, 0.4);
  expect(tiles()).toEqual([1, 0]);
});

test('more marks than one draw takes are drawn in between, and the mark goes on', () => {
  const flush = vi.spyOn(surf, 'flush');
  for (let n = 0; n < 5999; n++) paint(BR.DROP, 0.25, 0.25);
  expect(flush).not.toHaveBeenCalled();
  // On a corner this drop needs four brushes: the first fills the draw at 6000, the second forces
  // the flush, and it stays queued with the last two.
  paint(BR.DROP, 0.49, 0.49);
  expect(flush).toHaveBeenCalledTimes(1);
  expect(passesOf(surf).passAdd.n).toBe(3);
});

test('the mop gives a tile up once hardly anything is left, never opens one, and a new drop begins anew', () => {
  const wipe = (k: number) => surf.wipe(0.25, 0, 0.25, 0, 1, 0, 1, k, 1, 0, 0, 0.5);
  expect(wipe(1)).toBe(false);
  expect(tiles()).toEqual([0, 0]);
  paint(BR.DROP, 0.25, 0.25);
  // A stroke leaves exp(-0.6 * k) of a tile's paint, here 0.015, and the limit for giving it up is
  // 0.01. The next drop sets this back to 1; otherwise the second stroke would end near 0.0002.
  expect(wipe(7)).toBe(true);
  paint(BR.DROP, 0.25, 0.25);
  wipe(7);
  surf.flush(0.1);
  expect(tiles()).toEqual([1, 0]);
  // 0.015 * exp(-0.42) is 0.0099, just under the limit.
  wipe(0.7);
  expect(tiles()).toEqual([1, 0]); // until it is drawn
  surf.flush(0.1);
  expect(tiles()).toEqual([0, 0]);
});

describe('moving bodies', () => {
  const crateOf = (side: number) => new Mesh(new BoxGeometry(side, side, side), new MeshStandardMaterial());
  /** A drop at a point of its top, in its own coordinates. */
  const drop = (on: BloodBody, x = 0, z = 0) => {
    const top = surf.bodyFace(on, 0.6, 0.6, 0);
    return surf.paint(x, 0.5, z, 0, 1, 0, BR.DROP, 0.01, 0.01, 1, 0, 0, 1, 0.5, 0, 0, 0, 0, top);
  };

  test('a stain lies where the body was hit, however it stands in the world', () => {
    const crate = crateOf(1);
    const arm = new Group().add(crate);
    const body = surf.addBody(crate)!;
    arm.position.set(3, 2, 1);
    arm.rotation.set(0.4, 1, 0);
    surf.syncBodies();
    const hit = crate.localToWorld(new Vector3(0.1, 0.5, 0.2)).applyMatrix4(body.inv);
    drop(body, hit.x, hit.z);
    // A brush's values begin with its slot's rectangle, then its centre in texels, counted from
    // the atlas's corner.
    const [left, top, , , x, y] = passesOf(surf).passAdd.data;
    // Its faces begin 2 cm further out, and this is the second tile each way
    expect([x - left, y - top].map((px) => (px - PAD) / PPM)).toEqual([
      expect.closeTo(0.12),
      expect.closeTo(0.22),
    ]);
  });

  test('a piece shows the paint of the whole, and cleaning one cleans both', () => {
    const body = surf.addBody(crateOf(1))!;
    const piece = surf.shareBody(body, crateOf(1));
    drop(body);
    drop(piece);
    expect(tiles()).toEqual([1, 0]);
    surf.clearBody(piece);
    surf.flush(0.1);
    expect(tiles()).toEqual([0, 0]);
    surf.dropBody(piece);
    // Dropping a piece twice must not take the whole off the list.
    surf.dropBody(piece);
    expect(surf.bodies).toEqual([body]);
  });

  test('what finds no room any more takes no paint, and the others keep theirs', () => {
    const told = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const count = surf.faces.length;
    expect(surf.addBody(crateOf(200))).toBeNull();
    expect(told).toHaveBeenCalledTimes(1);
    expect(surf.faces).toHaveLength(count);
    told.mockRestore();
  });

  test('bodies share a program only when they do nothing different of their own', () => {
    const keys = ['', '', 'tyre', 'charred'].map((own) => {
      const crate = crateOf(1);
      // Set before the body is added, as the key read afterwards must still tell these apart:
      // three.js shares compiled programs by it.
      if (own) crate.material.onBeforeCompile = () => {};
      if (own) crate.material.customProgramCacheKey = () => own;
      surf.addBody(crate);
      return crate.material.customProgramCacheKey();
    });
    expect(new Set(keys).size).toBe(3);
  });
});
