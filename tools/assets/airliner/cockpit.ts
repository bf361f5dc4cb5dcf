// cockpit.ts: the two pilots' place: seats, sticks, levers, pedals, screens, the panels and what can be pressed on them.

import { BufferGeometry, Float32BufferAttribute } from 'three';
import { Kit } from '../../../game/src/world/kit';
import type { ModelNode } from '../model-file';
import { collider } from './colliders';
import { cockpitPanes } from './hull';
import { AB, SEAT_Y, SIDES, type Side } from './measures';
import { CLOTH, COLOR, finished, METAL, PLASTIC } from './paint';
import { cushion } from './soft';

/**
 * Colours shared by the cockpit's parts. Throughout, x grows towards the nose, y upwards, and z is
 * negative on the captain's side.
 */
const GREY = {
  panel: 0x66727c,
  dark: 0x3a4148,
  side: 0x7d8891,
  key: 0x1c1f22,
  light: 0xd9dcd8,
  amber: 0xe8a33a,
};

const SEAT = { x: 12.36, z: 0.56 };
/**
 * x belongs to the lower edge only. Higher up the face moves ahead, to about 13.4 at the top, so
 * anything mounted on it must ask panelX for its place.
 */
const PANEL = { x: 13.3, low: 0.56, high: 1.06 };
const TILT = 0.2; // rad, the panel's top lies ahead
// Above the panel. It hides no screen from an eye in the seats, and falls off ahead so that the ground shows over it
const SHIELD = { x: 13.3, top: 1.11, low: 1.045, ahead: 0.95 };
const PEDESTAL = { from: 12.42, half: 0.19, top: 0.56 };
const OVERHEAD = { from: 11.98, to: 12.98, half: 0.4, y: 1.96 };

/**
 * Shapes that need no place of their own are built straight in the aircraft's coordinates and pass
 * through solid(). What the game must find one by one, such as levers and buttons, gets a node
 * each, and the colliders come last as plain boxes beside the visible shapes.
 */
export function cockpitNodes(): ModelNode[] {
  const solid = (name: string, kit: Kit, look = PLASTIC): ModelNode => ({ name, shape: finished(kit), look });
  return [
    ...cockpitPanes(),
    solid('panel', mainPanel()),
    solid('glareshield', glareshield()),
    solid('pedestal', pedestal()),
    solid('overhead', overhead()),
    solid('consoles', consoles()),
    solid('pedals', pedals(), METAL),
    ...SIDES.flatMap(pilotPlace),
    ...screens(),
    ...levers(),
    ...buttons(),
    label(),
    ...blocks(),
  ];
}

// ---- the main panel. Its front leans: what is mounted on it goes by height and |z|

const panelX = (y: number) => PANEL.x + (y - PANEL.low) * Math.tan(TILT);

const SCREEN = 0.205;
/**
 * Both the frames in mainPanel and the picture surfaces in screens() read this table, so a screen
 * moved here takes its frame along. The colliders don't read it.
 */
const SCREENS: readonly (readonly [id: string, z: number, y: number])[] = [
  ['pfd1', -0.78, 0.895],
  ['nd1', -0.54, 0.895],
  ['ewd', -0.12, 0.895],
  ['sd', 0.12, 0.895],
  ['nd2', 0.54, 0.895],
  ['pfd2', 0.78, 0.895],
];

