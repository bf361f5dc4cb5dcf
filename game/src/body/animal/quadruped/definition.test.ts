/*
 * Tests both sizes of animal as finished definitions: their counts and distances, what lies under
 * the skin, shots, cuts, a limp fall and the frames of a folding leg. Most shots take one path:
 * atRest or lying gives a body, aside turns a structure's place in its bone into a ray, and
 * traceShot follows that ray. The definitions are built once and shared by the tests, so whatever
 * moves particles or frames has to work on its own copy.
 */
import { Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { KIND } from '../../anatomy/structures';
import { play, TrialCreature, trialGame } from '../../creature/trial';
import { newBallisticsFrame, type TracedBody, traceShot } from '../../health/ballistics';
import { limpBody, run, trialWorld } from '../../ragdoll/trial';
import { NO_CUT, REGION } from '../../shape/regions';
import { add, cross, dot, scale, sub, type Vec3 } from '../../shape/vectors';
import { QUAD } from './definition';
import { LEGS, Q, restDist } from './particles';

/**
 * Object.values runs both getters, so both animals are built here, before the first test starts.
 */
const KINDS = Object.values(QUAD).map((def) => ({ kind: def.kind, def }));
type Def = (typeof KINDS)[number]['def'];

describe.each(KINDS)('$kind', ({ def }) => {
  test('has the counts that the solver and the x-ray were made for', () => {
    const { NP, NC, NSEG, SELF_PAIRS, NB, CUTS, STRUCTS } = def;
    // The 77 constraints are 19 of the trunk, 10 of the head, 8 of tail and paws, 8 bends and 4
    // for each of 8 long bones. The 26 bones are 6 of trunk, head and tail and 5 for each leg.
    // SELF_PAIRS is flat, two entries to a pair.
    expect([NP, NC, NSEG, SELF_PAIRS.length / 2, NB, CUTS.length, STRUCTS.length]).toEqual([
      32, 77, 34, 112, 26, 9, 267,
    ]);
  });

  test('stands at rest within all its distances, and weighs 1.146 times its nominal mass', () => {
    const { NC, C_A, C_B, C_MIN, C_MAX, REST } = def;
    for (let c = 0; c < NC; c++) {
      const [a, b] = [3 * C_A[c], 3 * C_B[c]];
      const length = Math.hypot(REST[a] - REST[b], REST[a + 1] - REST[b + 1], REST[a + 2] - REST[b + 2]);
      expect(length, `constraint ${c}`).toBeGreaterThan(C_MIN[c] - 1e-5);
      expect(length, `constraint ${c}`).toBeLessThan(C_MAX[c] + 1e-5);
    }
    expect(def.MASS.reduce((sum, m) => sum + m) / def.mass).toBeCloseTo(1.146, 4);
  });

  test('carries everything inside it under its skin', () => {
    const outside = def.STRUCTS.filter(({ a, b }) => !isInside(def, a) || (b && !isInside(def, b)));
    expect(outside.map(({ id }) => id)).toEqual([]);
  });

  test.each([
    { what: 'behind the shoulder', meets: ['heart'], at: 'heart' },
    { what: 'through the head', meets: ['skull', 'brain'], at: 'brain' },
    { what: 'behind the ribs', meets: ['liver'], at: 'liver', gut: true },
    { what: 'into the loins', meets: ['kidney_r', 'kidney_l'], at: 'kidney_r' },
    { what: 'into the belly', meets: ['intestine'], at: 'intestine', gut: true },
    { what: 'through a foreleg', meets: ['foreleg_r'], at: 'foreleg_r' },
    { what: 'through a thigh', meets: ['hindleg_r'], at: 'hindleg_r' },
  ])(
    'a shot from the right $what meets $meets, and only the belly lets the gut out',
    ({ meets, at, gut = false }) => {
      for (const c of [atRest(def), lying(def)]) {
        const { from, way } = aside(c, at);
        const hits = traceShot(c, ...from, ...way, 10, 200)?.hits.map(({ s }) => s.id) ?? [];
        for (const id of meets) expect(hits).toContain(id);
      }
      // The gut is tested at rest only, because gutAt compares the point with limits taken from
      // the rest pose.
      const { from, way } = aside(atRest(def), at);
      const { t } = traceShot(atRest(def), ...from, ...way, 10, 200)!.skin[0];
      const [x, y, z] = add(from, scale(way, t));
      expect(def.gutAt?.({ x, y, z })).toBe(gut);
    },
  );

  test('a shot beside it meets nothing, one into a leg bone can break it', () => {
    newBallisticsFrame();
    const c = atRest(def);
    expect(traceShot(c, -3, def.size.H * 0.3, 0, 1, 0, 0, 10, 60)).toBeNull(); // under the belly, between the legs
    const { from, way } = aside(c, 'hindleg_r');
    const bone = traceShot(c, ...from, ...way, 10, 60)?.hits.find(({ s }) => s.kind === KIND.BONE);
    expect(bone?.s.longBone).toBe(5);
  });

  test('a leg that is cut off shows flesh on both faces', () => {
    const c = new TrialCreature(trialGame(), 0, 0, 0, 0, def);
    c.sever(4, null);
    const { aReg, color } = c.mesh.geometry.attributes;
    const flesh = Array.from({ length: aReg.count }, (_, v) => v).filter(
      (v) => aReg.getX(v) === REGION.FLESH,
    );
    expect(flesh.length).toBeGreaterThan(20);
    // Flesh, 0x7a1612, is far redder than it is green; brown fur such as 0x5b4331 would fail this.
    for (const v of flesh) expect(color.getX(v)).toBeGreaterThan(3 * color.getY(v));
  });

  // Cuts 0 to 7 stand in the order of the long bones they part, so ci serves as an index to both.
  // The neck, cut 8, has no long bone.
  test.each([0, 1, 2, 3, 4, 5, 6, 7])('cut %i throws off the paw below it, and no other', (ci) => {
    const game = trialGame();
    const c = new TrialCreature(game, 0, 0, 0, 0, def);
    const own = LEGS.findIndex((chain) => chain.some((i) => i === def.LONG_BONES[ci].dist));
    c.sever(ci, new Vector3(0, 0, 1), 6);
    play(game, 0.4);
    // A leg counts as thrown off once its paw is over 1.2 times as far from the leg's root as at
    // rest.
    const off = LEGS.map(
      (chain) => restDist(c.rag.x, chain[0], chain[5]) > 1.2 * restDist(def.REST, chain[0], chain[5]),
    );
    expect(off).toEqual([0, 1, 2, 3].map((leg) => leg === own));
  });

  test('a limp body falls and comes to rest on the ground, in one piece', () => {
    const body = limpBody(trialWorld(), { height: 0.4, roll: 0.4 }, def);
    run([body], 4);
    // Coordinates lie as x, y, z in turn, so k % 3 === 1 picks the heights.
    const high = Math.max(...[...def.REST.keys()].filter((k) => k % 3 === 1).map((k) => body.x[k]));
    expect(high).toBeLessThan(0.75 * def.size.H);
    const before = body.x.slice();
    run([body], 0.5);
    expect(Math.max(...before.map((x, k) => Math.abs(x - body.x[k])))).toBeLessThan(0.03);
  });
});

test('a leg that folds under the body does not wring its skin', () => {
  const def = QUAD.animal_l;
  const x = def.REST.slice();
  const frames = new Float32Array(16 * def.NB);
  const zt = new Float32Array(3 * def.NB);
  // The whole foreleg swings forwards and up about its shoulder.
  for (let degrees = 0; degrees <= 100; degrees += 10) {
    const [sin, cos] = [Math.sin((degrees * Math.PI) / 180), Math.cos((degrees * Math.PI) / 180)];
    for (const i of [Q.HUM_L, Q.ELB_L, Q.RAD_L, Q.WRI_L, Q.FPAW_L]) {
      // Offsets come from REST and not from x, so the steps of ten degrees do not add up. A point
      // 1 m straight below the shoulder has y = -1, z = 0, and at 90 degrees lands at y = 0, z =
      // 1, level with it and in front.
      const [y, z] = [1, 2].map((k) => def.REST[3 * i + k] - def.REST[3 * Q.SHO_L + k]);
      x[3 * i + 1] = def.REST[3 * Q.SHO_L + 1] + y * cos + z * sin;
      x[3 * i + 2] = def.REST[3 * Q.SHO_L + 2] + z * cos - y * sin;
    }
    def.computeFrames(x, frames, zt);
    for (let k = 0; k < 5; k++) {
      // The x component of the bone's left axis: above 0.95, it stays within about 18 degrees of
      // the animal's left.
      const left = frames[16 * def.LEGB(0, k)];
      expect(left, `bone ${k} at ${degrees} degrees`).toBeGreaterThan(0.95);
    }
  }
});

const atRest = (def: Def): TracedBody => ({ def, rag: { frames: def.REST_FRAMES.slice() }, cutMask: 0 });

function lying(def: Def): TracedBody {
  const rag = limpBody(trialWorld(), { height: 0.3, roll: 0.5, heading: 1 }, def);
  run([rag], 2);
  // Brings the frames in line with where the run left the particles, as aside reads its ray from
  // them.
  rag.updateFrames();
  return { def, rag, cutMask: 0 };
}

/** From 2 m to the animal's own right towards the first structure of that name. */
function aside({ def, rag: { frames } }: TracedBody, id: string): { from: Vec3; way: Vec3 } {
  newBallisticsFrame();
  const s = def.STRUCTS.find((struct) => struct.id === id)!;
  const o = 16 * s.bone;
  // A structure with a single point has no lb, and its middle is that point.
  const middle = [0, 1, 2].map((k) => (s.la[k] + (s.lb ?? s.la)[k]) / 2);
  // Each frame is 16 numbers by columns: three axes at 0, 4 and 8, then the origin at 12. The sum
  // carries the middle from the bone's own axes into the world.
  const at = [0, 1, 2].map(
    (k) => frames[o + 12 + k] + middle.reduce((sum, m, j) => sum + m * frames[o + 4 * j + k], 0),
  );
  // The first axis points to the animal's left, so a ray along it comes from the right, even when
  // the body lies turned.
  const way: Vec3 = [frames[o], frames[o + 1], frames[o + 2]];
  return { from: [at[0] - 2 * way[0], at[1] - 2 * way[1], at[2] - 2 * way[2]], way };
}

/** More entries than exits lie on a ray that leaves the point. */
function isInside({ BODY: { pos, idx, triCut } }: Def, p: Vec3): boolean {
  const [rx, ry, rz] = [0.13, 0.94, 0.31]; // a ray that meets no edge
  const [x, y, z] = p;
  /** On which side of the ray an edge passes. */
  const side = (i: number, j: number): number => {
    // The sign of (a x b) . r, with both ends taken from the point.
    const [a, b] = [3 * idx[i], 3 * idx[j]];
    const [ax, ay, az] = [pos[a] - x, pos[a + 1] - y, pos[a + 2] - z];
    const [bx, by, bz] = [pos[b] - x, pos[b + 1] - y, pos[b + 2] - z];
    return (ay * bz - az * by) * rx + (az * bx - ax * bz) * ry + (ax * by - ay * bx) * rz;
  };
  const corner = (k: number): Vec3 => sub([pos[3 * idx[k]], pos[3 * idx[k] + 1], pos[3 * idx[k] + 2]], p);
  let depth = 0;
  for (let t = 0; t < triCut.length; t++) {
    if (triCut[t] !== NO_CUT) continue;
    const facing = Math.sign(side(3 * t, 3 * t + 1));
    // The ray passes through a triangle only if it has all three edges on the same side.
    if (side(3 * t + 1, 3 * t + 2) * facing <= 0 || side(3 * t + 2, 3 * t) * facing <= 0) continue;
    const [a, b, c] = [corner(3 * t), corner(3 * t + 1), corner(3 * t + 2)];
    // Crossings are summed with their sign instead of counted odd or even, so a point within two
    // overlapping closed parts scores 2 and still counts as inside.
    if (dot(cross(sub(b, a), sub(c, a)), a) * facing > 0) depth += facing; // ahead
  }
  return depth > 0;
}
