// clean.ts: until a leaf has a crack, a hole, soot or blood on it, it is drawn by a program that knows of none. Drivers
// compile it in half the time, and players see a door long before they can harm it.

import { Mesh } from 'three';
import { before } from '../../core/shader-steps';
import { compileSafe } from '../../fx/compile-safe';
import type { BloodSurface } from '../../fx/paint/blood-surface';
import type { BloodBody } from '../../fx/paint/bodies';
import type { Doors } from '../doors';
import type { DoorPiece } from '../records';
import { BLANK } from '../sheet/cracks';
import { sheetDepth } from '../sheet/shader';
import { leafMat, showFinish } from './material';

const CLEAN = 'CLEAN';

/** After everything that its material shows, paint included. */
export function startClean(e: DoorPiece): void {
  const { mesh } = e;
  if (!mesh || Array.isArray(mesh.material)) return;
  const { material, customDepthMaterial } = mesh;
  const { onBeforeCompile } = material;
  material.onBeforeCompile = (shader, renderer) => {
    if (material.defines?.[CLEAN] === undefined) {
      onBeforeCompile.call(material, shader, renderer);
      return;
    }
    showFinish(shader);
    shader.fragmentShader = before(shader.fragmentShader, 'lights_fragment_maps', '#undef USE_ENVMAP');
  };
  material.defines = { ...material.defines, [CLEAN]: '' };
  mesh.customDepthMaterial = undefined;
  e.showMarks = () => {
    e.showMarks = null;
    delete material.defines?.[CLEAN];
    material.needsUpdate = true;
    mesh.customDepthMaterial = customDepthMaterial;
    if (e.edge) e.edge.visible = true;
  };
}

/** Once a frame. The first mark waits for its program: play would stop for it. */
export function showFirstMarks(D: Doors): void {
  const { solid } = D;
  for (let i = 0; i < solid.length; i++) {
    const e = solid[i];
    if (!e.showMarks || !isMarked(e, D.game.blood?.surf)) continue;
    if (D.marksReady) e.showMarks();
    else void prepareMarks(D, e);
  }
}

function isMarked({ cells, sheet, door, body }: DoorPiece, surf: BloodSurface | undefined): boolean {
  if (cells.length < sheet.alive.length || sheet.U.uCrack.value !== BLANK) return true;
  if (door.hot && door.hot.length > 0) return true;
  return Boolean(surf && body && isPainted(surf, body));
}

function isPainted({ pt, PT_W, used, usedC }: BloodSurface, { pages, ns }: BloodBody): boolean {
  if (used + usedC === 0) return false;
  for (let face = 0; face < pages.length; face++) {
    const first = pages[face].y * PT_W + pages[face].x;
    for (let y = 0; y < ns[face].y; y++) {
      for (let x = 0; x < ns[face].x; x++) if (pt[first + y * PT_W + x] >= 0) return true;
    }
  }
  return false;
}

async function prepareMarks(D: Doors, e: DoorPiece): Promise<void> {
  const { renderer, camera, world } = D.game;
  if (renderer) {
    if (D.marked) return;
    D.marked = markedLeaf(D, e);
    await compileSafe(renderer, D.marked, camera, undefined, world.scene);
  }
  D.marksReady = true;
}

/** Has the program of all leaves with marks, but no cell to show: it is a piece that no door has. */
export function markedLeaf({ game }: Doors, { door, mesh }: DoorPiece): Mesh {
  const U = { ...door.sheet.U, uPiece: { value: -1 }, uCrackCol: door.crackCol };
  const material = leafMat(U, null);
  if (door.body) game.blood.surf._patchBody(material, door.body);
  const leaf = new Mesh(mesh?.geometry, material);
  leaf.castShadow = leaf.receiveShadow = true;
  leaf.customDepthMaterial = sheetDepth(U);
  return leaf;
}
