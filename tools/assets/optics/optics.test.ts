/*
 * Checks the finished sight models, first alone and then mounted on the guns. Before the tests
 * run, the three files are loaded and handed over by id, because the later building and mounting
 * ask for them by that id. One group measures each sight in metres. The other mounts the offered
 * pairs of sight and muzzle in turn, sends a ray from the shooter's eye along the line of aim, and
 * expects it to meet nothing opaque.
 */
import { readFile } from 'node:fs/promises';
import { Box3, type Mesh, type Object3D, Raycaster, Vector3 } from 'three';
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js';
import { beforeAll, describe, expect, test, vi } from 'vitest';
import { mountLongGun } from '../../../game/src/weapons/attachments/mounting/long-gun';
import { mountPistol } from '../../../game/src/weapons/attachments/mounting/pistol';
import { factoryChoice, GUN_OPTS, type Selection } from '../../../game/src/weapons/attachments/offer';
import { buildOptic, takeOptic } from '../../../game/src/weapons/attachments/parts/optics';
import { buildGlbGun } from '../../../game/src/weapons/long-guns/build-gun';
import { GLB_GUNS } from '../../../game/src/weapons/long-guns/gun-models';
import { createGunModel } from '../../../game/src/weapons/pistol/model';
import type { GunId } from '../../../game/src/weapons/profiles';
import type { Viewmodel } from '../../../game/src/weapons/viewmodel';

/**
 * A ray exactly on the line could graze the tip of a front sight that ends on it.
 */
const LIFTED = 0.001; // m above the line of sight
const FILES = { reddot: 'reddot', holo: 'holo', prism: 'x4' };

async function load(file: string): Promise<Object3D> {
  const bytes = await readFile(new URL(`../../../game/${file}`, import.meta.url));
  // A Buffer can be a view into a larger ArrayBuffer; the copy's buffer holds this file's bytes
  // and no others.
  return (await new GLTFLoader().parseAsync(Uint8Array.from(bytes).buffer, '')).scene;
}

beforeAll(async () => {
  for (const [id, file] of Object.entries(FILES)) takeOptic(id, await load(`models/scope/${file}.glb`));
});

test.each([
  ['reddot', 0.076, 0.013],
  ['holo', 0.083, 0.013],
  ['prism', 0.126, 0.01],
])('%s: true to size, its lens 30 mm above the foot, and no heavier than the guns', (id, long, radius) => {
  const optic = buildOptic(id);
  if (!optic) throw new Error(`no ${id}`);
  // Three digits mean within half a millimetre. For the red dot, a foot from -38 to 38 mm, written
  // at 1/1000, gives 0.076.
  expect(optic.back - optic.front).toBeCloseTo(long, 3);
  expect(optic.base).toBeCloseTo(0.03, 3);
  expect(new Box3().setFromObject(optic.lens).getSize(new Vector3()).y / 2).toBeCloseTo(radius, 3);
  const [body] = optic.obj.children as Mesh[];
  // Dividing by three counts triangles as long as the geometry has no index; shared corners would
  // make the count too low.
  const triangles = body.geometry.getAttribute('position').count / 3;
  expect(triangles).toBeGreaterThan(1400);
  expect(triangles).toBeLessThan(3000);
});

/** Every sight with every muzzle. */
function choices(kind: string): [string, Selection][] {
  const offer = GUN_OPTS.get(kind);
  if (!offer) throw new Error(kind);
  // A gun without sights or muzzles to offer still gets one round with null, so its bare form is
  // tested too.
  return (offer.optic ?? [null]).flatMap((optic) =>
    (offer.muzzle ?? [null]).map((muzzle): [string, Selection] => [
      `${optic} ${muzzle}`,
      { ...factoryChoice(offer), optic, muzzle },
    ]),
  );
}

/** What the eye meets before the target, lenses aside. */
function obstacles(gun: Object3D, from: Vector3, way: Vector3): string[] {
  // The ray is tested against world matrices, and no renderer runs here to refresh them after
  // mounting.
  gun.updateMatrixWorld(true);
  const met = new Raycaster(from, way).intersectObject(gun, true);
  return met.flatMap(({ object }) => {
    const { material, name } = object as Mesh;
    // The ray also hits what is not drawn, so lenses, materials that write no colour and hidden
    // meshes are sorted out here.
    const clear = !Array.isArray(material) && (material.transparent || !material.colorWrite);
    return clear || !object.visible ? [] : [`${name} at ${object.position.toArray()}`];
  });
}

describe('nothing hides the target', () => {
  const guns: GunId[] = ['ak', 'shotgun', 'uzi', 'revolver', 'ar', 'mp5']; // the Barrett's scope fills the screen
  test.each(guns)('%s', async (kind) => {
    // One gun serves all its choices, so a part left on from the round before would show up as an
    // obstacle.
    const gun = buildGlbGun(kind, await load(GLB_GUNS[kind].file));
    for (const [what, sel] of choices(kind)) {
      mountLongGun(kind, gun, sel);
      // Read after mounting, as a sight may bring its own line of aim.
      const { sightRear, aimBack = 0.21 } = gun.userData;
      if (!sightRear) throw new Error('nothing to aim by');
      const eye = sightRear.clone().add(new Vector3(0, LIFTED, aimBack));
      expect(obstacles(gun, eye, new Vector3(0, 0, -1)), what).toEqual([]);
    }
  });

  test('pistol', async () => {
    const parts = createGunModel(await load('models/Varnet.glb'));
    const vm = { _computePoses: vi.fn() } as unknown as Viewmodel;
    let mount = null;
    for (const [what, sel] of choices('pistol')) {
      mount = mountPistol(vm, parts, mount, sel);
      const { sightRear, sightFront } = parts;
      // Here the aim runs from rear to front sight instead of straight along -Z. Both the step
      // back and the lift are multiplied by mount.k, so they keep their proportion.
      const way = sightFront.clone().sub(sightRear).normalize();
      const eye = sightRear.clone().addScaledVector(way, -0.2 * mount.k);
      eye.y += LIFTED * mount.k;
      expect(obstacles(parts.root, eye, way), what).toEqual([]);
    }
  });
});
