// tools.ts: what paramedics hold and carry: a scalpel, a splint, bags for limbs and for bodies.

import type { Mesh } from 'three';
import { S } from '../../core/settings';
import { Kit } from '../../world/kit';
import { copies } from './copies';
import { bandGeo } from './tourniquet';

/** The blade toward -Z. */
export const scalpelModel = copies((): Mesh => {
  const k = new Kit();
  k.rbox(0.007, 0.004, 0.09, 0.0015, 0xb9bec4, 0, 0, 0.02);
  k.rbox(0.0075, 0.0045, 0.035, 0.0015, 0x8d9399, 0, 0, 0.01);
  k.prism(
    [
      [-0.015, -0.003],
      [0.008, -0.004],
      [0.015, 0.002],
      [-0.015, 0.003],
    ],
    0.0006,
    0xdfe3e6,
    ...([0, 0, -0.038, 0, Math.PI / 2] as const),
  );
  return k.mesh({ roughness: 0.25, metalness: 0.8 });
});

/** Rolled up around X. */
export const splintModel = copies((): Mesh => {
  const k = new Kit();
  const flat = Math.PI / 2;
  [
    [0.034, 0xe8741e],
    [0.027, 0x2b4a8a],
    [0.02, 0xe8741e],
  ].forEach(([r, color]) => {
    k.add(bandGeo(r, 0.005, 0.11, 32), color, 0, 0, 0, 0, 0, flat);
  });
  k.box(0.11, 0.003, 0.05, 0xe8741e, 0, -0.0375, 0.025);
  k.box(0.11, 0.0015, 0.05, 0x2b4a8a, 0, -0.0352, 0.025);
  return k.mesh({ roughness: 0.75, metalness: 0 });
});

/** For somebody who is dead: its length along X. */
export const bagModel = copies((): Mesh => {
  const k = new Kit();
  k.rbox(1.85, 0.3, 0.62, 0.14, 0x131416);
  k.box(1.6, 0.004, 0.012, 0x6a6d70, 0, 0.151, 0);
  for (const x of [-0.88, 0.88]) {
    for (const z of [-0.25, 0.25]) k.torus(0.05, 0.008, 0x2a2b2e, x, 0, z, 0, Math.PI / 2, 0, 20);
  }
  return k.mesh({ roughness: 0.45, metalness: 0.05 });
});

/** Holds a severed limb; its long side toward -Z. */
export const zipModel = (): Mesh => (S.fx.blood ? bloodyZip() : cleanZip());

const bloodyZip = copies(() => zip(0x6e2a26));
const cleanZip = copies(() => zip(0x4a4c4e));

/** `limb`: the colour that shows through. */
function zip(limb: number): Mesh {
  const k = new Kit();
  k.rbox(0.24, 0.1, 0.5, 0.035, 0xc9cdd0);
  k.rbox(0.15, 0.102, 0.36, 0.03, limb);
  k.rbox(0.23, 0.012, 0.014, 0.004, 0xb3161d, 0, 0, 0.25);
  k.box(0.09, 0.002, 0.07, 0xf4f4f2, 0, 0.0515, 0.16);
  return k.mesh({ roughness: 0.35, metalness: 0 });
}
