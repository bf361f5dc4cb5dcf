// vest.ts: the player's own vest from the side: the bullet that comes, the three layers, and the body behind them.

import type { CustomVest, VestMat } from '../../../core/custom';
import { VEST_SPEC } from '../../../core/custom-stats';
import { congruential } from '../../../core/random';
import { t } from '../../../core/text';
import { C } from '../../theme';
import { box, d1, disc, leader, line, outlined } from './pen';

/**
 * Draws the vest's layers from left to right as SVG markup, between an incoming bullet and the
 * body. vestSVG carries `x` through the layers: each one takes its thickness from VEST_SPEC, gets
 * its texture, number and leader, and moves `x` on for the next, until `body` takes what is left.
 * The order of `layers` is therefore the order from the outside in, and a change in one thickness
 * shifts all that lies behind it.
 */
const FILL: Readonly<Record<VestMat, string>> = {
  kevlar: '#c9a227',
  ceramic: '#d8d2c2',
  steel: '#6b7076',
  foam: '#2e3033',
};
const Y0 = 26;
const Y1 = 128;
/**
 * Halfway between Y0 and Y1, so the shot meets the middle of the layers. It has to move with them.
 */
const MY = 77;
const FIRST = 150; // the outer layer's face
const MM = 3.2;
/**
 * The centres of three equal columns in a picture 420 wide, each 140. A leader ends above the
 * tiles of its own layer only while the page lays these out in three equal columns too.
 */
const COLUMNS = [70, 210, 350]; // of the controls below

export function vestSVG({ layers }: CustomVest): string {
  let x = FIRST;
  let marks = incoming();
  layers.forEach((mat, i) => {
    const wide = VEST_SPEC[mat].mm * MM;
    const middle = x + wide / 2;
    marks += box(x, Y0, wide, Y1 - Y0, `fill="${FILL[mat]}" ${outlined(C.white, 1, 0.55)}`);
    marks += texture(mat, x, wide, i);
    marks += words(String(i + 1), middle, Y0 - 6, 10, C.white, 'text-anchor="middle"');
    marks += leader([
      [middle, Y1],
      [middle, Y1 + 10],
      [COLUMNS[i], Y1 + 40],
      [COLUMNS[i], 196],
    ]);
    // One unit of gap keeps the outlines of neighbouring layers apart.
    x += wide + 1;
  });
  return marks + body(x + 3);
}

const words = (text: string, x: number, y: number, size: number, color: string, more: string) =>
  `<text x="${d1(x)}" y="${d1(y)}" font-size="${size}" fill="${color}" font-family="${C.font}" ${more}>${text}</text>`;

function incoming(): string {
  const nose = `M28 ${MY - 7}H48C56 ${MY - 7} 62 ${MY - 3} 62 ${MY}C62 ${MY + 3} 56 ${MY + 7} 48 ${MY + 7}H28Z`;
  const end = FIRST - 6;
  return (
    `<path d="${nose}" fill="#b87333" ${outlined(C.white, 1, 0.5)}/>` +
    line(66, MY, end, MY, `${outlined(C.white, 1, 0.5)} stroke-dasharray="5 4"`) +
    `<path d="M${end - 7} ${MY - 5}L${end} ${MY}L${end - 7} ${MY + 5}" fill="none" ${outlined(C.white, 1, 0.6)}/>` +
    words(t('cu.shot').toUpperCase(), 28, MY - 15, 9, C.grey, 'letter-spacing="1.2"')
  );
}

function texture(mat: VestMat, x: number, wide: number, i: number): string {
  let marks = '';
  if (mat === 'kevlar') {
    for (let y = Y0 + 3; y < Y1 - 3; y += 5) marks += line(x, y, x + wide, y + 2.5, outlined('#7a6418', 0.8));
  } else if (mat === 'ceramic') {
    for (let y = Y0 + 14; y < Y1; y += 14) marks += line(x, y, x + wide, y, outlined('#8d877a'));
  } else if (mat === 'steel') {
    marks += line(x + 0.3 * wide, Y0 + 2, x + 0.3 * wide, Y1 - 2, outlined('#c8ccd0', 1, 0.6));
  } else {
    // The place of the layer is part of the seed, 13, 20 or 27, so two layers of foam do not show
    // the same bubbles.
    const r = congruential(13 + 7 * i);
    for (let n = 0; n < 40; n++) {
      const px = x + 2 + r() * (wide - 4);
      marks += disc(px, Y0 + 2 + r() * (Y1 - Y0 - 4), 1.1, 'fill="#55585c"');
    }
  }
  return marks;
}

function body(x: number): string {
  // The right edge stays at 403, so thicker layers leave a narrower body and its label moves with
  // the middle.
  const wide = 403 - x;
  return (
    box(x, Y0 - 6, wide, Y1 - Y0 + 12, `fill="#2a1a1c" ${outlined(C.white, 1, 0.3)}`) +
    words(
      t('cu.body').toUpperCase(),
      x + wide / 2,
      MY + 4,
      10,
      C.grey,
      'letter-spacing="1.5" text-anchor="middle"',
    )
  );
}
