/*
 * Checks the see-through view on trial creatures without drawing a picture: it reads back the
 * damage numbers, mesh visibility and tube matrices that the view would hand to the renderer. The
 * tests change a creature's state by hand, call look() to run one frame of the view, then compare.
 * A hit has to be announced through structVer, since the view rewrites damage only when that
 * counter, the arrest flag or the cut mask has changed.
 */
import { Matrix4, Vector3 } from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { buildAnatomyGeometry } from '../../body/anatomy/shapes/geometry';
import { equipArmor } from '../../body/armor/wear';
import { play, TrialCreature, trialGame } from '../../body/creature/trial';
import { CavityView } from '../../body/insides/cavity-view';
import type { SkinBone } from '../../body/shape/body-def';
import { HUMAN } from '../../body/shape/human-def';
import { P } from '../../body/skeleton/particles';
import { XRay } from './x-ray';

beforeAll(() => {
  // Without finished geometry the view makes no entry for a body, and colours() would return an
  // empty list.
  buildAnatomyGeometry(HUMAN);
});

function seenThrough() {
  const game = trialGame();
  const xray = new XRay(game.world.scene);
  game.xray = xray;
  const c = new TrialCreature(game);
  xray.setEnabled(true, game.creatures);
  const look = () => xray.update(1 / 60, game.creatures);
  // This first frame records the unhurt state, so later changes must get past the check for
  // unchanged damage.
  look();
  return { game, xray, c, look };
}

/**
 * One id may stand for several structures: a thigh bone has two halves, for instance.
 */
const structs = (id: string) => HUMAN.STRUCTS.filter((s) => s.id === id);

/** Organ damage, fracture, bleeding and cut nerve of a structure. */
const colours = (xray: XRay, c: TrialCreature, index: number) =>
  [...(xray.per.get(c)?.mats.data.subarray(4 * index, 4 * index + 4) ?? [])].map((v) => Number(v.toFixed(2)));

// Organ values are 1 - 0.6 * health: a quarter of health gives 1 - 0.15 = 0.85, and an organ
// without a followed health counts as 0.5, which gives 0.7.
test.each([
  { what: 'a grazed thigh bone', id: 'femur_l', seen: [0, 0.35, 0, 0] },
  { what: 'a broken thigh bone', id: 'femur_l', harm: { broken: true }, seen: [0, 1, 0, 0] },
  { what: 'the skull', id: 'skull', seen: [0, 1, 0, 0] },
  {
    what: 'a kidney at a quarter of its health',
    id: 'kidney_l',
    harm: { health: 0.25 },
    seen: [0.85, 0, 0, 0],
  },
  { what: 'an organ that nobody follows', id: 'thyroid', seen: [0.7, 0, 0, 0] },
  { what: 'an artery', id: 'femoral_l', seen: [0.4, 0, 0.8, 0] },
  { what: 'an artery of the dead', id: 'femoral_l', harm: { arrest: true }, seen: [0.4, 0, 0, 0] },
  { what: 'a nerve', id: 'sciatic_l', seen: [0, 0, 0, 1] },
])('$what shows that it was hit', ({ id, harm, seen }) => {
  const { xray, c, look } = seenThrough();
  const [s] = structs(id);
  if (harm?.broken) c.rag.fractured[s.longBone ?? -1] = 1;
  if (harm?.health && s.organ) c.phys.organ[s.organ] = harm.health;
  c.hitStructs.add(s.index);
  c.structVer++;
  look();
  // Set after a frame that already wrote 0.8 for bleeding, and without raising structVer: the
  // change of the flag alone must cause the rewrite to 0.
  if (harm?.arrest) c.phys.cardiacArrest = true;
  look();
  expect(colours(xray, c, s.index)).toEqual(seen);
});

test('what is worn makes way, newcomers are seen through too, and all is as before in the end', () => {
  const { game, xray, c, look } = seenThrough();
  equipArmor(c, 'none', 'police');
  const [{ mesh: vest }] = c.armor!.pieces;
  const hole = new CavityView(c);
  c.cavView = hole;
  const sync = vi.spyOn(hole, 'sync');
  // The view is already on, but vest and cavity came later. A frame would not reach them, because
  // this body already has its entry and its x-ray material; enabling again does.
  xray.setEnabled(true, game.creatures);
  expect(sync).toHaveBeenLastCalledWith(true); // time may stand still, when bodies don't see to it themselves
  const late = new TrialCreature(game, 2);
  look();
  const state = () =>
    [c, late].flatMap((one) => [
      one.mesh.material === one.mats.xray,
      xray.per.get(one)?.anat.visible,
      xray.per.get(one)?.shell.visible,
    ]);
  expect([...state(), vest.visible]).toEqual([true, true, true, true, true, true, false]);

  // three.js raises a texture's version whenever needsUpdate is set, so equal versions mean that
  // no damage was rewritten.
  const written = () => [c, late].map((one) => xray.per.get(one)?.mats.tex.version);
  const before = written();
  for (let i = 0; i < 5; i++) look();
  expect(written()).toEqual(before); // nobody was hurt: nothing goes to the graphics card

  xray.setEnabled(false, game.creatures);
  look();
  expect([...state(), vest.visible]).toEqual([false, false, false, false, false, false, true]);
  const things = game.world.scene.children.length;
  xray.forget(late);
  // The two are the body's inner meshes, one opaque and one for the shell.
  expect(game.world.scene.children).toHaveLength(things - 2);
});

