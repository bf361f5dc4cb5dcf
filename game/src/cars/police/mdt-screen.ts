// mdt-screen.ts: one picture on a patrol car's laptop.

import { C } from '../../ui/theme';

export interface MdtContent {
  readonly title: string;
  readonly sub: string;
  readonly rows?: readonly (readonly [label: string, value: string, red?: boolean])[];
  /**
   * Null leaves the bar out; 0 still draws its empty frame.
   */
  readonly bar?: number | null; // 0..1
  readonly foot?: string;
  readonly alert?: string; // in place of the foot
}

const FAMILY = 'ui-monospace, Menlo, Consolas, monospace';
const WHITE = '#f2f2f2';
const GREY = '#9a9ea3';
const FIRST_ROW = 66; // px
const ROW = 30;

export function mdtScreen(
  ctx: CanvasRenderingContext2D,
  w: number,
  h: number,
  { title, sub, rows = [], bar = null, foot = '', alert = '' }: MdtContent,
): void {
  const fill = (color: string, x: number, y: number, width: number, height: number) => {
    ctx.fillStyle = color;
    ctx.fillRect(x, y, width, height);
  };
  const write = (
    text: string,
    x: number,
    y: number,
    font: string,
    color: string,
    align: CanvasTextAlign = 'left',
  ) => {
    ctx.font = `${font} ${FAMILY}`;
    ctx.fillStyle = color;
    ctx.textAlign = align;
    ctx.fillText(text, x, y);
  };
  // Each y below is thus the middle of its text: 19 in the heading's 38 px, h - 23 in the alert's
  // 46.
  ctx.textBaseline = 'middle';
  // Covers the whole last picture, so nothing of it shows through and the order of the steps is
  // that of the layers.
  fill('#0b0c0e', 0, 0, w, h);
  fill('#16181b', 0, 0, w, 38);
  fill(C.red, 0, 0, 6, 38);
  write(title || 'MDT', 16, 19, '700 17px', WHITE);
  write(sub, w - 12, 19, '700 17px', GREY, 'right');
  rows.forEach(([label, value, red], i) => {
    // The sixth row is at 66 + 30 * 5 = 216; with h = 320 the bar's frame starts at 250.
    const y = FIRST_ROW + ROW * i;
    write(label, 16, y, '600 14px', '#8b9096');
    write(value, 170, y, '700 17px', red ? C.red : WHITE);
  });
  if (bar !== null) {
    ctx.strokeStyle = '#3a3d42';
    ctx.lineWidth = 2;
    ctx.strokeRect(16, h - 70, w - 32, 14);
    // Inset by 2 px from the frame's line and clamped, so it can't run out of it: with w = 512,
    // 0.5 fills 238 of 476 px.
    fill(C.red, 18, h - 68, (w - 36) * Math.min(1, Math.max(0, bar)), 10);
  }
  if (alert) {
    fill(C.red, 0, h - 46, w, 46);
    write(alert, w / 2, h - 23, '800 20px', '#ffffff', 'center');
  } else if (foot) write(foot, 16, h - 24, '600 14px', GREY);
}
