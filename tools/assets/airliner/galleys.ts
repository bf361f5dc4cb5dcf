// galleys.ts: the two ends of the cabin: galleys, lavatories, the crew's folding seats, and what lies loose there.

import type { BufferGeometry } from 'three';
import { Kit } from '../../../game/src/world/kit';
import type { ModelNode } from '../model-file';
import { shadedGeometry } from '../normals';
import { plate } from '../solids';
import { collider } from './colliders';
import { slice } from './fuselage';
import { word } from './letters';
import { AB, AFT_DOOR, DOORWAY, FRONT_DOOR, SIDES, type Side, type Span } from './measures';
import { CLOTH, COLOR, finished, GLOW, METAL, PLASTIC, painted } from './paint';
import { cushion } from './soft';

/**
 * Furnishes both ends of the cabin and the wall to the cockpit. galleyNodes() gathers everything:
 * galleys are built in a frame of their own and turned into place, while lavatories and the
 * bulkhead are cut from the hollow with slice(), so that they fit the lining. Colliders are given
 * apart from the visible shapes, in the plane's coordinates, so a change of size has to be made in
 * both. The heights and spans below are shared by the two.
 */
const HIGH = 2.12; // m, of a galley's fronts
const COUNTER = 1.06;
const SHELF = 1.48; // lower edge of what hangs over it
const DEEP = 1.05;

const FRONT: Span = [8.55, 9.53]; // along X
const AFT: Span = [-9.72, -8.45];
const REAR = -11.72; // the aft galley's front

/**
 * A quaternion holds half the angle, hence a quarter of pi for each quarter turn. One quarter
 * gives [0, 0.707, 0, 0.707] and turns a front that looks to +Z towards +X; two turn it to -Z.
 */
const AROUND_Y = (quarters: number): [number, number, number, number] => {
  const a = (quarters * Math.PI) / 4;
  return [0, Math.sin(a), 0, Math.cos(a)];
};

/**
 * The front has a lavatory on the left alone, as the galley takes the right side there. The
 * galley's x of 9.04 is the middle of FRONT, and its width of 0.98 is that span's length.
 */
export function galleyNodes(): ModelNode[] {
  return [
    ...bulkhead(),
    ...galley('front', 0.98, [9.04, 0, 0.62], 2, FRONT, [0.62, 1.75]),
    ...galley('aft', 2.56, [REAR, 0, 0], 1, [AB.X0, REAR], [-1.6, 1.6]),
    ...lavatory('front_L', FRONT, -1),
    ...SIDES.flatMap((side) => lavatory(side > 0 ? 'aft_R' : 'aft_L', AFT, side)),
    ...[FRONT_DOOR, AFT_DOOR].flatMap(exitSigns),
    { name: 'jump seats', shape: finished(jumpSeats()), look: CLOTH },
    { name: 'curtains', shape: finished(curtains()), look: CLOTH },
    { name: 'partitions', shape: finished(partitions()), look: PLASTIC },
  ];
}

// ---- galleys. In their own frame they look to +Z, their front at Z = 0.

function galley(
  name: string,
  wide: number,
  at: readonly [number, number, number],
  quarters: number,
  x: Span,
  z: Span,
): ModelNode[] {
  const turn = AROUND_Y(quarters);
  const upper = 0.42; // how far the shelf reaches back
  // The box behind the counter stands back by 0.42, so that the niche over it stays open. The aft
  // galley's front is at the high end of x, the front galley's at the low end of z: the first
  // stops at x = -12.14, the second starts at z = 1.04. Another number of quarters would need a
  // case of its own.
  const back: Span[] = quarters === 1 ? [[x[0], x[1] - upper], z] : [x, [z[0] + upper, z[1]]];
  return [
    { name: `galley ${name}`, shape: finished(unit(wide)), look: PLASTIC, at, turn },
    { name: `galley ${name} steel`, shape: finished(steelware(wide)), look: METAL, at, turn },
    {
      name: `galley ${name} lamp`,
      shape: finished(shelfLight(wide)).deleteAttribute('color'),
      look: GLOW,
      at,
      turn,
    },
    collider(`galley_${name}_low`, x, [0, COUNTER], z),
    collider(`galley_${name}_high`, x, [SHELF, 2.2], z),
    collider(`galley_${name}_back`, back[0], [COUNTER, SHELF], back[1]),
  ];
}

