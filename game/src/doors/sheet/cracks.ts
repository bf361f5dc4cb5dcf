// cracks.ts: the cracks that show on a panel before it falls apart. They are drawn into a picture of its own, made at the
// first of them, in sheet coordinates: its row 0 is v = 0, and red is how strong a crack is.

import { DataTexture, LinearFilter, RedFormat, RGFormat } from 'three';
import { drawFineLine, type Pixels } from './fine-lines';
import type { SheetUniforms } from './sheet';

/** Nothing has cracked. */
export const BLANK = new DataTexture(new Uint8Array(1), 1, 1, RedFormat);
BLANK.needsUpdate = true;

/** The mask of a panel that never falls apart: all of it is piece 1. */
export const ONE = new DataTexture(new Uint8Array([1, 255]), 1, 1, RGFormat);
ONE.needsUpdate = true;

const DENSITY = 420; // px/m at most,
const LONGEST = 1024; // px of the longer side at most

/** Counts the panels whose cracks have appeared or gone. */
export let crackChanges = 0;

/** With cracks that are not drawn yet; the oldest first. */
const PENDING = new Set<CrackPicture>();

interface Crack {
  readonly pts: readonly number[]; // u, v, u, v ... in m; a dot has one point
  readonly width: number; // m, of a dot its radius
  readonly alpha: number; // 0..1
}

export class CrackPicture {
  tex: DataTexture | null = null;
  readonly dens: number; // px/m
  private pixels: Pixels | null = null;
  private readonly waiting: Crack[] = [];

  constructor(
    readonly w: number, // m
    readonly h: number,
    readonly U: Pick<SheetUniforms, 'uCrack'>,
  ) {
    this.dens = Math.min(DENSITY, LONGEST / Math.max(w, h));
  }

  /**
   * `pts`: u, v, u, v ... in m; `width` in m; `alpha` 0..1. Drawn when its panel's turn comes: the fragments of one
   * explosion draw hundreds, which took a third of its frame.
   */
  line(pts: readonly number[], width: number, alpha: number): void {
    this.add({ pts, width, alpha });
  }

  dot(u: number, v: number, r: number, alpha: number): void {
    this.add({ pts: [u, v], width: r, alpha });
  }

  /** Keeps the picture for the next crack. */
  clear(): void {
    this.waiting.length = 0;
    PENDING.delete(this);
    if (!this.tex) return;
    this.pixels?.data.fill(0);
    crackChanges++;
    this.U.uCrack.value = BLANK; // no upload: a mended map would else send all its panels at once
  }

  /** At least one of those that wait. Whether none is left. */
  drawUntil(end: number): boolean {
    const { waiting } = this;
    this.pixels ??= this.open();
    let drawn = 0;
    while (drawn < waiting.length && (drawn === 0 || performance.now() < end)) {
      draw(this.pixels, this.dens, waiting[drawn]);
      drawn++;
    }
    waiting.splice(0, drawn);
    return waiting.length === 0;
  }

  /** Not before all are drawn: a new texture would be sent as soon as anything draws with it, past the queue. */
  show(): void {
    if (!this.tex) return;
    this.tex.needsUpdate = true;
    crackChanges++;
    this.U.uCrack.value = this.tex;
  }

  private add(crack: Crack): void {
    if (typeof document === 'undefined') return; // without a page nobody sees them
    this.waiting.push(crack);
    PENDING.add(this);
  }

  private open(): Pixels {
    const width = Math.round(Math.max(16, this.w * this.dens));
    const height = Math.round(Math.max(16, this.h * this.dens));
    const data = new Uint8Array(width * height);
    this.tex = new DataTexture(data, width, height, RedFormat);
    this.tex.minFilter = this.tex.magFilter = LinearFilter;
    return { data, width, height };
  }
}

const THINNEST = { line: 0.35, dot: 0.8 }; // px, radius

