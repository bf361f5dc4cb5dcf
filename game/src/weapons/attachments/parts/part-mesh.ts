// part-mesh.ts: what all attachments are made of. Materials are shared and never freed: their programs would go too,
// and the next change of a part would wait for them.

import { Mesh, MeshStandardMaterial, type Object3D, ShaderMaterial } from 'three';
import type { Kit } from '../../../world/kit';

export const DARK = 0x1c1d20;
export const MID = 0x2c2e32;
export const EDGE = 0x3c3f44;
export const HOLE = 0x050505;

export const ROUND = 32; // sides of what is round: it fills the picture
export const ALONG = Math.PI / 2; // turns what stands along Y to the barrel: its foot looks forward

const METAL = { roughness: 0.55, metalness: 0.35 };

let metal: MeshStandardMaterial | null = null;

export function partMaterial(): MeshStandardMaterial {
  metal ??= new MeshStandardMaterial({ vertexColors: true, ...METAL });
  return metal;
}

export const partMesh = (kit: Kit) => new Mesh(kit.geometry(), partMaterial());

/**
 * Takes parts off their gun. Shared shapes may go, too: whoever still shows them loads them again. Those that a pack has
 * `lent` stay.
 */
export function takeOff(parts: readonly Object3D[]): void {
  for (const part of [...parts]) {
    part.removeFromParent();
    part.traverse((piece) => {
      if (!(piece instanceof Mesh)) return;
      if (!part.userData.lent) piece.geometry.dispose();
      if (piece.material instanceof ShaderMaterial) piece.material.dispose(); // a lens has its own
    });
  }
}

/** Held things stand around the eye, and nothing is shaded by them. */
export function asHeld<T extends Object3D>(part: T): T {
  part.traverse((piece) => {
    piece.frustumCulled = false;
    piece.castShadow = false;
  });
  return part;
}
