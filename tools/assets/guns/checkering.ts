// checkering.ts: what gives the hand a hold on a grip: small pyramids or sharp ridges that lie on its surface.

import { bar, bothSides, type Corner, join, peak, type Solid } from './shapes';

const DIAMOND = { half: 2.2, high: 3, tall: 0.95 }; // mm: half of its width, half of its height, what stands out
const RIDGE = { tall: 1, pitch: 2.9 }; // mm
const SUNK = 0.12; // mm, so that what joins them stays hidden

/** Small pyramids for the hand, on both sides of a body within an outline in X and Y. */
export function checkering(outline: readonly Corner[], body: Solid): Solid {
  const { half, high, tall } = DIAMOND;
  const point = peak(0.95, tall).scale([half, high, 1]);
  const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)];
  const points: Solid[] = [];
  for (let line = 0, y = Math.min(...ys); y < Math.max(...ys); line++, y += high) {
    for (let x = Math.min(...xs) + (line % 2) * half; x < Math.max(...xs); x += 2 * half) {
      const [hit] = isWithin(x, y, outline) ? body.rayCast([x, y, 99], [x, y, 0]) : [];
      if (!hit || hit.normal[2] < 0.85) continue; // they would lean into each other
      const [nx, ny, nz] = hit.normal;
      const [tilt, turn] = [Math.asin(-ny), Math.atan2(nx, nz)].map((angle) => (angle * 180) / Math.PI);
      points.push(
        point
          .rotate(tilt, 0, 0)
          .rotate(0, turn, 0)
          .translate(x, y, hit.position[2] - SUNK),
      );
    }
  }
  return bothSides(join(points));
}

export interface Ridges {
  from: number; // along X, at the top
  to: number;
  bottom: number;
  top: number;
  lean?: number; // mm back for each mm down, as the grip leans
}

/** Sharp ridges across both sides of a grip. */
export function ridges({ from, to, bottom, top, lean = 0 }: Ridges, body: Solid): Solid {
  const count = Math.floor((top - bottom) / RIDGE.pitch) + 1;
  const { tall } = RIDGE;
  const ridge = bar(
    [
      [-tall / 2, -tall],
      [tall, 0],
      [-tall / 2, tall],
    ],
    from,
    to,
    0,
  );
  const all = Array.from({ length: count }, (_, i) => {
    const down = i * RIDGE.pitch;
    const [x, y] = [(from + to) / 2 - lean * down, top - down];
    const [hit] = body.rayCast([x, y, 99], [x, y, 0]);
    return ridge.translate(-lean * down, y, (hit?.position[2] ?? 0) - SUNK);
  });
  return bothSides(join(all));
}

/** Whether a point lies within a convex outline. */
function isWithin(x: number, y: number, outline: readonly Corner[]): boolean {
  const sides = outline.map(([ax, ay], i) => {
    const [bx, by] = outline[(i + 1) % outline.length];
    return (bx - ax) * (y - ay) - (by - ay) * (x - ax);
  });
  return sides.every((side) => side >= 0) || sides.every((side) => side <= 0);
}
