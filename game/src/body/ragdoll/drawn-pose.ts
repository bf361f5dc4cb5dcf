// drawn-pose.ts: where a body is drawn between two steps. One that stands for several substeps is drawn while as many pass,
// so later than short ones. Who changes from one to the other would jump by the way between, two pixels for a walker ten
// metres away: the way is made up for little by little instead.

import type { Ragdoll } from './ragdoll';

const MAKES_UP = 16; // substeps
const TELEPORTED = 0.5; // m in one step, of the root

/** The positions `alpha` of the way from the start of the substep to its end. A view that the next call overwrites. */
export function poseBetween(r: Ragdoll, alpha: number): Float32Array {
  const { x, xr, _slides, _slide } = r;
  const from = r._spread + r._late > 0 ? r._safe : r.x0;
  if (alpha >= 1 || isFar(r, from)) return x;
  const share = (r._late + alpha) / (r._spread + 1); // more than 1 where steps begin to be longer: it goes on as it went
  for (let o = 0; o < x.length; o++) xr[o] = from[o] + (x[o] - from[o]) * share;
  if (_slides > 0) for (let o = 0; o < x.length; o++) xr[o] += (_slide[o] * (_slides - alpha)) / MAKES_UP;
  return xr;
}

/** Before a step that makes up for as many substeps as were left out, where that is another number than for the last one. */
export function slideDrawn(r: Ragdoll): void {
  const { x, _safe, _slide } = r;
  if (isFar(r, _safe)) {
    r._slides = 0;
    return;
  }
  const left = r._slides / MAKES_UP;
  const later = (r._late - r._spread) / (r._spread + 1); // steps, of the last one's length
  for (let o = 0; o < x.length; o++) _slide[o] = _slide[o] * left + (x[o] - _safe[o]) * later;
  r._slides = MAKES_UP;
}

function isFar({ x, def }: Ragdoll, from: Float32Array): boolean {
  const o = 3 * def.ROOT;
  return (
    Math.abs(x[o] - from[o]) + Math.abs(x[o + 1] - from[o + 1]) + Math.abs(x[o + 2] - from[o + 2]) >
    TELEPORTED
  );
}
