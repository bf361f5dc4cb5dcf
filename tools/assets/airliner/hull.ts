// hull.ts: the lining of the cabin, the skin around it, and what closes the holes in both.

import { type BufferGeometry, PlaneGeometry } from 'three';
import { Kit } from '../../../game/src/world/kit';
import type { ModelNode } from '../model-file';
import { shadedGeometry } from '../normals';
import { collider } from './colliders';
import { FRONT_PANE, hull, isSkin, leaf, oval, SIDE_PANE } from './fuselage';
import { AB, doors, exits, type Hole, rowAt, SIDES, type Side, type Span, WINDOW, windows } from './measures';
import { COLOR, finished, GLASS, PAINT, PLASTIC, painted, together } from './paint';

/**
 * Turns the hull solid into what is seen of it and adds what closes or guards its openings.
 * hullNodes() computes the solid once and paints it three times; isSkin() and isReveal() share its
 * surface out between lining, skin and window reveals. Doors are cut from the same wall by leaf(),
 * so that they match its curve. The colliders are plain boxes laid out from the same lists of
 * holes, and leave the windows open. cockpitPanes() is exported on its own and is not among the
 * nodes of hullNodes().
 */
const SKIN = { white: 0xf3f4f5, belly: 0xa9b0b7, tail: 0x1d5f74, nose: 0xdfe2e4 };
const COCKPIT = { wall: 0x7f8a93, low: 0x4e565e };
const TOP = 2.2; // m, of the walls that stop people

export function hullNodes(): ModelNode[] {
  const whole = shadedGeometry(hull());
  return [
    { name: 'lining', shape: finished(painted(whole, liningColor)), look: PLASTIC },
    { name: 'ext__skin', shape: finished(painted(whole, skinColor)), look: PAINT },
    { name: 'ext__reveals', shape: finished(painted(whole, revealColor)), look: PAINT },
    ...SIDES.flatMap((side) => [...panes(side), ...leaves(side), ...sideWall(side)]),
    { name: 'seams', shape: finished(seams()), look: PLASTIC },
    ...ends(),
  ];
}

function liningColor([x, y, z]: readonly number[], [, up]: readonly number[]): number | null {
  // null leaves a surface out of this shape. These tests must stay the complement of skinColor()
  // and revealColor(): a spot claimed twice would be drawn twice, and one claimed by none would be
  // a hole.
  if (isSkin(x, y, z) || isReveal(x, y, z) || (y < 0 && up > 0.9)) return null; // the floor is the world's
  if (x > AB.X1) return y < 0.4 ? COCKPIT.low : COCKPIT.wall;
  if (y < 0.39) return COLOR.dado;
  return y > 1.9 ? COLOR.ceiling : COLOR.panel;
}

/** Of a cabin window, outside its glass. Were it to cast shadows, a sun as high as ours would never shine in. */
const isReveal = (x: number, y: number, z: number): boolean =>
  Math.abs(z) > AB.CZ + 0.03 &&
  windows.some((o) => Math.abs(o.x - x) <= o.w / 2 + 0.01 && Math.abs(o.y - y) <= o.h / 2 + 0.01);

const revealColor = ([x, y, z]: readonly number[]): number | null =>
  !isSkin(x, y, z) && isReveal(x, y, z) ? SKIN.belly : null;

function skinColor([x, y, z]: readonly number[]): number | null {
  if (!isSkin(x, y, z)) return null;
  // The tail is tested before the belly, but only above y = 0.2. Behind x = -15.5 the skin is thus
  // tail colour above 0.2, white down to -0.35 and belly colour below.
  if (x < -15.5 && y > 0.2) return SKIN.tail;
  if (y < -0.35) return SKIN.belly;
  return x > 15.2 ? SKIN.nose : SKIN.white;
}

// ---- glass

