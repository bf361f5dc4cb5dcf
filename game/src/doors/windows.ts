// windows.ts: the glass in a map's walls. Windows without cracks are drawn together, one mesh for all that look alike; a
// cracked one is drawn by itself, with its cracks.

import { type BufferGeometry, Mesh, Vector2 } from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import type { Game } from '../game';
import type { PaneLook, WindowSpec } from '../world/course';
import type { Doors } from './doors';
import { glassGeometry, glassMat } from './glass';
import { MapWindow } from './records';
import { BLANK, crackChanges, ONE } from './sheet/cracks';
import type { PieceUniforms } from './sheet/shader';

const GLASS_LAST = 2; // render order, after what shows through it

/** Its normal is its thinner level axis. */
export function createWindow({ cx, cy, cz, sx, sy, sz, look }: WindowSpec): MapWindow {
  const facesX = sx <= sy && sx <= sz;
  const w = facesX ? sz : sx;
  const e = new MapWindow(w, sy, facesX ? sx : sz, windowUniforms(w, sy), look ?? null);
  if (facesX) e.M.makeRotationY(-Math.PI / 2).setPosition(cx, cy - sy / 2, cz - w / 2);
  else e.M.makeTranslation(cx - w / 2, cy - sy / 2, cz);
  e.inv.copy(e.M).invert();
  return e;
}

const windowUniforms = (w: number, h: number): PieceUniforms => ({
  uMask: { value: ONE },
  uCrack: { value: BLANK },
  uSheet: { value: new Vector2(w, h) },
  uPiece: { value: 1 },
});

/** Anew when one of them has cracked or was mended. */
export function drawWhole({ windows, whole, game }: Doors): void {
  const alike = new Map<PaneLook | null, BufferGeometry[]>();
  for (const e of windows) {
    const parts = alike.get(e.look) ?? [];
    alike.set(e.look, parts);
    if (!e.mesh?.visible) parts.push(geometryOf(e).applyMatrix4(e.M));
  }
  for (const [look, parts] of alike) {
    const old = whole.get(look);
    if (old) {
      old.visible = parts.length > 0;
      if (!old.visible) continue;
      old.geometry.dispose();
      old.geometry = mergeGeometries(parts);
    } else {
      const mesh = glassMesh(game, mergeGeometries(parts), windowUniforms(1, 1), look);
      whole.set(look, mesh);
      game.world.scene.add(mesh);
    }
  }
}

/** Once a frame. */
export function drawCracked(D: Doors): void {
  if (D._crackChanges === crackChanges) return;
  D._crackChanges = crackChanges;
  let changed = false;
  for (const e of D.windows) {
    const cracked = e.U.uCrack.value !== BLANK;
    if (cracked === (e.mesh?.visible ?? false)) continue;
    e.mesh ??= ownMesh(D.game, e);
    e.mesh.visible = cracked;
    changed = true;
  }
  if (changed) drawWhole(D);
}

function ownMesh(game: Game, e: MapWindow): Mesh {
  const mesh = glassMesh(game, geometryOf(e), e.U, e.look);
  mesh.matrixAutoUpdate = false;
  mesh.matrix.copy(e.M);
  mesh.matrixWorldNeedsUpdate = true;
  game.world.scene.add(mesh);
  return mesh;
}

const geometryOf = ({ w, h, glassT }: MapWindow) => glassGeometry([[0, 0, w, h]], glassT);

function glassMesh(game: Game, geometry: BufferGeometry, U: PieceUniforms, look: PaneLook | null): Mesh {
  const mesh = new Mesh(geometry, glassMat(U, look, game));
  mesh.renderOrder = GLASS_LAST;
  return mesh;
}
