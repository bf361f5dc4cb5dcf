// compass.ts: the page that shows where the nose points and where the aircraft really goes.

import { arc, DEGREES, INK, KNOTS, line, MIDDLE, page, to, wrapped, write } from './page';

const [CX, CY, R] = [128, 190, 150]; // px
const HALF = 54; // degrees of the arc to each side
const TICKS = 60; // degrees ahead that have ticks, to each side

export const compass = page(
  (st) => ({
    heading: to(0.2, wrapped(st.hdg * DEGREES)),
    track: to(0.005, st.trk), // rad
    gs: Math.round(st.gs * KNOTS),
    tas: Math.round(st.tas * KNOTS),
  }),
  (pen, { heading, track, gs, tas }) => {
    const up = -Math.PI / 2;
    arc(pen, INK.white, 2, [CX, CY, R], up - HALF / DEGREES, up + HALF / DEGREES);
    for (let at = 5 * Math.floor(heading / 5) - TICKS; at <= heading + TICKS; at += 5) {
      const angle = (at - heading) / DEGREES;
      const point = (r: number) => [CX + r * Math.sin(angle), CY - r * Math.cos(angle)] as const;
      line(pen, INK.white, 1, point(R), point(R - (at % 10 === 0 ? 10 : 5)));
      if (at % 30 === 0) write(pen, String(wrapped(at) / 10), point(R - 22), 11, INK.white, MIDDLE);
    }
    pen.fillStyle = INK.yellow;
    pen.fillRect(CX - 2, CY - R - 4, 4, 14);
    line(pen, INK.magenta, 2, [CX, CY], [CX - 120 * Math.sin(track), CY - 120 * Math.cos(track)]);
    line(pen, INK.yellow, 3, [CX - 14, CY], [CX + 14, CY]);
    line(pen, INK.yellow, 3, [CX, CY - 8], [CX, CY + 14]);
    write(pen, `GS ${gs} TAS ${tas}`, [6, 6], 10, INK.white);
  },
);
