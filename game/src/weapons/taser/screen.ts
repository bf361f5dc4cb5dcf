// screen.ts: the red display on the taser's back: battery, cartridge, and how long it may still be held.

import {
  BufferAttribute,
  type CanvasTexture,
  LinearFilter,
  type Mesh,
  MeshBasicMaterial,
  Vector3,
} from 'three';
import { blankCanvas, textureOf } from '../../core/drawn-texture';
import type { Taser } from './taser';

/**
 * Paints the battery's percentage, a sign for the cartridge and a bar of seconds on a canvas,
 * which is the texture of the screen's mesh. Nothing is drawn until install has made the canvas
 * and the texture. After that, draw boils the taser's state down to a short key and repaints the
 * whole picture only when that key changes.
 */
const W = 128; // px
const H = 96;
const DARK = '#0b0303';
const LIT = '#ff2d1c';
const UNLIT = 'rgba(120,14,10,0.28)';
const BLINK = 160; // ms
const STEPS = 40; // of the bar
const HOLD = 5; // s

/** a top, b upper right, c lower right, d bottom, e lower left, f upper left, g middle. */
const SEG = ['abcdef', 'bc', 'abdeg', 'abcdg', 'bcfg', 'acdfg', 'acdefg', 'abc', 'abcdefg', 'abcdfg'];

/**
 * MID is 23, so an upright bar is 15.5 px high: b runs from 5 to 20.5, g from there to 25.5, c on
 * to 41, and d ends at 46. The bars touch without overlapping.
 */
const [DW, DH, THICK] = [26, 46, 5];
const MID = DH / 2;
const BARS: Readonly<Record<string, readonly [x: number, y: number, w: number, h: number]>> = {
  a: [THICK, 0, DW - 2 * THICK, THICK],
  b: [DW - THICK, THICK, THICK, MID - 1.5 * THICK],
  c: [DW - THICK, MID + THICK / 2, THICK, MID - 1.5 * THICK],
  d: [THICK, DH - THICK, DW - 2 * THICK, THICK],
  e: [0, MID + THICK / 2, THICK, MID - 1.5 * THICK],
  f: [0, THICK, THICK, MID - 1.5 * THICK],
  g: [THICK, MID - THICK / 2, DW - 2 * THICK, THICK],
};

export class TaserScreen {
  private picture: CanvasTexture | null = null;
  private pen: CanvasRenderingContext2D | null = null;
  private key = ''; // what it shows

  install(screen: Mesh): void {
    this.pen = blankCanvas(W, H);
    if (!this.pen) return;
    this.picture = textureOf(this.pen);
    this.picture.minFilter = LinearFilter;
    this.picture.generateMipmaps = false;
    layPicture(screen);
    screen.material = new MeshBasicMaterial({ map: this.picture, toneMapped: false });
  }

  /** Only when it shows something else than before. */
  draw({ battery, bar, cart, lock, firing }: Taser): void {
    const { pen, picture } = this;
    if (!pen || !picture) return;
    // The tiny addition makes up for rounding in a running sum: 69.9999999 reads 70, not 69. The
    // limits keep the digits within SEG.
    const percent = Math.max(0, Math.min(100, Math.floor(battery + 0.000001)));
    // 2.5 s gives step 20 of 40. Rounded like this, the bar asks for a repaint only every eighth
    // of a second that it gains or loses, not every frame.
    const steps = Math.round((bar / HOLD) * STEPS);
    const blinks = lock && Math.floor(performance.now() / BLINK) % 2 === 1;
    const key = `${percent} ${steps} ${cart} ${blinks} ${firing}`;
    if (key === this.key) return;
    this.key = key;
    pen.fillStyle = DARK;
    pen.fillRect(0, 0, W, H);
    drawDigits(pen, percent);
    drawCartridge(pen, cart);
    drawBar(pen, steps, blinks);
    // three.js uploads the canvas again only when this is set.
    picture.needsUpdate = true;
  }
}

