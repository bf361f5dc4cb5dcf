// cabin-display.ts: the page of the cabin's air.

import { FEET, INK, page, to, write } from './page';

/**
 * Shows the cabin's pressure difference, climb and altitude, with temperature and weight below.
 * The first function rounds the flight's values and the second draws from these alone, so a change
 * too small to alter them causes no new drawing.
 */
const PSI = 0.145; // in 1 kPa
const FAST = 2000; // ft a minute
const TOO_HIGH = 9550; // ft

export const cabinDisplay = page(
  (st) => ({
    dp: (st.dp * PSI).toFixed(1),
    climb: to(50, st.cabVs * FEET * 60),
    height: to(50, st.cabAlt * FEET),
    tat: Math.round(st.tat),
    gw: Math.round(st.gw),
  }),
  (pen, { dp, climb, height, tat, gw }) => {
    write(pen, 'CAB PRESS', [128, 8], 12, INK.white, ['center', 'top']);
    // Colours follow the rounded values: a dP of -0.3 kPa becomes "-0.0", which is not below 0 and
    // stays green.
    const rows = [
      { title: 'dP PSI', value: dp, color: Number(dp) < 0 ? INK.amber : INK.green },
      { title: 'CAB V/S FT/MIN', value: climb, color: Math.abs(climb) > FAST ? INK.amber : INK.green },
      { title: 'CAB ALT FT', value: height, color: height > TOO_HIGH ? INK.red : INK.green },
    ];
    rows.forEach(({ title, value, color }, i) => {
      const y = 50 + 54 * i;
      write(pen, title, [10, y], 11, INK.white);
      write(pen, String(value), [30, y + 16], 22, color);
    });
    write(pen, `TAT ${tat}C`, [10, 232], 11, INK.white);
    write(pen, `GW ${gw}`, [140, 232], 11, INK.white);
  },
);
