// buildings.ts: the two unbroken rows of houses along the street, new at every load. A house is a solid block with an open
// doorway; all else on it only looks.

import type { Color } from 'three';
import { chance, oneOf, shuffled, uniform } from '../../../core/random';
import { SHOPS } from '../../street/shops';
import { about, block, SIDES, type Side, type Span } from '../blocks';
import { BLIND, type Building, before, GROUND, onFront, pane, STOREY, shade, TRIM } from './facade';
import { fireEscape } from './fire-escape';
import { type Front, planFront, RECESS, type Street, shopFront } from './shop-front';
import { END, ROOF, type Site, WALK } from './site';

const WALLS = [0xe3e5e6, 0xd6d9db, 0xe8e3da, 0xdfe4e6, 0xd9d1c4, 0xcfd3d6, 0xe6ddd2, 0xc9b8a6, 0xb9a796];
const GAP = 0.02; // m between two houses
const NARROWEST = 4; // m: a shop doesn't fit on less

export function buildRows(site: Site): void {
  // Both rows share this one object, so whatever planning and building a front changes in it
  // carries over to the next house and to the other side. The number starts even, from 100 to 218.
  const street: Street = {
    shops: shuffled(SHOPS),
    taken: 0,
    number: 100 + 2 * Math.floor(60 * Math.random()),
  };
  for (const side of SIDES) {
    let z = -END;
    while (z < END) {
      const w = widthAt(z);
      const h = 3.8 + STOREY * Math.floor(4 * Math.random()) + (chance(0.5) ? 0.6 : 0);
      // Gives back the number of storeys drawn for h, because what is left over stays below one
      // storey: 3.8 + 9 + 0.6 = 13.4 m, and (13.4 - 3.6) / 3 = 3.27 makes 3.
      const floors = Math.floor((h - GROUND) / STOREY);
      build(site, street, { side, z: [z, z + w], w, h, d: uniform(ROOF, 18), color: oneOf(WALLS), floors });
      z += w + GAP;
    }
  }
}

/** The last house takes the rest of the row, when that is too little for one more. */
function widthAt(z: number): number {
  // With 18 m left, a draw of 15 would leave less than NARROWEST, so the house takes all 18; a
  // draw of 12 stands and leaves 5.98 m. The last house then ends exactly at END, and the step
  // past it stops the loop.
  const w = uniform(7, 16);
  return z + w + GAP > END - NARROWEST ? END - z : w;
}

/**
 * The plan comes first, since the block, the plinth and the upper floors must all leave room for
 * the same entrance and blade. The stairs' column is chosen once, before the storeys, so that no
 * air conditioner lands behind them.
 */
function build(site: Site, street: Street, b: Building): void {
  const front = planFront(b, street);
  solid(site, b, front);
  joint(site, b);
  foot(site, b, front);
  shopFront(site, street, b, front);
  const stairs = escapeColumn(b, front);
  for (let floor = 0; floor < b.floors; floor++) storey(site, b, front, floor, stairs);
  if (stairs !== null) fireEscape(site, b, stairs);
  cornice(site, b);
  roof(site, b);
}

// ---- the block

function solid({ W }: Site, { side, z, h, d, color }: Building, { entrance }: Front): void {
  const x = (near: number, far: number): Span => [before(side, -near), before(side, -far)];
  if (!entrance) {
    block(W, x(0, d), [0, h], z, color);
    return;
  }
  // Only the front layer, RECESS.deep thick, is split around the entrance: a piece on each side,
  // one above and a raised floor. The block behind stays whole, so the doorway is a niche and
  // leads nowhere.
  const wall = x(0, RECESS.deep);
  block(W, wall, [0, h], [z[0], entrance[0]], color);
  block(W, wall, [0, h], [entrance[1], z[1]], color);
  block(W, wall, [RECESS.high, h], entrance, color);
  block(W, wall, [0, WALK], entrance, 0x9a9c9b);
  block(W, x(RECESS.deep, d), [0, h], z, color);
}

/** Or one would see the sky between two houses in passing. */
function joint(site: Site, { side, z, h }: Building): void {
  // Each house closes the gap at its northern end, set back 0.2 m from the facade.
  onFront(site, side, [-0.3, -0.2], [0, h], [z[1], z[1] + GAP], 0x3a3b3c);
}

function foot(site: Site, b: Building, { entrance }: Front): void {
  const { side, z } = b;
  const plinth = (along: Span) => onFront(site, side, [0, 0.06], [0, 0.5], along, 0x8f9397);
  if (entrance) {
    plinth([z[0], entrance[0]]);
    plinth([entrance[1], z[1]]);
  } else plinth(z);
  const dark = shade(b, 0.88);
  onFront(site, side, [0, 0.14], [0, 3.3], [z[0], z[0] + 0.6], dark);
  onFront(site, side, [0, 0.14], [0, 3.3], [z[1] - 0.6, z[1]], dark);
}

// ---- above the shop

/** Middles of its windows. */
function columns({ z, w }: Building): number[] {
  // Half a metre stays free at both ends. A house 10 m wide has 9 / 2.3, so 3 columns, each 3 m
  // wide, with middles 2, 5 and 8 m from its southern end.
  const count = Math.max(1, Math.floor((w - 1) / 2.3));
  const wide = (w - 1) / count;
  return Array.from({ length: count }, (_, i) => z[0] + 0.5 + wide * (i + 0.5));
}

