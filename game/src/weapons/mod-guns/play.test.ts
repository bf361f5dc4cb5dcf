// Weapons out of packs, as somebody plays with them: the sample pack's rifle and its sword.

import { Box3, Mesh, type Object3D, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { openGame } from '../../main/scene';
import type { Selection } from '../attachments/offer';

/**
 * All tests here work on this one open game, so what one of them installs or holds is still there
 * when the next begins.
 */
const { game, play, playLoading, heard } = await openGame();
const { samplePack } = await import('../../../../tools/packs/sample');
const { P } = await import('../../body/skeleton/particles');
const { validatePack } = await import('../../packs/validate');
const { ICON } = await import('../../ui/wheel/icons');
const { GUN_OPTS, MOD_ATT } = await import('../attachments/offer');
const { installModGuns } = await import('./install');

const RIFLE = 'mod:sample:rifle';
const SWORD = 'modm:sample:sword';

function rifle() {
  const model = game.longGuns.models.get(RIFLE);
  if (!model) throw new Error('There is no such rifle.');
  return model;
}

function mount(parts: Partial<Selection>) {
  // The parts are written into the live selection and stay there, so a later call adds to what
  // earlier ones mounted. Without a selection for the rifle they would land in a throwaway object
  // and change nothing.
  Object.assign(game.mods.sel.get(RIFLE) ?? {}, parts);
  game.mods.apply(RIFLE);
  // Fetched anew after `apply`, so that the marks are those of the rifle as it is now.
  return rifle().userData;
}

/** Those that are seen. */
function meshes(model: Object3D, name = '') {
  const found: Mesh[] = [];
  // Hidden parts are passed over together with all that hangs below them. A mesh without a
  // `quvName` is never counted.
  model.traverseVisible((part) => {
    if (part instanceof Mesh && part.userData.quvName?.startsWith(name)) found.push(part);
  });
  return found;
}

/** m beside the middle of the picture. */
const offAxis = (point: Vector3 | null | undefined) => {
  // `localToWorld` changes the vector it is given, hence the copy. A mark that is missing is put 9
  // m out on each axis, so that it fails the check instead of passing as centred.
  const { x, y } = rifle().localToWorld((point ?? new Vector3(9, 9, 9)).clone());
  return Math.hypot(x, y);
};

test('a rifle throws its bolt back, flashes at its muzzle, is aimed by its sights and drops its magazine', async () => {
  await playLoading(`player 0,-6; pack; tool ${RIFLE}; wait 1`);
  const { muzzle, cyc = [], mag } = rifle().userData;
  expect([meshes(rifle(), 'slot_'), meshes(rifle(), 'var_')]).toEqual([[], []]); // only marks, and other parts
  const [{ obj: bolt, home }] = cyc;
  // Looks 0.054 s after the click, while the bolt is still behind. The muzzle points to -Z, so
  // backwards is a larger z.
  play('click 0.02; wait 0.034');
  expect(bolt.position.z - home.z).toBeGreaterThan(0.04);
  const { flash } = game.longGuns;
  // The muzzle mark lies in the rifle's own space and the flash does not, so the mark is brought
  // over before the two are compared, with 10 cm to spare.
  expect([flash.visible, flash.position.distanceTo(rifle().localToWorld(muzzle.clone())) < 0.1]).toEqual([
    true,
    true,
  ]);
  expect(heard).toContain(`addSample ${game.guns.get(RIFLE)?.W.fireSample}`);
  expect(heard).not.toContain('swing'); // the sword stays where it is
  play('aim; wait 1');
  const { sightRear, sightFront } = rifle().userData;
  // Both sights have to lie within 1 mm of the axis: one alone would also pass on a rifle that is
  // held askew.
  expect(Math.max(offAxis(sightRear), offAxis(sightFront))).toBeLessThan(0.001);

  play('aim off; key KeyR; wait 1');
  expect(meshes(mag!, 'mag__')).toHaveLength(2); // steel and paint
  // One second into the reload the magazine is more than 30 cm below its home.
  expect(mag!.position.y).toBeLessThan(mag!.userData.home!.y - 0.3);
  play('wait 1.5');
  // 2.5 s after the key the magazine has to be exactly at home again, not just near it, as
  // `toEqual` allows no tolerance.
  expect([game.guns.get(RIFLE)?.ammo, ...mag!.position]).toEqual([24, ...mag!.userData.home!]);
});

test("a variant goes before the game's part of the same name; the pack's own attachments sit where they are marked", async () => {
  await playLoading(`pack; tool ${RIFLE}; wait 1`);
  const gun = game.guns.get(RIFLE)!;
  const bare = rifle().userData.muzzle.z;
  mount({ mag: 'drum' });
  expect([gun.W.magSize, gun.W.reloadTime]).toEqual([60, expect.closeTo(2.9)]); // the other drum has 75, and takes longer
  // The drum is looked for below `userData.mag`, the part that the reload moves; the standard
  // magazine must no longer be seen.
  expect([meshes(rifle(), 'mag__').length, meshes(rifle().userData.mag!, 'var_drum').length]).toEqual([0, 1]);
  expect(mount({ muzzle: 'long' }).muzzle.z).toBeCloseTo(bare - 0.08);
  const { muzzle, noFlash } = mount({ muzzle: 'sample:silencer' });
  // Measured from the bare muzzle: 0.11 and not 0.08 + 0.11, because the silencer takes the place
  // of the long barrel and does not sit on top of it.
  expect([muzzle.z, noFlash, gun.W.suppressed]).toEqual([expect.closeTo(bare - 0.11), true, true]);
  expect(meshes(rifle(), 'var_long')).toHaveLength(0);
  mount({ optic: 'sample:sight' });
  play('aim; wait 1');
  expect([game.mods.zoomFor(RIFLE), offAxis(rifle().userData.sightRear)]).toEqual([2, expect.closeTo(0)]);
});

test('who holds a weapon that is loaded anew keeps it; without its pack the pistol is back, and nothing stays', async () => {
  // Each call reads and validates its packs afresh, so it brings new models even for the same
  // pack. With 0 the list is empty, which takes everything away.
  const install = async (packs: number) => {
    const checked = await Promise.all(
      Array.from({ length: packs }, async () => validatePack(await samplePack())),
    );
    return installModGuns(game, checked);
  };
  // Leaves the reload half done, so that the rifle is replaced in the middle of it.
  await playLoading(`pack; tool ${RIFLE}; wait 1; click; wait 0.2; key KeyR; wait 0.5`);
  // Collected before the install, since `MOD_ATT` is filled anew by it and the old scenes could
  // not be found there afterwards.
  const attachments = [...MOD_ATT.values()].map(({ info }) => info.scene);
  const shapes = [rifle(), game.modMelee.items.get(SWORD)!.view, ...attachments].flatMap((model) =>
    meshes(model).map(({ geometry }) => geometry),
  );
  const kept = new Set(shapes);
  // three.js sends `dispose` when a geometry is freed. Each one then leaves `kept`, so a size of 0
  // means that none of those collected has leaked. As a set it counts a shared geometry once.
  for (const shape of shapes) shape.addEventListener('dispose', () => kept.delete(shape));
  const items = () =>
    game.wheel.cats.flatMap((cat) => cat.items.filter(({ mod }) => mod).map(({ tool }) => tool));

  expect(await install(1)).toEqual({ guns: ['sample:rifle'], melee: [SWORD], skipped: [] });
  play('wait 0.02');
  expect(game.longGuns.reloadT).toBe(-1); // or it would be held up for good
  // `show` above 0.9 so soon after the install means that the rifle was not drawn again from
  // below.
  expect([game.tool, game.longGuns.show > 0.9, kept.size, items()]).toEqual([RIFLE, true, 0, [RIFLE, SWORD]]);

  game.tool = SWORD;
  await install(1);
  expect(game.tool).toBe(SWORD);
  // A held sword falls back to the knife, a held rifle to the pistol, as the end of this test
  // shows.
  await install(0);
  expect(game.tool).toBe('knife');
  await install(1);
  game.tool = RIFLE;
  await install(0);
  play('wait 0.5');
  expect([game.tool, items(), game.longGuns.models.has(RIFLE), game.guns.has(RIFLE)]).toEqual([
    'pistol',
    [],
    false,
    false,
  ]);
  expect([GUN_OPTS.has(RIFLE), MOD_ATT.size, ICON[RIFLE], ICON[SWORD]]).toEqual([
    false,
    0,
    undefined,
    undefined,
  ]);
});

test('a sword cuts, and blood lies on its blade, from the tip on', async () => {
  await playLoading(`player 0,0,0,-30; pack; person 0,1; tool ${SWORD}; wait 1; click; wait 2`);
  expect(game.creatures[0].phys.blood).toBeLessThan(4985); // ml
  // The pack's swing sound was handed to the audio, yet the game's own blade swing is heard:
  // `swingSound` falls back to it whenever `modSfx` plays nothing.
  expect([...heard]).toEqual(
    expect.arrayContaining(['addSample modm:sample:sword_swing', 'swing blade', 'flesh']),
  );
  const { blood, view } = game.modMelee.items.get(SWORD)!;
  expect(blood.uBlood.value).toBeGreaterThan(0.3);
  const [blade] = meshes(view, 'blade__');
  const middle = new Box3().setFromObject(blade).getCenter(new Vector3());
  expect([middle.y > view.position.y + 0.2, middle.z < -0.2]).toEqual([true, true]); // it stands up before the eye
  const { position, aBlade } = blade.geometry.attributes;
  // Pairs each corner's x in the mesh with its share of the way from grip to tip. Sorted by x, the
  // first should be near 0.09, as the blade begins a little in front of the grip, and the last at
  // 1.
  const places = Array.from({ length: position.count }, (_, i) => [position.getX(i), aBlade.getX(i)]);
  places.sort(([a], [b]) => a - b);
  expect([places[0][1], places.at(-1)?.[1]]).toEqual([expect.closeTo(0.09, 1), expect.closeTo(1)]);
});

test('a sword is swung from the left, then from the right, and always by an arm that comes from the right', async () => {
  await playLoading(`set player.body true; player 0,-6; pack; tool ${SWORD}; wait 1`);
  const { xv } = game.playerBody!; // before the eye, +X to the right
  for (const side of [-1, 1]) {
    play('click 0.02; wait 0.13');
    // `xv` holds three numbers a particle, so this is the wrist's x. With side -1 it must be
    // negative, with side 1 positive; the elbow below must be positive both times.
    expect(side * xv[3 * P.WRI_R]).toBeGreaterThan(0);
    expect(xv[3 * P.ELB_R]).toBeGreaterThan(0);
    // Lets the first swing end, so that the next click starts the second one.
    play('wait 1');
  }
});
