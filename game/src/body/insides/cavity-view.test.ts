/*
 * Builds trial creatures with wounds in the chest, lets the game play for a fraction of a second,
 * then checks the meshes in the scene and the uniforms. A mock stands in for the anatomy, so a
 * test decides through `anatomy.ready` whether bones and organs exist yet. That and `S.fx.cavity`
 * outlive a test, so both are set anew before each one.
 */
import { BufferGeometry, type Mesh, SkinnedMesh } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import type { AnatomyGeometry } from '../anatomy/shapes/geometry';
import { restToWorld } from '../creature/bone-space';
import { play, TrialCreature, trialGame } from '../creature/trial';
import { WOUND, type WoundKind } from '../creature/wound-kind';
import type { Wound } from '../creature/wounds';
import { B } from '../skeleton/bones';

/**
 * Vitest moves `vi.mock` above the imports, so what its factory uses has to be hoisted too. An
 * object, because tests swap what it holds.
 */
const anatomy = vi.hoisted(() => ({ ready: null as AnatomyGeometry | null }));
vi.mock('../anatomy/shapes/geometry', () => ({ readyAnatomy: () => anatomy.ready ?? undefined }));

beforeEach(() => {
  anatomy.ready = anatomyOfNothing();
  S.fx.cavity = true;
});

/**
 * Empty geometries will do: the tests ask which meshes there are, not what shape they have.
 */
function anatomyOfNothing(): AnatomyGeometry {
  return {
    opaque: new BufferGeometry(),
    shell: new BufferGeometry(),
    heart: [0, 1.3, 0],
    cross: new Uint16Array(),
  };
}

/**
 * Wounds lie 1 mm apart in the rest pose; `hole` gives the size of each by its index, m.
 */
function wounded(count: number, hole = (_i: number) => 0.02, kind: WoundKind = WOUND.DEFECT) {
  const c = new TrialCreature(trialGame());
  const wounds = Array.from({ length: count }, (_, i): Wound => {
    const [x, y, z] = restToWorld(c, B.CHEST, 0.001 * i, 1.3, 0.1, new Float32Array(3));
    return c.addWound(B.CHEST, x, y, z, 0, 0, 1, kind, hole(i));
  });
  return { c, wounds };
}

/**
 * The skin is a SkinnedMesh as well and has to be left out.
 */
const insides = (c: TrialCreature) =>
  c.world.scene.children.filter((o): o is Mesh => o instanceof SkinnedMesh && o !== c.mesh);

test('a body shows its inside from its first hole on, once its anatomy is there; until then the skin closes it', () => {
  anatomy.ready = null;
  const { c, wounds } = wounded(1, undefined, WOUND.EXIT);
  c.addCavity(wounds[0], false, 0.03);
  play(c.game, 0.1);
  expect(insides(c)).toHaveLength(0);
  expect(c.mats.u.uOrgansDrawn.value).toBe(false);
  // No new wound is needed: `sync` tries to create the parts each frame until the anatomy is
  // there.
  anatomy.ready = anatomyOfNothing();
  play(c.game, 0.1);
  // After the skin the mask, then what shows where it has marked a hole
  expect([c.mesh, ...insides(c)].map(({ renderOrder }) => renderOrder)).toEqual([0, 1, 2, 2]);
  expect(c.mats.u.uOrgansDrawn.value).toBe(true);
  c.dispose();
  expect(insides(c)).toHaveLength(0);
});

test('with less gore nobody sees into a hole, and the skin shows none; it opens and closes with the setting', () => {
  const { c, wounds } = wounded(1, undefined, WOUND.EXIT);
  const isOpen = (cavity: boolean) => {
    S.fx.cavity = cavity;
    play(c.game, 0.3);
    const kind = c.mats.data[4 * 1 + 3] % 10; // of the first wound in the texture
    return [kind === WOUND.DEFECT, insides(c).some(({ visible }) => visible)];
  };
  S.fx.cavity = false;
  c.addCavity(wounds[0], false, 0.03);
  // The order matters: at first there are no meshes at all, at the end they exist but are hidden.
  expect([false, true, false].map(isOpen)).toEqual([
    [false, false],
    [true, true],
    [false, false],
  ]);
});

