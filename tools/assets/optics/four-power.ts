// four-power.ts: a short telescopic sight of up to four powers. It is hollow: the game looks through it.

import { type Corner, cut, gap, join, plate, rod, type Solid, turned } from '../guns/shapes';
import { crossBolt, foot } from './mount';
import { aroundMiddle, FACETS, flatLens, LENS_HEIGHT, writeOptic } from './optic-file';

const BACK = -63;
const FRONT = 63;
const LENS = { x: BACK + 7, radius: 10 };
const TUBE = 12.4; // radius

export function make(): Promise<Uint8Array> {
  const { x, radius } = LENS;
  // One bore is cut from body, ring and knobs alike: the saddle and the stud of the ring reach
  // into the line of sight.
  const way = bore();
  return writeOptic({
    body: [cut(join(tube(), saddle()), way), foot({ from: -34, to: 30, top: 8 })],
    fittings: [
      cut(powerRing(), way),
      ...turrets().map((knob) => cut(knob, way)),
      ...crossBolt(-22, 5),
      ...crossBolt(16, 5),
    ],
    lens: flatLens(x, aroundMiddle(radius, radius, radius * 0.999)),
  });
}

/**
 * Parts are built around the X axis and lifted last, since their turns about that axis would
 * otherwise swing them away from the tube.
 */
const raise = (solid: Solid) => solid.translate(0, LENS_HEIGHT, 0);

function tube(): Solid {
  // Pairs of place along X and radius, closed on the axis at both ends: a full body until the bore
  // is cut.
  const profile: [number, number][] = [
    [BACK, 0],
    [BACK, 12.6],
    [BACK + 1, 13.6],
    [BACK + 12, 13.6],
    [BACK + 13, TUBE],
    [18, TUBE],
    [32, 15.4],
    [FRONT - 1, 15.4],
    [FRONT, 14.4],
    [FRONT, 0],
  ];
  return raise(turned(profile, FACETS));
}

function bore(): Solid {
  // It runs 1 past both ends so that no skin stays there. Around the lens its radius is the lens's
  // own, 10, which leaves 2.4 of wall where the tube measures 12.4.
  const profile: [number, number][] = [
    [BACK - 1, 0],
    [BACK - 1, LENS.radius + 0.6],
    [LENS.x - 1, LENS.radius],
    [10, LENS.radius],
    [FRONT - 8, 13],
    [FRONT + 1, 13.2],
    [FRONT + 1, 0],
  ];
  return raise(turned(profile, FACETS));
}

/** Turned to change the power: grooves and a stud for the thumb. */
function powerRing(): Solid {
  const ring = rod(BACK + 14, BACK + 25, 14.4, { facets: FACETS, edge: 0.7 });
  // From 13.5 outwards in a ring of 14.4: 0.9 deep, and 1.5 short of either end.
  const groove = gap([BACK + 15.5, 13.5, -1.6], [BACK + 23.5, 16, 1.6]);
  const grooves = join(Array.from({ length: 8 }, (_, i) => groove.rotate(45 * i, 0, 0)));
  // It starts on the axis, and the bore takes its inner end; outside it stands 3 above the ring.
  const stud = rod(0, 17.4, 2, { facets: 8, edge: 0.6 })
    .rotate(0, 0, 90)
    .translate(BACK + 19.5, 0, 0)
    .rotate(-50, 0, 0);
  return raise(join(cut(ring, grooves), stud));
}

/** Elevation above, windage on the right, each under a cap. */
function turrets(): Solid[] {
  // The two steps overlap by 0.2 to join as one, and the lower starts at 10, within the tube's
  // wall.
  const cap = join(
    rod(10, 17.6, 7.4, { facets: 20, edge: 0.6 }),
    rod(17.4, 21, 6.4, { facets: 20, edge: 0.8 }),
  );
  const slot = gap([20.2, -5, -0.7], [22, 5, 0.7]);
  const knob = cut(cap, slot);
  return [raise(knob.rotate(0, 0, 90)), raise(knob.rotate(0, -90, 0))];
}

/** Between tube and foot. */
function saddle(): Solid {
  // The top lies 8 below the axis, well inside the tube, and the bottom at 5 sinks into the foot,
  // whose top is 8.
  const side: Corner[] = [
    [-32, 5],
    [28, 5],
    [24, LENS_HEIGHT - 8, 4],
    [-28, LENS_HEIGHT - 8, 4],
  ];
  return plate(side, 18, { edge: 1.6 });
}
