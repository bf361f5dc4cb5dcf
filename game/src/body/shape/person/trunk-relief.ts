// trunk-relief.ts: the muscles and hollows of chest, back and seat, a centimetre at most.

import { smoothstep } from '../../../core/maths';
import type { MeshBody } from '../mesh-body';
import type { MeshBuilder, VertexRange } from '../mesh-builder';
import { normalize } from '../vectors';
import { type Dab, reliefAt } from './relief';

const FRONT: readonly Dab[] = [
  { x: 0.07, y: 1.35, wide: 0.05, high: 0.04, out: 0.006 }, // breast muscle
  { x: 0, y: 1.34, wide: 0.03, high: 0.07, out: -0.004 }, // breastbone
  { x: 0, y: 1.06, wide: 0.08, high: 0.05, out: 0.004 }, // belly
];

const BACK: readonly Dab[] = [
  { x: 0.085, y: 1.37, wide: 0.045, high: 0.06, out: 0.008 }, // shoulder blade
  { x: 0, y: 1.22, wide: 0.03, high: 0.16, out: -0.01 }, // hollow of the spine
  { x: 0.065, y: 0.94, wide: 0.05, high: 0.05, out: 0.012 }, // buttock
  { x: 0, y: 0.92, wide: 0.025, high: 0.05, out: -0.016 },
];

const COLLAR = [1.5, 1.44] as const; // m: the neck, which a cut runs through, stays round

/** Shapes the vertices from `first` on. */
export function shapeTrunk(mesh: MeshBuilder, first: number): void {
  for (let v = first; v < mesh.nv; v++) {
    const [x, y, z] = mesh.pv(v);
    const front = smoothstep(0, 0.06, z) * reliefAt(FRONT, x, y);
    const back = smoothstep(0, -0.06, z) * reliefAt(BACK, x, y);
    mesh.pos[3 * v + 2] = z + smoothstep(...COLLAR, y) * (front - back);
  }
}

/** Trousers hang from the hips over the crotch: lit like the trunk's round end, that would stand out as a pouch. */
export function shadeSeat({ geometry, pos }: MeshBody, [first, end]: VertexRange): void {
  const normals = geometry.getAttribute('normal');
  for (let v = first; v < end; v++) {
    const y = normals.getY(v);
    if (y >= 0) continue;
    const level = smoothstep(0.96, 0.91, pos[3 * v + 1]);
    normals.setXYZ(v, ...normalize([normals.getX(v), y * (1 - 0.9 * level), normals.getZ(v)]));
  }
}
