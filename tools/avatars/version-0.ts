// version-0.ts: what version 0.x of the format keeps beside the model.

import type { GLTF } from '@gltf-transform/core';
import { EXPRESSIONS } from './figure';
import { BODY_JOINTS, HAIR } from './joints';

type IndexOf = (node: string) => number;

/** This version has other names for them, and none for surprise. */
const PRESETS: Record<string, string> = { blink: 'blink', aa: 'a', sad: 'sorrow', angry: 'angry' };

/**
 * Replaces the record's `extensions` and `extensionsUsed`. For hair, the first joint of each lock
 * is enough here, as this version swings all that hangs below a listed bone; version 1 lists each
 * joint.
 */
export function addVersion0(record: GLTF.IGLTF, indexOf: IndexOf, title: string): void {
  // Binds of this version want the mesh's index, not the node's, so it is read off the face's
  // node. `index` in a bind is the place in `EXPRESSIONS`, which must therefore match the order of
  // the face's morph targets. Weights run to 100 here, to 1 in version 1.
  const mesh = record.nodes?.[indexOf('FaceMesh')].mesh;
  // `materialProperties` goes with the materials by position, so each one needs an entry in the
  // same order, even the plain `Frame`.
  const materials = record.materials ?? [];
  record.extensions = {
    VRM: {
      specVersion: '0.0',
      meta: { title, author: 'Nobody' },
      humanoid: { humanBones: BODY_JOINTS.map(({ name }) => ({ bone: name, node: indexOf(name) })) },
      blendShapeMaster: {
        blendShapeGroups: EXPRESSIONS.map((name, index) => ({
          name,
          presetName: PRESETS[name] ?? 'unknown',
          binds: [{ mesh, index, weight: 100 }],
        })),
      },
      secondaryAnimation: {
        boneGroups: [
          {
            stiffiness: 0.6, // as the format spells it
            gravityPower: 0.3,
            gravityDir: { x: 0, y: -1, z: 0 },
            dragForce: 0.4,
            hitRadius: 0.02,
            bones: HAIR.map(({ joints }) => indexOf(joints[0].name)),
            colliderGroups: [],
          },
        ],
        colliderGroups: [],
      },
      materialProperties: materials.map((material) => toon(material)),
    },
  };
  record.extensionsUsed = ['VRM'];
}

function toon({ name, doubleSided, pbrMetallicRoughness }: GLTF.IMaterial) {
  if (name === 'Frame') return { name, shader: 'VRM_USE_GLTFSHADER' };
  // glTF takes a missing factor as white. These are linear values, while the colours below are
  // stored gamma-encoded, hence the power of 1 / 2.2: 0.5 becomes about 0.73, and an alpha of 1
  // stays 1.
  const [r, g, b] = pbrMetallicRoughness?.baseColorFactor ?? [1, 1, 1];
  // A texture index may be 0, so the test below is against `undefined`, not for truth.
  const picture = pbrMetallicRoughness?.baseColorTexture?.index;
  return {
    name,
    shader: 'VRM/MToon',
    renderQueue: 2000,
    floatProperties: {
      _BlendMode: 0,
      _CullMode: doubleSided ? 0 : 2,
      _ShadeShift: -0.1,
      _ShadeToony: 0.9,
      _OutlineWidthMode: 1,
      _OutlineWidth: 0.18, // cm
      _OutlineColorMode: 0,
    },
    vectorProperties: {
      _Color: [r, g, b, 1].map((part) => part ** (1 / 2.2)),
      _ShadeColor: [0.62 * r, 0.5 * g, 0.55 * b, 1].map((part) => part ** (1 / 2.2)),
      _OutlineColor: [0.3, 0.25, 0.27, 1],
    },
    textureProperties: picture === undefined ? {} : { _MainTex: picture, _ShadeTexture: picture },
    keywordMap: {},
    tagMap: { RenderType: 'Opaque' },
  };
}
