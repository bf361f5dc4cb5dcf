// hair-builder.ts: makes the shape of a hair style: a shell over the scalp, and tresses that grow out of it.

import {
  BufferAttribute,
  BufferGeometry,
  CatmullRomCurve3,
  Float32BufferAttribute,
  Uint16BufferAttribute,
  Vector3,
} from 'three';
import { smoothstep } from '../../core/maths';
import { B } from '../skeleton/bones';
import { type HairShell, type HairStyle, SHELLS, TRESSES, type Tress } from './hair-styles';
import { heightAt, scalpAt, scalpPoint, wayDownTo } from './scalp';
import type { Hat } from './under-hats';

const COLUMNS = 60;
const ROWS = 24;
const ROWS_HANGING = 36;
const ACROSS = 0.085; // m, radius of the head

const PRESSED = 0.002; // m that hair is thick under the rim of a helmet

const point = scalpPoint();

export class HairBuilder {
  private readonly pos: number[] = [];
  private readonly si: number[] = [];
  private readonly sw: number[] = [];
  private readonly shade: number[] = [];
  private readonly strand: number[] = [];
  private readonly end: number[] = [];
  private readonly hidden: boolean[] = []; // under the helmet
  private readonly index: number[] = [];

  private hangs = false; // what is being made

  constructor(private readonly hat?: Hat) {}

  /** Null when nothing of it is to be seen. */
  build(style: HairStyle): BufferGeometry | null {
    const shell = SHELLS[style];
    if (!shell) return null;
    this.hangs = Boolean(shell.hangs);
    this.shell(shell);
    this.hangs = true;
    for (const tress of TRESSES[style] ?? []) this.tress(tress);
    if (style === 'spiky') this.spikes();
    if (style === 'bun') this.bun();
    return this.index.length > 0 ? this.finish() : null;
  }

  /** `across`: m over the strands; `end`: the way to their end, 0..1 where they end one by one. The shader draws both. */
  private vert({ x, y, z }: Vector3, shade: number, across: number, end: number, hangs: boolean): number {
    this.pos.push(x, y, z);
    this.shade.push(shade);
    this.strand.push(across);
    this.end.push(end);
    this.hidden.push(this.hat?.covers(x, y, z, this.hangs) ?? false);
    const [head, neck, chest] = hangs ? hairW(y) : [1, 0, 0];
    this.si.push(B.HEAD, B.NECK, B.CHEST, 0);
    this.sw.push(head, neck, chest, 0);
    return this.shade.length - 1;
  }

  private tri(a: number, b: number, c: number): void {
    const { hidden } = this;
    if (!hidden[a] || !hidden[b] || !hidden[c]) this.index.push(a, b, c);
  }

  /** Rows of vertices, each joined to the next. */
  private sheet(rows: readonly (readonly number[])[]): void {
    for (let r = 1; r < rows.length; r++) {
      for (let i = 1; i < rows[r].length; i++) {
        this.tri(rows[r - 1][i - 1], rows[r - 1][i], rows[r][i - 1]);
        this.tri(rows[r - 1][i], rows[r][i], rows[r][i - 1]);
      }
    }
  }

  // ---- the shell

  /** Every column runs from the crown to where hair ends there, so that its edge is as smooth as that line. */
  private shell(shell: HairShell): void {
    const rows = shell.hangs ? ROWS_HANGING : ROWS;
    const top = new Vector3();
    const columns = Array.from({ length: COLUMNS + 1 }, (_, column) => {
      const phi = (column / COLUMNS) * 2 * Math.PI - Math.PI;
      const length = wayDownTo(shell.ends(phi));
      const frays = shell.frays(phi);
      return Array.from({ length: rows + 1 }, (__, row) => {
        const way = (length * row) / rows;
        const y = heightAt(way);
        const cell = { phi, y, left: length - way };
        const { x, z, nx, ny, nz } = scalpAt(phi, y, Boolean(shell.hangs), point);
        const pressed = this.hat?.covers(x, y, z, this.hangs) ? PRESSED : Number.POSITIVE_INFINITY;
        const thick = Math.min(pressed, shell.thick(cell));
        const shade = 0.78 + 0.22 * smoothstep(1.5, 1.77, y);
        top.set(x + thick * nx, y + thick * ny, z + thick * nz);
        this.hat?.tuck(top, 0);
        return this.vert(top, shade, this.across(shell, phi, top, column * row), cell.left / frays, true);
      });
    });
    this.sheet(columns);
  }

