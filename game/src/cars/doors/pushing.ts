// pushing.ts: the player walks against open doors, which swing.

import { Vector3 } from 'three';
import { clamp } from '../../core/maths';
import type { Player } from '../../player/player';
import type { Car } from '../car';

const NEAR = 4; // m
const HALF_LEAF = 0.05; // m of its thickness
const STRONGEST = 400; // N

const feet = new Vector3();

export function doorPlayer(car: Car, P: Player, r: number, dt: number): void {
  const { pos, spec, heading } = car;
  if (spec.bus || P.vehicle || dt <= 0) return;
  const { position: p, velocity: v } = P;
  if ((p.x - pos.x) ** 2 + (p.z - pos.z) ** 2 > NEAR ** 2) return;
  feet.copy(p).applyMatrix4(car.inv);
  if (feet.y > 1.3 || feet.y + 1.6 < 0.42) return;
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  for (const door of car.doorSt) {
    const { d, a, k } = door;
    if (d.gull || door.off || door.latched || door.grab || a < 0.05) continue;
    const [hx, hz] = d.hinge;
    const long = 2 * (d.zc - hz);
    const ex = long * Math.sin(k * a);
    const ez = long * Math.cos(k * a);
    const qx = feet.x - hx;
    const qz = feet.z - hz;
    const u = clamp((qx * ex + qz * ez) / (long * long), 0.12, 1);
    let nx = qx - ex * u;
    let nz = qz - ez * u;
    const away = Math.hypot(nx, nz);
    const pen = r + HALF_LEAF - away;
    if (pen <= 0 || away < 1e-5) continue;
    nx /= away;
    nz /= away;
    // Out of the car's frame
    const wx = nx * c + nz * s;
    const wz = nz * c - nx * s;
    const coming = -(v.x * wx + v.z * wz);
    const into = Math.max(0, coming) + (0.3 * pen) / dt;
    if (into > 0.05) {
      const arm = Math.abs(long) * u;
      const want = (-Math.sign(k * (ez * nx - ex * nz)) * into) / arm;
      const most = (STRONGEST * arm * dt) / (d.mass * door.I3);
      if (want > 0 ? door.om < want : door.om > want) door.om += clamp(want - door.om, -most, most);
      door.target = null;
    }
    p.x += wx * pen;
    p.z += wz * pen;
    feet.x += nx * pen;
    feet.z += nz * pen;
    if (coming > 0) {
      v.x += 0.8 * coming * wx;
      v.z += 0.8 * coming * wz;
    }
  }
}
