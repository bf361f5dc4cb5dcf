// grenade.ts: the player's own grenade, cut in half.

import type { CustomGrenade, Filler } from '../../../core/custom';
import { congruential } from '../../../core/random';
import { C } from '../../theme';
import { box, d1, disc, leader, line, outlined, type Spot, VOID } from './pen';

/**
 * Builds the section of a grenade as SVG markup from two choices, the share of the inside that the
 * core takes and the filler around it. Everything is placed about one centre, mostly through
 * `around`, which turns a radius and an angle into a spot. The parts are painted from the back:
 * the fuse first, so that the shell covers its foot, then shell, hollow, filler, core and the
 * leaders. The scatters start from fixed seeds and so repeat for equal input.
 */
const CX = 210;
const CY = 160;
const RO = 112; // the shell
const RI = 102; // and its inside

export function grenadeSVG({ core, filler }: CustomGrenade): string {
  const rc = RI * core;
  const out = CX + RO + 20;
  // Half a radian above the horizontal, as Y points down, and midway between core and wall, so the
  // right leader starts in the filler at any core size.
  const [fx, fy] = around((rc + RI) / 2, -0.5);
  return [
    fuse(),
    disc(CX, CY, RO, `fill="#3b4330" ${outlined(C.white, 1, 0.5)}`),
    disc(CX, CY, RI, `fill="${VOID}"`),
    notches(),
    fill(filler, rc),
    disc(CX, CY, rc, `fill="#b8913e" ${outlined(C.white, 1, 0.6)}`),
    specks(rc),
    box(CX - 3, CY - RI - 2, 6, RI - 0.3 * rc, 'fill="#9a9d9f" opacity="0.9"'),
    line(CX - RO - 6, CY, CX + RO + 6, CY, `${outlined(C.white, 1, 0.15)} stroke-dasharray="3 3"`),
    leader([
      [CX - 0.55 * rc, CY + 0.25 * rc],
      [CX - RO - 20, CY + 0.25 * rc],
      [CX - RO - 20, 150],
      [0, 150],
    ]),
    leader([
      [fx, fy],
      [out, fy],
      [out, 150],
      [420, 150],
    ]),
  ].join('');
}

const around = (r: number, angle: number): Spot => [CX + r * Math.cos(angle), CY + r * Math.sin(angle)];

/** With its lever and ring. */
function fuse(): string {
  const metal = `fill="#6c6f72" ${outlined('#3a3c3e')}`;
  const top = CY - RO;
  const lever = `M${CX + 12} ${top - 24}H${CX + 24}V${top + 30}`;
  return (
    box(CX - 9, top - 20, 18, 22, metal) +
    box(CX - 12, top - 28, 24, 8, metal) +
    `<path d="${lever}" fill="none" ${outlined('#9a9d9f', 4)}/>` +
    disc(CX - 22, top - 16, 8, `fill="none" ${outlined('#a4a7aa', 2)}`)
  );
}

function notches(): string {
  let marks = '';
  for (let i = 0; i < 36; i++) {
    // Steps of 10 degrees, 36 in all for the full turn.
    const angle = (i * Math.PI) / 18;
    marks += line(...around(RI, angle), ...around(RI + 5, angle), outlined('#262c1f', 1.2));
  }
  return marks;
}

/** Spread evenly over the ring around the core. */
function fill(filler: Filler, rc: number): string {
  // The ring less a margin on both sides. At a core of 0.5 it measures about 21287, enough to
  // reach either cap; at 0.92 it is about 717, for 13 pieces of scrap or 14 balls. A core that
  // leaves no ring gives an area of 0 or less and draws nothing.
  const area = Math.PI * ((RI - 3) ** 2 - (rc + 4) ** 2);
  if (filler === 'none' || area <= 0) return '';
  const r = congruential(91);
  const n = filler === 'nails' ? Math.min(220, Math.floor(area / 55)) : Math.min(240, Math.floor(area / 48));
  let marks = '';
  for (let i = 0; i < n; i++) {
    // The random number picks a squared radius, because area grows with the square. Picking the
    // radius itself would crowd the pieces around the core.
    const far = Math.sqrt((rc + 6) ** 2 + r() * ((RI - 5) ** 2 - (rc + 6) ** 2));
    const at = around(far, r() * 2 * Math.PI);
    marks += filler === 'nails' ? scrap(at, r) : disc(...at, 2.6, `fill="#222" ${outlined('#5a5a5a', 0.6)}`);
  }
  return marks;
}

function scrap([x, y]: Spot, r: () => number): string {
  if (r() >= 0.55) return box(x - 2, y - 1.5, 2.5 + r() * 2.5, 2 + r() * 2, 'fill="#7e8287"');
  // Half a turn covers all directions, since the line runs both ways from its centre.
  const angle = r() * Math.PI;
  const half = (5 + r() * 5) / 2;
  const [dx, dy] = [half * Math.cos(angle), half * Math.sin(angle)];
  return line(x - dx, y - dy, x + dx, y + dy, outlined('#a7abb0', 1.4));
}

function specks(rc: number): string {
  const r = congruential(7);
  let marks = '';
  // The cap of 160 is reached at a radius of about 59.3; below that the count shrinks with the
  // core's area.
  for (let i = Math.min(160, Math.floor(rc ** 2 / 22)); i > 0; i--) {
    const far = Math.sqrt(r()) * (rc - 2);
    const [x, y] = around(far, r() * 2 * Math.PI);
    marks += `<rect x="${d1(x - 1)}" y="${d1(y - 1)}" width="2" height="2" fill="#8a6a28"/>`;
  }
  return marks;
}