/**
 * Null means no stairs: too few floors, no luck, or no column that clears the house's ends and the
 * blade. A platform reaches 1.3 m to each side of its column, hence the 1.45.
 */
function escapeColumn(b: Building, { blade }: Front): number | null {
  if (b.floors < 2 || !chance(0.4)) return null;
  const fits = columns(b).filter((z) => {
    const inside = z - 1.45 > b.z[0] + 0.05 && z + 1.45 < b.z[1] - 0.05;
    return inside && (blade === null || Math.abs(z - blade) > 1.75);
  });
  return fits.length > 0 ? oneOf(fits) : null;
}

function storey(site: Site, b: Building, { blade }: Front, floor: number, stairs: number | null): void {
  const y = GROUND + STOREY * floor;
  onFront(site, b.side, [0, 0.09], about(y, 0.14), b.z, TRIM);
  const dark = shade(b, 0.82);
  for (const z of columns(b)) {
    window(site, b.side, y, z, dark);
    // Compared exactly, which works because columns() gives the same numbers for the same house
    // each time. The blade matters on the lowest of these floors alone.
    const free = z !== stairs && (floor > 0 || blade === null || Math.abs(z - blade) > 0.8);
    // The unit is 0.38 high, so its top at y + 0.71 meets the underside of the sill.
    if (free && chance(0.16)) airConditioner(site, b.side, y + 0.52, z);
  }
}

/** Its glass lies behind the frame. */
function window(site: Site, side: Side, y: number, z: number, lintel: Color): void {
  const part = (out: Span, up: Span, along: Span, color: number | Color) =>
    onFront(site, side, out, up, along, color);
  const middle = y + 1.55;
  for (const end of [-1, 1]) {
    // The inner edge lies at 0.5675 - 0.0425 = 0.525, half the glass's width of 1.05, so frame and
    // pane meet without a slit. The bars above and below do the same at 0.725.
    part([0, 0.07], about(middle, 1.62), about(z + 0.5675 * end, 0.085), TRIM);
    part([0, 0.07], about(middle + 0.7675 * end, 0.085), about(z, 1.05), TRIM);
  }
  pane(site, side, 0.02, about(middle, 1.45), about(z, 1.05));
  // A blind hangs from the glass's upper edge, 1.55 + 0.725 = 2.275 above the floor line, and lies
  // just before the pane.
  if (chance(0.3)) part([0.02, 0.028], [y + 2.275 - uniform(0.5, 1.2), y + 2.275], about(z, 1), BLIND);
  part([0.02, 0.05], about(middle, 1.45), about(z, 0.04), TRIM);
  part([0.02, 0.055], about(y + 1.75, 0.05), about(z, 1.05), TRIM);
  part([0, 0.14], about(y + 0.74, 0.06), about(z, 1.34), TRIM);
  part([0, 0.1], about(y + 2.42, 0.16), about(z, 1.4), lintel);
}

function airConditioner(site: Site, side: Side, y: number, z: number): void {
  onFront(site, side, [0.03, 0.53], about(y, 0.38), about(z, 0.62), 0xd5d7d8);
  for (let i = -3; i <= 3; i++)
    onFront(site, side, [0.53, 0.535], about(y + 0.045 * i, 0.014), about(z, 0.5), 0x85898c);
  for (const end of [-0.24, 0.24])
    onFront(site, side, [0, 0.4], about(y - 0.21, 0.03), about(z + end, 0.03), 0x6b7074);
}

// ---- the top

function cornice(site: Site, b: Building): void {
  const { side, h } = b;
  const [z, w] = [(b.z[0] + b.z[1]) / 2, b.w];
  onFront(site, side, about(0.12, 0.36), about(h - 0.1, 0.18), about(z, w + 0.12), TRIM);
  // Wider by GAP, so it reaches halfway into the joint on both sides.
  onFront(site, side, about(0.08, 0.22), about(h - 0.3, 0.1), about(z, w + GAP), shade(b, 0.85));
  onFront(site, side, about(0.1, 0.32), about(h + 0.08, 0.16), about(z, w + 0.1), TRIM);
}

function roof({ things: k }: Site, { side, z, w, h, d, floors }: Building): void {
  if (chance(0.5)) {
    k.box(1.2, 0.9, 1.6, 0x9ea3a7, before(side, -0.5 * d), h + 0.45, z[0] + w * uniform(0.3, 0.7));
  }
  if (floors < 2 || !chance(0.3)) return;
  const [x, middle] = [before(side, -0.6 * d), z[0] + w / 2];
  // Everything stacks from h: legs up to 1.6, the drum from 1.6 to 3.6, the cone from 3.6 to 4.3.
  // Change one height and the middles above it must move too.
  for (const dx of [-0.8, 0.8])
    for (const dz of [-0.8, 0.8]) k.box(0.1, 1.6, 0.1, 0x5a4a3a, x + dx, h + 0.8, middle + dz);
  k.cyl(1.1, 2, 0x7a5f45, x, h + 2.6, middle, 0, 0, 0, 20);
  k.cone(1.15, 0.1, 0.7, 0x5e4a38, x, h + 3.95, middle, 0, 0, 0, 20);
}
