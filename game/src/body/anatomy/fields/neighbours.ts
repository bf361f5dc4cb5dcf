// neighbours.ts: simple shapes of the organs that press hollows into the modelled ones. Rest pose, m.

import type { RestPoint } from '../../shape/body-def';
import { COLON_PTS, COLON_R, ESO_PTS, STOMACH_N, STOMACH_R } from '../centrelines';
import { cap, chainCap, ell, type Field } from './distances';

const ellipsoid =
  (centre: RestPoint, axes: RestPoint): Field =>
  (x, y, z) =>
    ell(x, y, z, centre, axes);

const ball = (centre: RestPoint, r: number): Field => ellipsoid(centre, [r, r, r]);

const HAUSTRA = 0.001; // by which the pouches stand out
const COLON_RADII = [...COLON_R, COLON_R[COLON_R.length - 1]].map((r) => r + HAUSTRA);
const UPPER_COLON = COLON_PTS.slice(1, 7);
const UPPER_COLON_RADII = COLON_RADII.slice(1, 7);

export const wholeColon: Field = (x, y, z) => chainCap(x, y, z, COLON_PTS, COLON_RADII, 0.006);
/** Between the tops of the ascending and the descending part. */
export const upperColon: Field = (x, y, z) => chainCap(x, y, z, UPPER_COLON, UPPER_COLON_RADII, 0.006);
export const stomach: Field = (x, y, z) => chainCap(x, y, z, STOMACH_N, STOMACH_R, 0.006);

const DUODENUM: readonly RestPoint[] = [
  [-0.01, 1.126, 0.06],
  [-0.03, 1.105, 0.04],
  [-0.034, 1.07, 0.03],
  [0, 1.06, 0.03],
  [0.03, 1.075, 0.02],
];
const DUODENUM_R = [0.012, 0.012, 0.012, 0.011, 0.011];
export const duodenum: Field = (x, y, z) => chainCap(x, y, z, DUODENUM, DUODENUM_R);

/** From the chest through the diaphragm: without the throat. */
const LOWER_ESO = ESO_PTS.slice(1, 5);
export const oesophagus = (r: number): Field => {
  const radii = LOWER_ESO.map(() => r);
  return (x, y, z) => chainCap(x, y, z, LOWER_ESO, radii);
};

const GALL_A: RestPoint = [-0.06, 1.128, 0.03];
const GALL_B: RestPoint = [-0.052, 1.106, 0.064];
export const gallbladder: Field = (x, y, z) => cap(x, y, z, GALL_A, GALL_B, 0.0125);

export const kidneyRight = ellipsoid([-0.063, 1.072, -0.069], [0.024, 0.052, 0.022]);
export const kidneyLeft = ellipsoid([0.063, 1.087, -0.069], [0.024, 0.052, 0.022]);
export const adrenalRight = ball([-0.056, 1.132, -0.068], 0.011);
export const adrenalLeft = ball([0.056, 1.147, -0.068], 0.011);
export const bladder = ball([0, 0.928, 0.028], 0.027);
