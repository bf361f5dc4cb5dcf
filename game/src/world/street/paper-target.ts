// paper-target.ts: a shooting target of card, cut to the outline of a head and a body, used and pasted up.

import type { Pen } from '../../core/drawn-texture';
import { randomizer } from '../../core/random';
import { fitText } from './fonts';
import type { Sign } from './sign-atlas';

/** A rectangle about (x, y) with half sizes hw and hh, whose corners are cut off. */
interface Octagon {
  x: number;
  y: number;
  hw: number;
  hh: number;
}

const CARD = '#c9a877';
const PRINT = 'rgba(110,80,45,0.75)';
const LETTERS = 'rgba(110,80,45,0.8)';
/**
 * Pasters are drawn before holes, so a hole can lie on a paster but never under one.
 */
const MARKS = { pasters: 4, holes: 5 };

export function drawTarget(g: Pen, { seed }: Sign, w: number, h: number): void {
  const body: Octagon = { x: w / 2, y: 0.6 * h, hw: 0.5 * w, hh: 0.39 * h };
  const head: Octagon = { x: w / 2, y: 0.11 * h, hw: 0.16 * w, hh: 0.1 * h };
  g.fillStyle = CARD;
  oct(g, body, 0.18 * w);
  g.fill();
  oct(g, head, 0.05 * w);
  g.fill();
  // The head ends at 0.21 of the height, just where the body begins. The neck laps 2 px over each,
  // a strip 4 px high, so that no seam shows between them.
  const neck = head.y + head.hh - 2;
  g.fillRect(w / 2 - 0.07 * w, neck, 0.14 * w, body.y - body.hh + 2 - neck);
  zones(g, body, head, w);
  letters(g, body, w, h);
  // The same seed gives the same marks. A missing seed or 0 counts as 1 and gives 97; one so small
  // that the product rounds down to 0, such as 0.005, gives 7.
  marks(g, body, w, randomizer(Math.floor((seed || 1) * 97) % 2147483647 || 7));
}

/**
 * Only begins the path. `cut` is taken off along both axes and must not exceed `hw` or `hh`, or
 * edges would cross.
 */
function oct(g: Pen, { x, y, hw, hh }: Octagon, cut: number): void {
  g.beginPath();
  g.moveTo(x - hw + cut, y - hh);
  g.lineTo(x + hw - cut, y - hh);
  g.lineTo(x + hw, y - hh + cut);
  g.lineTo(x + hw, y + hh - cut);
  g.lineTo(x + hw - cut, y + hh);
  g.lineTo(x - hw + cut, y + hh);
  g.lineTo(x - hw, y + hh - cut);
  g.lineTo(x - hw, y - hh + cut);
  g.closePath();
}

function zones(g: Pen, body: Octagon, head: Octagon, w: number): void {
  g.strokeStyle = PRINT;
  g.lineWidth = Math.max(1, 0.008 * w);
  g.setLineDash([0.025 * w, 0.018 * w]);
  oct(g, { ...body, hw: 0.66 * body.hw, hh: 0.75 * body.hh }, 0.12 * w);
  g.stroke();
  g.strokeRect(body.x - 0.15 * w, body.y - 0.5 * body.hh, 0.3 * w, 0.75 * body.hh);
  g.strokeRect(head.x - head.hw / 2, head.y - 0.2 * head.hh, head.hw, 0.65 * head.hh);
  g.setLineDash([]);
}

function letters(g: Pen, { x, y, hw, hh }: Octagon, w: number, h: number): void {
  g.fillStyle = LETTERS;
  const put = (letter: string, dx: number, dy: number) => {
    // `dx` and `dy` are shares of the body's half sizes, from its middle.
    fitText(g, letter, 'sans', 700, x + dx * hw, y + dy * hh, 0.05 * w, 0.03 * h);
  };
  put('A', 0, -0.35);
  put('C', 0.45, 0);
  put('D', 0.83, 0.5);
}

function marks(g: Pen, { x, y, hw, hh }: Octagon, w: number, random: () => number): void {
  const dot = (mx: number, my: number, r: number, color: string): void => {
    g.fillStyle = color;
    g.beginPath();
    g.arc(mx, my, r, 0, 2 * Math.PI);
    g.fill();
  };
  for (let i = 0; i < MARKS.pasters + MARKS.holes; i++) {
    // Within 0.55 `hw` to either side; the height below runs from 0.78 `hh` above the middle to
    // 0.52 below. Each mark draws two numbers, x first: another order would move the marks of
    // every seed.
    const mx = x + (random() - 0.5) * 1.1 * hw;
    const my = y + (random() - 0.6) * 1.3 * hh;
    if (i < MARKS.pasters) {
      const side = 0.044 * w;
      g.fillStyle = '#e8dcc0';
      g.fillRect(mx - side / 2, my - side / 2, side, side);
    } else {
      dot(mx, my, 0.0136 * w, 'rgba(90,65,35,0.6)');
      dot(mx, my, 0.008 * w, '#141414');
    }
  }
}
