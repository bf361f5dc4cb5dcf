// signature.ts: what stands on the line: "Fine" in a script hand, or the player's own stroke.

import type { SignField } from './sheet';

const SIGN_INK = '#1a2340';
const SCRIPT = '"Snell Roundhand","Segoe Script","Brush Script MT","Apple Chancery",cursive';
export const WRITING = 0.4; // s for the typed word

const FIRST_WIDTH = 2.4;
const THICKEST = 3.2;
const THINNEST = 1.1;
const THINNING = 0.9; // of width for each layout unit per ms: quick strokes are thin, as with a real pen
const SHORTEST = 0.8; // what lies nearer to the last point is the hand's trembling

/** In layout units from the start of the line, so that it stays in place when the sheet changes its size. */
interface Point {
  x: number;
  y: number;
  w: number;
}

export class Signature {
  private readonly points: Point[] = [];

  /** Without points the typed word stands on the line. */
  get drawn(): boolean {
    return this.points.length > 0;
  }

  begin(x: number, y: number): void {
    this.points.push({ x, y, w: FIRST_WIDTH });
  }

  /** `ms` since the sample before. */
  extend(x: number, y: number, ms: number): void {
    const last = this.points[this.points.length - 1];
    const way = Math.hypot(x - last.x, y - last.y);
    if (way < SHORTEST) return;
    const width = THICKEST - (THINNING * way) / Math.max(1, ms);
    const target = Math.min(THICKEST, Math.max(THINNEST, width));
    this.points.push({ x, y, w: 0.6 * last.w + 0.4 * target });
  }

  /** Onto a picture whose origin is the paper's. `written` is how much of the typed word is there, 0 to 1. */
  draw(context: CanvasRenderingContext2D, field: SignField, written: number): void {
    context.save();
    context.translate(field.px, field.py);
    context.strokeStyle = context.fillStyle = SIGN_INK;
    context.lineCap = context.lineJoin = 'round';
    if (this.drawn) this.drawStroke(context, field.unit);
    else typeFine(context, field, written);
    context.restore();
  }

  private drawStroke(context: CanvasRenderingContext2D, unit: number): void {
    const { points } = this;
    if (points.length === 1) {
      const [{ x, y, w }] = points;
      context.beginPath();
      context.arc(x * unit, y * unit, (w * unit) / 2, 0, 2 * Math.PI);
      context.fill();
      return;
    }
    let { x, y } = points[0];
    const stroke = (from: Point, to: Point, endX: number, endY: number) => {
      context.lineWidth = Math.max(1, ((from.w + to.w) / 2) * unit);
      context.beginPath();
      context.moveTo(x * unit, y * unit);
      context.quadraticCurveTo(from.x * unit, from.y * unit, endX * unit, endY * unit);
      context.stroke();
      x = endX;
      y = endY;
    };
    for (let i = 1; i < points.length; i++) {
      const from = points[i - 1];
      const to = points[i];
      stroke(from, to, (from.x + to.x) / 2, (from.y + to.y) / 2);
    }
    const last = points[points.length - 1];
    stroke(last, last, last.x, last.y);
  }
}

function typeFine(context: CanvasRenderingContext2D, { w, h, unit }: SignField, written: number): void {
  const shown = 1 - (1 - written) ** 2;
  context.beginPath();
  context.rect(0, -1.4 * h, w * shown, 1.8 * h);
  context.clip();
  context.translate(18 * unit, -4 * unit);
  context.rotate(-0.06);
  context.font = `italic 400 ${Math.round(46 * unit)}px ${SCRIPT}`;
  context.fillText('Fine', 0, 0);
  context.lineWidth = Math.max(1, 1.6 * unit);
  context.beginPath();
  context.moveTo(-6 * unit, 8 * unit);
  context.quadraticCurveTo(70 * unit, 16 * unit, 150 * unit, 2 * unit);
  context.stroke();
}
