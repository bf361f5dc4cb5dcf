// kit.ts: builds a thing out of simple shapes and merges them into one vertex-coloured mesh.
// One object, one draw call: parts never become meshes of their own.

import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Color,
  CylinderGeometry,
  Euler,
  ExtrudeGeometry,
  Group,
  type InterleavedBufferAttribute,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  type MeshStandardMaterialParameters,
  Quaternion,
  Shape,
  SphereGeometry,
  TorusGeometry,
  Vector2,
  Vector3,
} from 'three';
import { Faces, quadsOfBox, SIDES, type Triple } from './faces';

/** 0xRRGGBB as a designer picks it, or red, green and blue 0..1 that are linear already. */
export type KitColor = number | Color | readonly [number, number, number];

/** Where a part's centre goes (m) and how it is turned (rad): about Z first, then Y, then X. */
export type Placing = [x?: number, y?: number, z?: number, rx?: number, ry?: number, rz?: number];

export interface KitPart {
  g: BufferGeometry; // in the kit's coordinates, without an index
  rgb: readonly [number, number, number]; // 0..1, linear
  tag?: string; // free for the owner: picks parts out for `geometry`
  door?: number; // of a car, that it moves with
}

/** From one corner to the other, m. */
interface Bar {
  min: Triple;
  max: Triple;
  color: Color;
}

type Span = readonly [number, number];

export interface KitMeshOptions extends MeshStandardMaterialParameters {
  shadow?: boolean; // casts shadows unless false
}

export interface KitChunkOptions extends KitMeshOptions {
  size?: number; // m, side of a cell
}

const CELL = 24; // m: small enough that the 48 m shadow square leaves most of a street out
const Z_AXIS = new Vector3(0, 0, 1);
const UNIT = new Vector3(1, 1, 1);

const place = new Matrix4();
const turn = new Quaternion();
const angles = new Euler();
const at = new Vector3();
const along = new Vector3();
const tint = new Color();

export class Kit {
  readonly parts: KitPart[] = [];
  private readonly bars: Bar[] = [];

  /** Any geometry; one without an index is moved in place, not copied. */
  add(g: BufferGeometry, color: KitColor, x = 0, y = 0, z = 0, rx = 0, ry = 0, rz = 0): this {
    turn.setFromEuler(angles.set(rx, ry, rz));
    return this.put(g, color, at.set(x, y, z));
  }

  box(sx: number, sy: number, sz: number, color: KitColor, ...placing: Placing): this {
    return this.add(new BoxGeometry(sx, sy, sz), color, ...placing);
  }

  /**
   * A box along the axes, from and to in either order, cut like the world's own when it is long. For whole buildings: it
   * takes a fifth of the time of `box`, but isn't found in `parts`.
   */
  beam(x: Span, y: Span, z: Span, color: KitColor): this {
    const [r, g, b] = linear(color);
    this.bars.push({
      min: [Math.min(...x), Math.min(...y), Math.min(...z)],
      max: [Math.max(...x), Math.max(...y), Math.max(...z)],
      color: new Color().setRGB(r, g, b),
    });
    return this;
  }

  /** A box with edges bevelled by r. */
  rbox(sx: number, sy: number, sz: number, r: number, color: KitColor, ...placing: Placing): this {
    return this.add(roundedBox(sx, sy, sz, r), color, ...placing);
  }

  /** A closed cylinder of length h along Y. */
  cyl(
    r: number,
    h: number,
    color: KitColor,
    ...[x, y, z, rx, ry, rz, seg = 14]: [...Placing, seg?: number]
  ): this {
    return this.add(new CylinderGeometry(r, r, h, seg), color, x, y, z, rx, ry, rz);
  }

  /** A closed truncated cone along Y: r0 at the bottom, r1 at the top. */
  cone(
    r0: number,
    r1: number,
    h: number,
    color: KitColor,
    ...[x, y, z, rx, ry, rz, seg = 14]: [...Placing, seg?: number]
  ): this {
    return this.add(new CylinderGeometry(r1, r0, h, seg), color, x, y, z, rx, ry, rz);
  }

