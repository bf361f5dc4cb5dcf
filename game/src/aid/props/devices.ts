// devices.ts: the defibrillator and its pads.

import {
  BoxGeometry,
  type CanvasTexture,
  CylinderGeometry,
  Group,
  Mesh,
  MeshStandardMaterial,
  PlaneGeometry,
} from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { once } from '../../core/once';
import { Kit } from '../../world/kit';
import { copies } from './copies';

/** A sticker: in front of what it lies on. */
const decal = (map: CanvasTexture | null, w: number, h: number, transparent = false): Mesh =>
  new Mesh(new PlaneGeometry(w, h), print(map, transparent));

/**
 * The negative offset draws it nearer in depth, so that a print flush with the surface under it
 * does not flicker.
 */
const print = (map: CanvasTexture | null, transparent = false): MeshStandardMaterial =>
  new MeshStandardMaterial({
    ...{ map, transparent, roughness: 0.6, polygonOffset: true, polygonOffsetFactor: -2 },
  });

const ORANGE = 0xe8741e;

/** Where the pads go, a loudspeaker, and what it is. */
function drawPanel(g: Pen): void {
  g.fillStyle = '#5c626a';
  g.fillRect(0, 0, 256, 256);
  g.fillStyle = '#e9ecef';
  g.fillRect(18, 18, 100, 120);
  // Head as x, y and radius, trunk as pairs of x and y, all in canvas pixels with y downward. The
  // two orange boxes that follow mark the pads on this figure, so they move with it.
  figure(g, '#2b2e33', 5, [68, 44, 11], [40, 128, 44, 64, 92, 64, 96, 128]);
  g.fillStyle = '#e8741e';
  g.fillRect(50, 72, 16, 12);
  g.fillRect(74, 96, 16, 12);
  g.fillStyle = '#2b2e33';
  for (let i = 0; i < 5; i++) {
    for (let j = 0; j < 5; j++) disc(g, 160 + 16 * i, 40 + 16 * j, 3.5);
  }
  g.fillStyle = '#e9ecef';
  g.font = 'bold 28px sans-serif';
  g.fillText('AED', 150, 150);
  g.fillStyle = '#f2f2f2';
  bolt(g, 200, 210, 44);
}

function drawPad(g: Pen): void {
  g.fillStyle = '#f5f5f2';
  // 128 by 160 has the same proportions as a pad of 0.1 by 0.125 m, so the print is not stretched.
  g.fillRect(0, 0, 128, 160);
  g.strokeStyle = '#9aa0a6';
  g.lineWidth = 4;
  g.strokeRect(6, 6, 116, 148);
  figure(g, '#6b7178', 3, [64, 36, 12], [36, 140, 40, 58, 88, 58, 92, 140]);
  g.fillStyle = '#e8741e';
  g.fillRect(46, 66, 14, 12);
  g.fillRect(70, 100, 14, 12);
}

function figure(g: Pen, color: string, width: number, head: number[], trunk: number[]): void {
  g.strokeStyle = color;
  g.lineWidth = width;
  g.beginPath();
  g.arc(head[0], head[1], head[2], 0, 2 * Math.PI);
  g.stroke();
  g.beginPath();
  // On an empty path the first `lineTo` only sets the start. The path is not closed, which leaves
  // the trunk open at the bottom.
  for (let i = 0; i < trunk.length; i += 2) g.lineTo(trunk[i], trunk[i + 1]);
  g.stroke();
}

function disc(g: Pen, x: number, y: number, r: number): void {
  g.beginPath();
  g.arc(x, y, r, 0, 2 * Math.PI);
  g.fill();
}

function bolt(g: Pen, x: number, y: number, s: number): void {
  // Pairs of x and y as fractions of `s` round the middle, minus being up. With `s` 44 at (200,
  // 210) the first corner falls on (204.4, 188). Filling closes the outline.
  const corners = [0.1, -0.5, -0.25, 0.05, -0.02, 0.05, -0.12, 0.5, 0.25, -0.08, 0.02, -0.08];
  g.beginPath();
  for (let i = 0; i < corners.length; i += 2) g.lineTo(x + corners[i] * s, y + corners[i + 1] * s);
  g.fill();
}