  private across({ tie, curls }: HairShell, phi: number, { x, y, z }: Vector3, n: number): number {
    if (curls) return ACROSS * phi + (0.02 * ((7 * n) % 5)) / 4;
    if (!tie) return ACROSS * phi;
    // Round the line from the middle of the head to the tie
    const [tx, ty, tz] = tie;
    toTie.set(tx, ty - MIDDLE, tz).normalize();
    u.copy(FACE).addScaledVector(toTie, -FACE.dot(toTie)).normalize();
    v.crossVectors(toTie, u);
    from.set(tx > 0 ? Math.abs(x) : x, y - MIDDLE, z);
    return ACROSS * Math.atan2(from.dot(v), -from.dot(u));
  }

  // ---- tresses

  private tress({ points, r0, r1, flat, twice, hangs }: Tress): void {
    for (const side of twice ? [1, -1] : [1]) {
      const line = new CatmullRomCurve3(points.map(([x, y, z]) => new Vector3(side * x, y, z)));
      const way = line.getPoints(TRESS_ROWS);
      for (const p of way) this.hat?.tuck(p, r0);
      this.tube(way, r0, r1, flat, hangs, TRESS_FRAYS);
    }
  }

  private tube(points: readonly Vector3[], r0: number, r1: number, flat = 1, hangs = false, frays = 0): void {
    const last = points.length - 1;
    const at = new Vector3();
    const rings = points.map((p, i) => {
      along.subVectors(points[Math.min(last, i + 1)], points[Math.max(0, i - 1)]).normalize();
      u.set(1, 0, 0);
      if (Math.abs(along.x) >= 0.8) u.set(0, 1, 0);
      u.addScaledVector(along, -u.dot(along)).normalize();
      v.crossVectors(along, u);
      const t = i / last;
      const r = (r0 + (r1 - r0) * t ** 2) * (hangs ? 0.3 + 0.7 * smoothstep(0, 0.4, t) : 1);
      return Array.from({ length: AROUND + 1 }, (_, j) => {
        const angle = (j / AROUND) * 2 * Math.PI;
        at.copy(p)
          .addScaledVector(u, r * Math.cos(angle))
          .addScaledVector(v, r * flat * Math.sin(angle));
        const end = frays > 0 ? (1 - t) / frays : 2;
        return this.vert(at, 0.8 + 0.2 * Math.cos(angle), r0 * angle, end, hangs);
      });
    });
    this.sheet(rings);
    if (frays > 0) return;
    const tip = this.vert(points[last], 0.7, 0, 2, hangs);
    for (let j = 0; j < AROUND; j++) this.tri(rings[last][j], tip, rings[last][j + 1]);
  }

  /** Twenty in three circles about the crown; those in front lean forward, the others back. */
  private spikes(): void {
    SPIKES.forEach(([theta, phi], n) => {
      const y = 1.665 + 0.103 * Math.cos(theta);
      const { x, z, nx, ny, nz } = scalpAt(phi, y, false, point);
      const root = new Vector3(x, y, z);
      const normal = new Vector3(nx, ny, nz);
      const front = Math.abs(phi) < 0.6 && theta > 0.3;
      const way = new Vector3(nx, ny + 0.45, nz + (front ? 0.25 : -0.3)).normalize();
      const length = (theta < 0.3 ? 0.055 : theta < 0.7 ? 0.05 : 0.038) * (0.85 + (0.3 * ((7 * n) % 5)) / 4);
      const start = root.clone().addScaledVector(normal, -0.004);
      const to = root.clone().addScaledVector(way, length);
      this.tube([start, start.clone().lerp(to, 0.5), to], 0.021, 0.0015);
    });
  }

