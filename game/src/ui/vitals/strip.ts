// strip.ts: the player's own heart in the scenarios, as a small monitor. It has no physiology: the loss of health and the
// excitement of a fight make a believable rate and trace.

import { clamp01 } from '../../core/maths';
import { tr } from '../../core/text';
import { addStyles, context2d, element } from '../elements';
import { C, injectTheme } from '../theme';

const W = 248; // px
const H = 44;
const SPEED = 62; // px/s
const AHEAD = 10; // px before the cursor that are wiped
const PAPER = '#050506';
const INK = 'rgba(200,20,30,0.13)';

const STYLES = `
.qw-vit { display: none; box-sizing: border-box; width: ${W + 20}px; padding: 6px 8px 7px 9px; }
.qw-vit .head { display: flex; align-items: baseline; gap: 6px; font-size: 10px; letter-spacing: 1px; }
.qw-vit .qw-lab, .qw-vit .unit { color: ${C.grey}; }
.qw-vit .qw-beat { width: 7px; height: 7px; background: ${C.red}; opacity: 0.15; }
.qw-vit .qw-st { flex: 1; }
.qw-vit .qw-hr { font-size: 20px; font-weight: bold; letter-spacing: 0; }
.qw-vit canvas { display: block; width: ${W}px; height: ${H}px; margin: 4px 0; border: 1px solid ${C.line}; }
.qw-vit .life { height: 5px; background: ${C.line}; border: 1px solid ${C.line}; box-sizing: border-box; }
.qw-vit .life > i { display: block; height: 100%; background: ${C.white}; }
`;

interface Beat {
  amp: number; // of the main spike
  st: number; // shift after it
  pvc: boolean; // premature
  rr: number; // x the length that the rate gives
}

/**
 * The regular beat from which a new run starts. It is shared, so it must not be changed in place;
 * `nextBeat` returns a new object each time.
 */
const CALM: Beat = { amp: 1, st: 0, pvc: false, rr: 1 };

/**
 * `hit` and `stress` raise the adrenaline between frames; `update` lets it decay, derives a heart
 * rate from it and from lost health, and moves the trace on by that rate. The canvas is never
 * redrawn as a whole during a run: each step wipes a strip ahead of the cursor and adds one short
 * line.
 */
export class VitalsMonitor {
  readonly el = element('div', 'qv-panel qw-vit');
  adr = 0; // 0..1, adrenaline
  hr = 76; // bpm
  /**
   * The highest rate since the last reset.
   */
  peak = 0;
  dead = false;
  deadT = 0; // s

  private ph = 0; // 0..1 within the beat
  private beat = CALM;
  private x = 0; // px, the sweep's cursor
  /**
   * Null lifts the pen: the next step then sets a point without drawing a line to it.
   */
  private py: number | null = null; // px, the trace there
  private beatFlash = 0;
  /**
   * Read once, since the canvas gets its size only in the constructor. Drawing multiplies by it,
   * as the context has no scaling of its own.
   */
  private readonly ratio = Math.min(2, window.devicePixelRatio || 1);

  private readonly label = element('span', 'qw-lab');
  private readonly lamp = element('i', 'qw-beat');
  private readonly status = element('span', 'qw-st');
  private readonly rate = element('span', 'qw-hr', '--');
  private readonly life = element('i', '');
  private readonly canvas = document.createElement('canvas');
  private readonly c = context2d(this.canvas);

  constructor() {
    injectTheme();
    addStyles(STYLES);
    this.label.textContent = tr('VITALS', '生命徵象');
    const head = element('div', 'head');
    head.append(this.label, this.lamp, this.status, this.rate, element('span', 'unit', 'BPM'));
    const bar = element('div', 'life');
    bar.append(this.life);
    this.el.append(head, this.canvas, bar);
    this.canvas.width = Math.round(W * this.ratio);
    this.canvas.height = Math.round(H * this.ratio);
    // Also paints the empty paper, so the canvas must already have its size.
    this.reset();
  }

  /** For a new run. */
  reset(): void {
    this.adr = this.peak = this.beatFlash = this.deadT = this.x = 0;
    this.hr = 76;
    // A random phase keeps runs from starting at the same point of a beat.
    this.ph = Math.random();
    this.beat = CALM;
    this.py = null;
    this.dead = false;
    this._grid(0, W);
  }

  /** The player loses `dmg` points of health. */
  hit(dmg: number): void {
    // Even a scratch adds 0.22, and the damage adds to that: 18 points give 0.42 in all.
    this.adr = Math.min(1, this.adr + 0.22 + dmg / 90);
  }