/** Each is the shape of one layer of its glass. */
function panes(side: Side): ModelNode[] {
  const letter = side > 0 ? 'R' : 'L';
  // Counts the windows of a row, as a row can have more than one. The first in row 7 on the right
  // is win__R07, the next win__R07_2, so the order of `windows` decides the names.
  const seen = new Map<number, number>();
  return windows.map(({ x, y }) => {
    const row = rowAt(x) + 1;
    const n = (seen.get(row) ?? 0) + 1;
    seen.set(row, n);
    const number = String(row).padStart(2, '0');
    const name = `win__${letter}${number}${n > 1 ? `_${n}` : ''}`;
    return { name, shape: pane, look: GLASS, at: [x, y, side * (AB.CZ + 0.08)] };
  });
}

const pane = disc(WINDOW.w + 0.01, WINDOW.h + 0.01);

function disc(w: number, h: number): BufferGeometry {
  const rim = oval(w, h, 0).map(([x, y]): [number, number] => [x, y]);
  const kit = new Kit().prism(rim, 0.004, 0xffffff);
  return finished(kit).deleteAttribute('uv').deleteAttribute('color');
}

export function cockpitPanes(): ModelNode[] {
  const [y0, y1] = FRONT_PANE.y;
  const [z0, z1] = FRONT_PANE.z;
  const [x0, x1] = SIDE_PANE.x;
  const [sy0, sy1] = SIDE_PANE.y;
  // Each sheet is larger than its hole by 0.03 on every edge: the front one is 1.15 by 0.98 for a
  // hole of 1.09 by 0.92. The holes narrow towards the top; the sheets stay rectangles and cover
  // them.
  const grow = 0.03; // into its frame
  const sheet = (w: number, h: number) => windscreen(w + 2 * grow, h + 2 * grow);
  // A plane looks to +Z at first; this turn makes it look aft, at the pilots. The left pane needs
  // no turn, as +Z is inwards there.
  const front = sheet(z1 - z0, y1 - y0).rotateY(-Math.PI / 2);
  const left = sheet(x1 - x0, sy1 - sy0);
  // Rotation changes a geometry in place, so without clone() the left pane would turn as well.
  const right = left.clone().rotateY(Math.PI);
  return SIDES.flatMap((side): ModelNode[] => {
    const letter = side > 0 ? 'R' : 'L';
    return [
      {
        name: `windshield__F${letter}`,
        shape: front,
        look: GLASS,
        at: [FRONT_PANE.x, (y0 + y1) / 2, (side * (z0 + z1)) / 2],
      },
      {
        name: `windshield__S${letter}`,
        shape: side > 0 ? right : left,
        look: GLASS,
        at: [(x0 + x1) / 2, (sy0 + sy1) / 2, side * SIDE_PANE.z],
      },
    ];
  });
}

/** One face: a second one would dim the view once more. Lit as if it leant back, or lamps would shine in the sky. */
function windscreen(w: number, h: number): BufferGeometry {
  const shape = new PlaneGeometry(w, h).deleteAttribute('uv');
  const { normal } = shape.attributes;
  // Replaces the true normal, 0, 0, 1, by one tilted down by 45 degrees. It has to happen before
  // cockpitPanes() rotates the sheet, as the rotation carries the normals along.
  for (let i = 0; i < normal.count; i++) normal.setXYZ(i, 0, -Math.SQRT1_2, Math.SQRT1_2);
  return shape;
}

// ---- doors and emergency exits

function leaves(side: Side): ModelNode[] {
  const letter = side > 0 ? 'R' : 'L';
  const fitted = (hole: Hole, name: string, fittings: Kit): ModelNode => {
    const solid = painted(shadedGeometry(leaf(hole, side)), ([x, y, z]) =>
      isSkin(x, y, z) ? SKIN.white : COLOR.panel,
    );
    const shape = finished(together(solid, fittings.geometry()));
    const at = [hole.x, hole.y, side * 1.88] as const;
    // Leaf and fittings are built where they sit in the hull. Shifting the shape back by `at` puts
    // its origin at the door, so the node can be moved from there; with `at` it lands in its hole
    // again.
    return { name, shape: shape.translate(-at[0], -at[1], -at[2]), look: PLASTIC, at };
  };
  return [
    ...doors.map((hole, i) => fitted(hole, `door__${letter}${i + 1}`, doorFittings(hole, side))),
    ...exits.map((hole, i) => fitted(hole, `exit__${letter}${i + 1}`, exitFittings(hole, side))),
  ];
}

