// shader-steps.ts: places the vertices of whatever is drawn from a body's mesh.

import { after, type Shader } from '../../../core/shader-steps';
import { BRIDGE } from '../../shape/regions';
import { SKIN_CHUNKS } from './skin-chunks';

/** What every mesh drawn from the body's own geometry does with its vertices. `begin` works in the rest pose. */
export function placeVertices(shader: Shader, pars: string, begin: string): void {
  let code = after(shader.vertexShader, 'common', SKIN_CHUNKS.VERT_PARS + pars);
  code = after(code, 'begin_vertex', SKIN_CHUNKS.VERT_BEGIN + begin);
  code = after(code, 'skinning_vertex', FLOOR_CLAMP);
  shader.vertexShader = after(code, 'project_vertex', CUT_HIDING);
}

// Soft tissue flattens on the ground. What lies deeper belongs elsewhere: beside a table, in a pool.
const FLOOR_CLAMP = /* glsl */ `
float sunk = uFloorY + 0.002 - transformed.y;
if (sunk > 0.0 && sunk < 0.16
  && transformed.x > uFloorBox.x && transformed.x < uFloorBox.z
  && transformed.z > uFloorBox.y && transformed.z < uFloorBox.w) transformed.y = uFloorY + 0.002;
`;

// Behind the far plane.
const HIDE = 'gl_Position = vec4(0.0, 0.0, 2.0, 1.0);';

// All vertices of a triangle carry the same code.
const CUT_HIDING = /* glsl */ `
vWPos = transformed; // the bones place the body in the world
if (aCut > -0.5) {
  int cut = int(aCut + 0.5);
  bool bridge = cut >= ${BRIDGE};
  bool severed = (uCutMask >> (bridge ? cut - ${BRIDGE} : cut) & 1) == 1;
  if (bridge == severed) ${HIDE}
}
`;

/**
 * The skin across a joint that can be cut has no height. Where the halves have turned against each other it may face
 * away from the sun, and would shade the very skin it lies in.
 */
export const HIDE_BRIDGES = `if (aCut > ${BRIDGE - 0.5}) ${HIDE}\n`;
