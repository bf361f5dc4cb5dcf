// optic-file.ts: writes a sight under the node names by which the game tells its parts apart.

import type { BufferGeometry } from 'three';
import { Shape as Outline, ShapeGeometry } from 'three';
import { type Corner, join, type Solid } from '../guns/shapes';
import { writeModel } from '../model-file';
import { shadedGeometry } from '../normals';
import { outline } from '../solids';

/** Millimetres, +X forward, the foot's underside at Y = 0. */
export interface Optic {
  body: readonly Solid[]; // dark
  fittings: readonly Solid[]; // lighter
  lens: BufferGeometry;
}

export const LENS_HEIGHT = 30; // mm from the foot to the middle of every lens
export const FACETS = 32; // of what is round: it fills the picture
const UNSEEN = 0.03; // mm that a surface may move to save triangles

export function writeOptic({ body, fittings, lens }: Optic): Promise<Uint8Array> {
  const parts = [
    { name: 'body', shape: shadedGeometry(join(body).simplify(UNSEEN)) },
    { name: 'fittings', shape: shadedGeometry(join(fittings).simplify(UNSEEN)) },
    { name: 'sight_part', shape: lens },
  ];
  return writeModel(parts, 1 / 1000);
}

/** One flat face that looks to the rear at X, its outline given as Z and Y from its own middle. */
export function flatLens(x: number, corners: readonly Corner[]): BufferGeometry {
  const step = () => (2 * Math.PI) / FACETS;
  return new ShapeGeometry(new Outline(outline(corners, step)))
    .rotateY(-Math.PI / 2)
    .translate(x, LENS_HEIGHT, 0);
}

/** The corners of a rectangle about the middle, all rounded alike. */
export function aroundMiddle(half: number, high: number, radius: number): Corner[] {
  return [
    [-half, -high, radius],
    [half, -high, radius],
    [half, high, radius],
    [-half, high, radius],
  ];
}
