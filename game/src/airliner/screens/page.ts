// page.ts: what all pages of the cockpit's screens share: their size, their colours, their letters, and that only what
// has changed is drawn.

import type { Pen } from '../../core/drawn-texture';
import type { FlightData } from '../records';

export const SIZE = 256; // px

/** Colours have a meaning. */
export const INK = {
  green: '#3ef06a', // as it should be
  amber: '#ffb21e', // caution
  red: '#ff3328', // warning
  white: '#f2f2ee', // scales and titles
  cyan: '#3fe0ff', // what to do
  magenta: '#ff4fe0', // the way over the ground
  yellow: '#ffe23a', // the aircraft
};

export const KNOTS = 1.94384; // in 1 m/s
export const FEET = 3.28084; // in 1 m
export const DEGREES = 57.3; // in 1 rad

/** What a page shows now. */
export interface View {
  key: string; // the same for the same picture
  draw(pen: Pen): void;
}

export type Page = (st: FlightData) => View;

/** `read` takes from the flight what is shown, no finer than it can be seen; `draw` knows nothing else. */
export function page<V>(read: (st: FlightData) => V, draw: (pen: Pen, view: V) => void): Page {
  return (st) => {
    const view = read(st);
    return { key: JSON.stringify(view), draw: (pen) => draw(pen, view) };
  };
}

/** To the nearest multiple of a step. */
export const to = (step: number, value: number): number => Math.round(value / step) * step;

/** In degrees, 0 up to 360. */
export const wrapped = (angle: number): number => ((angle % 360) + 360) % 360;

/** `from`: the text's corner or middle that is at (x, y). */
export function write(
  pen: Pen,
  text: string,
  [x, y]: readonly [x: number, y: number],
  px: number,
  color: string,
  from: readonly [CanvasTextAlign, CanvasTextBaseline] = ['left', 'top'],
): void {
  pen.font = `600 ${px}px monospace`;
  pen.fillStyle = color;
  [pen.textAlign, pen.textBaseline] = from;
  pen.fillText(text, x, y);
}

export const MIDDLE = ['center', 'middle'] as const;

export function line(pen: Pen, color: string, width: number, ...points: (readonly [number, number])[]): void {
  pen.strokeStyle = color;
  pen.lineWidth = width;
  pen.beginPath();
  for (const [x, y] of points) pen.lineTo(x, y);
  pen.stroke();
}

export function arc(
  pen: Pen,
  color: string,
  width: number,
  [x, y, r]: readonly [x: number, y: number, r: number],
  from: number,
  to: number,
): void {
  pen.strokeStyle = color;
  pen.lineWidth = width;
  pen.beginPath();
  pen.arc(x, y, r, from, to);
  pen.stroke();
}

export function fillShape(pen: Pen, color: string, ...corners: (readonly [number, number])[]): void {
  pen.fillStyle = color;
  pen.beginPath();
  for (const [x, y] of corners) pen.lineTo(x, y);
  pen.fill();
}
