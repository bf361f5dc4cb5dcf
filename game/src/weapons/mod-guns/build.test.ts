// What becomes of a gun's json and model.

import { BoxGeometry, Group, type Material, Mesh, MeshBasicMaterial } from 'three';
import { expect, test } from 'vitest';
import { type Look, type ModelNode, writeModel } from '../../../../tools/assets/model-file';
import { jsonFile, samplePack } from '../../../../tools/packs/sample';
import { validatePack } from '../../packs/validate';
import { paintModGun } from '../attachments/mounting/mod-gun';
import { factoryChoice, type GunOffer } from '../attachments/offer';
import { type GunProfile, soundKind } from '../profiles';
import { buildGun } from './build';
import { silhouette, simplifyLoop } from './silhouette';

/** The sample pack's rifle, but for some fields of its json, and with another model or a silencer that fits others. */
async function build(fields: object, glb?: Uint8Array, fits?: object) {
  const files = await samplePack();
  const change = (path: string, fields: object) => {
    const json = JSON.parse(new TextDecoder().decode(files.get(path)));
    // Only the top level is merged: a `fire` or `slots` given by a test replaces the whole object
    // of the sample, with all it held.
    files.set(path, jsonFile({ ...json, ...fields }));
  };
  change('guns/rifle.json', fields);
  change('attachments/silencer.json', { fits });
  if (glb) files.set('guns/rifle.glb', glb);
  const { guns, attachments } = await validatePack(files);
  const known = new Map(attachments.flatMap(({ fullId, json }) => [[fullId, { json }]]));
  const gun = buildGun(guns[0], files, known);
  if (typeof gun === 'string') throw new Error(gun);
  return gun;
}

// An undefined counts here: a profile with a value in that field fails. So a magazine, reloaded
// whole in 2.1, must not also have a time per shell, and a tube, at 0.5 a shell, must have no time
// for the whole.
test.each<[string, object, Partial<GunProfile>, ReturnType<typeof soundKind>]>([
  ['a rifle with single shots', { fire: { action: 'semi', rpm: 700 } }, { auto: false, rpm: 700 }, 'rifle'],
  ['a sniper rifle', { base: 'barrett', mag: {} }, { scope: undefined, zero: 30, magSize: 10 }, 'sniper'],
  ['a shotgun with a magazine', { base: 'shotgun' }, { reloadTime: 2.1, shellReload: undefined }, 'shotgun'],
  ['a rifle with a tube', { mag: { type: 'tube' } }, { reloadTime: undefined, shellReload: 0.5 }, 'rifle'],
  ['a pistol', { base: 'pistol', ballistics: {} }, { muzzleVelocity: 375, recoilKickUp: 0.9 }, 'pistol'],
])(
  '%s shoots as its base does, but for what its author says, and sounds like it',
  async (_, fields, numbers, kind) => {
    const { profile } = await build(fields);
    expect(profile).toMatchObject(numbers);
    expect(soundKind(profile)).toBe(kind);
  },
);

// Null stands for a place without a choice, and a single part left over is none: the pistol's
// optic loses the sight and keeps only `iron`, the rifle's ammo loses `12ga` and keeps only `fmj`.
// Lists must match in length and order, so the second `none` has to go as well.
test.each<[string, object, Partial<GunOffer>]>([
  [
    'nothing, and room at the side',
    { slots: {} },
    { side: ['none', 'light', 'laser'], under: null, muzzle: null },
  ],
  ['one part', { slots: { muzzle: ['none'], mag: ['std'] } }, { muzzle: null, mag: null }],
  [
    "parts that aren't there, or not for this place",
    { slots: { muzzle: ['none', 'other:brake', 'drum', 'light', 'long', 'none'] } },
    { muzzle: ['none', 'long'] },
  ],
  [
    'a sight for other guns',
    { class: 'pistol', gunSizeAuto: false, slots: { optic: ['iron', 'sample:sight'] } },
    { optic: null },
  ],
  ['shells, but for a rifle', { ammo: ['12ga', 'fmj'] }, { ammo: null }],
])('its author names %s: what is offered', async (_, fields, offer) => {
  expect((await build(fields)).offer).toMatchObject(offer);
});

