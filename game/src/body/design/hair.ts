// hair.ts: the hair of a designed person: a shell over the scalp with a rim all round, and tresses that grow out of it.
// One geometry for each style, face shape and helmet is shared by everybody.

import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Float32BufferAttribute,
  MeshStandardMaterial,
  Uint16BufferAttribute,
  Vector3,
} from 'three';
import { after, patched } from '../../core/shader-steps';
import { B } from '../skeleton/bones';
import { yoxiFit } from './build';
import { faceW } from './face';
import { type HairStyle, THICKNESS, TRESSES, type Tress } from './hair-styles';
import { scalpAt, scalpPoint, WIDEST } from './scalp';
import { HAIRS, type YoxiData } from './tables';

/** Where each helmet leaves no room for hair. */
const HAT_MASK: Readonly<Record<string, (y: number, z: number) => boolean>> = {
  hardhat: (y) => y > 1.7,
  steel: (y, z) => y > 1.63 && (z < 0.06 || y > 1.715),
  combat: (y, z) => y > 1.645 && (z < 0.065 || y > 1.705),
  medieval: (y) => y > 1.525,
  diamond: (y, z) => y > 1.585 && (z < 0.03 || y > 1.705),
  moto: (y) => y > 1.525,
};

const geometries = new Map<string, BufferGeometry | null>();

type Wearer = Pick<YoxiData, 'hair' | 'face' | 'weight' | 'sex'>;

/** Null when nothing of the hair is to be seen. */
export function hairGeometry(k: Wearer, helmet = 'none'): BufferGeometry | null {
  const style = HAIRS[k.hair];
  const plain = made(`${style}|${helmet}`, () => new HairBuilder(HAT_MASK[helmet]).build(style));
  if (!plain) return null;
  const hair =
    k.face === 0 ? plain : made(`${style}|${helmet}|${k.face}`, () => widened(plain, k.face, style));
  // Only long hair reaches the parts of the body that differ.
  return hair && style === 'long' ? yoxiFit(hair, k.weight, k.sex) : hair;
}

function made(key: string, make: () => BufferGeometry | null): BufferGeometry | null {
  let hair = geometries.get(key);
  if (hair === undefined) {
    hair = make();
    geometries.set(key, hair);
  }
  return hair;
}

/** For a face of another shape; long hair falls from the head's widest place. */
function widened(plain: BufferGeometry, face: number, style: HairStyle): BufferGeometry {
  const pos = Float32Array.from(plain.attributes.position.array);
  const from = style === 'long' ? WIDEST : 0; // m
  for (let o = 0; o < pos.length; o += 3) pos[o] *= faceW(face, Math.max(pos[o + 1], from));
  const hair = new BufferGeometry().setIndex(plain.index);
  for (const [name, attribute] of Object.entries(plain.attributes)) hair.setAttribute(name, attribute);
  hair.setAttribute('position', new BufferAttribute(pos, 3));
  hair.computeBoundingSphere();
  return hair;
}

const COLUMNS = 40;
const TOP = 1.772; // m
const END = 1.3; // m
const FINE = 0.0085; // m between rows on the head,
const COARSE = 0.03; // and below it
const HEAD_ENDS = 1.55; // m
const RIM = 0.0015; // m under the skin, where the shell's rim ends
const MANY = 1 << 16; // vertices, at most

/** Makes, once, the vertex at the scalp under one of the shell. */
type Roots = Map<number, () => number>;

const point = scalpPoint();

class HairBuilder {
  private readonly pos: number[] = [];
  private readonly si: number[] = [];
  private readonly sw: number[] = [];
  private readonly shade: number[] = [];
  private readonly strand: number[] = [];
  private readonly index: number[] = [];

  constructor(private readonly covered?: (y: number, z: number) => boolean) {}

  build(style: HairStyle): BufferGeometry | null {
    if (style === 'bald') return null;
    this.shell(style);
    for (const tress of TRESSES[style] ?? []) this.tress(tress);
    if (style === 'spiky') this.spikes();
    if (style === 'bun') this.bun();
    return this.index.length > 0 ? this.finish() : null;
  }

  /** `across`: m over the strands, which the shader draws. */
  private vert(x: number, y: number, z: number, shade: number, across: number, hangs: boolean): number {
    this.pos.push(x, y, z);
    this.shade.push(shade);
    this.strand.push(across);
    const [head, neck, chest] = hangs ? hairW(y) : [1, 0, 0];
    this.si.push(B.HEAD, B.NECK, B.CHEST, 0);
    this.sw.push(head, neck, chest, 0);
    return this.shade.length - 1;
  }

