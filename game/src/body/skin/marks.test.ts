/*
 * Drives the marks on a creature's skin from outside: wounds, stains, heat and soot go in,
 * simulated time passes, and the results are read from the lists, the texture's data and the
 * uniforms. Each test gets a fresh creature, and marks must belong to the same one as c. Places
 * are rest coordinates, so texels can be compared with the numbers put in, even on a scaled body.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { TrialCreature, trialGame } from '../creature/trial';
import { WOUND, type Wound, type WoundKind } from '../creature/wounds';
import { HUMAN } from '../shape/human-def';
import { humanScaled } from '../shape/scaled-def';
import { B } from '../skeleton/bones';
import { P, RADIUS, REST } from '../skeleton/particles';
import { PART0, SPLAT0, WAXIS0 } from './mark-texture';
import { STAIN, type SurfaceMarks } from './marks';
import { limbCode } from './one-skin';

let c: TrialCreature;
let marks: SurfaceMarks;

beforeEach(() => {
  c = new TrialCreature(trialGame());
  marks = c.marks;
});

const at = (...p: number[]) => new Float32Array(p);

/** A wound on the chest of a body that stands in the rest pose. */
const wound = (kind: WoundKind, extra?: Partial<Wound>) =>
  c.addWound(B.CHEST, 0.05, 1.3, 0.13, 0, 0, 1, kind, 0.005, { seed: 0.25, ...extra });

const texel = (i: number) => [...c.mats.data.slice(4 * i, 4 * i + 4)];

function expectTexel(i: number, values: number[]): void {
  for (const [k, value] of texel(i).entries()) expect(value, `texel ${i}[${k}]`).toBeCloseTo(values[k], 4);
}

function pass(seconds: number): void {
  // The small margin keeps rounding in the summed steps from adding one more: pass(0.1) has to be
  // two updates.
  for (let t = 0; t < seconds - 1e-6; t += 0.05) {
    c.time += 0.05;
    marks.update(0.05);
  }
}

describe('stains', () => {
  test('near ones of a kind run together, others stay apart', () => {
    marks.stainRest(at(0, 1.3, 0.1), 0.05, 0.4);
    c.time = 60;
    marks.stainRest(at(0.03, 1.3, 0.1), 0.04, 0.8);
    marks.stainRest(at(0, 1.3, 0.1), 0.05, 0.5, STAIN.URINE);
    marks.stainRest(at(0.3, 1.3, 0.1), 0.04, 0.5);
    expect(marks.splats.map((s) => s.type)).toEqual([STAIN.BLOOD, STAIN.URINE, STAIN.BLOOD]);
    const [{ p, r, i, born }] = marks.splats;
    // The centre moves half of the way that weighting by area would give: 0.03 * 0.0016 / (0.0025
    // + 0.0016) is 0.0117, so 0.0059 m. Strength adds up, 0.4 + 0.8, but stops at 1, and the time
    // of birth is that of the later stain.
    expect(p[0]).toBeCloseTo((0.03 * 0.5 * 0.0016) / 0.0041, 5);
    expect([r, i, born]).toEqual([expect.closeTo(0.0588, 4), 1, 60]);
    for (let n = 0; n < 40; n++) marks.stainRest(at(0, 1.3, 0.1), 0.1, 0.1);
    // However much is added, the merged radius ends at 0.22 m.
    expect(marks.splats[0].r).toBe(0.22);
  });

  test('a full skin gives up its faintest stain', () => {
    // The stains lie 1 m apart so that none merge. All are equally strong, so number 20 is the
    // faintest by its size alone, and the newcomer takes over its place in the list.
    for (let n = 0; n < 64; n++) marks.stainRest(at(n, 0, 0), n === 20 ? 0.01 : 0.03, 0.5);
    marks.stainRest(at(100, 0, 0), 0.02, 0.5);
    expect(marks.splats).toHaveLength(64);
    expect(marks.splats[20].p[0]).toBe(100);
  });
});

