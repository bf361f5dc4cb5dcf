/*
 * Strikes trial creatures through impactTrauma, or calls addSquash and openFracture directly, and
 * checks the injuries, wounds and meshes that come of it. All tests share one game and its clock,
 * so each makes its own people and the cleanup takes them away again. Where chance decides, a test
 * pins Math.random, picks a speed at which the odds are certain, or repeats the blow until a miss
 * is next to impossible.
 */
import { Vector3 } from 'three';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { play, TrialCreature, trialGame } from '../creature/trial';
import { WOUND } from '../creature/wounds';
import { B, CUT_TORSO } from '../skeleton/bones';
import { LONG, P } from '../skeleton/particles';
import { addSquash, disposeShards, impactTrauma, openFracture } from './trauma';

const game = trialGame();

afterEach(() => {
  vi.restoreAllMocks();
  for (const c of game.creatures.splice(0)) disposeShards(c); // the world's limit counts them all
});

const person = () => new TrialCreature(game);

interface Hit {
  v: number;
  part: number;
  zone?: string;
  li?: number;
}

/**
 * Passes v as the head's speed too, as if no helmet took anything off. The fracture flag is read
 * before the call, because impactTrauma may break the bone itself.
 */
function hit(c: TrialCreature, { v, part, zone, li = -1 }: Hit): void {
  const head = part === P.HEAD || part === P.FACE;
  impactTrauma(c, v, part, zone ?? null, li, head, v, li >= 0 && c.rag.fractured[li] === 1);
}

const count = (c: TrialCreature, type: string) => c.phys.injuries.filter((i) => i.type === type).length;

// Just under the thresholds: 7.9 against 8 m/s for what presses, 8.5 against 9 for what strikes.
// With 'under' as its zone, 8.5 would already injure.
test.each([
  { what: 'a slow wheel', v: 7.9, zone: 'under' },
  { what: 'a blow', v: 8.5, zone: 'bumper' },
])('$what does no more than bruise', ({ v, zone }) => {
  const c = person();
  for (const part of [P.CHEST, P.PELVIS, P.HEAD, P.HAND_L]) hit(c, { v, part, zone });
  hit(c, { v, part: P.TIB_L, zone, li: LONG.TIBIA_L });
  expect(c.phys.injuries).toHaveLength(0);
});

// At 18 m/s breaking, shattering and piercing have odds of 0.8, 0.65 and 0.7, so twenty contacts
// make each all but certain. Flattening needs no luck: 1 - 5 * 0.04 leaves 0.8 of the limb, below
// the 0.85 that is recorded.
test('a wheel that rolls over a shin and reports it twenty times crushes it once', () => {
  const c = person();
  for (let n = 0; n < 20; n++) hit(c, { v: 18, part: P.TIB_L, zone: 'under', li: LONG.TIBIA_L });
  for (const type of ['crush', 'flattened', 'shattered', 'openfx', 'comminuted']) {
    expect(count(c, type), type).toBe(1);
  }
  expect(c.squash?.map((s) => s.bone)).toEqual([B.SHIN1_L, B.SHIN2_L]);
  // The crush alone leaves 0.55, the shattered bone lowers it to 0.3. Index 0 is the left side.
  expect(c.phys.nerve.peroneal).toEqual([0.3, 1]);
});

describe('heads', () => {
  test('burst under a wheel, and that is death at once', () => {
    const c = person();
    for (let n = 0; n < 2; n++) hit(c, { v: 20, part: P.HEAD, zone: 'under' });
    expect(c.phys).toMatchObject({ dead: true, deathCause: 'crush' });
    expect(count(c, 'skullburst')).toBe(1);
    expect(c.wounds.length).toBe(4);
    expect(c.wounds.some((w) => w.kind === WOUND.HEAD_DEFECT)).toBe(true);
  });

  // Only a shape below 0.95 counts as a dent: 17 m/s gives 1 - 0.035 = 0.965, 19 gives 1 - 0.105 =
  // 0.895. A blow can burst the skull only above 24.
  test.each([
    { what: 'keep their shape', v: 17, flat: 0 },
    { what: 'are dented', v: 19, flat: 1 },
  ])('$what when they strike something at $v m/s', ({ v, flat }) => {
    const c = person();
    hit(c, { v, part: P.HEAD });
    expect(count(c, 'flattened')).toBe(flat);
    expect(c.alive).toBe(true);
  });
});

