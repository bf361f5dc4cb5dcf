// grenade.ts: the fragmentation grenade, with the lever and pin that stay behind when it is thrown.

import { type BufferGeometry, Mesh, MeshStandardMaterial, type Object3D } from 'three';
import { once } from '../../../core/once';
import { Kit } from '../../../world/kit';

const R = 0.032; // m
const OLIVE = 0x3b4330;
const SEAM = 0x2e3526;
const METAL = 0x6c6f72;
const DARK = 0x4d5054;
export const PIN_STEEL = 0xa4a7aa;

/** The ring is the pin with which it is made live; null without one. */
export function grenadeModel(withPin = true): { body: Object3D[]; ring: Object3D | null } {
  const shell = new Mesh(shellShape(), shellPaint());
  if (!withPin) return { body: [shell], ring: null };
  const ring = new Mesh(pinShape(), pinPaint());
  return { body: [shell, new Mesh(leverShape(), leverPaint()), ring], ring };
}

const shellPaint = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.7, metalness: 0.2 }),
);
const leverPaint = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.4, metalness: 0.7 }),
);
const pinPaint = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.3, metalness: 0.85 }),
);

const shellShape = once(() =>
  new Kit()
    .sphere(R, OLIVE, 0, 0, 0, 28)
    .torus(R, 0.0009, SEAM, 0, -0.12 * R, 0, Math.PI / 2, 0, 0, 36)
    .cyl(0.0095, 0.009, DARK, 0, R + 0.0015, 0, 0, 0, 0, 20)
    .cyl(0.0115, 0.013, METAL, 0, R + 0.012, 0, 0, 0, 0, 20)
    .cyl(0.0085, 0.003, DARK, 0, R + 0.02, 0, 0, 0, 0, 18)
    .geometry(),
);

const STRIPS = 7;

/** A plate over the fuse, then strips that follow the body down. */
const leverShape = once((): BufferGeometry => {
  const kit = new Kit();
  kit.box(0.017, 0.0018, 0.012, METAL, 0.0035, R + 0.0225, 0);
  kit.box(0.0018, 0.026, 0.012, METAL, 0.0125, R + 0.0095, 0);
  const out = R + 0.0022;
  const from = Math.asin(0.0125 / out);
  const arc = (1.75 - from) / STRIPS; // rad from the top
  for (let i = 0; i < STRIPS; i++) {
    const m = from + (i + 0.5) * arc;
    const [x, y] = [out * Math.sin(m), out * Math.cos(m)];
    kit.box(1.08 * arc * out, 0.0018, 0.012 - 0.0006 * i, METAL, x, y, 0, 0, 0, -m);
  }
  return kit.geometry();
});

const pinShape = once(() =>
  new Kit()
    .cyl(0.0012, 0.03, PIN_STEEL, 0.004, R + 0.012, -0.002, Math.PI / 2)
    .torus(0.0115, 0.0016, PIN_STEEL, 0.004, R + 0.012, -0.0285, 0, Math.PI / 2, 0, 28)
    .geometry(),
);

/** Tape round the waist of a grenade that the player has made. */
export function customBand(): Object3D {
  const band = new Mesh(bandShape(), bandPaint());
  band.castShadow = true;
  return band;
}

const bandShape = once(() =>
  new Kit().torus(1.005 * R, 0.0035, 0xffffff, 0, 0, 0, Math.PI / 2, 0, 0, 32).geometry(),
);
const bandPaint = once(() => new MeshStandardMaterial({ color: 0x7cc6ee, roughness: 0.6, metalness: 0 }));
