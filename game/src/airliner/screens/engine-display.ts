// engine-display.ts: the page between the pilots: both engines, and below them what is wrong and what to do.

import type { Pen } from '../../core/drawn-texture';
import type { EngineData, WarningLine } from '../records';
import { arc, DEGREES, INK, line, MIDDLE, page, write } from './page';

/**
 * Draws the engines' dials side by side and, below a dividing line, the warnings in the order they
 * come. readDial reduces an engine's data to rounded figures, and drawDial works from these alone.
 * Dials find their place by index, so the first engine stands on the left.
 */
const DIALS = [64, 192]; // px, of their centres
const CY = 56;
const R = 34;
const FROM = 135 / DEGREES; // rad, lower left
const SWEEP = 243 / DEGREES;
const FULL = 1.1; // N1 at the end of the scale
const EGT = { hot: 900, tooHot: 950 }; // degrees C
const LIST = { top: 126, step: 13, bottom: 246 }; // px
const COLORS: Record<WarningLine['c'], string> = { r: INK.red, a: INK.amber, c: INK.cyan, g: INK.green };

type Dial = ReturnType<typeof readDial>;

const readDial = ({ n1, egt, state, fire }: EngineData) => ({
  n1: (100 * n1).toFixed(1),
  egt: Math.round(egt),
  state,
  fire,
});

/**
 * Only t and c are taken from a warning, so nothing else in it can cause a redraw.
 */
export const engineDisplay = page(
  (st) => ({ dials: st.eng.map(readDial), ecam: st.ecam.map(({ t, c }) => ({ t, c })) }),
  (pen, { dials, ecam }) => {
    dials.forEach((dial, i) => {
      drawDial(pen, dial, DIALS[i]);
    });
    write(pen, 'N1 %', [128, 40], 10, INK.white, MIDDLE);
    line(pen, 'rgba(242, 242, 238, 0.5)', 1, [4, 120], [252, 120]);
    ecam.forEach(({ t, c }, i) => {
      const y = LIST.top + LIST.step * i;
      // Ten lines fit: the tenth starts at 126 + 13 * 9 = 243, and an eleventh, at 256, is left
      // out.
      if (y <= LIST.bottom) write(pen, t, [6, y], 11, COLORS[c]);
    });
  },
);

function drawDial(pen: Pen, { n1, egt, state, fire }: Dial, cx: number): void {
  const runs = state === 'run';
  const color = runs ? INK.green : INK.amber;
  arc(pen, runs ? INK.white : INK.amber, 3, [cx, CY, R], FROM, FROM + SWEEP);
  // n1 is text in percent here: "99.0" gives 0.99 / 1.1, nine tenths of the sweep. Beyond 110 the
  // needle rests at the end.
  const angle = FROM + SWEEP * Math.min(1, Number(n1) / 100 / FULL);
  line(pen, color, 2, [cx, CY], [cx + 32 * Math.cos(angle), CY + 32 * Math.sin(angle)]);
  write(pen, state === 'destroyed' ? 'XX' : n1, [cx, CY + 26], 14, color, MIDDLE);
  const heat = egt > EGT.tooHot ? INK.red : egt > EGT.hot ? INK.amber : INK.green;
  write(pen, `EGT ${egt}`, [cx, CY + 46], 11, heat, MIDDLE);
  if (!fire) return;
  pen.fillStyle = INK.red;
  pen.fillRect(cx - 28, CY - 50, 56, 14);
  write(pen, 'FIRE', [cx, CY - 43], 10, '#000', MIDDLE);
}
