/*
 * Runs the gun and melee inspectors on small models that are written to GLB in memory, so no model
 * files are needed. The gun tests start from one faultless gun and change a single thing or a few,
 * then compare the English report lines or what was found. Each test makes its own report, so they
 * don't depend on their order. Refused files and the triangle limits are checked as well.
 */
import { BoxGeometry, type BufferGeometry, Color, Mesh, SphereGeometry } from 'three';
import { expect, test } from 'vitest';
import { type Marker, type ModelNode, writeModel } from '../../../../tools/assets/model-file';
import { pngFile } from '../../../../tools/assets/pictures/picture-file';
import { TRI_GUN } from '../format';
import { makeReport, type PackReport } from '../report';
import { triCheck } from './budget';
import { type GunSizing, inspectGlb } from './inspect-glb';
import { inspectMelee } from './inspect-melee';

/** Metres; from the butt at -0.28 to the muzzle at 0.6. */
const tube = new BoxGeometry(0.88, 0.05, 0.05).translate(0.16, 0, 0);
/**
 * The tube is the default shape, so a model measures 0.88 m unless a test says otherwise.
 */
const mesh = (name: string, shape: BufferGeometry = tube): ModelNode => ({ name, shape });
/**
 * Both sights are 5 cm over the bore and at z = 0, which makes the sight line parallel and
 * centred. Nothing here gives a complaint, so a complaint comes from what a test changed.
 */
const POINTS: readonly Marker[] = [
  { name: 'pt_grip', at: [0, -0.03, 0] },
  { name: 'pt_muzzle', at: [0.6, 0, 0] },
  { name: 'pt_sight_rear', at: [0, 0.05, 0] },
  { name: 'pt_sight_front', at: [0.4, 0.05, 0] },
];
/**
 * Gives a new list and leaves the shared one as it is.
 */
const moved = (name: string, at: Marker['at']) =>
  POINTS.map((point) => (point.name === name ? { name, at } : point));

const SIZING: GunSizing = { auto: true, scale: 1, class: 'rifle', reserved: new Set() };

/**
 * Leaves out the ok lines and the Chinese texts; the level stays in front, so a warning can't pass
 * for an error.
 */
const complaints = ({ list }: PackReport) =>
  list.filter(({ lvl }) => lvl !== 'ok').map(({ lvl, en }) => `${lvl} ${en}`);

/**
 * Whatever is left out falls back to the faultless gun.
 */
interface Gun {
  nodes?: ModelNode[];
  points?: readonly Marker[];
  unit?: number; // m
  sizing?: Partial<GunSizing>;
  extend?: Parameters<typeof writeModel>[3];
}

/**
 * Throws the report's lines when the model is refused, so a failing test shows the reason and
 * callers needn't handle null.
 */
async function inspectGun({ nodes = [mesh('body__tube')], points = POINTS, unit = 1, sizing, extend }: Gun) {
  const report = makeReport();
  const glb = await writeModel(nodes, unit, points, extend);
  const found = await inspectGlb(glb, report, 'a.glb', { ...SIZING, ...sizing });
  if (!found) throw new Error(complaints(report).join('\n'));
  return { found, report };
}

// The lists are compared whole and in order, so one complaint too many fails as well. In the last
// case the variant comes first because nodes are sorted before the aim is checked. Sights raised
// by 0.0028 m over 0.4 m are 0.40° off, still within 0.5°.
test.each<[string, Gun, string[]]>([
  ['is as it should be', {}, []],
  [
    'has a material with a number for a name',
    { extend: ({ materials = [] }) => Object.assign(materials[0], { name: 5 }) },
    [],
  ],
  [
    'is in centimetres',
    { unit: 100 },
    ['warn a.glb is 88.00 m long, not meters; auto-scaled ×0.0100 (turn off with gunSizeAuto: false)'],
  ],
  [
    'has two grips and a point that nobody knows',
    { points: [...POINTS, { name: 'pt_grip_L', at: [0, 0, 0] }, { name: 'pt_foo', at: [0, 0, 0] }] },
    [
      'warn a.glb: several points start with pt_grip; using pt_grip, ignoring pt_grip_L',
      'warn a.glb: point pt_foo does not start with a known point name and is ignored',
    ],
  ],
  [
    'has seven meshes without a block',
    { nodes: [mesh('body__tube'), ...Array.from('abcdefg', (name) => mesh(name))] },
    ['warn a.glb: 7 meshes have unknown names and are treated as body: a, b, c, d, e, f…'],
  ],
  [
    'has sights 1.2 mm aside',
    { points: moved('pt_sight_front', [0.4, 0.05, 0.0012]) },
    ['warn a.glb sight points are 1.2 mm off the centerline (max 1 mm)'],
  ],
  ['points up by 0.4 degrees', { points: moved('pt_sight_front', [0.4, 0.0528, 0]) }, []],
  [
    'has its sights in one place',
    { points: moved('pt_sight_front', [0, 0.05, 0]) },
    ['err a.glb: pt_sight_front is behind pt_sight_rear'],
  ],
  [
    'has no points at all',
    { points: [], nodes: [mesh('body__tube'), { name: 'slot_optic' }, mesh('var_long')] },
    [
      'warn a.glb: variant var_long should be var_<variantId>__<desc>',
      'err a.glb is missing pt_grip (required)',
      'err a.glb is missing pt_muzzle (required)',
      'warn a.glb lacks pt_sight_rear + pt_sight_front; ADS will guess from the receiver top',
      'warn a.glb has slot_optic but no iron__rear; the stock rear sight may block optics',
    ],
  ],
])('the author of a gun that %s reads it', async (_, gun, said) => {
  const { report } = await inspectGun(gun);
  expect(complaints(report)).toEqual(said);
});