/** The slide's pack at its foot, a lever, a small window and the red strap before it. */
function doorFittings({ x }: Hole, side: Side): Kit {
  const k = new Kit();
  // Measures from the lining into the cabin: a larger `out` stands nearer to the passenger. The
  // pane at 0.012 therefore lies before its frame at 0.004.
  const z = (out: number) => side * (AB.CZ - out);
  k.rbox(0.66, 0.42, 0.16, 0.05, COLOR.trim, x, 0.32, z(0.02));
  k.rbox(0.6, 0.05, 0.02, 0.008, COLOR.dado, x, 0.49, z(0.1));
  k.rbox(0.3, 0.07, 0.03, 0.012, COLOR.steel, x - 0.12, 1.02, z(0.03));
  k.rbox(0.05, 0.05, 0.06, 0.01, 0xb8342c, x - 0.27, 1.02, z(0.045));
  k.rbox(0.12, 0.34, 0.03, 0.012, COLOR.trim, x + 0.34, 1.2, z(0.01));
  k.add(porthole(0.15, 0.2), 0xbcd4e6, x, 1.33, z(0.012));
  k.add(porthole(0.2, 0.25), COLOR.trim, x, 1.33, z(0.004));
  k.rbox(0.5, 0.025, 0.008, 0.002, 0xc8402f, x, 1.17, z(0.008));
  k.add(porthole(0.16, 0.22), 0x2b3742, x, 1.33, side * (AB.SKIN - 0.075));
  return k;
}

/** Its blind is down. */
function exitFittings({ x, y }: Hole, side: Side): Kit {
  const k = new Kit();
  const z = (out: number) => side * (AB.CZ - out);
  // The height comes from WINDOW, not from the exit, so that this window lines up with its
  // neighbours in the row. The handle below is placed from the exit's own middle.
  k.add(porthole(WINDOW.w + 0.07, WINDOW.h + 0.07), COLOR.trim, x, WINDOW.y, z(0));
  k.add(porthole(WINDOW.w, WINDOW.h), 0xf4f1e6, x, WINDOW.y, z(0.008));
  k.add(porthole(WINDOW.w, WINDOW.h), 0x2b3742, x, WINDOW.y, side * 2.008);
  k.rbox(0.3, 0.1, 0.03, 0.012, COLOR.trim, x, y + 0.38, z(0.005));
  k.rbox(0.2, 0.03, 0.03, 0.01, 0xc8402f, x, y + 0.38, z(0.02));
  return k;
}

/**
 * A kit is used just to make the prism; its bare geometry is taken out, and the caller's add()
 * gives it a colour and a place.
 */
const porthole = (w: number, h: number): BufferGeometry =>
  new Kit().prism(
    oval(w, h, 0).map(([x, y]): [number, number] => [x, y]),
    0.014,
    0xffffff,
  ).parts[0].g;

// ---- seams between the panels of the lining

function seams(): Kit {
  const k = new Kit();
  // slice(1) shifts the index by one, so windows[i] is the window before x and the result is the
  // middle between the two. Every second gap gets a seam.
  const gaps = windows.slice(1).map(({ x }, i) => (x + windows[i].x) / 2);
  for (const x of gaps.filter((_, i) => i % 2 === 0)) {
    for (const side of SIDES) {
      // The three pieces follow the bends of the lining's section in fuselage.ts, such as z = 1.69
      // at y = 1.66. If that section changes, these points have to follow or the seams sink into
      // the wall.
      k.seg(x, 0.42, side * 1.743, x, 0.9, side * 1.78, 0.004, COLOR.trim);
      k.seg(x, 0.9, side * 1.78, x, 1.37, side * 1.78, 0.004, COLOR.trim);
      k.seg(x, 1.37, side * 1.78, x, 1.66, side * 1.69, 0.004, COLOR.trim);
    }
  }
  return k;
}

// ---- what stops people

