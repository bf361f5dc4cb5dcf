// warm-up.ts: makes ready the hair of designed people and the photos on their faces.

import {
  DataTexture,
  DoubleSide,
  Group,
  Matrix4,
  MeshStandardMaterial,
  SkinnedMesh,
  SRGBColorSpace,
} from 'three';
import type { Game } from '../../game';
import { hairGeometry } from './hair';
import { hairMaterial } from './hair-material';
import { maskGeometry } from './mask';
import { HAIR_COLS, STANDARD } from './tables';

/**
 * Yields a single group, a hair mesh and a mask mesh on the first creature's skeleton, so somebody
 * has to exist before the generator is run.
 */
export function* warmUpHair({ creatures: [somebody] }: Game): Generator<Group> {
  // One white pixel takes the place of a photo, since three builds a different shader for a
  // material with a map than for one without.
  const white = new DataTexture(new Uint8Array([255, 255, 255, 255]), 1, 1);
  white.colorSpace = SRGBColorSpace;
  white.needsUpdate = true;
  const paper = new MeshStandardMaterial({ map: white, roughness: 0.92, side: DoubleSide });
  const worn = [
    [hairGeometry(STANDARD), hairMaterial(HAIR_COLS[0])],
    [maskGeometry(), paper],
  ] as const;
  const group = new Group();
  for (const [geometry, material] of worn) {
    if (!geometry) continue;
    const mesh = new SkinnedMesh(geometry, material);
    mesh.bind(somebody.mesh.skeleton, new Matrix4());
    mesh.castShadow = mesh.receiveShadow = true;
    group.add(mesh);
  }
  yield group;
}