/**
 * As many as fit at a pitch of 0.32 with a small margin: 2 in a width of 0.98, 7 in 2.56.
 */
const trolleys = (wide: number) => Math.floor((wide - 0.06) / 0.32);

function unit(wide: number): Kit {
  const k = new Kit();
  const half = wide / 2;
  const body = 0xd9dcde;
  k.beam([-half, half], [0, 0.04], [-DEEP, -0.03], COLOR.dark);
  k.beam([-half, half], [0.04, COUNTER - 0.03], [-DEEP, -0.05], 0x5b626a);
  // The niche's back wall. Its -0.42 has to match `upper` in galley(), or the collider and the
  // visible wall part.
  k.beam([-half, half], [COUNTER, SHELF], [-DEEP, -0.42], 0xb9bfc4);
  k.beam([-half, half], [SHELF, 2.2], [-DEEP, -0.03], body);
  k.beam([-half, half], [HIGH - 0.02, 2.2], [-0.1, 0], COLOR.panel);
  // The side panels stand 0.004 proud of the front, so that their edges do not lie in one plane
  // with the fascia.
  for (const x of [-half, half - 0.03]) k.beam([x, x + 0.03], [0, 2.2], [-DEEP, 0.004], COLOR.panel);
  const n = trolleys(wide);
  // Centres the row: two trolleys stand at -0.16 and 0.16, seven run from -0.96 to 0.96.
  const from = -0.16 * (n - 1);
  for (let i = 0; i < n; i++) trolleyFront(k, from + 0.32 * i);
  const boxes = Math.floor((wide - 0.08) / 0.3);
  // Every third box is an oven, beginning with the second. A width of 0.98 holds three boxes with
  // the oven in the middle; 2.56 holds eight, with ovens at 1, 4 and 7.
  for (let i = 0; i < boxes; i++) upperBox(k, (i - (boxes - 1) / 2) * 0.3, i % 3 === 1);
  // Two machines in the front galley, six in the aft one. The loop ends short of the right end,
  // where steelware() puts the tap.
  for (let x = -half + 0.22; x < half - 0.15; x += 0.42) coffeeMaker(k, x);
  return k;
}

function trolleyFront(k: Kit, x: number): void {
  // The layers step forward, from -0.03 over -0.012 to about -0.005, so that no face lies in the
  // plane of the one behind it.
  k.rbox(0.295, 0.93, 0.03, 0.01, 0xc9ced2, x, 0.53, -0.03);
  k.rbox(0.25, 0.74, 0.012, 0.005, 0xe2e5e7, x, 0.5, -0.012);
  k.rbox(0.12, 0.04, 0.02, 0.006, COLOR.dark, x, 0.93, -0.006);
  k.rbox(0.05, 0.022, 0.03, 0.005, 0xc8402f, x - 0.06, 0.1, -0.004);
  k.rbox(0.05, 0.022, 0.03, 0.005, 0x4a9a52, x + 0.06, 0.1, -0.004);
  k.rbox(0.06, 0.05, 0.012, 0.004, 0xc8402f, x, 1.015, -0.004);
}

/** An oven, or a box for provisions. */
function upperBox(k: Kit, x: number, oven: boolean): void {
  const y = (SHELF + HIGH) / 2;
  // 0.59 with the heights above. An oven takes it all with one door; other boxes split it into two
  // doors, centred a quarter of it above and below the middle.
  const tall = HIGH - SHELF - 0.05;
  if (!oven) {
    for (const up of [-1, 1]) {
      k.rbox(0.285, tall / 2 - 0.01, 0.02, 0.006, 0xbfc7ce, x, y + (up * tall) / 4, -0.016);
      k.rbox(0.05, 0.035, 0.014, 0.004, 0xc8402f, x, y + (up * tall) / 4 + 0.1, -0.004);
      k.rbox(0.11, 0.018, 0.016, 0.004, COLOR.dark, x, y + (up * tall) / 4 - 0.03, -0.004);
    }
    return;
  }
  k.rbox(0.285, tall, 0.024, 0.006, 0x8d949b, x, y, -0.016);
  k.rbox(0.22, tall * 0.52, 0.01, 0.004, 0x1b1d20, x, y - 0.07, -0.002);
  k.rbox(0.2, 0.014, 0.03, 0.005, COLOR.steel, x, y + 0.11, 0.006);
  k.rbox(0.09, 0.04, 0.006, 0.002, 0x173a2c, x - 0.05, y + 0.21, -0.002);
  for (const dx of [0.03, 0.07, 0.11])
    k.cyl(0.011, 0.012, COLOR.dark, x + dx, y + 0.21, 0, Math.PI / 2, 0, 0, 10);
}

