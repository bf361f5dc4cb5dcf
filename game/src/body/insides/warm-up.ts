// warm-up.ts: makes ready the programs with which the inside of a body is drawn, before the first hole shows it.

import { BufferGeometry, Float32BufferAttribute, Mesh, type Object3D, Uint16BufferAttribute } from 'three';
import type { Game } from '../../game';
import { shardMaterial } from '../health/bone-shards';
import { createHoleMaskMaterial, createWallMaterial } from '../skin/cavity-materials';
import { createCreatureMaterials } from '../skin/materials';
import { cavityUniforms, marking, whereMarked } from './cavity-view';
import { charDepth, charMaterial } from './char-material';
import { gutMaterial } from './gut-material';
import { onSkeleton } from './on-skeleton';
import { organMaterial } from './organ-material';

/**
 * Yields lazily: each material is created only when the consumer asks for the next item, so the
 * work can be spread out. The consumer must tell objects from the promise that may come last.
 */
export function* warmUpInsides({
  creatures,
  censor,
  renderer,
  camera,
}: Game): Generator<Object3D | Promise<unknown>> {
  const [model] = creatures;
  // Without a creature there is no skeleton or definition to build on, so nothing is yielded, not
  // even the gut or the mosaic.
  if (!model) return;
  const { def, mesh } = model;
  const { u } = createCreatureMaterials();
  const cu = cavityUniforms(def);
  const tri = triangle();
  yield onSkeleton(mesh, tri, marking(createHoleMaskMaterial(u, cu), 1));
  yield onSkeleton(mesh, tri, whereMarked(createWallMaterial(u, cu), 1));
  yield onSkeleton(mesh, tri, whereMarked(organMaterial(u, cu, def), 1));
  const bones = onSkeleton(mesh, tri, charMaterial(u));
  // The shadow pass draws with this material instead of the default depth one, and only for a mesh
  // that casts shadows, hence the flag below.
  bones.customDepthMaterial = charDepth(u);
  bones.castShadow = true;
  yield bones;
  const shard = onSkeleton(mesh, tri, shardMaterial());
  shard.castShadow = true;
  yield shard;
  // A plain mesh without skeleton, with the same shadow flags as the loops in Viscera, whose
  // vertices are already in the world.
  const gut = new Mesh(tri, gutMaterial());
  gut.castShadow = gut.receiveShadow = true;
  yield gut;
  if (censor) yield censor.mosaic.compile(renderer, camera);
}

/** A program is the same whatever it draws: none of them has to wait for the anatomy itself. */
function triangle(): BufferGeometry {
  const geometry = new BufferGeometry();
  // Three vertices of `size` zeros each, so position gets 9 numbers; all corners coincide and the
  // triangle covers no pixel.
  const put = (name: string, size: number) =>
    geometry.setAttribute(name, new Float32BufferAttribute(new Float32Array(3 * size), size));
  for (const name of ['position', 'normal', 'color']) put(name, 3);
  for (const name of ['aVU', 'aPulse']) put(name, 2);
  for (const name of ['aReg', 'aCut', 'aStruct', 'aGrp', 'aCross']) put(name, 1);
  put('skinWeight', 4);
  // Four bone indices for each of 3 vertices make 12, all pointing at bone 0.
  geometry.setAttribute('skinIndex', new Uint16BufferAttribute(new Uint16Array(12), 4));
  return geometry;
}
