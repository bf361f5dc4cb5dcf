/*
 * Checks designs from the stored record up to people who walk, burn and lose their heads. Some
 * tests measure vertices of bodies, hair and armour in the rest pose, others put a person into a
 * hub and step the simulation with play or post. Limits are in metres and mostly follow from the
 * constants of the shaping code, so a change there can move them. The height switch in S.debug is
 * shared by all tests and is set back after each.
 */
import { BufferGeometry, Color, MeshBasicMaterial, type SkinnedMesh, Vector3 } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { S } from '../../core/settings';
import { equipArmor } from '../armor/wear';
import { newBallisticsFrame, traceShot } from '../health/ballistics';
import { addPerson, labHub, play, testHub } from '../human/test-hub';
import { HUMAN } from '../shape/human-def';
import { FACE_RANGES, HUMAN_BODY } from '../shape/human-mesh';
import { humanScaled, scaleDef } from '../shape/scaled-def';
import { P } from '../skeleton/particles';
import { yoxiBody } from './design-body';
import { hairGeometry } from './hair';
import { femaleNpc, yoxiDef, yoxiOutfit } from './person';
import { getYoxi, sanitize, setYoxi, yoxiCm, yoxiScale } from './record';
import { DEV_YOXI, HAIR_COLS, HAIRS, STANDARD, type YoxiData } from './tables';
import { yoxiHairOn } from './wear-hair';

// Reads find nothing and writes are dropped, so a design that getYoxi returns after setYoxi must
// be held in memory.
beforeEach(() => vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} }));
afterEach(() => {
  // Reset here and not at the end of a test, so that a failed expectation can't leave the limits
  // lifted for the next one.
  S.debug.yoxiFreeHeight = false;
  vi.unstubAllGlobals();
});

const like = (k: Partial<YoxiData>): YoxiData => ({ ...STANDARD, ...k });

test('whatever was stored becomes a design within its ranges, of an adult', () => {
  expect(sanitize(null)).toBeNull();
  expect(sanitize({})).toEqual(STANDARD);
  const stored = {
    hair: 12.7,
    skin: 'abc',
    hairCol: '3',
    browY: 9,
    eyeX: -7,
    weight: -1,
    height: 0.55,
    extra: 1,
  };
  // Numbers are cut to whole steps and held in range: hair 12.7 ends at 11, browY 9 at 6, eyeX -7
  // at -4. The text '3' counts as 3, 'abc' as 0, and unknown keys are dropped.
  expect(sanitize(stored)).toEqual(
    like({ hair: 11, skin: 0, hairCol: 3, browY: 6, eyeX: -4, weight: 0, height: 0.94 }),
  );
  // What can't be read as a size takes the standard value, not the lower limit; null in particular
  // must not pass for weight 0, which is thin.
  expect(sanitize({ height: 'abc', weight: null })).toEqual(STANDARD);
});

test('a design keeps its height when the limits are lifted and set again; nobody ever is smaller than 165 cm', () => {
  // 1.3 is kept in the record and limited to 1.1 on reading; otherwise lifting the limit below
  // could not bring it back.
  setYoxi({ height: 1.3 });
  expect([yoxiScale(), yoxiCm(), yoxiDef().scale]).toEqual([1.1, 193, 1.1]);
  S.debug.yoxiFreeHeight = true;
  expect([yoxiScale(), yoxiCm(), yoxiDef().scale]).toEqual([1.3, 228, 1.3]);
  // The lifted limit is the upper one alone: 0.94 holds on reading, on setting and for scaled
  // definitions.
  expect(yoxiScale({ height: 0.3 })).toBe(0.94);
  expect(setYoxi({ height: 0.2 }).height).toBe(0.94);
  expect(getYoxi()?.height).toBe(0.94);
  expect(humanScaled(0.5).scale).toBe(0.94);
  expect(scaleDef(scaleDef(HUMAN, 1.1), 0.5).scale).toBeCloseTo(0.94);
});

