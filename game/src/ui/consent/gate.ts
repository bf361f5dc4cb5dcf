// gate.ts: the consent sheet before the first play: read, signed, and burnt away over the running menu.

import { noise2 } from '../../core/noise';
import { FireFront, type FrontLook } from '../burning/fire-front';
import { type FlakeRain, Flakes, sparkColour } from '../burning/flakes';
import { context2d } from '../elements';
import { drawSheet, type SignField } from './sheet';
import { Signature, WRITING } from './signature';

export interface GateOptions {
  version: string;
  /** Inside the player's own gesture: sound and full screen may start. */
  onSign?: () => void;
  onBurn?: () => void;
  onDone?: () => void;
}

const DRAG = 6; // px: a finger's tap wobbles less
const ADMIRED = 0.5; // s from the finished signature to the fire
const LONGEST_FRAME = 0.05; // s
const BREATH = 2.4; // s: the frame around the line swells slowly and never blinks

const BURN_TIME = 2.6; // s, for a progress of PACE
const PACE = 1.25;
const BURN_START = -0.12;
const BURN_END = 1.4;
const COLUMNS = 160;

const LOOK: FrontLook = {
  browning: 0.07,
  burning: 0.028,
  charring: 0.022,
  brown: [110, 62, 18],
  brownAlpha: 200,
  flame: [255, 170, 60],
  char: [22, 16, 12],
};

const RAIN: FlakeRain = {
  tries: 6,
  chance: 0.55,
  sparks: 0.7,
  flutter: 30,
  spark: {
    speedX: [-24, 40],
    speedY: [-60, -90],
    fall: -20,
    life: [0.5, 0.7],
    size: [1.5, 1.5],
    colour: sparkColour,
  },
  ash: {
    speedX: [-24, 40],
    speedY: [-10, 30],
    fall: 30,
    life: [1.2, 1.2],
    size: [2, 3],
    colour: (strength) => `rgba(40,34,30,${0.8 * strength})`,
  },
};

type State = 'wait' | 'draw' | 'sign' | 'burn' | 'done';

/** A pointer that went down on the line: a tap or the start of a stroke. */
interface Pen {
  id: number;
  x: number;
  y: number;
  time: number; // ms, of its last sample
}

export class Gate {
  private state: State = 'wait';
  private readonly cv = document.createElement('canvas');
  private readonly context = context2d(this.cv);
  private readonly paper = document.createElement('canvas');
  private readonly burning = document.createElement('canvas'); // what the fire has left of the paper
  private readonly rect = { x: 0, y: 0, w: 0, h: 0 }; // of the paper, in device pixels like all that follows
  private dpr = 1;
  private field: SignField = { x: 0, y: 0, w: 0, h: 0, px: 0, py: 0, unit: 1 };
  private pen: Pen | null = null;
  private readonly signature = new Signature();
  private front: FireFront | null = null;
  private flakes = new Flakes(RAIN, 1);
  private t = 0;
  private signT = 0;
  private burnP = BURN_START;
  private last = performance.now();

  constructor(private readonly o: GateOptions) {
    const { cv } = this;
    cv.className = 'qv-gate';
    cv.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;z-index:60;touch-action:none';
    document.body.append(cv);
    this.layout();
    cv.addEventListener('pointerdown', this.onDown);
    cv.addEventListener('pointermove', this.onMove);
    cv.addEventListener('pointerup', this.onUp);
    cv.addEventListener('pointercancel', this.onUp);
    window.addEventListener('resize', this.layout);
    window.addEventListener('keydown', this.onKey, { capture: true });
    requestAnimationFrame(this.frame);
  }

