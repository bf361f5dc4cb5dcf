// cover.ts: what people hide behind in the rooms: crates, tables, cabinets, couches, chairs, drums and tyres.

import { oneOf, uniform } from '../../../core/random';
import type { FloorPoint } from '../../course';
import { about } from '../blocks';
import type { Cover, CoverKind, Mattress } from './furnishing';
import { LUMBER, PLY, plyBox, type Site, stud } from './site';

/**
 * Where things stand is already settled in the layout; here they are only built. Colours and the
 * yaw of chairs are drawn at this point, so they are no part of the layout.
 */
export function buildCover(site: Site): void {
  for (const cover of site.house.cover) BUILD[cover.kind](site, cover);
  for (const mattress of site.house.mattresses) layMattress(site, mattress);
}

/**
 * One builder for each kind. The Record type makes a new CoverKind fail to compile until it has
 * one here. Sizes arrive as ex and ez with any quarter turn already applied, so builders needn't
 * rotate their boxes.
 */
const BUILD: Record<CoverKind, (site: Site, cover: Cover) => void> = {
  crate(site, { x, z, ex, ez }) {
    const color = oneOf(PLY);
    plyBox(site, about(x, ex), [0, 1], about(z, ez), color);
    for (const sx of [-1, 1]) {
      for (const sz of [-1, 1]) {
        // The posts' middles are 0.02 m in from the corner and the posts 0.05 m thick, so 5 mm of
        // each stands out of the plywood.
        const [px, pz] = [x + sx * (ex / 2 - 0.02), z + sz * (ez / 2 - 0.02)];
        site.marked.box(0.05, 1, 0.05, LUMBER, px, 0.5, pz);
      }
    }
    // The lid's top at 1.02 m is the height that spotsOn in furnishing.ts gives for things on a
    // crate. Move one and the other must follow.
    const lid = [about(x, ex + 0.02), [1, 1.02], about(z, ez + 0.02)] as const;
    site.marked.beam(...lid, toneAfter(color, 2));
  },

  table(site, { x, z, ex, ez }) {
    // From 0.745 to 0.775 m: the sawhorses' beams end at the lower height, and spotsOn lays things
    // at the upper one.
    plyBox(site, about(x, ex), about(0.76, 0.03), about(z, ez), oneOf(PLY));
    const turned = ez > ex;
    const [long, short] = turned ? [ez, ex] : [ex, ez];
    // On a table of 1.5 by 0.75 m the sawhorses stand 0.55 m to either side of the middle and are
    // 0.7 m long, so they stay under the top.
    for (const end of [-1, 1]) sawhorse(site, { x, z }, turned, end * (long / 2 - 0.2), short - 0.05);
  },

  cabinet(site, { x, z, ex, ez }) {
    plyBox(site, about(x, ex), [0, 1.9], about(z, ez), oneOf(PLY));
    site.marked.beam(about(x, ex + 0.03), about(1.92, 0.04), about(z, ez + 0.03), LUMBER);
  },

  couch(site, { x, z, ex, ez, turned, back }) {
    const color = oneOf(PLY);
    plyBox(site, about(x, ex), [0, 0.45], about(z, ez), color);
    const thick = 0.2; // m
    // Puts the back's outer face flush with the seat's edge. With a depth of 0.85 m it is 0.425 -
    // 0.1 = 0.325 m off the middle, to the side that `back` names.
    const off = back * ((turned ? ex : ez) / 2 - thick / 2);
    const spans = turned
      ? ([about(x + off, thick), about(z, ez)] as const)
      : ([about(x, ex), about(z + off, thick)] as const);
    plyBox(site, spans[0], about(0.62, 0.4), spans[1], toneAfter(color, 1));
  },

  chair: foldingChair,

  drum({ W, marked }, { x, z, ex, ez }) {
    // The hidden box is square, as wide as the footprint, while the drum drawn in it is round. The
    // top hoop ends at 0.895 m, where spotsOn lays things.
    W._box(x, 0.45, z, ex, 0.9, ez, 0, { hidden: true });
    marked.cyl(0.29, 0.88, 0x2a5aa8, x, 0.44, z, 0, 0, 0, 16);
    for (const y of [0.3, 0.6, 0.88]) marked.cyl(0.3, 0.03, 0x24508f, x, y, z, 0, 0, 0, 16);
  },

  tires({ W, marked }, { x, z, ex, ez }) {
    W._box(x, 0.36, z, ex, 0.72, ez, 0, { hidden: true });
    for (const y of [0.12, 0.355, 0.59]) marked.torus(0.27, 0.1, 0x1d1e20, x, y, z, Math.PI / 2);
  },
};

