// places.ts: where the crew stands, where lamps hang and the player begins, and what lies loose in the cabin.

import { randomizer } from '../../../game/src/core/random';
import { Kit } from '../../../game/src/world/kit';
import type { ModelNode } from '../model-file';
import { BIN, binPlaces, FRONT_DOOR, SIDES, type Side } from './measures';
import { COLOR, finished, PLASTIC } from './paint';

const LAMPS = [7, -1, -9]; // x: more would cost in every pixel
const LAMP_Y = 1.5; // closer to the ceiling they would burn a spot into it

/** `degrees` to the left of the way to the tail's right-hand side: the game's headings begin at +Z. */
function facing(degrees: number): [number, number, number, number] {
  // A quaternion holds half the angle, hence 360 and not 180. With 90 degrees, a is π/4 and the
  // result is about [0, 0.707, 0, 0.707], which turns +Z to +X, towards the nose.
  const a = (degrees * Math.PI) / 360;
  return [0, Math.sin(a), 0, Math.cos(a)];
}

/**
 * Markers (spawn, crew, lamps) carry a name, a place and at most a turn, while the loose things
 * that follow also bring a shape and a look. The cabin lamps count from 1, so `lamp__1` hangs at x
 * = 7.
 */
export function placeNodes(): ModelNode[] {
  return [
    { name: 'spawn__1', at: [FRONT_DOOR - 0.15, 0, -0.1], turn: facing(90) },
    { name: 'crew__1', at: [9.75, 0, 0.95], turn: facing(-120) },
    { name: 'crew__2', at: [FRONT_DOOR + 0.35, 0, 0.75], turn: facing(-95) },
    { name: 'crew__3', at: [-11.05, 0, -0.55], turn: facing(90) },
    { name: 'crew__4', at: [-10.2, 0, 0.25], turn: facing(80) },
    ...LAMPS.map((x, i): ModelNode => ({ name: `lamp__${i + 1}`, at: [x, LAMP_Y, 0] })),
    { name: 'lamp__ck', at: [11.95, 1.6, 0] },
    ...luggage(),
    ...galleyThings(),
  ];
}

// ---- bags: three kinds in a few colours

const suitcase = (color: number): Kit => {
  // It lies flat, with its length along X. The ribs are 0.216 high on a body of 0.21 and so stand
  // out 3 mm above and below: half a rib, 0.108, is what LOW gives for it.
  const k = new Kit().rbox(0.52, 0.21, 0.35, 0.03, color);
  for (const x of [-0.2, -0.1, 0, 0.1, 0.2]) k.rbox(0.018, 0.216, 0.33, 0.006, color, x);
  k.rbox(0.02, 0.03, 0.14, 0.008, COLOR.dark, 0.268).rbox(0.02, 0.03, 0.1, 0.008, COLOR.dark, 0, 0, 0.18);
  for (const z of [-0.14, 0.14]) k.cyl(0.022, 0.02, 0x17181a, -0.272, -0.07, z, Math.PI / 2, 0, 0, 10);
  return k;
};

const duffel = (color: number): Kit => {
  // The dark bands are its thickest part, 0.25 high, so it rests on them at 0.125 below its
  // middle.
  const k = new Kit().rbox(0.48, 0.24, 0.28, 0.1, color);
  for (const x of [-0.12, 0.12]) k.rbox(0.03, 0.25, 0.29, 0.1, COLOR.dark, x);
  return k
    .rbox(0.42, 0.012, 0.012, 0.004, 0xb9b9b0, 0, 0.118)
    .rbox(0.16, 0.02, 0.05, 0.008, COLOR.dark, 0, 0.128);
};

