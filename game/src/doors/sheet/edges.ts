// edges.ts: the faces along which a piece broke off, as thick as the panel. Wood that broke across its grain bristles; on
// glass they are a rim that its own shader draws.

import { BufferAttribute, BufferGeometry, Color } from 'three';
import { burntRims, type RimSide } from './burnt-rims';
import { BODY, GLASS } from './materials';
import { rimAt } from './melted';
import type { Sheet } from './sheet';

const CHAR = new Color(0x15110d); // where the rest has burnt or melted away
const SLAG = new Color(0x2b2725); // on metal that has flowed
const SPIKES = 4; // on each side of a cell that broke across the grain
const SPIKE = 0.035; // m, the longest
const SPIKE_VERTICES = 12;

/** Of a panel whose mask is up to date. */
export function edgeGeometry(S: Sheet, cells: readonly number[], pid: number): BufferGeometry | null {
  const sides = brokenSides(S, cells, pid);
  const melted = meltedRims(S, pid);
  const burnt = burntRims(S, pid);
  const faces = sides.length + melted.length + burnt.length;
  if (faces === 0) return null;
  const across = S.bodyKind === 'wood' ? sides.filter((side) => isAcross(S, side)) : [];
  const edge = new Edge(6 * faces + SPIKE_VERTICES * SPIKES * across.length);
  const inner = new Color(S.prop(BODY).inner);
  for (const side of sides) {
    edge.tint(inner, shade(side.c));
    addFace(edge, S.t / 2, [S.VX[side.p], S.VY[side.p], S.VX[side.q], S.VY[side.q]]);
  }
  for (const side of across) for (let k = 0; k < SPIKES; k++) addSpike(edge, S, side, inner, k);
  edge.tint(CHAR, 1);
  for (const side of burnt) addFace(edge, S.t / 2, side);
  edge.tint(SLAG, 1);
  for (const rim of melted) addRim(edge, S.t / 2, rim);
  return edge.geometry();
}

interface Side {
  c: number; // its cell
  p: number; // the corners: the outside lies to the right of the way from p to q
  q: number;
}

function brokenSides(S: Sheet, cells: readonly number[], pid: number): Side[] {
  const { nu, nv, mat, alive, owner, inShape, burnt } = S;
  const sides: Side[] = [];
  const open = (c: number, n: number) =>
    mat[n] === mat[c] && inShape[n] === 1 && (alive[n] ? owner[n] !== pid : !burnt?.[n]);
  const add = (c: number, p: number, q: number) => {
    if (!isEaten(S, p, q)) sides.push({ c, p, q });
  };
  for (const c of cells) {
    if (mat[c] === GLASS) continue;
    const i = c % nu;
    const j = (c - i) / nu;
    const a = j * (nu + 1) + i;
    const d = a + nu + 1;
    if (j > 0 && open(c, c - nu)) add(c, a, a + 1);
    if (i < nu - 1 && open(c, c + 1)) add(c, a + 1, d + 1);
    if (j < nv - 1 && open(c, c + nu)) add(c, d + 1, d);
    if (i > 0 && open(c, c - 1)) add(c, d, a);
  }
  return sides;
}

const isAcross = ({ mat, VX, VY }: Sheet, { c, p, q }: Side): boolean =>
  mat[c] === BODY && Math.abs(VX[q] - VX[p]) > Math.abs(VY[q] - VY[p]);

/** Whether fire has taken the wood on both sides of it, though not all of their cells. */
function isEaten({ solid, VX, VY, TW, TH, w, h }: Sheet, p: number, q: number): boolean {
  if (!solid) return false;
  const x = Math.min(TW - 1, Math.floor(((VX[p] + VX[q]) / 2 / w) * TW));
  const y = Math.min(TH - 1, Math.floor(((VY[p] + VY[q]) / 2 / h) * TH));
  return solid[y * TW + x] < 128;
}

function addFace(edge: Edge, z: number, [px, py, qx, qy]: RimSide): void {
  edge.triangle(px, py, -z, qx, qy, -z, qx, qy, z);
  edge.triangle(px, py, -z, qx, qy, z, px, py, z);
}

/** From a to b against the clock, as seen from the hole's middle. */
interface Rim {
  ax: number;
  ay: number;
  bx: number;
  by: number;
  a: number; // rad
  b: number;
}

const RIM_FACES = 36; // each a hole
const BESIDE = 0.01; // m, more than a pixel of the mask
const UNDER = 0.0015; // m that a rim reaches under the panel's edge: no light falls through between them

