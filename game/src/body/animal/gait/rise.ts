// rise.ts: how an animal gets up: it rolls onto its chest with the legs under the body, then straightens the forelegs,
// and the hind legs after them.

import { Matrix4, Quaternion, Vector3 } from 'three';
import { smooth } from '../../../core/maths';
import type { World } from '../../../world/world';
import { Q } from '../quadruped/particles';
import { trunkBasis } from '../trunk-basis';
import { findGround } from './feet';
import { placeHead } from './head';
import { placeLegs } from './legs';
import type { QuadLoco } from './quad-loco';
import { strideOf } from './stride';
import { placeTrunk } from './trunk';

const DURATION = 1.6; // s
const JOINTS = 24; // particles that the gait places

/** How the body lies when it begins to rise. */
export class Lying {
  readonly at = new Vector3(); // the loins
  readonly turned = new Quaternion(); // of the trunk against one that lies on its chest
}

const up = new Vector3();
const p = new Vector3();
const q = new Quaternion();
const NONE = new Quaternion();
const basis = new Matrix4();

export function startGetup(loco: QuadLoco, x: ArrayLike<number>, slow: number): void {
  const { _lay, heading, seqFrom } = loco;
  loco.mode = 'seq';
  loco.seqStage = 'sternal';
  loco.seqT = 0;
  loco.seqDur = DURATION * slow;
  loco.vel.set(0, 0, 0); // it may have fallen at a gallop, and would rise in that pose
  loco.turn = 0;
  loco._blendT = 1;
  _lay.at.fromArray(x, 3 * Q.LUMBAR);
  trunkBasis(x, Q.NECK, basis);
  _lay.turned.setFromRotationMatrix(basis);
  q.copy(_lay.turned).invert();
  for (let i = 0; i < JOINTS; i++) {
    p.fromArray(x, 3 * i)
      .sub(_lay.at)
      .applyQuaternion(q)
      .toArray(seqFrom, 3 * i);
  }
  q.setFromAxisAngle(up.set(0, 1, 0), -heading);
  _lay.turned.premultiply(q);
  liesOnChest(loco);
}

/** Forelegs ahead of the chest, hind legs tucked under the belly: heights over the ground (m), and how far ahead. */
function liesOnChest({ def, Z, _seqTo: to }: QuadLoco): void {
  const { REST } = def;
  const { H, legR, rt } = Z;
  const drop = REST[3 * Q.CHEST + 1] - 1.05 * rt;
  const put = (i: number, y: number, dz: number) => {
    to[3 * i] = REST[3 * i];
    to[3 * i + 1] = y;
    to[3 * i + 2] = REST[3 * i + 2] + dz;
  };
  for (const i of [Q.PELVIS, Q.HIP_L, Q.HIP_R, Q.LUMBAR, Q.CHEST, Q.SHO_L, Q.SHO_R, Q.NECK, Q.TAIL]) {
    put(i, REST[3 * i + 1] - drop, 0);
  }
  for (const i of [Q.HEAD, Q.SNOUT, Q.CROWN]) put(i, REST[3 * i + 1] - drop + 0.15 * H, 0);
  for (let side = 0; side < 2; side++) {
    put(Q.ELB_L + side, legR, 0.08 * H);
    put(Q.WRI_L + side, legR, 0.25 * H);
    put(Q.FPAW_L + side, REST[3 * Q.FPAW_L + 1], 0.33 * H);
    put(Q.KNEE_L + side, 1.3 * legR, 0.3 * H);
    put(Q.HOCK_L + side, 0.8 * legR, 0.05 * H);
    put(Q.HPAW_L + side, 0.8 * legR, 0.05 * H);
  }
}

export function rise(loco: QuadLoco, dt: number, world: World): void {
  loco.seqT += dt;
  const u = loco.seqT / loco.seqDur;
  if (u < 0.5) {
    rollOver(loco, smooth(2 * u));
    return;
  }
  if (loco.seqStage === 'sternal') {
    loco.seqStage = 'stand';
    loco.level();
    loco.plantAll();
    for (const leg of loco.feet) {
      findGround(loco, leg.pos, world);
      leg.plant(leg.pos.x, leg.pos.y, leg.pos.z, loco.heading);
    }
  }
  standUp(loco, 2 * u - 1, dt);
  if (u >= 1) loco.mode = 'stand';
}

/** The trunk turns as a whole, by the shorter way, while the legs are gathered. */
function rollOver(loco: QuadLoco, e: number): void {
  const { heading, out, root, seqFrom, _lay, _seqTo: to } = loco;
  const loins = 3 * Q.LUMBAR;
  q.slerpQuaternions(_lay.turned, NONE, e);
  up.set(0, 1, 0);
  const { x: ax, y: ay, z: az } = _lay.at;
  const h = root.y + to[loins + 1];
  for (let i = 0; i < JOINTS; i++) {
    const o = 3 * i;
    p.set(
      seqFrom[o] + (to[o] - to[loins] - seqFrom[o]) * e,
      seqFrom[o + 1] + (to[o + 1] - to[loins + 1] - seqFrom[o + 1]) * e,
      seqFrom[o + 2] + (to[o + 2] - to[loins + 2] - seqFrom[o + 2]) * e,
    );
    p.applyQuaternion(q).applyAxisAngle(up, heading);
    out[o] = ax + p.x;
    out[o + 1] = ay + (h - ay) * e + p.y;
    out[o + 2] = az + p.z;
  }
}

const FORE: ReadonlySet<number> = new Set<number>([
  ...[Q.CHEST, Q.NECK, Q.HEAD, Q.SNOUT, Q.CROWN, Q.SHO_L, Q.SHO_R],
  ...[Q.ELB_L, Q.ELB_R, Q.WRI_L, Q.WRI_R, Q.FPAW_L, Q.FPAW_R],
]);
const HIND_LATER = 0.25; // share of the rise

/** Ends in the pose in which the gait goes on. */
function standUp(loco: QuadLoco, u: number, dt: number): void {
  const { out, root, _f, _l, _seqTo: to } = loco;
  const stride = strideOf(loco, dt);
  placeTrunk(loco, stride, dt);
  placeHead(loco, dt);
  placeLegs(loco, stride);
  const fore = smooth(u / (1 - HIND_LATER));
  const hind = smooth((u - HIND_LATER) / (1 - HIND_LATER));
  for (let i = 0; i < JOINTS; i++) {
    const o = 3 * i;
    const e = FORE.has(i) ? fore : hind;
    const x = to[o];
    const z = to[o + 2];
    out[o] += (root.x + x * _l.x + z * _f.x - out[o]) * (1 - e);
    out[o + 1] += (root.y + to[o + 1] - out[o + 1]) * (1 - e);
    out[o + 2] += (root.z + x * _l.z + z * _f.z - out[o + 2]) * (1 - e);
  }
}