  /** A ring of radius R in the XY plane; its tube has the radius r. */
  torus(
    R: number,
    r: number,
    color: KitColor,
    ...[x, y, z, rx, ry, rz, seg = 16]: [...Placing, seg?: number]
  ): this {
    return this.add(new TorusGeometry(R, r, 7, seg), color, x, y, z, rx, ry, rz);
  }

  /** A counter-clockwise outline in XY, extruded along Z and centred on it. */
  prism(
    pts: readonly (readonly [number, number])[],
    depth: number,
    color: KitColor,
    ...placing: Placing
  ): this {
    const outline = new Shape(pts.map(([px, py]) => new Vector2(px, py)));
    const g = new ExtrudeGeometry(outline, { depth, bevelEnabled: false });
    return this.add(g.translate(0, 0, -depth / 2), color, ...placing);
  }

  /** A square bar of thickness t from a to b: ropes, chains, braces. */
  seg(
    ax: number,
    ay: number,
    az: number,
    bx: number,
    by: number,
    bz: number,
    t: number,
    color: KitColor,
  ): this {
    const length = along.set(bx - ax, by - ay, bz - az).length();
    turn.setFromUnitVectors(Z_AXIS, along.normalize());
    return this.put(
      new BoxGeometry(t, t, length),
      color,
      at.set((ax + bx) / 2, (ay + by) / 2, (az + bz) / 2),
    );
  }

  sphere(r: number, color: KitColor, x?: number, y?: number, z?: number, seg = 16): this {
    return this.add(new SphereGeometry(r, seg, Math.ceil(seg * 0.7)), color, x, y, z);
  }

  geometry(
    parts: readonly KitPart[] = this.parts,
    bars: readonly Bar[] = parts === this.parts ? this.bars : [],
  ): BufferGeometry {
    const straight = facesOf(bars);
    let count = straight.vertices;
    for (const { g } of parts) count += g.attributes.position.count;
    const position = new Float32Array(count * 3);
    const normal = new Float32Array(count * 3);
    const color = new Float32Array(count * 3);
    position.set(straight.position);
    normal.set(straight.normal);
    color.set(straight.color);
    let start = straight.position.length;
    for (const { g, rgb } of parts) {
      copyVectors(g.attributes.position, position, start);
      copyVectors(g.attributes.normal, normal, start);
      const end = start + g.attributes.position.count * 3;
      for (let i = start; i < end; i += 3) color.set(rgb, i);
      start = end;
    }
    const merged = new BufferGeometry();
    merged.setAttribute('position', new BufferAttribute(position, 3));
    merged.setAttribute('normal', new BufferAttribute(normal, 3));
    merged.setAttribute('color', new BufferAttribute(color, 3));
    merged.computeBoundingSphere();
    return merged;
  }

  mesh({ shadow = true, ...look }: KitMeshOptions = {}): Mesh<BufferGeometry, MeshStandardMaterial> {
    return shadowed(new Mesh(this.geometry(), painted(look)), shadow);
  }

  /**
   * One mesh for each cell of the ground, so that both the view and the shadow map skip what they don't
   * see: one mesh for a whole street would be drawn twice a frame with all its vertices.
   */
  meshChunks({ shadow = true, size = CELL, ...look }: KitChunkOptions = {}): Group {
    const cells = new Map<string, { parts: KitPart[]; bars: Bar[] }>();
    const cellAt = (x: number, z: number) => {
      const key = `${Math.floor(x / size)},${Math.floor(z / size)}`;
      const cell = cells.get(key) ?? { parts: [], bars: [] };
      cells.set(key, cell);
      return cell;
    };
    for (const part of this.parts) {
      part.g.computeBoundingBox();
      part.g.boundingBox!.getCenter(at);
      cellAt(at.x, at.z).parts.push(part);
    }
    for (const bar of this.bars) {
      for (const piece of cutAcross(cutAcross([bar], 0, size), 2, size)) {
        cellAt((piece.min[0] + piece.max[0]) / 2, (piece.min[2] + piece.max[2]) / 2).bars.push(piece);
      }
    }
    const material = painted(look);
    const group = new Group();
    group.matrixAutoUpdate = false;
    for (const { parts, bars } of cells.values()) {
      const mesh = shadowed(new Mesh(this.geometry(parts, bars), material), shadow);
      mesh.matrixAutoUpdate = false;
      group.add(mesh);
    }
    return group;
  }

