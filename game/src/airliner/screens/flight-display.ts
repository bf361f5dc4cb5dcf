// flight-display.ts: the page before each pilot: the horizon, speed, height, and who flies.

import type { Pen } from '../../core/drawn-texture';
import type { FlightData } from '../records';
import { arc, DEGREES, FEET, fillShape, INK, KNOTS, line, MIDDLE, page, to, wrapped, write } from './page';
import { drawTape, type Tape } from './tape';

/**
 * Draws a pilot's page: a horizon that slides and tilts behind a fixed aircraft symbol, tapes for
 * speed and height beside it, and the modes above. read converts the flight's values to display
 * units and rounds them, and the drawing gets nothing else, so the page is redrawn only for a
 * change in these. In horizon the origin moves to the middle of the window first, and what must
 * tilt is drawn before the inner restore.
 */
const [CX, CY] = [128, 124]; // px, of the horizon
const PITCH = 3.4; // px for each degree
const SKY = '#1f6fc6';
const GROUND = '#7a4a22';
const FAR = 700; // px: beyond every edge
const LADDER = { step: 2.5, most: 30, within: 110 }; // degrees, degrees, px from the middle

const BANK_R = 78; // px, of the bank scale,
const BANK_ENDS = 0.79; // rad: steeper is too steep
const BANK_TICKS = [10, 20, 30, 45]; // degrees

const SPEED: Tape = { x: 6, scale: 1.6, tick: 10, label: 20, per: 1, side: 'right' }; // kt
/**
 * The tape is 168 px high, so it shows 525 ft to each side of the value; 3500 ft is labelled 35.
 */
const HEIGHT: Tape = { x: 208, scale: 0.16, tick: 100, label: 500, per: 100, side: 'left' }; // ft
const TOO_FAST = 350; // kt
const FAST_CLIMB = 60; // hundreds of feet a minute

type View = ReturnType<typeof read>;

/**
 * These steps stay below a pixel: 0.1 degrees of pitch move the horizon by 0.34 px, and 2 ft move
 * the tape by 0.32 px.
 */
const read = (st: FlightData) => ({
  pitch: to(0.1, st.pitch * DEGREES),
  bank: to(0.002, st.bank), // rad
  knots: to(0.2, st.ias * KNOTS),
  feet: to(2, st.alt * FEET),
  climb: Math.round((st.vs * FEET * 60) / 100), // hundreds of feet a minute
  heading: Math.round(wrapped(st.hdg * DEGREES)),
  ap: st.ap,
  athr: st.athr,
  mode: st.mode,
  law: st.law,
  stall: st.stall,
});

export const flightDisplay = page(read, (pen, view) => {
  horizon(pen, view);
  const { knots, feet, climb, heading, stall } = view;
  const speed = String(Math.round(knots));
  drawTape(pen, SPEED, knots, speed, knots > TOO_FAST ? INK.red : INK.white);
  drawTape(pen, HEIGHT, feet, String(to(10, feet)), INK.white);
  const color = Math.abs(climb) > FAST_CLIMB ? INK.amber : INK.green;
  write(pen, `${climb > 0 ? '+' : ''}${climb}`, [252, 214], 10, color, ['right', 'middle']);
  write(pen, String(heading).padStart(3, '0'), [CX, 228], 12, INK.white, MIDDLE);
  modes(pen, view);
  if (stall) write(pen, 'STALL', [CX, 186], 14, INK.red, ['center', 'top']);
});

// ---- the horizon

function horizon(pen: Pen, { pitch, bank }: View): void {
  pen.save();
  pen.beginPath();
  pen.rect(52, 34, 152, 168);
  // Keeps the oversized sky and ground inside the window; the last restore lifts it.
  pen.clip();
  pen.translate(CX, CY);
  pen.save();
  // Canvas angles run clockwise, so a positive bank turns the horizon counterclockwise.
  pen.rotate(-bank);
  pen.fillStyle = SKY;
  // Nose up moves the horizon down: at 5 degrees it lies at y = 17, and the ground begins there.
  pen.fillRect(-FAR, -FAR, 2 * FAR, FAR + PITCH * pitch);
  pen.fillStyle = GROUND;
  pen.fillRect(-FAR, PITCH * pitch, 2 * FAR, 2 * FAR);
  line(pen, INK.white, 2, [-FAR, PITCH * pitch], [FAR, PITCH * pitch]);
  ladder(pen, pitch);
  // The pointer's tip is at y = -76, 2 px inside the scale, and it turns with the horizon.
  const tip = 2 - BANK_R;
  const color = Math.abs(bank) > BANK_ENDS ? INK.amber : INK.yellow;
  fillShape(pen, color, [0, tip], [7, tip + 10], [-7, tip + 10]);
  pen.restore();
  bankScale(pen);
  aircraft(pen);
  pen.restore();
}

function ladder(pen: Pen, pitch: number): void {
  const { step, most, within } = LADDER;
  // Multiples of 2.5 are exact in floating point, so the tests for 0 and for whole tens below can
  // be trusted to match.
  for (let angle = -most; angle <= most; angle += step) {
    // Moves along with the horizon: at a pitch of 5 the mark for 10 is at 3.4 * (5 - 10) = -17,
    // above the middle.
    const y = PITCH * (pitch - angle);
    if (angle === 0 || Math.abs(y) > within) continue;
    const half = angle % 10 === 0 ? 34 : angle % 5 === 0 ? 18 : 8; // px
    line(pen, INK.white, 1.5, [-half, y], [half, y]);
    if (angle % 10 !== 0) continue;
    for (const x of [-half - 12, half + 12])
      write(pen, String(Math.abs(angle)), [x, y], 10, INK.white, MIDDLE);
  }
}

function bankScale(pen: Pen): void {
  const up = -Math.PI / 2;
  arc(pen, INK.white, 2, [0, 0, BANK_R], up - BANK_ENDS, up + BANK_ENDS);
  for (const angle of BANK_TICKS.flatMap((degrees) => [-degrees, degrees])) {
    // Measured from the top, clockwise: 30 degrees gives about (0.5, -0.87).
    const [x, y] = [Math.sin(angle / DEGREES), -Math.cos(angle / DEGREES)];
    const end = BANK_R + (Math.abs(angle) < 30 ? 6 : 10);
    line(pen, INK.white, 2, [BANK_R * x, BANK_R * y], [end * x, end * y]);
  }
  fillShape(pen, INK.yellow, [0, -BANK_R], [6, -BANK_R - 10], [-6, -BANK_R - 10]);
}

function aircraft(pen: Pen): void {
  for (const side of [-1, 1]) line(pen, INK.yellow, 3, [54 * side, 0], [22 * side, 0], [22 * side, 9]);
  pen.fillStyle = INK.yellow;
  pen.fillRect(-3, -3, 6, 6);
}

// ---- who flies, and how

function modes(pen: Pen, { ap, athr, mode, law }: View): void {
  const tell = (text: string, x: number, y: number, color = INK.green) => write(pen, text, [x, y], 10, color);
  tell(athr ? 'SPEED' : 'MAN THR', 6, 6);
  // An emergency goes before the autopilot here, though NAV and AP1 still show if ap is set.
  if (mode === 'emer') tell('OP DES', 72, 6);
  else if (ap) tell('ALT CRZ', 72, 6);
  if (ap) tell('NAV', 140, 6);
  if (ap) tell('AP1', 196, 6, INK.white);
  if (athr) tell('A/THR', 196, 18, INK.white);
  if (law === 'alt') tell('USE MAN PITCH TRIM', 52, 236, INK.amber);
}
