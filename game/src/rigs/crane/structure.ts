// structure.ts: the crane's parts as they are built: the house with its frame, the boom, the hook and the magnet. In the
// crane's own frame.

import { Kit } from '../../world/kit';
import { buildCab } from './cab';
import { type Corner, DARK, GREY, STEEL, strut, WHITE, YELLOW } from './paint';
import { BOOM, MAGNET, PIN } from './pose';

const CONCRETE = 0x9a9c98;

const QUARTER = Math.PI / 2;

/** All that turns, but for the boom. */
export function houseKit(): Kit {
  const k = new Kit().cyl(2.3, 0.3, GREY, 0, 1.45, 0, 0, 0, 0, 32);
  house(k);
  winch(k);
  frame(k);
  boomFoot(k);
  buildCab(k);
  return k;
}

// ---- machinery house: x -4.6 to 1, y 1.6 to 4.6, 3.4 m wide

const ROOF = 4.6;
const SIDE = 1.7;

function house(k: Kit): void {
  k.rbox(5.6, 3, 3.4, 0.08, WHITE, -1.8, 3.1, 0);
  k.rbox(5.8, 0.1, 3.6, 0.03, GREY, -1.8, ROOF + 0.05, 0);
  // Spans x -5.6 to -4.6, flush with the back of the house. The dark lines that follow are 1 cm
  // larger than this block, so their faces lie 5 mm before the concrete and not in its plane,
  // where the two would flicker.
  k.rbox(1, 2.5, 3.2, 0.05, CONCRETE, -5.1, 2.85, 0);
  for (const y of [2.1, 2.6, 3.1, 3.6]) k.box(1.01, 0.02, 3.21, 0x6d6f6c, -5.1, y, 0);

  for (const side of [-SIDE, SIDE]) {
    const out = Math.sign(side);
    k.box(1.5, 1.3, 0.02, DARK, -3.2, 3.2, side + 0.005 * out);
    for (let i = 0; i < 7; i++) {
      // Seven slats from y 2.69 to 3.71, around the opening's middle at 3.2. The tilt changes sign
      // with the side, so the two walls mirror each other.
      k.box(1.44, 0.13, 0.02, 0x55595d, -3.2, 2.69 + 0.17 * i, side + 0.035 * out, 0.6 * out);
    }
  }
  k.box(0.98, 2.08, 0.02, DARK, -0.7, 2.66, SIDE);
  k.rbox(0.9, 2, 0.05, 0.015, GREY, -0.7, 2.65, SIDE + 0.01);
  k.box(0.12, 0.03, 0.05, DARK, -0.36, 2.65, SIDE + 0.06);

  const top = ROOF + 0.1;
  for (const z of [-SIDE, SIDE]) roofRail(k, [-4.5, top, z], [0.9, top, z]);
  roofRail(k, [-4.5, top, -SIDE], [-4.5, top, SIDE]);
}

/** 1 m high, with five posts. */
function roofRail(k: Kit, a: Corner, b: Corner): void {
  for (const up of [0.5, 1]) strut(k, [a[0], a[1] + up, a[2]], [b[0], b[1] + up, b[2]], 0.045);
  // Both ends count, so the posts stand at quarters of the way: every 1.35 m from x -4.5 to 0.9.
  // Their height comes from `a` alone, so both corners must lie equally high.
  for (let i = 0; i <= 4; i++) {
    const x = a[0] + ((b[0] - a[0]) * i) / 4;
    const z = a[2] + ((b[2] - a[2]) * i) / 4;
    k.box(0.045, 1, 0.045, YELLOW, x, a[1] + 0.5, z);
  }
}

function winch(k: Kit): void {
  const y = 5.1;
  k.cyl(0.38, 1.3, DARK, -0.4, y, 0, QUARTER, 0, 0, 24);
  for (const z of [-0.7, 0.7]) {
    k.cyl(0.46, 0.05, STEEL, -0.4, y, 0.93 * z, QUARTER, 0, 0, 24);
    k.box(0.5, 0.75, 0.08, STEEL, -0.4, ROOF + 0.4, 1.08 * z);
  }
}

/** It holds the boom by two pendants. */
function frame(k: Kit): void {
  const high = 9.2;
  for (const s of [-1, 1]) {
    const [z, apex] = [1.45 * s, 1.05 * s];
    const [front, back] = [0.6, -3.9];
    strut(k, [front, ROOF, z], [-1.5, high, apex], 0.26);
    strut(k, [back, ROOF, z], [-1.5, high, apex], 0.26);
    // Share of the way up both legs at which the tie joins them: y = 4.6 + 0.42 * 4.6 = 6.53, x =
    // -0.28 in front and -2.89 behind.
    const at = 0.42;
    const y = ROOF + at * (high - ROOF);
    const side = z + at * (apex - z);
    strut(k, [front + at * (-1.5 - front), y, side], [back + at * (-1.5 - back), y, side], 0.14);
    for (const x of [front, back]) k.box(0.5, 0.16, 0.5, STEEL, x, ROOF + 0.12, z);
  }
  // 2.1 is the run of the front legs from x 0.6 to -1.5. At 0.55 of it they are 1.45 - 0.55 * 0.4
  // = 1.23 m from the middle, where the cross bar ends. Whoever moves the legs has to work these
  // numbers out again.
  const x = 0.6 - 0.55 * 2.1;
  const y = ROOF + 0.55 * (high - ROOF);
  strut(k, [x, y, -1.23], [x, y, 1.23], 0.12);
  k.box(0.45, 0.45, 2.6, YELLOW, -1.5, high, 0);
  k.cyl(0.36, 0.2, DARK, -1.25, high + 0.25, 0, QUARTER, 0, 0, 24);
}

