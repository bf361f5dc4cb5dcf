// rows.ts: what repeats with each row: seats, overhead bins, and the panel above them with its lamps and oxygen masks.

import { LatheGeometry, Vector2 } from 'three';
import { Kit } from '../../../game/src/world/kit';
import type { ModelNode } from '../model-file';
import { collider } from './colliders';
import { word } from './letters';
import {
  BIN,
  BIN_LONG,
  BINS,
  binPlaces,
  ROWS,
  rowX,
  SEAT_Y,
  SEAT_Z,
  SIDES,
  type Side,
  type Span,
} from './measures';
import { CLOTH, COLOR, finished, GLOW, METAL, PLASTIC } from './paint';
import { cushion } from './soft';

const LETTERS = { '-1': 'CBA', 1: 'DEF' } as const; // from the aisle to the window

/**
 * Seats and panels reuse shapes built once when the module loads, while the bins' long parts are
 * built here for each side.
 */
export function rowNodes(): ModelNode[] {
  return SIDES.flatMap((side) => {
    const rows = Array.from({ length: ROWS }, (_, row) => row).flatMap((row) => [
      ...bench(row, side),
      ...above(row, side),
    ]);
    return [...rows, ...bins(side)];
  });
}

// ---- seats: three of a row share their frame

const WIDE = 0.455; // m
/**
 * An armrest at each end and one in each gap between seats: 0.77 is halfway between the seats at
 * 0.52 and 1.02.
 */
const ARMS = [0.29, 0.77, 1.26, 1.735]; // |z|
/**
 * The shapes below are built while the module loads and read WIDE, ARMS and LEAN, so these
 * constants must stay above them.
 */
const LEAN = 0.1; // rad, of the backs

// Two shapes for all of them, in the frame of the row: x from who sits there, |z| from the aisle
const leather = finished(upholstery(), (_x, y) => Math.min(1, 0.45 + 0.8 * y));
/**
 * Light falls off towards the floor and is baked into the colours: half at height 0, 0.85 at 0.5,
 * and full from about 0.71 up.
 */
const shell = finished(frame(), (_x, y) => Math.min(1, 0.5 + 0.7 * y));

/**
 * Builds the three seats of the right-hand side, which `bench` mirrors for the left. What is soft
 * comes from `cushion`, and flat details are thin boxes laid over it.
 */
function upholstery(): Kit {
  const k = new Kit();
  for (const z of SEAT_Z) {
    k.add(cushion(0.47, 0.13, WIDE, 0.045), COLOR.navy, 0.035, SEAT_Y - 0.055, z, 0, 0, 0.05);
    // The x of the leaning back at height y, so that pieces at different heights keep to one
    // slanted plane. `out` moves a piece forward, off that plane. At 0.97 the plane is at -0.2 -
    // 0.29 * 0.1003, about -0.229.
    const back = (y: number, out = 0) => -0.2 - (y - 0.68) * Math.tan(LEAN) + out;
    k.add(cushion(0.1, 0.52, WIDE - 0.01, 0.04, 0.3), COLOR.navy, back(0.68), 0.68, z, 0, 0, LEAN);
    k.add(cushion(0.085, 0.17, WIDE - 0.03, 0.035, 0.2), COLOR.navy, back(0.97, 0.005), 0.97, z, 0, 0, LEAN);
    for (const ear of [-1, 1]) {
      const x = back(0.97, 0.035);
      // The opposite signs of the turn make both ears face inwards, to the head between them.
      k.add(cushion(0.075, 0.16, 0.05, 0.022), COLOR.navy, x, 0.97, z + 0.185 * ear, 0, 0.35 * ear, LEAN);
    }
    k.box(0.012, 0.12, 0.26, COLOR.cream, back(0.985, 0.054), 0.985, z, 0, 0, LEAN);
    for (const end of [-1, 1])
      k.box(0.045, 0.006, 0.16, 0x1c2333, 0.02, SEAT_Y + 0.012, z + 0.12 * end, 0.06 * end, 0.3 * end); // belt
    k.box(0.05, 0.014, 0.06, COLOR.steel, 0.04, SEAT_Y + 0.018, z + 0.03);
    for (const dz of [-0.13, 0.13]) {
      // The cushion is 0.05 deep to its flat face and bulges to about 0.053. The strips start at
      // 0.055, so a larger puff could swallow them.
      k.box(0.006, 0.36, 0.008, COLOR.accent, back(0.66, 0.058), 0.66, z + dz, 0, 0, LEAN);
    }
  }
  return k;
}