function mainPanel(): Kit {
  const k = new Kit();
  const middle = (PANEL.low + PANEL.high) / 2;
  // Length along the slope, not height: 0.5 / cos(0.2) is about 0.51, so the tilted slab still
  // spans from low to high.
  const long = (PANEL.high - PANEL.low) / Math.cos(TILT);
  // Mounts a box on the slanted face: w runs along z, and the centre lies half the depth out
  // towards the pilots, so the back rests on the panel. The rounding is held to 40% of the depth,
  // since a thin plate has no room for a full radius: 0.01 deep gives 0.004.
  const on = (w: number, h: number, deep: number, color: number, y: number, z: number) =>
    k.rbox(deep, h, w, Math.min(0.006, deep * 0.4), color, panelX(y) - deep / 2, y, z, 0, 0, -TILT);
  k.rbox(0.03, long, 2.3, 0.006, GREY.panel, panelX(middle) + 0.016, middle, 0, 0, 0, -TILT);
  k.beam([PANEL.x + 0.06, 13.7], [PANEL.low - 0.02, PANEL.low], [-1.2, 1.2], GREY.dark);
  for (const [, z, y] of SCREENS) {
    on(SCREEN + 0.045, SCREEN + 0.05, 0.014, GREY.dark, y, z);
    for (const dz of [-0.095, 0.095]) on(0.014, 0.014, 0.02, GREY.key, y - SCREEN / 2 - 0.013, z + dz);
  }
  // Standby instruments and the landing gear's lever
  for (const [z, y] of [
    [0.33, 0.96],
    [0.33, 0.85],
  ]) {
    on(0.1, 0.1, 0.014, GREY.dark, y, z);
    k.cyl(0.04, 0.012, 0x0c0d0e, panelX(y) - 0.014, y, z, 0, 0, Math.PI / 2 - TILT, 20);
    k.rbox(0.004, 0.003, 0.06, 0.001, GREY.light, panelX(y) - 0.022, y, z, 0.4, 0, -TILT);
  }
  on(0.09, 0.16, 0.012, GREY.dark, 0.7, 0.27);
  k.seg(panelX(0.7) - 0.01, 0.7, 0.27, panelX(0.7) - 0.09, 0.73, 0.27, 0.012, GREY.light);
  k.cyl(0.022, 0.018, GREY.light, panelX(0.7) - 0.095, 0.732, 0.27, Math.PI / 2, 0, 0, 16);
  for (const side of SIDES) {
    for (let i = 0; i < 4; i++) on(0.03, 0.022, 0.012, GREY.key, 0.72, side * (0.42 + 0.05 * i));
    on(0.16, 0.09, 0.01, GREY.dark, 0.68, side * 0.84);
    for (const dz of [-0.05, 0, 0.05])
      k.cyl(0.012, 0.02, GREY.key, panelX(0.68) - 0.018, 0.68, side * 0.84 + dz, 0, 0, Math.PI / 2, 12);
  }
  // Even steps are green and odd ones dark, going down from 0.98 to 0.78.
  for (let i = 0; i < 5; i++) on(0.026, 0.026, 0.01, i % 2 ? GREY.key : 0x2f4736, 0.98 - 0.05 * i, -0.33);
  return k;
}

function screens(): ModelNode[] {
  return SCREENS.map(([id, z, y]) => {
    // The frame is 0.014 deep, so 0.016 puts the picture 0.002 in front of it. With less, the
    // frame would cover the picture.
    const x = panelX(y) - 0.016;
    // Half the screen's side is split along the slope into about 0.100 up and 0.020 ahead, which
    // keeps the slanted edge at the full 0.205.
    const [dy, dz] = [(SCREEN / 2) * Math.cos(TILT), SCREEN / 2];
    const dx = (SCREEN / 2) * Math.sin(TILT);
    const corners = [
      [x - dx, y - dy, z - dz],
      [x - dx, y - dy, z + dz],
      [x + dx, y + dy, z + dz],
      [x + dx, y + dy, z - dz],
    ];
    return { name: `screen__${id}`, shape: quad(corners, [-Math.cos(TILT), Math.sin(TILT), 0]) };
  });
}

/**
 * Takes four corners in order around the rim, counterclockwise as seen from the side the normal
 * points to. The normal is stored as given and not worked out from the corners, so a caller that
 * reverses one must reverse the other, or the face is lit from one side and drawn from the other.
 */
function quad(corners: readonly number[][], normal: readonly number[]): BufferGeometry {
  const g = new BufferGeometry();
  g.setAttribute('position', new Float32BufferAttribute(corners.flat(), 3));
  g.setAttribute(
    'normal',
    new Float32BufferAttribute(
      corners.flatMap(() => normal),
      3,
    ),
  );
  return g.setIndex([0, 1, 2, 0, 2, 3]);
}

// ---- the shelf above it, with the autopilot's knobs

const KNOBS = [-0.3, -0.16, 0.12, 0.27];

