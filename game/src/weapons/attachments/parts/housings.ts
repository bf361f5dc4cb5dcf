// housings.ts: lamps and lasers as they sit on a gun. The origin is the middle of the glass, and the light leaves along
// -Z. Small ones clamp under a rail; long ones lie along the gun's side, their clamp toward -X.

import {
  CircleGeometry,
  DataTexture,
  Group,
  LinearFilter,
  Mesh,
  MeshBasicMaterial,
  SRGBColorSpace,
} from 'three';
import { Kit } from '../../../world/kit';
import { ALONG, DARK, EDGE, MID, partMesh, ROUND } from './part-mesh';

/** Whatever reaches down from a rail has its top here, m above the glass. */
export const CLAMP_TOP = 0.0175;

export interface LongHousing {
  len: number; // m of its body
  clampZ?: number;
  gap?: number; // m from the clamp to the gun
}

/** Its end stays 2 mm before the pistol's trigger guard. */
const SMALL = { head: 0.013, end: 0.045 };

export function buildLight(long?: LongHousing): Group {
  return long ? longLight(long) : smallLight();
}

export function buildLaser(long?: LongHousing): Group {
  return long ? longLaser(long) : smallLaser();
}

const tube = (kit: Kit, r: number, from: number, to: number, color: number, r0 = r) =>
  kit.cone(r0, r, to - from, color, 0, 0, (from + to) / 2, ALONG, 0, 0, ROUND); // r0 at its front

// ---- lamps

function smallLight(): Group {
  const { head, end } = SMALL;
  const kit = new Kit().rbox(
    0.028,
    0.024,
    end - head + 0.004,
    0.005,
    DARK,
    0,
    -0.001,
    (head + end) / 2 - 0.002,
  );
  tube(kit, 0.0135, 0.0006, head + 0.002, DARK);
  tube(kit, 0.0141, 0, 0.0035, EDGE, 0.0135);
  railClamp(kit, 0.026);
  paddles(kit, end);
  kit.rbox(0.016, 0.002, 0.022, 0.0008, MID, 0, -0.0136, 0.029);
  return new Group().add(partMesh(kit), glass(0.0104, 0.0004, lampGlass()));
}

/** Both of them under the gun: a jaw with a bolt across. */
function railClamp(kit: Kit, z: number): void {
  kit.rbox(0.024, 0.0075, 0.026, 0.0012, MID, 0, CLAMP_TOP - 0.00375, z);
  kit.cyl(0.0034, 0.029, EDGE, 0, CLAMP_TOP - 0.0045, z, 0, 0, ALONG, 16);
}

function paddles(kit: Kit, end: number): void {
  for (const side of [-1, 1]) {
    kit.rbox(0.008, 0.011, 0.004, 0.001, EDGE, side * 0.0095, 0.001, end + 0.0004, 0, -0.22 * side, 0);
  }
}

function longLight({ len, clampZ = len / 2, gap = 0.006 }: LongHousing): Group {
  const kit = new Kit();
  tube(kit, 0.0136, 0.0006, 0.026, DARK);
  tube(kit, 0.0142, 0, 0.004, EDGE, 0.0136);
  tube(kit, 0.0106, 0.026, 0.034, DARK, 0.0136);
  tube(kit, 0.0106, 0.034, len, DARK);
  const rings = 5;
  for (let i = 0; i < rings; i++) {
    const z = 0.046 + (i * (len - 0.032 - 0.046)) / (rings - 1);
    tube(kit, 0.0111, z - 0.001, z + 0.001, MID);
  }
  tube(kit, 0.0118, len - 0.016, len, MID);
  tube(kit, 0.0065, len, len + 0.003, EDGE);
  sideClamp(kit, 0.0106, gap, clampZ);
  return new Group().add(partMesh(kit), glass(0.0114, 0.0004, lampGlass()));
}

/** A foot, the plate that grips the gun, and its screw. `half`: from the middle of the body to its side. */
function sideClamp(kit: Kit, half: number, gap: number, z: number): void {
  const wide = gap + 0.01;
  kit.rbox(wide, 0.014, 0.018, 0.0015, MID, -half - gap / 2 + 0.003, 0, z);
  kit.rbox(0.003, 0.02, 0.024, 0.001, EDGE, -half - gap + 0.001, 0, z);
  kit.cyl(0.003, 0.004, EDGE, -half - gap / 2 + 0.002, 0.0078, z, 0, 0, 0, 12);
}

// ---- lasers