function frame(): Kit {
  const k = new Kit();
  for (const z of SEAT_Z) seatBack(k, z);
  for (const z of ARMS) {
    k.rbox(0.36, 0.035, 0.05, 0.015, COLOR.dark, 0, 0.62, z);
    k.box(0.3, 0.1, 0.03, COLOR.trim, -0.03, 0.555, z).box(0.06, 0.2, 0.03, COLOR.trim, -0.17, 0.54, z);
  }
  for (const z of [0.5, 1.5]) {
    // The front leg's top leans to the nose and the rear one's to the tail, so the pair spreads
    // upwards from the foot bar.
    k.box(0.05, 0.34, 0.035, COLOR.steel, 0.13, 0.17, z, 0, 0, -0.18);
    k.box(0.05, 0.36, 0.035, COLOR.steel, -0.14, 0.17, z, 0, 0, 0.3);
    k.box(0.5, 0.012, 0.06, COLOR.steel, 0, 0.008, z);
  }
  for (const x of [0.14, -0.12]) k.box(0.032, 0.032, 1.4, COLOR.steel, x, 0.32, 1.01);
  k.box(0.44, 0.03, 1.42, COLOR.dark, 0.02, 0.335, 1.01);
  return k;
}

/** What the row behind looks at: a screen, the folded table and a pocket with papers. */
function seatBack(k: Kit, z: number): void {
  // Like `back` in `upholstery`, but 0.05 further to the tail, and here a positive `out` goes
  // backwards, towards the passenger behind.
  const at = (y: number, out: number) => -0.25 - (y - 0.68) * Math.tan(LEAN) - out;
  k.rbox(0.03, 0.64, WIDE - 0.015, 0.012, 0xb4b9bf, at(0.735, 0), 0.735, z, 0, 0, LEAN);
  // Whatever has its rear face furthest out covers the rest. The screen's picture ends at 0.026
  // and its frame at 0.023, so the picture shows. The papers end at 0.02, behind the pocket's
  // 0.029.
  const put = (sx: number, sy: number, sz: number, color: number, y: number, out: number, dz = 0) =>
    k.box(sx, sy, sz, color, at(y, out), y, z + dz, 0, 0, LEAN);
  put(0.012, 0.16, 0.26, 0x15181c, 0.955, 0.017);
  put(0.006, 0.13, 0.23, 0x27415c, 0.955, 0.023);
  put(0.018, 0.24, 0.4, 0xd3d6d9, 0.725, 0.019);
  put(0.01, 0.03, 0.035, COLOR.dark, 0.85, 0.023);
  put(0.022, 0.2, 0.37, 0x39414e, 0.48, 0.018);
  put(0.008, 0.1, 0.2, 0xe8e4da, 0.6, 0.016, 0.03);
  put(0.007, 0.11, 0.14, 0xc2553b, 0.6, 0.021, -0.07);
}

/**
 * The left side uses the same shapes with a Z scale of -1. Seats and colliders are not scaled, so
 * their z is multiplied by `side` instead. On the left that makes the span run from -0.28 to
 * -1.745, larger number first.
 */
