// parse.ts: reads an avatar file. Every wearer gets a copy of its own, since skeletons, faces and hair can't be shared;
// textures are.

import type { VRM } from '@pixiv/three-vrm';
import { type Material, Mesh, type Object3D, SkinnedMesh } from 'three';
import { modelFault } from '../../core/model-check';
import { swingsTooMuch } from './spring-check';
import { releaseTextures, shareTextures, TEX_SLOTS, textureIn } from './textures';

/** An avatar as its file describes it, facing +Z. */
export interface Avatar extends VRM {
  _meta: string; // its title, or empty
  _texKey?: string; // of the textures that it shares
}

type Loaders = Awaited<ReturnType<typeof loadLoaders>>;

let loaders: Promise<Loaders> | null = null;

/** Most players never need them. */
async function loadLoaders() {
  const [{ GLTFLoader }, { VRMLoaderPlugin, VRMUtils }] = await Promise.all([
    import('three/addons/loaders/GLTFLoader.js'),
    import('@pixiv/three-vrm'),
  ]);
  return { GLTFLoader, VRMLoaderPlugin, VRMUtils };
}

/** `key`: copies that are read under one key share their textures. */
export async function parseVRM(bytes: ArrayBuffer | Uint8Array<ArrayBuffer>, key = ''): Promise<Avatar> {
  const file = new Uint8Array(bytes);
  const fault = modelFault(file);
  if (fault) throw new Error(fault);
  loaders ??= loadLoaders();
  const { GLTFLoader, VRMLoaderPlugin, VRMUtils } = await loaders;
  const loader = new GLTFLoader().register((parser) => {
    if (swingsTooMuch(parser.json)) throw new Error('too many joints in its hair and clothes');
    return new VRMLoaderPlugin(parser);
  });
  const { userData } = await loader.parseAsync(file.buffer, '');
  const vrm: VRM | undefined = userData.vrm;
  if (!vrm?.humanoid) throw new Error('Not a VRM file (no humanoid)');

  VRMUtils.removeUnnecessaryVertices(vrm.scene);
  VRMUtils.combineSkeletons(vrm.scene);
  VRMUtils.rotateVRM0(vrm);
  for (const mesh of meshesOf(vrm.scene)) {
    mesh.castShadow = mesh.receiveShadow = true;
    mesh.frustumCulled = false; // its bones place it elsewhere
  }
  const avatar: Avatar = Object.assign(vrm, { _meta: titleOf(vrm) });
  if (key) {
    avatar._texKey = key;
    shareTextures(meshesOf(vrm.scene), key);
  }
  return avatar;
}

function titleOf({ meta }: VRM): string {
  return (meta.metaVersion === '0' ? meta.title : meta.name) ?? '';
}

/** Frees what belongs to this copy alone. */
export function disposeVRM({ scene, _texKey }: Avatar): void {
  for (const mesh of meshesOf(scene)) {
    mesh.geometry.dispose();
    if (mesh instanceof SkinnedMesh) mesh.skeleton.dispose();
    for (const material of materialsOf(mesh)) {
      for (const slot of TEX_SLOTS) {
        const texture = textureIn(material, slot);
        if (texture && !texture.userData.quvShared) texture.dispose();
      }
      material.dispose();
    }
  }
  if (_texKey) releaseTextures(_texKey);
}

/** Parents before children. */
export function meshesOf(scene: Object3D): Mesh[] {
  const meshes: Mesh[] = [];
  scene.traverse((node) => {
    if (node instanceof Mesh) meshes.push(node);
  });
  return meshes;
}

export const materialsOf = ({ material }: Mesh): Material[] =>
  Array.isArray(material) ? material : [material];
