// monitor.ts: the bedside monitor: two sweeping waves, and two panes of the last two minutes.

import type { Creature } from '../../body/creature/creature';
import { clamp01 } from '../../core/maths';
import { context2d } from '../elements';
import { diastolic, type History, histOf, systolic, TREND_N, WAVE_N } from './history';

const W = 276; // px
const H = 232;
const SHARPEST = 2; // pixel ratio
/**
 * Keeps the newest sample visibly apart from the old trace that it is about to overwrite.
 */
const GAP = 6; // samples before the oldest: the sweep

const GREEN = '#7fe08a';
const ORANGE = '#ff7a6b';
const BLUE = '#79c7ff';
const LILAC = '#c9a0ff';
const GREY = '#8f9398';
const GRID = 'rgba(255,255,255,0.07)';
const BLEEDING = 'rgba(200,20,30,0.28)';
const BLEEDING_TEXT = 'rgba(200,20,30,0.9)';

interface Pane {
  y: number; // px, its top
  h: number;
  lo: number;
  hi: number;
}

/**
 * A filled curve has its own scale, because bleeding in ml/s shares a pane that is scaled in
 * percent.
 */
interface Fill {
  values: Float32Array;
  lo: number;
  hi: number;
}

/**
 * Draws straight from the rings of `History` and keeps no samples of its own, so it can change to
 * another body between two frames. The waves stand still while a cursor runs over them; the trends
 * move left as samples arrive.
 */
export class Monitor {
  readonly el = document.createElement('canvas');
  private readonly c = context2d(this.el);

  constructor() {
    this.el.style.cssText = `width:${W}px;height:${H}px`;
  }

  draw(body: Creature): void {
    const { c } = this;
    // Must come before the font and line settings: giving a canvas a new width wipes its picture
    // and resets the state of its context.
    this.fit();
    c.clearRect(0, 0, W, H);
    c.font = '10px monospace';
    c.lineJoin = 'round';
    const h = histOf(body);
    const { phys } = body;
    const beats = !phys.cardiacArrest;
    // Rounded once, so that the text and the scale of the pressure wave use the same numbers.
    const [sys, dia] = [systolic(phys.map), diastolic(phys.map)].map(Math.round);

    this.sweep({ y: 0, h: 46, lo: -0.4, hi: 1.1 }, h.ecg, h.wn, 'ECG', GREEN);
    // The scale ends at 140 until the systolic pressure needs more: a mean of 110 gives 146, so
    // the top becomes 156 and the peak is not cut off.
    this.sweep({ y: 52, h: 44, lo: 0, hi: Math.max(140, sys + 10) }, h.bp, h.wn, 'ART', ORANGE);
    this.right(`HR ${beats ? Math.round(phys.hr) : 0}`, W, 9, GREEN);
    this.right(beats ? `${sys}/${dia} (${Math.round(phys.map)})` : '0/0', W, 61, ORANGE);
    this.trends(h);
  }

  private fit(): void {
    const ratio = Math.min(SHARPEST, window.devicePixelRatio || 1);
    const width = Math.round(W * ratio);
    // Width and height come from one ratio, so comparing the width is enough. Without this return
    // the canvas would be reallocated each frame.
    if (this.el.width === width) return;
    this.el.width = width;
    this.el.height = Math.round(H * ratio);
    // Lets the rest of the class draw in units of 276 x 232, whatever the pixel ratio is.
    this.c.setTransform(ratio, 0, 0, ratio, 0, 0);
  }

  private trends(h: History): void {
    const beat: Pane = { y: 112, h: 52, lo: 0, hi: 200 };
    this.right('HR', 218, 109, GREEN);
    this.right('SYS/DIA', W, 109, ORANGE);
    this.grid(beat);
    this.line(beat, h.hr, h.n, GREEN);
    this.line(beat, h.sys, h.n, ORANGE);
    this.line(beat, h.dia, h.n, ORANGE);

    const blood: Pane = { y: 176, h: 52, lo: 0, hi: 100 };
    this.right('SpO2', 184, 173, BLUE);
    this.right('VOL%', 226, 173, LILAC);
    this.right('ml/s', W, 173, BLEEDING_TEXT);
    this.grid(blood);
    // Goes under the two lines, which are drawn after it. At 15 ml/s, half of its scale, it
    // reaches a quarter of the pane's height.
    this.fill(blood, { values: h.bleed, lo: 0, hi: 30 }, h.n);
    this.line(blood, h.spo2, h.n, BLUE);
    this.line(blood, h.vol, h.n, LILAC);
    this.left('2 min', 231);
  }