  private readonly layout = (): void => {
    const [W, H] = [window.innerWidth, window.innerHeight];
    const { cv, paper, burning, rect } = this;
    this.dpr = Math.min(2, window.devicePixelRatio || 1);
    cv.width = Math.round(W * this.dpr);
    cv.height = Math.round(H * this.dpr);
    const width = Math.min(1100, 0.92 * W, 1.5 * 0.94 * H);
    const height = Math.min(0.94 * H, 1.42 * width);
    rect.x = ((W - width) / 2) * this.dpr;
    rect.y = ((H - height) / 2) * this.dpr;
    rect.w = width * this.dpr;
    rect.h = height * this.dpr;
    paper.width = burning.width = Math.max(1, Math.round(rect.w));
    paper.height = burning.height = Math.max(1, Math.round(rect.h));
    this.field = drawSheet(paper, this.o.version);
    this.front = lightAtTheRight(height / width);
    this.flakes = new Flakes(RAIN, this.dpr);
  };

  // While the sheet waits, the menu below must not hear a key.
  private readonly onKey = (event: KeyboardEvent): void => {
    if (this.state === 'burn' || this.state === 'done') return;
    event.stopImmediatePropagation();
    if (this.state === 'wait' && (event.code === 'Enter' || event.code === 'NumpadEnter')) this.sign();
  };

  private readonly onDown = (event: PointerEvent): void => {
    if (this.state !== 'wait' || this.pen || !this.onLine(event)) return;
    this.pen = { id: event.pointerId, x: event.clientX, y: event.clientY, time: event.timeStamp };
    try {
      this.cv.setPointerCapture(event.pointerId);
    } catch {
      // the pointer is gone already: the stroke ends at the canvas' edge
    }
  };

  private readonly onMove = (event: PointerEvent): void => {
    const { pen, cv } = this;
    if (pen?.id !== event.pointerId) {
      if (this.state === 'wait') cv.style.cursor = this.onLine(event) ? 'pointer' : 'default';
      return;
    }
    if (this.state === 'wait') {
      if (Math.hypot(event.clientX - pen.x, event.clientY - pen.y) < DRAG) return;
      this.state = 'draw';
      cv.style.cursor = 'crosshair';
      this.signature.begin(this.alongLine(pen.x), this.aboveLine(pen.y));
    }
    if (this.state === 'draw') this.write(pen, event);
  };

  private readonly onUp = (event: PointerEvent): void => {
    if (this.pen?.id !== event.pointerId) return;
    this.pen = null;
    if (this.state === 'draw' || (this.state === 'wait' && event.type === 'pointerup')) this.sign();
  };

  // Quick mice and touch screens deliver several samples a frame.
  private write(pen: Pen, event: PointerEvent): void {
    const samples = event.getCoalescedEvents?.() ?? [];
    for (const sample of samples.length ? samples : [event]) {
      const ms = sample.timeStamp - pen.time;
      this.signature.extend(this.alongLine(sample.clientX), this.aboveLine(sample.clientY), ms);
      pen.time = sample.timeStamp;
    }
  }

  private alongLine(clientX: number): number {
    return (clientX * this.dpr - this.rect.x - this.field.px) / this.field.unit;
  }

  private aboveLine(clientY: number): number {
    return (clientY * this.dpr - this.rect.y - this.field.py) / this.field.unit;
  }

  private onLine({ clientX, clientY }: PointerEvent): boolean {
    const { field, rect, dpr } = this;
    const x = clientX * dpr - rect.x - field.x;
    const y = clientY * dpr - rect.y - field.y;
    return x > -20 * dpr && x < field.w + 20 * dpr && y > -30 * dpr && y < field.h + 20 * dpr;
  }

  private sign(): void {
    this.state = 'sign';
    this.signT = this.signature.drawn ? WRITING : 0;
    this.cv.style.cursor = 'default';
    this.o.onSign?.();
  }

  private readonly frame = (now: number): void => {
    if (this.state === 'done') return;
    const dt = Math.min(LONGEST_FRAME, Math.max(0, now - this.last) / 1000);
    this.last = now;
    this.t += dt;
    this.context.clearRect(0, 0, this.cv.width, this.cv.height);
    this.drawBackdrop();
    if (this.state === 'burn') this.burn(dt);
    else this.show(dt);
    requestAnimationFrame(this.frame);
  };

