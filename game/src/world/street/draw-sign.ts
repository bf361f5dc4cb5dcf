// draw-sign.ts: how each kind of sign looks. All lengths are shares of its cell.

import type { Pen } from '../../core/drawn-texture';
import { fitText } from './fonts';
import { drawTarget } from './paper-target';
import type { Sign } from './sign-atlas';

/**
 * `w` and `h` are the cell's size in px, the sign's `pw` and `ph`. The sign's own `w` and `h` are
 * metres and no use for drawing.
 */
type Draw = (g: Pen, sign: Sign, w: number, h: number) => void;

/** Draws a sign whose cell begins at the context's origin. A kind that isn't known stays transparent. */
export function drawSign(g: Pen, sign: Sign): void {
  // `KINDS` stands further down as a const, so this may run only once the module has loaded.
  KINDS[sign.kind]?.(g, sign, sign.pw, sign.ph);
}

/** Begins a path: a rectangle with round corners. */
function rrect(g: Pen, x: number, y: number, w: number, h: number, r: number): void {
  // Clockwise from the top left, with the control point of each curve on the corner it rounds off.
  // `r` may be half the shorter side at most, or the straight edges would run backwards. Filling
  // or stroking is left to the caller.
  g.beginPath();
  g.moveTo(x + r, y);
  g.lineTo(x + w - r, y);
  g.quadraticCurveTo(x + w, y, x + w, y + r);
  g.lineTo(x + w, y + h - r);
  g.quadraticCurveTo(x + w, y + h, x + w - r, y + h);
  g.lineTo(x + r, y + h);
  g.quadraticCurveTo(x, y + h, x, y + h - r);
  g.lineTo(x, y + r);
  g.quadraticCurveTo(x, y, x + r, y);
  g.closePath();
}

/**
 * Keyed by `sign.kind`. Defaults in the parameter lists stand in for missing fields only: an empty
 * string stays empty. Colours and line widths are left as last set, but whoever lowers
 * `globalAlpha` puts it back to 1.
 */