/** Upright for who looks from behind the gun. */
export function layPicture({ geometry }: Mesh): void {
  const position = geometry.getAttribute('position');
  const corner = (i: number) => new Vector3().fromBufferAttribute(position, geometry.index?.getX(i) ?? i);
  const o = corner(0);
  // The plane of the first triangle stands for the whole screen, which therefore has to be flat.
  const n = corner(1).sub(o).cross(corner(2).sub(o)).normalize();
  // The x axis without its part along the normal, so it lies in the screen. A screen facing along
  // x would leave nothing of it.
  const u = new Vector3(1, 0, 0).addScaledVector(n, -n.x).normalize();
  const v = n.clone().cross(u);
  // Of the two ways across u, takes the one that points up, or towards -z if the screen lies flat.
  if (v.y - v.z < 0) v.negate();
  const us: number[] = [];
  const vs: number[] = [];
  for (let i = 0; i < position.count; i++) {
    o.fromBufferAttribute(position, i);
    us.push(o.dot(u));
    vs.push(o.dot(v));
  }
  const spread = (all: number[]) => {
    const [lo, hi] = [Math.min(...all), Math.max(...all)];
    // The outermost corners get 0 and 1, so the picture fills the screen whatever its size.
    return all.map((x) => (x - lo) / (hi - lo));
  };
  const [su, sv] = [spread(us), spread(vs)];
  const uv = new Float32Array(su.flatMap((x, i) => [x, sv[i]]));
  geometry.setAttribute('uv', new BufferAttribute(uv, 2));
}

/** `lit`: its bars; the others show faintly, as far as it has them. */
function seven(pen: CanvasRenderingContext2D, x: number, lit: string, has = 'abcdefg'): void {
  for (const bar of has) {
    const [bx, by, bw, bh] = BARS[bar];
    pen.fillStyle = lit.includes(bar) ? LIT : UNLIT;
    pen.fillRect(x + bx, 10 + by, bw, bh);
  }
}

function drawDigits(pen: CanvasRenderingContext2D, percent: number): void {
  // The first digit can only be a 1, so it has just two bars. At 100 the next two both come out as
  // 0.
  seven(pen, 2, percent >= 100 ? 'bc' : '', 'bc');
  // Below 10 there is no leading zero: its bars stay faint.
  seven(pen, 32, percent >= 10 ? SEG[Math.floor(percent / 10) % 10] : '');
  seven(pen, 66, SEG[percent % 10]);
  pen.fillStyle = LIT;
  pen.font = 'bold 14px monospace';
  pen.fillText('%', 100, 54);
}

function drawCartridge(pen: CanvasRenderingContext2D, cart: string): void {
  pen.strokeStyle = pen.fillStyle = LIT;
  pen.lineWidth = 2;
  if (cart === 'fresh') {
    pen.fillRect(100, 12, 18, 12);
    return;
  }
  // An empty frame means no cartridge; a spent one gets a cross in it.
  pen.strokeRect(101, 13, 16, 10);
  if (cart !== 'spent') return;
  pen.beginPath();
  pen.moveTo(101, 13);
  pen.lineTo(117, 23);
  pen.moveTo(117, 13);
  pen.lineTo(101, 23);
  pen.stroke();
}

function drawBar(pen: CanvasRenderingContext2D, steps: number, dim: boolean): void {
  // Stroke colour and line width are those that drawCartridge has set, so it must run first.
  pen.strokeRect(10, 68, 108, 14);
  pen.fillStyle = dim ? UNLIT : LIT;
  pen.fillRect(12, 70, (104 * steps) / STEPS, 10);
  pen.fillStyle = DARK;
  // Dark notches at each full second, 20.8 px apart. They go over the filled part and can't be
  // seen beyond it.
  for (let s = 1; s < HOLD; s++) pen.fillRect(12 + (104 * s) / HOLD - 1, 70, 2, 10);
}
