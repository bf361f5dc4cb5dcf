/*
 * Mounts parts on a gun made of plain blocks and reads back what changed: which blocks are
 * visible, where parts stand, and what the gun's userData holds. Each test takes a gun of its own
 * from `packGun`, whose `mount` lays a partial choice over the factory's and runs `mountModGun`.
 * The offers and the packs' parts live in maps that outlast a test, so both are tidied after each
 * one.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial, Vector3 } from 'three';
import { afterEach, expect, test, vi } from 'vitest';
import { GunModel } from '../../long-guns/model-data';
import { factoryChoice, GUN_OPTS, MOD_ATT, type ModGun, type Selection } from '../offer';
import { mountModGun, paintModGun } from './mod-gun';

const KIND = 'mod:pack:gun';

afterEach(() => {
  // Only this key goes: the built-in offers share the map.
  GUN_OPTS.delete(KIND);
  MOD_ATT.clear();
});

const block = (name = '') => {
  const mesh = new Mesh(new BoxGeometry(0.1, 0.1, 0.1), new MeshBasicMaterial({ color: 0x202020 }));
  // `placeCopy` finds the panes of a reticle by this name; an empty one marks an ordinary block.
  mesh.userData.quvName = name;
  return mesh;
};

/** A block with a long barrel as a variant, and a mark on its side at x. */
function packGun(x = -0.02) {
  const [body, short, long, sight] = [block(), block(), block(), block()];
  const mod: ModGun = {
    vars: { comp: { slot: 'muzzle', show: [long], hide: [short], muzzle: new Vector3(0, 0, -0.9) } },
    slots: { side: { p: new Vector3(x, 0.03, -0.3) }, optic: { p: new Vector3(0, 0.06, 0) } },
    ironRear: [sight],
    opticHide: [],
    bore: 0.008,
    pepper: { meshes: [body], color: 0xff8000 },
  };
  const gun = new GunModel(KIND, {
    muzzle: new Vector3(0, 0, -0.6),
    sightRear: new Vector3(0, 0.08, 0),
    sightFront: new Vector3(0, 0.08, -0.5),
    mod,
  });
  gun.add(body, short, long, sight);
  GUN_OPTS.set(KIND, {
    bore: 0.008,
    mod: true,
    base: 'ak',
    muzzle: ['none', 'comp', 'suppressor'],
    side: ['none', 'light'],
  });
  const factory = factoryChoice({ bore: 0.008, muzzle: ['none'], optic: ['iron'], side: ['none'] });
  // Slots left out of `choice` fall back to the factory's, so `mount({})` takes every part off
  // again.
  const mount = (choice: Partial<Selection>) => mountModGun(KIND, gun, mod, { ...factory, ...choice });
  return { gun, mod, body, short, long, sight, mount, factory };
}

test("a variant takes the place of the gun's own part, and gives it back, whatever it is called", () => {
  const { gun, short, long, mount } = packGun();
  mount({ muzzle: 'comp' });
  expect([short.visible, long.visible, gun.userData.muzzle.z]).toEqual([false, true, -0.9]);
  mount({ muzzle: 'suppressor' });
  expect([short.visible, long.visible, gun.userData.noFlash]).toEqual([true, false, true]);
  // Counted from the bare muzzle at -0.6, not from the variant's -0.9: the second mount must first
  // put the muzzle back.
  expect(gun.userData.muzzle.z).toBeCloseTo(-0.6 - 0.18);
});

test('what is screwed on a barrel that recoils goes back with it', () => {
  const { gun, mount } = packGun();
  const barrel = new Group();
  barrel.position.set(0, 0, -0.3);
  barrel.userData.home = barrel.position.clone();
  gun.add(barrel);
  gun.userData.barrel = barrel;
  mount({ muzzle: 'suppressor' });
  const [device] = gun.userData.att ?? [];
  const z = () => device.getWorldPosition(new Vector3()).z;
  // In the barrel's frame the device sits at -0.6 - (-0.3) = -0.3, which is still -0.6 in the
  // world.
  expect(z()).toBeCloseTo(-0.6);
  barrel.position.z += 0.03;
  expect(z()).toBeCloseTo(-0.57);
});

test('a sight out of a pack is copied: one aims through its mark, and its shape outlives the copy', () => {
  const { gun, sight, mount } = packGun();
  const dot = block('dot__lens');
  const scene = new Group().add(dot);
  const disposed = vi.fn();
  dot.geometry.addEventListener('dispose', disposed);
  const eye = new Vector3(-0.02, 0.03, 0);
  MOD_ATT.set('pack:dot', {
    json: { id: 'dot', name: {}, fits: {}, effect: { zoom: 3 } },
    info: { scene, points: { pt_eye: eye } },
  });
  mount({ optic: 'pack:dot' });
  const { sightRear, optLens, zoom } = gun.userData;
  // The quarter turn takes the eye (-0.02, 0.03, 0) to (0, 0.03, 0.02); the optic's point adds
  // 0.06 to Y.
  expect(sightRear?.toArray()).toEqual([expect.closeTo(0), expect.closeTo(0.09), expect.closeTo(0.02)]);
  expect([sight.visible, zoom, optLens?.material.uniforms.uMode.value]).toEqual([false, 3, 0]);
  mount({});
  expect([sight.visible, gun.userData.optLens, gun.userData.zoom]).toEqual([true, undefined, undefined]);
  // The clone shares its geometry with the pack's scene, so disposing of it would spoil the next
  // copy.
  expect(disposed).not.toHaveBeenCalled();
});

test.each([
  ['left', -0.02, Math.PI],
  ['right', 0.02, 0],
])('a lamp hangs on the %s, where the mark is, its clamp toward the gun', (_, x, turn) => {
  const { gun, mount } = packGun(x);
  mount({ side: 'light' });
  const { light } = gun.userData;
  // For x = -0.02 this is -0.0376, for 0.02 it is 0.0376: the lamp moves away from the gun on
  // either side.
  expect([light?.position.x, light?.rotation.z]).toEqual([expect.closeTo(x + Math.sign(x) * 0.0176), turn]);
});

test('it is painted for pepper balls where the pack says so', () => {
  const { mod, body, factory } = packGun();
  const paint = (ammo: string) => {
    paintModGun(mod, { ...factory, ammo });
    return body.material.color.getHex();
  };
  // Pepper comes first on purpose: the second paint must find the factory's colour, not the
  // orange.
  expect([paint('pepper'), paint('fmj')]).toEqual([0xff8000, 0x202020]);
});
