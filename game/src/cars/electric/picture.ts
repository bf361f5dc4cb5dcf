// picture.ts: what the screen of an electric car shows to its driver, and the clock while nobody drives.

import type { Pen } from '../../core/drawn-texture';
import { t } from '../../core/text';
import { C } from '../../ui/theme';
import type { Car } from '../car';
import type { EvTech } from './ev-tech';

/**
 * The same proportion, 1.6 to 1, as WIDE by HIGH in screen.ts. Many positions below are plain
 * numbers meant for this size and must move along with it.
 */
export const PICTURE = { w: 800, h: 500 }; // px
export const OFF = '#050505';

/** px: the switch of the emergency brake. */
export const SWITCH = { x: 552, y: 70, w: 226, h: 300 };

/**
 * The first column is thus centred on 135 and the second on 400, the x values that the drawing
 * functions use as plain numbers.
 */
const COLUMNS = [270, 530]; // px, where the second and the third begin
const GEARS = { P: 57, R: 109, N: 161, D: 213 }; // px
const DARK = '#2a2b2d';
const EMPTY = 0.15; // charge from which on its bar is red

/**
 * Alignment and baseline are the caller's to set beforehand. Font and fill colour stay changed
 * afterwards.
 */
function write(
  pen: Pen,
  text: string,
  x: number,
  y: number,
  weight: number,
  size: number,
  colour: string,
): void {
  pen.font = `${weight} ${size}px ${C.font}`;
  pen.fillStyle = colour;
  pen.fillText(text, x, y);
}

/**
 * Local time with both parts padded to two digits, such as 07:05.
 */
export function drawClock(pen: Pen): void {
  const now = new Date();
  const two = (n: number) => String(n).padStart(2, '0');
  pen.fillStyle = OFF;
  pen.fillRect(0, 0, PICTURE.w, PICTURE.h);
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';
  write(pen, `${two(now.getHours())}:${two(now.getMinutes())}`, 400, 250, 600, 64, DARK);
}

/**
 * The background wipes the previous picture, so it goes first. The warning goes last because its
 * band, from 292 to 778 px, lies across the line at 530.
 */
export function drawDriving(pen: Pen, tech: EvTech): void {
  pen.fillStyle = '#0b0b0c';
  pen.fillRect(0, 0, PICTURE.w, PICTURE.h);
  pen.textAlign = 'center';
  pen.textBaseline = 'alphabetic';
  drawSpeed(pen, tech);
  // Set after drawSpeed, which leaves its own fill colour behind.
  pen.fillStyle = C.line;
  for (const x of COLUMNS) pen.fillRect(x, 0, 2, PICTURE.h);
  drawCar(pen, tech.car, 400, 215);
  drawSwitch(pen, tech.aeb);
  drawWarning(pen, tech);
}

function drawSpeed(pen: Pen, tech: EvTech): void {
  pen.fillStyle = '#121214';
  pen.fillRect(0, 0, COLUMNS[0], PICTURE.h);
  const gear = tech.gear();
  for (const [letter, x] of Object.entries(GEARS)) {
    write(pen, letter, x, 66, 700, 34, letter === gear ? C.white : '#45474b');
  }
  write(pen, String(tech.kmh), 135, 250, 700, 136, C.white);
  write(pen, 'km/h', 135, 290, 500, 24, C.grey);
  pen.textAlign = 'left';
  write(pen, `${t('ev.batt')} ${Math.round(100 * tech.batt)}%`, 30, 410, 500, 21, C.grey);
  // Back to centred, since drawSwitch and drawWarning rely on it without setting it themselves.
  pen.textAlign = 'center';
  pen.fillStyle = DARK;
  pen.fillRect(30, 424, 210, 10);
  // At exactly 0.15 the bar is still white.
  pen.fillStyle = tech.batt < EMPTY ? C.red : C.white;
  // The charge is a share of 1: 0.4 fills 84 of the 210 px, while the text above says 40%.
  pen.fillRect(30, 424, 210 * tech.batt, 10);
}

function drawSwitch(pen: Pen, on: boolean): void {
  const { x, y, w, h } = SWITCH;
  const middle = x + w / 2;
  pen.fillStyle = on ? '#1c0b0c' : '#151517';
  pen.fillRect(x, y, w, h);
  pen.strokeStyle = on ? C.red : '#3a3b3e';
  pen.lineWidth = 4;
  // Inset by half of the 4 px line, so that the frame ends flush with the filled area.
  pen.strokeRect(x + 2, y + 2, w - 4, h - 4);
  write(pen, t('ev.aeb'), middle, y + 0.45 * h, 700, 64, C.white);
  write(pen, t(on ? 'ev.on' : 'ev.off'), middle, y + 0.66 * h, 700, 34, on ? C.red : C.grey);
  write(pen, t('ev.key'), middle, y + h - 22, 500, 17, '#5a5c60');
}

function drawWarning(pen: Pen, { act, car }: EvTech): void {
  // A door that is off raises no warning here, although drawCar marks it. When `act` is set, its
  // text takes the place of the one about doors.
  if (!act && !car.doorSt.some(({ off, latched }) => !off && !latched)) return;
  pen.fillStyle = act ? C.red : '#2a1012';
  pen.fillRect(292, 426, 486, 48);
  write(pen, t(act ? 'ev.active' : 'ev.door'), 535, 459, 700, 24, C.white);
}

/** From above, nose up, with a red bar beside each door that doesn't shut it. */
function drawCar(pen: Pen, { doorSt, spec: { len } }: Car, x: number, y: number): void {
  // Whatever the car's length, it is drawn 230 px long, so m along it become px by / len * h. The
  // width doesn't follow the spec.
  const [w, h] = [92, 230]; // px
  const box = (left: number, top: number, wide: number, high: number, r: number) => {
    pen.beginPath();
    pen.roundRect(left, top, wide, high, r);
  };
  pen.strokeStyle = C.grey;
  pen.lineWidth = 3;
  box(x - w / 2, y - h / 2, w, h, 30);
  pen.stroke();
  pen.fillStyle = DARK;
  box(x - 36, y - 63, 72, 44, 8);
  pen.fill();
  box(x - 34, y + 49, 68, 30, 8);
  pen.fill();
  pen.fillStyle = C.red;
  for (const { d, off, latched } of doorSt) {
    if (latched && !off) continue;
    // With a car of 4.6 m, half a door of 0.5 m gives 25 px and so a bar of 50. However short the
    // door, its bar is at least 24 px long.
    const half = Math.max(12, (d.box.h[2] / len) * h);
    // Canvas y grows downwards, so a positive `zc` is subtracted to move the bar towards the nose.
    // Either bar begins 2 px beyond the outline's half width of 46.
    pen.fillRect(d.sg > 0 ? x - 54 : x + 48, y - (d.zc / len) * h - half, 6, 2 * half);
  }
}
