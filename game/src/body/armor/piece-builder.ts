// piece-builder.ts: puts pieces of armour together out of shells with thickness and of blocks, in the rest pose of the
// standard body. Every vertex carries its colour and the bones that it follows.

import { BufferAttribute, BufferGeometry, Color, Vector3 } from 'three';
import type { SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';

/** Up to four bones and how much each counts. */
export type Weights = readonly (readonly [bone: SkinBone, weight: number])[];

/**
 * Unit vectors at right angles to one another: box() multiplies them by half sizes, so a longer
 * one would stretch the block.
 */
export type Axes = readonly [x: Vector3, y: Vector3, z: Vector3];

/** A point of a surface and its outward normal, of any length. */
export interface SurfacePoint {
  p: Vector3;
  n: Vector3;
}

/**
 * The callbacks get the shell's own points, not copies, and must not change them. Walls ask for
 * their colour with u and v at 0, so a colour that depends on these instead of on p will not match
 * there.
 */
export interface ShellOptions {
  closedU?: boolean; // the last column meets the first
  skip?: (iu: number, iv: number, mid: Vector3) => boolean; // leaves a cell out
  color: (p: Vector3, u: number, v: number) => Color;
  inner?: Color; // darker than outside when absent
  w: (p: Vector3) => Weights;
}

export const HEADW: Weights = [[B.HEAD, 1]];
/**
 * Shared by callers; clone a vector before changing it.
 */
export const WORLD_AXES: Axes = [new Vector3(1, 0, 0), new Vector3(0, 1, 0), new Vector3(0, 0, 1)];

const INSIDE = 0.45; // x, how much darker the inner face is

export const paint = (hex: number): Color => new Color(hex);
/**
 * Clones first, as multiplyScalar works in place and a paint is used for several parts. k above 1
 * brightens.
 */
export const shade = (c: Color, k: number): Color => c.clone().multiplyScalar(k);

/**
 * Collects flat lists that geometry() turns into buffers. v() lengthens the four vertex lists in
 * step, so a vertex has the same number in each of them. Triangles come after their vertices,
 * because tri() reads the positions back to find the winding.
 */
export class PieceBuilder {
  private readonly position: number[] = [];
  private readonly color: number[] = [];
  private readonly bone: number[] = [];
  private readonly weight: number[] = [];
  private readonly index: number[] = [];

  /** Returns the new vertex's number. */
  v(p: Vector3, c: Color, w: Weights): number {
    this.position.push(p.x, p.y, p.z);
    this.color.push(c.r, c.g, c.b);
    // Makes the shares add up to 1: weights 1 and 3 become 0.25 and 0.75, followed by two zeros.
    // An empty list gives four zeros instead of NaN. The sum runs over the whole list but four are
    // written, so more than four must not come in.
    const sum = w.reduce((all, [, share]) => all + share, 0) || 1;
    for (let i = 0; i < 4; i++) {
      this.bone.push(w[i]?.[0] ?? 0);
      this.weight.push((w[i]?.[1] ?? 0) / sum);
    }
    return this.position.length / 3 - 1;
  }

  /** Seen from the side that n points to. */
  tri(a: number, b: number, c: number, n: Vector3): void {
    // The cross product shows which way a, b, c faces; when that is against n, two corners are
    // swapped. Callers therefore need not care about winding, just about n. A triangle without
    // area, as at a dome's crown, gives 0 and keeps its order.
    const facing = this.edge(a, b).cross(this.edge(a, c)).dot(n);
    if (facing < 0) this.index.push(a, c, b);
    else this.index.push(a, b, c);
  }

  /**
   * The corners must go around the edge, since both triangles share the diagonal from a to c.
   */
  quad(a: number, b: number, c: number, d: number, n: Vector3): void {
    this.tri(a, b, c, n);
    this.tri(a, c, d, n);
  }

  private edge(a: number, b: number): Vector3 {
    return this.at(b).sub(this.at(a));
  }

  /**
   * A fresh vector, which edge() may change without touching the list.
   */
  private at(i: number): Vector3 {
    return new Vector3().fromArray(this.position, 3 * i);
  }

  /** A surface of NU by NV cells; its thickness goes inward. Rims and holes show it with hard edges. */
  shell(
    NU: number,
    NV: number,
    f: (u: number, v: number) => SurfacePoint,
    thick: number,
    opt: ShellOptions,
  ): void {
    new Shell(this, NU, NV, f, thick, opt).build();
  }

  /** Half sizes h along the axes. Faces: +X -X +Y -Y +Z -Z. */
  box(
    c: Vector3,
    h: readonly [number, number, number],
    ax: Axes,
    color: Color,
    w: Weights,
    skipFace: ((face: number) => boolean) | null = null,
  ): void {
    for (let face = 0; face < 6; face++) {
      if (skipFace?.(face)) continue;
      // Faces 0 to 5 give axes 0, 0, 1, 1, 2, 2, and odd ones point backwards: face 3 is axis 1
      // with a negative sign, -Y.
      const k = face >> 1;
      const [i, j] = [(k + 1) % 3, (k + 2) % 3];
      const n = ax[k].clone().multiplyScalar(face % 2 ? -1 : 1);
      const middle = c.clone().addScaledVector(n, h[k]);
      // The faces do not share corners: computeVertexNormals averages over shared vertices and
      // would round off the block.
      const corner = (a: number, b: number) =>
        this.v(
          middle
            .clone()
            .addScaledVector(ax[i], a * h[i])
            .addScaledVector(ax[j], b * h[j]),
          color,
          w,
        );
      this.quad(corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1), n);
    }
  }

  geometry(): BufferGeometry {
    const g = new BufferGeometry();
    g.setAttribute('position', new BufferAttribute(new Float32Array(this.position), 3));
    g.setAttribute('color', new BufferAttribute(new Float32Array(this.color), 3));
    // Bone numbers stay integers here, four to a vertex, in step with the weights below.
    g.setAttribute('skinIndex', new BufferAttribute(new Uint16Array(this.bone), 4));
    g.setAttribute('skinWeight', new BufferAttribute(new Float32Array(this.weight), 4));
    g.setIndex(this.index);
    // Needs positions and index in place. Where triangles share vertices the surface shades
    // smoothly, where they have their own it shows an edge.
    g.computeVertexNormals();
    g.computeBoundingSphere();
    return g;
  }
}

