// console.ts: the control desk in the guard house, under its eastern window. It only looks: switches, lamps, gauges, and a
// radio, a microphone and a telephone on the shelf behind them.

import { about } from '../blocks';
import { DARK, METAL, type Site } from './site';

const Z = { middle: -8.05, long: 2.5 }; // m
const FRONT = -5.85; // x of its edge, towards the room
const SHELF = { x0: -5.3, x1: -5.03, y: 0.92 };
const EDGE_HIGH = 0.74;
/**
 * The slope climbs 0.18 m over 0.55 m, which is about 0.316 rad or 18 degrees. What lies on the
 * slope is turned by it, so moving the edge or the shelf tilts the fittings too.
 */
const TILT = Math.atan2(SHELF.y - EDGE_HIGH, SHELF.x0 - FRONT);
const BODY = 0x59636b;
const AMBER = 0xffb020;
const RED = 0xff3020;
const GREEN = 0x30e060;

export function buildConsole(site: Site): void {
  const { W, things: k } = site;
  const z = about(Z.middle, Z.long);
  // Both hidden boxes stand on the floor, so their middles are at half their heights: 0.39 of
  // 0.78, and 0.46 of SHELF.y. A new SHELF.y needs a new 0.46.
  W._box((FRONT + SHELF.x0) / 2, 0.39, Z.middle, SHELF.x0 - FRONT, 0.78, Z.long, 0, { hidden: true });
  W._box((SHELF.x0 + SHELF.x1) / 2, 0.46, Z.middle, SHELF.x1 - SHELF.x0, SHELF.y, Z.long, 0, {
    hidden: true,
  });
  k.prism(
    [
      [FRONT + 0.14, 0],
      [SHELF.x1, 0],
      [SHELF.x1, SHELF.y],
      [SHELF.x0, SHELF.y],
      [FRONT, EDGE_HIGH],
      [FRONT, EDGE_HIGH - 0.07],
      [FRONT + 0.14, EDGE_HIGH - 0.13],
    ],
    Z.long,
    BODY,
    0,
    0,
    Z.middle,
  );
  // At x -5.5 the slope is 0.74 + 0.35 * 0.18 / 0.55 = 0.855 m high, so these bars lie partly sunk
  // in it.
  for (const end of z) k.box(0.5, 0.02, 0.02, METAL, -5.5, 0.85, end, 0, 0, TILT);
  switches(site);
  gauges(site);
  onShelf(site);
}

/** `up` m up the slope from its edge, `out` m off it. */
function slope(up: number, out = 0): [x: number, y: number] {
  // Callers spread the pair as x and y. With `out` at 0, 0.14 m up gives about -5.717 and 0.784.
  const [c, s] = [Math.cos(TILT), Math.sin(TILT)];
  return [FRONT + up * c - out * s, EDGE_HIGH + up * s + out * c];
}

function switches({ things: k, lamps }: Site): void {
  const colors = [AMBER, RED, GREEN, AMBER, GREEN, RED, AMBER, GREEN];
  colors.forEach((color, i) => {
    const z = Z.middle - 1.05 + 0.13 * i;
    k.cyl(0.016, 0.012, METAL, ...slope(0.14, 0.004), z, 0, 0, TILT, 10);
    // The second, fifth and eighth levers lean the other way.
    const thrown = i % 3 === 1 ? -0.5 : 0.5;
    k.cyl(0.006, 0.05, 0xe6e8ea, ...slope(0.14, 0.025), z, 0, 0, TILT + thrown, 8);
    k.cyl(0.02, 0.012, DARK, ...slope(0.3, 0.005), z, 0, 0, TILT, 14);
    // These go into `lamps`, not `things`, because that kit's mesh is the one that glows.
    lamps.cyl(0.014, 0.016, color, ...slope(0.3, 0.01), z, 0, 0, TILT, 12);
  });
}

/** Three dials, each with a needle of its own mind, and three knobs before them. */
function gauges({ things: k }: Site): void {
  for (const [i, angle] of [-0.9, 0.3, 1.1].entries()) {
    const z = Z.middle + 0.25 + 0.32 * i;
    k.cyl(0.11, 0.02, DARK, ...slope(0.37, 0.01), z, 0, 0, TILT, 28);
    k.cyl(0.095, 0.006, 0xf3f1e8, ...slope(0.37, 0.022), z, 0, 0, TILT, 28);
    const tip = 0.08;
    const root = slope(0.33, 0.029);
    // The angle is counted in the plane of the slope, from straight up it towards +z: 0.3 puts the
    // tip 0.076 m further up and 0.024 m along z. The root is 0.04 m below the dial's middle.
    const end = slope(0.33 + tip * Math.cos(angle), 0.029);
    k.seg(...root, z, ...end, z + tip * Math.sin(angle), 0.007, RED);
    k.cyl(0.028, 0.03, 0x1c1d1f, ...slope(0.14, 0.015), z, 0, 0, TILT, 18);
    k.box(0.03, 0.004, 0.006, 0xffffff, ...slope(0.15, 0.031), z, 0, 0, TILT);
  }
}

/**
 * `y` is the top of the shelf, so a thing standing on it has its middle half its height above: the
 * radio, 0.13 m high, is at y + 0.065.
 */
function onShelf({ things: k }: Site): void {
  const x = (SHELF.x0 + SHELF.x1) / 2;
  const { y } = SHELF;

  const radio = Z.middle - 0.95;
  k.rbox(0.18, 0.13, 0.36, 0.012, 0x2c2f33, x + 0.03, y + 0.065, radio);
  k.box(0.006, 0.05, 0.12, 0x9fc2a4, x - 0.062, y + 0.085, radio - 0.08);
  for (const dz of [0.06, 0.13])
    k.cyl(0.018, 0.02, METAL, x - 0.068, y + 0.07, radio + dz, 0, 0, Math.PI / 2, 12);
  k.seg(x + 0.09, y + 0.13, radio + 0.16, x + 0.09, y + 0.62, radio + 0.24, 0.006, METAL);

  const mic = Z.middle - 0.35;
  k.cyl(0.06, 0.025, DARK, x, y + 0.0125, mic, 0, 0, 0, 20);
  k.seg(x, y + 0.02, mic, x + 0.02, y + 0.2, mic, 0.012, METAL);
  k.seg(x + 0.02, y + 0.2, mic, x - 0.07, y + 0.27, mic, 0.012, METAL);
  k.cyl(0.018, 0.06, 0x1c1d1f, x - 0.09, y + 0.285, mic, 0, 0, 1.1, 12);

  const phone = Z.middle + 0.75;
  k.rbox(0.2, 0.05, 0.2, 0.015, 0xb9b4a6, x, y + 0.025, phone, 0, 0, 0.08);
  k.rbox(0.05, 0.035, 0.22, 0.015, 0xa8a294, x + 0.05, y + 0.085, phone);
  for (const dz of [-0.085, 0.085]) k.cyl(0.03, 0.03, 0xa8a294, x + 0.05, y + 0.065, phone + dz, 0, 0, 0, 14);
  for (let i = 0; i < 9; i++) {
    // Rows go away from the room and columns along z: key 5 is in row 1, column 2.
    const [row, column] = [Math.floor(i / 3), i % 3];
    k.box(0.018, 0.01, 0.02, 0x4a4d50, x - 0.07 + 0.025 * row, y + 0.052, phone - 0.03 + 0.03 * column);
  }
}