function meltedRims(S: Sheet, pid: number): Rim[] {
  const rims: Rim[] = [];
  for (const hole of S.holes) {
    for (let k = 0; k < RIM_FACES; k++) {
      const [a, middle, b] = [k, k + 0.5, k + 1].map((n) => (2 * Math.PI * n) / RIM_FACES);
      const beside = rimAt(hole, middle) + BESIDE;
      const c = S.cellAt(hole.u + beside * Math.cos(middle), hole.v + beside * Math.sin(middle));
      if (c < 0 || !S.alive[c] || S.owner[c] !== pid) continue;
      const [ra, rb] = [rimAt(hole, a) + UNDER, rimAt(hole, b) + UNDER];
      rims.push({
        ...{ a, ax: hole.u + ra * Math.cos(a), ay: hole.v + ra * Math.sin(a) },
        ...{ b, bx: hole.u + rb * Math.cos(b), by: hole.v + rb * Math.sin(b) },
      });
    }
  }
  return rims;
}

/** Its normals run on from face to face, and lean outwards: it looks rounded off. */
function addRim(edge: Edge, z: number, { ax, ay, bx, by, a, b }: Rim): void {
  const corner = (x: number, y: number, at: number, side: number) =>
    edge.vertex(x, y, side * z, -0.8 * Math.cos(at), -0.8 * Math.sin(at), 0.6 * side);
  corner(ax, ay, a, -1);
  corner(bx, by, b, 1);
  corner(bx, by, b, -1);
  corner(ax, ay, a, -1);
  corner(ax, ay, a, 1);
  corner(bx, by, b, 1);
}

/** A sliver that runs on where the rest of the wood broke off: four faces from a foot on the side to a point. */
function addSpike(edge: Edge, { VX, VY, t }: Sheet, { c, p, q }: Side, colour: Color, k: number): void {
  const random = (n: number) => spread(97 * c + 11 * k + n);
  const at = (k + 0.2 + 0.6 * random(1)) / SPIKES;
  const half = (0.5 * (VX[q] - VX[p])) / SPIKES;
  const x = VX[p] + at * (VX[q] - VX[p]);
  const y = VY[p] + at * (VY[q] - VY[p]);
  const deep = t * (0.1 + 0.1 * random(2));
  const z = (t / 2 - deep) * (2 * random(3) - 1);
  const out = Math.sign(VX[p] - VX[q]); // up from an upper side, down from a lower one
  const tip = [x + half * (random(4) - 0.5), y + out * SPIKE * (0.2 + 0.8 * random(5) ** 2), z] as const;
  edge.tint(colour, 0.75 + 0.35 * random(6));
  edge.triangle(x - half, y, z - deep, x + half, y, z - deep, ...tip);
  edge.triangle(x + half, y, z - deep, x + half, y, z + deep, ...tip);
  edge.triangle(x + half, y, z + deep, x - half, y, z + deep, ...tip);
  edge.triangle(x - half, y, z + deep, x - half, y, z - deep, ...tip);
}

/** 0..1, always the same for the same number. */
const spread = (n: number): number => ((Math.imul(n, 2654435761) >>> 0) % 9973) / 9973;

/** 0.82..1.12: no two neighbours of a break look alike, and each keeps its look. */
const shade = (c: number): number => 0.82 + (0.3 * ((Math.imul(c, 2654435761) >>> 0) % 97)) / 97;

/** Flat coloured triangles. */
class Edge {
  private readonly position: Float32Array;
  private readonly normal: Float32Array;
  private readonly color: Float32Array;
  private readonly rgb = [0, 0, 0];
  private end = 0;

  constructor(vertices: number) {
    this.position = new Float32Array(3 * vertices);
    this.normal = new Float32Array(3 * vertices);
    this.color = new Float32Array(3 * vertices);
  }

  /** Of the triangles that follow. */
  tint({ r, g, b }: Color, light: number): void {
    this.rgb[0] = light * r;
    this.rgb[1] = light * g;
    this.rgb[2] = light * b;
  }

  triangle(
    ax: number,
    ay: number,
    az: number,
    bx: number,
    by: number,
    bz: number,
    cx: number,
    cy: number,
    cz: number,
  ): void {
    const nx = (by - ay) * (cz - az) - (bz - az) * (cy - ay);
    const ny = (bz - az) * (cx - ax) - (bx - ax) * (cz - az);
    const nz = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
    const length = Math.sqrt(nx * nx + ny * ny + nz * nz) || 1;
    this.vertex(ax, ay, az, nx / length, ny / length, nz / length);
    this.vertex(bx, by, bz, nx / length, ny / length, nz / length);
    this.vertex(cx, cy, cz, nx / length, ny / length, nz / length);
  }

  vertex(x: number, y: number, z: number, nx: number, ny: number, nz: number): void {
    const { position, normal, color, rgb, end } = this;
    position[end] = x;
    position[end + 1] = y;
    position[end + 2] = z;
    normal[end] = nx;
    normal[end + 1] = ny;
    normal[end + 2] = nz;
    color[end] = rgb[0];
    color[end + 1] = rgb[1];
    color[end + 2] = rgb[2];
    this.end += 3;
  }

  geometry(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(this.position, 3));
    geometry.setAttribute('normal', new BufferAttribute(this.normal, 3));
    geometry.setAttribute('color', new BufferAttribute(this.color, 3));
    geometry.computeBoundingSphere();
    return geometry;
  }
}
