// star.ts: cracks run out from where glass was hit, and rings join them: on windows and on screens.

import type { Pen } from '../../core/drawn-texture';

/** From the middle outwards, in px. */
export type Ray = [x: number, y: number][];

const RINGS = [2, 4]; // points of the rays that they join

/** Adds the rays and their rings to the pen's path. */
export function traceStar(pen: Pen, rays: readonly Ray[]): void {
  for (const ray of rays) trace(pen, ray);
  for (const ring of RINGS)
    rays.forEach((ray, i) => {
      trace(pen, [ray[ring], rays[(i + 1) % rays.length][ring]]);
    });
}

function trace(pen: Pen, [first, ...rest]: Ray): void {
  pen.moveTo(...first);
  for (const point of rest) pen.lineTo(...point);
}