const KINDS: Readonly<Record<string, Draw | undefined>> = {
  /** A shop's light box. */
  board(g, sign, w, h) {
    // An empty second line counts as none. With one, the name moves up and shrinks to make room:
    // in a cell 200 px high its middle is at 84 and it is 96 high at most, while the second line
    // sits at 156 with at most 30.
    if (!sign.sub) {
      lightBox(g, sign, w, h, 0.52, 0.58);
      return;
    }
    lightBox(g, sign, w, h, 0.42, 0.48);
    g.globalAlpha = 0.85;
    // No colour is set here: `lightBox` has left `fillStyle` at the sign's `fg`, so both lines
    // match, this one a little fainter.
    fitText(g, sign.sub, 'sans', 700, w / 2, 0.78 * h, 0.8 * w, 0.15 * h, 0.16);
    g.globalAlpha = 1;
  },

  /** The small one that stands out from the wall. It has room for one word. */
  blade: (g, sign, w, h) => lightBox(g, sign, w, h, 0.52, 0.58),

  /** Raised letters on the bare wall, and their shadow. */
  letters(g, { text = '', fg = '#ffffff', font = 'sans', weight = 700, track = 0.06 }, w, h) {
    g.fillStyle = 'rgba(0,0,0,0.38)';
    // The shadow comes first, so that the letters cover it. Both calls need the same box, weight
    // and track, or the two would differ in size.
    fitText(g, text, font, weight, w / 2 + 0.025 * h, 0.59 * h, 0.94 * w, 0.8 * h, track);
    g.fillStyle = fg;
    fitText(g, text, font, weight, w / 2, 0.5 * h, 0.94 * w, 0.8 * h, track);
  },

  /** A street's name. */
  street(g, { text = '', num }, w, h) {
    plateOf(g, w, h, 0.12 * h, '#1e6a3a');
    border(g, w, h, 0.08 * h, 0.08 * h, 0.06 * h, '#f2f2ee');
    g.fillStyle = '#f7f7f2';
    // A number pushes the name left by half the height. In a cell of 600 x 100 px the name is
    // centred at 250 instead of 300, and the number at 525, 30 px high at most.
    fitText(g, text, 'sans', 700, w / 2 - (num ? 0.5 * h : 0), 0.52 * h, 0.72 * w, 0.58 * h, 0.03);
    if (num) fitText(g, num, 'sans', 700, w - 0.75 * h, 0.6 * h, 0.9 * h, 0.3 * h);
  },

  speed(g, { text = '35' }, w, h) {
    plateOf(g, w, h, 0.06 * w, '#f4f4f2');
    // A stroke lies half on either side of its path: this one covers 0.03 to 0.07 of the width,
    // which leaves a pale rim outside it.
    border(g, w, h, 0.05 * w, 0.04 * w, 0.04 * w, '#111');
    g.fillStyle = '#111';
    fitText(g, 'SPEED', 'cond', 700, w / 2, 0.2 * h, 0.76 * w, 0.15 * h, 0.04);
    fitText(g, 'LIMIT', 'cond', 700, w / 2, 0.37 * h, 0.76 * w, 0.15 * h, 0.04);
    fitText(g, text, 'cond', 700, w / 2, 0.69 * h, 0.8 * w, 0.42 * h);
  },

  nopark(g, _, w, h) {
    const red = '#c8141e';
    plateOf(g, w, h, 0.05 * w, '#f4f4f2');
    border(g, w, h, 0.05 * w, 0.035 * w, 0.035 * w, red);
    const r = 0.26 * w;
    const [x, y] = [w / 2, 0.36 * h];
    g.fillStyle = '#111';
    fitText(g, 'P', 'sans', 800, x, y, 1.4 * r, 1.45 * r);
    // `strokeStyle` is still the red that `border` has set. The P is drawn before, so the bar runs
    // across it.
    g.lineWidth = 0.06 * w;
    g.beginPath();
    g.arc(x, y, r, 0, 2 * Math.PI);
    // Without this move a line would join the end of the arc to the bar. A circle's point at 45
    // degrees is about 0.707 r off on each axis, so 0.7 makes the bar end on the ring.
    g.moveTo(x - 0.7 * r, y - 0.7 * r);
    g.lineTo(x + 0.7 * r, y + 0.7 * r);
    g.stroke();
    g.fillStyle = red;
    fitText(g, 'ANY TIME', 'cond', 700, w / 2, 0.78 * h, 0.8 * w, 0.13 * h, 0.05);
  },

  bus(g, { text = '12  ·  27  ·  40' }, w, h) {
    const blue = '#1f3a5c';
    plateOf(g, w, h, 0.06 * w, blue);
    g.fillStyle = '#f2f2f2';
    g.fillRect(0.08 * w, 0.08 * h, 0.84 * w, 0.34 * h);
    g.fillStyle = blue;
    fitText(g, 'BUS', 'sans', 800, w / 2, 0.25 * h, 0.7 * w, 0.26 * h, 0.08);
    g.fillStyle = '#f2f2f2';
    fitText(g, 'STOP', 'sans', 800, w / 2, 0.56 * h, 0.7 * w, 0.18 * h, 0.1);
    fitText(g, text, 'sans', 700, w / 2, 0.8 * h, 0.8 * w, 0.12 * h, 0.06);
  },

  /** A chalkboard on the pavement. */
  aframe(g, { lines = ['OPEN'] }, w, h) {
    const frame = 0.07 * w;
    fill(g, w, h, '#6b4c32');
    g.fillStyle = '#262d29';
    g.fillRect(frame, frame, w - 2 * frame, h - 2 * frame);
    g.fillStyle = '#efeee6';
    // Spreads the lines from 0.2 to 0.84 of the height: three stand at 0.2, 0.52 and 0.84. The
    // lower bound of 1 keeps a single line from dividing by zero; it stands at 0.2.
    const apart = 0.64 / Math.max(1, lines.length - 1);
    lines.forEach((line, i) => {
      const y = (0.2 + apart * i) * h;
      g.globalAlpha = i % 2 === 0 ? 0.9 : 0.82;
      if (i === 0) fitText(g, line, 'serif', 700, w / 2, y, 0.78 * w, 0.14 * h, 0.04);
      else fitText(g, line, 'sans', 600, w / 2, y, 0.78 * w, 0.1 * h, 0.04);
    });
    g.globalAlpha = 1;
  },

  /** The opening hours on a shop's door. */
  hours(g, _, w, h) {
    fill(g, w, h, '#f4f2ec');
    g.fillStyle = '#c8141e';
    g.fillRect(0, 0, w, 0.24 * h);
    g.fillStyle = '#ffffff';
    fitText(g, 'OPEN', 'sans', 800, w / 2, 0.12 * h, 0.8 * w, 0.18 * h, 0.12);
    g.fillStyle = '#222';
    ['MON-FRI  7 - 9', 'SAT  8 - 8', 'SUN  9 - 6'].forEach((line, i) => {
      fitText(g, line, 'mono', 600, w / 2, (0.4 + 0.2 * i) * h, 0.84 * w, 0.12 * h);
    });
  },

  /** A house's number. */
  plate(g, { text = '' }, w, h) {
    plateOf(g, w, h, 0.15 * h, '#1d1f22');
    g.fillStyle = '#e8e2d2';
    fitText(g, text, 'serif', 700, w / 2, 0.52 * h, 0.8 * w, 0.7 * h);
  },

  target: drawTarget,
};