  private bun(): void {
    const at = new Vector3();
    const rings = Array.from({ length: 11 }, (_, j) => {
      const polar = (j / 10) * Math.PI;
      return Array.from({ length: 17 }, (__, i) => {
        const angle = (i / 16) * 2 * Math.PI;
        at.set(
          0.034 * Math.sin(polar) * Math.cos(angle),
          1.752 + 0.03 * Math.cos(polar),
          -0.072 + 0.032 * Math.sin(polar) * Math.sin(angle),
        );
        return this.vert(at, 0.85 + 0.15 * Math.cos(polar), 0.03 * polar + 0.012 * angle, 2, false);
      });
    });
    this.sheet(rings);
  }

  private finish(): BufferGeometry {
    const geometry = new BufferGeometry()
      .setAttribute('position', new Float32BufferAttribute(this.pos, 3))
      .setAttribute('skinIndex', new Uint16BufferAttribute(this.si, 4))
      .setAttribute('skinWeight', new Float32BufferAttribute(this.sw, 4))
      .setAttribute('aShade', new Float32BufferAttribute(this.shade, 1))
      .setAttribute('aStrand', new Float32BufferAttribute(this.strand, 1))
      .setAttribute('aEnd', new Float32BufferAttribute(this.end, 1))
      .setIndex(new BufferAttribute(new Uint16Array(this.index), 1));
    geometry.computeVertexNormals();
    closeSeams(geometry);
    geometry.computeBoundingSphere();
    return geometry;
  }
}

const MIDDLE = 1.67; // m, of the head
const FACE = new Vector3(0, -0.6, 0.8); // where the count of strands begins anew, as there are none
const toTie = new Vector3();
const from = new Vector3();

const AROUND = 10;
const TRESS_ROWS = 16;
const TRESS_FRAYS = 0.2; // of its length
const along = new Vector3();
const u = new Vector3();
const v = new Vector3();

/** Elevation from the crown and direction, rad. */
const SPIKES: readonly (readonly [theta: number, phi: number])[] = [
  ...[0, 2.1, -2.1].map((phi) => [0.14, phi] as const),
  ...[-2.6, -1.85, -1.1, -0.35, 0.35, 1.1, 1.85, 2.6].map((phi) => [0.52, phi] as const),
  ...[-2.8, -2.25, -1.7, -1.15, 1.15, 1.7, 2.25, 2.8, Math.PI].map((phi) => [0.9, phi] as const),
];

/** What hangs below the head follows the neck and then the chest: a turned head doesn't push it into the back. */
function hairW(y: number): [head: number, neck: number, chest: number] {
  if (y > 1.56) return [1, 0, 0];
  if (y > 1.46) return [(y - 1.46) / 0.1, 1 - (y - 1.46) / 0.1, 0];
  if (y > 1.4) return [0, (y - 1.4) / 0.06, 1 - (y - 1.4) / 0.06];
  return [0, 0, 1];
}

/** Strands are counted from a seam, whose two sides lie at one place and are lit alike. */
function closeSeams({ attributes: { position, normal } }: BufferGeometry): void {
  const sums = new Map<string, Vector3>();
  const at = new Vector3();
  const sumAt = (i: number) => {
    const key = at.fromBufferAttribute(position, i).multiplyScalar(1e5).round().toArray().join();
    const sum = sums.get(key) ?? new Vector3();
    sums.set(key, sum);
    return sum;
  };
  for (let i = 0; i < position.count; i++) sumAt(i).add(at.fromBufferAttribute(normal, i));
  for (let i = 0; i < position.count; i++) {
    const { x, y, z } = sumAt(i).clone().normalize();
    normal.setXYZ(i, x, y, z);
  }
}
