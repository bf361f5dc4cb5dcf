// papers.ts: what a driver and an officer hand each other: a licence and a folded ticket. Flat, the long side along x.

import type { BufferGeometry, Mesh, MeshStandardMaterial } from 'three';
import { Kit } from '../world/kit';

type Paper = Mesh<BufferGeometry, MeshStandardMaterial>;

export function cardModel(): Paper {
  const kit = new Kit()
    .box(0.0856, 0.0008, 0.054, 0xf2f2ee)
    .box(0.0856, 0.0009, 0.012, 0x1f3a6e, 0, 0.0001, -0.021)
    .box(0.022, 0.0009, 0.027, 0x8f9aa3, -0.026, 0.0001, 0.006);
  for (let i = 0; i < 4; i++) kit.box(0.04, 0.0009, 0.0025, 0x6a6f75, 0.016, 0.0001, -0.005 + 0.007 * i);
  return kit.mesh({ roughness: 0.4, shadow: false });
}

export function ticketModel(): Paper {
  const kit = new Kit().box(0.19, 0.0012, 0.1, 0xf4f1e6).box(0.018, 0.0013, 0.1, 0xc8141e, -0.085, 0.0001, 0);
  for (let i = 0; i < 9; i++) kit.box(0.0022, 0.0013, 0.075, 0x7a7f86, -0.06 + 0.016 * i, 0.0001, 0);
  return kit.mesh({ roughness: 0.8, shadow: false });
}
