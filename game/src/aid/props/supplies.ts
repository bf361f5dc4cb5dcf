// supplies.ts: what is used up: syringes and bandages.

import { CylinderGeometry, Group, Mesh, MeshStandardMaterial } from 'three';
import { Kit } from '../../world/kit';
import { copies } from './copies';

/** The liquid in a syringe. */
export const DRUG = {
  painkiller: 0x7aa6e0,
  hemostat: 0xe0c060,
  txa: 0xe0c060,
  epi: 0xf0f0f0,
  sedative: 0xb58ad8,
  zserum: 0x78b83a,
} as const;

const syringes = new Map<number, () => Group>();

/** 3 ml, the needle toward -Z. */
export function syringeModel(color: number): Group {
  // One builder for each colour: hemostat and txa have the same and share theirs.
  const known = syringes.get(color) ?? copies(() => syringe(color));
  syringes.set(color, known);
  return known();
}

function syringe(color: number): Group {
  const k = new Kit();
  const along = Math.PI / 2;
  k.cyl(0.0035, 0.04, 0xf4f4f2, 0, 0, 0.052, along, 0, 0, 16);
  k.cyl(0.0085, 0.003, 0xf4f4f2, 0, 0, 0.072, along, 0, 0, 24);
  k.rbox(0.03, 0.012, 0.003, 0.0014, 0xf4f4f2, 0, 0, 0.034);
  // The liquid ends at z -0.004, where the black stopper begins.
  k.cyl(0.0055, 0.03, color, 0, 0, -0.019, along, 0, 0, 24);
  k.cyl(0.0056, 0.006, 0x2a2a2a, 0, 0, -0.001, along, 0, 0, 24);
  k.cone(0.0015, 0.004, 0.012, 0xf4f4f2, 0, 0, -0.041, along, 0, 0, 16);
  k.cyl(0.0005, 0.03, 0xc8c8c8, 0, 0, -0.062, along, 0, 0, 8);
  // The scale: a longer mark every fifth
  for (let i = 0; i < 12; i++) {
    // Longer at i 0, 5 and 10. At y 0.00665 the marks lie just outside the glass, whose radius is
    // 0.0065.
    k.box(i % 5 === 0 ? 0.0045 : 0.0026, 0.0003, 0.0004, 0x30343a, 0, 0.00665, 0.028 - 0.005 * i);
  }
  // It writes no depth, so that the glass can't hide what is drawn after it, inside or behind.
  const glass = new MeshStandardMaterial({
    color: 0xeef3f5,
    roughness: 0.08,
    opacity: 0.45,
    transparent: true,
    depthWrite: false,
  });
  const barrel = new Mesh(new CylinderGeometry(0.0065, 0.0065, 0.07, 28, 1, true), glass);
  barrel.rotation.x = along;
  return new Group().add(k.mesh({ roughness: 0.35, metalness: 0.2 }), barrel);
}

/** An elastic bandage around X, its loose end hanging. */
export const rollModel = copies((): Mesh => {
  const k = new Kit();
  const flat = Math.PI / 2;
  k.cyl(0.027, 0.055, 0xf2efe6, 0, 0, 0, 0, 0, flat, 36);
  for (const side of [-1, 1]) {
    // The roll ends at 0.0275 on either side; the rings are centred a hair further out to show on
    // its flat ends.
    for (const r of [0.021, 0.015]) k.torus(r, 0.0006, 0xd9d4c6, side * 0.0276, 0, 0, 0, flat, 0, 32);
    k.cyl(0.009, 0.001, 0xcfc9b8, side * 0.0278, 0, 0, 0, 0, flat, 24);
  }
  // The loose end starts at the bottom of the roll. Each piece begins where the last one stopped
  // and slopes more: 0.25, 0.47, then 0.69 rad. It is 0.0265 long for a step of 0.026, which
  // closes the joints.
  let [y, z] = [-0.027, 0.002];
  for (let i = 0; i < 3; i++) {
    const a = 0.25 + 0.22 * i;
    const [dy, dz] = [-0.026 * Math.sin(a), 0.026 * Math.cos(a)];
    k.box(0.055, 0.0012, 0.0265, 0xf2efe6, 0, y + dy / 2, z + dz / 2, a);
    y += dy;
    z += dz;
  }
  return k.mesh({ roughness: 0.95, metalness: 0 });
});
