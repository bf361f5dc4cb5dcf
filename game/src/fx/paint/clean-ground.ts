// clean-ground.ts: asphalt and pavement without the look of paint, whose shader takes too long for the first picture.

import type { MeshStandardMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';
import type { World } from '../../world/world';
import { streetOf } from './hooks';
import { GROUND_FS } from './shaders/ground';
import { LOOK_NOISE } from './shaders/noise';

/**
 * Must run before the material's program is built, as the code is put in while that happens.
 */
export function showGround(world: World, material: MeshStandardMaterial): void {
  const { key, defines, uniforms } = streetOf(world);
  material.defines = { ...material.defines, ...defines };
  patched(material, `clean${key}`, (shader) => {
    // Copies references, so a value changed later in the street's uniforms reaches this material
    // too.
    Object.assign(shader.uniforms, uniforms);
    const vertex = after(shader.vertexShader, 'common', PLACE);
    // Takes the position without the mesh's matrix, which holds only for geometry already in world
    // coordinates.
    shader.vertexShader = after(vertex, 'begin_vertex', 'vWorldPoint = position;\nvUp = normal.y;');
    let code = after(shader.fragmentShader, 'common', `${PLACE}${LOOK_NOISE}${GROUND_FS}`);
    code = after(code, 'color_fragment', 'diffuseColor.rgb = ground(diffuseColor.rgb, vWorldPoint, vUp);');
    // `roughnessFactor` is declared in this chunk, so it can't be set earlier; a negative
    // `groundRough` keeps the material's own.
    shader.fragmentShader = after(
      code,
      'roughnessmap_fragment',
      'if (groundRough >= 0.0) roughnessFactor = groundRough;',
    );
  });
}

const PLACE = /* glsl */ `
varying vec3 vWorldPoint; // the world never moves
varying float vUp;
`;
