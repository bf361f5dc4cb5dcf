// buildings.ts: blocks of flats seen at night, many in one mesh. A texture cell is one bay and one storey, 3 m each.

import {
  BufferAttribute,
  BufferGeometry,
  type CanvasTexture,
  Mesh,
  MeshBasicMaterial,
  RepeatWrapping,
} from 'three';
import { drawnTexture, type Pen } from '../../core/drawn-texture';
import { congruential } from '../../core/random';

const STOREY = 3; // m, and the width of a bay

/**
 * Plain lists that grow by six vertices a quad, without an index: three numbers of position, two
 * of uv and three of colour for each vertex. The lists must stay in step.
 */
export interface Batch {
  position: number[];
  uv: number[];
  color: number[];
}

type Corner = [x: number, y: number, z: number];
type Tint = readonly [r: number, g: number, b: number];

/** A block without a floor. `k`: its brightness. */
export function addBuilding(
  arr: Batch,
  x0: number,
  x1: number,
  z0: number,
  z1: number,
  y0: number,
  y1: number,
  cells: number,
  R: () => number,
  k: number,
  tint: Tint = [1, 1, 1],
): void {
  // Whole cells, so that neighbours show other windows
  const ou = Math.floor(cells * R()) / cells;
  // With 8 cells and R() at 0.4 the offset is 3/8, a whole number of bays, so a wall starts at the
  // edge of a bay.
  const ov = Math.floor(cells * R()) / cells;
  // Texture widths per metre: with 8 cells the picture covers 24 m, so a wall of 12 m takes half
  // of it. A length that is no multiple of 3 m cuts its last bay.
  const scale = 1 / (STOREY * cells);
  // a and b are the bottom corners, from left to right as seen from outside. That order turns the
  // front of the triangles outwards; swapped, the wall would be invisible from the street.
  const wall = (a: Corner, b: Corner, length: number): void => {
    const [u1, v1] = [ou + length * scale, ov + (y1 - y0) * scale];
    const [c, d]: Corner[] = [
      [b[0], y1, b[2]],
      [a[0], y1, a[2]],
    ];
    quad(arr, [a, b, c, d], [ou, ov, u1, ov, u1, v1, ou, v1], tint, k);
  };
  wall([x0, y0, z1], [x1, y0, z1], x1 - x0);
  wall([x1, y0, z0], [x0, y0, z0], x1 - x0);
  wall([x1, y0, z1], [x1, y0, z0], z1 - z0);
  wall([x0, y0, z0], [x0, y0, z1], z1 - z0);
  const roof: Corner[] = [
    [x0, y1, z1],
    [x1, y1, z1],
    [x1, y1, z0],
    [x0, y1, z0],
  ];
  // All four corners share one point at the very edge of a bay, clear of its window, so the roof
  // has a single plain colour at half the brightness of the walls.
  quad(arr, roof, new Array(8).fill(0.001), tint, k / 2);
}

/**
 * The corners must go round the edge in order, since the two triangles share the diagonal from 0
 * to 2.
 */
function quad(arr: Batch, corners: Corner[], uv: number[], tint: Tint, k: number): void {
  for (const i of [0, 1, 2, 0, 2, 3]) {
    arr.position.push(...corners[i]);
    arr.uv.push(uv[2 * i], uv[2 * i + 1]);
    // Floats, so a channel may pass 1: a tint of 1.05 at k = 1.1 gives 1.155.
    arr.color.push(tint[0] * k, tint[1] * k, tint[2] * k);
  }
}

export function meshFrom(arr: Batch, tex: CanvasTexture | null): Mesh {
  const g = new BufferGeometry();
  g.setAttribute('position', new BufferAttribute(new Float32Array(arr.position), 3));
  g.setAttribute('uv', new BufferAttribute(new Float32Array(arr.uv), 2));
  g.setAttribute('color', new BufferAttribute(new Float32Array(arr.color), 3));
  g.computeBoundingSphere();
  const mesh = new Mesh(g, new MeshBasicMaterial({ map: tex, vertexColors: true, fog: false }));
  // The vertices already lie where they belong. Whoever moves this mesh later must call
  // updateMatrix() as well.
  mesh.matrixAutoUpdate = false;
  return mesh;
}

// ---- the windows

/** `cells` by `cells` bays of `px` pixels. `detail` adds rooms, people and balconies. Null without a page. */
export function facadeTexture(
  cells: number,
  px: number,
  seed: number,
  detail: boolean,
): CanvasTexture | null {
  const size = cells * px;
  const texture = drawnTexture(size, size, (c) => drawFacade(c, cells, px, seed, detail), 8);
  // Offset and length together often pass 1, which without repeating would smear the last pixels
  // over the wall.
  if (texture) texture.wrapS = texture.wrapT = RepeatWrapping;
  return texture;
}

function drawFacade(c: Pen, cells: number, px: number, seed: number, detail: boolean): void {
  c.fillStyle = '#16191e';
  c.fillRect(0, 0, cells * px, cells * px);
  // One sequence runs through all bays, so an additional R() call in any bay changes those drawn
  // after it.
  const R = congruential(seed);
  for (let row = 0; row < cells; row++) {
    for (let column = 0; column < cells; column++) {
      drawBay(c, column * px, row * px, px, R, detail);
      // One bay in five, shifted from row to row: columns 0 and 5 in row 0, column 3 in row 1,
      // columns 1 and 6 in row 2.
      if (detail && (row + 3 * column) % 5 === 0) railing(c, column * px, row * px, px);
    }
  }
}