function bench(row: number, side: Side): ModelNode[] {
  const x = rowX(row);
  const size = [1, 1, side] as const;
  const at = [x, 0, 0] as const;
  const z: Span = [0.28 * side, 1.745 * side];
  const id = `${row + 1}${side > 0 ? 'R' : 'L'}`;
  return [
    { name: `cushions ${id}`, shape: leather, look: CLOTH, at, size },
    { name: `frame ${id}`, shape: shell, look: PLASTIC, at, size },
    ...SEAT_Z.map((seatZ, i): ModelNode => {
      // Rows count from 1 in names. The first row's left aisle seat is `seat__1C`, at z = -0.52.
      return { name: `seat__${row + 1}${LETTERS[side][i]}`, at: [x, SEAT_Y, side * seatZ] };
    }),
    collider(`seat_${id}`, [x - 0.22, x + 0.15], [0.3, SEAT_Y], z), // shorter than it looks: who goes past stands on the floor,
    collider(`seat_${id}_back`, [x - 0.34, x - 0.2], [0.3, 1.09], z),
  ];
}

// ---- the panel above a row: reading lamps, air, signs, and the lid with the masks behind it

const PANEL_Y = BIN.bottom - 0.012;
const LID = { long: 0.34, wide: 0.15, z: 1.05 }; // its hinge is at |z|: masks must reach who stands in the aisle
const panel = finished(servicePanel());
/**
 * `finished` reads the colours, so they can go only after it has run. GLOW has its own white
 * light.
 */
const lamps = finished(readingLamps()).deleteAttribute('color');
/**
 * Its origin is on the hinge edge, not in its middle: the lid reaches from there 0.15 towards -Z,
 * so turning the node about X swings it open.
 */
const lid = finished(new Kit().rbox(LID.long, 0.01, LID.wide, 0.004, 0xdcdedf, 0, 0, -LID.wide / 2));
const mask = finished(oxygenMask());

function servicePanel(): Kit {
  const k = new Kit();
  k.box(0.7, 0.012, 0.5, COLOR.panel, 0, PANEL_Y, 1.13);
  // A dark plate 5 mm wider than the lid on each side, seen as the seam around it.
  k.box(LID.long + 0.01, 0.004, LID.wide + 0.01, COLOR.dark, 0, PANEL_Y - 0.006, LID.z - LID.wide / 2);
  for (const x of [-0.08, 0.02, 0.12]) {
    k.cyl(0.022, 0.018, COLOR.trim, x, PANEL_Y - 0.01, 1.15, 0, 0, 0, 8); // air
    k.box(0.012, 0.004, 0.012, COLOR.dark, x, PANEL_Y - 0.02, 1.15);
    k.box(0.036, 0.01, 0.036, COLOR.dark, x, PANEL_Y - 0.008, 1.28);
  }
  k.box(0.13, 0.008, 0.06, 0x3b4046, -0.27, PANEL_Y - 0.008, 1.0);
  k.box(0.09, 0.01, 0.2, 0xc9cdd0, 0.29, PANEL_Y - 0.007, 1.1); // loudspeaker
  for (let i = 0; i < 5; i++) k.box(0.07, 0.003, 0.006, COLOR.dark, 0.29, PANEL_Y - 0.013, 1.03 + 0.035 * i);
  return k;
}

function readingLamps(): Kit {
  const k = new Kit();
  // These x and z must match the dark housings and the sign plate in `servicePanel`. The glowing
  // faces lie a few millimetres lower than those, or they would be hidden inside them.
  for (const x of [-0.08, 0.02, 0.12]) k.box(0.02, 0.004, 0.02, 0xffffff, x, PANEL_Y - 0.014, 1.28);
  for (const x of [-0.3, -0.24]) k.box(0.035, 0.003, 0.035, 0xffffff, x, PANEL_Y - 0.013, 1.0);
  return k;
}

