/*
 * Cracks and mends three windows in a row along x, and after each step reads back the x extents of
 * the visible glass meshes. A crack is staged by giving a window's canvas a texture and showing
 * it; the meshes are looked at after flushCracks.
 */
import { Box3, DataTexture, Mesh } from 'three';
import { expect, test } from 'vitest';
import { doorHub, LEAF } from './trial';

test('whole windows are one draw; a cracked one is drawn by itself, in its place, until it is mended', () => {
  const row = [0, 2, 4].map((x) => ({ cx: x, cy: 1.5, cz: -3, sx: 1.8, sy: 1, sz: 0.04 }));
  const { doors, game } = doorHub([{ kind: 'wood', ...LEAF }], [], row);
  const drawn = () => {
    const boxes: number[][] = [];
    game.world.scene.traverseVisible((part) => {
      if (!(part instanceof Mesh) || part.renderOrder !== 2) return;
      const { min, max } = new Box3().setFromObject(part);
      boxes.push([min.x, max.x].map((x) => Math.round(10 * x) / 10));
    });
    return boxes;
  };
  const crack = (n: number) => {
    const { cv } = doors.windows[n]; // as on a page
    cv.tex = new DataTexture();
    cv.show();
  };
  expect(drawn()).toEqual([[-0.9, 4.9]]);
  crack(2);
  doors.flushCracks(4);
  // Windows 0 and 1 stay merged, from 0 - 0.9 to 2 + 0.9; window 2 spans 4 - 0.9 to 4 + 0.9.
  expect(drawn()).toEqual([
    [-0.9, 2.9],
    [3.1, 4.9],
  ]);
  doors.flushCracks(4);
  expect(drawn()).toHaveLength(2);
  for (const n of [0, 1]) crack(n);
  doors.flushCracks(4);
  expect(drawn()).toHaveLength(3);
  doors.reset();
  doors.flushCracks(4);
  expect(drawn()).toEqual([[-0.9, 4.9]]);
});
