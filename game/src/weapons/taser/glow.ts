// glow.ts: the soft round light of laser dots, arcs and sparks.

import { DataTexture, LinearFilter } from 'three';
import { once } from '../../core/once';

const SIZE = 32; // texels

/** Opacity from the middle to the edge. */
const FALL: readonly (readonly [r: number, a: number])[] = [
  [0, 1],
  [0.25, 0.85],
  [0.6, 0.15],
  [1, 0],
];

export const glowPicture = once(() => {
  // White throughout; the loop changes only the fourth byte, the opacity.
  const data = new Uint8Array(4 * SIZE * SIZE).fill(255);
  for (let i = 0; i < SIZE * SIZE; i++) {
    const x = (i % SIZE) + 0.5 - SIZE / 2;
    const y = Math.floor(i / SIZE) + 0.5 - SIZE / 2;
    // The corners lie beyond the circle; capped at 1 they still find the table's last entry.
    data[4 * i + 3] = Math.round(255 * opacity(Math.min(1, Math.hypot(x, y) / (SIZE / 2))));
  }
  const picture = new DataTexture(data, SIZE, SIZE);
  picture.magFilter = picture.minFilter = LinearFilter;
  picture.needsUpdate = true;
  return picture;
});

function opacity(r: number): number {
  // `r` = 0 matches entry 0, which has none before it, hence at least 1. For `r` = 0.425, halfway
  // from 0.25 to 0.6, the result is 0.5.
  const i = Math.max(
    1,
    FALL.findIndex(([at]) => r <= at),
  );
  const [[r0, a0], [r1, a1]] = [FALL[i - 1], FALL[i]];
  return a0 + ((a1 - a0) * (r - r0)) / (r1 - r0);
}
