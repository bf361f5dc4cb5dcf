// bake.ts: turns the list of boxes into what is drawn and what is asked: one mesh for floor and boxes,
// flat arrays of their extents, and the 2 m grid that finds them.

import * as THREE from 'three';
import type { BoxSpec } from './course';
import { shadowMaterial, surfaceMaterial } from './surface';
import type { World } from './world';

const MAXQ = 3; // m: some mobile GPUs clip larger triangles wrongly near the camera
const GONE = 100000; // m: where a removed box lies
const MARGIN = 0.1; // m around a box that count as near it

export function bake(W: World): void {
  W._boxList = inDrawingOrder(W._boxList);
  fillBoxes(W);
  buildGrid(W);
  buildMesh(W);
}

// Ceilings behind the walls, so that the shadow pass can stop before them; hidden boxes last.
function inDrawingOrder(list: BoxSpec[]): BoxSpec[] {
  const rank = (box: BoxSpec) => (box.hidden ? 2 : box.noShadow ? 1 : 0);
  return [0, 1, 2].flatMap((r) => list.filter((box) => rank(box) === r));
}

function fillBoxes(W: World): void {
  const count = W._boxList.length;
  W.boxCount = count;
  W.boxes = new Float32Array(count * 6);
  W._allIdx = Int32Array.from({ length: count }, (_, i) => i);
  W._boxList.forEach((box, i) => {
    W.boxes.set(box.min, i * 6);
    W.boxes.set(box.max, i * 6 + 3);
  });
}

function buildGrid(W: World): void {
  const n = Math.ceil(((W.half + 1) * 2) / W._gridC);
  W._gridN = n;
  W._segSeen = new Uint32Array(W.boxCount);
  W._segStamp = 0;
  W._cellStart = new Int32Array(n * n + 1);
  forEachCell(W, (cell) => W._cellStart[cell + 1]++);
  for (let c = 0; c < n * n; c++) W._cellStart[c + 1] += W._cellStart[c];
  W._cellItems = new Int32Array(W._cellStart[n * n]);
  const next = W._cellStart.slice();
  forEachCell(W, (cell, box) => {
    W._cellItems[next[cell]++] = box;
  });
}

function forEachCell(W: World, visit: (cell: number, box: number) => void): void {
  for (let i = 0; i < W.boxCount; i++) {
    const k = i * 6;
    const c1 = W._cell(W.boxes[k + 3] + MARGIN);
    const r1 = W._cell(W.boxes[k + 5] + MARGIN);
    for (let r = W._cell(W.boxes[k + 2] - MARGIN); r <= r1; r++) {
      for (let c = W._cell(W.boxes[k] - MARGIN); c <= c1; c++) visit(r * W._gridN + c, i);
    }
  }
}

function buildMesh(W: World): void {
  const floor = W.floorRect ?? { x0: -W.half, x1: W.half, z0: -W.half, z1: W.half };
  const faces = new Faces();
  faces.add(0, [floor.x0, 0, floor.z0], [floor.x1, 0, floor.z1], 0, new THREE.Color(W.floorColor));
  const floorEnd = faces.vertices; // the floor has no shadow: it would fill the pools

  W._boxV0 = new Int32Array(W.boxCount).fill(-1);
  W._boxV1 = new Int32Array(W.boxCount).fill(-1);
  let shadowEnd = -1; // first vertex that casts none
  W._boxList.forEach((box, i) => {
    if ((box.noShadow || box.hidden) && shadowEnd < 0) shadowEnd = faces.vertices;
    if (box.hidden) return;
    W._boxV0[i] = faces.vertices;
    for (let side = 0; side < 6; side++) faces.add(1 + 6 * i + side, box.min, box.max, side, box.color);
    W._boxV1[i] = faces.vertices;
  });
  W.quadFace = Int32Array.from(faces.ids);

  const geometry = faces.geometry();
  W.mesh = new THREE.Mesh(geometry, surfaceMaterial(W));
  W.mesh.customDepthMaterial = shadowMaterial();
  W.mesh.castShadow = true;
  W.mesh.receiveShadow = true;
  W.mesh.matrixAutoUpdate = false;
  const casting = (shadowEnd < 0 ? faces.vertices : shadowEnd) - floorEnd;
  W.mesh.onBeforeShadow = () => geometry.setDrawRange(floorEnd, casting);
  W.mesh.onAfterShadow = () => geometry.setDrawRange(0, Number.POSITIVE_INFINITY);
  W.scene.add(W.mesh);
}

type Triple = readonly [number, number, number];

/** Rectangles cut into quads of at most 3 m, six vertices each, with the world's metres as texture coordinates. */
class Faces {
  vertices = 0;
  readonly ids: number[] = []; // face of each quad
  private readonly position: number[] = [];
  private readonly normal: number[] = [];
  private readonly uv: number[] = [];
  private readonly color: number[] = [];

  /** One side of a box, in the order +y -y +z -z +x -x. */
  add(id: number, min: Triple, max: Triple, side: number, color: THREE.Color): void {
    const axis = [1, 2, 0][side >> 1];
    const up = side % 2 === 0;
    // Seen from outside, counter-clockwise: a x b points along the normal
    const a = (axis + (up ? 1 : 2)) % 3;
    const b = (axis + (up ? 2 : 1)) % 3;
    const na = pieces(max[a] - min[a]);
    const nb = pieces(max[b] - min[b]);
    const corner = (i: number, j: number) => {
      const p = [0, 0, 0];
      p[axis] = up ? max[axis] : min[axis];
      p[a] = min[a] + ((max[a] - min[a]) * i) / na;
      p[b] = min[b] + ((max[b] - min[b]) * j) / nb;
      this.position.push(...p);
      this.normal.push(...[0, 1, 2].map((k) => (k === axis ? (up ? 1 : -1) : 0)));
      this.uv.push(axis === 0 ? p[2] : p[0], axis === 1 ? p[2] : p[1]);
      this.color.push(color.r, color.g, color.b);
      this.vertices++;
    };
    for (let i = 0; i < na; i++) {
      for (let j = 0; j < nb; j++) {
        corner(i, j);
        corner(i + 1, j);
        corner(i + 1, j + 1);
        corner(i, j);
        corner(i + 1, j + 1);
        corner(i, j + 1);
        this.ids.push(id);
      }
    }
  }

  geometry(): THREE.BufferGeometry {
    const geometry = new THREE.BufferGeometry();
    geometry.setAttribute('position', new THREE.Float32BufferAttribute(this.position, 3));
    geometry.setAttribute('normal', new THREE.Float32BufferAttribute(this.normal, 3));
    geometry.setAttribute('uv', new THREE.Float32BufferAttribute(this.uv, 2));
    geometry.setAttribute('color', new THREE.Float32BufferAttribute(this.color, 3));
    return geometry;
  }
}

function pieces(length: number): number {
  return Math.max(1, Math.ceil(length / MAXQ - 1e-6));
}

export function hideBox(W: World, i: number): boolean {
  if (W.boxes[i * 6] > 90000) return false;
  W.boxes.fill(GONE, i * 6, i * 6 + 6);
  const first = W._boxV0[i];
  if (first < 0) return true;
  const position = W.mesh.geometry.getAttribute('position') as THREE.BufferAttribute;
  for (let v = first; v < W._boxV1[i]; v++) position.setXYZ(v, 0, -60, 0);
  position.addUpdateRange(first * 3, (W._boxV1[i] - first) * 3);
  position.needsUpdate = true;
  return true;
}