/**
 * Works for one shell() call. It lays down the whole grid of outer and inner vertices, then joins
 * them cell by cell, and closes the gap between both faces wherever a neighbouring cell does not
 * exist. Its four lists share one numbering, that of corner().
 */
class Shell {
  private readonly outer: number[] = [];
  private readonly inner: number[] = [];
  private readonly points: Vector3[] = [];
  private readonly normals: Vector3[] = [];
  private readonly columns: number;

  constructor(
    private readonly ab: PieceBuilder,
    private readonly NU: number,
    private readonly NV: number,
    private readonly f: (u: number, v: number) => SurfacePoint,
    private readonly thick: number,
    private readonly opt: ShellOptions,
  ) {
    // A closed shell of 48 cells has 48 columns, and the last cell reaches back to column 0, so no
    // seam shows in the shading. An open one needs 49.
    this.columns = opt.closedU ? NU : NU + 1;
  }

  build(): void {
    // Must come first: exists() and addCell() read the stored points.
    this.addPoints();
    for (let iv = 0; iv < this.NV; iv++) {
      for (let iu = 0; iu < this.NU; iu++) if (this.exists(iu, iv)) this.addCell(iu, iv);
    }
  }

  private addPoints(): void {
    const { ab, NU, NV, columns, thick, opt } = this;
    for (let iv = 0; iv <= NV; iv++) {
      for (let iu = 0; iu < columns; iu++) {
        const [u, v] = [iu / NU, iv / NV];
        const { p, n } = this.f(u, v);
        // Surfaces hand over normals of any length, but the thickness below is metres along this
        // one.
        n.normalize();
        const color = opt.color(p, u, v);
        const w = opt.w(p);
        // Keeps the vector itself, so f has to return a new one for each call.
        this.points.push(p);
        this.normals.push(n);
        this.outer.push(ab.v(p, color, w));
        this.inner.push(ab.v(p.clone().addScaledVector(n, -thick), opt.inner ?? shade(color, INSIDE), w));
      }
    }
  }

  private corner(iu: number, iv: number): number {
    // Wraps around when closed: with 48 columns, -1 becomes 47 and 48 becomes 0. The added NU is
    // there because % keeps the sign of a negative number.
    return iv * this.columns + (this.opt.closedU ? (iu + this.NU) % this.NU : iu);
  }

  private middle(iu: number, iv: number): Vector3 {
    // Halfway between two opposite corners of the outer face, which on a curved cell lies slightly
    // inside the surface.
    const [a, c] = [this.corner(iu, iv), this.corner(iu + 1, iv + 1)];
    return this.points[a].clone().add(this.points[c]).multiplyScalar(0.5);
  }