function glareshield(): Kit {
  const k = new Kit();
  const { x, top, low, ahead } = SHIELD;
  // Side view as x and height. Behind the flat top the edge drops from 1.105 at 13.44 to 0.95 at
  // 13.74, which is what opens the view to the ground.
  const outline: [number, number][] = [
    [x, low],
    [x + 0.14, low],
    [13.74, ahead - 0.06],
    [13.74, ahead],
    [x + 0.14, top - 0.005],
    [x + 0.05, top],
    [x + 0.01, top - 0.012],
  ];
  k.prism(outline, 2.45, 0x2c3136);
  k.rbox(0.03, 0.075, 0.84, 0.008, GREY.panel, x - 0.005, (low + top) / 2, 0);
  // Each place gets a dark window, three amber marks centred on it and a round knob below.
  for (const z of KNOBS) {
    k.rbox(0.006, 0.024, 0.085, 0.002, 0x0b0c0d, x - 0.021, low + 0.055, z);
    for (let i = 0; i < 3; i++)
      k.rbox(0.003, 0.014, 0.008, 0.001, GREY.amber, x - 0.025, low + 0.055, z + 0.02 * (i - 1));
    k.cyl(0.013, 0.026, GREY.key, x - 0.032, low + 0.02, z, 0, 0, Math.PI / 2, 16);
  }
  for (const side of SIDES) {
    k.rbox(0.024, 0.06, 0.2, 0.006, GREY.panel, x - 0.004, (low + top) / 2, side * 0.62);
    // The 0.055 isn't multiplied by side, so the lamp lies towards positive z on both plates. The
    // mw buttons in buttons() are shifted by 0.03 the other way, also on both, and so stay clear
    // of it.
    k.rbox(0.008, 0.02, 0.04, 0.002, GREY.amber, x - 0.02, (low + top) / 2 - 0.012, side * 0.62 + 0.055);
  }
  return k;
}

// ---- between the seats

function pedestal(): Kit {
  const k = new Kit();
  const { from, half, top } = PEDESTAL;
  const outline: [number, number][] = [
    [from, 0],
    [13.36, 0],
    [13.36, 0.62],
    [13.22, 0.62],
    [12.98, top],
    [from, top - 0.05],
  ];
  k.prism(outline, 2 * half, GREY.panel);
  // Height of the sloping rear top, the same line as the outline's last edge: 0.51 at 12.42, 0.56
  // at 12.98, and about 0.524 at 12.58. What lies on the slope takes its height from here; it
  // holds only up to 12.98.
  const y = (x: number) => top - 0.05 + (0.05 * (x - from)) / (12.98 - from);
  for (const side of SIDES) {
    k.rbox(0.17, 0.02, 0.14, 0.006, GREY.dark, 12.58, y(12.58) + 0.004, side * 0.105); // a keyboard and its display
    k.rbox(0.07, 0.008, 0.11, 0.002, 0x0c1410, 12.625, y(12.62) + 0.013, side * 0.105);
    // Two rows of six keys. Subtracting 2.5 centres the columns: key 7 is row 1, column 1, so it
    // sits 0.024 further back and 0.03 to the side of the middle.
    for (let i = 0; i < 12; i++) {
      const [row, column] = [Math.floor(i / 6), i % 6];
      k.rbox(
        0.016,
        0.01,
        0.014,
        0.003,
        GREY.light,
        12.555 - 0.024 * row,
        y(12.55) + 0.016,
        side * 0.105 + 0.02 * (column - 2.5),
      );
    }
  }
  k.rbox(0.3, 0.024, 0.16, 0.008, GREY.dark, 12.86, top + 0.004, 0);
  // The slots run under the thrust levers, which stand at z = 0.042 on either side; move them
  // together with LEVER.
  for (const z of [-0.04, 0.04]) k.rbox(0.2, 0.004, 0.014, 0.001, 0x0a0a0b, 12.86, top + 0.018, z);
  for (let i = 0; i < 6; i++)
    k.rbox(0.003, 0.005, 0.012, 0.001, GREY.light, 12.78 + 0.03 * i, top + 0.018, 0);
  for (const side of SIDES) {
    k.cyl(0.05, 0.012, 0x1a1b1d, 12.87, top + 0.0, side * 0.125, Math.PI / 2, 0, 0, 24); // trim wheels
    // Slightly smaller but 0.002 thicker than the dark disc, so it shows on both faces and leaves
    // a dark rim.
    k.cyl(0.046, 0.014, GREY.light, 12.87, top + 0.0, side * 0.125, Math.PI / 2, 0, 0, 24);
  }
  k.rbox(0.05, 0.03, 0.03, 0.008, GREY.light, 12.5, top - 0.012, 0.02).rbox(
    0.03,
    0.05,
    0.05,
    0.01,
    GREY.light,
    13.0,
    top + 0.05,
    0.13,
  );
  return k;
}

