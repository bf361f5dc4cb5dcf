// bone-shards.ts: open fractures: a broken end tears the skin from inside, and may stay out of it.

import {
  BufferAttribute,
  type BufferGeometry,
  DoubleSide,
  Matrix4,
  MeshStandardMaterial,
  SkinnedMesh,
} from 'three';
import { once } from '../../core/once';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import type { SkinBone } from '../shape/body-def';
import { injured } from './injured';
import { dirFromRest, fromRest } from './rest-places';
import { randomShard, shardGeometry } from './shard-geometry';

const MOST_SHARDS = 4; // a body
const MOST_IN_WORLD = 48;

let inWorld = 0;

/**
 * Drives an end of long bone li through the skin, breaking the bone first if it is whole. `shard`: the end stays
 * out. False when that happened before or the limb is gone.
 */
export function openFracture(c: Creature, li: number, shard = true): boolean {
  const { def, rag, phys, game } = c;
  const { id, mid, r } = def.LONG_BONES[li];
  const key = `a.${id}`;
  if (rag.severed[li] || rag.detached[mid] || injured(c, 'openfx', key)) return false;
  if (!rag.fractured[li] && !rag.fracture(li, uniform(0.3, 0.7))) return false;

  const distal = chance(0.55);
  const bone = def.CUT_BONES[li][distal ? 1 : 0];
  const end = randomShard(def, li, rag.attT[mid], distal);
  const at = fromRest(c, bone, end.exit);
  const n = dirFromRest(c, bone, end.lean);
  const along = dirFromRest(c, bone, end.axis);
  const length = uniform(0.018, 0.038);
  const gape = uniform(0.007, 0.012);
  const tear = c.gash(bone, at.x, at.y, at.z, n.x, n.y, n.z, along, length, gape);
  phys.addPlain('openfx', key, 1.4);
  phys.addBleed('tissue', 'a.muscle', 1.2 + 30 * r, false, tear, 0.5);

  c.shards ??= [];
  if (shard && c.shards.length < MOST_SHARDS && inWorld < MOST_IN_WORLD) {
    const mesh = shardMesh(c);
    c.shards.push({ mesh, li });
    game.later.push(() => shape(mesh, bone, shardGeometry(end))); // the shot itself has enough to do in its frame
    inWorld++;
    phys.addPlain('boneout', key, 1.2);
  }
  game.audio.crack(at, true);
  game.blood.spray(at, n, 14, 0.8, 2.6, 0.6, 0.0015, 0.005, -1, 0, c.id + 1);
  c.structVer++;
  return true;
}

export const shardMaterial = once(
  () => new MeshStandardMaterial({ vertexColors: true, roughness: 0.42, side: DoubleSide }),
);

/** Moves with the body's own skeleton. Unseen until it has its shape. */
function shardMesh(c: Creature): SkinnedMesh {
  const mesh = new SkinnedMesh(undefined, shardMaterial());
  mesh.bind(c.mesh.skeleton, new Matrix4());
  mesh.visible = false;
  mesh.matrixAutoUpdate = false;
  mesh.castShadow = true;
  mesh.layers.mask = c.mesh.layers.mask; // in the main menu bodies have a layer of their own
  mesh.boundingSphere = c.mesh.boundingSphere; // the creature moves it along
  c.world.scene.add(mesh);
  return mesh;
}

function shape(mesh: SkinnedMesh, bone: SkinBone, geometry: BufferGeometry): void {
  if (!mesh.parent) return; // the body has left
  const { count } = geometry.attributes.position;
  const bones = new Uint16Array(4 * count);
  const weights = new Float32Array(4 * count);
  for (let i = 0; i < bones.length; i += 4) {
    bones[i] = bone;
    weights[i] = 1;
  }
  geometry.setAttribute('skinIndex', new BufferAttribute(bones, 4));
  geometry.setAttribute('skinWeight', new BufferAttribute(weights, 4));
  mesh.geometry = geometry;
}

/** Once a frame: with less gore nothing sticks out. */
export function showShards({ shards }: Creature): void {
  if (!shards) return;
  for (const { mesh } of shards) mesh.visible = S.fx.cavity && 'position' in mesh.geometry.attributes;
}

/** For a body that leaves the world. */
export function disposeShards(c: Creature): void {
  for (const { mesh } of c.shards ?? []) {
    c.world.scene.remove(mesh);
    mesh.geometry.dispose();
    inWorld--;
  }
  c.shards = undefined;
}
