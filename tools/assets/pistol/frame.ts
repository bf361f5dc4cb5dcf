// frame.ts: the polymer frame: receiver with the light rail, trigger guard, and the grip under it.

import { bar, block, type Corner, Manifold, plate, type Solid, slab } from '../solids';
import { grip } from './grip';
import { FRAME } from './measures';

/**
 * The parts are joined before anything is cut, because the magazine well has to bite into the
 * grip's foot.
 */
export function frame(): Solid {
  const body = Manifold.union([receiver(), triggerGuard(), grip()]);
  return body.subtract(Manifold.union([...rail(), ...fingerRests(), magazineWell()]));
}

function receiver(): Solid {
  const { front, top, bottom, half } = FRAME;
  const side: Corner[] = [
    [front, top],
    [front, bottom + 4],
    [front - 3, bottom],
    [20, bottom],
    [-36, 21],
    [-84, 18, 4],
    [-90, 27, 7],
    [-98.5, 30.4, 1.2],
    [-98, 33.4, 1.6],
    [-89, top - 0.6, 4],
    [-80, top],
  ];
  const right: Corner[] = [
    [-99, half - 5, 4],
    [-88, half, 6],
    [front - 5, half],
    [front, half - 3],
  ];
  // Mirrored and reversed, the left side carries on where the right ends, so the outline does not
  // cross itself.
  const above = [...right, ...right.map(([x, z, radius]): Corner => [x, -z, radius]).reverse()];
  return plate(side, 2 * half, { bevel: 1.6 }).intersect(slab(above, 0, 60));
}

function triggerGuard(): Solid {
  const outer: Corner[] = [
    [27, 28],
    [28.5, 8, 3],
    [23, -3.6, 6],
    [-30, -5.4, 6],
    [-44, 0],
    [-44, 28],
  ];
  const hole: Corner[] = [
    [17.5, 23.4, 4],
    [21.5, 8, 4],
    [18, 1.6, 5],
    [-27, 0.2, 7],
    [-34, 12, 6],
    [-31, 20.5, 3],
  ];
  // The outline's top at 28 sinks into the receiver, whose underside is at 24.5 or lower, so the
  // two overlap when joined.
  return plate(outer, 12.5, { bevel: 1.6, holes: [hole] });
}

/** Grooves along both sides for a lamp's clamp, and a slot across for its bolt. */
function rail(): Solid[] {
  const { front, bottom, half } = FRAME;
  // Reaches 1 mm past the side and the nose, so the cut leaves no thin skin there.
  const groove = bar(
    [
      [half - 2.2, bottom + 3.2],
      [half + 1, bottom + 2.2],
      [half + 1, bottom + 7],
      [half - 2.2, bottom + 5.6],
    ],
    31,
    front + 1,
  );
  const slot = (x: number) => block([x, bottom - 1, -20], [x + 4.4, bottom + 2.2, 20]);
  return [groove, groove.mirror([0, 0, 1]), slot(43), slot(55)];
}

/** Hollows above the trigger guard where a straight finger lies. */
function fingerRests(): Solid[] {
  const rest = plate(
    [
      [-4, 28.5, 2],
      [22, 28.5, 2],
      [22, 34.5, 2],
      [-4, 34.5, 2],
    ],
    3,
    { bevel: 0.8 },
  );
  // Half the thickness is 1.5, so the inner face lies 1.5 - 0.7 = 0.8 mm deep, as much as the
  // bevel: the slopes end right at the skin.
  const side = FRAME.half + 0.7;
  return [rest.translate(0, 0, side), rest.translate(0, 0, -side)];
}

/**
 * A pocket about 2.2 mm deep: -11.5 degrees matches the 0.2 rad tilt of the grip's lowest cut and
 * keeps its floor parallel to the foot.
 */
function magazineWell(): Solid {
  return block([-19, -3, -11], [19, 3, 11], 1).rotate(0, 0, -11.5).translate(-78.8, -64.2, 0);
}
