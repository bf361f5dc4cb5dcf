// creature-boxes.ts: frames round every creature, also behind walls.

import { Matrix4, type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { across } from '../../core/mirrored';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { context2d } from '../elements';
import { C } from '../theme';

const MARGIN = 3; // px
const LABEL = 4; // px over the box
const CROWN = 0.045; // m that skull and hair reach beyond the head's ball

const toScreen = new Matrix4();
const eye = new Vector3();
const root = new Vector3();
/** In the picture, whose edges are at -1 and 1. */
const box = { x0: 0, x1: 0, y0: 0, y1: 0 };

export class CreatureBoxes {
  private canvas: HTMLCanvasElement | null = null; // once it was needed
  private shown = false;

  constructor(
    private readonly game: Game,
    private readonly getCam: () => PerspectiveCamera,
  ) {}

  update(): void {
    const { xrayPanel, mainMenu, creatures } = this.game;
    const on = S.debug.espBox && !S.debug.hideUI && !xrayPanel.big && !mainMenu?.active;
    if (on !== this.shown) this.show(on);
    if (!on || !this.canvas) return;
    const { canvas } = this;
    const pen = clean(canvas);
    const camera = this.getCam();
    project(camera, camera === this.game.camera ? this.game.player.zoom : 1);
    eye.setFromMatrixPosition(camera.matrixWorld);
    for (const body of creatures) if (enclose(body)) draw(pen, canvas, body);
  }

  private show(on: boolean): void {
    this.shown = on;
    this.canvas ??= overTheGame();
    this.canvas.style.display = on ? 'block' : 'none';
  }
}

function overTheGame(): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;z-index:4;pointer-events:none';
  document.body.append(canvas);
  return canvas;
}

function clean(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const pen = context2d(canvas);
  if (canvas.width !== innerWidth) canvas.width = innerWidth;
  if (canvas.height !== innerHeight) canvas.height = innerHeight;
  pen.clearRect(0, 0, canvas.width, canvas.height);
  pen.lineWidth = 1.5;
  pen.font = `11px ${C.font}`;
  return pen;
}

/** As the picture will be drawn: the camera has moved since the last one, and the zoom is in its lens only for a while. */
function project(camera: PerspectiveCamera, zoom: number): void {
  camera.updateMatrixWorld();
  toScreen.copy(camera.projectionMatrix);
  toScreen.elements[0] *= across() * zoom;
  toScreen.elements[5] *= zoom;
  toScreen.multiply(camera.matrixWorldInverse);
}

/** Writes `box`: round the flesh, not only the joints. False when nothing of the body is in the picture. */
function enclose({ rag: { x: at, gone }, def: { RADIUS, HEAD } }: Creature): boolean {
  const m = toScreen.elements;
  const wide = Math.hypot(m[0], m[4], m[8]); // what a metre across takes of the picture at a distance of 1 m
  const high = Math.hypot(m[1], m[5], m[9]);
  let x0 = Number.POSITIVE_INFINITY;
  let x1 = Number.NEGATIVE_INFINITY;
  let y0 = Number.POSITIVE_INFINITY;
  let y1 = Number.NEGATIVE_INFINITY;
  for (let i = 0, o = 0; o < at.length; i++, o += 3) {
    const x = at[o];
    const y = at[o + 1];
    const z = at[o + 2];
    const w = m[3] * x + m[7] * y + m[11] * z + m[15];
    if (w <= 0 || gone?.[i]) continue; // behind the eye
    const px = (m[0] * x + m[4] * y + m[8] * z + m[12]) / w;
    const py = (m[1] * x + m[5] * y + m[9] * z + m[13]) / w;
    const r = (RADIUS[i] + (i === HEAD ? CROWN : 0)) / w;
    const rx = wide * r;
    const ry = high * r;
    if (px - rx < x0) x0 = px - rx;
    if (px + rx > x1) x1 = px + rx;
    if (py - ry < y0) y0 = py - ry;
    if (py + ry > y1) y1 = py + ry;
  }
  box.x0 = x0;
  box.x1 = x1;
  box.y0 = y0;
  box.y1 = y1;
  return x0 <= 1 && x1 >= -1 && y0 <= 1 && y1 >= -1;
}

function draw(pen: CanvasRenderingContext2D, { width, height }: HTMLCanvasElement, body: Creature): void {
  const left = ((box.x0 + 1) / 2) * width - MARGIN;
  const right = ((box.x1 + 1) / 2) * width + MARGIN;
  const top = ((1 - box.y1) / 2) * height - MARGIN;
  const bottom = ((1 - box.y0) / 2) * height + MARGIN;
  pen.strokeStyle = pen.fillStyle = body.phys.dead ? C.grey : C.red;
  pen.strokeRect(left, top, right - left, bottom - top);
  const away = Math.round(eye.distanceTo(rootOf(body, root)));
  pen.fillText(`#${body.id} ${away}m`, left, top - LABEL);
}