/**
 * Discs and pin follow PIN in height, while the plate and the lugs stand at fixed heights. The
 * lugs leave 1.2 m between them, enough for the 1.1 m block at the boom's foot.
 */
function boomFoot(k: Kit): void {
  k.box(1.1, 0.14, 1.5, STEEL, PIN.x, 1.67, 0);
  for (const z of [-0.64, 0.64]) {
    k.box(0.7, 0.55, 0.08, YELLOW, PIN.x, 1.95, z);
    k.cyl(0.32, 0.08, YELLOW, PIN.x, PIN.y, z, QUARTER, 0, 0, 20);
  }
  k.cyl(0.13, 1.42, STEEL, PIN.x, PIN.y, 0, QUARTER, 0, 0, 16);
}

// ---- boom: from its pin along +X

const BAYS = 16;

/** Half of its height and width. */
const slim = (x: number): number => 0.35 + 0.175 * (1 - x / BOOM);

export function boomKit(): Kit {
  const k = new Kit();
  // The section is square: its corners lie 0.525 m from the axis each way at the pin and 0.35 m at
  // the tip.
  const corner = (x: number, i: number): Corner => {
    const r = slim(x);
    return [x, CORNERS[i][0] * r, CORNERS[i][1] * r];
  };
  for (let bay = 0; bay < BAYS; bay++) {
    const [x0, x1] = [(BOOM * bay) / BAYS, (BOOM * (bay + 1)) / BAYS];
    for (let i = 0; i < 4; i++) {
      strut(k, corner(x0, i), corner(x1, i), 0.12);
      const next = (i + 1) % 4;
      // Every other bay swaps the ends, so a brace starts at the corner where the one before it in
      // the same face ended, and they run on as a zigzag.
      const [from, to] = bay % 2 ? [next, i] : [i, next];
      strut(k, corner(x0, from), corner(x1, to), 0.06);
    }
  }
  k.box(0.3, 1.1, 1.1, YELLOW, 0, 0, 0);
  k.box(0.8, 0.6, 0.78, YELLOW, BOOM - 0.25, 0, 0);
  k.cyl(0.42, 0.5, DARK, BOOM + 0.15, 0, 0, QUARTER, 0, 0, 24);
  return k;
}

/**
 * In order round the section, since boomKit braces each corner to the one after it; in another
 * order braces would cross the inside of the boom.
 */
const CORNERS = [
  [-1, -1],
  [-1, 1],
  [1, 1],
  [1, -1],
] as const;

// ---- hook and magnet: around their middles

export function hookKit(): Kit {
  const k = new Kit().rbox(0.55, 0.7, 0.45, 0.06, YELLOW);
  k.cyl(0.24, 0.47, DARK, 0, 0.08, 0, QUARTER, 0, 0, 20);
  for (const x of [-0.18, 0, 0.18]) k.box(0.09, 0.14, 0.456, DARK, x, -0.25, 0, 0, 0, -0.5);
  k.cyl(0.05, 0.14, STEEL, 0, -0.4, 0, 0, 0, 0, 12);
  k.torus(0.12, 0.035, STEEL, 0, -0.5, 0, 0, 0, 0, 16);
  return k;
}

const STRIPE = 0.22; // m
const BAND = [-0.088, 0.132] as const; // y
const BLACK = [0.08, 0.08, 0.09] as const;

export function magnetKit(): Kit {
  const { x, y, z } = MAGNET;
  const k = new Kit().box(2 * x, 2 * y, 2 * z, [0.24, 0.25, 0.27]);
  k.box(2 * x - 0.04, 0.01, 2 * z - 0.04, [0.5, 0.5, 0.52], 0, -y, 0);
  k.box(2 * x + 0.004, BAND[1] - BAND[0], 2 * z + 0.004, [0.85, 0.66, 0.12], 0, (BAND[0] + BAND[1]) / 2, 0);
  stripes(k, x, z, 0);
  stripes(k, x, z, Math.PI);
  stripes(k, z, x, QUARTER);
  stripes(k, z, x, -QUARTER);
  for (const lx of [-1.04, 1.04])
    for (const lz of [-0.64, 0.64]) k.box(0.12, 0.2, 0.06, STEEL, lx, y + 0.1, lz);
  k.rbox(0.5, 0.25, 0.4, 0.03, DARK, 0, y + 0.125, 0);
  return k;
}

/** Slanted, on the side that lies `out` m from the middle and is 2 `half` m long. */
function stripes(k: Kit, half: number, out: number, heading: number): void {
  // How far the top of a stripe lies behind its foot: 0.44 m over a height of 0.22 m.
  const lean = 2 * (BAND[1] - BAND[0]);
  const inside = (u: number) => Math.min(half, Math.max(-half, u));
  // Stripe and gap are equally wide. The loop runs past the end by `lean`, because a stripe whose
  // foot is already beyond the side can still show its top.
  for (let u = -half; u < half + lean; u += 2 * STRIPE) {
    // Corners beyond the side are pulled back to its end. For the first stripe, u = -half, both
    // top corners land on -half, which leaves a triangle.
    const foot = [inside(u), inside(u + STRIPE)];
    const top = [inside(u + STRIPE - lean), inside(u - lean)];
    if (foot[1] - foot[0] + top[0] - top[1] < 0.01) continue;
    k.prism(
      [
        [foot[0], BAND[0]],
        [foot[1], BAND[0]],
        [top[0], BAND[1]],
        [top[1], BAND[1]],
      ],
      0.004,
      BLACK,
      (out + 0.004) * Math.sin(heading),
      0,
      (out + 0.004) * Math.cos(heading),
      0,
      heading,
    );
  }
}
