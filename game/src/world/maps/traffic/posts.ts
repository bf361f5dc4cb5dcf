// posts.ts: traffic signs on their posts, and the street's name on two lamp posts.

import type { Kit } from '../../kit';
import type { SignSpec } from '../../street/sign-atlas';
import { about, SIDES } from '../blocks';
import { LAMP_X } from './furniture';
import { type Site, WALK } from './site';

const STEEL = 0x8d9297;
const BLANK = 0x9aa0a6; // a sign's back
/**
 * Angles about the upright axis. A sign looks along (sin, cos) in x and z: this one towards -z,
 * NORTH towards +z, WEST towards -x.
 */
const SOUTH = Math.PI;
const NORTH = 0;
const WEST = -Math.PI / 2;

type Printed = Pick<SignSpec, 'kind' | 'w' | 'h' | 'text'>;

const SPEED: Printed = { kind: 'speed', w: 0.6, h: 0.78, text: '35' };
const NO_PARKING: Printed = { kind: 'nopark', w: 0.45, h: 0.6 };
const BUS: Printed = { kind: 'bus', w: 0.45, h: 0.62 };

/**
 * Signs for drivers face those who come up on their own side: +z where x is above 0, -z where it
 * is below. The bus sign faces the road instead.
 */
export function buildPosts(site: Site): void {
  signPost(site, -11.05, -30.3, SOUTH, 2.2, SPEED); // a lamp post stands behind it
  signPost(site, 11.05, 40, NORTH, 2.2, SPEED); // far enough to leave the next sign in sight
  signPost(site, -11.05, -21, SOUTH, 2.1, NO_PARKING);
  signPost(site, 11.05, 7.2, NORTH, 2.1, NO_PARKING);
  signPost(site, 11.15, 11.4, WEST, 2.35, BUS);
  crossingAhead(site.things, -11.05, 25, SOUTH);
  crossingAhead(site.things, 11.05, 35, NORTH);
  streetName(site, -LAMP_X, -10);
  streetName(site, LAMP_X, 3);
}

/** `ry` is where it faces, `y` the height of its middle. */
function signPost(
  { things: k, signs }: Site,
  x: number,
  z: number,
  ry: number,
  y: number,
  sign: Printed,
): void {
  const { w, h } = sign;
  const [dx, dz] = [Math.sin(ry), Math.cos(ry)];
  // The height counts from the pavement, while y counts from 0, so the pole ends WALK above the
  // sign's upper edge.
  pole(k, x, z, y + h / 2);
  for (const end of [-0.32, 0.32]) clamp(k, x, y + end * h, z, ry);
  // Layers along the facing direction: the pole's surface is at 0.03 m, the back plate spans 0.044
  // to 0.056, and the print lies at 0.058, 2 mm clear, so the two don't flicker. The clamps bridge
  // the gap to the pole.
  k.box(w + 0.02, h + 0.02, 0.012, BLANK, x + 0.05 * dx, y, z + 0.05 * dz, 0, ry);
  signs.add({ ...sign, x: x + 0.058 * dx, y, z: z + 0.058 * dz, ry });
}

function pole(k: Kit, x: number, z: number, height: number): void {
  k.cyl(0.03, height, STEEL, x, WALK + height / 2, z, 0, 0, 0, 10);
  k.cyl(0.055, 0.03, STEEL, x, WALK + 0.015, z, 0, 0, 0, 10);
}

function clamp(k: Kit, x: number, y: number, z: number, ry: number): void {
  k.box(0.09, 0.03, 0.08, STEEL, x + 0.01 * Math.sin(ry), y, z + 0.01 * Math.cos(ry), 0, ry);
}

/** A yellow diamond with somebody who walks. */
function crossingAhead(k: Kit, x: number, z: number, ry: number): void {
  const y = 2.35;
  // 1 or -1 for NORTH and SOUTH. Layers are shifted along z alone, so this sign can't face east or
  // west.
  const face = Math.cos(ry);
  pole(k, x, z, 2.6);
  for (const end of [-0.2, 0.2]) clamp(k, x, y + end, z, ry);
  // An eighth of a turn stands the square on its corner: 0.6 m a side makes a diamond about 0.85 m
  // high.
  const plate = (size: number, out: number, color: number): void => {
    k.box(size, size, 0.01, color, x, y, z + out * face, 0, ry, Math.PI / 4);
  };
  plate(0.62, 0.05, BLANK);
  plate(0.6, 0.056, 0xd8c23a);
  const black = 0x141414;
  const front = z + 0.063 * face;
  k.cyl(0.042, 0.006, black, x, y + 0.18, front, Math.PI / 2, 0, 0, 14);
  k.box(0.075, 0.18, 0.006, black, x, y + 0.035, front);
  for (const side of SIDES) {
    // Moves the leg's middle out as it tilts, so that its upper end stays 0.035 m from the centre:
    // 0.035 + 0.1 * 0.343 is about 0.069.
    const out = 0.035 + 0.1 * Math.sin(0.35);
    k.box(0.042, 0.2, 0.006, black, x + out * side, y - 0.135, front, 0, 0, 0.35 * side);
    k.box(0.03, 0.14, 0.006, black, x + 0.07 * side, y + 0.05, front, 0, 0, 0.6 * side);
  }
}

/** Hangs from a lamp post towards the road. */
function streetName({ things: k, signs }: Site, lampX: number, z: number): void {
  const inward = -Math.sign(lampX);
  const x = lampX + 0.68 * inward;
  const y = 5.35;
  k.box(1.24, 0.3, 0.02, BLANK, x, y, z);
  for (const up of [-0.1, 0.1])
    k.beam([lampX, lampX + 0.08 * inward], about(y + up, 0.03), about(z, 0.03), STEEL);
  // The plate is 0.02 thick, so 0.011 puts the print 1 mm before its face; `back` is twice that,
  // the same distance beyond the other face.
  signs.add({
    ...{ kind: 'street', text: 'MAIN ST', num: '1200', w: 1.2, h: 0.26 },
    ...{ x, y, z: z + 0.011, ry: 0, back: 0.022 },
  });
}