const backpack = (color: number): Kit => {
  const k = new Kit().rbox(0.42, 0.19, 0.29, 0.07, color);
  k.rbox(0.24, 0.06, 0.22, 0.028, color, -0.06, 0.1).rbox(
    0.2,
    0.01,
    0.01,
    0.003,
    0xb9b9b0,
    -0.06,
    0.125,
    0.07,
  );
  // The straps are underneath and reach down to -0.098 - 0.01 = -0.108, lower than the body's
  // -0.095. LOW allows 0.11.
  for (const z of [-0.08, 0.08]) k.rbox(0.32, 0.02, 0.045, 0.008, COLOR.dark, 0, -0.098, z);
  return k;
};

/**
 * LOW below runs in the same order, and `luggage` reads both with one index. A new kind needs an
 * entry in each, or its height becomes NaN. Every kind is finished once, and all nodes of that
 * kind share the shape.
 */
const BAGS = [suitcase(0x9b2f35), suitcase(0x2f4f6f), duffel(0x3e5a48), backpack(0x35506e)];
const LOW = [0.108, 0.108, 0.125, 0.11]; // m from their middle to what they lie on
const bags = BAGS.map((kit) => finished(kit));

/** Two thirds of the bins hold one. */
function luggage(): ModelNode[] {
  // The generator is made anew on each call with a fixed seed. Left-hand bins draw before
  // right-hand ones.
  const random = randomizer(5);
  const bag = (name: string, kind: number, at: readonly [number, number, number]): ModelNode => ({
    name: `item__bag_${name}`,
    shape: bags[kind],
    look: PLASTIC,
    at: [at[0], at[1] + LOW[kind], at[2]],
  });
  const stowed = SIDES.flatMap((side: Side) =>
    binPlaces.flatMap((middle, i) => {
      // An empty bin uses one draw and a filled one three, so a change to this threshold or to the
      // order of the draws shifts every later bag.
      if (random() > 0.7) return [];
      // At most 0.15 m off the middle. A suitcase reaches 0.278 m to its handle, and together that
      // stays within the 0.575 m from a bin's middle to its divider.
      const x = middle + 0.3 * (random() - 0.5);
      const name = `${side > 0 ? 'R' : 'L'}${i}`;
      // The bin's floor collider ends 0.03 above BIN.bottom, so bags start 1 mm over it. These
      // names count from 0 but the bins' own from 1: `item__bag_L0` lies in `bin__L01`.
      return bag(name, Math.floor(BAGS.length * random()), [x, BIN.bottom + 0.031, side * 1.12]);
    }),
  );
  return [...stowed, bag('crew', 2, [-11.35, 0.001, 1.05])];
}

// ---- the galleys' trolley, cups, cans, bottles and trays

const cart = (): Kit => {
  const k = new Kit();
  k.rbox(0.78, 0.9, 0.3, 0.015, 0xc4c9cd, 0, 0.02).rbox(0.8, 0.05, 0.31, 0.012, 0x8d949b, 0, -0.42);
  k.rbox(0.8, 0.045, 0.32, 0.014, 0xdfe2e4, 0, 0.49).rbox(0.74, 0.02, 0.27, 0.006, 0xb5babe, 0, 0.512);
  for (const end of [-1, 1]) {
    k.rbox(0.012, 0.72, 0.25, 0.004, 0xe2e5e7, 0.392 * end, -0.01);
    k.rbox(0.03, 0.03, 0.26, 0.01, COLOR.dark, 0.41 * end, 0.44);
    k.rbox(0.014, 0.03, 0.05, 0.004, 0xc8402f, 0.4 * end, -0.4, 0.06).rbox(
      0.014,
      0.03,
      0.05,
      0.004,
      0x4a9a52,
      0.4 * end,
      -0.4,
      -0.06,
    );
    for (const z of [-0.11, 0.11]) k.cyl(0.045, 0.025, 0x1c1d1f, 0.33 * end, -0.47, z, Math.PI / 2, 0, 0, 14);
  }
  return k;
};
/**
 * The wheels' middles are at -0.47 and their radius is 0.045, so at this height they just touch
 * the floor.
 */
const CART_LOW = 0.515;

