// muzzles.ts: what is screwed on a barrel. Metres; it begins at the muzzle and reaches forward, along -Z.

import type { Mesh } from 'three';
import { Kit } from '../../../world/kit';
import { ALONG, DARK, EDGE, HOLE, MID, partMesh, ROUND } from './part-mesh';

export interface MuzzleDevice {
  obj: Mesh;
  len: number; // m by which the muzzle moves forward
}

const PORT = 0x08090a;
const WIDEST_BELOW_SIGHTS = 0.0125; // m: the pistol's sights stand 13.9 mm above its bore
const LENGTH: Readonly<Record<string, number>> = { barrett: 0.3, pistol: 0.15, uzi: 0.15, shotgun: 0.2 };

/** Null for a bare muzzle. `kind`: the built-in gun that it is or goes by; `bore`: m, radius. */
export function buildMuzzle(id: string | null, bore: number, kind: string): MuzzleDevice | null {
  if (id === 'suppressor') return suppressor(bore, kind);
  if (id === 'comp') return compensator(bore);
  return id === 'choke' ? choke(bore) : null;
}

/** A ring or rod from one distance ahead to another. */
function rod(kit: Kit, r: number, from: number, to: number, color: number, r1 = r): void {
  kit.cone(r1, r, to - from, color, 0, 0, -(from + to) / 2, ALONG, 0, 0, ROUND); // its foot looks forward
}

function suppressor(bore: number, kind: string): MuzzleDevice {
  const R = kind === 'pistol' ? WIDEST_BELOW_SIGHTS : Math.max(0.0155, 1.9 * bore);
  const len = LENGTH[kind] ?? 0.18;
  const kit = new Kit();
  rod(kit, 1.25 * bore, 0, 0.03, EDGE);
  rod(kit, 0.94 * R, 0.016, 0.036, MID);
  rod(kit, R, 0.035, len - 0.012, DARK);
  for (let i = 0; i < 3; i++) {
    const at = 0.06 + (i * (len - 0.1)) / 2;
    rod(kit, 1.012 * R, at - 0.002, at + 0.002, MID);
  }
  rod(kit, R, len - 0.012, len, EDGE, 0.8 * R);
  rod(kit, 0.8 * bore, len - 0.001, len + 0.0002, HOLE);
  return { obj: partMesh(kit), len };
}

function compensator(bore: number): MuzzleDevice {
  const R = 1.55 * bore;
  const len = 0.055;
  const kit = new Kit();
  rod(kit, R, 0, len - 0.003, DARK);
  for (let i = 0; i < 3; i++) {
    const z = -0.014 - 0.013 * i;
    kit.box(0.9 * R, 0.002, 0.006, PORT, 0, R - 0.0004, z);
    for (const side of [-1, 1]) kit.box(0.002, 0.9 * R, 0.006, PORT, side * (R - 0.0004), 0, z);
  }
  rod(kit, 1.04 * R, len - 0.006, len, EDGE);
  rod(kit, bore, len - 0.001, len + 0.0002, HOLE);
  return { obj: partMesh(kit), len };
}

function choke(bore: number): MuzzleDevice {
  const R = 1.3 * bore;
  const len = 0.045;
  const kit = new Kit();
  rod(kit, R, 0, len, MID);
  for (let i = 0; i < 4; i++) rod(kit, 1.06 * R, 0.01 + 0.008 * i, 0.014 + 0.008 * i, EDGE);
  rod(kit, 0.85 * bore, len - 0.001, len + 0.0002, HOLE);
  return { obj: partMesh(kit), len };
}