  private tri(a: number, b: number, c: number): void {
    const middle = (k: number) => (this.pos[3 * a + k] + this.pos[3 * b + k] + this.pos[3 * c + k]) / 3;
    if (!this.covered?.(middle(1), middle(2))) this.index.push(a, b, c);
  }

  // ---- the shell

  private shell(style: HairStyle): void {
    const hangs = style === 'long';
    const rows: (number | null)[][] = [];
    const roots: Roots = new Map();
    for (let y = TOP; y > END; y -= y > HEAD_ENDS ? FINE : COARSE) {
      const row = rows.length;
      const cells = Array.from({ length: COLUMNS }, (_, column) => {
        const phi = (column / COLUMNS) * 2 * Math.PI - Math.PI;
        const thickness = THICKNESS[style]({ phi, y, column, row });
        return thickness === null ? null : this.cell(phi, y, thickness, hangs, roots);
      });
      rows.push(cells);
    }
    this.crown(rows[0]);
    const first = this.index.length;
    for (let r = 1; r < rows.length; r++) this.band(rows[r - 1], rows[r]);
    this.rim(first, new Set(rows[0]), roots);
  }

  private cell(phi: number, y: number, thick: number, hangs: boolean, roots: Roots): number {
    const { x, z, nx, ny, nz } = scalpAt(phi, y, hangs, point);
    const shade = 0.78 + 0.22 * Math.max(0, Math.min(1, (y - 1.5) / 0.27));
    const across = ACROSS * phi;
    const at = (t: number, dark: number) =>
      this.vert(x + t * nx, y + t * ny, z + t * nz, dark * shade, across, true);
    const outer = at(thick, 1);
    let root: number | undefined;
    roots.set(outer, () => {
      root ??= at(-RIM, 0.6);
      return root;
    });
    return outer;
  }

  private crown(ring: readonly (number | null)[]): void {
    const highest = Math.max(...ring.map((v) => (v === null ? TOP : this.pos[3 * v + 1])));
    const top = this.vert(0, highest + 0.002, -0.004, 1, 0, false);
    ring.forEach((a, u) => {
      const b = ring[(u + 1) % COLUMNS];
      if (a !== null && b !== null) this.tri(top, b, a);
    });
  }

  private band(upper: readonly (number | null)[], lower: readonly (number | null)[]): void {
    for (let u = 0; u < COLUMNS; u++) {
      const next = (u + 1) % COLUMNS;
      const [a, b, c, d] = [upper[u], upper[next], lower[u], lower[next]];
      if (a === null || b === null) continue;
      if (c !== null) this.tri(a, b, c);
      if (d !== null && c !== null) this.tri(b, d, c);
      else if (d !== null) this.tri(a, b, d);
    }
  }

  /** Closes the shell down to the skin wherever it ends: hair has a body, and no scalp shows under its edge. */
  private rim(first: number, crown: ReadonlySet<number | null>, roots: Roots): void {
    const open = new Map<number, [number, number]>();
    for (let i = first; i < this.index.length; i += 3) {
      for (let k = 0; k < 3; k++) {
        const a = this.index[i + k];
        const b = this.index[i + ((k + 1) % 3)];
        if (!open.delete(MANY * b + a)) open.set(MANY * a + b, [a, b]);
      }
    }
    for (const [a, b] of open.values()) {
      if (crown.has(a) && crown.has(b)) continue;
      const [under, beside] = [roots.get(a)?.(), roots.get(b)?.()];
      if (under === undefined || beside === undefined) continue;
      this.index.push(b, a, under, b, under, beside);
    }
  }

  // ---- tresses

  private tress({ points, r0, r1, flat, twice, hangs }: Tress): void {
    for (const side of twice ? [1, -1] : [1]) {
      const line = points.map(([x, y, z]) => new Vector3(side * x, y, z));
      this.tube(line, r0, r1, flat, hangs);
    }
  }

