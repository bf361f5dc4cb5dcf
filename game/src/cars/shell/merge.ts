// merge.ts: a car's shell and everything on it as one mesh, drawn at once.

import { BufferAttribute, BufferGeometry, Color } from 'three';
import type { Kit } from '../../world/kit';
import type { LampType } from '../specs/colours';
import type { Loft } from './loft';

/** A part on the shell. Its geometry has no index, but position, normal and `color`. */
export interface DetailPart {
  readonly geo: BufferGeometry;
  readonly light?: number; // lamp 0..7
  readonly lit?: Float32Array; // of each vertex: lamp + where its light arrives as it runs outwards, 0..1
  /** The door that a small part round a point belongs to. */
  readonly tagFn?: DoorAt;
}

export type DoorAt = (x: number, y: number, z: number) => number;

/** A lamp as it lies on the panel, in the order of `Car.lights`. */
export interface LampPart {
  readonly type: LampType;
  readonly geo: BufferGeometry;
  readonly seq: Float32Array | null; // of each vertex, where its light runs outwards: 0..1
}

/** What is laid onto the shell, once a kind. */
export interface SurfaceParts {
  readonly lights: readonly LampPart[];
  readonly frames: Kit; // round them
  readonly bumpers: readonly [front: BufferGeometry, rear: BufferGeometry]; // round their mesh's own origin
  readonly plate: { readonly p: readonly [number, number, number]; readonly rx: number };
}

export interface MergedBody {
  readonly geo: BufferGeometry;
  readonly loftVerts: number; // the shell comes first
  readonly loftTris: number;
}

const SHELL = -2; // `aLight` of what isn't a lamp
const DETAIL = -1;

const paint = new Color();

export function mergeLoft(
  { geo: shell, tag }: Loft,
  color: number,
  parts: readonly DetailPart[],
): MergedBody {
  const loftVerts = tag.length;
  const total = parts.reduce((sum, { geo }) => sum + geo.attributes.position.count, loftVerts);
  const merged = new BufferGeometry();
  const [position, tint] = ['position', 'color', 'normal'].map((name) => {
    const all = new Float32Array(3 * total);
    let from = 0;
    for (const geo of [shell, ...parts.map((part) => part.geo)]) {
      all.set(geo.attributes[name].array, from);
      from += 3 * geo.attributes[name].count;
    }
    merged.setAttribute(name, new BufferAttribute(all, 3));
    return all;
  });
  paint.setHex(color);
  for (let i = 0; i < 3 * loftVerts; i += 3) {
    tint[i] *= paint.r;
    tint[i + 1] *= paint.g;
    tint[i + 2] *= paint.b;
  }
  const light = new Float32Array(total).fill(SHELL, 0, loftVerts).fill(DETAIL, loftVerts);
  const door = new Float32Array(total);
  door.set(tag);
  let from = loftVerts;
  for (const { geo, light: lamp, lit, tagFn } of parts) {
    const { count } = geo.attributes.position;
    if (lit) light.set(lit, from);
    else if (lamp !== undefined) light.fill(lamp, from, from + count);
    if (tagFn) tagTris(position, door, from, count, tagFn);
    from += count;
  }
  merged.setAttribute('aLight', new BufferAttribute(light, 1));
  merged.setAttribute('aDoor', new BufferAttribute(door, 1));
  merged.setIndex(new BufferAttribute(indexOf(shell, loftVerts, total), 1));
  merged.computeBoundingSphere();
  return { geo: merged, loftVerts, loftTris: shell.index ? shell.index.count / 3 : 0 };
}

function indexOf({ index }: BufferGeometry, loftVerts: number, total: number): Uint32Array {
  const shared = index?.array ?? [];
  const all = new Uint32Array(shared.length + total - loftVerts);
  all.set(shared);
  for (let v = loftVerts, i = shared.length; v < total; v++, i++) all[i] = v;
  return all;
}

/** A triangle is never split between a door and the body: its middle decides. */
function tagTris(pos: ArrayLike<number>, out: Float32Array, from: number, count: number, fn: DoorAt): void {
  for (let v = from; v + 2 < from + count; v += 3) {
    const middle = (axis: number) => (pos[3 * v + axis] + pos[3 * v + 3 + axis] + pos[3 * v + 6 + axis]) / 3;
    out.fill(fn(middle(0), middle(1), middle(2)), v, v + 3);
  }
}
