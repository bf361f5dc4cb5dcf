// organs.ts: heart, lungs, liver, spleen and diaphragm as fields. Neighbours carve each other and leave a small gap
// instead of overlapping. Rest pose, m.

import { clamp, flat, smoothstep } from '../../../core/maths';
import type { RestPoint } from '../../shape/body-def';
import { normalize, sub } from '../../shape/vectors';
import { boneDist, cavity, diaphragm, skirtLow } from './chest';
import { cap, carve, ell, ell2, type Field, smax, smin } from './distances';
import {
  adrenalLeft,
  adrenalRight,
  duodenum,
  gallbladder,
  kidneyLeft,
  kidneyRight,
  oesophagus,
  stomach,
  upperColon,
} from './neighbours';

// ---- the heart

const H_BASE: RestPoint = [-0.004, 1.33, 0.022]; // atria and great vessels
const H_APEX: RestPoint = [0.046, 1.25, 0.064];
const H_DZ = 0.008; // the whole heart sits further back than it is modelled
const H_LONG = Math.hypot(...sub(H_APEX, H_BASE));
const H_AXIS = normalize(sub(H_APEX, H_BASE));
const H_FRONT = normalize([-H_AXIS[0] * H_AXIS[2], -H_AXIS[1] * H_AXIS[2], 1 - H_AXIS[2] * H_AXIS[2]]);

const TIP: RestPoint = [
  H_APEX[0] - 0.012 * H_AXIS[0],
  H_APEX[1] - 0.012 * H_AXIS[1],
  H_APEX[2] - 0.012 * H_AXIS[2],
];
const TIP_R: RestPoint = [0.012, 0.012, 0.012];
const RIGHT_ATRIUM: RestPoint = [-0.026, 1.318, 0.03];
const RIGHT_ATRIUM_R: RestPoint = [0.022, 0.026, 0.022];
const LEFT_ATRIUM: RestPoint = [0.01, 1.322, 0.006];
const LEFT_ATRIUM_R: RestPoint = [0.03, 0.018, 0.011];
const AURICLE: RestPoint = [0.034, 1.33, 0.04];
const AURICLE_R: RestPoint = [0.012, 0.008, 0.01];

export const heart: Field = (x, y, z) => heartRaw(x, y, z + H_DZ);

/** A flattened cone from the base to the rounded apex, with its atria and the groove between the ventricles. */
function heartRaw(x: number, y: number, z: number): number {
  const wx = x - H_BASE[0];
  const wy = y - H_BASE[1];
  const wz = z - H_BASE[2];
  const t = wx * H_AXIS[0] + wy * H_AXIS[1] + wz * H_AXIS[2];
  const qx = wx - H_AXIS[0] * t;
  const qy = wy - H_AXIS[1] * t;
  const qz = wz - H_AXIS[2] * t;
  const width = 0.041 * (1 - 0.72 * clamp(t / H_LONG, 0, 1) ** 1.6) + 0.004;
  const front = qx * H_FRONT[0] + qy * H_FRONT[1] + qz * H_FRONT[2];
  const aside = Math.sqrt(Math.max(0, qx * qx + qy * qy + qz * qz - front * front));
  let d = Math.max(ell2(aside, front, width, 0.78 * width), -t - 0.006, t - H_LONG);
  d = smin(d, ell(x, y, z, TIP, TIP_R), 0.012);
  d = smin(d, ell(x, y, z, RIGHT_ATRIUM, RIGHT_ATRIUM_R), 0.012);
  d = smin(d, ell(x, y, z, LEFT_ATRIUM, LEFT_ATRIUM_R), 0.012);
  d = smin(d, ell(x, y, z, AURICLE, AURICLE_R), 0.006);
  const groove = flat(x - (0.01 - 0.45 * (y - 1.33)), z - (0.07 + 0.3 * (1.33 - y)));
  return d + 0.0022 * Math.exp((-groove * groove) / 0.00004) * smoothstep(1.33, 1.3, y);
}

// ---- the lungs

const pipe =
  (a: RestPoint, b: RestPoint, r: number): Field =>
  (x, y, z) =>
    cap(x, y, z, a, b, r);

const spine = pipe([0, 1.5, -0.062], [0, 1.12, -0.078], 0.026); // with the heads of the ribs

/** What lies between the lungs, besides the heart. */
const MEDIASTINUM: readonly Field[] = [
  spine,
  pipe([0, 1.52, 0.01], [0, 1.33, -0.012], 0.018), // windpipe and oesophagus
  oesophagus(0.012),
  pipe([0.006, 1.392, 0.03], [0.022, 1.38, -0.03], 0.017), // arch of the aorta
  pipe([0.022, 1.38, -0.03], [0.016, 1.2, -0.04], 0.016), // descending aorta
  pipe([-0.022, 1.44, 0.022], [-0.022, 1.25, 0.02], 0.016), // venae cavae
  pipe([0.012, 1.322, 0.05], [0.02, 1.37, 0.036], 0.016), // pulmonary trunk
  pipe([-0.03, 1.47, 0.06], [0.03, 1.47, 0.06], 0.012), // behind the upper end of the breastbone
];

