// shop-front.ts: the ground floor of a house: windows and an open entrance, or a roller shutter; its signs and its awning.

import { chance, oneOf } from '../../../core/random';
import { FONT, textWidth } from '../../street/fonts';
import type { Shop } from '../../street/shops';
import { about, every, type Side, type Span } from '../blocks';
import { BLIND, type Building, before, onFront, pane, shade, toRoad } from './facade';
import { type Site, WALK } from './site';

/** What the houses of a street hand on from one to the next. */
export interface Street {
  shops: readonly Shop[];
  /**
   * Only ever grows; planFront wraps it round the list, so with 5 shops a count of 7 gives
   * shops[2].
   */
  taken: number;
  number: number; // of the next house
}

/**
 * The lots for these are drawn once, in planFront. Windows, doorway and awning then read the same
 * bays and door, and so fit together.
 */
export interface Front {
  bays: number;
  bay: number; // m, width of each
  door: number; // the bay with the entrance
  entrance: Span | null; // along the street; null behind a shutter
  /**
   * Null too where the shop has no short name or the house no floor above.
   */
  blade: number | null; // z of the sign that stands out from the wall
  shop: Shop;
}

/** The open doorway, m. */
export const RECESS = { deep: 0.5, high: 2.66 };

const FRAME = 0x3a3d41;
const DARK = 0x2a2c2f;
const DOOR_GLASS = 0x3d4a57;
const IN = 0.6; // m from a house's end to its shop

export function planFront({ z, w, floors }: Building, street: Street): Front {
  // Moves the street on by one shop, so call this once for each house, in order.
  const shop = street.shops[street.taken++ % street.shops.length];
  // Bays come out near 1.7 m, and never fewer than two: a house of 8 m has 6.8 m of shop and 4
  // bays of 1.7, one of 7 m has 5.8 m and 3 bays of 1.93.
  const bays = Math.max(2, Math.round((w - 2 * IN) / 1.7));
  const bay = (w - 2 * IN) / bays;
  const door = Math.floor(bays * Math.random());
  const south = z[0] + IN + bay * door;
  // 0.15 m inside one edge or the other of the door's bay, so it hangs beside the entrance and not
  // over its middle.
  const blade = shop.short && floors > 0 && chance(0.4) ? south + oneOf([0.15, bay - 0.15]) : null;
  return { bays, bay, door, entrance: chance(0.12) ? null : [south, south + bay], blade, shop };
}

export function shopFront(site: Site, street: Street, b: Building, front: Front): void {
  const { entrance, shop, blade } = front;
  if (entrance) {
    openShop(site, b, front);
    doorway(site, b.side, entrance, street.number);
    // Only after the doorway has printed it. Steps of 2 keep a street's numbers all odd or all
    // even; a house with a shutter shows none and uses none up.
    street.number += 2;
    if (chance(0.55)) awning(site, b, front);
  } else shutter(site, b);
  // An open shop has its name over it in any case, a shut one about half the time.
  if (entrance || chance(0.5)) {
    if (chance(0.66)) board(site, b, shop);
    else letters(site, b, shop);
  }
  if (blade !== null) bladeSign(site, b.side, blade, shop);
}

const middleOf = ([a, b]: Span): number => (a + b) / 2;

// ---- open

function openShop(site: Site, b: Building, { bays, bay, door }: Front): void {
  const { side, z, w } = b;
  const first = z[0] + IN;
  const dark = shade(b, 0.88);
  // One pillar more than there are bays, as both ends need one. Each is 0.18 wide on the line
  // between two bays, so windows begin 0.09 from it. The door's bay is left free for doorway().
  for (let i = 0; i <= bays; i++) {
    const at = first + bay * i;
    onFront(site, side, [0, 0.12], [0, 2.6], about(at, 0.18), dark);
    if (i < bays && i !== door) shopWindow(site, b, [at + 0.09, at + bay - 0.09]);
  }
  onFront(site, side, [0.02, 0.125], about(2.64, 0.1), about(z[0] + w / 2, w - 1), 0x17181a);
}

function shopWindow(site: Site, b: Building, z: Span): void {
  const { side } = b;
  // `out` is metres from the wall towards the road; below 0 it goes into the house. The panes sit
  // at 0.03 and the frames reach further, so they cover the edges of the glass.
  const frame = (out: Span, y: Span, along: Span) => onFront(site, side, out, y, along, FRAME);
  onFront(site, side, [0, 0.12], [0.05, 0.55], z, shade(b, 0.88));
  if (chance(0.2)) onFront(site, side, [0, 0.03], [0.575, 2.225], z, BLIND);
  else pane(site, side, 0.03, [0.575, 2.225], z);
  pane(site, side, 0.03, [2.27, 2.57], z, DOOR_GLASS);
  frame([0, 0.14], about(0.57, 0.05), z);
  frame([0, 0.09], about(2.22, 0.07), z);
  // Half their width in from the ends, so they finish flush with the window's span.
  for (const at of [z[0] + 0.025, z[1] - 0.025]) frame([0, 0.08], [0.57, 2.59], about(at, 0.05));
}

