// scope-picture.ts: what the eye sees at the scope: its tube and reticle, where the bullet will go, magnification, range
// and breath.

import { Vector3 } from 'three';
import { across } from '../../core/mirrored';
import { t } from '../../core/text';
import { C } from '../../ui/theme';
import { GUNS } from '../profiles';
import { ease } from './ease';
import type { ScopeOverlay } from './overlay';
import type { Sniper } from './sniper';

type Pen = CanvasRenderingContext2D;

const ZOOMS = GUNS.barrett.scope ?? [1];
const TUBE = 0.47; // of the shorter side of the window
const TICK = 0.07; // of the tube's radius, between two ticks
const TICKS = 5;
const POST = 0.42; // of the radius from the middle to a post's point
const MARK = 'rgba(255,255,255,0.95)';
const DASH = [3, 3]; // px
const SOLID: number[] = [];
const FARTHEST = 850; // m that the range finder tells
const ZOOM_ROOM = 96; // px right of the scale, for "x15"
const SIGN_FONT = `600 13px ${C.font}`;
const ZOOM_FONT = `700 42px ${C.font}`;
const LABEL_FONT = `600 11px ${C.font}`;
const RANGE_FONT = `700 15px ${C.font}`;

const target = new Vector3();

/** Its shapes are made once for a window's size, about the origin. */
export class ScopePicture {
  private width = 0; // px
  private height = 0;
  private r = 0; // px, of the tube
  private rim: CanvasGradient | null = null;
  private lines: { path: Path2D; width: number }[] = [];
  private posts: Path2D | null = null;
  private metres = Number.NaN; // that `rangeText` tells
  private rangeText = '';

  draw(pen: Pen, { width, height }: ScopeOverlay, sn: Sniper): void {
    if (width !== this.width || height !== this.height) this.shape(pen, width, height);
    const x = width / 2 + sn.shadow.x;
    const y = height / 2 + sn.shadow.y;
    pen.globalAlpha = sn.scoped;
    this.drawTube(pen, x, y);
    pen.save();
    pen.beginPath();
    pen.arc(x, y, this.r, 0, 2 * Math.PI);
    pen.clip();
    pen.translate(width / 2, height / 2); // the reticle stays where the camera looks
    this.drawReticle(pen);
    this.drawPrediction(pen, sn);
    pen.restore();
    this.drawZooms(pen, sn, Math.min(width - ZOOM_ROOM, x + this.r + 46));
    this.drawInfo(pen, sn, Math.min(width - 196, x + this.r + 10), Math.max(24, y - this.r + 10));
  }

  private shape(pen: Pen, width: number, height: number): void {
    const r = TUBE * Math.min(width, height);
    this.width = width;
    this.height = height;
    this.r = r;
    this.rim = pen.createRadialGradient(0, 0, 0.82 * r, 0, 0, r);
    this.rim.addColorStop(0, 'rgba(0,0,0,0)');
    this.rim.addColorStop(1, 'rgba(0,0,0,0.92)');
    this.lines = [
      { path: hairs(r), width: 1.3 },
      { path: ticks(r), width: 1.2 },
    ];
    this.posts = posts(r);
  }

  /** Darkness all around it, and a soft edge within. */
  private drawTube(pen: Pen, x: number, y: number): void {
    pen.fillStyle = '#050505';
    pen.beginPath();
    pen.rect(0, 0, this.width, this.height);
    pen.arc(x, y, this.r, 0, 2 * Math.PI);
    pen.fill('evenodd');
    if (!this.rim) return;
    pen.translate(x, y);
    pen.fillStyle = this.rim;
    pen.beginPath();
    pen.arc(0, 0, this.r + 1, 0, 2 * Math.PI);
    pen.fill();
    pen.translate(-x, -y);
  }

  private drawReticle(pen: Pen): void {
    pen.strokeStyle = pen.fillStyle = '#000';
    for (const { path, width } of this.lines) {
      pen.lineWidth = width;
      pen.stroke(path);
    }
    if (this.posts) pen.fill(this.posts);
  }

  /** A line grows out to where the bullet will arrive, and brackets close in on who stands there. */
  private drawPrediction(pen: Pen, { lock, game, scoped }: Sniper): void {
    if (lock.p <= 0.01 || !lock.ok) return;
    const { camera, player } = game;
    target.copy(lock.point).project(camera);
    const x = (across() * target.x * player.zoom * this.width) / 2; // that zoom magnifies the drawn world alone
    const y = (-target.y * player.zoom * this.height) / 2;
    const e = ease(lock.p);
    pen.strokeStyle = MARK;
    pen.lineWidth = 1.6;
    pen.setLineDash(DASH);
    pen.beginPath();
    pen.moveTo(0, 0);
    pen.lineTo(e * x, e * y);
    pen.stroke();
    pen.setLineDash(SOLID);
    if (lock.c) {
      pen.globalAlpha = scoped * Math.min(1, 2 * lock.p);
      pen.lineWidth = 2;
      drawBrackets(pen, x, y, this.r * (0.3 - 0.235 * e));
    }
    if (lock.p <= 0.6) return;
    pen.globalAlpha = scoped * Math.min(1, (lock.p - 0.6) / 0.3);
    drawImpact(pen, x, y);
  }

