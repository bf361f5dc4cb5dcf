// skin-draft.ts: a body's skin while it is cut: the vertices that it had, free to take other bones, and new ones.

import { BufferAttribute, BufferGeometry, type Color, type TypedArray } from 'three';
import type { SkinBone } from '../shape/body-def';
import type { MeshBuilder } from '../shape/mesh-builder';
import { bodyNormals } from '../shape/normals';
import { NO_CUT } from '../shape/regions';
import type { Vec3 } from '../shape/vectors';

interface Column {
  size: number; // numbers a vertex
  old: TypedArray;
  more: number[]; // of the new vertices
}

const OWN = new Set(['aCut', 'skinIndex', 'skinWeight']);
const CODES = new Set(['aReg', 'aCut', 'color']); // never blend

export class SkinDraft {
  readonly index: number[] = []; // the triangles to come
  readonly oldIndex: TypedArray;
  readonly verts: number; // that it had
  readonly pos: TypedArray; // of those
  // Free to be changed. Bones and shares are four a vertex, the strongest first.
  readonly cut: TypedArray;
  readonly si: TypedArray;
  readonly sw: TypedArray;
  private readonly columns = new Map<string, Column>();
  private count: number;

  constructor(geometry: BufferGeometry) {
    for (const [name, { array, itemSize }] of Object.entries(geometry.attributes)) {
      this.columns.set(name, { size: itemSize, old: OWN.has(name) ? array.slice() : array, more: [] });
    }
    this.verts = geometry.attributes.position.count;
    this.count = this.verts;
    this.pos = geometry.attributes.position.array;
    this.oldIndex = geometry.index!.array;
    this.si = this.columns.get('skinIndex')!.old;
    this.sw = this.columns.get('skinWeight')!.old;
    this.cut = this.columns.get('aCut')!.old;
  }

  /** The number k of vertex v in an attribute. */
  read(name: string, v: number, k = 0): number {
    const { size, old, more } = this.columns.get(name)!;
    return v < this.verts ? old[size * v + k] : more[size * (v - this.verts) + k];
  }

  point(v: number): Vec3 {
    return [this.read('position', v), this.read('position', v, 1), this.read('position', v, 2)];
  }

  /** A new vertex on the line from a (t = 0) to b, wholly on one bone. */
  between(a: number, b: number, t: number, bone: SkinBone): number {
    for (const [name, { size, old, more }] of this.columns) {
      for (let k = 0; k < size; k++) {
        const [p, q] = [old[size * a + k], old[size * b + k]];
        if (name === 'skinIndex') more.push(k === 0 ? bone : 0);
        else if (name === 'skinWeight') more.push(k === 0 ? 1 : 0);
        else if (CODES.has(name)) more.push(t < 0.5 ? p : q);
        else more.push(p + t * (q - p));
      }
    }
    return this.count++;
  }

  /** Takes over a small mesh. `shade`: how much of the sky it can't see, 0..1. */
  append(mesh: MeshBuilder, colours: readonly Color[], shade: number): void {
    const given: Record<string, ArrayLike<number>> = {
      position: mesh.pos,
      normal: bodyNormals(mesh),
      skinIndex: mesh.skinIdx,
      skinWeight: mesh.skinW,
      aReg: mesh.region,
      aCut: new Array<number>(mesh.nv).fill(NO_CUT),
      aShade: new Array<number>(mesh.nv).fill(shade),
      color: colours.flatMap((colour) => colour.toArray()),
    };
    for (const [name, { more }] of this.columns) {
      const values = given[name];
      if (!values) throw new Error(`A cut face lacks ${name}.`);
      for (let i = 0; i < values.length; i++) more.push(values[i]);
    }
    for (const v of mesh.index) this.index.push(this.count + v);
    this.count += mesh.nv;
  }

  finish(): BufferGeometry {
    const geometry = new BufferGeometry();
    for (const [name, { size, old, more }] of this.columns) {
      const length = old.length + more.length;
      const all = name === 'skinIndex' ? new Uint16Array(length) : new Float32Array(length);
      all.set(old);
      all.set(more, old.length);
      geometry.setAttribute(name, new BufferAttribute(all, size));
    }
    geometry.setIndex(new BufferAttribute(Uint32Array.from(this.index), 1));
    return geometry;
  }
}
