/*
 * Builds the human anatomy once from the table of baked meshes, then checks the finished vertices:
 * which structure they belong to, how they pulse, which way they face, and whether they stay
 * inside the skin and clear of their neighbours. Each vertex leads back to its structure through
 * the aStruct attribute. The table and the built anatomy are shared by the tests, so a test that
 * swaps the table has to put it back. The last tests work on capsules directly and check that
 * joined tubes hold together where bones meet.
 */
import { readFile } from 'node:fs/promises';
import type { BufferGeometry } from 'three';
import { beforeAll, expect, test } from 'vitest';
import { yoxiBody } from '../../design/design-body';
import { femaleNpc } from '../../design/person';
import { STANDARD } from '../../design/tables';
import { fittedAnatomy } from '../../insides/fitted-anatomy';
import { HUMAN } from '../../shape/human-def';
import { B } from '../../skeleton/bones';
import type { Field } from '../fields/distances';
import { bladder, gallbladder, kidneyLeft, kidneyRight, stomach, wholeColon } from '../fields/neighbours';
import { heart, liver, lung, spleen } from '../fields/organs';
import { type BakeTable, fromBake, setBake } from '../meshing/baked';
import { bakeKey, sdfSpec } from '../meshing/catalogue';
import { Accumulator, GROUP } from './accumulator';
import { type Capsule, chainBones, chains, isCapsule } from './chains';
import { type AnatomyGeometry, buildAnatomyGeometry } from './geometry';
import { SkinSolid } from './skin-solid';
import { vesselNet } from './vessels';

let table: BakeTable;
let anatomy: AnatomyGeometry;
beforeAll(async () => {
  // The path is relative to the working directory, so the tests have to run from the root of the
  // repository.
  table = JSON.parse(await readFile('game/models/anatomy.json', 'utf8'));
  // Must come before the build: without the table each field falls back to simple shapes, and that
  // result would then be cached for this list of structures.
  setBake(table);
  anatomy = buildAnatomyGeometry(HUMAN);
});

const { STRUCTS } = HUMAN;
/**
 * Works because a structure's index is its place in STRUCTS.
 */
const structOf = ({ attributes }: BufferGeometry, vertex: number) => STRUCTS[attributes.aStruct.getX(vertex)];
const vertices = (geometry: BufferGeometry) =>
  Array.from({ length: geometry.attributes.position.count }, (_, v) => v);
const capsules = (id: string) => STRUCTS.filter((s): s is Capsule => s.id === id && isCapsule(s));

test('everybody shares it, whatever their size', () => {
  // The copy is a new definition but holds the same STRUCTS array, which is the key of the cache;
  // hence the very same object.
  expect(buildAnatomyGeometry({ ...HUMAN })).toBe(anatomy);
  expect(anatomy.heart.map((x) => Number(x.toFixed(4)))).toEqual([0.017, 1.295, 0.033]);
});

test('each modelled organ and bone has a mesh in the table that fits', () => {
  const keys = STRUCTS.flatMap((s) => {
    if (!s.sdf) return [];
    const spec = sdfSpec(s.sdf, s);
    const key = bakeKey(s.sdf, s, spec);
    // A structure whose mesh does not fit drops out here, so its key is missing below.
    return fromBake(key, spec) ? [key] : [];
  });
  // Equality works both ways: no key of the table is left without a structure, and the keys stand
  // in the order in which the structures first use them.
  expect([...new Set(keys)]).toEqual(Object.keys(table));
  expect(Object.keys(table)).toHaveLength(16);
  expect(Object.keys(table)).toContain('lung:-1:0.0044:1900:-0.15,1.12,-0.115:0,1.51,0.1');
});

test('blood reaches the feet after the chest, and the heart beats hardest', () => {
  const { aPulse } = anatomy.opaque.attributes;
  const pulse = (id: string) => {
    // The first vertex stands for the structure. That is enough for the strength, which is the
    // same all over it, while the distance holds for that vertex only.
    const v = vertices(anatomy.opaque).find((i) => structOf(anatomy.opaque, i).id === id)!;
    return [aPulse.getX(v), aPulse.getY(v)];
  };
  const strengths = ['heart', 'aorta', 'vena_cava', 'liver', 'femur_l', 'sciatic_l'].map(
    (id) => pulse(id)[0],
  );
  // Rounded because 0.3 and 0.15 come back from 32-bit floats slightly off.
  expect(strengths.map((x) => Number(x.toFixed(2)))).toEqual([2, 1, 0.3, 0.15, 0, 0]);
  expect(pulse('tibial_l')[1]).toBeGreaterThan(0.7);
  expect(pulse('aorta')[1]).toBeLessThan(0.1);
});