  private drawZooms(pen: Pen, { zoomI, scoped }: Sniper, x: number): void {
    const y = this.height / 2;
    const half = 0.32 * this.r;
    pen.globalAlpha = scoped;
    pen.fillStyle = C.grey;
    pen.fillRect(x, y - half, 1, 2 * half);
    for (let i = 0; i < ZOOMS.length; i++) {
      const at = y + half - (2 * half * i) / Math.max(1, ZOOMS.length - 1);
      const current = i === zoomI;
      pen.fillStyle = current ? C.red : C.grey;
      const reach = current ? 9 : 5;
      const thick = current ? 3 : 1;
      pen.fillRect(x - reach, at - thick / 2, reach + 1, thick);
    }
    pen.fillStyle = C.grey;
    pen.font = SIGN_FONT;
    pen.textAlign = 'center';
    pen.fillText('+', x, y - half - 10);
    pen.fillText('-', x, y + half + 18);
    pen.fillStyle = C.white;
    pen.font = ZOOM_FONT;
    pen.textAlign = 'left';
    pen.fillText(ZOOM_TEXTS[zoomI], x + 16, y + 15);
  }

  private drawInfo(pen: Pen, { range, breath, gasp }: Sniper, x: number, y: number): void {
    pen.fillStyle = C.blackSolid;
    pen.fillRect(x, y, 180, 62);
    pen.fillStyle = C.red;
    pen.fillRect(x, y, 3, 62);
    pen.fillStyle = C.grey;
    pen.font = LABEL_FONT;
    pen.fillText(t('scope.range'), x + 14, y + 19);
    pen.fillText(t('scope.breath'), x + 14, y + 45);
    pen.fillStyle = C.white;
    pen.font = RANGE_FONT;
    pen.textAlign = 'right';
    pen.fillText(this.tellRange(range), x + 168, y + 20);
    pen.textAlign = 'left';
    pen.fillStyle = 'rgba(255,255,255,0.16)';
    pen.fillRect(x + 84, y + 39, 84, 6);
    pen.fillStyle = gasp > 0 ? C.red : C.white;
    pen.fillRect(x + 84, y + 39, 84 * breath, 6);
  }

  private tellRange(range: number): string {
    const metres = range > FARTHEST ? Number.POSITIVE_INFINITY : Math.round(range);
    if (metres !== this.metres) {
      this.metres = metres;
      this.rangeText = metres === Number.POSITIVE_INFINITY ? '---' : `${metres} M`;
    }
    return this.rangeText;
  }
}

const ZOOM_TEXTS = ZOOMS.map((zoom) => `x${zoom}`);

// ---- shapes about the middle of a tube with radius r

function hairs(r: number): Path2D {
  const path = new Path2D();
  line(path, -1.2 * r, 0, 1.2 * r, 0);
  line(path, 0, -1.2 * r, 0, 1.2 * r);
  return path;
}

/** Across both hairs, and the range bar with its own above them. */
function ticks(r: number): Path2D {
  const path = new Path2D();
  for (let k = -TICKS; k <= TICKS; k++) {
    if (k === 0) continue;
    const at = k * TICK * r;
    const reach = Math.abs(k) === TICKS ? 9 : 5;
    line(path, at, -reach, at, reach);
    line(path, -reach, at, reach, at);
  }
  const bar = -0.62 * r;
  line(path, -0.36 * r, bar, 0.36 * r, bar);
  for (const [at, reach] of [
    [0.36, 10],
    [0.18, 5],
  ]) {
    line(path, -at * r, bar, -at * r, bar + reach);
    line(path, at * r, bar, at * r, bar + reach);
  }
  return path;
}

/** Left, right and below: what lies above the aim stays free. */
function posts(r: number): Path2D {
  const path = new Path2D();
  for (const [x, y] of [
    [-1, 0],
    [1, 0],
    [0, 1],
  ]) {
    const corner = (along: number, aside: number) =>
      path.lineTo(x * along - y * aside, y * along + x * aside);
    path.moveTo(x * POST * r, y * POST * r);
    corner(POST * r + 14, 3.5);
    corner(1.3 * r, 3.5);
    corner(1.3 * r, -3.5);
    corner(POST * r + 14, -3.5);
    path.closePath();
  }
  return path;
}

function line(path: Path2D, x0: number, y0: number, x1: number, y1: number): void {
  path.moveTo(x0, y0);
  path.lineTo(x1, y1);
}

// ---- marks

/** Four corners of a square with half the side s. */
function drawBrackets(pen: Pen, x: number, y: number, s: number): void {
  const arm = 0.35 * s;
  pen.beginPath();
  for (let corner = 0; corner < 4; corner++) {
    const sx = corner < 2 ? -1 : 1;
    const sy = corner % 2 === 0 ? -1 : 1;
    pen.moveTo(x + sx * (s - arm), y + sy * s);
    pen.lineTo(x + sx * s, y + sy * s);
    pen.lineTo(x + sx * s, y + sy * (s - arm));
  }
  pen.stroke();
}

function drawImpact(pen: Pen, x: number, y: number): void {
  pen.strokeStyle = C.red;
  pen.lineWidth = 2.2;
  pen.beginPath();
  pen.moveTo(x, y - 9);
  pen.lineTo(x + 9, y);
  pen.lineTo(x, y + 9);
  pen.lineTo(x - 9, y);
  pen.closePath();
  pen.stroke();
  pen.lineWidth = 1.2;
  pen.beginPath();
  pen.moveTo(x - 4.05, y);
  pen.lineTo(x + 4.05, y);
  pen.moveTo(x, y - 4.05);
  pen.lineTo(x, y + 4.05);
  pen.stroke();
}