const LEVER = { x: 12.84, y: PEDESTAL.top, z: 0.042, long: 0.15 };
const DETENT = 0.32; // rad, as the game takes them to stand

function levers(): ModelNode[] {
  const k = new Kit();
  k.rbox(0.014, LEVER.long, 0.012, 0.004, COLOR.steel, 0, LEVER.long / 2, 0);
  k.rbox(0.05, 0.04, 0.05, 0.012, GREY.light, 0, LEVER.long, 0);
  // The lever is built upright with its foot at the origin, then leaned ahead in the geometry
  // itself, which puts the knob about 0.047 ahead. The node carries no rotation, so its origin
  // stays at the foot. Both levers share this one shape.
  const shape = finished(k).rotateZ(-DETENT);
  return SIDES.map((side, i) => ({
    name: `lever__${i + 1}`,
    shape,
    look: PLASTIC,
    at: [LEVER.x, LEVER.y, side * LEVER.z],
  }));
}

// ---- each pilot's own: seat, stick, mask

function pilotPlace(side: Side): ModelNode[] {
  const id = side < 0 ? 'CAPT' : 'FO';
  const { x } = SEAT;
  const z = side * SEAT.z;
  // Wool and frame are separate nodes because each has its own look. The seat__ node has no shape
  // and only marks a place. The two colliders meet at x - 0.2, the lower for the seat and the
  // higher for its back.
  return [
    { name: `pilot seat ${id}`, shape: sheepskin, look: CLOTH, at: [x, 0, z] },
    { name: `pilot frame ${id}`, shape: seatFrame, look: PLASTIC, at: [x, 0, z] },
    { name: `seat__${id}`, at: [x, SEAT_Y, z] },
    { name: `stick__${id}`, shape: stick, look: PLASTIC, at: [12.72, 0.575, side * 1.0] },
    { name: `mask__${id}`, shape: quickMask, look: PLASTIC, at: [12.25, 0.85, side * 1.25] },
    collider(`pilot_${id}`, [x - 0.2, x + 0.24], [0.27, SEAT_Y], [z - 0.24, z + 0.24]),
    collider(`pilot_${id}_back`, [x - 0.34, x - 0.2], [0.3, 1.1], [z - 0.23, z + 0.23]),
  ];
}

/**
 * These shapes are made once, at load, and shared by both pilots, so a change to one geometry
 * shows on both sides. pilotPlace stands above them and may only be called after the module has
 * loaded. The function passed here gives 0.5 at the floor and reaches 1 at a height of about 0.71.
 */
const sheepskin = finished(pilotCushions(), (_x, y) => Math.min(1, 0.5 + 0.7 * y));
const seatFrame = finished(pilotFrame());
const stick = finished(sideStick());
const quickMask = finished(
  new Kit().cone(0.06, 0.035, 0.07, 0x33383d).torus(0.058, 0.006, 0x1c1f22, 0, -0.035, 0, Math.PI / 2),
);

function pilotCushions(): Kit {
  const k = new Kit();
  const wool = 0x9a8f7e;
  k.add(cushion(0.46, 0.12, 0.46, 0.045), wool, 0.03, SEAT_Y - 0.05, 0, 0, 0, 0.05);
  // The back leans by 0.14, as do the headrest, the shell and the belts in pilotFrame. The shell's
  // front touches this cushion's rear at -0.27, so shift or tilt them together.
  k.add(cushion(0.1, 0.56, 0.45, 0.04, 0.3), wool, -0.22, 0.7, 0, 0, 0, 0.14);
  k.add(cushion(0.09, 0.16, 0.28, 0.035, 0.2), wool, -0.275, 1.07, 0, 0, 0, 0.14);
  return k;
}