describe('a trunk', () => {
  // Each pass adds (v - 13) / 8 towards 2.2. At 17 m/s that is 0.5, so the fifth pass reaches 2.5;
  // at 19 it is 0.75, so the third reaches 2.25.
  test.each([
    { v: 17, passes: 5 },
    { v: 19, passes: 3 },
  ])('parts at pass $passes of a wheel at $v m/s', ({ v, passes }) => {
    vi.spyOn(Math, 'random').mockReturnValue(0.99);
    const c = person();
    const sever = vi.spyOn(c, 'sever').mockReturnValue(true);
    for (let n = 1; n <= passes; n++) {
      expect(sever).not.toHaveBeenCalled();
      // These contacts span 0.3 s, within the 0.5 s that count as one pass. The next pass begins
      // 0.7 s after this one did and is counted anew.
      for (let contact = 0; contact < 4; contact++) {
        hit(c, { v, part: P.PELVIS, zone: 'under' });
        game.simTime += 0.1;
      }
      game.simTime += 0.3;
    }
    expect(sever.mock.calls[0][0]).toBe(CUT_TORSO);
  });

  test('under a heavy wheel loses a lung and the heart, and ribs that hold the chest open', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.1);
    const c = person();
    hit(c, { v: 20, part: P.CHEST, zone: 'crush' });
    expect(c.phys.injuries.filter((i) => i.type === 'rupture').map((i) => i.key)).toEqual([
      'a.lung_l',
      'a.heart',
    ]);
    // The burst takes 0.5 from the left lung and the loose ribs 0.3 from both: 1 - 0.5 - 0.3 =
    // 0.2, and 1 - 0.3 = 0.7.
    expect(c.phys.lungL).toBeCloseTo(0.2);
    expect(c.phys.lungR).toBeCloseTo(0.7);
    expect(c.phys.deathCause).toBe('crush');
  });

  test('bursts a liver that a fall had torn before, once', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.1);
    const c = person();
    // Entered directly, so it is missing from the set of burst organs that rupture() consults. The
    // pinned 0.1 then picks index floor(5 * 0.1) = 0, the liver.
    c.phys.addBleed('rupture', 'a.liver', 4, true, null, 1);
    for (let n = 0; n < 2; n++) hit(c, { v: 14, part: P.SPINE, zone: 'under' });
    expect(c.phys.injuries.filter(({ type, key }) => type === 'rupture' && key === 'a.liver')).toHaveLength(
      2,
    );
  });

  test('opens at the belly, on the side of the wheel', () => {
    vi.spyOn(Math, 'random').mockReturnValue(0.1);
    const c = person();
    vi.spyOn(c, 'eviscerate').mockReturnValue(true);
    c.rag.px[3 * P.PELVIS + 2] += 0.2; // driven backwards: struck from the front
    hit(c, { v: 23, part: P.PELVIS });
    expect(count(c, 'evisc')).toBe(1);
    expect(c.wounds[0].rp[2]).toBeGreaterThan(0.09); // on the skin, not on the particle inside
    expect(c.wounds[0].gutted).toBe(true);
  });
});

test('a bone only ever gets flatter, about the centre of the pressure', () => {
  const c = person();
  const centre = new Vector3().fromArray(c.rag.x, 3 * P.CHEST);
  const flatten = (k: number) => addSquash(c, B.CHEST, centre, new Vector3(0, 0, -1), k);
  expect([0.81, 0.8, 0.78, 0.9].map(flatten)).toEqual([true, false, true, false]);
  expect(c.squash).toHaveLength(1);

  // Takes a point into the bone's space, through the squash and back out by the same frame. The
  // cloned matrix only serves as one to fill from rag.frames.
  const drawn = (dx: number, dz: number) => {
    const bone = c.mesh.skeleton.bones[B.CHEST].matrixWorld.clone().fromArray(c.rag.frames, 16 * B.CHEST);
    const p = new Vector3(dx, 0, dz).add(centre).applyMatrix4(bone.clone().invert());
    return p.applyMatrix4(c.squash![0].M).applyMatrix4(bone).sub(centre);
  };
  expect(drawn(0, 0.1).z).toBeCloseTo(0.078);
  expect(drawn(0.1, 0).x).toBeCloseTo(0.1 * (1 + 0.22 * 0.16));
});

describe('open fractures', () => {
  const breakAll = (c: TrialCreature) => c.def.LONG_BONES.map((_, li) => openFracture(c, li));

  test('tear the skin once a bone; four ends stay out', () => {
    const c = person();
    expect(breakAll(c)).toEqual(Array(8).fill(true));
    expect(breakAll(c)).toEqual(Array(8).fill(false));
    expect([count(c, 'openfx'), count(c, 'boneout'), c.wounds.length]).toEqual([8, 4, 8]);
    for (const job of c.game.later) job();
    play(c.game, 0.05);
    const { boundingSphere, skeleton } = c.mesh;
    for (const { mesh } of c.shards!) {
      expect(mesh).toMatchObject({ visible: true, boundingSphere, skeleton });
      expect(mesh.geometry.attributes.skinWeight.count).toBeGreaterThan(10);
    }
    expect(c.rag.fractured).toEqual(new Uint8Array(8).fill(1));
  });

  test('at most 48 ends stick out in the whole world, until a body leaves it', () => {
    // Twelve bodies with four ends each fill the 48, so the thirteenth gets none until the first
    // gives its four back.
    const crowd = Array.from({ length: 13 }, person);
    crowd.forEach(breakAll);
    expect(crowd.map((c) => c.shards?.length)).toEqual([...Array(12).fill(4), 0]);
    const meshes = crowd[0].shards!.map((s) => s.mesh);
    expect(meshes.every((mesh) => mesh.parent)).toBe(true);
    disposeShards(crowd[0]);
    expect(meshes.some((mesh) => mesh.parent)).toBe(false);
    const next = person();
    breakAll(next);
    expect(next.shards).toHaveLength(4);
  });

  test('spare what is off already', () => {
    const c = person();
    c.rag.severed[LONG.TIBIA_L] = 1;
    expect(openFracture(c, LONG.TIBIA_L)).toBe(false);
    expect(c.phys.injuries).toHaveLength(0);
  });
});
