// hair.ts: the hair of a designed person. One geometry for each style, face shape and helmet is shared by everybody.

import { BufferAttribute, type BufferGeometry, Uint16BufferAttribute } from 'three';
import { B } from '../skeleton/bones';
import { yoxiFit } from './build';
import { faceW } from './face';
import { HairBuilder } from './hair-builder';
import type { HairStyle } from './hair-styles';
import { WIDEST } from './scalp';
import { sharingBuffers } from './sharing';
import { HAIRS, type YoxiData } from './tables';
import { HATS } from './under-hats';

const geometries = new Map<string, BufferGeometry | null>();

type Wearer = Pick<YoxiData, 'hair' | 'face' | 'weight' | 'sex'>;

/** Null when nothing of the hair is to be seen. */
export function hairGeometry(k: Wearer, helmet = 'none'): BufferGeometry | null {
  const style = HAIRS[k.hair];
  const plain = made(`${style}|${helmet}`, () => new HairBuilder(HATS[helmet]).build(style));
  if (!plain) return null;
  const hair =
    k.face === 0 ? plain : made(`${style}|${helmet}|${k.face}`, () => widened(plain, k.face, style));
  // Only long hair reaches the parts of the body that differ.
  return hair && style === 'long' ? yoxiFit(hair, k.weight, k.sex) : hair;
}

const onHead = new WeakMap<BufferGeometry, BufferGeometry>();

/** The same hair for a head that was cut off: whole, whatever of it hung over the body. */
export function hairOfLooseHead(k: Wearer, helmet?: string): BufferGeometry | null {
  const hair = hairGeometry({ ...k, weight: 0.5, sex: 0 }, helmet); // it no longer lies on a body
  const known = hair && onHead.get(hair);
  if (!hair || known) return known ?? null;
  const own = sharingBuffers(hair);
  const { count } = hair.attributes.position;
  const bones = Uint16Array.from({ length: 4 * count }, () => B.HEAD);
  own.setAttribute('skinIndex', new Uint16BufferAttribute(bones, 4));
  onHead.set(hair, own);
  return own;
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
  const hair = sharingBuffers(plain);
  hair.setAttribute('position', new BufferAttribute(pos, 3));
  hair.computeBoundingSphere();
  return hair;
}