function pilotFrame(): Kit {
  const k = new Kit();
  k.rbox(0.03, 0.64, 0.46, 0.012, 0x4b535b, -0.285, 0.7, 0, 0, 0, 0.14);
  k.rbox(0.46, 0.05, 0.44, 0.012, 0x4b535b, 0.02, 0.34, 0);
  k.rbox(0.26, 0.32, 0.3, 0.02, 0x3b4249, 0, 0.17, 0).rbox(0.5, 0.03, 0.36, 0.008, COLOR.dark, 0, 0.015, 0);
  for (const z of [-0.25, 0.25]) k.rbox(0.32, 0.045, 0.06, 0.018, COLOR.dark, -0.02, 0.64, z);
  for (const z of [-0.09, 0.09]) k.rbox(0.01, 0.42, 0.045, 0.004, 0x2b4a78, -0.155, 0.76, z, 0, 0, 0.14);
  k.cyl(0.03, 0.02, COLOR.steel, -0.04, 0.47, 0, 0, 0, 0.3, 14);
  return k;
}

/**
 * Built upwards from y = 0, so the node's origin is the foot of the stick and a turn of the node
 * would swing the grip about it.
 */
function sideStick(): Kit {
  const k = new Kit();
  k.cone(0.045, 0.026, 0.04, 0x17191b, 0, 0.02, 0).cyl(0.012, 0.05, COLOR.dark, 0, 0.05, 0);
  k.add(cushion(0.042, 0.11, 0.036, 0.014, 0.2), 0x1e2124, 0.004, 0.11, 0, 0, 0, -0.12);
  k.rbox(0.04, 0.03, 0.04, 0.012, 0x24282c, 0.014, 0.162, 0, 0, 0, -0.25).cyl(
    0.008,
    0.01,
    0xb8342c,
    0.0,
    0.178,
    0,
  );
  return k;
}

function pedals(): Kit {
  const k = new Kit();
  for (const side of SIDES) {
    for (const dz of [-0.1, 0.1]) {
      // Each pair is centred on its pilot's seat, so the pedals follow SEAT.z.
      const z = side * SEAT.z + dz;
      k.rbox(0.018, 0.16, 0.1, 0.006, COLOR.steel, 13.14, 0.17, z, 0, 0, -0.5);
      for (let i = 0; i < 4; i++)
        k.rbox(0.006, 0.008, 0.09, 0.002, COLOR.dark, 13.115 + 0.013 * i, 0.12 + 0.03 * i, z, 0, 0, -0.5);
      k.seg(13.16, 0.12, z, 13.4, 0.3, z, 0.022, 0x6b7176);
    }
  }
  return k;
}

// ---- along the walls