/** Strips below and above the windows, and piers between them. */
function sideWall(side: Side): ModelNode[] {
  const letter = side > 0 ? 'R' : 'L';
  const z: Span = [side * AB.CZ, side * AB.SKIN];
  // The spread makes a new array, so sort() leaves the shared lists as they are. The walk below
  // needs the openings in order of x, as each run starts where the last opening ended.
  const tall = [...doors, ...exits].sort((a, b) => a.x - b.x);
  const [low, high] = [WINDOW.y - WINDOW.h / 2, WINDOW.y + WINDOW.h / 2];
  const nodes: ModelNode[] = [];
  // The number of boxes so far serves as the name's number, which keeps the names on one side
  // distinct.
  const put = (x: Span, y: Span) => nodes.push(collider(`wall_${letter}${nodes.length}`, x, y, z));
  let from: number = AB.X0;
  // The last entry is an opening without width at the cabin's front end. It closes the final run,
  // and its w of 0 skips the boxes above and below.
  for (const { x, y, w, h } of [...tall, { x: AB.X1, y: 0, w: 0, h: 0 }]) {
    const run: Span = [from, x - w / 2];
    const ports = windows.filter((port) => port.x > run[0] && port.x < run[1]).sort((a, b) => a.x - b.x);
    if (ports.length) {
      put(run, [0, low]);
      put(run, [high, TOP]);
      // The ends of the run around the edges of its windows: always an even count, read in pairs
      // as the piers. A run from 0 to 2 with windows 0.24 wide at 0.5 and 1.5 gives 0 to 0.38,
      // 0.62 to 1.38 and 1.62 to 2.
      const edges = [run[0], ...ports.flatMap((port) => [port.x - port.w / 2, port.x + port.w / 2]), run[1]];
      for (let i = 0; i < edges.length; i += 2) put([edges[i], edges[i + 1]], [low, high]);
    } else put(run, [0, TOP]);
    const gap: Span = [x - w / 2, x + w / 2];
    // An opening that begins at the floor gets no box below it; a higher one gets a sill.
    if (w && y - h / 2 > 0.01) put(gap, [0, y - h / 2]);
    if (w) put(gap, [y + h / 2, TOP]);
    from = gap[1];
  }
  return [...nodes, ...cockpitWall(side, letter)];
}

function cockpitWall(side: Side, letter: string): ModelNode[] {
  const z: Span = [side * 1.7, side * AB.SKIN];
  const [[x0, x1], [y0, y1]] = [SIDE_PANE.x, SIDE_PANE.y];
  const [z0, z1] = FRONT_PANE.z;
  const front: Span = [13.7, 14];
  // Four boxes frame the side pane: below, above, behind and ahead. The last two close the front
  // beside its pane, and the inner ones of both sides meet at z = 0 as the post in the middle.
  return [
    collider(`cockpit_${letter}1`, [AB.X1, AB.NOSE], [0, y0], z),
    collider(`cockpit_${letter}2`, [AB.X1, AB.NOSE], [y1, TOP], z),
    collider(`cockpit_${letter}3`, [AB.X1, x0], [y0, y1], z),
    collider(`cockpit_${letter}4`, [x1, AB.NOSE], [y0, y1], z),
    collider(`front_${letter}1`, front, FRONT_PANE.y, [0, side * z0]),
    collider(`front_${letter}2`, front, FRONT_PANE.y, [side * z1, side * AB.CZ]),
  ];
}

/**
 * The front boxes span the full width below and above the panes; the height between them is left
 * to cockpitWall().
 */
function ends(): ModelNode[] {
  const across: Span = [-AB.SKIN, AB.SKIN];
  const [low, high] = FRONT_PANE.y;
  return [
    collider('aft', [AB.X0 - 0.3, AB.X0], [0, TOP], across),
    collider('roof', [AB.X0, AB.NOSE], [AB.CEIL, AB.CEIL + 0.3], across),
    collider('front_low', [13.7, 14], [0, low], across),
    collider('front_high', [13.7, 14], [high, TOP], across),
  ];
}
