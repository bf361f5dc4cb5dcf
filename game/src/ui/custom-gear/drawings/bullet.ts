// bullet.ts: the player's own bullet in three cartridges, their upper halves cut open.

import { type Charge, type CustomBullet, TIP_IDS, TIP_MATS } from '../../../core/custom';
import { congruential } from '../../../core/random';
import { C } from '../../theme';
import { BRASS, BRASS_D, box, d1, disc, leaders, line, outlined, type Spot, shape, VOID } from './pen';

/**
 * Turns one bullet design into SVG markup for three cartridges: a straight pistol case, a necked
 * rifle case and a shotgun shell. Each drawing is laid out leftwards from the shared line RIM and
 * split along its axis `cy`, with the lower half whole and the upper half open. It comes back as
 * marks plus two spots, one on the projectile and one in the powder, and bulletSVG hangs the
 * leaders on those spots. The order of the marks matters, because SVG paints later elements over
 * earlier ones. The seeds are fixed, so equal designs give equal pictures.
 */
const FILL: Readonly<Record<Charge, number>> = { low: 0.38, mid: 0.68, high: 0.97 };
const RIM = 352; // where all heads line up
const FAINT = (opacity: number, wide: number) => `fill="none" ${outlined(C.white, wide, opacity)}`;

interface Cartridge {
  cy: number;
  L: number; // of the case
  H: number; // its diameter
  tl: number; // the bullet, as far as it is seen
  th: number;
  pointed?: boolean; // from a necked case
  seed: number;
}

const PISTOL: Cartridge = { cy: 52, L: 61, H: 32, tl: 34, th: 29, seed: 11 };
const RIFLE: Cartridge = { cy: 132, L: 124, H: 36, tl: 54, th: 25, pointed: true, seed: 23 };

interface Drawn {
  marks: string;
  tip: Spot;
  powder: Spot;
}

/**
 * Tip spots run to a bus at x 22 and leave at the left edge, powder spots to one at 404 and leave
 * at 420, the width that Cutaway gives the picture. The leaders come last so that no case covers
 * them.
 */
export function bulletSVG(b: CustomBullet): string {
  const all = [cartridge(b, PISTOL), cartridge(b, RIFLE), shell(b)];
  return (
    all.map(({ marks }) => marks).join('') +
    leaders(
      all.map(({ tip }) => tip),
      22,
      0,
      150,
    ) +
    leaders(
      all.map(({ powder }) => powder),
      404,
      420,
      150,
    )
  );
}

/** Of an alloy of the player's own: denser is darker, harder is cooler. */
export function tipColor({ mat, dens, hard }: Pick<CustomBullet, 'mat' | 'dens' | 'hard'>): string {
  // The search both tests and narrows `mat`: a known id takes its fixed colour, and any other
  // value falls through to the mixture below.
  const preset = TIP_IDS.find((id) => id === mat);
  if (preset) return TIP_MATS[preset].colour;
  // Lightness falls from 0.85 at `dens` 0 to 0.3 at 1. With `dens` and `hard` both 0.5, `l` is
  // 0.575 and the result is rgb(138,139,141): hardness takes more from red than from green and
  // adds to blue.
  const l = 0.85 - 0.55 * dens;
  const part = (k: number) => Math.min(255, Math.round(255 * l * k));
  return `rgb(${part(1 - 0.12 * hard)},${part(0.97 - 0.04 * hard)},${part(0.9 + 0.12 * hard)})`;
}

/** Grains of black powder, or flakes of the smokeless one. */
export function grains(x0: number, x1: number, y0: number, y1: number, black: boolean, seed: number): string {
  const r = congruential(seed);
  // The count follows the area, so density stays the same while the charge changes. A low pistol
  // charge covers about 14.9 by 11.5 units, which gives 24 black grains or 15 flakes. A box turned
  // inside out gives none.
  const n = Math.max(0, Math.floor(((x1 - x0) * (y1 - y0)) / (black ? 7 : 11)));
  const [w, h, one, other] = black ? [1.6, 1.6, '#2a2a2a', '#4a4744'] : [2.6, 1.4, '#6f7a5e', '#8d967a'];
  let marks = '';
  // Each grain draws three numbers in a fixed order: x, y, colour. Grain `i` therefore keeps its
  // relative place in the box when `n` or the kind of powder changes.
  for (let i = 0; i < n; i++) {
    const x = x0 + r() * (x1 - x0 - 2);
    const y = y0 + r() * (y1 - y0 - 2);
    marks += box(x, y, w, h, `fill="${r() < 0.5 ? one : other}"`);
  }
  return marks;
}