export interface Aed {
  readonly group: Group;
  /**
   * Each device has its own, so that one can glow without the others.
   */
  readonly btn: MeshStandardMaterial; // of the shock button, which glows
}

const body = copies((): Group => {
  const k = new Kit();
  k.rbox(0.19, 0.068, 0.21, 0.022, 0x2b2e33, 0, 0.034, 0);
  k.rbox(0.165, 0.01, 0.17, 0.004, 0x565b62, 0, 0.068, 0.005);
  k.rbox(0.13, 0.03, 0.04, 0.01, 0x3fa34d, 0, 0.045, -0.105);
  k.rbox(0.09, 0.012, 0.012, 0.004, 0x2f7d3a, 0, 0.062, -0.116);
  k.rbox(0.196, 0.018, 0.12, 0.006, 0x1d1f23, 0, 0.034, 0);
  // The dark ring round the shock button: its x and z, 0.035 and 0.06, are those `aedModel` gives
  // the button, and its radius is 3 mm wider.
  k.cyl(0.023, 0.004, 0x1d1f23, 0.035, 0.0735, 0.06, 0, 0, 0, 28);
  k.cyl(0.011, 0.005, 0x3fa34d, -0.05, 0.0745, 0.06, 0, 0, 0, 20);
  k.cyl(0.008, 0.005, 0x2f6fc2, -0.05, 0.0745, 0.03, 0, 0, 0, 18);
  const top = decal(drawnTexture(256, 256, drawPanel), 0.15, 0.15);
  top.rotation.x = -Math.PI / 2;
  // The plate under it ends at 0.068 + 0.005 = 0.073, so the print lies 0.2 mm over it.
  top.position.y = 0.0732;
  return new Group().add(k.mesh({ roughness: 0.45, metalness: 0.05 }), top);
});

/**
 * One shape for the buttons of all devices: it must outlive any single one, unlike `btn`.
 */
const knob = once(() => new CylinderGeometry(0.02, 0.02, 0.004, 28));

/** Lies flat, panel up, with the pads' cartridge at its -Z end. Whoever puts it away disposes of `btn`. */
export function aedModel(): Aed {
  const btn = new MeshStandardMaterial({ color: ORANGE, roughness: 0.4 });
  const button = new Mesh(knob(), btn);
  button.position.set(0.035, 0.078, 0.06);
  // A fresh copy of the group, so the button added to it appears on this device alone.
  const group = body();
  group.add(button);
  return { group, btn };
}

/** m, and into how many parts it bends. */
export const PAD = { wide: 0.1, long: 0.125, thick: 0.003, columns: 4, rows: 5 } as const;

const edge = once(() => new MeshStandardMaterial({ color: 0xe8e8e4, roughness: 0.8 }));
/**
 * Shared by all pads, so taking one away may free its shapes but not this paint.
 */
const printed = once(() => print(drawnTexture(128, 160, drawPad)));

/** Flat, as it comes: its printed face looks along +Y, the head of the print along -Z. */
export function padMesh(): Mesh {
  const { wide, long, thick, columns, rows } = PAD;
  // New for each pad, because `mouldPad` bends the vertices in place. Columns and rows put them on
  // the grid from which `bend` looks up its heights, 5 by 6 points.
  const shape = new BoxGeometry(wide, thick, long, columns, 1, rows);
  const mesh = new Mesh(shape, edge());
  shape.clearGroups(); // one colour all round, the print on top of it
  // The turn brings the plane's front to +Y and its top edge to -Z. It has the same divisions as
  // the box, so both take the same heights and the print stays on the pad when it bends.
  const face = new PlaneGeometry(wide, long, columns, rows).rotateX(-Math.PI / 2).translate(0, thick / 2, 0);
  // As a child it is found by `eachSheet`, which bends and disposes of it together with the pad.
  mesh.add(new Mesh(face, printed()));
  mesh.castShadow = true;
  return mesh;
}