// `guns` outranks `class`: the first silencer names this gun and is offered though the class is
// wrong, the second names another and isn't, though the class is right.
test.each([
  ['this gun, whatever else', { guns: ['sample:rifle'], class: ['pistol'] }, true],
  ['another gun, though of its class', { guns: ['other:rifle'], class: ['rifle'] }, false],
  ['all of its class', { class: ['rifle'] }, true],
])('a silencer made for %s', async (_, fits, offered) => {
  const { offer } = await build({}, undefined, fits);
  // Without the silencer the rifle must still have a list here: from null, `?.` would give
  // undefined, which isn't false.
  expect(offer.muzzle?.includes('sample:silencer')).toBe(offered);
});

const WOOD: Look = { name: 'quv_wood', color: 0x704020, roughness: 0.6, metalness: 0 };
const beam = new BoxGeometry(0.3, 0.05, 0.03);
const node = (name: string, more: Partial<ModelNode> = {}): ModelNode => ({
  name,
  shape: beam,
  look: WOOD,
  ...more,
});
/**
 * `buildGun` refuses a model without grip or muzzle. The barrel points along +X here and along -Z
 * in the finished gun.
 */
const POINTS = [
  { name: 'pt_grip', at: [0, 0, 0] },
  { name: 'pt_muzzle', at: [0.5, 0, 0] },
  { name: 'pt_support', at: [0.3, 0, 0] },
] as const;

test('for pepper balls only the named part is painted, also where others are of the same wood; it keeps its grain', async () => {
  const glb = await writeModel([node('body__Pepper_stock'), node('body__grip')], 1, POINTS);
  const { model } = await build({ pepperColor: '#ff8000' }, glb);
  const { mod } = model.userData;
  const colours = () => {
    const found: Record<string, string> = {};
    model.traverse((part) => {
      if (part instanceof Mesh) found[part.userData.quvName] = part.material.color.getHexString();
    });
    return found;
  };
  const choice = factoryChoice({ bore: 0 });
  paintModGun(mod!, { ...choice, ammo: 'pepper' });
  const { body__Pepper_stock: stock, body__grip: grip } = colours();
  expect([stock, grip]).toEqual(['ff8000', '704020']);
  const [painted] = mod!.pepper!.meshes;
  // In three.js a material's clone() takes over neither its shader patch nor the cache key, so a
  // plain copy would lose the grain; this key shows that the painted one still has it.
  expect((painted.material as Material).customProgramCacheKey()).toBe('quv-wood-mod');
  paintModGun(mod!, { ...choice, ammo: 'fmj' });
  expect(colours().body__Pepper_stock).toBe('704020');
});

test('its own lens shows a mark; what would stand before an optic can be taken off', async () => {
  const nodes = [node('body__frame'), node('dot__lens'), node('iron__rear_leaf'), node('body__handle')];
  const { model } = await build({ opticHides: ['body__handle'] }, await writeModel(nodes, 1, POINTS));
  const { dot, mod } = model.userData;
  expect(dot?.material.uniforms.uFwd).toBeDefined();
  const names = [mod!.ironRear, mod!.opticHide].map(([part]) => part.userData.quvName);
  expect(names).toEqual(['iron__rear_leaf', 'body__handle']);
});

