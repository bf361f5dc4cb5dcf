import { Box3, Mesh } from 'three';
import { expect, test } from 'vitest';
import { doorHub, LEAF } from './trial';

test('whole windows are one draw; one that has cracked is drawn by itself, and keeps its place', () => {
  const row = [0, 2, 4].map((x) => ({ cx: x, cy: 1.5, cz: -3, sx: 1.8, sy: 1, sz: 0.04 }));
  const { doors, game } = doorHub([{ kind: 'wood', ...LEAF }], [], row);
  const drawn = () => {
    const boxes: number[][] = [];
    game.world.scene.traverse((part) => {
      if (!(part instanceof Mesh) || part.renderOrder !== 2) return;
      const { min, max } = new Box3().setFromObject(part);
      boxes.push([min.x, max.x].map((x) => Math.round(10 * x) / 10));
    });
    return boxes;
  };
  expect(drawn()).toEqual([[-0.9, 4.9]]);
  const last = doors.list[3];
  if (last.window) Object.assign(last.cv, { canvas: {} }); // as its first crack does
  doors.draw(1);
  expect(drawn()).toEqual([
    [-0.9, 2.9],
    [3.1, 4.9],
  ]);
  doors.draw(1);
  expect(drawn()).toHaveLength(2);
});
