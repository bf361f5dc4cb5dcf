// head.ts: where an animal holds its head. Neck and head turn as one piece about the neck's base.

import { approach, clamp, flat, wrapPi } from '../../../core/maths';
import { Q } from '../quadruped/particles';
import type { QuadLoco } from './quad-loco';

const HEAD = [Q.HEAD, Q.SNOUT, Q.CROWN] as const;
const TO_GROUND = 1.55; // rad, nose down, with which a lowered chest brings the muzzle to the ground
const DROOPS = 0.35; // rad, of who is weak
const REACHES_OUT = 0.3; // rad, in a gallop

export function placeHead(loco: QuadLoco, dt: number): void {
  const { def, heading, look, out, Z, _bow, _gallop, _t, _f, _l } = loco;
  const { REST } = def;
  const n = 3 * Q.NECK;
  let yaw = 0.15 * Math.sin(0.3 * _t);
  let pitch = 0;
  if (loco.lookActive) {
    const dx = look.x - out[n];
    const dz = look.z - out[n + 2];
    const up = look.y - out[3 * Q.HEAD + 1];
    yaw = clamp(wrapPi(Math.atan2(dx, dz) - heading), -1.2, 1.2);
    pitch = -clamp(Math.atan2(up, flat(dx, dz)), -0.5, 0.6);
  } else yaw += clamp(0.25 * loco.turn, -0.5, 0.5); // into the turn
  pitch += _bow * TO_GROUND + loco.weak * DROOPS + _gallop * REACHES_OUT;
  const follows = approach(5, dt);
  loco.headYaw += (yaw - loco.headYaw) * follows;
  loco.headPitch += (pitch - loco.headPitch) * follows;

  const sp = Math.sin(loco.headPitch);
  const cp = Math.cos(loco.headPitch);
  const sy = Math.sin(0.8 * loco.headYaw);
  const cy = Math.cos(0.8 * loco.headYaw);
  for (let p = 0; p < HEAD.length; p++) {
    const i = HEAD[p];
    const x = REST[3 * i] - REST[n];
    const y = REST[3 * i + 1] - REST[n + 1];
    const z = REST[3 * i + 2] - REST[n + 2];
    const ahead = z * cp + y * sp;
    const aside = x * cy + ahead * sy;
    const far = ahead * cy - x * sy;
    out[3 * i] = out[n] + aside * _l.x + far * _f.x;
    out[3 * i + 1] = Math.max(out[n + 1] + y * cp - z * sp, loco._frontGround + 0.4 * Z.hs);
    out[3 * i + 2] = out[n + 2] + aside * _l.z + far * _f.z;
  }
}
