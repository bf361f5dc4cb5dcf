/*
 * Checks the joint audit on ragdolls whose particles are put into known poses by hand. A fresh
 * standing body is made before each test; a test bends it or marks bones as broken or cut, then
 * measures it once and reads the report's lines as text. No simulation step runs in between, and
 * that works because the audit computes its own bone frames from the particles' positions.
 */
import { beforeEach, expect, test } from 'vitest';
import { QUAD } from '../../game/src/body/animal/quadruped/definition';
import { Ragdoll } from '../../game/src/body/ragdoll/ragdoll';
import { trialWorld } from '../../game/src/body/ragdoll/trial';
import { HUMAN } from '../../game/src/body/shape/human-def';
import { humanScaled } from '../../game/src/body/shape/scaled-def';
import { CUT_NECK } from '../../game/src/body/skeleton/bones';
import { LONG, P } from '../../game/src/body/skeleton/particles';
import { JointAudit, REF } from './joint-audit';

const world = trialWorld();
let rag: Ragdoll;

const standing = (def = HUMAN) => {
  const body = new Ragdoll(world, def);
  body.reset(4, 0, -2, 1);
  return body;
};

beforeEach(() => {
  rag = standing();
});

function audit(body = rag): Record<string, string> {
  const joints = new JointAudit(HUMAN);
  joints.measure({ id: 7, state: 'calm', rag: body }, 1.5);
  return joints.report();
}

/** Turns particles about an axis through another one, degrees. */
function turn(parts: readonly number[], about: number, axis: readonly number[], degrees: number): void {
  const a = (degrees * Math.PI) / 180;
  // The axis may have any length, as that from left() does.
  const l = Math.hypot(...axis);
  const [x, y, z] = axis.map((v) => v / l);
  for (const p of parts) {
    const r = [0, 1, 2].map((k) => rag.x[3 * p + k] - rag.x[3 * about + k]);
    const along = (x * r[0] + y * r[1] + z * r[2]) * (1 - Math.cos(a));
    const cross = [y * r[2] - z * r[1], z * r[0] - x * r[2], x * r[1] - y * r[0]];
    for (let k = 0; k < 3; k++) {
      // Rodrigues' formula: the offset times the cosine, the cross product times the sine, and the
      // part along the axis.
      rag.x[3 * p + k] =
        rag.x[3 * about + k] + r[k] * Math.cos(a) + cross[k] * Math.sin(a) + [x, y, z][k] * along;
    }
  }
}

/** The body's left, horizontally. */
const left = () => [0, 1, 2].map((k) => rag.x[3 * P.HIP_L + k] - rag.x[3 * P.HIP_R + k]);

test.each([
  { who: 'the standard person', size: 1 },
  { who: 'somebody tall', size: 1.08 },
])('$who who stands at rest has straight joints, whole bones and free limbs', ({ size }) => {
  const lines = audit(standing(humanScaled(size)));
  for (const angle of ['spineFlex', 'spineLat', 'spineTwist', 'neckFlex', 'neckTwist', 'hipFlex', 'shoAbd']) {
    expect(lines[angle]).toMatch(/^0\.\.0 ref /);
  }
  expect(lines.stretch).toMatch(/^max 0\.0%/);
  // The brackets are empty because an overlap of 0 is never noted as a worst.
  expect(lines.legInLeg).toBe('max 0.0cm [] >2cm 0.0%');
  expect(lines.humRot).toBeUndefined(); // only a bent elbow shows it
});

test('it finds a leg that is raised too far, and tells whose and when', () => {
  turn([P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L], P.HIP_L, left(), -150);
  const { hipFlex } = audit();
  // 149 is 24 beyond the limit of 125, which is more than 15; one hip of two makes 50%.
  expect(hipFlex).toMatch(/^0\.\.149 ref -30\.\.125 over 24 \[7\/calm@1\.50\] \(>15: 50\.0%\)$/);
});

test('a knee that bends forwards is told from one that bends backwards', () => {
  const shin = [P.ANK_L, P.HEEL_L, P.TOE_L];
  turn(shin, P.KNEE_L, left(), 60);
  expect(audit().kneeDir).toMatch(/^\d\.\./);
  // This adds to the first turn: 60 - 120 leaves the knee bent by 60 the other way.
  turn(shin, P.KNEE_L, left(), -120);
  expect(audit().kneeDir).toMatch(/^1[67]\d\.\./);
});

test('a hand in the belly is deep in the body; once it is cut off, nobody asks', () => {
  for (let k = 0; k < 3; k++) {
    rag.x[3 * P.WRI_L + k] = rag.x[3 * P.SPINE + k];
    rag.x[3 * P.HAND_L + k] = rag.x[3 * P.SPINE + k];
  }
  expect(audit().armInBody).toMatch(/^max \d+\.\dcm \[7\/calm@1\.50\] >2cm 100\.0% >5cm 100\.0%$/);
  expect(audit().stretch).toMatch(/^max \d\d+\.\d% \(\d+-\d+\)/);
  // Without the forearm only points on the upper arm are sampled.
  rag.severed[LONG.FOREARM_L] = 1;
  expect(audit().armInBody).toMatch(/^max 0\.0cm/);
});

test('what is broken or cut off is left out', () => {
  rag.fractured[LONG.HUMERUS_L] = 1;
  rag.fractured[LONG.HUMERUS_R] = 1;
  rag.severed[CUT_NECK] = 1;
  rag.fractured[LONG.TIBIA_L] = 1;
  rag.fractured[LONG.TIBIA_R] = 1;
  const angles = Object.keys(audit()).filter((key) => key in REF);
  // A broken upper arm drops its whole arm's angles, but a broken shin leaves those of the hip.
  expect(angles).toEqual(['spineFlex', 'spineLat', 'spineTwist', 'hipFlex', 'hipAbd']);
});

test('it measures people alone, and changes nothing in them', () => {
  const before = [rag.x.slice(), rag.frames.slice(), rag.zt.slice()];
  audit();
  expect([rag.x, rag.frames, rag.zt]).toEqual(before);
  const cats = new JointAudit(QUAD.animal_s);
  cats.measure({ rag });
  // The definition given to the audit decides, not the body: this one counts nobody, yet its
  // report still has the three lines that are no angles.
  expect([cats.count, Object.keys(cats.report())]).toEqual([0, ['legInLeg', 'armInBody', 'stretch']]);
});
