// What a shell must be, whatever its kind: sheet metal round a cabin, with openings and doors, that bends as one.

import { expect, test } from 'vitest';
import { SPECS } from '../specs/kinds';
import type { CarSpec } from '../specs/spec';
import { DeformBody } from './deform-body';
import type { WindowFrame } from './frames';
import { type Loft, loftBody } from './loft';
import { rayHit } from './ray';

/**
 * Each body is built once and shared by the tests here, so they work on clones of its geometry.
 */
const KINDS = [SPECS.sedan, SPECS.ev, SPECS.bus].map((spec) => ({
  kind: spec.kind,
  spec,
  loft: loftBody(spec),
}));
const SAME = 2e-4; // m

test.each(KINDS)('the $kind is closed but for its openings, and one sees through them', ({ spec, loft }) => {
  const body = new DeformBody(loft.geo.clone());
  const hit = rayHit();
  for (const { o, Z } of spec.cuts ?? spec.windows) {
    // Z points out of the car, so the ray starts half a metre outside and runs back in through the
    // frame's origin; -1 is a miss.
    const from = o.clone().addScaledVector(Z, 0.5);
    expect(body.raycast(from.x, from.y, from.z, -Z.x, -Z.y, -Z.z, 0.6, hit)).toBe(-1);
  }
  expect(tears(loft, spec)).toBe(0);
});

test.each(KINDS)(
  'a blow folds the $kind without tearing it, and a repair straightens it',
  ({ spec, loft }) => {
    const geo = loft.geo.clone();
    const body = new DeformBody(geo);
    // A copy, because the blows move the corners in `body.P` itself.
    const whole = body.P.slice();
    const nose = spec.len / 2;
    // Blows on one spot add up, which takes the deepest dent close to the limit that the checks
    // below set.
    for (let n = 0; n < 4; n++) body.dent(0.3, 0.6, nose, 0, 0, -1, 0.3, 0.8, spec.maxCrush);
    body.dent(spec.wid / 2, 0.8, 0.4, -1, 0, 0, 0.25, 0.7, spec.maxCrush);
    let deepest = 0;
    for (let i = 0; i < whole.length; i += 3) {
      const way = Math.hypot(
        body.P[i] - whole[i],
        body.P[i + 1] - whole[i + 1],
        body.P[i + 2] - whole[i + 2],
      );
      deepest = Math.max(deepest, way);
    }
    expect(deepest).toBeGreaterThan(0.9 * spec.maxCrush);
    expect(deepest).toBeLessThan(spec.maxCrush + 1e-4);
    // Corners are matched where they are now, but openings are looked up where the corners were
    // made, since the frames don't bend along.
    expect(tears({ geo, tag: loft.tag }, spec, whole)).toBe(0);
    body.reset();
    expect(body.P).toEqual(whole);
  },
);

/** Edges of the sheet with nothing beside them, though they lie on no opening. `made`: where its corners were. */
function tears({ geo }: Loft, { cuts, windows }: CarSpec, made = geo.attributes.position.array): number {
  const index = Array.from(geo.index?.array ?? []);
  const spot = spots(geo.attributes.position.array);
  const next = (i: number) => index[i % 3 === 2 ? i - 2 : i + 1];
  // Neighbours wound the same way run along their common edge in opposite directions, so an edge
  // whose reverse is absent has nothing beside it.
  const edges = new Set(index.map((from, i) => `${spot[from]}>${spot[next(i)]}`));
  return index.filter((from, i) => {
    const to = next(i);
    if (spot[from] === spot[to] || edges.has(`${spot[to]}>${spot[from]}`)) return false;
    const middle = [0, 1, 2].map((k) => (made[3 * from + k] + made[3 * to + k]) / 2);
    return !(cuts ?? windows).some((frame) => onRim(frame, middle));
  }).length;
}

/** The same number for corners in one place. */
function spots(P: ArrayLike<number>): number[] {
  // Cells are as wide as the tolerance, so two corners within it lie at most one cell apart on
  // each axis, and the 27 cells around are enough to search.
  const cells = new Map<string, number[]>();
  const spot: number[] = [];
  for (let i = 0; 3 * i < P.length; i++) {
    const cell = [0, 1, 2].map((k) => Math.floor(P[3 * i + k] / SAME));
    const near = (j: number) => [0, 1, 2].every((k) => Math.abs(P[3 * i + k] - P[3 * j + k]) < SAME);
    const around = [-1, 0, 1].flatMap((a) =>
      [-1, 0, 1].flatMap((b) =>
        [-1, 0, 1].flatMap((c) => cells.get([cell[0] + a, cell[1] + b, cell[2] + c].join()) ?? []),
      ),
    );
    const there = around.find(near);
    // Taking over the number of the corner found, not its index, gives a whole cluster the number
    // of its first corner.
    spot.push(there === undefined ? i : spot[there]);
    const own = cells.get(cell.join());
    if (own) own.push(i);
    else cells.set(cell.join(), [i]);
  }
  return spot;
}

/**
 * Distances to the edges are positive inside, given a convex outline that runs anticlockwise. The
 * smallest is then the nearest edge's: 0.001 passes as rim, 0.2 lies in mid-pane, -0.1 well
 * outside.
 */
function onRim({ o, X, Y, Z, poly }: WindowFrame, [x, y, z]: number[]): boolean {
  const along = (axis: typeof X) => (x - o.x) * axis.x + (y - o.y) * axis.y + (z - o.z) * axis.z;
  const [u, v] = [along(X), along(Y)];
  const inside = poly.map(([au, av], k) => {
    const [bu, bv] = poly[(k + 1) % poly.length];
    return ((bu - au) * (v - av) - (bv - av) * (u - au)) / Math.hypot(bu - au, bv - av);
  });
  return Math.abs(along(Z)) < 0.036 && Math.abs(Math.min(...inside)) < 0.002;
}