test('the standard design has the face of everybody', () => {
  const { pos } = yoxiBody(STANDARD);
  const [first] = FACE_RANGES.lips;
  let off = 0;
  for (let i = 0; i < pos.length; i++) {
    // The head's own vertices are left out, since designs start from a skull without the swelling
    // of painted hair. The trunk before them and the features from the lips on are compared.
    if (i < 3 * FACE_RANGES.head[0] || i >= 3 * first)
      off = Math.max(off, Math.abs(pos[i] - HUMAN_BODY.pos[i]));
  }
  // designFace sets the core back by 0.01 m; the rest of the limit is room for rounding.
  expect(off).toBeLessThan(0.0101); // the nose's core
});

test('noses differ by a centimetre, mouths smile or sulk, and a moved eye takes its iris along', () => {
  const reach = (nose: number) => {
    const { pos } = yoxiBody(like({ nose }));
    const [first, end] = FACE_RANGES.head;
    return Math.max(...Array.from({ length: end - first }, (_, i) => pos[3 * (first + i) + 2]));
  };
  // Style 4 has a projection of 1.6, style 1 one of 0.7. The head's skin is measured, not the
  // core.
  expect(reach(4) - reach(1)).toBeGreaterThan(0.01);
  const corner = (mouth: number) => {
    const { pos } = yoxiBody(like({ mouth }));
    const [first, end] = FACE_RANGES.lips;
    let widest = first;
    for (let v = first; v < end; v++) if (pos[3 * v] > pos[3 * widest]) widest = v;
    return pos[3 * widest + 1];
  };
  // The styles move the corners by +0.0045 and -0.0045 m, in full at 2 cm from the midline: about
  // 9 mm apart there.
  expect(corner(5) - corner(6)).toBeGreaterThan(0.007);
  const { eye, pos } = yoxiBody(like({ eyeY: 6, eyeX: 4 }));
  const [first, end] = FACE_RANGES.eye[0];
  const middle = (k: number) => {
    const all = Array.from({ length: end - first }, (_, i) => pos[3 * (first + i) + k]);
    return (Math.min(...all) + Math.max(...all)) / 2;
  };
  expect(Math.hypot(middle(0) - eye![0], middle(1) - eye![1])).toBeLessThan(0.001);
  const before = yoxiBody(STANDARD).eye!;
  // At the eye's centre its own region outweighs the others, so the steps arrive whole: 4 * 0.0022
  // = 0.0088 and 6 * 0.0025 = 0.015.
  expect([eye![0] - before[0], eye![1] - before[1]]).toEqual([
    expect.closeTo(0.0088, 4), // apart,
    expect.closeTo(0.015, 4), // and up
  ]);
});

test('a bullet crosses 7 cm more of a heavy belly before it reaches an organ', () => {
  const depth = (weight: number) => {
    const h = addPerson(testHub(), { outfit: { yoxi: yoxiOutfit(like({ weight })) } });
    newBallisticsFrame();
    // Straight back through the belly at y = 1.1. The hanging part adds at most 0.045 * 0.93,
    // about 4.2 cm, at this height; the rest comes from the general push of 0.34 of the distance
    // from the trunk's middle.
    const trace = traceShot(h, 0.05, 1.1, 3, 0, 0, -1, 10, 62);
    return trace!.hits[0].t - trace!.t0;
  };
  expect(depth(1) - depth(0.5)).toBeGreaterThan(0.06);
});