/** A yellow cup with its bag. +Y is away from the face. */
function oxygenMask(): Kit {
  const k = new Kit();
  const profile = [
    [0.043, -0.034],
    [0.042, -0.03],
    [0.036, 0],
    [0.026, 0.018],
    [0.001, 0.022],
  ];
  // The outline runs from the open rim up to the closed top. Taking 0.002 off the top's radius of
  // 0.001 would cross the axis, so it is held at 0.001.
  const cup = (thinner: number) =>
    profile.map(([r, y]) => new Vector2(Math.max(0.001, r - thinner), y - thinner));
  k.add(new LatheGeometry(cup(0), 9), 0xf0b41e);
  // The reversed outline turns the faces inwards, so the thinner cup is seen from inside.
  k.add(new LatheGeometry(cup(0.002).reverse(), 9), 0xc88d12);
  k.box(0.02, 0.012, 0.02, 0xe8e8e2, 0, 0.026).box(0.05, 0.07, 0.006, 0xdfe4e2, 0.055, 0.01, 0, 0, 0, 0.5);
  return k;
}

/**
 * Names here put the side first and pad the row, as in `R01`, unlike the seats' `1R`.
 */
function above(row: number, side: Side): ModelNode[] {
  const x = rowX(row) + 0.12; // before those who sit there
  const size = [1, 1, side] as const;
  const name = `${side > 0 ? 'R' : 'L'}${String(row + 1).padStart(2, '0')}`;
  // A half turn about Y, not a mirroring: the lid then reaches from its hinge towards +Z, where
  // the aisle lies for the left side.
  const turn = side > 0 ? undefined : ([0, 1, 0, 0] as const); // it opens to the aisle on both sides
  return [
    { name: `panel ${name}`, shape: panel, look: PLASTIC, at: [x, 0, 0], size },
    { name: `lamps ${name}`, shape: lamps, look: GLOW, at: [x, 0, 0], size },
    { name: `psu__${name}`, shape: lid, look: PLASTIC, at: [x, PANEL_Y - 0.014, side * LID.z], turn },
    ...[-0.11, 0, 0.11].map((dx, i): ModelNode => {
      // Three in a line behind the lid. Their rims reach 0.11 + 0.043 = 0.153 from its middle,
      // inside its half length of 0.17.
      const at = [x + dx, PANEL_Y + 0.005, side * (LID.z - 0.07)] as const;
      return { name: `mask__${name}_${i + 1}`, shape: mask, look: PLASTIC, at };
    }),
  ];
}

// ---- overhead bins

const DOOR_Y: Span = [BIN.bottom - 0.01, BIN.top - 0.035];

/** Hangs from its hinge. It is round towards the aisle, which lies at -Z of the right-hand ones. */
function binDoor(side: Side): Kit {
  const k = new Kit();
  const tall = DOOR_Y[1] - DOOR_Y[0];
  const steps = 6;
  // How far the door swells to the aisle, with t from 0 at the hinge to 1 at the lower edge. It is
  // 0 at the hinge, about 0.06 at t = 0.75 and 0.05 at the bottom.
  const bulge = (t: number) => -side * (0.075 * Math.sin(Math.PI * t * 0.62) - 0.02 * t);
  const outline = Array.from({ length: steps + 1 }, (_, i): [number, number] => {
    const t = i / steps;
    return [bulge(t), -t * tall];
  });
  // The inner face, 14 mm further from the aisle. Reversed, it runs upwards and closes the ring
  // with the outer one.
  const back = outline.map(([z, y]): [number, number] => [z + side * 0.014, y]).reverse();
  const ring = [...outline, ...back];
  // Mirroring the outline flips its sense of rotation, so the left one is reversed to give both
  // sides the same. `reverse` changes `ring` itself, which is not used again.
  const wound = side > 0 ? ring : ring.reverse();
  // 8 mm shorter than its bin, which leaves a gap between neighbours. The turn lays the outline's
  // first coordinate along Z and the length along X.
  k.prism(wound, BIN_LONG - 0.008, 0xeceeee, 0, 0, 0, 0, -Math.PI / 2, 0);
  k.rbox(0.16, 0.022, 0.014, 0.005, COLOR.steel, 0, 0.05 - tall, bulge(0.88) - side * 0.004);
  return k;
}