  // Uses the rotation in `turn`.
  private put(g: BufferGeometry, color: KitColor, position: Vector3): this {
    const loose = g.index ? g.toNonIndexed() : g;
    if (!loose.attributes.normal) loose.computeVertexNormals();
    loose.applyMatrix4(place.compose(position, turn, UNIT));
    this.parts.push({ g: loose, rgb: linear(color) });
    return this;
  }
}

/** A box whose edges and corners catch the light: bevelled by r, at most 0.9 of the smallest half size. */
export function roundedBox(sx: number, sy: number, sz: number, r: number): BufferGeometry {
  const half = new Vector3(sx / 2, sy / 2, sz / 2);
  const bevel = Math.min(r, 0.9 * half.x, 0.9 * half.y, 0.9 * half.z);
  const inner = half.clone().subScalar(bevel);
  const negInner = inner.clone().negate();
  const g = new BoxGeometry(sx, sy, sz, 3, 3, 3);
  const { position, normal } = g.attributes;
  const p = new Vector3();
  const core = new Vector3();
  for (let i = 0; i < position.count; i++) {
    p.fromBufferAttribute(position, i);
    // The grid lines inside a face move out to where the bevel begins.
    for (const k of ['x', 'y', 'z'] as const) {
      if (Math.abs(p[k]) < half[k] - 1e-5) p[k] = Math.sign(p[k]) * inner[k];
    }
    core.copy(p).clamp(negInner, inner);
    p.sub(core).normalize();
    if (bevel > 0) normal.setXYZ(i, p.x, p.y, p.z);
    position.setXYZ(i, core.x + p.x * bevel, core.y + p.y * bevel, core.z + p.z * bevel);
  }
  return g;
}

function facesOf(bars: readonly Bar[]): Faces {
  const faces = new Faces(bars.reduce((sum, { min, max }) => sum + quadsOfBox(min, max), 0));
  for (const { min, max, color } of bars) {
    for (let side = 0; side < SIDES; side++) faces.add(0, min, max, side, color);
  }
  return faces;
}

/** A line as long as the street would keep its cell in view everywhere: what is longer than a cell is cut at its borders. */
function cutAcross(bars: readonly Bar[], axis: 0 | 2, size: number): readonly Bar[] {
  return bars.flatMap((bar) => {
    const { min, max } = bar;
    if (max[axis] - min[axis] <= size) return bar;
    const pieces: Bar[] = [];
    for (let from = min[axis]; from < max[axis]; ) {
      const to = Math.min(max[axis], size * (Math.floor(from / size + 1e-6) + 1));
      const piece = {
        ...bar,
        min: [...min] as [number, number, number],
        max: [...max] as [number, number, number],
      };
      piece.min[axis] = from;
      piece.max[axis] = to;
      pieces.push(piece);
      from = to;
    }
    return pieces;
  });
}

function linear(color: KitColor): readonly [number, number, number] {
  if (typeof color === 'number') tint.setHex(color);
  else if (color instanceof Color) tint.copy(color);
  else return color;
  return [tint.r, tint.g, tint.b];
}

function painted(look: MeshStandardMaterialParameters): MeshStandardMaterial {
  return new MeshStandardMaterial({ vertexColors: true, roughness: 0.6, metalness: 0.1, ...look });
}

function shadowed<T extends Mesh>(mesh: T, casts: boolean): T {
  mesh.castShadow = casts;
  mesh.receiveShadow = true;
  return mesh;
}

function copyVectors(
  from: BufferAttribute | InterleavedBufferAttribute,
  to: Float32Array,
  start: number,
): void {
  for (let i = 0, o = start; i < from.count; i++, o += 3) {
    to[o] = from.getX(i);
    to[o + 1] = from.getY(i);
    to[o + 2] = from.getZ(i);
  }
}