/** A glazed double door, set back from the street. */
function doorway(site: Site, side: Side, entrance: Span, number: number): void {
  const z = middleOf(entrance);
  const part = (out: Span, y: Span, along: Span, color = FRAME) => onFront(site, side, out, y, along, color);
  const top = 2.49;
  // Leaves 0.25 m on each side of the doors for a frame of 0.07 and a strip of glass. An entrance
  // of 1.7 gives half = 0.6, so doors 1.2 m wide in all and strips of 0.18.
  const half = (entrance[1] - entrance[0] - 0.5) / 2;
  const back: Span = [-0.48, -0.42];
  pane(site, side, -0.435, [WALK, top], [z - half, z + half], DOOR_GLASS);
  // The same parts mirrored about the middle. For way = -1 the spans run from high to low, so
  // whatever takes them must accept either order.
  for (const way of [-1, 1]) {
    const wall = way < 0 ? entrance[0] : entrance[1];
    part(back, [WALK, RECESS.high], [z + way * half, z + way * (half + 0.07)]);
    pane(site, side, -0.45, [WALK, top], [z + way * (half + 0.07), wall]);
    // A display on each side, seen by who comes in
    site.glass.beam(
      [before(side, -0.05), before(side, -0.42)],
      [0.6, 2.4],
      [wall, wall - way * 0.02],
      DOOR_GLASS,
    );
    for (const y of [0.56, 2.43]) part([-0.42, 0], about(y, 0.07), [wall, wall - way * 0.035]);
    part([-0.42, 0], [WALK, 0.53], [wall, wall - way * 0.03], 0x55595d);
    part([-0.405, -0.375], [0.95, 1.45], about(z + way * 0.07, 0.025), 0xb9bcc0);
    for (const y of [1, 1.4]) part([-0.435, -0.39], about(y, 0.02), about(z + way * 0.07, 0.02), 0xb9bcc0);
  }
  part(back, [WALK, 2.28], about(z, 0.06)); // up to the house number
  part(back, [WALK, WALK + 0.12], [z - half, z + half]);
  part([-0.5, 0], [top, RECESS.high - 0.005], entrance);
  part([-0.4, -0.02], [WALK, WALK + 0.012], about(z, 2 * half), 0x6a6259);
  const print = (kind: string, along: number, y: number, w: number, h: number, text?: string): void => {
    // 8 mm before the door glass at -0.435, yet still behind the front of the frame at -0.42.
    site.signs.add({ kind, text, w, h, x: before(side, -0.427), y, z: along, ry: toRoad(side) });
  };
  print('hours', z - 0.2, 1.58, 0.18, 0.24);
  print('plate', z, 2.36, 0.3, 0.14, String(number));
}

// ---- shut

function shutter(site: Site, { side, z, w }: Building): void {
  const middle = middleOf(z);
  const part = (out: Span, y: Span, wide: number, color: number) =>
    onFront(site, side, out, y, about(middle, wide), color);
  part([0.02, 0.1], [0, 2.42], w - 1.3, 0x9a9ea2);
  // Ribs 9 cm apart that stand 8 mm out of the sheet. They are a little narrower than it, so their
  // ends don't share a plane with its ends.
  for (const y of every(0.09, 0.15, 2.38)) part([0.1, 0.108], about(y, 0.03), w - 1.34, 0x7f8387);
  part([0, 0.24], [2.42, 2.68], w - 1.1, 0x6f7377);
  part([0.1, 0.125], [WALK, 0.22], w - 1.32, 0x63676b);
  part([0.1, 0.16], [WALK, WALK + 0.09], 0.12, 0xb08d3a);
}

// ---- signs

const SIGN_Y = 3.12; // m

/** m that a text takes up at a size of 1 m. */
const lengthOf = ({ name, font, weight }: Shop): number =>
  textWidth(name, `${weight} 100px ${FONT[font] ?? font}`) / 100;

