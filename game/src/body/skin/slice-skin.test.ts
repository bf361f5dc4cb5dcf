/*
 * Cuts trial creatures apart and checks the skin that is left, both as triangles and as something
 * a ray can hit. One helper counts triangles whose corners follow bones on both sides of a cut;
 * the other shoots a ray into a cut face and tells how far it went. Both read the creature that is
 * made anew before each test, so a cut in one test can't reach the next. The later tests also
 * compare the geometry that bodies share before and after cutting, and the new vertices of two
 * body sizes.
 */
import { Vector3 } from 'three';
import { beforeEach, expect, test } from 'vitest';
import { play, TrialCreature, trialGame } from '../creature/trial';
import type { Wound } from '../creature/wounds';
import { traceShot } from '../health/ballistics';
import { newBallisticsFrame } from '../health/posed-skin';
import type { BodyDef } from '../shape/body-def';
import { HUMAN } from '../shape/human-def';
import { humanScaled } from '../shape/scaled-def';
import { CUT_NECK, CUT_TORSO } from '../skeleton/bones';
import { LONG, P } from '../skeleton/particles';
import { sliceSkin } from './slice-skin';

/**
 * Both helpers below look at this creature, so a test that makes another one has to check that one
 * by itself.
 */
let c: TrialCreature;
beforeEach(() => {
  c = new TrialCreature(trialGame());
});

/** Triangles whose corners hang on both sides of the cut: they would stretch like rubber. */
function spanning(ci: number): number {
  const { BD, def } = c;
  // A whole skin has no BD, and counting 0 for it would let a cut that did nothing pass.
  if (!BD) throw new Error('The skin is still whole.');
  // By bone: whether its last particle belongs to the piece that this cut takes off.
  const isFar = def.BONE_PARTICLES.map((particles) => def.CUTS[ci].piece.includes(particles.at(-1)!));
  let count = 0;
  for (let t = 0; t < BD.tris; t++) {
    const sides = new Set<boolean>();
    for (const v of BD.idx.subarray(3 * t, 3 * t + 3)) {
      // Four bones a vertex. Slots of weight 0 are left out, since the bone they name doesn't move
      // the vertex. A single corner that hangs on both sides is enough to make the triangle count.
      for (let slot = 4 * v; slot < 4 * v + 4; slot++) if (BD.sw[slot] > 0) sides.add(isFar[BD.si[slot]]);
    }
    if (sides.size > 1) count++;
  }
  return count;
}

/** How deep under a cut face a ray straight into it meets the body, m. */
function depthOf(face: Wound): number | undefined {
  const n = c.woundNormal(face, new Vector3());
  // The ray starts 0.3 m outside the face, on its normal, and goes straight back, so a closed face
  // is met at 0.3. An open end would let it run on to something deeper, or to nothing.
  const o = c.woundWorld(face, new Vector3()).addScaledVector(n, 0.3);
  return traceShot(c, o.x, o.y, o.z, -n.x, -n.y, -n.z, 1, 4)?.skin[0].t;
}

test.each([
  { what: 'an upper arm', ci: LONG.HUMERUS_L },
  { what: 'a forearm', ci: LONG.FOREARM_L },
  { what: 'a thigh', ci: LONG.FEMUR_L },
  { what: 'a shin', ci: LONG.TIBIA_L },
  { what: 'the neck', ci: CUT_NECK },
  { what: 'the trunk', ci: CUT_TORSO },
])('$what comes off: no skin stretches across the gap, and a face closes either end', ({ ci }) => {
  expect(c.sever(ci, new Vector3(1, 0, 0.5), 4)).toBe(true);
  expect(spanning(ci)).toBe(0);
  play(c.game, 0.15);
  newBallisticsFrame();
  // One digit means less than 0.05 m off, so 0.25 to 0.35 m passes. A ray that meets nothing gives
  // undefined, which fails.
  for (const face of c.wounds) expect(depthOf(face)).toBeCloseTo(0.3, 1);
});

test('a body can be cut again and again, and the bodies around it stay whole', () => {
  const shared = c.def.BODY.geometry;
  // This has to be a copy: the same array compared with itself would be equal whatever the cuts
  // wrote into it.
  const before = Float32Array.from(shared.attributes.skinIndex.array);
  // The forearm goes before the upper arm that bears it, and from the second cut on the skin is
  // one that has been cut already.
  for (const ci of [LONG.FOREARM_L, LONG.HUMERUS_L, CUT_NECK, CUT_TORSO]) {
    c.sever(ci, null);
    expect(spanning(ci)).toBe(0);
  }
  // Turned back into 16-bit numbers because toEqual also compares the kind of array. Bone numbers
  // are small integers, which floats hold exactly.
  expect(shared.attributes.skinIndex.array).toEqual(Uint16Array.from(before));
  const other = new TrialCreature(c.game);
  expect(other.BD).toBeNull();
  // toBe asks for the very same index object, so a new body must still use the shared one and not
  // an equal copy.
  expect(other.mesh.geometry.index).toBe(shared.index);
});

test('people of any size show the same in a cut', () => {
  const facesOf = (def: BodyDef) => {
    const body = new TrialCreature(c.game, 0, 0, 0, 0, def);
    // The point comes from HUMAN for either size, so both bodies are cut by the same plane in the
    // unscaled rest pose.
    const p = new Vector3().fromArray(HUMAN.REST, 3 * P.FEM_L);
    sliceSkin(body, LONG.FEMUR_L, { p, n: new Vector3(0, -1, 0), t: 0.5 });
    // New vertices stand after those the body had, so what follows the first 3 * verts numbers is
    // what the cut has added.
    return body.BD!.pos.slice(3 * def.BODY.verts);
  };
  // Compared without tolerance: the scaled body must give the same number of new vertices, in the
  // same order and at the same rest coordinates.
  expect(facesOf(humanScaled(1.4))).toEqual(facesOf(HUMAN));
});