function coffeeMaker(k: Kit, x: number): void {
  // With a depth of 0.17 the back comes to -0.415, just clear of the niche's wall at -0.42. The
  // top reaches 1.41, below the shelf.
  const z = -0.33;
  k.rbox(0.2, 0.34, 0.17, 0.012, 0x9aa1a7, x, COUNTER + 0.18, z);
  k.rbox(0.15, 0.17, 0.06, 0.008, 0x2a2d31, x, COUNTER + 0.11, z + 0.065);
  k.cyl(0.05, 0.13, 0x3b2a20, x, COUNTER + 0.09, z + 0.1, 0, 0, 0, 14);
  k.torus(0.035, 0.006, COLOR.dark, x + 0.055, COUNTER + 0.095, z + 0.12, 0, 0, 0, 12);
  for (const dx of [-0.05, 0, 0.05])
    k.rbox(0.03, 0.02, 0.008, 0.002, 0xe8e6df, x + dx, COUNTER + 0.3, z + 0.088);
}

function steelware(wide: number): Kit {
  const k = new Kit();
  const half = wide / 2;
  k.rbox(wide - 0.02, 0.03, 0.5, 0.006, COLOR.steel, 0, COUNTER - 0.012, -0.23);
  k.rbox(wide - 0.06, 0.025, 0.03, 0.008, COLOR.steel, 0, COUNTER + 0.012, -0.015);
  k.cyl(0.01, 0.2, COLOR.steel, half - 0.12, COUNTER + 0.1, -0.36, 0, 0, 0, 10);
  // The spout, 0.12 long about z = -0.3, begins at -0.36, right over the upright pipe.
  k.cyl(0.008, 0.12, COLOR.steel, half - 0.12, COUNTER + 0.2, -0.3, Math.PI / 2, 0, 0, 10);
  k.rbox(0.2, 0.006, 0.2, 0.003, 0x6b7075, half - 0.13, COUNTER + 0.005, -0.27);
  return k;
}

const shelfLight = (wide: number): Kit =>
  new Kit().beam(
    [-wide / 2 + 0.08, wide / 2 - 0.08],
    [SHELF - 0.012, SHELF - 0.002],
    [-0.2, -0.16],
    0xffffff,
  );

// ---- lavatories

function lavatory(name: string, x: Span, side: Side): ModelNode[] {
  const inner = 0.56; // |z| of its wall to the aisle
  const section = painted(
    shadedGeometry(
      slice(...x).intersect(
        plate(
          [
            [x[0] - 1, -1],
            [x[1] + 1, -1],
            [x[1] + 1, 4],
            [x[0] - 1, 4],
          ],
          2,
        ).translate(0, 0, side * (inner + 1)),
      ),
    ),
    (_, [, up]) => (up < -0.9 ? null : COLOR.panel),
  );
  return [
    { name: `lavatory ${name}`, shape: finished(section), look: PLASTIC },
    {
      name: `lavatory ${name} door`,
      shape: finished(foldingDoor((x[0] + x[1]) / 2, side * inner, side)),
      look: PLASTIC,
    },
    collider(`lavatory_${name}`, x, [0, 2.2], [side * inner, side * AB.CZ]),
  ];
}

