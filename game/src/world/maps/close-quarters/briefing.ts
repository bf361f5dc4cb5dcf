// briefing.ts: the whiteboard of the assembly area: a plan of the house and what is to be done in it, drawn by hand.
// Lengths are px of its surface. It is seen from the south: north is up, and east lies on the left.

import type { Pen } from '../../../core/drawn-texture';
import { randomizer } from '../../../core/random';
import type { HousePlan, HouseSpec, PlanHole, PlanWall } from '../../course';
import { HAND_FONT } from '../../street/fonts';

export const BOARD = { wide: 1024, high: 640 };

/** What stands beside the plan. */
export interface Task {
  title: string;
  entry?: string; // under the arrow at the front door
  lines: readonly TaskLine[];
}

export type TaskLine = readonly [text: string, color: string, big: boolean, fix?: Correction];

/** Somebody has crossed words out and written others over them. */
export interface Correction {
  strike: string; // words of the line
  add: string;
}

const WHITE = '#f4f5f2';
const INK = '#1f2b57';
const THIN = 'rgba(31,43,87,0.8)';
const RED = '#b3161c';
const BLACK = '#1d1f22';
const SEED = 12345; // of the hand: two drawings of the same are equal

/** Repaints the whole board; without a task it shows the plan alone. */
export function drawBriefing({ briefing, plan }: HouseSpec, task: Task | null = null): void {
  const { cv, tex } = briefing;
  if (!cv || !tex) return;
  const hand = new Hand(cv);
  wipedBoard(hand);
  drawPlan(hand, plan, task?.entry ?? 'ENTRY');
  northMark(hand);
  if (task) writeTask(hand, task);
  tex.needsUpdate = true;
}

type Spot = readonly [x: number, y: number];

interface Stroke {
  width: number;
  color: string;
  dash?: number[];
}

/** A marker that never goes quite straight. */
class Hand {
  readonly random = randomizer(SEED);

  constructor(readonly g: Pen) {}

  line([x0, y0]: Spot, [x1, y1]: Spot, { width, color, dash = [] }: Stroke): void {
    const { g } = this;
    const length = Math.hypot(x1 - x0, y1 - y0);
    const n = Math.max(2, Math.round(length / 40));
    const [sx, sy] = length > 0 ? [(y0 - y1) / length, (x1 - x0) / length] : [0, 0];
    this.pen(width, color);
    g.setLineDash(dash);
    g.beginPath();
    g.moveTo(x0, y0);
    for (let i = 1; i < n; i++) {
      const off = 2.2 * (this.random() - 0.5);
      g.lineTo(x0 + ((x1 - x0) * i) / n + sx * off, y0 + ((y1 - y0) * i) / n + sy * off);
    }
    g.lineTo(x1, y1);
    g.stroke();
    g.setLineDash([]);
  }

  pen(width: number, color: string): void {
    this.g.lineWidth = width;
    this.g.strokeStyle = color;
    this.g.lineCap = this.g.lineJoin = 'round';
  }

  font(weight: number, size: number): void {
    this.g.font = `${weight} ${size}px ${HAND_FONT}`;
  }

  /** Centred on a point. */
  label(text: string, [x, y]: Spot, weight: number, size: number, color: string): void {
    const { g } = this;
    this.font(weight, size);
    g.fillStyle = color;
    g.textAlign = 'center';
    g.textBaseline = 'middle';
    g.fillText(text, x, y);
  }
}

/** What an eraser has left of older writing. */
function wipedBoard(hand: Hand): void {
  const { g, random } = hand;
  g.fillStyle = WHITE;
  g.fillRect(0, 0, BOARD.wide, BOARD.high);
  hand.pen(7, 'rgba(110,120,135,0.07)');
  for (let i = 0; i < 9; i++) {
    const [x, y] = [BOARD.wide * random(), BOARD.high * random()];
    g.beginPath();
    g.moveTo(x, y);
    const [up, down] = [20 * random(), 20 * random()];
    const [far, end] = [160 * random(), 30 * (random() - 0.5)];
    g.bezierCurveTo(x + 40, y - up, x + 90, y + down, x + 60 + far, y + end);
    g.stroke();
  }
}

// ---- the plan

const AREA = { x: 46, y: 78, wide: 560, high: 480 };

interface Chart {
  scale: number; // px per m
  at(x: number, z: number): Spot;
}

function chartOf({ x0, x1, z0, z1 }: HousePlan): Chart {
  const scale = Math.min(AREA.wide / (x1 - x0), AREA.high / (z1 - z0));
  const left = AREA.x + (AREA.wide - (x1 - x0) * scale) / 2;
  const top = AREA.y + (AREA.high - (z1 - z0) * scale) / 2;
  return { scale, at: (x, z) => [left + (x1 - x) * scale, top + (z1 - z) * scale] };
}

function drawPlan(hand: Hand, plan: HousePlan, entry: string): void {
  const chart = chartOf(plan);
  for (const wall of plan.walls) drawWall(hand, chart, wall);
  const beyond = 0.3; // m that the catwalk sticks out
  hand.line(chart.at(plan.x0 - beyond, plan.catZ), chart.at(plan.x1 + beyond, plan.catZ), {
    width: 2,
    color: 'rgba(120,128,140,0.7)',
    dash: [4, 8],
  });
  const size = Math.round(Math.min(26, 0.6 * chart.scale));
  for (const { x, z, n } of plan.rooms) {
    hand.label(`${n}`, chart.at(x, z), 600, size, 'rgba(95,104,118,0.75)');
  }
  const [x, y] = chart.at(plan.entryX, plan.z0);
  const arrow: Stroke = { width: 4, color: RED };
  hand.line([x, y + 62], [x, y + 14], arrow);
  for (const side of [-1, 1]) hand.line([x, y + 14], [x + 11 * side, y + 28], arrow);
  hand.label(entry, [x, y + 82], 700, 26, RED);
}

