// bake.ts: turns the list of boxes into what is drawn and what is asked: one mesh for floor and boxes, and
// flat arrays of their extents.

import * as THREE from 'three';
import { buildGrid } from './box-grid';
import type { BoxSpec } from './course';
import { shadowMaterial, surfaceMaterial } from './surface';
import type { World } from './world';

/** m of a drawn edge: some phones clip longer triangles wrongly when they pass the camera. */
export const LONGEST_EDGE = 3;
const GONE = 100000; // m: all sides of a removed box, where no query comes
const UNSEEN = -60; // m: height to which its vertices sink

export function bake(W: World): void {
  W._boxList = inDrawingOrder(W._boxList);
  fillBoxes(W);
  buildGrid(W);
  buildMesh(W);
}

// Ceilings behind the walls, so that the shadow pass can stop before them; hidden boxes behind those, and of them the windows last.
function inDrawingOrder(list: BoxSpec[]): BoxSpec[] {
  const rank = (box: BoxSpec) => (box.glass ? 3 : box.hidden ? 2 : box.noShadow ? 1 : 0);
  return [0, 1, 2, 3].flatMap((r) => list.filter((box) => rank(box) === r));
}

function fillBoxes(W: World): void {
  const count = W._boxList.length;
  W.boxCount = count;
  W._solid = W._boxList.filter(({ glass }) => !glass).length;
  W.boxes = new Float32Array(count * 6);
  W._allIdx = Int32Array.from({ length: count }, (_, i) => i);
  W._boxList.forEach((box, i) => {
    box.index = i;
    W.boxes.set(box.min, i * 6);
    W.boxes.set(box.max, i * 6 + 3);
  });
}

function buildMesh(W: World): void {
  const floor = W.floorRect ?? { x0: -W.half, x1: W.half, z0: -W.half, z1: W.half };
  const from: Triple = [floor.x0, 0, floor.z0];
  const to: Triple = [floor.x1, 0, floor.z1];
  const drawn = W._boxList.filter(({ hidden }) => !hidden);
  const faces = new Faces(
    drawn.reduce((sum, { min, max }) => sum + quadsOfBox(min, max), quadsOf(from, to, 0)),
  );
  faces.add(0, from, to, 0, new THREE.Color(W.floorColor));
  const floorEnd = faces.vertices; // the floor casts no shadow: it would fill the pools

  W._boxV0 = new Int32Array(W.boxCount).fill(-1);
  W._boxV1 = new Int32Array(W.boxCount).fill(-1);
  let castingEnd = floorEnd; // ordinary boxes come first, and they alone cast shadows
  W._boxList.forEach((box, i) => {
    if (box.hidden) return;
    W._boxV0[i] = faces.vertices;
    for (let side = 0; side < SIDES; side++) faces.add(1 + 6 * i + side, box.min, box.max, side, box.color);
    W._boxV1[i] = faces.vertices;
    if (!box.noShadow) castingEnd = faces.vertices;
  });
  W.quadFace = faces.ids;

  const geometry = faces.geometry();
  W.mesh = new THREE.Mesh(geometry, surfaceMaterial(W));
  W.mesh.customDepthMaterial = shadowMaterial();
  W.mesh.castShadow = true;
  W.mesh.receiveShadow = true;
  W.mesh.matrixAutoUpdate = false;
  W.mesh.onBeforeShadow = () => geometry.setDrawRange(floorEnd, castingEnd - floorEnd);
  W.mesh.onAfterShadow = () => geometry.setDrawRange(0, Number.POSITIVE_INFINITY);
  W.scene.add(W.mesh);
}

type Triple = readonly [number, number, number];

const SIDES = 6; // +y -y +z -z +x -x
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
class Faces {
  vertices = 0;
  readonly ids: Int32Array<ArrayBuffer>; // face of each quad
  private readonly position: Float32Array;
  private readonly normal: Float32Array;
  private readonly uv: Float32Array;
  private readonly color: Float32Array;

  constructor(quads: number) {
    this.ids = new Int32Array(quads);
    this.position = new Float32Array(quads * CORNERS * 3);
    this.normal = new Float32Array(quads * CORNERS * 3);
    this.uv = new Float32Array(quads * CORNERS * 2);
    this.color = new Float32Array(quads * CORNERS * 3);
  }

  /** One side of a box. */
  add(id: number, min: Triple, max: Triple, side: number, { r, g, b: blue }: THREE.Color): void {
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

  geometry(): THREE.BufferGeometry {
    const geometry = new THREE.BufferGeometry();
    geometry.setAttribute('position', new THREE.BufferAttribute(this.position, 3));
    geometry.setAttribute('normal', new THREE.BufferAttribute(this.normal, 3));
    geometry.setAttribute('uv', new THREE.BufferAttribute(this.uv, 2));
    geometry.setAttribute('color', new THREE.BufferAttribute(this.color, 3));
    return geometry;
  }
}

function quadsOfBox(min: Triple, max: Triple): number {
  let quads = 0;
  for (let side = 0; side < SIDES; side++) quads += quadsOf(min, max, side);
  return quads;
}

function quadsOf(min: Triple, max: Triple, side: number): number {
  const axis = SIDE_AXES[side >> 1];
  const a = (axis + 1) % 3;
  const b = (axis + 2) % 3;
  return pieces(max[a] - min[a]) * pieces(max[b] - min[b]);
}

function pieces(length: number): number {
  return Math.max(1, Math.ceil(length / LONGEST_EDGE - 1e-6));
}

export function hideBox(W: World, i: number): boolean {
  if (W.boxes[i * 6] === GONE) return false;
  W.boxes.fill(GONE, i * 6, i * 6 + 6);
  const first = W._boxV0[i];
  if (first < 0) return true;
  const position = W.mesh.geometry.getAttribute('position') as THREE.BufferAttribute;
  for (let v = first; v < W._boxV1[i]; v++) position.setXYZ(v, 0, UNSEEN, 0);
  position.addUpdateRange(first * 3, (W._boxV1[i] - first) * 3);
  position.needsUpdate = true;
  return true;
}