  private drawBackdrop(): void {
    const faded = this.state === 'burn' ? (this.burnP + 0.1) / 0.55 : 0;
    const alpha = 0.96 * Math.min(1, Math.max(0, 1 - faded));
    if (alpha <= 0.001) return;
    this.context.fillStyle = `rgba(9,9,10,${alpha})`;
    this.context.fillRect(0, 0, this.cv.width, this.cv.height);
  }

  private show(dt: number): void {
    const { context, rect } = this;
    context.drawImage(this.paper, rect.x, rect.y, rect.w, rect.h);
    if (this.state === 'wait') {
      this.drawBreathingFrame();
      return;
    }
    context.save();
    context.translate(rect.x, rect.y);
    this.signature.draw(context, this.field, Math.min(1, this.signT / WRITING));
    context.restore();
    if (this.state !== 'sign') return;
    this.signT += dt;
    if (this.signT > WRITING + ADMIRED) this.light();
  }

  private drawBreathingFrame(): void {
    const { context, rect, field } = this;
    const { unit } = field;
    const strength = 0.35 + 0.35 * (0.5 + 0.5 * Math.sin((2 * Math.PI * this.t) / BREATH));
    context.save();
    context.strokeStyle = `rgba(168,18,26,${strength})`;
    context.lineWidth = Math.max(1, 2 * unit);
    context.setLineDash([6 * unit, 5 * unit]);
    context.strokeRect(
      rect.x + field.x - 8 * unit,
      rect.y + field.y - 4 * unit,
      field.w + 16 * unit,
      field.h + 10 * unit,
    );
    context.restore();
  }

  private light(): void {
    this.state = 'burn';
    this.cv.style.pointerEvents = 'none'; // the menu below can be used at once
    this.o.onBurn?.();
  }

  private burn(dt: number): void {
    const { context, rect, front, flakes } = this;
    if (!front) return;
    this.burnP += (dt * PACE) / BURN_TIME;
    front.burn(this.burnP);
    this.drawRemains(front);
    context.drawImage(this.burning, rect.x, rect.y, rect.w, rect.h);
    context.save();
    context.globalCompositeOperation = 'lighter';
    context.globalAlpha = 0.55;
    const [halo, haloHigh] = [0.02 * rect.w, 0.02 * rect.h];
    context.drawImage(
      front.glow.canvas,
      rect.x - halo,
      rect.y - haloHigh,
      rect.w + 2 * halo,
      rect.h + 2 * haloHigh,
    );
    context.restore();
    flakes.rise(front, rect.x, rect.y, rect.w, rect.h);
    flakes.draw(context, dt);
    if (this.burnP > BURN_END || (front.alive === 0 && flakes.none)) this.finish();
  }

  private drawRemains(front: FireFront): void {
    const { width, height } = this.burning;
    const context = context2d(this.burning);
    context.globalCompositeOperation = 'source-over';
    context.clearRect(0, 0, width, height);
    context.drawImage(this.paper, 0, 0);
    this.signature.draw(context, this.field, 1);
    context.globalCompositeOperation = 'source-atop';
    context.drawImage(front.colours.canvas, 0, 0, width, height);
    context.globalCompositeOperation = 'destination-in';
    context.drawImage(front.remains.canvas, 0, 0, width, height);
  }

  private finish(): void {
    this.state = 'done';
    window.removeEventListener('resize', this.layout);
    window.removeEventListener('keydown', this.onKey, { capture: true });
    this.cv.remove();
    this.o.onDone?.();
  }
}

/** The fire arrives first at the right edge, a little below the middle, as if lit there with a lighter. */
function lightAtTheRight(aspect: number): FireFront {
  const rows = Math.max(8, Math.round(COLUMNS * aspect));
  const seed = Math.random() * 100;
  return new FireFront(COLUMNS, rows, LOOK, (i, j) => {
    const ragged =
      0.6 * noise2(0.06 * i + seed, 0.06 * j) +
      0.3 * noise2(0.17 * i + seed, 0.17 * j + 9) +
      0.1 * noise2(0.5 * i, 0.5 * j + seed);
    return 0.82 * (1 - i / (COLUMNS - 1)) + 0.18 * Math.abs(j / (rows - 1) - 0.62) + 0.3 * ragged;
  });
}