  private left(text: string, y: number): void {
    this.c.textAlign = 'left';
    this.c.fillStyle = GREY;
    this.c.fillText(text, 0, y);
  }

  private right(text: string, x: number, y: number, color: string): void {
    this.c.textAlign = 'right';
    this.c.fillStyle = color;
    this.c.fillText(text, x, y);
  }

  private rule(y: number): void {
    const { c } = this;
    c.strokeStyle = GRID;
    c.lineWidth = 1;
    c.beginPath();
    c.moveTo(0, y);
    c.lineTo(W, y);
    c.stroke();
  }

  /**
   * A sample's place in the ring is also its place on the screen, so new samples replace old ones
   * from left to right and the rest stays where it is.
   */
  private sweep(pane: Pane, wave: Float32Array, written: number, label: string, color: string): void {
    const { c } = this;
    const { y, h, lo, hi } = pane;
    this.left(label, y + 9);
    this.rule(y + h + 0.5);
    const kept = Math.min(written, WAVE_N);
    const cursor = written % WAVE_N;
    c.strokeStyle = color;
    c.lineWidth = 1.4;
    c.beginPath();
    let drawing = false;
    for (let k = 0; k < kept; k++) {
      // Once the ring is full, the cursor stands at the oldest sample. With 403 written it is 3,
      // so places 3 to 8 stay blank and the newest sample, at 2, ends the fresh part. Before that
      // there is nothing old to keep apart.
      if (written >= WAVE_N && (k - cursor + WAVE_N) % WAVE_N < GAP) {
        drawing = false;
        continue;
      }
      const x = (k / (WAVE_N - 1)) * W;
      // Leaves 2 px free at the top and bottom, so that the thickness of the line stays inside the
      // pane.
      const at = y + h - clamp01((wave[k] - lo) / (hi - lo)) * (h - 4) - 2;
      if (drawing) c.lineTo(x, at);
      else c.moveTo(x, at);
      drawing = true;
    }
    c.stroke();
  }

  // ---- trends: the newest at the right edge

  private grid({ y, h }: Pane): void {
    for (let i = 0; i <= 4; i++) this.rule(y + (i * h) / 4);
  }

  /**
   * The scale's two numbers are written even when there are too few samples for a line.
   */
  private line(pane: Pane, values: Float32Array, written: number, color: string): void {
    const { c } = this;
    const { y, h, lo, hi } = pane;
    const kept = Math.min(written, TREND_N);
    if (kept > 1) {
      c.strokeStyle = color;
      c.lineWidth = 1.3;
      c.beginPath();
      for (let k = 0; k < kept; k++) {
        // Reads from the oldest to the newest. With 243 written and 240 kept, k = 0 reads place 3
        // and k = 239 reads place 2.
        const value = values[(written - kept + k) % TREND_N];
        // The first lineTo of an empty path only sets its starting point, so no moveTo is needed.
        c.lineTo(trendX(k, kept), y + h - clamp01((value - lo) / (hi - lo)) * h);
      }
      c.stroke();
    }
    this.left(String(hi), y + 9);
    this.left(String(lo), y + h - 2);
  }

  /** In the pane's lower half. */
  private fill({ y, h }: Pane, { values, lo, hi }: Fill, written: number): void {
    const { c } = this;
    const kept = Math.min(written, TREND_N);
    if (kept < 2) return;
    c.fillStyle = BLEEDING;
    c.beginPath();
    // The outline starts and ends on the pane's floor; fill() closes it along there.
    c.moveTo(trendX(0, kept), y + h);
    for (let k = 0; k < kept; k++) {
      const value = values[(written - kept + k) % TREND_N];
      c.lineTo(trendX(k, kept), y + h - Math.min(1, (value - lo) / (hi - lo)) * h * 0.5);
    }
    c.lineTo(W, y + h);
    c.fill();
  }
}

/**
 * The newest sample, k = kept - 1, lands on W. With 120 samples the oldest is at about 139 px, so
 * a young history grows leftwards from the right edge.
 */
const trendX = (k: number, kept: number): number => W - ((kept - 1 - k) / (TREND_N - 1)) * W;
