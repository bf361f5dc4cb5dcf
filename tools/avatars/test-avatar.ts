// test-avatar.ts: an avatar file as others make them, for tests and pictures: once in each version of the format. It
// isn't part of the game.

import type { GLTF } from '@gltf-transform/core';
import { type Look, type ModelNode, writeModel } from '../assets/model-file';
import { type Picture, pngFile } from '../assets/pictures/picture-file';
import { clothes, face, glasses, hair, shoes, skin } from './figure';
import { JOINTS, type Joint, lowered } from './joints';
import { addVersion0 } from './version-0';
import { addVersion1 } from './version-1';

export const VERSIONS = ['0', '1'] as const;
export type Version = (typeof VERSIONS)[number];

export const TITLE = 'Test avatar';

/**
 * Shared by the looks spread from it; each `name` ends up as the material's name, which the
 * version writers read: `Frame` alone is kept out of the toon shading.
 */
const MATTE = { roughness: 0.9, metalness: 0 };
const SKIN: Look = { ...MATTE, name: 'Body_Skin', color: 0xf0c4a4 };
const CLOTH: Look = { ...MATTE, name: 'Suit', picture: pngFile(stripes()) }; // a name that tells nothing
const SHOES: Look = { ...MATTE, name: 'Shoes', color: 0x30343c };
const HAIR: Look = { ...MATTE, name: 'Hair', color: 0x5a3a7c, twoSided: true };
const FACE: Look = { ...MATTE, name: 'EyeAndMouth', color: 0x3a2028 };
const GLASSES: Look = { name: 'Frame', color: 0x202020, roughness: 0.3, metalness: 0.8 };

/** Faces +Z as version 1 wants it, or -Z as version 0 does. */
export function testAvatar(version: Version): Promise<Uint8Array> {
  const joints = JOINTS.map(({ name }) => name);
  const parts: ModelNode[] = [
    { joints, name: 'BodyMesh', shape: skin(), look: SKIN },
    { joints, name: 'SuitMesh', shape: clothes(), look: CLOTH, pictured: true },
    { joints, name: 'ShoesMesh', shape: shoes(), look: SHOES },
    { joints, name: 'HairMesh', shape: hair(), look: HAIR },
    { joints, name: 'FaceMesh', shape: face(), look: FACE },
  ];
  const turned = version === '0';
  // Changes the geometry in place, so each builder must hand out a fresh one per call: a shared
  // one would be lowered twice. `node` puts the bones through the same `lowered`, which keeps skin
  // and skeleton together. At y = 1.5 the trunk part is capped at 0.4, which gives 1.44; from 1.2
  // up the shift is a constant 0.06.
  for (const { shape } of parts) {
    const position = shape?.getAttribute('position');
    for (let v = 0; v < (position?.count ?? 0); v++) position?.setY(v, lowered(position.getY(v)));
    if (turned) turnBack(shape);
  }
  // Not lowered with the others: it hangs under the head's node and goes down with that.
  const frame = turned ? turnBack(glasses()) : glasses();
  const skeleton = JOINTS.filter(({ parent }) => parent === null).map((joint) => node(joint, turned, frame));
  // Bones and expressions are bound by node index, and the indices can be looked up once the
  // record exists, hence the callback.
  return writeModel([...skeleton, ...parts], 1, [], (record) => {
    const add = version === '0' ? addVersion0 : addVersion1;
    add(record, (name) => indexOf(record, name), TITLE);
  });
}

/**
 * Half a turn about Y negates x and z. `rotateY` leaves morph targets alone, so they are turned by
 * hand; otherwise expressions would pull the face the wrong way.
 */
function turnBack(shape: ModelNode['shape']): ModelNode['shape'] {
  shape?.rotateY(Math.PI);
  for (const way of shape?.morphAttributes.position ?? []) {
    for (let v = 0; v < way.count; v++) way.setXYZ(v, -way.getX(v), way.getY(v), -way.getZ(v));
  }
  return shape;
}

/**
 * Builds a joint and, by recursion, all below it. `JOINTS` holds world positions but a node's `at`
 * is relative to its parent, so the parent's is subtracted; the root subtracts zero.
 */
function node({ name, parent, at }: Joint, turned: boolean, frame: ModelNode['shape']): ModelNode {
  const from = JOINTS.find((joint) => joint.name === parent)?.at ?? [0, 0, 0];
  const sign = turned ? -1 : 1;
  const parts = JOINTS.filter((joint) => joint.parent === name).map((joint) => node(joint, turned, frame));
  if (name === 'head') parts.push({ name: 'Glasses', shape: frame, look: GLASSES });
  // Each end is lowered before subtracting, since the shift varies with height: spine to chest is
  // 1.0125 - 0.919 = 0.0935, not 0.11.
  const up = lowered(at[1]) - lowered(from[1]);
  return { name, at: [sign * (at[0] - from[0]), up, sign * (at[2] - from[2])], parts };
}

function indexOf({ nodes = [] }: GLTF.IGLTF, name: string): number {
  const i = nodes.findIndex((each) => each.name === name);
  // Without this, -1 would land in the file as an index.
  if (i < 0) throw new Error(`The file has no node ${name}.`);
  return i;
}

function stripes(): Picture {
  const size = 16;
  const data = new Uint8ClampedArray(4 * size * size);
  for (let i = 0; i < size * size; i++) {
    // Rows 0 to 3 of 16 are light: pixel 63 is in row 3, pixel 64 in row 4 and dark.
    const light = Math.floor(i / size) < size / 4;
    data.set(light ? [222, 228, 232, 255] : [52, 96, 134, 255], 4 * i);
  }
  return { width: size, height: size, data };
}