test('no hair ends inside the chest, of women least of all', () => {
  for (const [hair] of HAIRS.entries()) {
    for (const build of [
      { sex: 0, weight: 0.5 },
      { sex: 1, weight: 0.5 },
      { sex: 1, weight: 1 },
    ]) {
      const k = like({ hair, ...build });
      const geometry = hairGeometry(k);
      if (!geometry) continue;
      const { position } = geometry.attributes;
      let sunk = 0;
      for (let v = 0; v < position.count; v++) {
        const [x, y, z] = [position.getX(v), position.getY(v), position.getZ(v)];
        // Points below the chin and in front count; sunk is how deep the deepest of them lies
        // behind the skin.
        if (y < 1.4 && z > 0) sunk = Math.max(sunk, chestAt(k, x, y) - z);
      }
      expect(sunk, `${HAIRS[hair]} ${JSON.stringify(build)}`).toBeLessThan(0.012);
    }
  }
});

/** z of the front of the body's skin nearest to (x, y). */
function chestAt(k: YoxiData, x: number, y: number): number {
  // Called for each hair vertex, which is bearable because yoxiBody keeps recent bodies by their
  // shape.
  const { pos } = yoxiBody(k);
  let nearest = 1;
  let z = -1;
  for (let o = 0; o < 3 * FACE_RANGES.head[0]; o += 3) {
    const d = Math.hypot(pos[o] - x, pos[o + 1] - y);
    // Nearness is judged in x and y alone, so without the bound on z a vertex of the back could
    // win.
    if (pos[o + 2] > 0.02 && d < nearest) {
      nearest = d;
      z = pos[o + 2];
    }
  }
  return z;
}

test.each([0.94, 1.1, 1.4])('somebody of size %f walks without sliding, falls and gets up', (height) => {
  S.debug.yoxiFreeHeight = true;
  const game = labHub();
  const outfit = { yoxi: yoxiOutfit(like({ height })) };
  const h = addPerson(game, { z: -6, heading: Math.PI / 2, outfit }, (who) => {
    if (who.state === 'calm') who.want.set(0.9, 0, 0);
  });
  let slid = 0;
  const set: (number | null)[] = [null, null];
  play(game, 5, () => {
    h.loco.feet.forEach(({ swing, pitch }, i) => {
      const x = h.rag.x[3 * h.def.FEET[i][0]];
      const flat = !swing && Math.abs(pitch) < 0.03;
      // Remembers where a foot came down flat and forgets it as soon as it swings or tilts, so
      // each step is measured from its own start.
      set[i] = flat ? (set[i] ?? x) : null;
      slid = Math.max(slid, Math.abs(x - (set[i] ?? x)));
    });
  });
  expect(h.loco.root.x).toBeGreaterThan(3);
  expect(slid).toBeLessThan(0.005); // while it stands flat
  h.setState('fallen');
  play(game, 3);
  h.setState('getup');
  play(game, 7);
  expect(h.pelvis.y).toBeGreaterThan(0.85 * height);
});

test('a design has its own clothes; a woman those of her number, and the same ones every time', () => {
  expect(yoxiOutfit(DEV_YOXI).look).toMatchObject({ shirt: 0x7cc23a, pants: 0x2a4a34 });
  const [a, b] = [femaleNpc(5), femaleNpc(5)];
  expect(a.yoxi).toEqual(b.yoxi);
  const designs = Array.from({ length: 30 }, (_, id) => femaleNpc(id).yoxi!.data);
  expect(new Set(designs.map((k) => JSON.stringify(k))).size).toBe(30);
  const heights = designs.map(yoxiCm);
  expect([Math.min(...heights), Math.max(...heights)]).toEqual([165, 172]);
  expect(femaleNpc(5, { shirt: 0x123456 }).yoxi!.look.shirt).toBe(0x123456);
});

test('fire takes the photo from a face, then the hair, and no helmet brings them back', () => {
  const h = addPerson(testHub(), { outfit: { yoxi: yoxiOutfit(like({ hair: 5 })) } });
  h.yoxiMaskMat = new MeshBasicMaterial();
  yoxiHairOn(h);
  const left = () => [!!h.yoxiMask, !!h.yoxiHair?.visible];
  const burnt = (heat: number) => {
    h.marks.heat[P.HEAD] = heat;
    h.post(0);
    return left();
  };
  // The heats lie on either side of the two thresholds, 0.3 for the photo and 0.5 for the hair.
  expect([burnt(0.2), burnt(0.4), burnt(0.6)]).toEqual([
    [true, true],
    [false, true],
    [false, false],
  ]);
  // Changing a helmet fits the hair anew, which must not undo what has burnt.
  equipArmor(h, 'steel');
  equipArmor(h);
  expect(left()).toEqual([false, false]);
  expect(h.world.scene.children).not.toContain(h.yoxiMask);
});

