// ghost-skin.ts: how something see-through is drawn that isn't there yet: its front, its outline and the lines of its
// mesh.

import { BufferAttribute, BufferGeometry, type Material, MeshBasicMaterial } from 'three';
import { after, patched } from '../../core/shader-steps';

const FILL = 0.2; // opacity where one looks straight at it,
const RIM = 0.7; // more at its outline
const LINE = 0.2; // and on the lines

/** Drawn first: it keeps what lies behind the front from shining through. */
export const frontMaterial = (): Material =>
  new MeshBasicMaterial({
    transparent: true, // comes after the world
    colorWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: 1,
    polygonOffsetUnits: 1,
  });

/** For shapes made by `withLines`. */
export const ghostMaterial = (): MeshBasicMaterial =>
  patched(
    new MeshBasicMaterial({ transparent: true, opacity: FILL, depthWrite: false }),
    'ghost',
    (shader) => {
      shader.vertexShader = after(
        shader.vertexShader.replace('void main() {', `attribute vec4 edge;\n${SHARED}\nvoid main() {`),
        'project_vertex',
        'vEdge = edge.xyz;\nvFacing = normalMatrix * normal;\nvToEye = -mvPosition.xyz;',
      );
      shader.fragmentShader = after(
        shader.fragmentShader.replace('void main() {', `${SHARED}\n${LINES}\nvoid main() {`),
        'color_fragment',
        `float away = 1.0 - abs(dot(normalize(vFacing), normalize(vToEye)));
      diffuseColor.a += ${RIM} * away * away + ${LINE} * line();`,
      );
    },
  );

const SHARED = /* glsl */ `
varying vec3 vEdge;
varying vec3 vFacing;
varying vec3 vToEye;`;

// A distance runs from 0 on an edge to 1 at the opposite corner. Where a triangle is only a few pixels high, its lines
// would merge into plain white: there they fade.
const LINES = /* glsl */ `
float line() {
  vec3 pixel = max(fwidth(vEdge), 1e-5);
  vec3 lines = (1.0 - smoothstep(0.5, 1.5, vEdge / pixel)) * clamp(0.33 / pixel - 0.67, 0.0, 1.0);
  return max(lines.x, max(lines.y, lines.z));
}`;

/** Each triangle gets corners of its own, which know how far they are from its edges. */
export function withLines(points: Float32Array, triangles: Uint32Array): BufferGeometry {
  const shape = new BufferGeometry()
    .setAttribute('position', new BufferAttribute(points, 3))
    .setIndex(new BufferAttribute(triangles, 1));
  shape.computeVertexNormals();
  const position = ofCorners(points, triangles);
  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(position, 3))
    .setAttribute('normal', new BufferAttribute(ofCorners(shape.attributes.normal.array, triangles), 3))
    .setAttribute('edge', new BufferAttribute(edgesOf(position), 4, true));
}

function ofCorners(values: ArrayLike<number>, triangles: Uint32Array): Float32Array {
  const out = new Float32Array(3 * triangles.length);
  for (let k = 0; k < triangles.length; k++) {
    const v = 3 * triangles[k];
    out[3 * k] = values[v];
    out[3 * k + 1] = values[v + 1];
    out[3 * k + 2] = values[v + 2];
  }
  return out;
}

/** The longest side of a triangle runs across one of the mesh's quads: it gets no line. */
function edgesOf(position: Float32Array): Uint8Array {
  const corners = position.length / 3;
  const edge = new Uint8Array(4 * corners);
  for (let k = 0; k < corners; k += 3) {
    const ab = squaredLength(position, k, k + 1);
    const bc = squaredLength(position, k + 1, k + 2);
    const ca = squaredLength(position, k + 2, k);
    const opposite = bc >= ab && bc >= ca ? 0 : ca >= ab ? 1 : 2;
    for (let corner = 0; corner < 3; corner++) {
      edge[4 * (k + corner) + corner] = 255;
      edge[4 * (k + corner) + opposite] = 255;
    }
  }
  return edge;
}

function squaredLength(position: Float32Array, i: number, j: number): number {
  const dx = position[3 * i] - position[3 * j];
  const dy = position[3 * i + 1] - position[3 * j + 1];
  const dz = position[3 * i + 2] - position[3 * j + 2];
  return dx * dx + dy * dy + dz * dz;
}