function drawBay(c: Pen, x: number, y: number, px: number, R: () => number, detail: boolean): void {
  const w = 20 + Math.floor(8 * R());
  c.fillStyle = `rgb(${w}, ${w + 2}, ${w + 6})`;
  c.fillRect(x, y, px, px);
  // 7.7 pixels in a bay of 128 and 1.9 in one of 32; the floor of one pixel keeps the line in
  // still smaller bays.
  const slab = Math.max(1, 0.06 * px);
  c.fillStyle = 'rgba(0,0,0,0.35)';
  c.fillRect(x, y + px - slab, px, slab);

  const window = { x: x + 0.16 * px, y: y + 0.14 * px, w: 0.68 * px, h: 0.56 * px };
  const lit = R();
  const kind = R();
  // About three windows in ten are lit.
  if (lit < 0.3) litWindow(c, window, kind, R, detail);
  else {
    fillDown(c, window, [
      [0, '#1d2633'],
      [1, '#0b0f15'],
    ]);
  }
  // Frame and middle bar come last, so that they lie over the room and its curtains.
  c.strokeStyle = 'rgba(70,74,80,0.9)';
  c.lineWidth = Math.max(1, px / 40);
  c.strokeRect(window.x, window.y, window.w, window.h);
  c.beginPath();
  c.moveTo(window.x + window.w / 2, window.y);
  c.lineTo(window.x + window.w / 2, window.y + window.h);
  c.stroke();
}

interface Pane {
  x: number;
  y: number;
  w: number;
  h: number;
}

function litWindow(c: Pen, pane: Pane, kind: number, R: () => number, detail: boolean): void {
  const glow = glowOf(kind, R);
  const strength = 0.6 + 0.4 * R();
  c.fillStyle = `rgb(${glow.map((channel) => Math.trunc(channel * strength)).join(', ')})`;
  c.fillRect(pane.x, pane.y, pane.w, pane.h);
  if (!detail) return;
  fillDown(c, pane, [
    [0, 'rgba(255,255,240,0.25)'],
    [0.55, 'rgba(0,0,0,0)'],
    [1, 'rgba(0,0,0,0.45)'],
  ]);
  // Things in the room are drawn before curtains and slats, which therefore cover them.
  inside(c, pane, R);
  const cur = R();
  // One number decides: below 0.35 curtains, from there to 0.5 nine slats, and above that the
  // window is bare.
  if (cur < 0.35) curtains(c, pane, R);
  else if (cur < 0.5) {
    c.fillStyle = 'rgba(30,24,18,0.5)';
    for (let i = 0; i < 9; i++) c.fillRect(pane.x, pane.y + (i * pane.h) / 9, pane.w, pane.h / 22);
  }
}

/** Of a television, a lamp or a cold tube. */
function glowOf(kind: number, R: () => number): [r: number, g: number, b: number] {
  if (kind > 0.9) return [96, 132, 226];
  // The warm light varies in green and blue only, and takes two more numbers from R; the other two
  // kinds are fixed.
  if (kind < 0.62) return [255, 196 + 30 * R(), 120 + 50 * R()];
  return [214, 228, 246];
}

function inside(c: Pen, { x, y, w, h }: Pane, R: () => number): void {
  c.fillStyle = 'rgba(20,14,10,0.55)';
  if (R() < 0.5) c.fillRect(x + (0.1 + 0.4 * R()) * w, y + 0.62 * h, (0.25 + 0.3 * R()) * w, 0.38 * h);
  // In about one room in seven somebody stands: a bar for the body and a disc for the head.
  if (R() >= 0.15) return;
  const at = x + (0.2 + 0.6 * R()) * w;
  c.fillRect(at - 0.04 * w, y + 0.35 * h, 0.08 * w, 0.65 * h);
  c.beginPath();
  c.arc(at, y + 0.3 * h, 0.045 * w, 0, 2 * Math.PI);
  c.fill();
}

function curtains(c: Pen, { x, y, w, h }: Pane, R: () => number): void {
  const cloth = [90 + 80 * R(), 60 + 50 * R(), 40 + 40 * R()].map(Math.trunc);
  c.fillStyle = `rgba(${cloth.join(', ')}, 0.82)`;
  c.fillRect(x, y, 0.22 * w, h);
  c.fillRect(x + 0.78 * w, y, 0.22 * w, h);
}

function railing(c: Pen, x: number, y: number, px: number): void {
  c.fillStyle = 'rgba(55,58,62,0.95)';
  const top = y + 0.66 * px;
  c.fillRect(x + 0.08 * px, top, 0.84 * px, 0.03 * px);
  // Posts stand from 0.1 to 0.91 of the bay, under a rail from 0.08 to 0.92, and are never thinner
  // than a pixel.
  for (let i = 0; i < 10; i++) {
    c.fillRect(x + (0.1 + 0.09 * i) * px, top, Math.max(1, 0.012 * px), 0.2 * px);
  }
}

function fillDown(c: Pen, { x, y, w, h }: Pane, stops: readonly [at: number, color: string][]): void {
  // A gradient is laid in canvas coordinates, not in those of the pane, hence y to y + h.
  const shade = c.createLinearGradient(0, y, 0, y + h);
  for (const [at, color] of stops) shade.addColorStop(at, color);
  c.fillStyle = shade;
  c.fillRect(x, y, w, h);
}