  /** A fight goes on: k 0..1. */
  stress(k: number, dt: number): void {
    // Called every frame with k = 1, this is balanced by the decay in `update` at 0.9, since 0.035
    // + 0.05 * 0.9 = 0.08. Only hits push it beyond that.
    this.adr = Math.min(1, this.adr + 0.08 * k * dt);
  }

  /** Once a frame, on real time. hpK: 0..1, the health that is left. */
  update(frameTime: number, hpK: number, dead: boolean, show: boolean): void {
    this.el.style.display = show ? 'block' : 'none';
    // While hidden, everything stands still, the decay of adrenaline included.
    if (!show || frameTime <= 0) return;
    // After a stall the heart goes on from where it was, instead of leaping over several beats.
    const dt = Math.min(0.1, frameTime);
    const hurt = clamp01(1 - hpK);
    this.adr = Math.max(0, this.adr - dt * (0.035 + 0.05 * this.adr));
    // Must compare with the old state before it is overwritten: only the moment of death restarts
    // the clock.
    if (dead && !this.dead) this.deadT = 0;
    this.dead = dead;
    this.pump(dt, hurt);
    const alarm = hurt > 0.75 || dead;
    this.sweep(dt, hurt, alarm ? C.red : C.white);
    // Below 3 bpm a dead heart reads 0, the same limit at which its trace becomes flat.
    this.write(this.rate, dead && this.hr < 3 ? '0' : String(Math.round(this.hr)), alarm);
    this.write(this.status, this.word(hurt), hurt > 0.5 || dead);
    this.beatFlash = Math.max(0, this.beatFlash - 5 * dt);
    this.lamp.style.opacity = (0.15 + 0.85 * this.beatFlash).toFixed(2);
    this.life.style.width = `${Math.max(0, 100 * hpK).toFixed(1)}%`;
    this.life.style.background = hpK < 0.35 ? C.red : C.white;
  }

  /** The heart speeds up fast and calms down slowly; badly hurt it fails. */
  private pump(dt: number, hurt: number): void {
    // Without adrenaline, half the health lost asks for about 111 bpm and 88% lost for about 150.
    // Beyond that the last term takes over, and the rate sinks to about 133 at 100%.
    let wanted = 72 + 26 * this.adr + 92 * hurt ** 1.25 - 260 * Math.max(0, hurt - 0.88);
    if (this.dead) {
      this.deadT += dt;
      // Replaces the sum above: the target starts at 40 and reaches 0 after 1.6 s.
      wanted = Math.max(0, 40 - 25 * this.deadT);
    }
    // Closes a share of the gap, 1.6 per second upwards and 0.5 downwards. From 76 towards 110, a
    // step of 0.1 s adds 5.4 bpm. The limit of 1 prevents overshooting.
    this.hr += (wanted - this.hr) * Math.min(1, dt * (wanted > this.hr ? 1.6 : 0.5));
    this.peak = Math.max(this.peak, this.hr);
  }

  /**
   * Tested from the worst down, so the first match wins. Adrenaline is named only if the wounds
   * are slight.
   */
  private word(hurt: number): string {
    if (this.dead) return tr('FLATLINE', '心跳停止');
    if (hurt > 0.75) return tr('CRITICAL', '危急');
    if (hurt > 0.5) return tr('SEVERE', '重傷');
    if (hurt > 0.2) return tr('INJURED', '受傷');
    return this.adr > 0.35 ? tr('ADRENALINE', '緊繃') : tr('STABLE', '穩定');
  }

  private write(el: HTMLElement, text: string, alarm: boolean): void {
    if (el.textContent !== text) el.textContent = text;
    const color = alarm ? C.red : C.white;
    // The colour is remembered in the dataset because a browser may give `style.color` back in
    // another notation, which would never compare equal.
    if (el.dataset.color !== color) el.style.color = el.dataset.color = color;
  }

  // ---- the trace

  private sweep(dt: number, hurt: number, color: string): void {
    const way = dt * SPEED;
    // Splits the way into steps of at most 1 px, so that a narrow spike is not skipped in a slow
    // frame: 0.1 s is 6.2 px and becomes 7 steps.
    const steps = Math.max(1, Math.ceil(way));
    for (let i = 0; i < steps; i++) this.advance(dt / steps, way / steps, hurt, color);
  }