  private tube(points: readonly Vector3[], r0: number, r1: number, flat = 1, hangs = false): void {
    const last = points.length - 1;
    const rings = points.map((p, i) => {
      along.subVectors(points[Math.min(last, i + 1)], points[Math.max(0, i - 1)]).normalize();
      u.set(1, 0, 0);
      if (Math.abs(along.x) >= 0.8) u.set(0, 1, 0);
      u.addScaledVector(along, -u.dot(along)).normalize();
      v.crossVectors(along, u);
      const r = (r0 + (r1 - r0) * (i / last) ** 2) * (hangs && i === 0 ? GROWS_OUT : 1);
      return Array.from({ length: AROUND }, (_, j) => {
        const angle = (j / AROUND) * 2 * Math.PI;
        const [cu, cv] = [r * Math.cos(angle), r * flat * Math.sin(angle)];
        const shade = 0.8 + 0.2 * Math.cos(angle);
        const at = [0, 1, 2].map((k) => p.getComponent(k) + cu * u.getComponent(k) + cv * v.getComponent(k));
        return this.vert(at[0], at[1], at[2], shade, 0.012 * Math.cos(angle) + 0.5 * p.x, hangs);
      });
    });
    const end = points[last].clone().addScaledVector(along, TIP * r1);
    const tip = this.vert(end.x, end.y, end.z, 0.7, 0.5 * end.x, hangs);
    for (let j = 0; j < AROUND; j++) {
      const next = (j + 1) % AROUND;
      for (let i = 0; i < last; i++) {
        this.tri(rings[i][j], rings[i + 1][j], rings[i][next]);
        this.tri(rings[i][next], rings[i + 1][j], rings[i + 1][next]);
      }
      this.tri(rings[last][j], tip, rings[last][next]);
    }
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
      const from = root.clone().addScaledVector(normal, -0.004);
      const to = root.clone().addScaledVector(way, length);
      this.tube([from, from.clone().lerp(to, 0.5), to], 0.021, 0.0015);
    });
  }

  private bun(): void {
    const rings = Array.from({ length: 8 }, (_, j) => {
      const polar = (j / 7) * Math.PI;
      return Array.from({ length: 10 }, (__, i) => {
        const angle = (i / 10) * 2 * Math.PI;
        const x = 0.034 * Math.sin(polar) * Math.cos(angle);
        const y = 1.752 + 0.03 * Math.cos(polar);
        const z = -0.072 + 0.032 * Math.sin(polar) * Math.sin(angle);
        return this.vert(x, y, z, 0.85 + 0.15 * Math.cos(polar), 0.03 * polar + 0.004 * angle, false);
      });
    });
    for (let j = 1; j < rings.length; j++) {
      for (let i = 0; i < 10; i++) {
        const next = (i + 1) % 10;
        this.tri(rings[j - 1][i], rings[j - 1][next], rings[j][i]);
        this.tri(rings[j - 1][next], rings[j][next], rings[j][i]);
      }
    }
  }

  private finish(): BufferGeometry {
    const geometry = new BufferGeometry()
      .setAttribute('position', new Float32BufferAttribute(this.pos, 3))
      .setAttribute('skinIndex', new Uint16BufferAttribute(this.si, 4))
      .setAttribute('skinWeight', new Float32BufferAttribute(this.sw, 4))
      .setAttribute('aShade', new Float32BufferAttribute(this.shade, 1))
      .setAttribute('aStrand', new Float32BufferAttribute(this.strand, 1))
      .setIndex(new BufferAttribute(new Uint16Array(this.index), 1));
    geometry.computeVertexNormals();
    geometry.computeBoundingSphere();
    return geometry;
  }
}

const ACROSS = 0.085; // m, radius of the head
const AROUND = 8;
const GROWS_OUT = 0.3; // of its width, where a lock begins inside the other hair
const TIP = 2; // how far a tress runs out to its point, against its radius there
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

// ---- its material

const materials = new Map<number, MeshStandardMaterial>();

/** Strands of a millimetre and locks of a centimetre, as far as a pixel can show them. */
const STRANDS = /* glsl */ `
float hairNoise(float x) {
  float i = floor(x);
  vec2 h = fract(sin(vec2(i, i + 1.0) * 127.1) * 43758.5453);
  return mix(h.x, h.y, smoothstep(0.0, 1.0, x - i)) - 0.5;
}
float strands() {
  float pixel = fwidth(vStrand);
  float fine = 0.55 * hairNoise(vStrand * 800.0) * (1.0 - smoothstep(0.0004, 0.0012, pixel));
  return fine + 0.5 * hairNoise(vStrand * 150.0) * (1.0 - smoothstep(0.002, 0.006, pixel));
}
`;

export function hairMaterial(color: number): MeshStandardMaterial {
  const known = materials.get(color);
  if (known) return known;
  const material = patched(
    new MeshStandardMaterial({ color, roughness: 0.82, metalness: 0, side: DoubleSide }),
    'yoxi-hair',
    (shader) => {
      const shared = 'varying float vShade;\nvarying float vStrand;';
      shader.vertexShader = after(
        after(shader.vertexShader, 'common', `attribute float aShade;\nattribute float aStrand;\n${shared}`),
        'begin_vertex',
        'vShade = aShade;\nvStrand = aStrand;',
      );
      shader.fragmentShader = after(
        after(shader.fragmentShader, 'common', shared + STRANDS),
        'color_fragment',
        'diffuseColor.rgb *= vShade * (1.0 + strands());',
      );
    },
  );
  materials.set(color, material);
  return material;
}