test('a magazine of its own drops as the other does, whether its parts are named so or not', async () => {
  // A block in the name decides first: `tank` goes along, `body` stays. `AR` is no block, so there
  // the variant's slot decides: `drum` is a magazine and drops, `long` isn't and stays.
  const names = ['mag__box', 'var_drum__AR', 'var_drum__tank__red', 'var_drum__body__rail', 'var_long__AR'];
  const glb = await writeModel(
    names.map((name) => node(name)),
    1,
    POINTS,
  );
  const { model } = await build({}, glb);
  const dropped = model.userData.mag!.children.map((part) => part.userData.quvName);
  expect(dropped).toEqual(['mag__box', 'var_drum__AR', 'var_drum__tank__red']);
  expect(model.userData.support?.z).toBeCloseTo(-0.3); // for the other hand
});

test('a pump leans in a stretched parent: it slides back without changing its shape', async () => {
  const leaning = node('pump__wood', { turn: [0, 0, Math.sin(0.3), Math.cos(0.3)], at: [0.1, 0, 0] });
  const glb = await writeModel([node('body__frame', { size: [2, 1, 1], parts: [leaning] })], 1, POINTS);
  const { model } = await build({ base: 'shotgun' }, glb);
  const pump = model.userData.pump!;
  const [part] = pump.children;
  model.updateMatrixWorld(true);
  // The parent's stretch gives 2 and the turn leaves it so. Split into position, turn and size and
  // put together again, the sheared matrix would give about 2.44.
  expect(part.matrixWorld.determinant()).toBeCloseTo(2, 5);
  const { x, y, z } = pump.userData.home!;
  // The pump sits at 0.1 in a parent stretched twofold, thus 0.2 ahead of the grip.
  expect([x, y, z]).toEqual([expect.closeTo(0), expect.closeTo(0), expect.closeTo(-0.2)]);
});

// ---- the picture

const plate = (w: number, h: number, x: number, y: number) => new BoxGeometry(0.01, h, w).translate(0, y, -x);
const show = (shapes: BoxGeometry[], material = new MeshBasicMaterial()) =>
  new Group().add(...shapes.map((shape) => new Mesh(shape, material)));

test('its outline fills the box, the muzzle to the right, and leaves the hole of a trigger guard open', () => {
  const frame = [
    plate(1, 0.1, 0, 0.25),
    plate(1, 0.1, 0, -0.05),
    plate(0.1, 0.4, -0.45, 0.1),
    plate(0.1, 0.4, 0.45, 0.1),
  ];
  const barrel = plate(0.5, 0.02, 0.75, 0.25);
  const path = silhouette(show([...frame, barrel])) ?? '';
  // Each loop ends in Z, so the last piece of the split holds no loop. The numbers come in pairs,
  // x first.
  const loops = path
    .split('Z')
    .slice(0, -1)
    .map((loop) => loop.match(/[\d.]+/g)?.map(Number) ?? []);
  const spans = loops.map((loop) => {
    const xs = loop.filter((_, i) => i % 2 === 0);
    return [Math.min(...xs), Math.max(...xs)];
  });
  // From -0.5 to 1 the gun is 1.5 long and spans 96 units of the picture, 64 for each 1. The hole
  // runs from -0.4 to 0.4: 2 + 0.1 * 64 = 8.4 and 2 + 0.9 * 64 = 59.6.
  expect(spans).toEqual([
    [expect.closeTo(2, 0), expect.closeTo(98, 0)],
    [expect.closeTo(8.4, 0), expect.closeTo(59.6, 0)],
  ]);
  // See-through parts leave no outline; `buildGun` then falls back on the icon of the base.
  expect(silhouette(show(frame, new MeshBasicMaterial({ transparent: true })))).toBeNull();
});

test('a closed line keeps its corners and loses its steps', () => {
  // The zigzag strays 0.4 from the line between (0, 0) and (4, 0), less than 0.75, so its inner
  // points go; the corners lie much farther out.
  const steps = [0, 1, 2, 3, 4].flatMap((x): [number, number][] => [[x, x % 2 === 0 ? 0 : 0.4]]);
  expect(simplifyLoop([...steps, [4, 4], [0, 4]], 0.75)).toEqual([
    [0, 0],
    [4, 0],
    [4, 4],
    [0, 4],
  ]);
});