  private advance(dt: number, way: number, hurt: number, color: string): void {
    // At 60 bpm and `rr` 1 the phase gains 1 per second; a larger `rr` stretches the beat. The
    // lower limit keeps it creeping on at a rate of 0.
    this.ph += (dt * Math.max(0.0001, this.hr)) / 60 / this.beat.rr;
    if (this.ph >= 1) {
      // Keeps the part beyond 1, so that no time is lost between beats.
      this.ph -= 1;
      // Irregularity begins at 72% of health lost: at 86% the argument is 0.5. The new shape is
      // chosen between beats, so no beat changes halfway.
      this.beat = this.nextBeat(clamp01((hurt - 0.72) / 0.28));
      if (!this.dead || this.hr > 5) this.beatFlash = 1;
    }
    const flat = this.dead && this.hr < 3;
    const noise = (Math.random() - 0.5) * (flat ? 0.02 : 0.015);
    // The base line lies at 62% of the height, about 27 px down. A spike of 1 rises to about 9 px,
    // as canvas y grows downwards.
    const y = 0.62 * H - 0.42 * H * ((flat ? 0 : ecg(this.ph, this.beat)) + noise);
    const x = this.x + way;
    // Wipes beyond the new point only. The piece that is drawn next lies on paper wiped by earlier
    // steps.
    this._grid(x, Math.min(W, x + AHEAD));
    if (x >= W) {
      // At the right edge the start of the strip is cleared and the pen lifted; otherwise a line
      // would run back across the whole trace.
      this._grid(0, AHEAD);
      this.x = 0;
      this.py = null;
      return;
    }
    if (this.py !== null) this.stroke(this.x, this.py, x, y, color);
    this.x = x;
    this.py = y;
  }

  /** k: how critical it is. Weak, irregular and early beats come with that. */
  private nextBeat(k: number): Beat {
    // After death only faint spikes of random height remain, until the rate falls under the limit
    // for a flat trace.
    if (this.dead) return { amp: 0.18 * Math.random(), st: -0.09 * k, pvc: false, rr: 1 };
    // An early beat is up to 0.3 shorter. Even at k = 1 with the worst chance, `rr` stays at 0.42
    // or more, so the division in `advance` holds.
    const pvc = Math.random() < 0.18 * k;
    return {
      amp: (1 - 0.55 * k) * (0.92 + 0.12 * Math.random()),
      st: -0.09 * k,
      pvc,
      rr: 1 + (Math.random() - 0.5) * (0.06 + 0.5 * k) - (pvc ? 0.3 : 0),
    };
  }

  /**
   * Each piece is a path of its own, so a change of colour affects only what is drawn from then
   * on. The round caps hide the joints.
   */
  private stroke(x0: number, y0: number, x1: number, y1: number, color: string): void {
    const { c, ratio: r } = this;
    c.strokeStyle = color;
    c.lineWidth = 1.6 * r;
    c.lineCap = 'round';
    c.beginPath();
    c.moveTo(x0 * r, y0 * r);
    c.lineTo(x1 * r, y1 * r);
    c.stroke();
  }

  /**
   * Repaints one vertical strip, paper first and then its ruling, which also erases the old trace
   * there.
   */
  _grid(x0: number, x1: number): void {
    const { c, ratio: r } = this;
    c.fillStyle = PAPER;
    c.fillRect(x0 * r, 0, (x1 - x0) * r, H * r);
    c.fillStyle = INK;
    const thick = Math.max(1, 0.6 * r);
    // Starts at the next multiple of 8, not at the strip's edge, so the lines of separate strips
    // coincide: from 13 the first is at 16.
    for (let x = 8 * Math.ceil(x0 / 8); x < x1; x += 8) c.fillRect(x * r, 0, thick, H * r);
    for (let y = 4; y < H; y += 8) c.fillRect(x0 * r, y * r, (x1 - x0) * r, thick);
  }
}

/**
 * Has the value 1 at `c` and falls off on both sides; `w` sets how wide it is.
 */
const bell = (p: number, c: number, w: number): number => Math.exp(-((p - c) ** 2) / (2 * w * w));

/** p 0..1 from the start of the beat. */
function ecg(p: number, { amp, st, pvc }: Beat): number {
  // An early beat has a fixed, broad shape and ignores `amp` and `st`.
  if (pvc) return 1.05 * bell(p, 0.2, 0.035) - 0.55 * bell(p, 0.28, 0.04) - 0.32 * bell(p, 0.5, 0.08);
  const spike = -0.12 * bell(p, 0.205, 0.008) + bell(p, 0.225, 0.011) - 0.26 * bell(p, 0.245, 0.009);
  // Bends the trace only between the spike and the last wave. A negative `st` lowers it: -0.09
  // gives -0.144 at p = 0.32.
  const shift = p > 0.26 && p < 0.38 ? 1.6 * st * bell(p, 0.32, 0.06) : 0;
  return 0.1 * bell(p, 0.1, 0.025) + amp * spike + shift + (st < -0.02 ? 0.12 : 0.24) * bell(p, 0.43, 0.045);
}
