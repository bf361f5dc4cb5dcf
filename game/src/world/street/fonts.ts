// fonts.ts: the faces of signs and handwriting, and text that is set to fit a box.

import { blankCanvas, type Pen } from '../../core/drawn-texture';

/** Families by key, the most preferred first. */
export const FONT: Readonly<Record<string, string | undefined>> = {
  sans: 'Arial, Helvetica, sans-serif',
  black: "'Arial Black', Arial, sans-serif",
  serif: "Georgia, 'Times New Roman', serif",
  cond: "'Arial Narrow', 'Helvetica Neue', Arial, sans-serif",
  mono: 'Menlo, Consolas, monospace',
};

/** Written with a whiteboard marker; for canvases and for panels of the page. */
export const HAND_FONT =
  "'Marker Felt', 'Chalkboard SE', 'Bradley Hand', 'Segoe Print', 'Comic Sans MS', 'HanziPen TC', 'Hannotate TC', " +
  "'Kaiti TC', BiauKai, cursive";

const SMALLEST = 6; // px

/**
 * Draws `text` centred on (cx, cy), as large as a box of mw x mh px holds it, and returns its size in px. `family` is a
 * key of `FONT` or a list of families; `track` the space between letters, as a share of the size.
 */
export function fitText(
  g: Pen,
  text: string,
  family: string,
  weight: number,
  cx: number,
  cy: number,
  mw: number,
  mh: number,
  track = 0,
): number {
  let size = Math.max(SMALLEST, Math.floor(mh));
  setFont(g, family, weight, size, track);
  const { width } = g.measureText(text);
  if (width > mw) {
    size = Math.max(SMALLEST, Math.floor((size * mw) / width));
    setFont(g, family, weight, size, track);
  }
  g.textAlign = 'center';
  g.textBaseline = 'middle';
  g.fillText(text, cx, cy + 0.04 * size);
  if ('letterSpacing' in g) g.letterSpacing = '0px';
  return size;
}

function setFont(g: Pen, family: string, weight: number, size: number, track: number): void {
  g.font = `${weight} ${size}px ${FONT[family] ?? family}`;
  if ('letterSpacing' in g) g.letterSpacing = `${Math.round(size * track)}px`;
}

const CAPITAL = 0.7; // of the size, how wide one is on average

let measure: Pen | null = null;

/** px of a text in a font string such as `700 20px Arial`. Without a page it is an estimate. */
export function textWidth(text: string, font: string): number {
  measure ??= blankCanvas(8, 8);
  if (!measure) return text.length * CAPITAL * Number.parseFloat(/[\d.]+(?=px)/.exec(font)?.[0] ?? '10');
  measure.font = font;
  return measure.measureText(text).width;
}
