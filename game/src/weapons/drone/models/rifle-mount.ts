// rifle-mount.ts: how a rifle is taped under a drone, with the servo that pulls its trigger; and the rifle that hangs there
// until the real one's file has come.

import { Box3, Group, Vector3 } from 'three';
import type { Kit } from '../../../world/kit';
import type { CarriedModel } from '../../carried/models';
import { borrow } from './dispose';

export const TAPE = 0x1f5fd0;
export const STEEL = 0x2a2a2c;
export const WOOD = 0x7a4524;

const HALF = Math.PI / 2; // lays a cylinder along Z
const RECEIVER = { y: -0.075, z: 0.1 }; // m, its centre under the drone
const TOP = -0.03; // m, of the rifle
const MIDDLE = -0.025; // m, ahead of the drone's centre

export function akMount(kit: Kit, fs: number, loaded: boolean): void {
  if (!loaded) akKit(kit, RECEIVER.y, RECEIVER.z);
  const top = -0.006 * fs;
  kit
    .box(0.025, 0.02, 0.03, 0x111111, 0.034, -0.115, 0.13)
    .box(0.003, 0.003, 0.1, 0xb02020, 0.034, -0.095, 0.08, -0.4)
    .box(0.03, 0.01, 0.42, 0x8a8f96, 0, top, 0.02);
  wrap(kit, top, -0.1, 0.05, 0.08);
  wrap(kit, top, 0.08, 0.06, -0.05);
  wrap(kit, top, 0.22, 0.045, 0.03);
}

/** Tape around rifle and bar, wound by hand: each a little askew. */
function wrap(kit: Kit, top: number, z: number, width: number, yaw: number): void {
  const h = top + 0.111;
  for (const x of [-0.028, 0.028]) kit.box(0.004, h, width, TAPE, x, (top - 0.111) / 2, z, 0, yaw);
  kit.box(0.06, 0.004, width, TAPE, 0, -0.111, z, 0, yaw);
  kit.box(0.036, 0.004, width, TAPE, 0, top + 0.006, z, 0, yaw);
}

/** The receiver's centre at (0, y, z0), the barrel ahead. */
function akKit(kit: Kit, y: number, z0: number): void {
  kit
    .box(0.05, 0.065, 0.3, STEEL, 0, y, z0)
    .box(0.046, 0.02, 0.26, 0x333336, 0, y + 0.035, z0)
    .cyl(0.011, 0.42, STEEL, 0, y + 0.008, z0 - 0.36, HALF, 0, 0, 10)
    .cyl(0.008, 0.2, STEEL, 0, y + 0.03, z0 - 0.26, HALF, 0, 0, 8)
    .box(0.052, 0.05, 0.18, WOOD, 0, y + 0.005, z0 - 0.24)
    .box(0.008, 0.04, 0.01, STEEL, 0, y + 0.03, z0 - 0.52)
    .cyl(0.015, 0.05, STEEL, 0, y + 0.008, z0 - 0.585, HALF, 0, 0, 10)
    .box(0.03, 0.09, 0.06, 0x8a3a1a, 0, y - 0.075, z0 - 0.07, 0.2)
    .box(0.03, 0.08, 0.055, 0x8a3a1a, 0, y - 0.15, z0 - 0.1, 0.45)
    .box(0.03, 0.09, 0.04, WOOD, 0, y - 0.07, z0 + 0.07, -0.3)
    .box(0.006, 0.004, 0.06, STEEL, 0, y - 0.045, z0 + 0.02)
    .box(0.04, 0.07, 0.22, WOOD, 0, y - 0.02, z0 + 0.25, 0.1);
}

/** The real rifle where the other one would hang. */
export function akGlb(rifle: CarriedModel): Group {
  const box = new Box3().setFromObject(rifle);
  const middle = box.getCenter(new Vector3());
  rifle.position.add(new Vector3(-middle.x, TOP - box.max.y, MIDDLE - middle.z));
  return new Group().add(borrow(rifle));
}