function consoles(): Kit {
  const k = new Kit();
  for (const side of SIDES) {
    // Mirrors a span to the given side. For side -1 the pair becomes -0.88, -1.72, with the
    // greater number first.
    const z = (a: number, b: number) => [side * a, side * b] as const;
    k.beam([12.05, 13.3], [0, 0.55], z(0.88, 1.72), GREY.side);
    k.rbox(1.2, 0.03, 0.34, 0.01, GREY.panel, 12.68, 0.555, side * 1.06);
    k.rbox(0.16, 0.02, 0.12, 0.006, GREY.dark, 12.72, 0.572, side * 1.0);
    k.rbox(0.2, 0.05, 0.09, 0.02, COLOR.dark, 12.45, 0.6, side * 0.97); // rests the arm
    k.cyl(0.03, 0.03, GREY.light, 12.98, 0.585, side * 0.98, 0, 0, 0, 18);
    k.rbox(0.16, 0.04, 0.16, 0.012, GREY.dark, 12.28, 0.58, side * 1.25);
    // Fuses, and lockers for the crew's things, behind the seats
    k.beam([AB.X1 + 0.03, 11.72], [0, 2.0], z(0.86, 1.74), GREY.side);
    k.rbox(0.012, 0.9, 0.7, 0.004, GREY.dark, 11.725, 1.35, side * 1.24);
    // Ten rows of seven. Each eleventh fuse is green, and as 11 is no multiple of 7 they don't
    // line up in a column: number 11 is in row 1, column 4, number 22 in row 3, column 1.
    for (let i = 0; i < 70; i++) {
      const [row, column] = [Math.floor(i / 7), i % 7];
      k.cyl(
        0.009,
        0.016,
        i % 11 ? GREY.key : 0x3f7d4f,
        11.737,
        0.98 + 0.08 * row,
        side * (0.97 + 0.09 * column),
        0,
        0,
        Math.PI / 2,
        6,
      );
    }
    for (const y of [0.25, 0.62]) {
      k.rbox(0.012, 0.32, 0.74, 0.005, GREY.panel, 11.726, y, side * 1.27);
      k.rbox(0.014, 0.02, 0.1, 0.004, COLOR.steel, 11.736, y + 0.1, side * 1.27);
    }
  }
  return k;
}

// ---- above: switches, the engines' fire buttons, and a sheet on which the game writes

const FIRE_X = 12.5;

function overhead(): Kit {
  const k = new Kit();
  const { from, to, half, y } = OVERHEAD;
  k.beam([from, to], [y, 2.22], [-half, half], GREY.panel);
  k.beam([from - 0.02, to + 0.02], [y + 0.04, y + 0.07], [-half - 0.02, half + 0.02], GREY.dark);
  for (const x of [12.18, 12.36, 12.66, 12.82])
    k.box(0.004, 0.002, 2 * half - 0.03, GREY.dark, x, y - 0.0005, 0);
  for (const z of [-0.26, 0.26])
    k.box(to - from - 0.03, 0.002, 0.004, GREY.dark, (from + to) / 2, y - 0.0005, z);
  // Each entry is a row's x and its number of switches. The gap between 12.3 and 12.71 is left for
  // the fire buttons at FIRE_X.
  for (const [x, n] of [
    [12.06, 12],
    [12.12, 12],
    [12.24, 13],
    [12.3, 11],
    [12.71, 13],
    [12.77, 12],
    [12.87, 10],
  ]) {
    for (let i = 0; i < n; i++) {
      // Spreads the row evenly over 0.7 around the middle: 12 switches stand 0.064 apart, from
      // -0.35 to 0.35. A row needs at least two, since one would divide by zero.
      const z = (i - (n - 1) / 2) * ((2 * half - 0.1) / (n - 1));
      // The mix follows from arithmetic, so each build gives the same panel. In a row of 12,
      // switches 3 and 8 are round and switch 10 is blue; 3 would be blue too, but the round test
      // comes first.
      if ((i + n) % 5 === 0) k.cyl(0.013, 0.024, GREY.key, x, y - 0.012, z, 0, 0, 0, 10);
      else k.rbox(0.024, 0.012, 0.024, 0.004, (3 * i + n) % 7 === 0 ? 0x2b4a5e : GREY.key, x, y - 0.005, z);
    }
  }
  return k;
}

function buttons(): ModelNode[] {
  const y = OVERHEAD.y - 0.012;
  const square = (size: number) =>
    finished(new Kit().rbox(size, 0.02, size, 0.005, 0xffffff)).deleteAttribute('color');
  const [big, small] = [square(0.044), square(0.024)];
  const upright = finished(new Kit().rbox(0.014, 0.026, 0.032, 0.004, 0xffffff)).deleteAttribute('color');
  const button = (id: string, shape: BufferGeometry, at: readonly [number, number, number]): ModelNode => ({
    name: `btn__${id}`,
    shape,
    look: PLASTIC,
    at,
  });
  const front = SHIELD.x - 0.02;
  // The number in an id comes from the place in SIDES, so fire1, agent1a, agent1b and mw1 share a
  // side. The tests look for these ids by name.
  return [
    ...SIDES.flatMap((side, i) => [
      button(`fire${i + 1}`, big, [FIRE_X, y, side * 0.21]),
      button(`agent${i + 1}a`, small, [FIRE_X, y, side * 0.145]),
      button(`agent${i + 1}b`, small, [FIRE_X, y, side * 0.095]),
      button(`mw${i + 1}`, upright, [front, 1.082, side * 0.62 - 0.03]),
    ]),
    button('ap', upright, [front - 0.004, 1.074, -0.02]),
  ];
}