function foldingDoor(x: number, z: number, side: Side): Kit {
  const k = new Kit();
  // Measures from the wall towards the aisle, whichever side the lavatory is on. A larger d lies
  // nearer to the viewer, so the parts below are stacked by it.
  const out = (d: number) => z - side * d;
  k.rbox(0.66, 1.92, 0.02, 0.006, COLOR.trim, x, 0.97, out(0.002));
  for (const dx of [-0.15, 0.15]) k.rbox(0.29, 1.86, 0.02, 0.006, 0xeceeee, x + dx, 0.97, out(0.008));
  k.rbox(0.04, 0.16, 0.03, 0.01, COLOR.steel, x + 0.05, 1.05, out(0.024));
  k.rbox(0.07, 0.022, 0.008, 0.002, 0x3f9a55, x + 0.1, 1.24, out(0.02));
  for (let i = 0; i < 6; i++) k.box(0.2, 0.008, 0.006, COLOR.dark, x - 0.15, 0.14 + 0.025 * i, out(0.019));
  // A figure on its plate
  k.rbox(0.1, 0.13, 0.008, 0.003, 0x2c5f8a, x - 0.15, 1.55, out(0.02));
  k.cyl(0.013, 0.006, 0xffffff, x - 0.15, 1.59, out(0.025), Math.PI / 2, 0, 0, 10);
  k.rbox(0.03, 0.045, 0.006, 0.002, 0xffffff, x - 0.15, 1.55, out(0.025));
  for (const dx of [-0.008, 0.008]) k.box(0.011, 0.035, 0.006, 0xffffff, x - 0.15 + dx, 1.512, out(0.025));
  return k;
}

// ---- between cabin and cockpit

function bulkhead(): ModelNode[] {
  const half = 0.03;
  const { half: door, top } = DOORWAY;
  // Starts at y = -1, below the slice, so that the cut leaves no sill in the doorway. Its
  // thickness along Z is the full width of the door.
  const hole = plate(
    [
      [AB.X1 - 1, -1],
      [AB.X1 + 1, -1],
      [AB.X1 + 1, top],
      [AB.X1 - 1, top],
    ],
    2 * door,
  );
  const wall = slice(AB.X1 - half, AB.X1 + half).subtract(hole);
  // The face towards the cockpit gets the grey that hull.ts uses for the cockpit's walls, the rest
  // the cabin's panel colour.
  const shape = painted(shadedGeometry(wall), ([x]) => (x > AB.X1 + half / 2 ? 0x7f8a93 : COLOR.panel));
  const x: Span = [AB.X1 - half, AB.X1 + half];
  // Fills the opening exactly and is centred on it, hence `top / 2` in its place. The three
  // colliders leave this space free.
  const opening = new Kit().box(2 * half, top, 2 * door, 0xffffff);
  return [
    { name: 'bulkhead', shape: finished(shape), look: PLASTIC },
    { name: 'door frame', shape: finished(doorFrame()), look: METAL },
    { name: 'cockpitdoor__1', shape: finished(opening), at: [AB.X1, top / 2, 0] },
    collider('bulkhead_L', x, [0, 2.2], [-AB.CZ, -door]),
    collider('bulkhead_R', x, [0, 2.2], [door, AB.CZ]),
    collider('bulkhead_top', x, [top, 2.2], [-door, door]),
  ];
}

/** Its stop strips lie on the cabin's side: the leaf swings the other way. */
function doorFrame(): Kit {
  const k = new Kit();
  const { half, top } = DOORWAY;
  // Each strip overlaps the opening by 0.006, as does the one at the top: that edge is what the
  // leaf meets.
  for (const z of [-half - 0.02, half + 0.02])
    k.beam([AB.X1 - 0.05, AB.X1 - 0.028], [0, top + 0.04], [z - 0.026, z + 0.026], 0xb4b8bb);
  k.beam([AB.X1 - 0.05, AB.X1 - 0.028], [top - 0.006, top + 0.04], [-half, half], 0xb4b8bb);
  return k;
}

// ---- signs, folding seats, curtains

/** Above each door, and in the aisle beside it. */
function exitSigns(x: number): ModelNode[] {
  return SIDES.flatMap((side): ModelNode[] => {
    const z = side * 1.2; // under the ceiling's bend
    const plateLit = new Kit().rbox(0.26, 0.09, 0.02, 0.004, 0xffffff, x, 1.93, z);
    const letters = new Kit();
    // The plate's face is 0.01 from its middle, so 0.0115 puts the letters just before it, on the
    // side of the aisle. Someone who looks towards +Z has -X on the right, so there the word runs
    // along -X.
    word(letters, 'EXIT', 0.06, 0x12883f, [x, 1.93, z - side * 0.0115], side > 0 ? -1 : 1);
    return [
      { name: 'exit sign', shape: finished(plateLit).deleteAttribute('color'), look: GLOW },
      { name: 'exit letters', shape: finished(letters), look: PLASTIC },
    ];
  });
}