function smallLaser(): Group {
  const kit = new Kit().rbox(0.026, 0.021, 0.036, 0.004, DARK, 0, 0, 0.021);
  tube(kit, 0.0052, 0.0008, 0.006, EDGE);
  railClamp(kit, 0.021);
  paddles(kit, 0.039);
  screw(kit, 0.0132, 0.002, 0.018, 0, ALONG);
  screw(kit, 0, -0.0106, 0.016, 0, 0);
  kit.rbox(0.014, 0.0016, 0.012, 0.0006, MID, 0, -0.0108, 0.03);
  return new Group().add(partMesh(kit), glass(0.0026, 0.0006, laserGlass()));
}

function longLaser({ len, gap = 0.004 }: LongHousing): Group {
  const clampZ = 0.52 * len;
  const kit = new Kit().rbox(0.021, 0.025, len - 0.012, 0.003, DARK, 0, 0, (len + 0.012) / 2);
  tube(kit, 0.0072, 0.001, 0.014, MID);
  tube(kit, 0.0078, 0, 0.003, EDGE);
  screw(kit, 0, 0.0128, 0.028, 0, 0);
  screw(kit, 0.0108, 0, 0.028, 0, ALONG);
  tube(kit, 0.005, len, len + 0.002, MID);
  kit.box(0.0006, 0.008, 0.016, 0xd8b42a, 0.0106, 0, len - 0.014);
  kit.box(0.0007, 0.0016, 0.013, DARK, 0.0107, 0.001, len - 0.014);
  sideClamp(kit, 0.0105, gap, clampZ);
  return new Group().add(partMesh(kit), glass(0.0029, 0.0006, laserGlass()));
}

/** Turned to adjust it: a cap with a slot. */
function screw(kit: Kit, x: number, y: number, z: number, rx: number, rz: number): void {
  kit.cyl(0.0036, 0.0026, EDGE, x, y, z, rx, 0, rz, 16);
  const [sx, sy] = rz ? [0.003, 0.0008] : [0.0008, 0.003];
  kit.box(sx, sy, 0.0056, DARK, x, y, z);
}

// ---- glass. One material for all lamps and one for all lasers: there is one switch, too.

const LENS_OFF = 0x9aa2a8;
const LENS_LIT = 5; // x: so bright that it reads as white
const WINDOW_OFF = 0x3a0d0b;

let lamp: MeshBasicMaterial | null = null;
let laser: MeshBasicMaterial | null = null;
// As they look now: they are told in every frame, and a colour costs three powers
let lampLit = false;
let windowColour = WINDOW_OFF;

function lampGlass(): MeshBasicMaterial {
  lamp ??= new MeshBasicMaterial({ map: reflector(), color: LENS_OFF, toneMapped: false });
  return lamp;
}

function laserGlass(): MeshBasicMaterial {
  laser ??= new MeshBasicMaterial({ color: WINDOW_OFF, toneMapped: false });
  return laser;
}

export function lightLamps(on: boolean): void {
  if (!lamp || on === lampLit) return;
  lampLit = on;
  lamp.color.setHex(LENS_OFF).multiplyScalar(on ? LENS_LIT : 1);
}

/** In the beam's colour, or dark with null. */
export function lightWindows(color: number | null): void {
  const shown = color ?? WINDOW_OFF;
  if (!laser || shown === windowColour) return;
  windowColour = shown;
  laser.color.setHex(shown);
}

function glass(r: number, ahead: number, material: MeshBasicMaterial): Mesh {
  return new Mesh(new CircleGeometry(r, 24).rotateY(Math.PI).translate(0, 0, -ahead), material);
}

const TEXELS = 64;
const RINGS = 6;

/** Rings of the reflector around a square yellow chip. */
function reflector(): DataTexture {
  const data = new Uint8Array(4 * TEXELS * TEXELS);
  for (let i = 0; i < TEXELS * TEXELS; i++) {
    const x = (i % TEXELS) + 0.5 - TEXELS / 2;
    const y = Math.floor(i / TEXELS) + 0.5 - TEXELS / 2;
    const color = reflectorAt(x, y);
    data.set([color >> 16, (color >> 8) & 255, color & 255, 255], 4 * i);
  }
  const texture = new DataTexture(data, TEXELS, TEXELS);
  texture.colorSpace = SRGBColorSpace;
  texture.magFilter = texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

function reflectorAt(x: number, y: number): number {
  const side = Math.max(Math.abs(x), Math.abs(y));
  if (side < 2) return 0xe8e2b8;
  if (side < 4) return 0xc9c39a;
  const ring = Math.round((Math.hypot(x, y) - 8) / 4.2);
  const off = Math.abs(Math.hypot(x, y) - 8 - 4.2 * ring);
  if (ring < 0 || ring >= RINGS || off > 1) return 0x6c737a;
  return ring % 2 === 0 ? 0x545a60 : 0x8d959c;
}