function drawWall(hand: Hand, chart: Chart, wall: PlanWall): void {
  const at = (u: number) => (wall.axis === 'x' ? chart.at(u, wall.c) : chart.at(wall.c, u));
  const solid = (a: number, b: number) => {
    if (b - a > 0.02) hand.line(at(a), at(b), { width: 6, color: INK });
  };
  let from = wall.u0;
  for (const hole of wall.holes.toSorted((p, q) => p.a - q.a)) {
    solid(from, hole.a);
    drawHole(hand, at(hole.a), at(hole.b), wall.axis === 'x', hole.kind);
    from = hole.b;
  }
  solid(from, wall.u1);
}

/** `level`: the wall runs across the board. Doors hang at the end b, which is the left or the upper one. */
function drawHole(hand: Hand, a: Spot, b: Spot, level: boolean, kind: PlanHole['kind']): void {
  const [dx, dy] = level ? [0, 1] : [1, 0]; // across the wall
  const beside = ([x, y]: Spot, off: number): Spot => [x + dx * off, y + dy * off];
  switch (kind) {
    case 'window':
      for (const off of [-3.5, 3.5]) hand.line(beside(a, off), beside(b, off), { width: 1.6, color: THIN });
      return;
    case 'half':
      hand.line(a, b, { width: 2.5, color: THIN, dash: [7, 6] });
      return;
    case 'door':
    case 'front': {
      const r = Math.hypot(b[0] - a[0], b[1] - a[1]);
      hand.line(b, beside(b, -r), { width: 2.4, color: INK }); // the open leaf
      hand.pen(1.6, THIN);
      hand.g.beginPath();
      if (level) hand.g.arc(b[0], b[1], r, -Math.PI / 2, 0);
      else hand.g.arc(b[0], b[1], r, Math.PI / 2, Math.PI);
      hand.g.stroke();
    }
  }
}

function northMark(hand: Hand): void {
  hand.label('N', [600, 48], 700, 24, INK);
  const stroke: Stroke = { width: 2.5, color: INK };
  hand.line([600, 64], [600, 100], stroke);
  for (const x of [592, 608]) hand.line([600, 64], [x, 76], stroke);
}

// ---- the task

const TITLE = 360; // at most: some of the fonts run wide
const LINE = { x: 656, first: 172, most: 345 };

function writeTask(hand: Hand, { title, lines }: Task): void {
  const { g, random } = hand;
  g.textAlign = 'left';
  g.textBaseline = 'alphabetic';
  hand.font(700, 40);
  g.fillStyle = INK;
  const { width } = g.measureText(title);
  g.save();
  g.translate(650, 96);
  g.rotate(-0.015);
  g.scale(Math.min(1, TITLE / width), 1);
  g.fillText(title, 0, 0);
  g.restore();
  hand.line([650, 108], [650 + Math.min(330, width), 105], { width: 3, color: INK });

  let y = LINE.first;
  for (const [text, color, big, fix] of lines) {
    if (fix) y += 16;
    const size = big ? 38 : 27;
    hand.font(big ? 700 : 600, size);
    const squeeze = Math.min(1, LINE.most / g.measureText(text).width);
    g.save();
    g.translate(LINE.x + 6 * (random() - 0.5), y);
    g.rotate(0.03 * (random() - 0.5));
    g.scale(squeeze, 1);
    g.fillStyle = color;
    g.fillText(text, 0, 0);
    if (fix && text.includes(fix.strike)) correct(hand, text, fix, size, LINE.most / squeeze);
    g.restore();
    y += big ? 56 : 44;
  }
}

/** On a line that begins at the origin, in its font. What is added ends before `most`. */
function correct(hand: Hand, text: string, { strike, add }: Correction, size: number, most: number): void {
  const { g, random } = hand;
  const start = text.indexOf(strike);
  const x0 = g.measureText(text.slice(0, start)).width;
  const x1 = x0 + g.measureText(strike).width;
  hand.pen(3.2, BLACK);
  g.beginPath();
  g.moveTo(x0 - 3, -0.3 * size);
  for (let k = 0; k < 7; k++) {
    const x = k % 2 === 0 ? x1 + 2 - 6 * random() : x0 - 2 + 6 * random();
    g.lineTo(x, -size * (0.62 - 0.075 * k) + 3 * (random() - 0.5));
  }
  g.stroke();
  hand.line([x0 - 4, -0.32 * size], [x1 + 4, -0.38 * size], { width: 3, color: BLACK });

  hand.font(700, Math.round(1.05 * size));
  g.fillStyle = RED;
  const end = x0 + g.measureText(text.slice(start)).width;
  g.save();
  g.translate(Math.min(end + 10, most - g.measureText(add).width), -0.95 * size);
  g.rotate(-0.08);
  g.fillText(add, 0, 0);
  g.restore();
  const middle = (x0 + x1) / 2;
  hand.line([middle, 0.12 * size], [middle + 8, -0.05 * size], { width: 2, color: RED });
}