function jumpSeats(): Kit {
  const k = new Kit();
  const seat = (x: number, z: number, toNose: 1 | -1) => {
    // dx counts away from the wall behind the seat, in the direction of toNose. With -1 the parts
    // stand out towards the tail.
    const put = (g: BufferGeometry, color: number, dx: number, y: number, dz = 0) =>
      k.add(g, color, x + toNose * dx, y, z + dz);
    put(cushion(0.07, 0.62, 0.42, 0.025, 0.2), COLOR.navy, 0.04, 0.88);
    put(cushion(0.07, 0.2, 0.3, 0.025, 0.2), COLOR.navy, 0.045, 1.34);
    put(cushion(0.06, 0.36, 0.42, 0.022, 0.15), COLOR.navy, 0.1, 0.56);
    for (const dz of [-0.1, 0.1]) k.rbox(0.012, 0.5, 0.045, 0.004, 0x9a3a2c, x + toNose * 0.09, 0.97, z + dz);
    k.rbox(0.03, 0.05, 0.05, 0.008, COLOR.steel, x + toNose * 0.1, 0.74, z);
  };
  for (const z of [-0.72, -1.2]) seat(AB.X1 - 0.035, z, -1);
  for (const side of SIDES) seat(AFT[0], side * 1.1, -1);
  return k;
}

/** Drawn back to both sides of the aisle. */
function curtains(): Kit {
  const k = new Kit();
  const folds = 7;
  // Four steps to a fold: the sine takes the values 0, 1, 0, -1 in turn, so 29 points make seven
  // folds. They lie between 0.3 and 0.54 from the middle.
  const wave = Array.from({ length: 4 * folds + 1 }, (_, i): [number, number] => {
    const t = i / (4 * folds);
    return [0.018 * Math.sin(2 * Math.PI * folds * t), 0.3 + 0.24 * t];
  });
  // The way back, shifted by 0.006, gives the cloth its thickness and closes the outline.
  // Mirroring turns the winding round, so the mirrored outline is reversed once more to keep its
  // faces outwards.
  const outline = [...wave, ...wave.map(([u, v]): [number, number] => [u + 0.006, v]).reverse()].reverse();
  const mirrored = outline.map(([u, v]): [number, number] => [u, -v]).reverse();
  for (const x of [FRONT[0] - 0.035, AFT[1] + 0.035]) {
    // Its section lies on the floor, its length stands up
    for (const section of [outline, mirrored])
      k.prism(section, 1.72, 0x3d5a8c, x, 1.06, 0, -Math.PI / 2, 0, 0);
    // The cloth is 1.72 long about y = 1.06 and ends at 1.92, just under this rail. The rail spans
    // the aisle between the lavatory walls at 0.56.
    k.beam([x - 0.008, x + 0.008], [1.93, 1.95], [-0.56, 0.56], COLOR.steel);
  }
  return k;
}

/** What the first row looks at: a picture, a rack with papers, and a cradle's hooks. */
function partitions(): Kit {
  const k = new Kit();
  // The rear face of the front units. Smaller x is nearer to the passengers, so what is subtracted
  // from it brings a part forward.
  const x = FRONT[0] - 0.004;
  for (const side of SIDES) {
    const z = side * 1.16;
    k.rbox(0.016, 0.34, 0.56, 0.006, COLOR.dark, x, 1.42, z).box(
      0.004,
      0.3,
      0.52,
      0x27415c,
      x - 0.009,
      1.42,
      z,
    );
    k.rbox(0.05, 0.24, 0.72, 0.012, COLOR.trim, x - 0.01, 0.72, z);
    for (const [i, color] of [0xc2553b, 0xe8e4da, 0x3f7d8c, 0xd9b24a].entries()) {
      // The papers reach up to about 0.925 and the rack to 0.84, so their upper ends show. i - 1.5
      // centres the four of them.
      k.box(0.012, 0.27, 0.15, color, x - 0.012, 0.79, z + 0.17 * (i - 1.5), 0, 0, 0.04);
    }
    k.box(0.006, 0.16, 0.7, 0x8f98a3, x - 0.038, 0.69, z);
    for (const dz of [-0.2, 0.2]) k.rbox(0.03, 0.05, 0.05, 0.01, COLOR.steel, x - 0.01, 1.12, z + dz);
  }
  return k;
}
