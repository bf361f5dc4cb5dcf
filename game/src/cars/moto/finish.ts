// finish.ts: what each part of a motorbike is made of. All of them share one shader.

import { type BufferGeometry, Float32BufferAttribute, MeshStandardMaterial, type Vector3 } from 'three';
import { after } from '../../core/shader-steps';
import { patchedToo } from '../../doors/sheet/shader';
import type { Kit } from '../../world/kit';
import { type CharUniforms, charMat } from '../charring';
import { mirrorSky } from '../mirrored-sky';

/** Roughness, metalness, and how much clear lacquer lies on it. */
const FINISH = {
  paint: [0.42, 0.1, 1],
  enamel: [0.45, 0.2, 0.4], // of frame and fork
  cast: [0.55, 0.5, 0],
  steel: [0.28, 0.85, 0],
  rubber: [0.85, 0, 0], // and leather
} as const;

export type Finish = keyof typeof FINISH;

/** For all parts since the last call. */
export function finish(kit: Kit, as: Finish): void {
  for (const part of kit.parts) part.tag ??= as;
}

const isFinish = (tag: string | undefined): tag is Finish => tag !== undefined && tag in FINISH;

export function finished(kit: Kit): BufferGeometry {
  const geo = kit.geometry();
  const looks: number[] = [];
  for (const { g, tag } of kit.parts) {
    const look = FINISH[isFinish(tag) ? tag : 'enamel'];
    for (let i = g.attributes.position.count; i > 0; i--) looks.push(...look);
  }
  return geo.setAttribute('aFinish', new Float32BufferAttribute(looks, 3));
}

/** Of a mesh whose origin lies at `offset` in the bike; it chars at `speed` x the bike's pace. */
export function bikeMaterial(charU: CharUniforms, offset?: Vector3, speed?: number): MeshStandardMaterial {
  const material = charMat(new MeshStandardMaterial({ vertexColors: true }), charU, offset, speed);
  return patchedToo(material, 'bike', (shader) => {
    shader.vertexShader = after(
      after(shader.vertexShader, 'common', 'attribute vec3 aFinish;\nvarying vec3 vFinish;'),
      'begin_vertex',
      'vFinish = aFinish;',
    );
    let code = after(shader.fragmentShader, 'common', 'varying vec3 vFinish;');
    code = after(code, 'roughnessmap_fragment', 'roughnessFactor = vFinish.x;');
    shader.fragmentShader = after(code, 'metalnessmap_fragment', 'metalnessFactor = vFinish.y;');
    mirrorSky(shader, 'vFinish.z * (1.0 - smoothstep(0.5, 0.7, material.roughness))'); // not under soot
  });
}
