// tape.ts: a scale that runs past the value it shows: speed on the left of the flight display, height on its right.

import type { Pen } from '../../core/drawn-texture';
import { INK, line, MIDDLE, write } from './page';

export interface Tape {
  x: number; // px
  scale: number; // px for each unit
  tick: number; // units between two ticks,
  label: number; // and between two that have a number
  per: number; // units that the numbers count in
  side: 'left' | 'right'; // where the ticks are
}

export const [TOP, WIDTH, HEIGHT] = [34, 42, 168]; // px
const MIDST = TOP + HEIGHT / 2;
const BOX = 18; // px

/** `now`: the value as it is written in the middle. */
export function drawTape(pen: Pen, tape: Tape, value: number, now: string, color: string): void {
  const { x, scale, tick } = tape;
  pen.save();
  pen.beginPath();
  pen.rect(x, TOP, WIDTH, HEIGHT);
  pen.clip();
  pen.fillStyle = '#3b3f45';
  pen.fillRect(x, TOP, WIDTH, HEIGHT);
  const seen = HEIGHT / 2 / scale;
  for (let n = Math.floor((value - seen) / tick); n * tick <= value + seen; n++) {
    drawTick(pen, tape, n * tick, MIDST + (value - n * tick) * scale);
  }
  pen.fillStyle = '#000';
  pen.fillRect(x, MIDST - BOX / 2, WIDTH, BOX);
  pen.strokeStyle = INK.yellow;
  pen.lineWidth = 1.5;
  pen.strokeRect(x, MIDST - BOX / 2, WIDTH, BOX);
  write(pen, now, [x + WIDTH / 2, MIDST], 12, color, MIDDLE);
  pen.restore();
}

function drawTick(pen: Pen, { x, label, per, side }: Tape, value: number, y: number): void {
  const isNamed = value % label === 0;
  const length = isNamed ? 10 : 5;
  const [edge, far, inwards] = side === 'right' ? [x + WIDTH, x, 1] : [x, x + WIDTH, -1];
  line(pen, INK.white, 1, [edge, y], [edge - inwards * length, y]);
  if (!isNamed || value < 0) return;
  const align = side === 'right' ? 'left' : 'right';
  write(pen, String(value / per), [far + 2 * inwards, y], 11, INK.white, [align, 'middle']);
}
