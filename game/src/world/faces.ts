// faces.ts: boxes by the thousand, written straight into the arrays of one geometry.

import { BufferAttribute, BufferGeometry, type Color } from 'three';

/** m of a drawn edge: some phones clip longer triangles wrongly when they pass the camera. */
export const LONGEST_EDGE = 3;

export type Triple = readonly [number, number, number];

export const SIDES = 6; // +y -y +z -z +x -x
const SIDE_AXES = [1, 2, 0];
/** Along which the texture lies on faces across x, y and z. */
const TEXTURE_AXES = [
  [2, 1],
  [0, 2],
  [0, 1],
];
const CORNERS = 6; // of a quad: two triangles
const CORNER_A = [0, 1, 1, 0, 1, 0];
const CORNER_B = [0, 0, 1, 0, 1, 1];

/**
 * Rectangles cut into quads of at most LONGEST_EDGE, six vertices each, with the world's metres as texture coordinates. The
 * arrays have their full size from the start: grown ones took twice as long and more.
 */
export class Faces {
  vertices = 0;
  readonly ids: Int32Array<ArrayBuffer>; // face of each quad
  readonly position: Float32Array;
  readonly normal: Float32Array;
  private readonly uv: Float32Array;
  readonly color: Float32Array;

  constructor(quads: number) {
    this.ids = new Int32Array(quads);
    this.position = new Float32Array(quads * CORNERS * 3);
    this.normal = new Float32Array(quads * CORNERS * 3);
    this.uv = new Float32Array(quads * CORNERS * 2);
    this.color = new Float32Array(quads * CORNERS * 3);
  }

  /** One side of a box. */
  add(id: number, min: Triple, max: Triple, side: number, { r, g, b: blue }: Color): void {
    const { position, normal, uv, color } = this;
    const axis = SIDE_AXES[side >> 1];
    const up = side % 2 === 0;
    // Seen from outside, counter-clockwise: a x b points along the normal
    const a = (axis + (up ? 1 : 2)) % 3;
    const b = (axis + (up ? 2 : 1)) % 3;
    const na = pieces(max[a] - min[a]);
    const nb = pieces(max[b] - min[b]);
    const [u, v] = TEXTURE_AXES[axis];
    const plane = up ? max[axis] : min[axis];
    for (let quad = 0; quad < na * nb; quad++) {
      const i = Math.floor(quad / nb);
      const j = quad % nb;
      this.ids[this.vertices / CORNERS] = id;
      for (let corner = 0; corner < CORNERS; corner++) {
        const o = this.vertices * 3;
        position[o + axis] = plane;
        position[o + a] = min[a] + ((max[a] - min[a]) * (i + CORNER_A[corner])) / na;
        position[o + b] = min[b] + ((max[b] - min[b]) * (j + CORNER_B[corner])) / nb;
        normal[o + axis] = up ? 1 : -1;
        uv[this.vertices * 2] = position[o + u];
        uv[this.vertices * 2 + 1] = position[o + v];
        color[o] = r;
        color[o + 1] = g;
        color[o + 2] = blue;
        this.vertices++;
      }
    }
  }

  geometry(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(this.position, 3));
    geometry.setAttribute('normal', new BufferAttribute(this.normal, 3));
    geometry.setAttribute('uv', new BufferAttribute(this.uv, 2));
    geometry.setAttribute('color', new BufferAttribute(this.color, 3));
    return geometry;
  }
}

/** How many `add` makes of all sides of a box. */
export function quadsOfBox(min: Triple, max: Triple): number {
  let quads = 0;
  for (let side = 0; side < SIDES; side++) quads += quadsOf(min, max, side);
  return quads;
}

export function quadsOf(min: Triple, max: Triple, side: number): number {
  const axis = SIDE_AXES[side >> 1];
  const a = (axis + 1) % 3;
  const b = (axis + 2) % 3;
  return pieces(max[a] - min[a]) * pieces(max[b] - min[b]);
}

function pieces(length: number): number {
  return Math.max(1, Math.ceil(length / LONGEST_EDGE - 1e-6));
}
