// signs.ts: what is painted on the lab's floor and steps: distances in front of the glass panes, heights
// on the fall-test steps. Each is one mesh with one canvas, drawn once. Without a page there are none.

import { Mesh, MeshStandardMaterial, PlaneGeometry } from 'three';
import { blankCanvas, textureOf } from '../../../core/drawn-texture';
import type { World } from '../../world';
import { fixed } from '../blocks';
import { mergeBoxes } from './decor';

const MONO = 'ui-monospace, Menlo, Consolas, monospace';
const LIFT = 0.004; // m off the surface
const ON_SURFACE = { transparent: true, depthWrite: false, polygonOffset: true, polygonOffsetFactor: -2 };

/** A run-up scale on the floor from x0 to x1, south of panes that stand at z = `panes`. */
export function paneMarks(W: World, x0: number, x1: number, panes: number): void {
  const reach = 8.4; // m
  const scale = 128; // px per m
  const ctx = blankCanvas((x1 - x0) * scale, reach * scale);
  if (!ctx) return;
  drawDistances(ctx, scale);

  // The canvas's top lies at the panes, and whoever runs at them reads the text upright.
  const plane = new PlaneGeometry(x1 - x0, reach).rotateX(-Math.PI / 2).rotateY(Math.PI);
  plane.translate((x0 + x1) / 2, LIFT, panes - reach / 2);
  const marks = new Mesh(
    plane,
    new MeshStandardMaterial({ map: textureOf(ctx, 4), roughness: 0.9, ...ON_SURFACE }),
  );
  marks.renderOrder = 1;
  marks.receiveShadow = true;
  W.scene.add(fixed(marks));
}

/** `scale`: px per m. */
function drawDistances(ctx: CanvasRenderingContext2D, scale: number): void {
  const { width } = ctx.canvas;
  ctx.font = `600 34px ${MONO}`;
  for (const d of [0.5, 1, 1.5, 2, 3, 4, 5, 6, 8]) {
    const whole = Number.isInteger(d);
    const thick = whole ? 8 : 4;
    ctx.fillStyle = whole ? 'rgba(200,20,30,0.9)' : 'rgba(240,240,240,0.75)';
    ctx.fillRect(0, d * scale - thick / 2, width - 96, thick);
    ctx.fillText(`${d} m`, width - 90, d * scale + 14, 88); // no wider than what is left of the canvas
  }
}

/**
 * The height of each of the ten fall-test steps on its north face. They begin at x = `start`, are `long` m long and
 * half a metre higher each; their faces stand at z = `front`.
 */
export function heightLabels(W: World, start: number, long: number, front: number): void {
  const steps = 10;
  const cell = { w: 256, h: 64 }; // px
  const size = { w: 0.8, h: 0.2 }; // m
  const ctx = blankCanvas(steps * cell.w, cell.h);
  if (!ctx) return;
  ctx.textBaseline = 'middle';
  const labels = Array.from({ length: steps }, (_, k) => {
    const top = 0.5 * (k + 1);
    drawHeight(ctx, k * cell.w, top.toFixed(1));
    const plane = new PlaneGeometry(size.w, size.h);
    const { uv } = plane.attributes;
    for (let i = 0; i < uv.count; i++) uv.setX(i, (k + uv.getX(i)) / steps);
    return plane.translate(start + long * k + 0.1 + size.w / 2, top - 0.08 - size.h / 2, front + LIFT);
  });
  const mesh = new Mesh(
    mergeBoxes(labels),
    new MeshStandardMaterial({
      map: textureOf(ctx, 8),
      roughness: 0.9,
      ...ON_SURFACE,
    }),
  );
  mesh.receiveShadow = true;
  W.deco.add(fixed(mesh));
}

function drawHeight(ctx: CanvasRenderingContext2D, x: number, height: string): void {
  ctx.fillStyle = '#c8141e';
  ctx.fillRect(x + 6, 6, 8, 52);
  ctx.fillStyle = 'rgba(245,245,242,0.92)';
  ctx.font = `600 40px ${MONO}`;
  ctx.fillText(height, x + 30, 34);
  const end = x + 30 + ctx.measureText(height).width;
  ctx.font = `600 24px ${MONO}`;
  ctx.fillText('M', end + 6, 39);
}