function cartridge(b: CustomBullet, c: Cartridge): Drawn {
  const { cy, L, H, th, pointed, seed } = c;
  // The mouth of the case. The bullet sticks out to the left of it and its base sits a little to
  // the right.
  const x0 = RIM - L;
  const top = cy - H / 2;
  const inTop = top + 2.5;
  // Half the height of the case at its mouth. The rifle's is 14 against 18 at the body, which
  // leaves 1.5 units of brass beyond the bullet's radius of 12.5.
  const neck = pointed ? (th + 3) / 2 : H / 2;
  // A share of 1 would end the powder at x0 + 0.2 * L, where the shoulder starts, so it stays
  // clear of the bullet's base. The pistol's room is 41.8 units, of which a low charge fills 15.9.
  const pL = (0.8 * L - 7) * FILL[b.charge];
  const [x1, x2] = [x0 + 0.13 * L, x0 + 0.2 * L]; // of the shoulder
  /** Along the case from the head to the mouth, `s` -1 above and 1 below. */
  const side = (s: number, out: number, shoulder: number): Spot[] =>
    pointed
      ? [
          [x2, cy + s * out],
          [x1, cy + s * shoulder],
          [x0, cy + s * shoulder],
        ]
      : [[x0, cy + s * out]];
  // The inner wall from head to mouth. It bounds the dark hollow as it is, and the cut brass uses
  // it reversed: that outline runs out along the outer wall and has to come back along the inner
  // one, or it would cross itself.
  const inner = side(-1, H / 2 - 2.5, neck - 2.2);
  const brass = `fill="${BRASS}" stroke="${BRASS_D}"`;
  // Painted from the back: whole lower half, hollow, powder, cut wall, primer, bullet, and last
  // the line of the cut across them all.
  const marks = [
    shape([[RIM, cy], [RIM, cy + H / 2], ...side(1, H / 2, neck), [x0, cy]], `${brass} stroke-width="1"`),
    ...[1, 2, 3].map((k) => {
      const x = x0 + L * (0.25 + 0.17 * k);
      return line(x, cy + 2, x, cy + H / 2 - 1, outlined(BRASS_D, 0.5, 0.5));
    }),
    shape([[RIM - 7, cy], [RIM - 7, inTop], ...inner, [x0, cy]], `fill="${VOID}"`),
    grains(RIM - 7 - pL, RIM - 8, inTop + 1, cy - 1, b.powder === 'black', seed),
    shape(
      [
        [RIM - 7, cy],
        [RIM, cy],
        [RIM, top],
        ...side(-1, H / 2, neck),
        ...[...inner].reverse(),
        [RIM - 7, inTop],
      ],
      `${brass} stroke-width="0.8"`,
    ),
    primer(cy, 8),
    bullet(c, tipColor(b), x0),
    line(x0, cy, RIM, cy, outlined(C.white, 0.7, 0.55)),
  ];
  return {
    marks: marks.join(''),
    tip: [x0 - c.tl, cy],
    powder: [RIM - 7 - pL / 2, (inTop + cy) / 2],
  };
}

const primer = (cy: number, high: number) =>
  box(RIM - 4, cy - high / 2, 4, high, `fill="#c8c8c8" ${outlined('#6b6b6b', 0.6)}`);

