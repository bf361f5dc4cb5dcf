/*
 * Throws limp bodies at faces 10 cm thick, from 12 to 83 m/s, and checks that every particle stays
 * on the side it came from.
 */
import { expect, test } from 'vitest';
import { H, limpBody, run, type TrialBox, trialWorld } from './trial';

const CORNER: TrialBox[] = [
  [0, 20, 10.05, 6, 60, 0.1],
  [3.05, 20, 0, 0.1, 60, 20.2],
];

test.each<{ what: string; boxes: TrialBox[]; way: [x: number, y: number, z: number]; face: number[] }>([
  { what: 'a wall of 10 cm', boxes: [[0, 20, 10.05, 60, 60, 0.1]], way: [0, 0, 1], face: [99, -99, 10] },
  { what: 'a roof of 10 cm', boxes: [[0, 11.95, 0, 60, 0.1, 60]], way: [0, -1, 0], face: [99, 12, 99] },
  { what: 'the corner of two walls', boxes: CORNER, way: [0.35, 0, 1], face: [3, -99, 10] },
])('nobody thrown at $what ends in it or behind it', ({ boxes, way, face }) => {
  const world = trialWorld(boxes);
  for (const speed of [12, 31, 60, 83]) {
    for (let n = 0; n < 4; n++) {
      const body = limpBody(world, { x: 1, z: 6 + 0.17 * n, height: 16, heading: n, tilt: 2 * n });
      // Moving px back sets the speed; o % 3 picks the axis.
      for (let o = 0; o < body.x.length; o++) body.px[o] -= speed * way[o % 3] * H;
      run([body], 6 / speed + 0.2);
      for (let i = 0; i < body.def.NP; i++) {
        const [x, y, z] = body.x.subarray(3 * i);
        // A face of 99 or -99 leaves that axis unchecked; the roof, for one, tests just y > 12.
        expect([x < face[0], y > face[1], z < face[2]]).toEqual([true, true, true]);
      }
      // Left out for the roof, where the way is vertical.
      if (way[1] === 0) expect(body.wallImpact).toBeGreaterThan(0.7 * speed);
    }
  }
});
