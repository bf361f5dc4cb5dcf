// merge.ts: turns the many meshes of a model file into a few that are drawn at once.

import {
  BufferAttribute,
  BufferGeometry,
  Color,
  type InterleavedBufferAttribute,
  type Material,
  Matrix3,
  type Matrix4,
  type Mesh,
  MeshStandardMaterial,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';

type Attribute = BufferAttribute | InterleavedBufferAttribute;

/** What a piece keeps besides places and normals: its picture's coordinates, or its colours, its material's among them. */
export type Keep = 'uv' | 'color' | null;

/**
 * A mesh's shape where M puts it, as plain numbers that fit together with those of any other. A mirrored one still shows
 * its outside.
 */
export function piece(mesh: Mesh, M: Matrix4, keep: Keep): BufferGeometry {
  const { geometry, material } = mesh;
  if (!geometry.hasAttribute('normal')) geometry.computeVertexNormals();
  const { position, normal, uv, color } = geometry.attributes;
  const shape = new BufferGeometry();
  shape.setAttribute(
    'position',
    moved(position, (v) => v.applyMatrix4(M)),
  );
  const turn = new Matrix3().getNormalMatrix(M);
  shape.setAttribute(
    'normal',
    moved(normal, (v) => v.applyMatrix3(turn).normalize()),
  );
  if (keep === 'uv') shape.setAttribute('uv', numbers(uv, position.count));
  if (keep === 'color') shape.setAttribute('color', painted(color, position.count, baseColour(material)));
  return shape.setIndex(indexOf(geometry, M.determinant() < 0));
}

/** Null when there is nothing to merge, or it doesn't fit together. */
export function merged(pieces: readonly BufferGeometry[]): BufferGeometry | null {
  return pieces.length ? mergeGeometries([...pieces]) : null;
}

function baseColour(material: Material | Material[]): Color {
  return material instanceof MeshStandardMaterial ? material.color : new Color(0xffffff);
}

const v = new Vector3();

function moved(from: Attribute, move: (v: Vector3) => void): BufferAttribute {
  const out = new Float32Array(3 * from.count);
  for (let i = 0; i < from.count; i++) {
    move(v.fromBufferAttribute(from, i));
    out[3 * i] = v.x;
    out[3 * i + 1] = v.y;
    out[3 * i + 2] = v.z;
  }
  return new BufferAttribute(out, 3);
}

function numbers(uv: Attribute | undefined, count: number): BufferAttribute {
  const out = new Float32Array(2 * count);
  for (let i = 0; uv && i < count; i++) out.set([uv.getX(i), uv.getY(i)], 2 * i);
  return new BufferAttribute(out, 2);
}

/** The file multiplies a material's colour with that of each corner. */
function painted(color: Attribute | undefined, count: number, { r, g, b }: Color): BufferAttribute {
  const out = new Float32Array(3 * count);
  for (let i = 0; i < count; i++) {
    out[3 * i] = r * (color?.getX(i) ?? 1);
    out[3 * i + 1] = g * (color?.getY(i) ?? 1);
    out[3 * i + 2] = b * (color?.getZ(i) ?? 1);
  }
  return new BufferAttribute(out, 3);
}

/** A mirrored shape is turned inside out, or it would show its inside. */
export function indexOf({ index, attributes }: BufferGeometry, mirrored: boolean): BufferAttribute {
  const count = index?.count ?? attributes.position.count;
  const out = Uint32Array.from({ length: count }, (_, i) => index?.getX(i) ?? i);
  for (let i = 0; mirrored && i < count; i += 3) [out[i + 1], out[i + 2]] = [out[i + 2], out[i + 1]];
  return new BufferAttribute(out, 1);
}