test('a gun in other units comes out in metres, unless its author says otherwise', async () => {
  const lengths = [];
  // The file holds 88 m each time. Fitting gives 0.88, fitting with a scale of 0.5 gives 0.44, and
  // without fitting 88 stays.
  for (const sizing of [{}, { scale: 0.5 }, { auto: false }]) {
    const { found } = await inspectGun({ unit: 100, sizing });
    // The muzzle is recorded beside the length to show that points are scaled along with the
    // meshes: 60 m becomes 0.60, 0.30 or stays 60.
    lengths.push(found.size.x, found.points.pt_muzzle?.x);
  }
  expect(lengths.map((m) => m?.toFixed(2))).toEqual(['0.88', '0.60', '0.44', '0.30', '88.00', '60.00']);
});

test('every part is found under the name that its author gave it', async () => {
  // A second shape in one node with a look of its own, so that the magazine consists of two
  // meshes.
  const red = { shape: new SphereGeometry(0.02, 4, 3), look: { roughness: 1, metalness: 0 } };
  // The endings .001 and .002 must be gone from the names that are found.
  const nodes: ModelNode[] = [
    mesh('body__tube.001'),
    { ...mesh('mag__AR'), also: red },
    mesh('var_drum__mag__AR.002'),
    { name: 'slot_optic.001', at: [0.1, 0.06, 0] },
    mesh('slot_muzzle_box', new BoxGeometry(0.1, 0.04, 0.03)),
  ];
  // The reserved point stands first on purpose: if it weren't skipped, it would be taken as the
  // muzzle at 0.8.
  const points = [{ name: 'pt_muzzle_long', at: [0.8, 0, 0] } as const, ...POINTS];
  const { found } = await inspectGun({ nodes, points, sizing: { reserved: new Set(['pt_muzzle_long']) } });
  expect(Object.fromEntries(found.blocks)).toEqual({ body: ['body__tube'], mag: ['mag__AR'] });
  // The drum belongs to its variant alone, although its name contains mag__.
  expect(Object.fromEntries(found.vars)).toEqual({ drum: ['var_drum__mag__AR'] });
  // The reserved point is still found by its full name.
  expect([found.points.pt_muzzle?.x, found.allPoints.get('pt_muzzle_long')?.x]).toEqual([
    expect.closeTo(0.6),
    expect.closeTo(0.8),
  ]);
  // The optic slot is an Empty and has no size; the muzzle slot is a box 4 cm high.
  expect([found.slots.optic?.size, found.slots.muzzle?.size?.y]).toEqual([null, expect.closeTo(0.04)]);
  // The group and both of its meshes must carry the name, not just the node that the author named.
  const magazine: string[] = [];
  found.scene.traverse(({ type, userData }) => {
    if (userData.quvName === 'mag__AR') magazine.push(type);
  });
  expect(magazine).toEqual(['Group', 'Mesh', 'Mesh']); // one for each material
});

// Three cases in one gun: a known material with a number after its name, an unknown one with the
// quv_ beginning, and an ordinary one.
test('the game gives its own materials where they are asked for, and wood a grain through the whole gun', async () => {
  const look = (name: string) => ({ name, color: 0xff0000, roughness: 1, metalness: 0 });
  const { found, report } = await inspectGun({
    nodes: [
      { ...mesh('body__stock'), look: look('QUV_Wood.001'), at: [0, 0.1, 0] },
      { ...mesh('body__odd'), look: look('quv_cheese') },
      { ...mesh('body__own'), look: look('steel') },
    ],
  });
  // Only the unknown quv_ name is complained about; steel passes without a word.
  expect(complaints(report)).toEqual([
    expect.stringContaining('material quv_cheese starts with quv_ but is unknown'),
  ]);
  // The search returns the first mesh in the scene, which is the stock because it is the first
  // node.
  const wood = found.scene.getObjectByProperty('type', 'Mesh');
  if (!(wood instanceof Mesh)) throw new Error('The stock is gone.');
  const { position, aWoodP } = wood.geometry.attributes;
  // The stock sits 0.1 m up, and the grain's coordinate includes that. It is measured in the whole
  // gun, not within the part.
  expect(aWoodP.getY(0)).toBeCloseTo(position.getY(0) + 0.1);
  expect(aWoodP.getZ(0)).toBeCloseTo(-position.getX(0)); // the muzzle towards -Z
  // Roughness changes from the file's 1 to 0.62, while the author's red is kept.
  expect(wood.material).toMatchObject({ roughness: 0.62, color: new Color(0xff0000) });
});