test('a helmet leaves only the hair that shows beside it; a vest fits whoever wears it', () => {
  const h = addPerson(testHub(), { outfit: { yoxi: yoxiOutfit(like({ hair: 6, hairCol: 8, weight: 1 })) } });
  yoxiHairOn(h);
  expect(h.yoxiHair?.material).toMatchObject({ color: new Color(HAIR_COLS[8]) });
  const hair = () => h.yoxiHair?.geometry.index?.count ?? 0;
  const whole = hair();
  equipArmor(h, 'moto', 'police');
  expect(hair()).toBeLessThan(0.2 * whole);
  expect(hair()).toBeGreaterThan(0);
  const vest = h.armor!.pieces.find(({ id }) => id === 'police')!.mesh.geometry;
  vest.computeBoundingBox();
  expect(vest.boundingBox!.max.z).toBeGreaterThan(0.17);
  equipArmor(h);
  expect(hair()).toBe(whole);
});

test('no hair grows through a hard hat', () => {
  const SHELL = { x: 0.095, z: 0.117 }; // m, where it is widest
  HAIRS.forEach((style, hair) => {
    // A style without hair gives an empty geometry: it has no index, so the filter never touches
    // the absent position.
    const { index, attributes } = hairGeometry(like({ hair }), 'hardhat') ?? new BufferGeometry();
    const { position } = attributes;
    // Goes through the index because vertices that no triangle uses are not drawn and may lie
    // anywhere.
    const outside = [...(index?.array ?? [])].filter(
      (v) =>
        position.getY(v) > 1.68 && Math.hypot(position.getX(v) / SHELL.x, position.getZ(v) / SHELL.z) > 1,
    );
    expect(outside, style).toEqual([]);
  });
});

test('a head that comes off takes its long hair along, whole', () => {
  const game = testHub();
  const h = addPerson(game, { outfit: { yoxi: yoxiOutfit(like({ hair: HAIRS.indexOf('long'), sex: 1 })) } });
  yoxiHairOn(h);
  h.sever(h.def.CUT_NECK, new Vector3(0, 0.5, 1), 4);
  play(game, 1);
  const hair = h.yoxiHair as SkinnedMesh;
  hair.skeleton.update();
  const { index } = hair.geometry;
  const corners = [new Vector3(), new Vector3(), new Vector3()];
  let longest = 0; // m
  for (let i = 0; i < index!.count; i += 3) {
    for (const [k, p] of corners.entries()) hair.getVertexPosition(index!.getX(i + k), p);
    // A vertex left behind with the trunk would stretch its triangles. Two edges are enough, as
    // the third can't be longer than both together.
    longest = Math.max(longest, corners[0].distanceTo(corners[1]), corners[1].distanceTo(corners[2]));
  }
  expect(longest).toBeLessThan(0.1);
});

test('only the last one who wears a body of its own frees its buffers, and never those of everybody', () => {
  const game = testHub();
  const outfit = { yoxi: yoxiOutfit(like({ nose: 3 })) };
  const freed = [1, 2]
    .map(() => addPerson(game, { outfit }).mesh.geometry)
    .map((geometry) => {
      geometry.dispose();
      return Object.keys(geometry.attributes).sort();
    });
  // The attributes still on a geometry are those that three.js frees with it. Colours are each
  // person's own; position and normal belong to the design and go with its last wearer.
  expect(freed).toEqual([['color'], ['color', 'normal', 'position']]);
});
