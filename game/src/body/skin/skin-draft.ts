// skin-draft.ts: a body's skin while it is cut: the vertices and triangles that it had, free to be changed where they are, and
// new ones after them. What a cut doesn't reach keeps its number, and is only copied.

import { BufferAttribute, BufferGeometry, type TypedArray } from 'three';
import type { SkinBone } from '../shape/body-def';
import type { MeshBuilder } from '../shape/mesh-builder';
import { bodyNormals } from '../shape/normals';
import { NO_CUT } from '../shape/regions';
import type { Vec3 } from '../shape/vectors';

interface Column {
  name: string;
  size: number; // numbers a vertex
  data: TypedArray; // with room for more
  between: 'bone' | 'weight' | 'code' | 'blend'; // what a new vertex between two others gets
}

const BETWEEN: Record<string, Column['between']> = {
  skinIndex: 'bone',
  skinWeight: 'weight',
  aReg: 'code',
  aCut: 'code',
  color: 'code',
};

const ROOM = 4000; // vertices that a cut may add before all has to move; those through the trunk add most, about 3,000

/** What has been cut before, at hand for the next cut: a blast makes five in one frame, and a copy takes 1 ms. */
const drafts = new WeakMap<BufferGeometry, SkinDraft>();

/** Room for the next body of a kind, by the index that all of it share. */
const spares = new WeakMap<BufferAttribute, SkinDraft>();

/** The skin of a body that has its own, in place; else a copy of the one that all bodies of its kind share. */
export function draftOf(geometry: BufferGeometry): SkinDraft {
  const own = drafts.get(geometry);
  if (own) return own;
  const shared = geometry.index!;
  const draft = spares.get(shared) ?? new SkinDraft(geometry);
  spares.delete(shared);
  draft.copy(geometry);
  return draft;
}

/**
 * Lays in room for the next first cut of a kind of body: in the frame of the cut, that alone would take up to 7 ms. One kind
 * a call; false when none lacks it.
 */
export function keepSpare(bodies: readonly { mesh: { geometry: BufferGeometry } }[]): boolean {
  for (const { mesh } of bodies) {
    const { index } = mesh.geometry;
    if (!index || drafts.has(mesh.geometry) || spares.has(index)) continue;
    spares.set(index, new SkinDraft(mesh.geometry));
    return true;
  }
  return false;
}

export class SkinDraft {
  index: Uint32Array;
  private readonly columns: Column[];
  private readonly byName = new Map<string, Column>();
  private room: number; // vertices
  private count = 0;
  private indices = 0;

  /** Empty, with room for the skin and its cuts. */
  constructor({ index, attributes }: BufferGeometry) {
    this.room = attributes.position.count + ROOM;
    this.index = new Uint32Array(index!.count + 6 * ROOM);
    this.columns = Object.entries(attributes).map(([name, { array, itemSize }]) => ({
      name,
      size: itemSize,
      data: emptied(array, itemSize * this.room),
      between: BETWEEN[name] ?? 'blend',
    }));
    for (const column of this.columns) this.byName.set(column.name, column);
  }

  copy({ index, attributes }: BufferGeometry): void {
    this.count = attributes.position.count;
    this.indices = index!.count;
    this.index.set(index!.array);
    for (const { name, data } of this.columns) data.set(attributes[name].array);
  }

  get verts(): number {
    return this.count;
  }

  get tris(): number {
    return this.indices / 3;
  }

  /** An attribute of all vertices. Only good until the next vertex is added. */
  column(name: string): TypedArray {
    return this.byName.get(name)!.data;
  }

  point(v: number): Vec3 {
    const pos = this.column('position');
    return [pos[3 * v], pos[3 * v + 1], pos[3 * v + 2]];
  }

  triangle(a: number, b: number, c: number): void {
    this.reserve(0, 3);
    this.index[this.indices++] = a;
    this.index[this.indices++] = b;
    this.index[this.indices++] = c;
  }

  /** A new vertex on the line from a (t = 0) to b, wholly on one bone. */
  between(a: number, b: number, t: number, bone: SkinBone): number {
    this.reserve(1, 0);
    const v = this.count++;
    for (let n = 0; n < this.columns.length; n++) {
      const { size, data, between } = this.columns[n];
      for (let k = 0; k < size; k++) {
        const p = data[size * a + k];
        const q = data[size * b + k];
        let value = p + t * (q - p);
        if (between === 'code') value = t < 0.5 ? p : q;
        else if (between === 'bone') value = k === 0 ? bone : 0;
        else if (between === 'weight') value = k === 0 ? 1 : 0;
        data[size * v + k] = value;
      }
    }
    return v;
  }

  /** Takes over a small mesh. `shade`: how much of the sky it can't see, 0..1. */
  append(mesh: MeshBuilder, rgb: Float32Array, shade: number): void {
    const { nv, index } = mesh;
    this.reserve(nv, index.length);
    const { count } = this;
    const given: Record<string, ArrayLike<number> | number> = {
      position: mesh.pos,
      normal: bodyNormals(mesh),
      skinIndex: mesh.skinIdx,
      skinWeight: mesh.skinW,
      aReg: mesh.region,
      aCut: NO_CUT,
      aShade: shade,
      color: rgb,
    };
    for (const { name, size, data } of this.columns) {
      const values = given[name];
      if (values === undefined) throw new Error(`A cut face lacks ${name}.`);
      if (typeof values === 'number') data.fill(values, size * count, size * (count + nv));
      else data.set(values, size * count);
    }
    for (let i = 0; i < index.length; i++) this.index[this.indices + i] = count + index[i];
    this.indices += index.length;
    this.count += nv;
  }

  private reserve(verts: number, indices: number): void {
    if (this.count + verts > this.room) {
      this.room = this.count + verts + ROOM;
      for (const column of this.columns) column.data = grown(column.data, column.size * this.room);
    }
    if (this.indices + indices > this.index.length) {
      this.index = grown(this.index, this.indices + indices + 6 * ROOM) as Uint32Array;
    }
  }

  finish(): BufferGeometry {
    const geometry = new BufferGeometry();
    for (const { name, size, data } of this.columns) {
      geometry.setAttribute(name, new BufferAttribute(data.subarray(0, size * this.count), size));
    }
    geometry.setIndex(new BufferAttribute(this.index.subarray(0, this.indices), 1));
    drafts.set(geometry, this);
    return geometry;
  }
}

/** Another of `length` numbers, all 0. */
function emptied(array: TypedArray, length: number): TypedArray {
  const Kind = array.constructor as new (length: number) => TypedArray;
  return new Kind(length).fill(0); // the machine hands out memory only once it is written to
}

/** A copy with room for `length` numbers. */
function grown(array: TypedArray, length: number): TypedArray {
  const copy = emptied(array, length);
  copy.set(array);
  return copy;
}