// A refusal means null and exactly one complaint, so a second message about the same fault would
// fail.
test.each([
  ['a text', async () => new TextEncoder().encode('This is no model, whatever its name says.'), 'not a GLB'],
  [
    'a gun with a part without corners',
    () =>
      writeModel([mesh('body__tube')], 1, POINTS, ({ meshes = [] }) => {
        // A primitive without attributes has no positions to draw.
        meshes[0].primitives.push({ attributes: {} });
      }),
    'has no corners',
  ],
  [
    'a gun whose muzzle is endlessly far away',
    async () =>
      replaced(await writeModel([mesh('a')], 1, [{ name: 'pt_muzzle', at: [12345, 0, 0] }]), '1e999'),
    'not a finite number',
  ],
  [
    'a gun with a tiny picture that unpacks to gigabytes',
    async () => {
      // The file itself stays tiny; only its header claims the size, so the refusal has to quote
      // the claimed 50000.
      const look = { roughness: 1, metalness: 0, picture: pictureBomb() };
      return writeModel([{ ...mesh('body__tube'), look, pictured: true }], 1, POINTS);
    },
    'texture is 50000px',
  ],
])('%s is refused with a line', async (_, make, said) => {
  const report = makeReport();
  expect(await inspectGlb(await make(), report, 'a.glb', SIZING)).toBeNull();
  expect(complaints(report)).toEqual([expect.stringContaining(said)]);
});

/** One pixel that says it is 50,000 high and wide. */
function pictureBomb(): Uint8Array {
  // In a PNG, the width stands at byte 16 and the height at byte 20, both big-endian, behind the
  // signature and the head of the first chunk.
  const picture = Buffer.from(pngFile({ width: 1, height: 1, data: new Uint8ClampedArray(4) }));
  picture.writeUInt32BE(50_000, 16);
  picture.writeUInt32BE(50_000, 20);
  return picture;
}

/** Writes over the number 12345, which stands in the file as text. */
function replaced(glb: Uint8Array, number: string): Uint8Array {
  // Buffer.from copies the bytes, so the given array isn't changed.
  const file = Buffer.from(glb);
  // The new text must be as long as the old, or the lengths stored in the GLB would no longer fit.
  // 1e999 has five characters too, and JSON.parse turns it into Infinity.
  file.write(number, file.indexOf('12345'));
  return new Uint8Array(file);
}

// Tests each limit and the first number beyond it, where an exchanged > and >= would show.
test.each([
  [TRI_GUN, 'ok'],
  [TRI_GUN + 1, 'warn'],
  [2 * TRI_GUN, 'warn'],
  [2 * TRI_GUN + 1, 'err'],
])('%i triangles on a gun: %s', (tris, lvl) => {
  const report = makeReport();
  triCheck(tris, TRI_GUN, report, 'a.glb');
  expect(report.list.map((entry) => entry.lvl)).toEqual([lvl]);
});

// The file is written a hundred times too large and inspected with a scale of 0.01, so the numbers
// are metres again. From the grip at -0.2 to the front at 0.6 makes 80 cm.
test.each<[string, ModelNode[], number, string[]]>([
  ['a sword', [{ name: 'handle__grip', at: [-0.2, 0, 0] }], 80, []],
  [
    'one that points backwards',
    [{ name: 'handle__grip', at: [0.6, 0, 0] }],
    0,
    ['warn a.glb: the grip point is near the front (only 0 cm ahead); the tip may not face +X'],
  ],
  [
    'one whose grip is a mesh',
    [mesh('handle__grip')],
    0,
    ['err a.glb is missing a grip point starting with handle__ (an Empty, required)'],
  ],
])('%s: how far it reaches, and what its author reads', async (_, nodes, cm, said) => {
  const report = makeReport();
  const glb = await writeModel([mesh('blade__a'), ...nodes], 100);
  const found = await inspectMelee(glb, report, 'a.glb', 0.01);
  // A refused model gives NaN, which is close to nothing and fails the test.
  expect(100 * (found?.reach ?? Number.NaN)).toBeCloseTo(cm);
  // No tip__ point is given, so the tip is derived from the front of the box.
  if (found?.handle) expect(found.tip?.x).toBeCloseTo(0.6);
  expect(complaints(report)).toEqual(said);
});