describe('on a person of 1.25 times the size', () => {
  beforeEach(() => {
    c = new TrialCreature(trialGame(), 0, 0, 0, 0, humanScaled(1.25));
    marks = c.marks;
  });

  test('a stain keeps its place on the skin', () => {
    // A bone's frame is 16 numbers, its origin at 12 to 14.
    const o = 16 * B.CHEST + 12;
    const [x, y, z] = c.rag.frames.slice(o, o + 3);
    // 0.125 m in front of the bone on the larger body is 0.125 / 1.25 = 0.1 m in the rest pose.
    const p = marks.toRest(B.CHEST, x, y, z + 0.125, new Float32Array(3));
    expect(p[2] - HUMAN.REST_FRAMES[o + 2]).toBeCloseTo(0.1, 4);
  });

  test('the skin burns where the body does, and water takes blood off where it reaches', () => {
    expectTexel(PART0 + 2 * P.HEAD, [...REST.slice(3 * P.HEAD, 3 * P.HEAD + 3), RADIUS[P.HEAD]]);
    marks.stainRest(REST.slice(3 * P.HEAD, 3 * P.HEAD + 3), 0.05, 0.8);
    // Only the head is under water. The stain lies at the head's unscaled rest place, so it fades
    // only if washing looks for particles there too.
    const underWater = new Float32Array(HUMAN.NP);
    underWater[P.HEAD] = 1;
    marks.wash(28, underWater, 0);
    expect(marks.splats[0].i).toBeCloseTo(0.4, 2);
  });
});

describe('water', () => {
  const wet = new Float32Array(HUMAN.NP).fill(1);

  test('takes blood off, soot slowly and burns never', () => {
    marks.stainRest(at(0, 1.3, 0), 0.05, 0.8);
    marks.stainRest(at(0, 1.3, 0), 0.05, 0.8, STAIN.SOOT);
    marks.stainRest(at(0, 1.3, 0), 0.05, 0.8, STAIN.BURN);
    marks.wash(28, wet, 0);
    const left = marks.splats.map((s) => s.i / 0.8);
    expect(left).toEqual([expect.closeTo(0.5, 2), expect.closeTo(0.756, 2), 1]);
    marks.wash(35, wet, 1);
    expect(marks.splats.map((s) => s.type)).toEqual([STAIN.SOOT, STAIN.BURN]);
    // At a wetness of 0.2 even 100 s leave both stains in the list.
    marks.wash(100, new Float32Array(HUMAN.NP).fill(0.2), 1);
    expect(marks.splats).toHaveLength(2);
  });

  test('washes a wound clean, and the blood clouds the water', () => {
    const clouds: number[] = [];
    c.game.water.blood = (_x, _y, _z, vol) => clouds.push(vol);
    const w = wound(WOUND.ENTRY, { lost: 100 });
    pass(0.1);
    // The stain's radius fits 0.012 + 0.011 * sqrt(lost): 0.122 for 100 here, 0.067 for 25 in the
    // texture test. Once everything is washed off, 0.012 is left.
    expect(texel(2)[0]).toBeCloseTo(0.122, 3);
    marks.wash(1000, wet, 1);
    pass(0.2);
    expect(w.washed).toBeCloseTo(100, 3);
    expect(texel(2)[0]).toBeCloseTo(0.012, 3);
    expect(w.runL).toBeLessThan(0.001);
    expect(clouds).toEqual([expect.closeTo(8, 3)]);
  });
});

test('the shader that knows marks is asked for with the first one, not before and not an upload later', () => {
  pass(1);
  expect(c.mats.normal.defines).not.toHaveProperty('MARKED');
  wound(WOUND.ENTRY);
  // No time passes between the wound and this check, so the define has to be set while the wound
  // is added, not by a later update.
  expect(c.mats.normal.defines).toHaveProperty('MARKED');
});