function board(site: Site, { side, z, w }: Building, shop: Shop): void {
  const { name, sub, bg, fg, font, weight } = shop;
  const high = 0.66 + 0.12 * Math.random();
  // The letters' size is a share of the board's height, smaller when a second line has to fit
  // under the name.
  const text = lengthOf(shop) * high * (sub ? 0.48 : 0.58) * 1.08;
  // A name of length 5 on a board 0.7 high without a second line needs about 2.19 m, and gets 2.19
  // / 0.84 + 0.4 = 3.01. The limit by the house is applied last, so on a narrow one it wins even
  // over the least width of 2.4.
  const wide = Math.min(w - 1.4, Math.max(2.4, text / 0.84 + 0.4));
  const middle = middleOf(z);
  onFront(site, side, [0.02, 0.14], about(SIGN_Y, high + 0.08), about(middle, wide + 0.08), DARK);
  for (const end of [-0.35, 0.35]) {
    onFront(site, side, [0, 0.06], about(SIGN_Y, high + 0.16), about(middle + end * wide, 0.05), FRAME);
  }
  site.signs.add({
    ...{ kind: 'board', text: name, sub, bg, fg, font, weight, inner: chance(0.4), w: wide, h: high },
    ...{ x: before(side, 0.142), y: SIGN_Y, z: middle, ry: toRoad(side) },
  });
}

/** In the shop's darker colour: all walls are light. */
function letters(site: Site, { side, z, w }: Building, shop: Shop): void {
  const { name, bg, fg, font, weight } = shop;
  const high = 0.55;
  // Unlike a board this has no least width: a short name gets a short sign.
  const wide = Math.min(w - 1.4, (lengthOf(shop) * 0.44 * 1.12) / 0.94 + 0.1);
  const middle = middleOf(z);
  onFront(
    site,
    side,
    [0.005, 0.035],
    about(SIGN_Y - 0.02 - 0.42 * high, 0.05),
    about(middle, 0.9 * wide),
    FRAME,
  );
  site.signs.add({
    ...{ kind: 'letters', text: name, fg: luma(bg) < luma(fg) ? bg : fg, font, weight, w: wide, h: high },
    ...{ x: before(side, 0.045), y: SIGN_Y, z: middle, ry: toRoad(side) },
  });
}

/**
 * Brightness from 0 to 255: '#ffffff' gives 255, '#ff0000' 76.5. It needs all six digits after the
 * sign; '#fff' would be read as 0x000fff, almost pure blue.
 */
function luma(color: string): number {
  const rgb = Number.parseInt(color.slice(1), 16);
  return 0.3 * (rgb >> 16) + 0.59 * ((rgb >> 8) & 255) + 0.11 * (rgb & 255);
}

function bladeSign(site: Site, side: Side, z: number, { short, bg, fg, font, weight }: Shop): void {
  const y = 3.9;
  onFront(site, side, [0, 0.75], about(4.28, 0.04), about(z, 0.04), DARK);
  onFront(site, side, [0, 0.03], about(4.16, 0.44), about(z, 0.07), DARK);
  // From 4.1 to 4.27 they run into both the plate, whose top is at 4.14, and the arm, whose
  // underside is at 4.26.
  for (const out of [0.22, 0.62]) onFront(site, side, about(out, 0.02), [4.1, 4.27], about(z, 0.02), DARK);
  onFront(site, side, about(0.42, 0.62), about(y, 0.48), about(z, 0.06), DARK);
  // Read by those who walk along the street, so it faces z and not the road. It lies 2 mm before
  // the plate, and `back` spans the plate and the same 2 mm behind it.
  site.signs.add({
    ...{ kind: 'blade', text: short, bg, fg, font, weight, w: 0.56, h: 0.42, back: 0.064 },
    ...{ x: before(side, 0.42), y, z: z + 0.032, ry: 0 },
  });
}

// ---- the awning

const CANVAS = [0x8f1a1f, 0x1f3a5c, 0x2a5934, 0x3d3f43, 0xb5552a, 0xe1dccf];
const SLOPE = 0.32; // rad

/** Over the entrance and the windows beside it. */
function awning({ things: k }: Site, { side, z, w }: Building, { bays, bay, door }: Front): void {
  const color = oneOf(CANVAS);
  const covered = Math.min(bays, 3);
  const wide = Math.min(w - 1, bay * covered + 0.4);
  // The door's bay goes in the middle where it can, and the awning is pushed back in at the ends:
  // with 5 bays and door 4 it begins at bay 2, with door 0 at bay 0.
  const first = Math.max(0, Math.min(bays - covered, door - 1));
  const middle = z[0] + IN + bay * first + wide / 2 - 0.2;
  // The sign of side makes the outer edge the low one on both pavements. It drops about 0.2 m from
  // the middle, to 2.3, where the hanging strip below takes over.
  k.box(1.25, 0.04, wide, color, before(side, 0.62), 2.5, middle, 0, 0, side * SLOPE);
  k.box(0.02, 0.24, wide, color, before(side, 1.22), 2.2, middle);
  // Ribs just under the cloth, at the same slope, from 5 cm inside one end and then every 0.6 m.
  for (const at of every(0.6, middle - wide / 2 + 0.05, middle + wide / 2)) {
    k.box(1.22, 0.025, 0.025, DARK, before(side, 0.62), 2.47, at, 0, 0, side * SLOPE);
  }
}