/**
 * Steps n tones on through PLY and starts again after the last. The colour has to be one of PLY's,
 * or indexOf gives -1 and the count starts before the list.
 */
const toneAfter = (color: number, n: number): number => PLY[(PLY.indexOf(color) + n) % PLY.length];

const LEGS = { top: 0.7, apart: 0.12, lean: 0.08 }; // m: the feet stand so far on either side of the beam

/** A beam `long` m across a table on two pairs of legs, `u` m from its middle: along Z when it is `turned`, or X. */
function sawhorse({ marked }: Site, { x, z }: FloorPoint, turned: boolean, u: number, long: number): void {
  // Lets the rest be written once for both directions: `along` follows the table's length,
  // `across` its width, and `turned` swaps which of them is X.
  const at = (along: number, y: number, across: number) =>
    turned ? ([x + across, y, z + along] as const) : ([x + along, y, z + across] as const);
  const { top, apart, lean } = LEGS;
  marked.box(turned ? long : 0.09, 0.05, turned ? 0.09 : long, LUMBER, ...at(u, top + 0.02, 0));
  for (const end of [-1, 1]) {
    for (const side of [-1, 1]) {
      // The feet spread along the table, 0.12 m to either side of the beam, and stand under its
      // very ends; the tops meet 0.08 m further in. So the legs lean both ways.
      stud(marked, at(u + side * apart, 0, (end * long) / 2), at(u, top, end * (long / 2 - lean)));
    }
  }
}

/** Its own frame: `l` to its left, `f` ahead. */
function foldingChair({ W, marked }: Site, { x, z }: Cover): void {
  // This box stays square to the axes whatever the yaw. Its diagonal is about 0.62 m, within the
  // 0.66 m that furnishing.ts keeps free for a chair.
  W._box(x, 0.42, z, 0.44, 0.84, 0.44, 0, { hidden: true });
  const yaw = uniform(-Math.PI, Math.PI);
  const [s, c] = [Math.sin(yaw), Math.cos(yaw)];
  // Turns the chair's own frame into the world's, in the same sense as the yaw given to the boxes.
  // At yaw 0, `l` is X and `f` is Z; at a quarter turn `f` points along +X.
  const at = (l: number, y: number, f: number) => [x + l * c + f * s, y, z - l * s + f * c] as const;
  const tube = (from: ReturnType<typeof at>, to: ReturnType<typeof at>, thick: number) =>
    marked.seg(...from, ...to, thick, 0x4a4f55);
  const fabric = 0x6d5a44;
  marked.rbox(0.42, 0.03, 0.4, 0.012, fabric, ...at(0, 0.46, 0.02), 0, yaw, 0);
  marked.rbox(0.4, 0.2, 0.025, 0.01, fabric, ...at(0, 0.78, -0.2), -0.12, yaw, 0);
  for (const side of [-1, 1]) {
    tube(at(0.19 * side, 0, 0.24), at(0.19 * side, 0.45, 0.18), 0.02);
    tube(at(0.2 * side, 0, -0.26), at(0.2 * side, 0.9, -0.22), 0.02);
    tube(at(0.195 * side, 0.44, -0.18), at(0.195 * side, 0.44, 0.2), 0.018);
  }
  for (const f of [0.21, -0.245]) tube(at(-0.19, 0.12, f), at(0.19, 0.12, f), 0.016);
}

function layMattress({ marked }: Site, { x, z, turned }: Mattress): void {
  // Only a picture, with no box in W, so it stops nobody. The size of 1.9 by 0.9 m matches the
  // half sizes in placeMattress.
  marked.rbox(1.9, 0.14, 0.9, 0.05, 0x7d8994, x, 0.07, z, 0, turned ? Math.PI / 2 : 0, 0);
}
