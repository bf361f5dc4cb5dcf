// rocket-launcher.ts: a recoilless tube on the shoulder, with a venturi behind and room for either sight on top.
//
// The game paints it by the place of each corner: the inside, the rings, the venturi. Where two colours meet, two rows
// of corners lie close together, or one would run into the other.

import { ridges } from './checkering';
import { pin, trigger } from './fittings';
import { type GunPart, type GunParts, writeGun } from './gun-file';
import {
  block,
  bothSides,
  type Corner,
  carvedUp,
  cut,
  gap,
  join,
  plate,
  rod,
  row,
  type Solid,
  strap,
  turned,
} from './shapes';

const FRONT = 346; // mm from the grip
const BACK = -754;
const TUBE = { radius: 56.7, from: -63, to: 318 }; // where sights clamp on
const REAR = 54; // radius of the chamber
const RING = 62.4;
const PAINTED = 59.6; // what stands out farther is a ring
const INSIDE = 45; // what lies deeper is the bore
const BORE = 40;
const VENTURI = -470; // what lies behind it

export function make(): Promise<Uint8Array> {
  return writeGun('rocket', parts(), {});
}

export function parts(): GunParts<'rocket'> {
  return {
    tube: [tube(), fittings()],
    'shoulder-rest': shoulderRest(),
    grip: grip(),
    'front-grip': frontGrip(),
  };
}

// ---- the tube

type Profile = [x: number, radius: number][];

/** Up onto a ring and down again, with broken edges. `foot`: radius of the tube on either side. */
const ring = (from: number, to: number, before: number, behind = before): Profile => [
  [from, before],
  [from, PAINTED - 0.3],
  [from, PAINTED + 0.1],
  [from + 1.2, RING],
  [to - 1.2, RING],
  [to, PAINTED + 0.1],
  [to, PAINTED - 0.3],
  [to, behind],
];

const outside: Profile = [
  [BACK, 57],
  [BACK, PAINTED + 0.1],
  [BACK, 69],
  [BACK + 2, 71],
  [BACK + 11, 71],
  [BACK + 13, 69],
  [BACK + 13, PAINTED + 0.1],
  [BACK + 13, PAINTED - 0.3],
  [-640, 51.6],
  [-590, 48],
  [-560, 47.4],
  [-536, 49],
  [-505, REAR],
  [VENTURI - 0.4, REAR],
  [VENTURI + 0.4, REAR],
  ...ring(-452, -424, REAR),
  ...ring(-262, -250, REAR),
  ...ring(-82, TUBE.from, REAR, TUBE.radius),
  ...ring(TUBE.to, FRONT, TUBE.radius, TUBE.radius).slice(0, -3),
];

/** From the muzzle back to the mouth of the venturi. */
const within: Profile = [
  [FRONT, PAINTED - 4],
  [FRONT, INSIDE + 0.2],
  [FRONT, INSIDE - 0.2],
  [FRONT - 2, BORE],
  [-500, BORE],
  [-545, 35],
  [-580, 35],
  [-670, INSIDE - 0.2],
  [-671, INSIDE + 0.2],
];

const tube = () => turned([...outside, ...within], 32);

/** A hinge and its lever for loading, a sling loop, and the base on which the fire control sits. */
function fittings(): Solid {
  const hinge = join(
    block([-448, -6, REAR + 2], [-428, 6, REAR + 11], 1.6),
    rod(-454, -422, 4, { facets: 12 }).translate(0, 0, REAR + 10),
  );
  const lever = plate(
    [
      [-446, 30],
      [-380, 34, 4],
      [-380, 42, 4],
      [-446, 42],
    ],
    6,
  ).translate(0, 0, -REAR + 8);
  const base = plate(
    [
      [-46, -TUBE.radius - 9, 4],
      [62, -TUBE.radius - 9, 4],
      [76, -TUBE.radius + 6],
      [-58, -TUBE.radius + 6],
    ],
    30,
    { edge: 1.6 },
  );
  const loop = strap(
    [
      [292, -TUBE.radius + 2],
      [293, -TUBE.radius - 16, 5],
      [308, -TUBE.radius - 16, 5],
      [309, -TUBE.radius + 2],
    ],
    3,
    24,
  );
  return join(hinge, lever, base, loop);
}