/** Straight flanks, then a curve to the nose. */
function bullet({ cy, tl, th, pointed }: Cartridge, color: string, x0: number): string {
  const bx = x0 - tl;
  const r = th / 2;
  // `base` is how far the bullet reaches into the case, in units. The next three are shares of
  // `tl` measured from the nose, and `flat` is a share of the radius. With `c2` at 0 the last
  // control point stands straight above the nose, so the pistol's curve arrives upright and round;
  // the rifle's 0.05 makes it arrive at a slant, as a point.
  const [base, flank, c1, c2, flat] = pointed ? [10, 0.62, 0.3, 0.05, 0.3] : [8, 0.55, 0.15, 0, 0.45];
  const to = (s: number) =>
    `${d1(bx + c1 * tl)} ${d1(cy + s * r)} ${d1(bx + c2 * tl)} ${d1(cy + s * flat * r)}`;
  const [end, x] = [d1(x0 + base), d1(bx + flank * tl)];
  const nose = `${d1(bx)} ${d1(cy)}`;
  // The control points of `to(1)` in the opposite order, since the path runs back from the nose to
  // the flank here.
  const back = `${d1(bx + c2 * tl)} ${d1(cy + flat * r)} ${d1(bx + c1 * tl)} ${d1(cy + r)}`;
  return (
    `<path d="M${end} ${d1(cy - r)}L${x} ${d1(cy - r)}C${to(-1)} ${nose}C${back} ${x} ${d1(cy + r)}L${end} ${d1(cy + r)}Z" ` +
    `fill="${color}" ${outlined(C.white, 0.8, 0.5)}/>` +
    line(bx + 2, cy, x0 + 8, cy, outlined(C.white, 0.6, 0.18))
  );
}

// ---- the shotgun's shell

const HULL = '#8a1c1c';
const HULL_D = '#4e0f0f';
const SHOT = 6.4; // radius of a pellet

function shell(b: CustomBullet): Drawn {
  const cy = 236;
  // 224 is the hull's 194 plus the 30 of the brass head, so the two boxes meet at RIM - 30. Change
  // them together.
  const x0 = RIM - 224;
  const top = cy - 32;
  const pl = 46 * FILL[b.charge] + 8;
  // The wad lies 2 units in front of the powder, and a bigger charge pushes it towards the mouth.
  // That costs shot: `wad` is about 284.5 at a low charge, with ten columns of pellets, and 257.4
  // at a high one, with eight.
  const wad = RIM - 12 - pl - 30;
  const look = `fill="${tipColor(b)}" ${outlined(C.white, 0.6, 0.35)}`;
  const marks = [
    box(x0, cy, 194, 32, `fill="${HULL}" ${outlined(HULL_D)}`),
    ...Array.from({ length: 8 }, (_, i) => {
      const x = x0 + ((i + 1) * 194) / 9;
      return line(x, cy + 3, x, cy + 30, outlined(HULL_D, 0.6, 0.6));
    }),
    box(RIM - 30, cy, 30, 34, `fill="${BRASS}" ${outlined(BRASS_D)}`),
    box(x0, top, 224, 32, `fill="${VOID}"`),
    grains(RIM - 10 - pl, RIM - 11, top + 4, cy - 1, b.powder === 'black', 37),
    box(wad, top + 3, 30, 29, `fill="#5d5f63" ${outlined('#3a3b3e', 0.6)}`),
    ...pellets(x0 + 12 + SHOT, wad - 2 - SHOT, top + 3 + SHOT, cy - SHOT + 1).map(([x, y]) =>
      disc(x, y, SHOT, look),
    ),
    box(x0, top, 194, 3, `fill="${HULL}"`),
    box(RIM - 30, top - 2, 30, 4, `fill="${BRASS}"`),
    box(x0, top, 6, 32, 'fill="#6e1515"'),
    primer(cy, 10),
    `<path d="M${x0} ${cy}H${RIM}" ${FAINT(0.55, 0.7)}/>`,
  ];
  // The tip spot is the centre of the first pellet, x0 + 12 + SHOT and top + 3 + SHOT written out
  // as numbers. It has to follow when SHOT or the start of the grid changes.
  return { marks: marks.join(''), tip: [x0 + 18.4, top + 9.4], powder: [RIM - 10 - pl / 2, top + 16] };
}

function pellets(x0: number, x1: number, y0: number, y1: number): Spot[] {
  const all: Spot[] = [];
  // Steps of 2.05 radii leave a gap of 0.32 units between neighbours. The bounds are for centres,
  // which is why the caller takes a radius off each side; its height has room for two rows.
  for (let x = x0; x < x1; x += 2.05 * SHOT) for (let y = y0; y < y1; y += 2.05 * SHOT) all.push([x, y]);
  return all;
}