test('every structure is drawn, in its group, and faces outward', () => {
  const { opaque, shell } = anatomy;
  // Collects the structure objects, not their ids, so each of several capsules with one id needs a
  // vertex of its own.
  const drawn = new Set([opaque, shell].flatMap((g) => vertices(g).map((v) => structOf(g, v))));
  expect(STRUCTS.filter((s) => !drawn.has(s)).map((s) => s.id)).toEqual([]);
  expect([...new Set(vertices(shell).map((v) => structOf(shell, v).id))]).toEqual(['skull', 'diaphragm']);
  for (const geometry of [opaque, shell]) {
    const { position: p, normal: n } = geometry.attributes;
    const triangles = geometry.index!;
    let against = 0;
    for (let t = 0; t < triangles.count; t += 3) {
      const [a, b, c] = [0, 1, 2].map((k) => triangles.getX(t + k));
      const u = [p.getX(b) - p.getX(a), p.getY(b) - p.getY(a), p.getZ(b) - p.getZ(a)];
      const v = [p.getX(c) - p.getX(a), p.getY(c) - p.getY(a), p.getZ(c) - p.getZ(a)];
      const facing =
        (u[1] * v[2] - u[2] * v[1]) * (n.getX(a) + n.getX(b) + n.getX(c)) +
        (u[2] * v[0] - u[0] * v[2]) * (n.getY(a) + n.getY(b) + n.getY(c)) +
        (u[0] * v[1] - u[1] * v[0]) * (n.getZ(a) + n.getZ(b) + n.getZ(c));
      // The same product that decided the winding, but from values read back as 32-bit floats; the
      // small margin keeps rounding on slivers from counting.
      if (facing < -1e-8) against++;
    }
    expect(against).toBe(0);
  }
});

test('without the table of meshes every part of an organ has a simple shape', () => {
  setBake({});
  // The copied list is a new key for the cache. With the original one the anatomy built earlier
  // would come back and nothing would be tested.
  const { opaque, shell } = buildAnatomyGeometry({ ...HUMAN, STRUCTS: [...STRUCTS] });
  // Put back before the checks, so that a failure here does not leave later tests without meshes.
  setBake(table);
  const drawn = new Set([opaque, shell].flatMap((g) => vertices(g).map((v) => structOf(g, v))));
  expect(STRUCTS.filter((s) => !drawn.has(s)).map((s) => s.id)).toEqual([]);
});

test.each([
  { who: 'a man' },
  { who: 'a woman', design: femaleNpc(3).yoxi!.data },
  { who: 'a heavy woman', design: { ...STANDARD, sex: 1, weight: 1 } },
  { who: 'a heavy man', design: { ...STANDARD, weight: 1 } },
  { who: 'a thin man', design: { ...STANDARD, weight: 0 } },
])('of $who, nothing reaches out of the skin', ({ design }) => {
  // Without a design the body is the standard one, the same that the anatomy was built for.
  const skin = new SkinSolid(design ? { ...HUMAN, BODY: yoxiBody(design) } : HUMAN);
  const out = new Set<string>();
  for (const geometry of fittedAnatomy(anatomy, design)) {
    const { position } = geometry.attributes;
    for (const v of vertices(geometry)) {
      const [x, y, z] = [position.getX(v), position.getY(v), position.getZ(v)];
      const { id, bone } = structOf(geometry, v);
      if (skin.holds(x, y, z)) continue;
      const gate = skin.nearest(x, y, z, bone);
      // A vertex outside may still lie within 2 mm of the nearest skin, or 5 mm once the anatomy
      // is fitted to a design. No nearest point at all counts as out.
      if (!gate || Math.hypot(gate.x - x, gate.y - y, gate.z - z) > (design ? 0.005 : 0.002)) out.add(id);
    }
  }
  expect([...out]).toEqual([]);
});

test('organs leave each other room', () => {
  // Negative inside, like the other fields. Taking x without its sign makes one sphere serve for
  // both eyes: at x = 0.031 or -0.031, y = 1.66, z = 0.08 the value is -0.02.
  const eye: Field = (x, y, z) => Math.hypot(Math.abs(x) - 0.031, y - 1.66, z - 0.08) - 0.02;
  const neighbours: Record<string, Field[]> = {
    brain: [eye],
    heart: [lung(1), lung(-1), liver],
    liver: [stomach, kidneyRight, gallbladder, lung(-1)],
    spleen: [stomach, kidneyLeft, lung(1)],
    intestine: [wholeColon, stomach, bladder],
    diaphragm: [heart, liver, spleen, lung(1), lung(-1)],
  };
  const overlaps: string[] = [];
  for (const geometry of [anatomy.opaque, anatomy.shell]) {
    const { position } = geometry.attributes;
    for (const v of vertices(geometry)) {
      const { id } = structOf(geometry, v);
      const at = [position.getX(v), position.getY(v), position.getZ(v)] as const;
      neighbours[id]?.forEach((field, i) => {
        // Half a millimetre of overlap is let through. The number names the neighbour by its place
        // in the list, so "liver 1" means the right kidney.
        if (field(...at) < -0.0005) overlaps.push(`${id} ${i}`);
      });
    }
  }
  expect([...new Set(overlaps)]).toEqual([]);
});

