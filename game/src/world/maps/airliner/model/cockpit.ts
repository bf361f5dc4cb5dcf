// cockpit.ts: sticks, levers, buttons and screens.

import { Matrix4, Mesh, MeshBasicMaterial, type Object3D, Vector3 } from 'three';
import type { World } from '../../../world';
import { boxOf, type Part, pivotize } from './nodes';
import { placeOf } from './places';
import type { ButtonRecord, HandleRecord, LabelText, LeverRecord, ScreenRecord } from './records';

const DETENT = 0.32; // rad, as the levers are modelled
const TRAVEL = { min: -0.12, max: 0.6 };
const EYE = new Vector3(12.4, 1.25, 0); // between the pilots
const UNLIT = 0x202224;
const PROUD = 0.001; // m that a picture lies before its screen
const UP = new Vector3(0, 1, 0);
const AHEAD = new Vector3(1, 0, 0);

/**
 * Ids count from one and lists from zero, so '2' gives 1. The id must be a bare number: '2b' would
 * give NaN.
 */
export const numberOf = (id: string): number => Number(id) - 1;

/** Its grip is the middle of its top. */
function handle(W: World, part: Part, i: number): HandleRecord {
  const { min, max } = boxOf(part.node);
  const { x, y, z } = placeOf(part.node);
  // Runs from the part's origin to the middle of its top, along the world's axes and in the
  // modelled pose. With the origin at y 1.1 and the top at 1.3, its y is 0.2.
  const v0 = new Vector3((min.x + max.x) / 2 - x, max.y - y, (min.z + max.z) / 2 - z);
  const g = pivotize(W.scene, part);
  // `rest` must be a copy: the group's own quaternion changes as soon as the handle is turned.
  return { i, x, y, z, g, rest: g.quaternion.clone(), v0, L: v0.length() };
}

/**
 * 'FO' gets index 1 and any other id 0. Sorting makes the list follow that index, not the file's
 * order.
 */
export const sideSticks = (W: World, parts: readonly Part[]): HandleRecord[] =>
  parts.map((part) => handle(W, part, part.id === 'FO' ? 1 : 0)).sort(inOrder);

export const thrustLevers = (W: World, parts: readonly Part[]): LeverRecord[] =>
  parts.map((part) => ({ ...handle(W, part, numberOf(part.id)), ang: DETENT, ...TRAVEL })).sort(inOrder);

const inOrder = (a: HandleRecord, b: HandleRecord) => a.i - b.i;

export function button(W: World, part: Part): ButtonRecord {
  const { id, node } = part;
  const { x, y, z } = boxOf(node).getCenter(new Vector3());
  // Each button gets a material of its own, so that one can light up without the others.
  const mat = new MeshBasicMaterial({ color: UNLIT, toneMapped: false });
  node.traverse((mesh) => {
    if (mesh instanceof Mesh) mesh.material = mat;
  });
  // 'agent2b' is of the kind 'agent'. An id with none of these beginnings is its own kind, as 'ap'
  // is.
  const kind = ['fire', 'agent', 'mw'].find((word) => id.startsWith(word)) ?? id;
  const record = { id, kind, x, y, z, m: pivotize(W.scene, part), mat };
  // Only the digits count: 'agent2b' leaves '2', which is engine index 1. Kinds other than fire
  // and agent don't get the number.
  const eng = Number(id.replace(/\D/g, '')) - 1;
  if (kind === 'fire') return { ...record, eng };
  return kind === 'agent' ? { ...record, eng, n: id.endsWith('b') ? 1 : 0 } : record;
}

/** Its frame is found from its corners: the model may turn it as it likes. */
export function screen({ id, node }: Part): ScreenRecord | null {
  const corners = cornersOf(node);
  node.removeFromParent();
  if (corners.length < 3) return null;
  const centre = corners.reduce((sum, p) => sum.add(p), new Vector3()).divideScalar(corners.length);
  const [a, b, c] = corners;
  // The first three vertices give the plane, so they mustn't lie in one line. Their winding may
  // point the normal either way; the next line turns it towards the pilots.
  const n = b.clone().sub(a).cross(c.clone().sub(a)).normalize();
  if (n.dot(EYE.clone().sub(centre)) < 0) n.negate();
  // World up without its share along the normal, which leaves the picture upright on a tilted
  // screen. On a screen that lies flat nothing remains of it, so the top of the picture then
  // points ahead, along +x.
  const up = UP.clone().addScaledVector(n, -n.dot(UP));
  if (up.lengthSq() < 1e-4) up.copy(AHEAD).addScaledVector(n, -n.dot(AHEAD));
  up.normalize();
  // In this order the three axes are right-handed; the other way round the picture would be
  // mirrored.
  const right = up.clone().cross(n);
  // Twice the farthest distance from the centre: corners at -0.1 and 0.1 give 0.2.
  const reach = (along: Vector3) =>
    2 * Math.max(...corners.map((p) => Math.abs(p.clone().sub(centre).dot(along))));
  const mat = new Matrix4().makeBasis(right, up, n).setPosition(centre.clone().addScaledVector(n, PROUD));
  const { x, y, z } = centre;
  return { id, x, y, z, w: reach(right), h: reach(up), mat };
}

function cornersOf(node: Object3D): Vector3[] {
  const corners: Vector3[] = [];
  node.traverse((mesh) => {
    if (!(mesh instanceof Mesh)) return;
    const { position } = mesh.geometry.attributes;
    for (let i = 0; i < position.count; i++) {
      // In world space, because the screen's node is taken out of the scene afterwards. Vertices
      // that faces share by place but not by index come more than once and weigh more in the
      // centre.
      corners.push(new Vector3().fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld));
    }
  });
  return corners;
}

/** What the model wants to have written on the overhead panel. */
export function textsOf({ userData }: Object3D): LabelText[] {
  // Missing texts, broken JSON or anything but a list give an empty list, so a faulty label can't
  // stop the map from loading.
  try {
    const texts: unknown = JSON.parse(userData.texts ?? '[]');
    return Array.isArray(texts) ? texts.filter(isText) : [];
  } catch {
    return [];
  }
}

/**
 * Looks only at whether the fields are there, not at their types.
 */
const isText = (text: unknown): text is LabelText =>
  typeof text === 'object' && text !== null && 't' in text && 'x' in text && 'z' in text;
