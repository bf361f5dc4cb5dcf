/*
 * Makes each gun with its maker, loads the GLB and hands it to the game's buildGlbGun, then
 * measures the result in metres with boxes and rays. A second test per gun skips the GLB: it takes
 * the maker's solids in millimetres and slides the moving ones along the ways in WAYS and
 * BOLT_WAYS. Both read GLB_GUNS, so a part added to a maker has to be entered there too. A last
 * test measures the wear colours on one receiver. The ray helpers go through solid(), which
 * changes the materials of the gun it is given.
 */
import {
  Box3,
  Color,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Raycaster,
  Triangle,
  Vector3,
} from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { describe, expect, test } from 'vitest';
import { buildGlbGun } from '../../../game/src/weapons/long-guns/build-gun';
import { GLB_GUNS, type GlbGunId, type GlbPart } from '../../../game/src/weapons/long-guns/gun-models';
import type { GunModel, MovingParts } from '../../../game/src/weapons/long-guns/model-data';
import * as ak from './ak';
import * as ar from './ar';
import * as barrett from './barrett';
import * as firegun from './firegun';
import { type GunPart, solidsOf } from './gun-file';
import * as itemgun from './item-launcher';
import * as mp5 from './mp5';
import * as revolver from './revolver';
import * as rocket from './rocket-launcher';
import { join } from './shapes';
import * as shotgun from './shotgun';
import * as taser from './taser';
import * as uzi from './uzi';

/**
 * The keys serve as test names and, through the cast below, as keys into GLB_GUNS, so each must be
 * a GlbGunId.
 */
const GUNS = { ak, shotgun, barrett, uzi, revolver, ar, mp5, rocket, taser, firegun, itemgun };

/** mm along X and Y that a block moves in the game, as far as the gun is around it. */
const WAYS: Partial<Record<keyof MovingParts, readonly [x: number, y: number]>> = {
  pump: [-90, 0],
  barrel: [-32, 0],
  mag: [0, -60],
  cart: [40, 0],
  tank: [0, -120],
};
/**
 * Kept by gun because the stroke differs. The 60 of the mp5 equals HANDLE.travel in mp5.ts, which
 * also sets the length of its slot, so change the two together.
 */
const BOLT_WAYS: Partial<Record<GlbGunId, readonly [x: number, y: number]>> = {
  uzi: [-45, 0],
  mp5: [-60, 0],
};

describe.each(Object.entries(GUNS))('%s', (name, maker) => {
  const id = name as GlbGunId;
  const spec = GLB_GUNS[id];

  test('the game finds every part, and what it aims, fires and mounts by', async () => {
    const bytes = await maker.make();
    expect(bytes.length).toBeLessThan(300_000);
    // Uint8Array.from copies the bytes, so that .buffer holds exactly the file even if make()
    // returned a view into a larger buffer.
    const { scene } = await new GLTFLoader().parseAsync(Uint8Array.from(bytes).buffer, '');
    expect(triangles(scene)).toBeLessThanOrEqual(id === 'shotgun' ? 12_000 : 8_000);
    const gun = buildGlbGun(id, scene);
    const { muzzle, sightRear, sightFront, ranges, optSlot, underPt, sidePt } = gun.userData;

    expect(Object.keys(ranges ?? {}).sort()).toEqual(Object.keys(spec.parts).sort());
    const size = new Box3().setFromObject(gun).getSize(new Vector3());
    expect(size.z).toBeCloseTo(spec.length, 3);
    expect(gun.children.length).toBeLessThanOrEqual(5);

    expect(muzzle.x).toBeCloseTo(0, 4);
    if (spec.sightRear) {
      expect(sightRear?.x).toBeCloseTo(0, 4);
      expect(sightFront?.x).toBeCloseTo(0, 4);
      expect(sightFront?.y).toBeCloseTo(sightRear?.y ?? 0, 4);
    }
    // The ray starts 2 mm outside the point, so under 4 mm means that the surface lies less than 2
    // mm from the point, to either side.
    if (optSlot) expect(gap(gun, optSlot, new Vector3(0, -1, 0))).toBeLessThan(0.004);
    if (underPt) expect(gap(gun, underPt, new Vector3(0, 1, 0))).toBeLessThan(0.004);
    if (sidePt) expect(gap(gun, sidePt, new Vector3(1, 0, 0))).toBeLessThan(0.004);
    expect(obstacles(gun)).toEqual([]);
  });

  test('what moves cuts nothing on its way', () => {
    const table: Readonly<Record<string, GlbPart>> = spec.parts;
    const pieces = Object.entries<GunPart>(maker.parts()).map(([part, solid]) => ({
      part,
      block: table[part]?.[2],
      solid: join(solidsOf(solid)),
    }));
    const cuts: string[] = [];
    for (const { part, block, solid } of pieces) {
      // Parts without a block, or whose block has no way, stay put; they still count as obstacles
      // for the others.
      const way = block && (block === 'bolt' ? BOLT_WAYS[id] : WAYS[block]);
      if (!way) continue;
      for (const k of [0, 0.25, 0.5, 0.75, 1]) {
        const moved = solid.translate(way[0] * k, way[1] * k, 0);
        for (const other of pieces) {
          // Parts of one block travel together, so their overlaps stay as they are at rest. This
          // also skips the part itself.
          if (other.block === block) continue;
          const shared = moved.intersect(other.solid).volume();
          // Up to 1 mm3 is let through, so that faces that merely touch do not fail.
          if (shared > 1) cuts.push(`${part} ${other.part} at ${k}: ${shared.toFixed(0)} mm3`);
        }
      }
    }
    expect(cuts).toEqual([]);
  });
});