  private exists(iu: number, iv: number): boolean {
    const { NU, NV, opt } = this;
    // Rows beyond either end do not exist, which is what puts walls along the rims. Columns beyond
    // the ends are missing just in an open shell; a closed one wraps them, so that `skip` gets a
    // column within 0 to NU - 1.
    if (iv < 0 || iv >= NV || (!opt.closedU && (iu < 0 || iu >= NU))) return false;
    const column = (iu + NU) % NU;
    return !opt.skip?.(column, iv, this.middle(column, iv));
  }

  private addCell(iu: number, iv: number): void {
    const { ab, outer, inner } = this;
    const corners = [
      this.corner(iu, iv),
      this.corner(iu + 1, iv),
      this.corner(iu + 1, iv + 1),
      this.corner(iu, iv + 1),
    ];
    const [a, b, c, d] = corners;
    // One corner's normal is enough, as it merely decides which way the faces look.
    const n = this.normals[a];
    ab.quad(outer[a], outer[b], outer[c], outer[d], n);
    ab.quad(inner[a], inner[b], inner[c], inner[d], n.clone().negate());
    // In the order of the corners: neighbour number `side` lies across the edge from corner `side`
    // to the next. Reordering one list without the other would put walls on the wrong edges.
    const beside = [
      [iu, iv - 1],
      [iu + 1, iv],
      [iu, iv + 1],
      [iu - 1, iv],
    ];
    const middle = this.middle(iu, iv);
    beside.forEach(([u, v], side) => {
      if (!this.exists(u, v)) this.addWall(corners[side], corners[(side + 1) % 4], middle);
    });
  }

  private addWall(e0: number, e1: number, middle: Vector3): void {
    const { ab, points, normals, thick, opt } = this;
    const color = opt.color(points[e0], 0, 0);
    // New vertices instead of those of the faces, which keeps the edge hard. They take position
    // and weights from the same points, so the wall stays joined to both faces when bones move.
    const end = (e: number, deep: number) =>
      ab.v(points[e].clone().addScaledVector(normals[e], -deep), color, opt.w(points[e]));
    // From the middle of the cell to the middle of the edge: away from the material, into the hole
    // or past the rim.
    const out = points[e0].clone().add(points[e1]).multiplyScalar(0.5).sub(middle);
    ab.quad(end(e0, 0), end(e1, 0), end(e1, thick), end(e0, thick), out);
  }
}

// ---- blocks

type Cell = (i: number, j: number, k: number) => boolean;

/**
 * boxOf alone decides where a cell lies. Since faces between occupied neighbours are dropped,
 * their boxes have to touch, or one could look inside.
 */
export interface BlockGrid {
  n: readonly [number, number, number];
  occ: Cell; // false outside the grid
  boxOf: (i: number, j: number, k: number) => { c: Vector3; h: readonly [number, number, number] };
  color: (i: number, j: number, k: number) => Color;
  w: (c: Vector3) => Weights;
  mirrored?: boolean; // cells run the other way along x
}

/** One box for each occupied cell, without the faces between neighbours. */
export function voxels(ab: PieceBuilder, { n, occ, boxOf, color, w, mirrored }: BlockGrid): void {
  // In a mirrored grid cell i + 1 lies towards -x, so the +X face of cell i is hidden by cell i -
  // 1.
  const ahead = mirrored ? -1 : 1;
  for (let i = 0; i < n[0]; i++) {
    for (let j = 0; j < n[1]; j++) {
      for (let k = 0; k < n[2]; k++) {
        if (!occ(i, j, k)) continue;
        const { c, h } = boxOf(i, j, k);
        // Asks for the neighbour on the side of the face. At the border this goes to -1 or n,
        // hence the rule that occ answers false there.
        const hidden = (face: number): boolean => {
          const step = face % 2 ? -1 : 1;
          if (face < 2) return occ(i + step * ahead, j, k);
          return face < 4 ? occ(i, j + step, k) : occ(i, j, k + step);
        };
        ab.box(c, h, WORLD_AXES, color(i, j, k), w(c), hidden);
      }
    }
  }
}

/** In 0..1 and always the same for a cell. */
export function hash3(i: number, j: number, k: number): number {
  let h = Math.imul(i, 73856093) ^ Math.imul(j, 19349663) ^ Math.imul(k, 83492791);
  // A plain product, which can pass 2 ** 53 and get rounded before ^ cuts it back to 32 bits. It
  // repeats exactly for the same cell, but Math.imul here would give other values and so another
  // pattern.
  h = (h ^ (h >>> 13)) * 1274126177;
  // >>> 0 makes the number unsigned, so the result starts at 0, as for cell (0, 0, 0), and stays
  // below 1.
  return ((h ^ (h >>> 16)) >>> 0) / 2 ** 32;
}
