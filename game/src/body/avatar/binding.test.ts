// An avatar on a body, without the game around it.

import { Box3, type SkinnedMesh, Triangle, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { testAvatar, VERSIONS, type Version } from '../../../../tools/avatars/test-avatar';
import { openBlankPage } from '../../../../tools/setup/blank-page';

// Must run before the modules below are loaded. Static imports would be evaluated ahead of it, so
// everything from here on is imported with await instead.
openBlankPage('');
const { writeModel } = await import('../../../../tools/assets/model-file');
const { BufferGeometry, Float32BufferAttribute, Texture } = await import('three');
const { TrialCreature, trialGame } = await import('../creature/trial');
const { particleAt } = await import('../health/rest-places');
const { REGION } = await import('../shape/regions');
const { B } = await import('../skeleton/bones');
const { P, restPoint } = await import('../skeleton/particles');
const { cutSides } = await import('../skin/cut-sides');
const { strongest } = await import('./body-surface');
const { parseVRM, disposeVRM, meshesOf, materialsOf } = await import('./parse');
const { VRMSkin } = await import('./vrm-skin');

/**
 * The bytes are made once, before the first test, and shared by all tests; each call of read()
 * parses them anew.
 */
const files = new Map(
  await Promise.all(
    VERSIONS.map(async (version) => [version, Uint8Array.from(await testAvatar(version))] as const),
  ),
);
const read = (version: Version, key = '') => parseVRM(files.get(version) ?? new Uint8Array(), key);

type Body = InstanceType<typeof TrialCreature>;
type Skin = InstanceType<typeof VRMSkin>;

/**
 * The short way to dress a body: unlike attachVRM() it neither replaces an earlier avatar nor
 * takes off armour. The avatar is handed to the body only after build(), and place() then brings
 * it to where the body is.
 */
async function wear(c: Body, version: Version = '1'): Promise<Skin> {
  const skin = new VRMSkin(c, await read(version));
  await skin.build();
  c.vrm = skin;
  place(c);
  return skin;
}

/**
 * drawn() multiplies by matrixWorld, which three.js refreshes only on request or when it renders.
 * Call this after moving particles and before measuring.
 */
function place(c: Body): void {
  c.post(0);
  c.world.scene.updateMatrixWorld();
}

/**
 * A name that is not found gives the first mesh instead of an error, so a misspelt name measures
 * the wrong thing.
 */
const meshOf = ({ meshes }: Skin, name: string): SkinnedMesh =>
  meshes.find((mesh) => mesh.name === name) ?? meshes[0];

/**
 * getVertexPosition() applies the morph targets and the bones on the CPU, so this is the place on
 * the screen, in world space, and not the one in the file.
 */
const drawn = (mesh: SkinnedMesh, v: number) =>
  mesh.getVertexPosition(v, new Vector3()).applyMatrix4(mesh.matrixWorld);

/** The lowest and the highest coordinate of a mesh as it is drawn. */
function extent(mesh: SkinnedMesh, axis: 'x' | 'y' | 'z'): [number, number] {
  const values = Array.from(
    { length: mesh.geometry.attributes.position.count },
    (_, v) => drawn(mesh, v)[axis],
  );
  return [Math.min(...values), Math.max(...values)];
}

test.each(VERSIONS)(
  'version %s: it stands on the floor with hanging arms and looks ahead',
  async (version) => {
    const c = new TrialCreature(trialGame());
    const skin = await wear(c, version);
    // The scale brings a hip at 0.8 in the file to the height of the body's own: a hip at 0.92 m
    // would give 1.15.
    expect(skin.scale).toBeCloseTo(restPoint(P.HIP_L)[1] / 0.8, 3);
    const [sole] = extent(meshOf(skin, 'ShoesMesh'), 'y');
    expect(Math.abs(sole)).toBeLessThan(0.03);
    const [, nose] = extent(meshOf(skin, 'BodyMesh'), 'z');
    expect(nose).toBeGreaterThan(0.1);

    // Hair covers the crown, glasses sit before the eyes, and the mouth opens downwards
    const [, crown] = extent(meshOf(skin, 'BodyMesh'), 'y');
    const [, top] = extent(meshOf(skin, 'HairMesh'), 'y');
    expect(top - crown).toBeGreaterThan(0);
    expect(top - crown).toBeLessThan(0.03);
    // A second, unfitted reading of the same file. The fitted hair must be as tall as this one
    // times the scale, to within 5 mm, so it may be moved and scaled but not stretched.
    const asRead = meshesOf((await read(version)).scene).find(({ name }) => name === 'HairMesh')!;
    asRead.geometry.computeBoundingBox();
    const { min, max } = asRead.geometry.boundingBox!;
    expect(top - extent(meshOf(skin, 'HairMesh'), 'y')[0]).toBeCloseTo(skin.scale * (max.y - min.y), 2);
    const [, collar] = extent(meshOf(skin, 'SuitMesh'), 'y');
    expect(Math.abs(collar - restPoint(P.NECK)[1])).toBeLessThan(0.02);
    const face = meshOf(skin, 'FaceMesh');
    const [chin, brow] = extent(face, 'y');
    const glasses = new Box3().setFromObject(skin.worn[0]);
    expect(glasses.min.y).toBeGreaterThan(chin);
    expect(glasses.max.y).toBeLessThan(brow + 0.01);
    expect(glasses.max.z).toBeGreaterThan(extent(face, 'z')[1]);
    // The exact comparison works because chin came from the same calculation and nothing has moved
    // since. The number of the vertex is kept, as its place will change when the mouth opens.
    const lip = Array.from({ length: face.geometry.attributes.position.count }, (_, v) => v).find(
      (v) => drawn(face, v).y === chin,
    )!;
    const { z } = drawn(face, lip);
    // Without an expression manager both calls are skipped, and the next check fails because the
    // chin has not moved.
    skin.em?.setValue('aa', 1);
    skin.em?.update();
    expect(chin - extent(face, 'y')[0]).toBeGreaterThan(0.01);
    expect(drawn(face, lip).z - z).toBeGreaterThan(0.004); // forwards
    // The upper edge has to stay where it was: opening the mouth must not shift the whole face.
    expect(extent(face, 'y')[1]).toBeCloseTo(brow, 3);

    // The left hand hangs beside the left hip
    const body = meshOf(skin, 'BodyMesh');
    // The indices are already those of the game's skeleton, hence the comparison with B. Only the
    // first influence of each vertex is looked at.
    const { skinIndex } = body.geometry.attributes;
    const hand = Array.from({ length: skinIndex.count }, (_, v) => v).filter(
      (v) => skinIndex.getX(v) === B.HAND_L,
    );
    // Without this the loop below would pass on an empty list.
    expect(hand.length).toBeGreaterThan(50);
    for (const v of hand)
      expect(drawn(body, v).distanceTo(new Vector3(...restPoint(P.WRI_L)))).toBeLessThan(0.25);
  },
);

test('sleeves bend where a broken bone does, in the middle of its shaft alone', async () => {
  const skin = await wear(new TrialCreature(trialGame()));
  const { si, sw, pos } = skin.geos.find(({ meshes }) => meshes[0].name === 'SuitMesh')!;
  const [shoulder, elbow] = [restPoint(P.SHO_L)[1], restPoint(P.ELB_L)[1]];
  const blended: number[] = [];
  for (let v = 0; v < pos.length / 3; v++) {
    // strongest() returns the first of equals, so a tie with the first influence passes too.
    expect(strongest(sw, v)).toBe(0); // only the first bone wrings the skin with the hand
    // Bones that hold 2% or less of a vertex are not counted as holding it.
    const held = [0, 1, 2, 3].filter((k) => sw[4 * v + k] > 0.02).map((k) => si[4 * v + k]);
    if (held.includes(B.UPARM1_L) && held.includes(B.UPARM2_L)) {
      // How far down the upper arm the vertex lies, by height alone: 0 at the shoulder, 1 at the
      // elbow. With these at 1.4 and 1.1 m, a vertex at 1.25 m gives 0.5.
      blended.push((shoulder - pos[3 * v + 1]) / (shoulder - elbow));
    }
  }
  expect(blended.length).toBeGreaterThan(10);
  expect(Math.min(...blended)).toBeGreaterThan(0.35);
  expect(Math.max(...blended)).toBeLessThan(0.65);
});

test('wounds find the same spot on its clothes; hair ends and eyes take none', async () => {
  const c = new TrialCreature(trialGame());
  const skin = await wear(c);
  const { pos, regionArr, geometry } = c.def.BODY;
  const corner = new Vector3();
  const out = new Vector3();
  /** m from the plane that touches the body beside p. */
  const offBody = (p: Vector3) => {
    let nearest = 0;
    let least = Number.POSITIVE_INFINITY;
    for (const [v, region] of regionArr.entries()) {
      // Vertices on the faces of cuts get the least distance so far, which is never less than
      // itself, so they cannot become the nearest.
      const d = region < REGION.FLESH ? corner.fromArray(pos, 3 * v).distanceTo(p) : least;
      if (d < least) [nearest, least] = [v, d];
    }
    out.fromBufferAttribute(geometry.attributes.normal, nearest);
    // The distance along the normal, not to the vertex itself: a point that slid sideways over the
    // skin still counts as touching it.
    return Math.abs(
      corner
        .fromArray(pos, 3 * nearest)
        .sub(p)
        .dot(out),
    );
  };
  const mean = (name: string, attribute: 'position' | 'aQuvRest', from: (y: number) => boolean) => {
    const { attributes } = meshOf(skin, name).geometry;
    const away: number[] = [];
    // Every seventh vertex will do, since offBody() walks through the whole body for each.
    for (let v = 0; v < attributes.position.count; v += 7) {
      // The height is taken from position whichever attribute is measured, so both means are over
      // the same vertices.
      if (from(attributes.position.getY(v)))
        away.push(offBody(new Vector3().fromBufferAttribute(attributes[attribute], v)));
    }
    // If no vertex was chosen this is NaN, which fails the comparison below instead of passing it.
    return away.reduce((sum, d) => sum + d, 0) / away.length;
  };
  const belly = (y: number) => y > 1 && y < 1.3;
  // The spot where wounds are looked up has to lie at least five times closer to the body than the
  // cloth itself: for cloth 5 cm off, less than 1 cm.
  expect(mean('SuitMesh', 'aQuvRest', belly)).toBeLessThan(0.2 * mean('SuitMesh', 'position', belly));
  for (const name of ['HairMesh', 'FaceMesh']) {
    const { position, aQuvRest, aReg } = meshOf(skin, name).geometry.attributes;
    expect(new Set(aReg.array)).toEqual(new Set([name === 'HairMesh' ? REGION.HAIR : REGION.EYES]));
    // All of the face mesh, but only the low ends of the hair; hair near the scalp may be moved
    // onto the body.
    const low = Array.from(aReg.array, (_, v) => v).filter(
      (v) => name === 'FaceMesh' || position.getY(v) < 1.35,
    );
    for (const v of low) expect(aQuvRest.getX(v)).toBe(position.getX(v));
  }
});

test('blood on an arm stays off the leg beside it and off the hair', async () => {
  const skin = await wear(new TrialCreature(trialGame()));
  /** Of all vertices that these bones carry, 0 for the trunk and the head. */
  const limbs = (name: string, ...bones: number[]) => {
    const { skinIndex, aQuvLimb } = meshOf(skin, name).geometry.attributes;
    const held = Array.from(aQuvLimb.array).filter(
      (_, v) => bones.length === 0 || bones.includes(skinIndex.getX(v)),
    );
    // Codes go in pairs: 1 and 2 become limb 1, 3 and 4 limb 2, and 0 stays 0.
    return [...new Set(held.map((code) => Math.ceil(code / 2)))];
  };
  const [hand, ...others] = limbs('BodyMesh', B.FORE2_L, B.HAND_L);
  // Forearm and hand must share one limb, or blood would stop between them.
  expect(others).toEqual([]);
  expect(limbs('SuitMesh', B.UPARM1_L, B.UPARM2_L)).toEqual([hand]);
  expect(limbs('SuitMesh', B.THIGH1_L, B.THIGH2_L)).not.toContain(hand);
  expect([hand, limbs('HairMesh')]).toEqual([expect.any(Number), [0]]);
  // Zero would put the hand with the trunk and the hair, and the line above would still hold.
  expect(hand).toBeGreaterThan(0);
});

/** A thigh is cut 17 cm from the middle of its bone, as deep as a blade can. */
const CUTS = [
  { what: 'a thigh beside the hip', ci: 4, up: 0.1 },
  { what: 'a shin above the foot', ci: 7, up: 0.9 },
  { what: 'an arm', ci: 0, up: 0.5 },
  { what: 'the head', ci: 8, up: 0.4 },
  { what: 'the trunk', ci: 9, up: 0.4 },
];

function cutOff(c: Body, ci: number, up: number): void {
  // up runs from a, at 0, to b, at 1. A cut with its own axis uses that; a negative long means
  // neck to head; otherwise the ends of the long bone serve. The empty object lets a missing bone
  // be taken apart without an error.
  const { long, axis, piece } = c.def.CUTS[ci];
  const { prox, dist } = c.def.LONG_BONES[long] ?? {};
  const [a, b] = axis ?? (long < 0 ? [c.def.NECK, c.def.HEAD] : [prox, dist]);
  c.sever(ci, new Vector3(-0.8, 0, -0.6), 0, particleAt(c, a).lerp(particleAt(c, b), up));
  // Moves the severed piece 3 m along x, so that a triangle still joining both sides becomes far
  // too long to miss. Both lists are shifted alike, which keeps the difference between them.
  for (const i of piece) for (const list of [c.rag.x, c.rag.px]) list[3 * i] += 3;
  place(c);
}

/** Lengths of the sides of all triangles that are seen, m; and how many are on the piece. */
function seenSides({ geos, u }: Skin): { longest: number; gone: number } {
  let longest = 0;
  let gone = 0;
  for (const { g, meshes, pieceBits } of geos) {
    const { index } = g;
    for (let i = 0; i < (index?.count ?? 0); i += 3) {
      const corners = [0, 1, 2].map((k) => index?.getX(i + k) ?? 0);
      const bits = corners.map((v) => pieceBits[v] & u.uQuvCut.value);
      // A triangle with corners on both sides of a cut counts as not drawn. If the mask holds bit
      // 4 alone, corners of 16, 16 and 0 are left out, while three of 16 are on the piece.
      if (bits[0] !== bits[1] || bits[1] !== bits[2]) continue;
      const [a, b, c] = corners.map((v) => drawn(meshes[0], v));
      longest = Math.max(longest, a.distanceTo(b), b.distanceTo(c), c.distanceTo(a));
      if (bits[0]) gone++;
    }
  }
  return { longest, gone };
}

test.each(CUTS)('$what is cut off: nothing stretches, and flesh closes both ends', async ({ ci, up }) => {
  const c = new TrialCreature(trialGame());
  const skin = await wear(c);
  // Both are taken before the cut: the longest side as a measure for stretching, and the number of
  // meshes so that those added by the cut can be told from the rest.
  const whole = seenSides(skin).longest;
  const { length } = skin.meshes;
  cutOff(c, ci, up);
  const { longest, gone } = seenSides(skin);
  expect(longest).toBeLessThan(1.3 * whole);
  expect(gone).toBeGreaterThan(100);
  expect(leftBehind(c, skin, ci)).toBeLessThan(0.001);

  const ends = skin.meshes.slice(length);
  expect(ends).toHaveLength(2);
  const apart = ends.map((end) => drawn(end, 0));
  // The piece was moved 3 m, so one end has to have gone with it and the other stayed.
  expect(apart[0].distanceTo(apart[1])).toBeGreaterThan(2.5);
  for (const end of ends) expect(widest(end)).toBeGreaterThan(0.02);
});

test('an arm comes off though a damaged file has put some of its corners nowhere', async () => {
  const c = new TrialCreature(trialGame());
  const skin = await wear(c);
  // Steps of 21 are seven vertices of three numbers, so this always hits an x.
  for (const { pos } of skin.geos) for (let i = 0; i < pos.length; i += 21) pos[i] = Number.NaN;
  cutOff(c, 0, 0.5);
  expect(skin.u.uQuvCut.value).not.toBe(0);
});

/** m that skin of the part that was cut lies on the wrong side. */
function leftBehind({ def, mats }: Body, skin: Skin, ci: number): number {
  const { x, y, z, w } = mats.u.uCutPlanes.value[ci];
  const { asks } = cutSides(def, ci);
  let most = 0;
  for (const { n, si, sw, pos, pieceBits } of skin.geos) {
    for (let v = 0; v < n; v++) {
      const bone = si[4 * v + strongest(sw, v)];
      if (!asks[bone]) continue;
      // The signed distance from the plane of the cut, at rest. For the plane 0, 1, 0, -1 a vertex
      // at 1.2 m gives 0.2; its bit for this cut must then be set, or 0.2 m counts as an error.
      const beyond = x * pos[3 * v] + y * pos[3 * v + 1] + z * pos[3 * v + 2] + w;
      if (beyond > 0 !== ((pieceBits[v] >> ci) & 1) > 0) most = Math.max(most, Math.abs(beyond));
    }
  }
  return most;
}

function widest({ geometry }: SkinnedMesh): number {
  const { position } = geometry.attributes;
  // A third of the way round from each other, so on a round end they form an equilateral triangle.
  // At a radius of 5 cm the result is about 0.057; an end shrunk to a point or a line gives 0.
  const [a, b, c] = [0, 8, 16].map((v) => new Vector3().fromBufferAttribute(position, v)); // of 24 round the edge
  return Math.sqrt(new Triangle(a, b, c).getArea());
}

test('hair goes with the head, and what was lost before is not there on the avatar', async () => {
  const c = new TrialCreature(trialGame());
  // Both cuts come before the avatar exists, so build() and the first place() have to take them
  // over from the body.
  cutOff(c, 8, 0.4);
  cutOff(c, 4, 0.1);
  const skin = await wear(c);
  const hair = extent(meshOf(skin, 'HairMesh'), 'x');
  expect(hair[0]).toBeGreaterThan(2.5);
  const { longest, gone } = seenSides(skin);
  // A fixed limit, as there is no uncut avatar here to compare with.
  expect(longest).toBeLessThan(0.15);
  expect(gone).toBeGreaterThan(100);
});

test('the wearers of one file share its pictures; the last one frees them', async () => {
  const picture = ({ scene }: Awaited<ReturnType<typeof read>>) => {
    const suit = meshesOf(scene).find(({ name }) => name === 'SuitMesh')!;
    return Reflect.get(materialsOf(suit)[0], 'map');
  };
  // Sharing goes by the key: a third reading of the same bytes under another key gets pictures of
  // its own.
  const [first, second] = [await read('1', 'one'), await read('1', 'one')];
  expect(picture(first)).toBeInstanceOf(Texture);
  expect(picture(second)).toBe(picture(first));
  expect(picture(await read('1', 'other'))).not.toBe(picture(first));
  let freed = false;
  picture(first).addEventListener('dispose', () => {
    freed = true;
  });
  // The second reading still holds the picture, so the first must not free it.
  disposeVRM(first);
  expect(freed).toBe(false);
  disposeVRM(second);
  expect(freed).toBe(true);
});

test('files that are no avatars are refused', async () => {
  const shape = new BufferGeometry();
  for (const name of ['position', 'normal']) {
    shape.setAttribute(name, new Float32BufferAttribute([0, 0, 1, 1, 0, 0, 0, 1, 0], 3));
  }
  shape.setIndex([0, 1, 2]);
  // A sound model that merely lacks a humanoid, so the refusal is about its content; the same
  // bytes cut short must fail with another message.
  const chair = Uint8Array.from(await writeModel([{ name: 'Chair', shape }], 1));
  await expect(parseVRM(chair)).rejects.toThrow('Not a VRM file (no humanoid)');
  await expect(parseVRM(chair.slice(0, 300))).rejects.toThrow('cut off');
  const many = Array(12_000);
  // The two generations of the format keep their spring joints in different extensions, and the
  // limit must hold for both.
  for (const extensions of [
    { VRM: { secondaryAnimation: { boneGroups: [{ bones: many.fill(0) }] } } },
    { VRMC_springBone: { springs: [{ joints: many.fill({ node: 0 }) }] } },
  ]) {
    const hair = await writeModel([{ name: 'Hair', shape }], 1, [], (record) =>
      Object.assign(record, { extensions }),
    );
    // Neither file has a humanoid, yet the complaint has to be about the joints: they are counted
    // before that is looked for.
    await expect(parseVRM(Uint8Array.from(hair))).rejects.toThrow('too many joints');
  }
});