test('hands have rubbed the edges of a receiver bright, and left its faces alone', async () => {
  const { scene } = await new GLTFLoader().parseAsync(Uint8Array.from(await ar.make()).buffer, '');
  const { ranges } = buildGlbGun('ar', scene).userData;
  if (!ranges) throw new Error('no parts');
  const { mesh, start, count } = ranges.lower;
  const [at, color] = [mesh.geometry.getAttribute('position'), mesh.geometry.getAttribute('color')];
  const finish = new Color(GLB_GUNS.ar.parts.lower[0]).g;
  const corner = (i: number) => new Vector3().fromBufferAttribute(at, i);
  let [worn, whole] = [0, 0];
  // Three vertices in a row make one triangle, and its first corner decides for all of it: with a
  // finish of 0.2 in green, anything above 0.3 counts as worn.
  for (let i = start; i < start + count; i += 3) {
    const area = new Triangle(corner(i), corner(i + 1), corner(i + 2)).getArea();
    whole += area;
    if (color.getY(i) > 1.5 * finish) worn += area;
  }
  expect(worn / whole).toBeGreaterThan(0.01);
  expect(worn / whole).toBeLessThan(0.15);
});

function triangles(model: Object3D): number {
  let count = 0;
  model.traverse((node) => {
    // A mesh without an index adds nothing to the count.
    if (node instanceof Mesh) count += (node.geometry.index?.count ?? 0) / 3;
  });
  return count;
}

/** m from just outside a point to the gun's surface. */
function gap(gun: GunModel, point: Vector3, towards: Vector3): number {
  const outside = point.clone().addScaledVector(towards, -0.002);
  // A ray that misses gives Infinity, which fails the limit instead of passing unnoticed.
  return new Raycaster(outside, towards).intersectObject(solid(gun))[0]?.distance ?? Infinity;
}

/** What stands between the aiming eye and the target, within 0.5 mm of the line through both sights. */
function obstacles(gun: GunModel): string[] {
  const { sightRear, sightFront, aimBack = 0.21, dot } = gun.userData;
  if (!sightRear || !sightFront || gun.name === 'barrett') return []; // looks through its scope instead
  // Half a millimetre up, the ray skims over the tops of the sights instead of striking them.
  const eye = sightRear.clone().add(new Vector3(0, 0.0005, aimBack));
  return new Raycaster(eye, new Vector3(0, 0, -1))
    .intersectObject(solid(gun))
    .filter(({ object }) => object !== dot)
    .map(({ point }) =>
      point
        .toArray()
        .map((p) => p.toFixed(3))
        .join(),
    );
}

/**
 * Raycaster needs current world matrices and passes over back faces of one-sided materials, hence
 * both steps. The gun itself comes back, not a copy, so obstacles() can still tell the dot by
 * identity.
 */
function solid(gun: GunModel): GunModel {
  gun.updateMatrixWorld(true);
  for (const mesh of gun.children) {
    if (mesh instanceof Mesh) mesh.material = new MeshBasicMaterial({ side: DoubleSide });
  }
  return gun;
}