/** Read from below, with the tail above: its picture's lines run to the right wing, one below the other to the nose. */
function label(): ModelNode {
  const { from, to, half, y } = OVERHEAD;
  // The seams on the panel reach 0.0015 below its underside, so the sheet hangs 0.001 lower still
  // and isn't cut by them.
  const at = y - 0.0025;
  const corners = [
    [from, at, -half],
    [to, at, -half],
    [to, at, half],
    [from, at, half],
  ];
  const shape = quad(corners, [0, -1, 0]);
  // One pair for each corner, in the same order: u runs with z and v with x. Reordering the
  // corners means reordering these.
  shape.setAttribute('uv', new Float32BufferAttribute([0, 0, 0, 1, 1, 1, 1, 0], 2));
  // Text, x and z, in the aircraft's coordinates and not in those of the picture. A title has to
  // be moved by hand when its row of switches moves.
  const titles: readonly (readonly [string, number, number])[] = [
    ['ADIRS', 12.02, -0.33],
    ['FLT CTL', 12.02, 0],
    ['EVAC', 12.02, 0.33],
    ['HYD', 12.205, -0.33],
    ['FUEL', 12.205, 0],
    ['ELEC', 12.205, 0.33],
    ['ENG FIRE', 12.4, 0],
    ['AIR COND', 12.68, -0.33],
    ['ANTI ICE', 12.68, 0],
    ['CABIN PRESS', 12.68, 0.33],
    ['EXT LT', 12.835, -0.33],
    ['APU', 12.835, 0],
    ['SIGNS', 12.835, 0.33],
  ];
  const texts = JSON.stringify(titles.map(([t, x, z]) => ({ t, x, z, s: 0.014 })));
  return { name: 'label__1', shape, look: PLASTIC, pictured: true, extras: { texts } };
}

/** The panel slants and boxes don't: an upright one would stop bullets before they meet the screens. */
function panelStep(i: number): ModelNode {
  // The front of each step stands where the panel is at the step's lower edge: 13.3 for the first,
  // about 13.38 for the fifth. Only the fifth ends early, at BEND.
  const low = PANEL.low + i * STEP;
  return collider(`panel_${i}`, [panelX(low), i === 4 ? BEND : 13.72], [low, low + STEP], [-1.6, 1.6]);
}

/**
 * Five steps of 0.1 fill the panel's height. The 5 belongs with the five indices in blocks() and
 * with the 4 that marks the topmost step; change them together.
 */
const STEP = (PANEL.high - PANEL.low) / 5;
const BEND = SHIELD.x + 0.2; // where boxes end that would stand out of the shield's slope

/**
 * The boxes take their measures from the constants the visible parts use, but they are simpler:
 * the pedestal's is level at its full height, although the visible top slopes down to the rear.
 */
function blocks(): ModelNode[] {
  const { from, half, top } = PEDESTAL;
  return [
    collider('pedestal', [from, 13.34], [0, top], [-half, half]),
    ...[0, 1, 2, 3, 4].map(panelStep),
    collider('shield', [SHIELD.x, BEND], [SHIELD.low, SHIELD.top], [-1.25, 1.25]),
    collider('overhead', [OVERHEAD.from, OVERHEAD.to], [OVERHEAD.y, 2.2], [-OVERHEAD.half, OVERHEAD.half]),
    ...SIDES.flatMap((side) => [
      collider(`console_${side}`, [12.05, 13.3], [0, 0.55], [side * 0.88, side * AB.CZ]),
      collider(`locker_${side}`, [AB.X1 + 0.03, 11.72], [0, 2], [side * 0.86, side * AB.CZ]),
    ]),
  ];
}
