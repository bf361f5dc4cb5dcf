// version-1.ts: what version 1.0 of the format keeps beside the model.

import type { GLTF } from '@gltf-transform/core';
import { EXPRESSIONS } from './figure';
import { BODY_JOINTS, HAIR } from './joints';

type IndexOf = (node: string) => number;

/**
 * Needs the finished record, as it looks up nodes and goes through the materials; `extensions` and
 * `extensionsUsed` are replaced, not added to.
 */
export function addVersion1(record: GLTF.IGLTF, indexOf: IndexOf, title: string): void {
  const bones = BODY_JOINTS.map(({ name }) => [name, { node: indexOf(name) }] as const);
  const expressions = EXPRESSIONS.map((name, index) => {
    // This version binds to the node that carries the face, not to its mesh, and a full weight is
    // 1. `index` again relies on `EXPRESSIONS` being in the order of the morph targets.
    const bind = { node: indexOf('FaceMesh'), index, weight: 1 };
    return [name, { morphTargetBinds: [bind] }] as const;
  });
  record.extensions = {
    VRMC_vrm: {
      specVersion: '1.0',
      meta: { name: title, authors: ['Nobody'], licenseUrl: 'https://vrm.dev/licenses/1.0/' },
      humanoid: { humanBones: Object.fromEntries(bones) },
      expressions: { preset: Object.fromEntries(expressions) },
    },
    VRMC_springBone: {
      specVersion: '1.0',
      springs: HAIR.map(({ joints }) => ({
        joints: joints.map(({ name }) => ({
          node: indexOf(name),
          hitRadius: 0.02,
          stiffness: 0.6,
          gravityPower: 0.3,
          gravityDir: [0, -1, 0],
          dragForce: 0.4,
        })),
      })),
    },
  };
  // Toon settings sit on each material here, instead of in one list beside the model, so a skipped
  // material just stays a plain glTF one.
  for (const material of record.materials ?? []) {
    if (material.name === 'Frame') continue; // an ordinary one
    // Colours stay linear in this version, so the shade is the bare product: white gives 0.62,
    // 0.5, 0.55. The outline's width is in metres: 0.0018 is the 0.18 cm of version 0.
    const [r, g, b] = material.pbrMetallicRoughness?.baseColorFactor ?? [1, 1, 1];
    // The whole texture reference, not just its index, is reused for the shade; without a picture
    // the key is left out.
    const picture = material.pbrMetallicRoughness?.baseColorTexture;
    material.extensions = {
      VRMC_materials_mtoon: {
        specVersion: '1.0',
        shadeColorFactor: [0.62 * r, 0.5 * g, 0.55 * b],
        ...(picture ? { shadeMultiplyTexture: picture } : {}),
        shadingShiftFactor: -0.1,
        shadingToonyFactor: 0.9,
        giEqualizationFactor: 0.9,
        outlineWidthMode: 'worldCoordinates',
        outlineWidthFactor: 0.0018,
        outlineColorFactor: [0.08, 0.05, 0.06],
        outlineLightingMixFactor: 0,
      },
    };
  }
  record.extensionsUsed = ['VRMC_vrm', 'VRMC_springBone', 'VRMC_materials_mtoon'];
}
