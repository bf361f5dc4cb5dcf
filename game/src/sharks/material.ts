// material.ts: how a shark looks, swims and opens its mouth: the whole motion of its body happens in the vertex shader.

import { DoubleSide, Mesh, MeshStandardMaterial, type Vector3 } from 'three';
import { after, patched } from '../core/shader-steps';
import { WATER_GLSL, WATER_U } from '../world/water/underwater';
import { HINGE, LEN } from './profile';
import { sharkGeometry } from './shape';

/** How one shark is bent. */
export interface SharkUniforms {
  readonly uPhase: { value: number }; // rad, of the wave that runs to the tail
  readonly uAmp: { value: number }; // m
  readonly uCurve: { value: number }; // m that the tail is turned aside
  readonly uJaw: { value: number }; // rad, 0 shut
}

export const sharkUniforms = (amp: number, jaw = 0): SharkUniforms => ({
  uPhase: { value: 0 },
  uAmp: { value: amp },
  uCurve: { value: 0 },
  uJaw: { value: jaw },
});

/** A material for each, one program for all. */
function sharkMaterial(u: SharkUniforms): MeshStandardMaterial {
  const look = { vertexColors: true, roughness: 0.55, metalness: 0, side: DoubleSide };
  return patched(new MeshStandardMaterial(look), 'shark', (shader) => {
    Object.assign(shader.uniforms, WATER_U, u);
    let code = after(shader.vertexShader, 'common', SWIMMER);
    code = after(code, 'beginnormal_vertex', 'if (aJaw > 0.5) objectNormal.yz = jawTurn * objectNormal.yz;');
    shader.vertexShader = after(code, 'begin_vertex', SWIM);
    code = after(shader.fragmentShader, 'common', `varying vec3 vWPos;\n${WATER_GLSL}`);
    shader.fragmentShader = after(
      code,
      'color_fragment',
      'diffuseColor.rgb = underwater(diffuseColor.rgb, vWPos);',
    );
  });
}

/** As every shark is drawn. */
export function sharkBody(u: SharkUniforms): Mesh {
  const mesh = new Mesh(sharkGeometry(), sharkMaterial(u));
  mesh.receiveShadow = true;
  return mesh;
}

/** A still one. `jaw` in rad. */
export const sharkMesh = (jaw = 0): Mesh => sharkBody(sharkUniforms(0, jaw));

export function stillShark(at: Vector3, jaw: number): Mesh {
  const mesh = sharkMesh(jaw);
  mesh.position.copy(at);
  return mesh;
}

const SWIMMER = /* glsl */ `
attribute float aJaw;
uniform float uPhase;
uniform float uAmp;
uniform float uCurve;
uniform float uJaw;
varying vec3 vWPos;
#define jawTurn mat2(cos(uJaw), sin(uJaw), -sin(uJaw), cos(uJaw))
`;

const f = (v: number): string => v.toFixed(4);

const SWIM = /* glsl */ `
const vec2 HINGE = vec2(${f(HINGE.y)}, ${f(HINGE.z)});
if (aJaw > 0.5) transformed.yz = HINGE + jawTurn * (transformed.yz - HINGE);
float u = clamp((${f(LEN / 2)} - transformed.z) / ${f(LEN)}, 0.0, 1.25); // 0 at the snout, beyond 1 on the tail fin
transformed.x += u * u * (1.6 * uAmp * sin(uPhase - 5.5 * u) + uCurve);
vWPos = (modelMatrix * vec4(transformed, 1.0)).xyz;
`;
