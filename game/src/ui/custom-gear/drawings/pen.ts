// pen.ts: what the cutaways have in common. They are marks on a plane whose units are about a pixel, Y down. Every scatter
// has a seed of its own: nothing jumps while a slider moves.

import { C } from '../../theme';

const SVG = 'http://www.w3.org/2000/svg';

export const BRASS = '#b58a3c';
export const BRASS_D = '#7d5f27';
export const VOID = '#16171a';
const LEADER = 'rgba(242,242,242,0.75)';

export type Spot = readonly [x: number, y: number];

/** `marks` are written by our own drawings alone. */
export function picture(marks: string, width: number, height: number): SVGElement {
  const svg = document.createElementNS(SVG, 'svg');
  svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
  svg.innerHTML = marks;
  return svg;
}

/** One decimal. */
export const d1 = (x: number): string => x.toFixed(1);

export const line = (x0: number, y0: number, x1: number, y1: number, look: string): string =>
  `<path d="M${d1(x0)} ${d1(y0)}L${d1(x1)} ${d1(y1)}" fill="none" ${look}/>`;

export const box = (x: number, y: number, w: number, h: number, look: string): string =>
  `<rect x="${d1(x)}" y="${d1(y)}" width="${d1(w)}" height="${d1(h)}" ${look}/>`;

export const disc = (x: number, y: number, r: number, look: string): string =>
  `<circle cx="${d1(x)}" cy="${d1(y)}" r="${d1(r)}" ${look}/>`;

export const shape = (points: readonly Spot[], look: string): string =>
  `<path d="M${points.map(([x, y]) => `${d1(x)} ${d1(y)}`).join('L')}Z" ${look}/>`;

export const outlined = (color: string, wide = 1, opacity = 1): string =>
  `stroke="${color}" stroke-width="${wide}"${opacity < 1 ? ` stroke-opacity="${opacity}"` : ''}`;

/** From a part that a control changes: a red square, and a line to wherever that control stands. */
export function leader(points: readonly Spot[]): string {
  const [[x, y]] = points;
  const way = points.map(([px, py]) => `${d1(px)} ${d1(py)}`).join('L');
  return `<path d="M${way}" fill="none" ${outlined(LEADER)}/>${box(x - 2.5, y - 2.5, 5, 5, `fill="${C.red}"`)}`;
}

/** Several parts of one control: their lines meet at `bus` and leave the drawing together at `edge`. */
export function leaders(points: readonly Spot[], bus: number, edge: number, middle: number): string {
  const heights = [middle, ...points.map(([, y]) => y)];
  const [top, bottom] = [Math.min(...heights), Math.max(...heights)];
  return (
    points
      .map(([x, y]) =>
        leader([
          [x, y],
          [bus, y],
        ]),
      )
      .join('') +
    line(bus, top, bus, bottom, outlined(LEADER)) +
    line(bus, middle, edge, middle, outlined(LEADER))
  );
}