describe('the texture', () => {
  test('an unhurt body sends it once, a wounded one ten times a second at most', () => {
    pass(0.2);
    const first = c.mats.tex.version;
    pass(5);
    expect(c.mats.tex.version).toBe(first);
    marks.addHeat(3, 0);
    pass(1);
    // Heat of zero must not count as a change, or an unhurt body would upload again. The version
    // goes up with every upload asked for.
    expect(c.mats.tex.version).toBe(first);
    wound(WOUND.ENTRY);
    pass(1);
    expect(c.mats.tex.version - first).toBeGreaterThanOrEqual(5);
    expect(c.mats.tex.version - first).toBeLessThanOrEqual(10);
  });

  test('a bullet hole, a cut and what bleeds or is dressed', () => {
    wound(WOUND.ENTRY, { lost: 25, lastBleed: -150 });
    wound(WOUND.SLIT, { axis: at(0, 1, 0), slitL: 0.04, lost: 1 });
    wound(WOUND.EXIT, { rate: 50 });
    wound(WOUND.SLIT, { dressed: 'gauze', soak: 0.4, rate: 50, axis: at(1, 0, 0), slitL: 0.02 });
    wound(WOUND.DEFECT, { axis: at(1, 0, 0), slitL: 0.02 }); // a cut torn open
    pass(0.05);
    expect(c.mats.u.uNW.value).toBe(5);
    expectTexel(0, [0.05, 1.3, 0.13, 0.005]);
    expectTexel(1, [0, -1, 0, WOUND.ENTRY]);
    // The dryness is 1 - exp(-150 / 150) = 0.632, as the last bleeding was 150 s ago. The run's
    // length is left open.
    expect(texel(2)).toEqual([expect.closeTo(0.067, 4), expect.any(Number), 0.25, expect.closeTo(0.632, 3)]);
    expect(texel(3)[3]).toBeCloseTo(-0.04);
    expect(texel(5)[0]).toBeCloseTo(0.024);
    expectTexel(WAXIS0 + 1, [0, 1, 0, 0.005]);
    // An open wound that bleeds stores its flow as a negative number where the dryness would be;
    // the dressed one below, at the same rate, must not.
    expect(texel(8)[3]).toBeLessThan(-0.03);
    // Slit 5, gauze 10 * 2 and soak 0.95 * 0.4 = 0.38 add up to 25.38; the chest adds nothing for
    // its limb.
    expect(texel(10)[3]).toBeCloseTo(25.38, 4);
    expect(texel(11)[3]).toBeGreaterThanOrEqual(0);
    // Still positive although slitL is given: a negative radius would make the shader take the
    // hole for a slit.
    expect(texel(12)[3]).toBeCloseTo(0.005);
  });

  test('of too many wounds the gravest are shown', () => {
    for (let n = 0; n < 150; n++) {
      wound(WOUND.FRAGMENT, { size: 0.001 * n, ...(n === 3 && { dressed: 'bandaid' }) });
    }
    c.wounds[5].tq = true;
    pass(0.05);
    expect(c.mats.u.uNW.value).toBe(128);
    // Size alone would put number 149 first. The tq flag outranks a dressing, and a dressing
    // outranks size, so two tiny wounds lead. The flag is set directly on the wound, so the order
    // has to be worked out in the update.
    expect(marks.slots.slice(0, 3)).toEqual([c.wounds[5], c.wounds[3], c.wounds[149]]);
  });

  test('the particles matter only once something burns', () => {
    pass(0.1);
    expect(c.mats.u.uNP.value).toBe(0);
    const elbow = REST.slice(3 * P.ELB_L, 3 * P.ELB_L + 3);
    // Place, radius and limb are in the texture before anything burns; uNP at 0 keeps the shader
    // from going through them.
    expectTexel(PART0 + 2 * P.ELB_L, [...elbow, RADIUS[P.ELB_L] + 10 * limbCode(HUMAN, B.FORE1_L)]);
    marks.addHeat(P.ELB_L, 3);
    marks.addSoot(P.ELB_L, 3);
    marks.stainRest(at(1, 2, 3), 0.05, 0.5, STAIN.VOMIT);
    pass(0.1);
    expect(c.mats.u.uNP.value).toBe(Math.min(32, HUMAN.NP));
    // Heat and soot of 3 are capped at 1 and 1.2.
    expectTexel(PART0 + 2 * P.ELB_L + 1, [1, 1.2, 0, 0]);
    expectTexel(SPLAT0, [1, 2, 3, 0.05]);
    expectTexel(SPLAT0 + 1, [0.5, STAIN.VOMIT, 0, marks.splats[0].seed]);
  });
});

test('blood creeps down and turns slowly when the body has fallen', () => {
  const w = wound(WOUND.ENTRY, { lost: 20 });
  pass(1);
  expect(w.runL).toBeCloseTo(0.012, 3);
  pass(20);
  expect(w.runL).toBeCloseTo(0.11, 3);
  // On the back: what was behind is down now
  const { frames } = c.rag;
  const o = 16 * w.bone;
  // Sets the three axes and leaves the origin alone. The bone's z axis now points up in the world,
  // so down is -z in the rest pose.
  frames.set([1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0], o);
  pass(0.5);
  // Half a second after the fall the run still points down the body; only the longer wait turns it
  // toward the back.
  expect(w.drip?.[1]).toBeLessThan(-0.9);
  pass(30);
  expect(Math.abs(w.drip?.[2] ?? 0)).toBeGreaterThan(0.95);
});
