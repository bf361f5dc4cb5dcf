// room-numbers.ts: the red numbers sprayed on the walls, 1 to 12, all in one mesh.

import {
  BufferGeometry,
  Euler,
  Float32BufferAttribute,
  Mesh,
  MeshStandardMaterial,
  type Texture,
  Vector3,
} from 'three';
import { drawnTexture } from '../../../core/drawn-texture';
import type { RoomNumber } from './layout';

/**
 * Four by three cells hold the numbers 1 to 12, so a `cell` must lie between 0 and 11.
 */
const COLUMNS = 4;
const ROWS = 3;
const CELL = 128; // px

export function roomNumbers(list: readonly RoomNumber[]): Mesh {
  return atlasMesh(list, roomAtlas(), COLUMNS, ROWS);
}

function roomAtlas(): Texture | null {
  return drawnTexture(COLUMNS * CELL, ROWS * CELL, (g) => {
    g.font = '900 86px "Arial Black", Arial, sans-serif';
    g.textAlign = 'center';
    g.textBaseline = 'middle';
    g.fillStyle = '#b3161c';
    g.shadowColor = 'rgba(170,20,26,0.55)'; // paint in the air beside the stencil
    g.shadowBlur = 7;
    for (let i = 0; i < COLUMNS * ROWS; i++) {
      // Without save and restore the shifts and turns would add up from one number to the next.
      g.save();
      g.translate(((i % COLUMNS) + 0.5) * CELL, Math.floor(i / COLUMNS) * CELL + 66);
      // Up to 0.06 rad either way, so that the numbers stand a little crooked.
      g.rotate(0.12 * (Math.random() - 0.5));
      g.fillText(`${i + 1}`, 0, 0);
      g.restore();
    }
  });
}

/** Counter-clockwise from the lower left. */
const CORNERS = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
] as const;

/** Each shows one of the picture's equal cells, counted row by row from the top left. */
function atlasMesh(
  list: readonly RoomNumber[],
  map: Texture | null,
  cols: number,
  rows: number,
): Mesh<BufferGeometry, MeshStandardMaterial> {
  const positions: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const index: number[] = [];
  const turn = new Euler();
  const at = new Vector3();
  list.forEach(({ cell, x, y, z, w, h, ry }, i) => {
    turn.set(0, ry, 0);
    const normal = new Vector3(0, 0, 1).applyEuler(turn);
    for (const [u, v] of CORNERS) {
      // Turned about its own middle first, then moved to its place. With `ry` at half a turn the
      // normal points to -Z, from a north wall into its room.
      at.set((u - 0.5) * w, (v - 0.5) * h, 0).applyEuler(turn);
      positions.push(x + at.x, y + at.y, z + at.z);
      normals.push(normal.x, normal.y, normal.z);
      // Rows count from the top but v from the bottom. Cell 5 is the second of the second row: u
      // runs from 0.25 to 0.5, v from 1/3 to 2/3.
      uvs.push(((cell % cols) + u) / cols, 1 - (Math.floor(cell / cols) + 1 - v) / rows);
    }
    // Every number has four corners of its own, so its two triangles start at 4 * i.
    index.push(...[0, 1, 2, 0, 2, 3].map((corner) => 4 * i + corner));
  });
  const geometry = new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('normal', new Float32BufferAttribute(normals, 3))
    .setAttribute('uv', new Float32BufferAttribute(uvs, 2))
    .setIndex(index);
  // The clear part of each square must not hide what is drawn after it, so no depth is written.
  const look = { map, transparent: true, depthWrite: false, roughness: 0.9, metalness: 0 };
  const mesh = new Mesh(
    geometry,
    new MeshStandardMaterial({ ...look, polygonOffset: true, polygonOffsetFactor: -2 }),
  );
  mesh.receiveShadow = true;
  return mesh;
}
