// models.ts: the launcher's two sights and its two projectiles. The tube lies along Z, its front at -Z.

import {
  type BufferGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Vector3,
} from 'three';
import { Kit } from '../../world/kit';

export interface Sight {
  object: Object3D;
  eye: Vector3; // where the line of sight begins
}

const ALONG = Math.PI / 2; // turns a cylinder's foot to the front, -Z
const BASE_UP = 0.0588; // m: its corners just meet the tube's curve

/** Solid along Z between a centre and its length. */
function rod(kit: Kit, r: number, length: number, y: number, z: number, color: number, seg = 24): void {
  kit.cyl(r, length, color, 0, y, z, ALONG, 0, 0, seg);
}

/** `front`, `rear`: radii. */
function taper(
  kit: Kit,
  front: number,
  rear: number,
  length: number,
  y: number,
  z: number,
  color: number,
  seg = 24,
): void {
  kit.cone(front, rear, length, color, 0, y, z, ALONG, 0, 0, seg);
}

// ---- the telescope of the rocket

const AY = 0.104; // m, its axis above the tube's

export function scopeModel(): Sight {
  const [black, mid, rubber, glass] = [0x1d1f1a, 0x2a2d25, 0x101110, 0x0e171c];
  const kit = new Kit();
  rod(kit, 0.0155, 0.155, AY, -0.0425, black);
  taper(kit, 0.021, 0.0155, 0.025, AY, -0.1325, black);
  rod(kit, 0.021, 0.03, AY, -0.16, black);
  rod(kit, 0.0175, 0.002, AY, -0.1755, glass);
  taper(kit, 0.0155, 0.0185, 0.015, AY, 0.0425, black);
  rod(kit, 0.0185, 0.025, AY, 0.0625, black);
  rod(kit, 0.0198, 0.015, AY, 0.0825, rubber);
  rod(kit, 0.0145, 0.002, AY, 0.0895, glass);
  kit.cyl(0.0085, 0.012, mid, 0, 0.1245, -0.04, 0, 0, 0, 18);
  kit.cyl(0.0092, 0.003, black, 0, 0.131, -0.04, 0, 0, 0, 18);
  kit.cyl(0.0085, 0.012, mid, 0.0205, AY, -0.04, 0, 0, ALONG, 18);
  for (const z of [-0.085, 0]) {
    rod(kit, 0.0182, 0.014, AY, z, mid);
    kit.box(0.015, 0.026, 0.012, mid, 0, 0.0748, z);
  }
  kit.rbox(0.028, 0.008, 0.164, 0.002, mid, 0, BASE_UP, -0.03);
  for (const z of [-0.105, 0.045]) rod(kit, 0.0588, 0.008, 0, z, black, 28);
  rod(kit, 0.0396, 0.002, 0, -0.22, 0x0b0b0a, 28); // no sky is seen through the tube
  return {
    object: kit.mesh({ roughness: 0.55, metalness: 0.3, shadow: false }),
    eye: new Vector3(0, AY, 0.0905),
  };
}

// ---- the open window of the guided missile

export function stingerSight(): Sight {
  const [black, mid] = [0x1b1c1e, 0x2b2d30];
  const up = 0.108;
  const kit = new Kit();
  for (const y of [0.1335, 0.0825]) kit.box(0.08, 0.005, 0.01, black, 0, y, -0.14);
  for (const x of [-0.0375, 0.0375]) kit.box(0.005, 0.056, 0.01, black, x, up, -0.14);
  kit.box(0.016, 0.0192, 0.012, mid, 0, 0.0714, -0.14);
  kit.torus(0.0075, 0.0022, black, 0, up, 0.022, 0, 0, 0, 24);
  kit.box(0.007, 0.0385, 0.008, mid, 0, 0.08105, 0.022);
  kit.rbox(0.03, 0.008, 0.2, 0.002, mid, 0, BASE_UP, -0.06);
  for (const z of [-0.15, 0.035]) rod(kit, 0.0588, 0.008, 0, z, black, 28);
  rod(kit, 0.0396, 0.002, 0, -0.331, 0x1e2a30, 28);
  const pane = new Mesh(
    new PlaneGeometry(0.07, 0.046),
    new MeshBasicMaterial({
      color: 0x7fb8a8,
      transparent: true,
      opacity: 0.14,
      side: DoubleSide,
      depthWrite: false,
    }),
  );
  pane.position.set(0, up, -0.14);
  pane.renderOrder = 2;
  const object = new Group().add(kit.mesh({ roughness: 0.45, metalness: 0.35, shadow: false }), pane);
  return { object, eye: new Vector3(0, up, 0.024) };
}

// ---- what flies

interface Fins {
  from: number; // m off the axis
  to: number;
  front: number; // m along Z
  rear: number;
  thick: number;
  turn: number; // rad of the first
}

function fins(kit: Kit, { from, to, front, rear, thick, turn }: Fins, color: number): void {
  const [out, z] = [(from + to) / 2, (front + rear) / 2];
  for (let i = 0; i < 4; i++) {
    const a = turn + (i * Math.PI) / 2;
    kit.box(to - from, thick, rear - front, color, out * Math.cos(a), out * Math.sin(a), z, 0, 0, a);
  }
}

export function heatRound(): BufferGeometry {
  const [olive, black] = [0x4b5530, 0x1c1d1a];
  const kit = new Kit();
  rod(kit, 0.04, 0.2, 0, 0, olive, 16);
  rod(kit, 0.0405, 0.012, 0, -0.06, 0xc9a91e, 16);
  taper(kit, 0.014, 0.04, 0.13, 0, -0.165, olive, 16);
  rod(kit, 0.008, 0.06, 0, -0.255, black, 10);
  taper(kit, 0.04, 0.026, 0.05, 0, 0.125, black, 16);
  fins(kit, { from: 0, to: 0.07, front: 0.1, rear: 0.16, thick: 0.002, turn: 0 }, black);
  return kit.geometry();
}

export function stingerMissile(): BufferGeometry {
  const [body, black] = [0xb8bcc0, 0x1a1b1d];
  const turn = Math.PI / 4;
  const kit = new Kit();
  rod(kit, 0.035, 1.3, 0, 0.08, body, 16);
  taper(kit, 0.022, 0.035, 0.12, 0, -0.63, body, 16);
  kit.sphere(0.022, 0x2a3036, 0, 0, -0.69, 14);
  fins(kit, { from: 0.025, to: 0.075, front: -0.525, rear: -0.475, thick: 0.0025, turn }, black);
  fins(kit, { from: 0.025, to: 0.095, front: 0.615, rear: 0.705, thick: 0.0025, turn }, black);
  return kit.geometry();
}
