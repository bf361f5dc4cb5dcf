/*
 * Builds guns out of unit cubes and compares their places, boxes and vertex colours with numbers
 * worked out by hand. The cubes stand along +X, so their spread alone fixes the scale, and a cube
 * at x ends up at z = -x times that scale. Names, lengths and colours are looked up in the real
 * GLB_GUNS, so a change to the ak or ar there can change what is expected here.
 */
import { BoxGeometry, Color, Group, Mesh, Object3D, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { buildGlbGun } from './build-gun';
import type { GunModel } from './model-data';
import { tintParts } from './tint';

/** Blocks of 1 x 1 x 1, each at its place along the barrel, as a file brings them: +X to the muzzle. */
function file(parts: Record<string, number>, marks: Record<string, Vector3> = {}): Group {
  const scene = new Group();
  for (const [name, x] of Object.entries(parts)) {
    const part = new Mesh(new BoxGeometry(1, 1, 1));
    part.name = name;
    part.position.x = x;
    scene.add(part);
  }
  for (const [name, at] of Object.entries(marks)) {
    const mark = new Object3D();
    mark.name = name;
    mark.position.copy(at);
    scene.add(mark);
  }
  scene.position.set(3, 2, 1); // wherever the file's scene stands
  return scene;
}

/**
 * Reads the first vertex of the part's range and lets it speak for the whole part; null if the gun
 * has no such part. getHexString turns the linear colour back into sRGB, so it compares directly
 * with the table's hex.
 */
function lookOf({ userData }: GunModel, part: string): { color: string; wood: number } | null {
  const range = userData.ranges?.[part];
  if (!range) return null;
  const { mesh, start } = range;
  const color = new Color().fromBufferAttribute(mesh.geometry.getAttribute('color'), start);
  return { color: color.getHexString(), wood: mesh.geometry.getAttribute('aWood').getX(start) };
}

test('a gun is scaled to its true length and turned; blocks move about their middle', () => {
  const gun = buildGlbGun('ak', file({ stock: 0, receiver: 4, magazine: 5, barrel: 7, 'rear-sight': 5 }));
  const unit = 0.88 / 8; // m in one unit of the file: from -0.5 to 7.5
  const { muzzle, sightRear, sightFront, mag, boxes } = gun.userData;
  expect(muzzle.toArray()).toEqual([0, 0, expect.closeTo(-7.5 * unit)]);
  expect(sightRear?.toArray()).toEqual([0, expect.closeTo(unit / 2), expect.closeTo(-5 * unit)]);
  // The file has no front-sight, so the point is put 0.3 m ahead of the rear one: -0.55 - 0.3 =
  // -0.85.
  expect(sightFront?.z).toBeCloseTo(-5 * unit - 0.3);
  expect(mag?.position.z).toBeCloseTo(-5 * unit);
  expect(mag?.userData).toEqual({ home: mag?.position, r: expect.closeTo(unit / 2) });
  expect(boxes?.magazine.max.z).toBeCloseTo(-4.5 * unit);
  expect(gun.children).toHaveLength(3); // steel, wood, magazine
});

test('what the file lacks is missing, and what the table lacks becomes dark steel', () => {
  const gun = buildGlbGun('ar', file({ lump: 0 }, { 'optic-mount': new Vector3(0, 1, 0) }));
  const { muzzle, sightRear, sightFront, optSlot, sidePt, mag } = gun.userData;
  expect(muzzle.z).toBeCloseTo(-0.7 * 0.86);
  expect([sightRear, sightFront, sidePt, mag]).toEqual([null, null, null, undefined]);
  // The lone cube is one unit long, so the scale is 0.86 / 1 and a mark at height 1 lands at 0.86
  // m.
  expect(optSlot?.y).toBeCloseTo(0.86);
  expect(lookOf(gun, 'lump')).toEqual({ color: '303236', wood: 0 });
});

test('paint covers the grain of the named parts alone, replaces the last paint, and comes off', () => {
  const scene = file({ stock: 0, handguard: 2, receiver: 4 });
  const [gun, other] = [buildGlbGun('ak', scene), buildGlbGun('ak', scene)];
  const [stock, handguard] = [lookOf(gun, 'stock'), lookOf(gun, 'handguard')];
  expect(stock).toEqual({ color: '7b3d1d', wood: 1 });

  tintParts(gun, { stock: 0xff8800, nothing: 1 });
  expect(lookOf(gun, 'stock')).toEqual({ color: 'ff8800', wood: 0 });
  // Stock and handguard are both fixed wood and so share one mesh: paint has to stop at the end of
  // the part's range. The other gun came from the same scene but has geometries of its own.
  expect([lookOf(gun, 'handguard'), lookOf(other, 'stock')]).toEqual([handguard, stock]);
  tintParts(gun, { handguard: 0x00ff00 });
  expect([lookOf(gun, 'stock'), lookOf(gun, 'handguard')]).toEqual([stock, { color: '00ff00', wood: 0 }]);
  tintParts(gun, null);
  expect(lookOf(gun, 'handguard')).toEqual(handguard);
});