/** The sizes of the holes that have an inside, mm. */
const sizes = (c: TrialCreature) => {
  const { uCav, uNC } = c.cavView!.cu;
  // The array keeps its full length; entries from `uNC` on do not count.
  return uCav.value.slice(0, uNC.value).map(({ w }) => Math.round(1000 * w));
};

test.each([
  {
    what: 'the smallest of 25 holes has no inside',
    // 0.011 m becomes 11 in `sizes`, the others 20. Sorted by size, number 7 comes last and is cut
    // off.
    hole: (i: number) => (i === 7 ? 0.011 : 0.02),
    without: 11,
  },
  { what: 'of equal ones the last', hole: (i: number) => (i === 24 ? 0.0201 : 0.0201), without: -1 },
])('$what', ({ hole, without }) => {
  const { c } = wounded(25, hole);
  c.addCavity(c.wounds[0], false, 0.05);
  play(c.game, 0.2);
  expect(sizes(c)).toHaveLength(24);
  expect(sizes(c)).not.toContain(without);
  // Equal sizes cannot tell which hole was dropped, but its index can: the sort is stable, so 24
  // stays last.
  expect(c.cavView!.cu.uCavI.value).not.toContain(without < 0 ? 24 : 7);
});

test('with more wounds than the texture holds, each hole still knows its place there', () => {
  const { c } = wounded(150, () => 0.004, WOUND.ENTRY);
  c.addCavity(c.wounds[140], false, 0.03);
  play(c.game, 0.2);
  const { uCavI, uNC } = c.cavView!.cu;
  expect(uNC.value).toBe(1);
  expect(c.marks.slots[uCavI.value[0]]).toBe(c.wounds[140]);
  // Without this, an index into `c.wounds` would pass the line above just as well.
  expect(uCavI.value[0]).not.toBe(140);
});

test('holes in what was cut off have none; a cut gives the views the new skin, and x-rays hide them', () => {
  const { c } = wounded(2);
  c.addCavity(c.wounds[0], false, 0.03);
  c.wounds[1].detached = true;
  c.marks.dirty = true;
  play(c.game, 0.2);
  expect(c.cavView!.cu.uNC.value).toBe(1);
  // In the order in which they were added to the scene. The organs, third, keep a geometry of
  // their own.
  const [mask, wall] = insides(c);
  const before = c.mesh.geometry;
  c.sever(0, null);
  play(c.game, 0.05);
  expect(c.mesh.geometry).not.toBe(before);
  expect([mask.geometry, wall.geometry]).toEqual([c.mesh.geometry, c.mesh.geometry]);
  expectHidden(c, c.cavView!);
});

/** In x-rays, and with the whole body. */
function expectHidden(c: TrialCreature, view: { sync(xrayOn: boolean): void }): void {
  const seen = (xrayOn: boolean) => {
    view.sync(xrayOn);
    return insides(c).filter(({ visible }) => visible).length;
  };
  const all = insides(c).length;
  expect([seen(true), seen(false)]).toEqual([0, all]);
  c.mesh.visible = false;
  expect(seen(false)).toBe(0);
  // Callers go on using the body.
  c.mesh.visible = true;
}

test('bodies before each other do not open each other', () => {
  const marks = [wounded(1), wounded(1)].map(({ c }) => {
    c.addCavity(c.wounds[0], false, 0.05);
    play(c.game, 0.05);
    return insides(c).map(({ material }) => [material].flat()[0].stencilRef);
  });
  // Mask, wall and organs of one body share a stencil mark; another body has to get a different
  // one.
  for (const own of marks) expect(new Set(own).size).toBe(1);
  expect(marks[0][0]).not.toBe(marks[1][0]);
});

test('bones and organs show once the flesh of a particle is burnt through', () => {
  const { c } = wounded(0);
  c.marks.heat.fill(1);
  c.marks.cons.fill(0.03);
  c.ignite(0, 20);
  c.tickBurn(0.01);
  expect(c.charView).toBeNull();
  c.tickBurn(1);
  play(c.game, 0.05);
  // One for the opaque part of the anatomy, one for its shell.
  expect(c.charView!.meshes).toHaveLength(2);
  expect(c.mats.u.uBonesDrawn.value).toBe(true);
  expectHidden(c, c.charView!);
  c.dispose();
  expect(insides(c)).toHaveLength(0);
});
