/*
 * Sends a direction and a point through a bone's matrix and back, to show that the inverses in
 * transform.ts divide out a uniform scale.
 */
import { expect, test } from 'vitest';
import { B } from './bones';
import { REST_FRAMES } from './frames';
import { invertRigid, xformDir, xformDirInv, xformPoint } from './transform';

test('inverses undo a matrix that also scales', () => {
  const m = REST_FRAMES.slice(16 * B.FORE1_L, 16 * B.FORE1_L + 16);
  // The origin, 12 to 14, stays unscaled. A bare transpose would return 1.69 times the direction.
  for (const i of [0, 1, 2, 4, 5, 6, 8, 9, 10]) m[i] *= 1.3;
  const [out, inv] = [new Float32Array(3), new Float32Array(16)];
  const back = () => [...out].map((value) => Number(value.toFixed(5)));

  xformDir(m, 0, 0.1, -0.2, 0.3, out, 0);
  xformDirInv(m, 0, out[0], out[1], out[2], out, 0);
  expect(back()).toEqual([0.1, -0.2, 0.3]);

  invertRigid(m, 0, inv, 0);
  xformPoint(m, 0, 0.1, -0.2, 0.3, out, 0);
  xformPoint(inv, 0, out[0], out[1], out[2], out, 0);
  expect(back()).toEqual([0.1, -0.2, 0.3]);
});