// ---- what the body holds

/** A padded arch that lies on the shoulder. */
function shoulderRest(): Solid {
  const side: Corner[] = [
    [-352, -REAR + 8],
    [-352, -REAR - 14, 6],
    [-330, -REAR - 66, 14],
    [-306, -REAR - 74, 9],
    [-298, -REAR - 58, 9],
    [-282, -REAR - 30, 26],
    [-236, -REAR - 24, 20],
    [-214, -REAR - 20, 5],
    [-210, -REAR + 8],
  ];
  const body = plate(side, 54, { edge: 4 });
  const grooves = row(gap([-330, -REAR - 20, -40], [-327, -REAR - 17.6, 40]), 5, [5, -8, 0]);
  return cut(
    body,
    rod(-400, -150, REAR - 1, { edge: 0, facets: 32 }),
    bothSides(join(grooves).translate(0, 0, 26)),
  );
}

/** With its trigger and guard. */
function grip(): GunPart {
  const top = -TUBE.radius - 6;
  const body = carvedUp(
    [
      { y: top - 112, front: -8, back: -52, half: 15.4, round: 10, behind: 12, lean: 10 },
      { y: top - 90, front: -3, back: -46, half: 16, round: 10, behind: 13, lean: 12 },
      { y: top - 62, front: 4, back: -38, half: 15.6, round: 10, behind: 13, lean: 10 },
      { y: top - 34, front: 10, back: -33, half: 15, round: 9, behind: 12, lean: 6 },
      { y: top - 12, front: 14, back: -32, half: 15, round: 8, behind: 10 },
      { y: top + 2, front: 24, back: -38, half: 15, round: 6, behind: 8 },
    ],
    { between: 1, edge: 2 },
  );
  const guard = strap(
    [
      [58, top + 2],
      [57, top - 30, 12],
      [26, top - 36, 14],
      [8, top - 30],
    ],
    4,
    14,
    1.2,
  );
  const blade = trigger(34, top, 24, 8);
  const safety = bothSides(
    rod(0, 4, 5, { facets: 12 })
      .rotate(0, -90, 0)
      .translate(4, top - 6, 14),
  );
  const hold = ridges({ from: -27, to: 2, bottom: top - 92, top: top - 36, lean: 0.2 }, body);
  return { body: join(body, guard, blade, safety, pin(-20, top - 5, 31)), ridges: hold };
}

/** An upright handle for the other hand. */
function frontGrip(): GunPart {
  const top = -TUBE.radius - 4;
  const collar = plate(
    [
      [138, top - 8, 4],
      [204, top - 8, 4],
      [214, top + 14],
      [128, top + 14],
    ],
    34,
    { edge: 2 },
  );
  const body = carvedUp(
    [
      { y: top - 104, front: 187, back: 155, half: 15.6, round: 14, behind: 14 },
      { y: top - 84, front: 189, back: 153, half: 17, round: 15, behind: 15 },
      { y: top - 48, front: 188, back: 154, half: 16, round: 14, behind: 14 },
      { y: top - 16, front: 190, back: 152, half: 16.6, round: 14, behind: 14 },
      { y: top - 4, front: 194, back: 148, half: 17, round: 10, behind: 10 },
    ],
    { between: 1, edge: 2 },
  );
  const whole = cut(join(collar, body), rod(100, 260, TUBE.radius - 1, { edge: 0, facets: 32 }));
  return { body: whole, ridges: ridges({ from: 160, to: 182, bottom: top - 90, top: top - 24 }, body) };
}
