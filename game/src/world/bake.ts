// bake.ts: turns the list of boxes into what is drawn and what is asked: one mesh for floor and boxes, and
// flat arrays of their extents.

import * as THREE from 'three';
import { buildGrid } from './box-grid';
import type { BoxSpec } from './course';
import { Faces, quadsOf, quadsOfBox, SIDES, type Triple } from './faces';
import { makeOpenFloor } from './open-floor';
import { shadowMaterial, surfaceMaterial } from './surface';
import type { World } from './world';

const GONE = 100000; // m: all sides of a removed box, where no query comes
const UNSEEN = -60; // m: height to which its vertices sink

export function bake(W: World): void {
  W._boxList = inDrawingOrder(W._boxList);
  fillBoxes(W);
  buildGrid(W);
  makeOpenFloor(W);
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
    if (box.slope) lean(faces, W._boxV0[i], box, box.slope);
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

const BESIDE = 0.25; // m
const SUNK = 0.3; // m by which the sides end lower: right under the top they show through as dotted lines

/** Draws the top of a box, whose vertices begin at `first`, as a slope. */
function lean(
  { position, normal, vertices }: Faces,
  first: number,
  { min, max }: BoxSpec,
  top: NonNullable<BoxSpec['slope']>,
): void {
  const highest = Math.fround(max[1]); // as it stands in the array: neighbours must meet to the last digit
  for (let o = 3 * first; o < 3 * vertices; o += 3) {
    const [x, y, z] = position.subarray(o, o + 3);
    const isTop = normal[o + 1] > 0;
    const high = top(x, z) - (isTop ? 0 : SUNK) - min[1];
    position[o + 1] = min[1] + ((y - min[1]) / (highest - min[1])) * high;
    if (!isTop) continue;
    const alongX = (top(x + BESIDE, z) - top(x - BESIDE, z)) / (2 * BESIDE);
    const alongZ = (top(x, z + BESIDE) - top(x, z - BESIDE)) / (2 * BESIDE);
    const up = 1 / Math.hypot(1, alongX, alongZ);
    normal.set([-alongX * up, up, -alongZ * up], o);
  }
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