function draw(pixels: Pixels, dens: number, { pts, width, alpha }: Crack): void {
  if (pts.length === 2) {
    const [x, y] = [pts[0] * dens, pts[1] * dens];
    drawFineLine(pixels, x, y, x, y, Math.max(THINNEST.dot, width * dens), alpha);
    return;
  }
  const radius = Math.max(THINNEST.line, (width * dens) / 2);
  for (let k = 0; k + 3 < pts.length; k += 2) {
    drawFineLine(
      pixels,
      pts[k] * dens,
      pts[k + 1] * dens,
      pts[k + 2] * dens,
      pts[k + 3] * dens,
      radius,
      alpha,
    );
  }
}

const SLICE = 2; // ms a frame: a hit on glass makes 30 lines, of which the first ones alone take longer

/** Once a frame. When cars burn, all their windows crack twice a second: more uploads would be felt. */
export function flushCracks(max = 4): void {
  const end = performance.now() + SLICE;
  for (const cracks of PENDING) {
    if (max-- <= 0 || !cracks.drawUntil(end)) return;
    cracks.show();
    PENDING.delete(cracks);
  }
}

export interface GlassCracks {
  rays: number[][]; // u, v, u, v ...
  rings: number[][];
}

/** A spider's web round a hit: `L` is about the length of its n rays in m. */
export function glassCracks(u: number, v: number, L: number, n = 8): GlassCracks {
  const first = 2 * Math.PI * Math.random();
  const angles = Array.from({ length: n }, (_, k) => first + ((k + spread(0.7)) / n) * 2 * Math.PI);
  const rays: number[][] = [];
  for (const angle of angles) crackAlong(rays, u, v, angle, L * (0.45 + 0.8 * Math.random()));
  const inner = L * (0.22 + 0.1 * Math.random());
  const outer = L * (0.5 + 0.15 * Math.random());
  const rings: number[][] = [];
  angles.forEach((from, k) => {
    const to = k + 1 < n ? angles[k + 1] : angles[0] + 2 * Math.PI;
    rings.push(arc(u, v, inner, from, to));
    if (Math.random() <= 0.6) rings.push(arc(u, v, outer, from, to));
  });
  return { rays, rings };
}

const spread = (width: number): number => (Math.random() - 0.5) * width;

/** One ray, and the branches that it sends out. */
function crackAlong(rays: number[][], u: number, v: number, angle: number, length: number): void {
  const ray = [u, v];
  let gone = 0;
  while (gone < length) {
    const step = 0.012 + 0.03 * Math.random();
    angle += spread(0.35);
    u += step * Math.cos(angle);
    v += step * Math.sin(angle);
    gone += step;
    ray.push(u, v);
    if (Math.random() < 0.06 && gone > 0.3 * length) {
      const side = Math.random() < 0.5 ? -1 : 1;
      const twig = branch(u, v, angle + side * (0.4 + 0.5 * Math.random()), 0.6 * (length - gone));
      if (twig.length >= 6) rays.push(twig);
    }
  }
  rays.push(ray);
}

const TWIG_STEP = 0.025; // m

function branch(u: number, v: number, angle: number, length: number): number[] {
  const pts = [u, v];
  for (let gone = 0; gone < length; gone += TWIG_STEP) {
    angle += spread(0.3);
    u += TWIG_STEP * Math.cos(angle);
    v += TWIG_STEP * Math.sin(angle);
    pts.push(u, v);
  }
  return pts;
}

function arc(u: number, v: number, r: number, from: number, to: number): number[] {
  const pts: number[] = [];
  for (let k = 0; k <= 4; k++) {
    const angle = from + ((to - from) * k) / 4;
    const here = r * (0.85 + 0.3 * Math.random());
    pts.push(u + here * Math.cos(angle), v + here * Math.sin(angle));
  }
  return pts;
}

const GRAIN_STEP = 0.03; // m

/** A split along the grain, longer on one side of the hit. */
export function woodCrack(u: number, v: number, L: number): [number[], number[]] {
  const up = Math.random() < 0.5 ? -1 : 1;
  return [alongGrain(u, v, up, L), alongGrain(u, v, -up, 0.6 * L)];
}

function alongGrain(u: number, v: number, way: number, length: number): number[] {
  const pts = [u, v];
  for (let gone = 0; gone < length; gone += GRAIN_STEP) {
    u += spread(0.018);
    v += way * GRAIN_STEP;
    pts.push(u, v);
  }
  return pts;
}
