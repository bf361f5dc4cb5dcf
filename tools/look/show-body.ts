// show-body.ts: a bare body on the stage, for scenes of the ragdoll alone.

import * as THREE from 'three';
import type { Ragdoll } from '../../game/src/body/ragdoll/ragdoll';
import { HUMAN_BODY } from '../../game/src/body/shape/human-mesh';
import { humanColors, randomLook } from '../../game/src/body/shape/looks';
import { createSkinnedMesh } from '../../game/src/body/shape/mesh-builder';
import { BRIDGE, NO_CUT } from '../../game/src/body/shape/regions';

/** Draws a body without a person around it. The function it returns lets the picture follow the physics. */
export function showBody(scene: THREE.Scene, body: Ragdoll, look: number): () => void {
  body.updateFrames();
  const mats = {
    normal: new THREE.MeshStandardMaterial({ vertexColors: true, roughness: 0.82 }),
    depth: new THREE.MeshDepthMaterial(),
  };
  const { REST_FRAMES, NB, ROOT } = body.def;
  const mesh = createSkinnedMesh(HUMAN_BODY, humanColors(randomLook(look)), mats, REST_FRAMES, NB);
  const { idx, triCut } = HUMAN_BODY;
  const whole = (tri: number) => triCut[tri] === NO_CUT || triCut[tri] >= BRIDGE;
  mesh.geometry.setIndex([...idx].filter((_, k) => whole(Math.floor(k / 3))));
  scene.add(mesh);
  const follow = () => {
    for (const [b, bone] of mesh.skeleton.bones.entries()) bone.matrixWorld.fromArray(body.frames, 16 * b);
    mesh.boundingSphere?.center.fromArray(body.x, ROOT * 3);
  };
  follow();
  return follow;
}