/** The chest above the diaphragm, less what lies between the lungs. Side: 1 left, -1 right. */
export const lung =
  (side: 1 | -1): Field =>
  (x, y, z) => {
    let d = cavity(x, y, z);
    // Their front edges nearly meet behind the breastbone and cover the heart
    d = smax(d, 0.012 - 0.008 * smoothstep(0.02, 0.06, z) - side * x, 0.008);
    d = smax(d, diaphragm(x, z) + 0.002 - y, 0.03);
    d = carve(d, heart(x, y, z) - 0.0025, 0.007);
    for (const part of MEDIASTINUM) d = carve(d, part(x, y, z), 0.008);
    return carve(d, boneDist(x, y, z, true) - 0.003, 0.005);
  };

// ---- below the diaphragm

const SKIRT_IN = 0.0075; // to the wall of the chest: the diaphragm's skirt and a gap

const eso = oesophagus(0.0085);
const AROUND_LIVER: readonly Field[] = [stomach, kidneyRight, upperColon, duodenum, adrenalRight, eso];

/** Thick on the right under the dome, thin on the left before the stomach, with a slanting sharp lower edge. */
export const liver: Field = (x, y, z) => {
  let d = cavity(x, y, z) + SKIRT_IN;
  d = smax(d, y - (diaphragm(x, z) - 0.01), 0.012);
  d = carve(d, heart(x, y, z) - 0.012, 0.008);
  const lowerEdge =
    1.1 +
    0.098 * smoothstep(-0.11, 0.085, x) +
    0.03 * smoothstep(0, 0.09, z) * smoothstep(-0.06, 0.06, x) -
    0.016 * Math.exp(-((x + 0.012) ** 2) / 0.0006);
  d = smax(d, lowerEdge - y, 0.01);
  d = smax(d, x - 0.07, 0.02);
  const back = -0.035 + 0.045 * smoothstep(-0.012, 0.012, x) + 0.45 * Math.max(0, x);
  d = smax(d, back - z, 0.012);
  d += 0.004 * Math.exp(-((x - 0.005) ** 2) / 0.00006) * smoothstep(0.05, 0.09, z); // notch of its ligament
  for (const organ of AROUND_LIVER) d = carve(d, organ(x, y, z) - 0.004, 0.006);
  d = carve(d, gallbladder(x, y, z) - 0.0015, 0.004);
  return carve(d, boneDist(x, y, z) - 0.002, 0.004);
};

const SPLEEN: RestPoint = [0.112, 1.158, -0.048];
const SPLEEN_R: RestPoint = [0.03, 0.056, 0.04];
const AROUND_SPLEEN: readonly Field[] = [stomach, kidneyLeft, upperColon, adrenalLeft];

export const spleen: Field = (x, y, z) => {
  let d = ell(x, y, z, SPLEEN, SPLEEN_R);
  d = smax(d, cavity(x, y, z) + SKIRT_IN, 0.01);
  d = smax(d, y - (diaphragm(x, z) - 0.008), 0.01);
  for (const organ of AROUND_SPLEEN) d = carve(d, organ(x, y, z) - 0.004, 0.012);
  return carve(d, boneDist(x, y, z) - 0.002, 0.008);
};

const lowerVenaCava = pipe([-0.022, 1.3, 0.02], [-0.022, 1.2, -0.028], 0.0125);
const aorta = pipe([0.018, 1.3, -0.035], [0.015, 1.18, -0.034], 0.0135);
const SLOPE_STEP = 0.002;

/** A sheet of muscle 3 mm thick: the dome, a bowl under the heart, and a skirt down the inside of the ribs. */
export const diaphragmSheet: Field = (x, y, z) => {
  const top = diaphragm(x, z);
  const gx = (diaphragm(x + SLOPE_STEP, z) - diaphragm(x - SLOPE_STEP, z)) / (2 * SLOPE_STEP);
  const gz = (diaphragm(x, z + SLOPE_STEP) - diaphragm(x, z - SLOPE_STEP)) / (2 * SLOPE_STEP);
  const above = (y - top) / Math.sqrt(1 + gx * gx + gz * gz);
  let d = Math.abs(above + 0.002) - 0.0015;
  const h = heart(x, y, z);
  d = Math.max(d, -(h - 0.0035));
  d = Math.min(d, Math.max(Math.abs(h - 0.005) - 0.0015, above + 0.0005));
  const wall = cavity(x, y, z);
  d = Math.max(d, wall + 0.001);
  const skirt = Math.max(Math.abs(wall + 0.0025) - 0.0015, y - (top - 0.0005), skirtLow(x, z) - y);
  d = Math.min(d, skirt);
  d = carve(d, eso(x, y, z) - 0.0015, 0.002);
  d = carve(d, lowerVenaCava(x, y, z), 0.002);
  d = carve(d, aorta(x, y, z), 0.002);
  return carve(d, spine(x, y, z), 0.003);
};