const binDoors = { '-1': finished(binDoor(-1)), 1: finished(binDoor(1)) };

/**
 * Doors are placed at their hinge, while boxes, cove and rails are built in the cabin's own
 * coordinates and need no place. The colliders made here close floor, back and both ends; the
 * dividers between bins get none.
 */
function bins(side: Side): ModelNode[] {
  const letter = side > 0 ? 'R' : 'L';
  return [
    ...binPlaces.map((x, i): ModelNode => {
      const name = `bin__${letter}${String(i + 1).padStart(2, '0')}`;
      return { name, shape: binDoors[side], look: PLASTIC, at: [x, DOOR_Y[1], side * BIN.face] };
    }),
    { name: `bin boxes ${letter}`, shape: finished(binBoxes(side)), look: PLASTIC },
    { name: `cove ${letter}`, shape: finished(coveLight(side)).deleteAttribute('color'), look: GLOW },
    { name: `rails ${letter}`, shape: finished(rail(side)), look: METAL },
    collider(
      `bin_floor_${letter}`,
      BINS,
      [BIN.bottom - 0.03, BIN.bottom + 0.03],
      [side * (BIN.face + 0.03), side * BIN.back],
    ),
    collider(`bin_back_${letter}`, BINS, [BIN.bottom, BIN.top], [side * BIN.back, side * (BIN.back + 0.1)]),
    ...BINS.map((x, i) =>
      collider(
        `bin_end_${letter}${i}`,
        [x - 0.02, x + 0.02],
        [BIN.bottom, BIN.top],
        [side * BIN.face, side * BIN.back],
      ),
    ),
  ];
}

/** The row's numbers stand below the doors. */
function binBoxes(side: Side): Kit {
  const k = new Kit();
  const { bottom, top, face, back } = BIN;
  // On the left these spans run from the smaller |z| to the larger, and so downwards in z.
  const z = (a: number, b: number): Span => [side * a, side * b];
  const grey = 0xd4d7d9;
  k.beam(BINS, [bottom - 0.004, bottom + 0.018], z(face + 0.01, back + 0.06), grey);
  k.beam(BINS, [bottom, top], z(back, back + 0.02), 0xbfc4c8);
  k.beam(BINS, [top - 0.03, top], z(face - 0.02, 1.2), COLOR.ceiling);
  k.beam(BINS, [bottom - 0.045, bottom - 0.004], z(face + 0.015, face + 0.05), COLOR.panel);
  // One divider at the rear edge of each door, and BINS[1] adds the front end: 15 for 14 doors.
  for (const x of [...binPlaces.map((at) => at - BIN_LONG / 2), BINS[1]]) {
    k.beam([x - 0.004, x + 0.004], [bottom, top], z(face + 0.03, back), grey);
  }
  for (const x of BINS)
    k.beam([x - 0.015, x + 0.015], [bottom - 0.045, top], z(face - 0.03, back + 0.1), COLOR.panel);
  for (let row = 0; row < ROWS; row++) {
    const text = `${row + 1}${side > 0 ? 'DEF' : 'ABC'}`;
    // Seen from the aisle, right-hand text must run towards -X and left-hand text towards +X, or
    // it would be mirrored. It stands 1.5 mm in front of the strip below the doors, which begins
    // at face + 0.015.
    word(
      k,
      text,
      0.022,
      COLOR.dark,
      [rowX(row) + 0.1, bottom - 0.024, side * (face + 0.0135)],
      side > 0 ? -1 : 1,
    );
  }
  return k;
}

/** Light along the ceiling's edge. */
const coveLight = (side: Side): Kit =>
  new Kit().beam(BINS, [BIN.top + 0.004, BIN.top + 0.016], [side * 0.62, side * 0.68], 0xffffff);

/** To hold on to. */
const rail = (side: Side): Kit =>
  new Kit().beam(BINS, [BIN.bottom - 0.05, BIN.bottom - 0.042], [side * 0.7, side * 0.74], COLOR.steel);