/** Lit from inside, in a dark frame. Its text is centred at `at` and `high` at most, both as shares of the height. */
function lightBox(g: Pen, sign: Sign, w: number, h: number, at: number, high: number): void {
  const { text = '', bg = '#ffffff', fg = '#000000', font = 'sans', weight = 700, track = 0.04 } = sign;
  fill(g, w, h, bg);
  const light = g.createLinearGradient(0, 0, 0, h);
  light.addColorStop(0, 'rgba(255,255,255,0.07)');
  // Two stops at one place, both clear: white fades out above the middle and black sets in below
  // it. With only one of them, half the run would blend between white and black, through grey.
  light.addColorStop(0.5, 'rgba(255,255,255,0)');
  light.addColorStop(0.5, 'rgba(0,0,0,0)');
  light.addColorStop(1, 'rgba(0,0,0,0.12)');
  g.fillStyle = light;
  g.fillRect(0, 0, w, h);
  const frame = Math.max(3, 0.055 * h);
  g.strokeStyle = 'rgba(28,30,33,0.9)';
  g.lineWidth = frame;
  // Moved in by half its width, so that the whole stroke lies within the cell; on the edge itself,
  // the outer half would be lost.
  g.strokeRect(frame / 2, frame / 2, w - frame, h - frame);
  // Must leave `globalAlpha` at 1, since the text that follows relies on it.
  if (sign.inner) keyline(g, w, h, fg);
  g.fillStyle = fg;
  fitText(g, text, font, weight, w / 2, at * h, 0.86 * w, high * h, track);
}

function keyline(g: Pen, w: number, h: number, color: string): void {
  // Clear of the frame, which reaches 0.055 of the height inwards: at 200 px the frame ends at 11
  // and this line runs at 24.
  const inset = 0.12 * h;
  g.globalAlpha = 0.45;
  g.strokeStyle = color;
  g.lineWidth = Math.max(1, 0.018 * h);
  g.strokeRect(inset, inset, w - 2 * inset, h - 2 * inset);
  g.globalAlpha = 1;
}

function fill(g: Pen, w: number, h: number, color: string): void {
  g.fillStyle = color;
  g.fillRect(0, 0, w, h);
}

/**
 * What lies outside the round corners isn't painted and stays transparent.
 */
function plateOf(g: Pen, w: number, h: number, r: number, color: string): void {
  rrect(g, 0, 0, w, h, r);
  g.fillStyle = color;
  g.fill();
}

function border(g: Pen, w: number, h: number, inset: number, r: number, thick: number, color: string): void {
  rrect(g, inset, inset, w - 2 * inset, h - 2 * inset, r);
  g.strokeStyle = color;
  g.lineWidth = thick;
  g.stroke();
}
