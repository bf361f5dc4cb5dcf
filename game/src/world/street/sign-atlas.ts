// sign-atlas.ts: all signs of a map on one texture, in one mesh.

import { BufferAttribute, BufferGeometry, Euler, Mesh, MeshStandardMaterial, Vector3 } from 'three';
import { blankCanvas, type Pen, textureOf } from '../../core/drawn-texture';
import { drawSign } from './draw-sign';

/** Where a sign hangs, m and rad in the world, and what it says. Which words it needs is for its kind to say. */
export interface SignSpec {
  kind: string; // see draw-sign.ts
  x: number; // middle of its face
  y: number;
  z: number;
  w: number;
  h: number;
  ry: number; // 0 faces +z
  rx?: number; // how far its top leans forward
  back?: number; // it has a second face, so far behind the first
  fine?: number; // px per m, for one that is smaller than others of its kind

  text?: string;
  sub?: string; // second line
  num?: string; // house numbers beside a street's name
  lines?: readonly string[];
  bg?: string;
  fg?: string;
  font?: string; // a key of `FONT`
  weight?: number;
  inner?: boolean; // a fine line within the frame
  track?: number; // space between letters, as a share of their size
  seed?: number; // of the marks on a paper target
}

/** With its cell in the atlas, px from the top left. */
export interface Sign extends SignSpec {
  px: number;
  py: number;
  pw: number;
  ph: number;
}

const WIDTH = 2048; // px
const MARGIN = 4; // px
const WIDEST = WIDTH - 2 * MARGIN;
const MOST = 4096; // px of height

const FINENESS: Readonly<Record<string, number | undefined>> = {
  board: 150,
  letters: 170,
  blade: 220,
  street: 300,
  speed: 300,
  nopark: 300,
  bus: 300,
  aframe: 300,
  hours: 420,
  plate: 400,
  target: 360,
}; // px per m

/** Counter-clockwise from the lower left, 0..1. */
const CORNERS = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
] as const;

const turn = new Euler(0, 0, 0, 'YXZ');
const corner = new Vector3();
const normal = new Vector3();

export class SignAtlas {
  readonly list: Sign[] = [];

  add(sign: SignSpec): Sign {
    const added = Object.assign(sign, { px: 0, py: 0, pw: 0, ph: 0 });
    this.list.push(added);
    return added;
  }

  /** Once, when all signs are there. */
  build(): Mesh<BufferGeometry, MeshStandardMaterial> {
    const { list } = this;
    for (const sign of list) measure(sign);
    const height = pack(list);
    const mesh = new Mesh(faces(list, height), look(list, height));
    mesh.matrixAutoUpdate = false;
    mesh.receiveShadow = true;
    mesh.renderOrder = 1;
    return mesh;
  }
}

function measure(sign: Sign): void {
  const fineness = sign.fine ?? FINENESS[sign.kind] ?? 200;
  sign.pw = Math.max(8, Math.round(sign.w * fineness));
  sign.ph = Math.max(8, Math.round(sign.h * fineness));
  if (sign.pw <= WIDEST) return;
  const scale = WIDEST / sign.pw;
  sign.pw = WIDEST;
  sign.ph = Math.floor(sign.ph * scale);
}

/** In rows, the tallest first. Returns the atlas's height in px. */
function pack(list: readonly Sign[]): number {
  let x = 0;
  let y = 0;
  let row = 0; // px, its height
  for (const sign of [...list].sort((a, b) => b.ph - a.ph)) {
    if (x + sign.pw + MARGIN > WIDTH) {
      x = 0;
      y += row;
      row = 0;
    }
    sign.px = x + MARGIN;
    sign.py = y + MARGIN;
    x += sign.pw + MARGIN;
    row = Math.max(row, sign.ph + MARGIN);
  }
  let height = 64;
  while (height < y + row + MARGIN && height < MOST) height *= 2;
  return height;
}

/** Every sign as one face that looks along its turned +z, and a second one where it has a back. */
function faces(list: readonly Sign[], height: number): BufferGeometry {
  const positions: number[] = [];
  const normals: number[] = [];
  const uvs: number[] = [];
  const index: number[] = [];
  const face = (sign: Sign, heading: number, out: number): void => {
    const first = positions.length / 3;
    turn.set(sign.rx ?? 0, heading, 0);
    normal.set(0, 0, 1).applyEuler(turn);
    for (const [u, v] of CORNERS) {
      corner.set((u - 0.5) * sign.w, (v - 0.5) * sign.h, 0).applyEuler(turn);
      positions.push(
        sign.x + corner.x + out * Math.sin(heading),
        sign.y + corner.y,
        sign.z + corner.z + out * Math.cos(heading),
      );
      normals.push(normal.x, normal.y, normal.z);
      uvs.push((sign.px + u * sign.pw) / WIDTH, 1 - (sign.py + (1 - v) * sign.ph) / height);
    }
    index.push(first, first + 1, first + 2, first, first + 2, first + 3);
  };
  for (const sign of list) {
    face(sign, sign.ry, 0);
    if (sign.back !== undefined) face(sign, sign.ry + Math.PI, sign.back);
  }
  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(new Float32Array(positions), 3))
    .setAttribute('normal', new BufferAttribute(new Float32Array(normals), 3))
    .setAttribute('uv', new BufferAttribute(new Float32Array(uvs), 2))
    .setIndex(index);
}

/** Without a page it has no picture. */
function look(list: readonly Sign[], height: number): MeshStandardMaterial {
  const g = blankCanvas(WIDTH, height);
  if (g) for (const sign of list) drawInCell(g, sign);
  return new MeshStandardMaterial({
    map: g && textureOf(g, 8),
    transparent: true,
    depthWrite: false,
    roughness: 0.62,
    metalness: 0,
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
}

function drawInCell(g: Pen, sign: Sign): void {
  g.save();
  g.translate(sign.px, sign.py);
  g.beginPath();
  g.rect(0, 0, sign.pw, sign.ph);
  g.clip();
  drawSign(g, sign);
  g.restore();
}