const can = (): Kit =>
  new Kit()
    .cyl(0.033, 0.105, 0xb32b2b, 0, 0, 0, 0, 0, 0, 18)
    .cyl(0.027, 0.118, 0xc9ccce, 0, 0, 0, 0, 0, 0, 18)
    .cyl(0.0335, 0.02, 0xf1f1ec, 0, 0.01, 0, 0, 0, 0, 18);
const cup = (): Kit =>
  new Kit().cone(0.027, 0.037, 0.085, 0xf4f2ec).cone(0.024, 0.033, 0.002, 0x3f2a1d, 0, 0.042);
const bottle = (): Kit =>
  new Kit()
    .cyl(0.036, 0.17, 0x8fc3d9, 0, -0.035)
    .cone(0.036, 0.014, 0.05, 0x8fc3d9, 0, 0.075)
    .cyl(0.016, 0.025, 0x2b5fa8, 0, 0.11)
    .cyl(0.0365, 0.06, 0xf3f5f5, 0, -0.03);
const tray = (): Kit => {
  const k = new Kit().rbox(0.4, 0.02, 0.28, 0.008, 0x3d5166);
  k.rbox(0.16, 0.045, 0.11, 0.012, 0xe9e9e4, -0.08, 0.026, 0.05).rbox(
    0.1,
    0.03,
    0.1,
    0.01,
    0xe9e9e4,
    0.12,
    0.02,
    0.05,
  );
  k.rbox(0.14, 0.006, 0.09, 0.002, 0xb98a4a, -0.08, 0.046, 0.05).cyl(0.03, 0.04, 0xf4f2ec, 0.13, 0.03, -0.07);
  return k.rbox(0.15, 0.006, 0.03, 0.002, 0xd9dcde, -0.07, 0.014, -0.08);
};

/**
 * `low` is the distance from a shape's origin to its lowest point plus a millimetre or less: the
 * can's inner cylinder ends at -0.059 and gets 0.06. Change it along with the shape. Each shape is
 * built once for all its copies.
 */
const THINGS = {
  can: { shape: finished(can()), low: 0.06 },
  cup: { shape: finished(cup()), low: 0.043 },
  bottle: { shape: finished(bottle()), low: 0.121 },
  tray: { shape: finished(tray()), low: 0.011 },
};

function galleyThings(): ModelNode[] {
  const top = 1.063; // of the counters, with their steel
  // `n` keeps names of one kind apart, so the callers below use separate ranges: cans take 0 to 2,
  // 3 to 4, and 5.
  const on = (kind: keyof typeof THINGS, n: number, x: number, z: number, y = top): ModelNode => {
    const { shape, low } = THINGS[kind];
    return { name: `item__${kind}_${n}`, shape, look: PLASTIC, at: [x, y + low, z] };
  };
  return [
    {
      name: 'item__cart_1',
      shape: finished(cart()),
      look: PLASTIC,
      at: [-11.2, CART_LOW, -1.25],
      extras: { brake: true },
    },
    ...[0.5, 0.6, 0.7].map((z, i) => on('can', i, REAR_SHELF, z)),
    ...[0.53, 0.64].map((z, i) => on('can', 3 + i, REAR_SHELF + 0.08, z)),
    ...[-0.2, -0.1, 0, 0.1].map((z, i) => on('cup', i, REAR_SHELF + 0.05, z)),
    ...[-0.45, -0.56].map((z, i) => on('bottle', i, REAR_SHELF, z)),
    on('tray', 1, REAR_SHELF + 0.02, -0.95),
    on('tray', 2, 9.3, 0.83),
    ...[8.75, 8.85].map((x, i) => on('cup', 5 + i, x, 0.75)),
    on('bottle', 5, 8.98, 0.82),
    on('can', 5, 9.06, 0.74),
  ];
}

/**
 * It is read when `galleyThings` runs, not when that is defined. Calling `placeNodes` before the
 * module has loaded down to here would throw.
 */
const REAR_SHELF = -11.95; // on the aft galley's counter
