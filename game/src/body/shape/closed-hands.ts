// closed-hands.ts: hands that hold something or make a fist. A hand is one bone, so its fingers don't bend: the mesh has the
// same skin once more with each hand closed, and who closes one wears that. All who share a mesh share these, too.

import { BufferAttribute, type BufferGeometry, type TypedArray } from 'three';
import { FINGER_RANGES, HUMAN_BODY } from './human-mesh';
import type { MeshBody } from './mesh-body';
import { MeshBuilder } from './mesh-builder';
import { buildPosedFingers } from './person/arm';
import { FIST } from './person/fingers';

const NAMES = ['position', 'normal'] as const;

type Attribute = BufferGeometry['attributes'][string];
type Skin = readonly Attribute[];

/** Of a mesh, by which hands are closed: 0 none, 1 the left, 2 the right, 3 both. */
const skins = new WeakMap<MeshBody, (Skin | undefined)[]>();

/** Both as the index of a skin: as the hands were, and as they shall be. */
export function closeHands(geometry: BufferGeometry, body: MeshBody, was: number, which: number): void {
  const [from, to] = [skinOf(body, was), skinOf(body, which)];
  for (const [i, name] of NAMES.entries()) {
    const worn = geometry.attributes[name];
    if (worn === from[i]) geometry.setAttribute(name, to[i]);
    else if (worn instanceof BufferAttribute) bend(worn, from[i].array, to[i].array);
  }
}

/** Of somebody whose skin has been cut, and is nobody else's: the fingers kept their places in it. */
function bend(worn: BufferAttribute, from: TypedArray, to: TypedArray): void {
  for (const [first, end] of FINGER_RANGES) {
    for (let o = 3 * first; o < 3 * end; o++) worn.array[o] += to[o] - from[o];
    worn.addUpdateRange(3 * first, 3 * (end - first));
  }
  worn.needsUpdate = true;
}

/** Made when it is first asked for. */
export function skinOf(body: MeshBody, which: number): Skin {
  const known = skins.get(body) ?? [NAMES.map((name) => body.geometry.attributes[name])];
  skins.set(body, known);
  const skin = known[which] ?? closed(body, which);
  known[which] = skin;
  return skin;
}

const fists: BufferGeometry[] = []; // left, right

function closed({ geometry }: MeshBody, which: number): Skin {
  const [pos, normal] = NAMES.map((name) => geometry.attributes[name].array.slice());
  for (const [side, [first]] of FINGER_RANGES.entries()) {
    if (!(which & (1 << side))) continue;
    fists[side] ??= closedFingers(side === 0 ? 1 : -1);
    const { attributes } = fists[side];
    // A person of another shape has the same fingers, elsewhere.
    const to = attributes.position.array;
    for (let o = 0; o < to.length; o++) pos[3 * first + o] += to[o] - HUMAN_BODY.pos[3 * first + o];
    normal.set(attributes.normal.array, 3 * first);
  }
  return [new BufferAttribute(pos, 3), new BufferAttribute(normal, 3)];
}

function closedFingers(side: 1 | -1): BufferGeometry {
  const mesh = new MeshBuilder();
  buildPosedFingers(mesh, side, FIST);
  return mesh.finish().geometry;
}
