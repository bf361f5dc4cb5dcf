/*
 * Builds bodies without a mind, puts wounds on them at points of the rest pose, and checks the
 * records that `addWound`, `addCavity` and `eviscerate` leave behind. Only the first test lets
 * time run; in the others the body stays as it was built, so hits on the same point really
 * coincide.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { Viscera } from '../insides/viscera';
import { B, CUT_NECK, CUT_TORSO } from '../skeleton/bones';
import { restToWorld } from './bone-space';
import { play, TrialCreature, trialGame } from './trial';
import { WOUND, type Wound, type WoundKind } from './wounds';

afterEach(() => {
  vi.restoreAllMocks();
  // The setting is shared by all tests here: one that fails halfway must not leave it off.
  S.fx.skinHoles = true;
});

const person = () => new TrialCreature(trialGame());

/** A wound at a point of the rest pose, facing forward. */
function woundAt(
  c: TrialCreature,
  bone: number,
  [x, y, z]: number[],
  kind: WoundKind = WOUND.ENTRY,
  extra?: Partial<Wound>,
): Wound {
  // `addWound` takes world coordinates and works its way back to the rest pose, so `rp` ends up at
  // the point given here.
  const [px, py, pz] = restToWorld(c, bone, x, y, z, new Float32Array(3));
  return c.addWound(bone, px, py, pz, 0, 0, 1, kind, 0.004, extra);
}

const BELLY = [0, 1.05, 0.1];

test('a wound rides on its bone while the body falls, and keeps its place on the skin', () => {
  const c = person();
  const w = woundAt(c, B.CHEST, [0.05, 1.3, 0.12]);
  const before = c.woundWorld(w, new Vector3());
  c.setState('fallen');
  play(c.game, 1.5);
  const after = c.woundWorld(w, new Vector3());
  expect(before.y - after.y).toBeGreaterThan(0.5);
  // Elements 12 to 14 of a bone's matrix are its origin.
  const chest = new Vector3().fromArray(c.rag.frames, 16 * B.CHEST + 12);
  expect(after.distanceTo(chest)).toBeLessThan(0.2);
  expect([...w.rp].map((v) => Math.round(100 * v))).toEqual([5, 130, 12]);
  expect(c.woundNormal(w, new Vector3()).length()).toBeCloseTo(1, 4);
});

describe('a body keeps 200 wounds', () => {
  test.each<[string, (i: number) => [WoundKind, Partial<Wound>?], number]>([
    ['the oldest small one goes', (i) => [i < 3 ? WOUND.SLIT : WOUND.FRAGMENT], 3],
    [
      'but no treated one',
      (i) => [WOUND.ENTRY, i === 0 ? { dressed: 'gauze' } : i === 1 ? { tq: true } : {}],
      2,
    ],
    ['the oldest of all when none is small', () => [WOUND.SLIT], 0],
  ])('%s', (_, wound, gone) => {
    const c = person();
    // Slits do not count as small, so three of them are passed over and index 3 goes. With slits
    // alone the search finds nothing, and index 0 goes.
    const first = Array.from({ length: 200 }, (_, i) => woundAt(c, B.CHEST, [0, 1.3, 0.1], ...wound(i)));
    woundAt(c, B.CHEST, [0, 1.3, 0.1]);
    expect(c.wounds).toHaveLength(200);
    expect(first.findIndex((w) => !c.wounds.includes(w))).toBe(gone);
    // Counts every wound ever made: dropping a record does not lower it.
    expect(c.woundCount.torso).toBe(201);
  });
});

test.each([
  { what: 'on a severed forearm bleeds the forearm', cut: 0, bone: B.FORE1_L, piece: true },
  { what: 'on a severed head bleeds the head', cut: CUT_NECK, bone: B.HEAD, piece: true },
  { what: 'on half a trunk still bleeds the body', cut: CUT_TORSO, bone: B.CHEST, piece: false },
])('a wound $what', ({ cut, bone, piece }) => {
  const c = person();
  c.rag.sever(cut);
  const w = woundAt(c, bone, [0, 1.3, 0.1]);
  expect(w.detached).toBe(piece);
  expect(w.budget).toBe(piece ? 25 : undefined);
});

describe('holes that show the inside', () => {
  test('shots 4 cm apart widen one hole, shots 20 cm apart open two', () => {
    const c = person();
    const [a, b, far] = [0, 0.04, 0.2].map((x) => woundAt(c, B.CHEST, [x, 1.3, 0.1]));
    c.addCavity(a, false, 0.03);
    // 0.04 m lies within the reach of 0.03 + 0.015 + 0.03 = 0.075 m, so the hole at `a` grows to
    // 0.0405 and `b` stays an entry. The shot at 0.2 m is out of reach.
    c.addCavity(b, false, 0.03);
    expect([a.kind, b.kind]).toEqual([WOUND.DEFECT, WOUND.ENTRY]);
    expect(a.hole).toBeCloseTo(0.03 + 0.35 * 0.03);
    c.addCavity(far, false, 0.03);
    expect(far.kind).toBe(WOUND.DEFECT);
  });

  test('no hole grows over its limit by hits beside it', () => {
    const c = person();
    c.phys.brainDamage = 1; // or its skull would stay shut
    const head = [0, 1.6, 0.1];
    const first = woundAt(c, B.HEAD, head);
    // The radius goes 0.05, 0.0675, then 0.085 cut to 0.075. From there nothing grows, and each
    // further call returns early.
    for (let i = 0; i < 20; i++) c.addCavity(i ? woundAt(c, B.HEAD, head) : first, true, 0.05);
    expect(first.kind).toBe(WOUND.HEAD_DEFECT);
    expect(first.hole).toBeCloseTo(0.075);
    expect(c.wounds.filter((w) => w.kind === WOUND.HEAD_DEFECT)).toHaveLength(1);
  });

  test('with skin holes off a wound only bleeds; the next hit opens it once they are on', () => {
    const c = person();
    const w = woundAt(c, B.CHEST, [0, 1.3, 0.1]);
    S.fx.skinHoles = false;
    c.addCavity(w, false, 0.04);
    expect(w.kind).toBe(WOUND.ENTRY);
    // The wound is 0.004 m wide already, so only the other 0.036 m of the 0.04 bleed, at 30 ml/s
    // per m.
    expect(c.phys.injuries.at(-1)).toMatchObject({ bleed: expect.closeTo(0.036 * 30), wound: w });
    S.fx.skinHoles = true;
    c.addCavity(w, false, 0.04);
    expect(w.kind).toBe(WOUND.DEFECT);
  });

  test('a wide one in the belly lets the gut out, once', () => {
    // Takes the limit on loops out of the test, so that the wound alone decides.
    vi.spyOn(Viscera, 'canSpawn').mockReturnValue(true);
    const c = person();
    const w = woundAt(c, B.SPINE, BELLY);
    c.addCavity(w, false, 0.025);
    expect(c.viscera).toHaveLength(0);
    // 0.025 m was short of the 0.03 that lets the gut out. At 0.04 the first loop gets 0.5 + 8 *
    // 0.04 = 0.82 m and the second 0.7 of that. Then `gutted` keeps the wider hit from adding
    // more.
    c.addCavity(w, false, 0.04);
    c.addCavity(w, false, 0.06);
    expect(c.viscera.map((loop) => loop.maxLen)).toEqual([expect.closeTo(0.82), expect.closeTo(0.574)]);
    expect(c.phys.organ.intestine).toBeCloseTo(0.6);
    expect(c.eviscerate(woundAt(c, B.CHEST, [0, 1.35, 0.1]), 1)).toBe(false);
  });
});