test('a cut hides what crosses it: vessels of that limb, no bones', () => {
  const cut = HUMAN.CUT_BONES.findIndex(([stump]) => stump === B.THIGH1_L);
  // Each cut has the bit of its place in CUT_BONES, so cut 3 is tested with 8.
  const crossing = STRUCTS.filter(({ index }) => anatomy.cross[index] & (1 << cut));
  expect([...new Set(crossing.map(({ id }) => id))]).toEqual([
    'femoral_l',
    'femoral_v_l',
    'saphenous_l',
    'sciatic_l',
  ]);
  const { aCross } = anatomy.opaque.attributes;
  const v = vertices(anatomy.opaque).find((i) => structOf(anatomy.opaque, i).id === 'sciatic_l')!;
  // Equality, not a bit test: the nerve crosses this cut and no other.
  expect(aCross.getX(v)).toBe(1 << cut);
});

test.each([
  { limb: 'leg', parts: /^(femoral|popliteal|tibial|tibial_a)_l$/ },
  { limb: 'arm', parts: /^(subclavian|axillary|brachial|radial|ulnar)_l$/ },
])('a bent $limb keeps its arteries whole', ({ parts }) => {
  const list = STRUCTS.filter((s): s is Capsule => parts.test(s.id) && isCapsule(s));
  const g = new Accumulator();
  // The net is built only as the generator runs, so the empty loop drives it to its end.
  for (const _ of vesselNet(g, list));
  expect(g.groups.every((group) => group === GROUP.VESSEL)).toBe(true);
  // Where a ring's middle goes when each bone takes what hangs on it somewhere else
  const middle = (ring: number[]) => {
    const sum = [0, 0, 0];
    for (const v of ring) {
      const { bone, bone2 = 0, w2 = 0 } = g.tissues[v];
      // Bone number n shifts everything by n times (1, 2, 3), so rings with different weights come
      // apart. Bones 4 and 6 at half each give 5 from either side of the joint, and the middles
      // agree.
      const moved = (1 - w2) * bone + w2 * bone2;
      for (let k = 0; k < 3; k++) sum[k] += (g.positions[3 * v + k] + (k + 1) * moved) / ring.length;
    }
    return sum.map((x) => Number(x.toFixed(5)));
  };
  const sides = 6;
  // Bonds are pairs of vertices, one from each of the two rings that meet. A joint of six sides
  // takes 12 entries, and n capsules in a row have n - 1 joints.
  expect(g.bonds).toHaveLength(2 * sides * (list.length - 1));
  for (let i = 0; i < g.bonds.length; i += 2 * sides) {
    const joint = g.bonds.slice(i, i + 2 * sides);
    expect(middle(joint.filter((_, at) => at % 2 === 0))).toEqual(
      middle(joint.filter((_, at) => at % 2 === 1)),
    );
  }
});

test('capsules in any order make one spine, which bends between its bones', () => {
  const spine = ['spine_c', 'spine_t', 'spine_l'].flatMap(capsules);
  // Starts in the middle, so the chain has to grow at both ends, and capsule 3 can join only after
  // 2 has.
  const mixed = [1, 3, 2, 0, 4].map((i) => spine[i]);
  for (const list of [spine, spine.toReversed(), mixed]) {
    const [chain, ...more] = chains(list);
    expect(more).toEqual([]);
    expect(chain.segs).toEqual(spine);
    expect(chainBones(chain, 0, 0.5)).toEqual({ bone: B.NECK });
    // The end of one segment and the start of the next are the same point, so both must give half
    // to each bone, with the two names swapped. The middle of a segment follows its own bone
    // alone.
    expect(chainBones(chain, 0, 1)).toEqual({ bone: B.NECK, bone2: B.CHEST, w2: 0.5 });
    expect(chainBones(chain, 1, 0)).toEqual({ bone: B.CHEST, bone2: B.NECK, w2: 0.5 });
  }
});