test('the pulse is as strong as the blood pressure, and stops with the heart', () => {
  const { xray, c, look } = seenThrough();
  const pulse = (map: number, arrest = false) => {
    Object.assign(c.phys, { map, cardiacArrest: arrest });
    look();
    return xray.per.get(c)?.mats.u.uBeat.value.y;
  };
  // Full strength is at 80 mmHg: 120 / 80 is clamped to 1, and 40 / 80 gives 0.5.
  expect([pulse(120), pulse(40), pulse(40, true)]).toEqual([1, 0.5, 0]);
});

test('the bullet camera may borrow one body while the view is off', () => {
  const { game, xray, c } = seenThrough();
  xray.setEnabled(false, game.creatures);
  xray.forget(c);
  c.hitStructs.add(structs('skull')[0].index);
  // The entry was forgotten, so a new one is made here. Its version starts at -1, which gets the
  // skull's hit written although structVer was not raised.
  const entry = xray.soloPrep(c);
  expect(entry?.anat.visible).toBe(false);
  expect(colours(xray, c, structs('skull')[0].index)).toEqual([0, 1, 0, 0]);
});

/** Through two bones, so far up each of them, m. */
function addTrack({ channels }: TrialCreature, b0: SkinBone, b1: SkinBone, y: number): void {
  const info = { speed: 1, E: 1, exited: true, hits: [], t: 0 };
  // The ends lie 0.05 m before and behind the bone's axis, which makes a track 0.1 m long.
  const [p0, p1] = [new Float32Array([0, y, 0.05]), new Float32Array([0, y, -0.05])];
  channels.push({ b0, p0, b1, p1, frag: false, info });
}

test('a leg comes off: its bone is red, what ran across the cut is gone, and no track leads to the piece', () => {
  const { game, xray, c, look } = seenThrough();
  const [upper, lower] = HUMAN.CUT_BONES[4];
  addTrack(c, upper, lower, -0.1);
  look();
  expect([xray.chan.count, xray.chan.visible]).toEqual([1, true]);
  for (let i = 0; i < 400; i++) addTrack(c, upper, lower, -0.1);
  look();
  expect(xray.chan.count).toBe(400); // there is room for no more

  const middle = new Vector3().fromArray(c.rag.x, 3 * P.FEM_L);
  c.sever(4, new Vector3(1, 0, 0), 4, middle);
  // The piece needs time to move off: a track between two bones vanishes once it exceeds 1.3 times
  // its rest length plus 0.04 m.
  play(game, 0.6);
  look();
  expect(xray.chan.count).toBe(0);
  for (const half of structs('femur_l')) expect(colours(xray, c, half.index)[1]).toBe(1);
  const fracture = (id: string) => structs(id).map(({ index }) => colours(xray, c, index)[1]);
  expect(fracture('femoral_l')).toContain(-1);
  expect(fracture('femoral_r')).not.toContain(-1);
  expect(fracture('tibial_l')).not.toContain(-1);
});

test('cut off just above the knee, the thigh keeps the vessels and the shots at its middle', () => {
  const { xray, c, look } = seenThrough();
  const [, lower] = HUMAN.CUT_BONES[4]; // begins at mid-shaft
  addTrack(c, lower, lower, -0.03);
  const [hip, knee] = [P.HIP_L, P.KNEE_L].map((i) => new Vector3().fromArray(c.rag.x, 3 * i));
  // The cut lies 85% of the way from hip to knee, below the track, so the upper half of the thigh
  // must take over the track from the lower bone.
  c.sever(4, new Vector3(1, 0, 0), 0, hip.lerp(knee, 0.85));
  look();
  const gone = HUMAN.STRUCTS.filter(({ index }) => colours(xray, c, index)[1] < 0).map(({ id }) => id);
  expect(gone).toEqual(['sciatic_l']); // the only one that also reaches as far as the cut

  const shot = new Matrix4();
  const height = () => {
    look();
    xray.chan.getMatrixAt(0, shot);
    expect(new Vector3().setFromMatrixScale(shot).y).toBeCloseTo(0.1); // as deep as the body
    return new Vector3().setFromMatrixPosition(shot).y;
  };
  const before = height();
  // Lowers the severed piece by 0.3 m. A track still carried by the lower bone would sink with it,
  // but this one must stay at its height.
  for (const i of HUMAN.CUTS[4].piece) c.rag.x[3 * i + 1] -= 0.3;
  c.syncPose();
  expect(height()).toBeCloseTo(before, 2);
});
