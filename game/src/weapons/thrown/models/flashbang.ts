// flashbang.ts: the stun grenade: a hexagonal tube with vents, and the lever and pin that stay behind.

import { Mesh, MeshStandardMaterial, type Object3D } from 'three';
import { once } from '../../../core/once';
import { Kit } from '../../../world/kit';
import { PIN_STEEL } from './grenade';

const WIDE = 0.023; // m, to a corner
const FACE = WIDE * Math.cos(Math.PI / 6); // one of them looks along +X, where the lever lies
const BODY = 0x4a4f46;
const BAND = 0x2e332c;
const VENT = 0x0d0e0d;
const METAL = 0x6c6f72;

export function flashbangModel(withPin = true): { body: Object3D[]; ring: Object3D | null } {
  const tube = new Mesh(tubeShape(), tubePaint());
  if (!withPin) return { body: [tube], ring: null };
  const ring = new Mesh(pinShape(), pinPaint());
  return { body: [tube, new Mesh(leverShape(), tubePaint()), ring], ring };
}

const tubePaint = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.5, metalness: 0.5 }),
);
const pinPaint = once(() => new MeshStandardMaterial({ vertexColors: true, roughness: 0.3, metalness: 0.9 }));

const tubeShape = once(() => {
  const kit = new Kit();
  const hexagon = (r: number, h: number, color: number, y: number) =>
    kit.cyl(r, h, color, 0, y, 0, 0, 0, 0, 6);
  hexagon(WIDE, 0.1, BODY, 0);
  hexagon(0.0235, 0.006, BAND, -0.051);
  hexagon(0.0235, 0.004, BAND, 0.049);
  for (let k = 1; k < 6; k++) {
    const a = (k * Math.PI) / 3;
    for (const y of [-0.03, 0, 0.03]) {
      const out = FACE - 0.0012; // just proud of the face, so that it is seen
      kit.cyl(0.0042, 0.003, VENT, out * Math.cos(a), y, -out * Math.sin(a), 0, a, -Math.PI / 2, 8);
    }
  }
  return kit.cyl(0.011, 0.022, METAL, 0, 0.062, 0, 0, 0, 0, 18).geometry();
});

const leverShape = once(() => {
  const T = 0.0022; // m
  const W = 0.013;
  const across = FACE + T - 0.0114;
  return new Kit()
    .box(T, 0.084, W, METAL, FACE + T / 2, 0.011, 0)
    .box(across, T, W, METAL, 0.0114 + across / 2, 0.0525, 0)
    .box(T, 0.024, W, METAL, 0.0125, 0.0635, 0)
    .box(0.016, T, W, METAL, 0.0045, 0.0745, 0)
    .geometry();
});

const pinShape = once(() =>
  new Kit()
    .cyl(0.0012, 0.028, PIN_STEEL, 0.003, 0.064, -0.002, Math.PI / 2)
    .torus(0.0115, 0.0016, PIN_STEEL, 0.003, 0.064, -0.0275, 0, Math.PI / 2, 0, 28)
    .geometry(),
);
