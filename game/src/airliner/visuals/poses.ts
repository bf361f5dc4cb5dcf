// poses.ts: puts lids, masks, sticks and levers where they are.

import { Matrix4, Quaternion, Vector3 } from 'three';
import { isPerson } from '../../body/human/person';
import type { Batch } from '../../world/maps/airliner/model/batch';
import type { BinRecord, ServiceUnitRecord } from '../../world/maps/airliner/model/records';
import type { Airbus } from '../airliner';
import { handles } from '../cockpit/handles';
import type { Mask } from '../records';

const AJAR = 0.2; // of a lid, before the masks behind it can be seen
const TUBE_END = 0.03; // m over the middle of a mask
const CART_BRAKE = 0.9; // m over the floor

const UP = new Vector3(0, 1, 0);
const face = new Vector3();
const turn = new Quaternion();
const pose = new Matrix4();

const angles = new WeakMap<object, number>(); // rad, at which lids were drawn last,
const drawn = new WeakSet<Mask>(); // and masks that hang out: what stands still costs nothing
const touched = new Set<Batch>();

/** Once a frame of dt s. */
export function poses(a: Airbus, dt: number): void {
  for (const b of a.bins) turnLid(b, b.openRad * b.open + Math.sign(b.openRad) * b.bent);
  for (const unit of a.spec.psu) turnLid(unit, unit.openRad * unit.open);
  masks(a);
  for (const batch of touched) batch.done();
  touched.clear();
  handles(a, dt);
  if (a.cart && !a.cart.gone) a._cartI?.pos.set(a.cart.p.x, CART_BRAKE, a.cart.p.z);
}

/** About its own X axis. */
function turnLid(lid: BinRecord | ServiceUnitRecord, angle: number): void {
  if (angles.get(lid) === angle) return;
  angles.set(lid, angle);
  lid.batch.set(lid.i, pose.makeRotationX(angle).premultiply(lid.base));
  touched.add(lid.batch);
}

/** Each that can be seen, and its tube. */
function masks(a: Airbus): void {
  let tubes = 0;
  for (const mask of a.maskList) {
    const { batch, i, scale } = mask.rec;
    if (isOut(mask)) {
      batch.set(i, pose.compose(mask.p, turnOf(a, mask), scale));
      layTube(a, mask, tubes++);
      drawn.add(mask);
    } else if (drawn.delete(mask)) batch.hide(i);
    else continue;
    touched.add(batch);
  }
  if (!a.tubes) return;
  a.tubes.visible = tubes > 0;
  a.tubes.geometry.setDrawRange(0, 2 * tubes);
  if (tubes > 0) a.tubes.geometry.attributes.position.needsUpdate = true;
}

const isOut = ({ quick, worn, psu }: Mask): boolean => (quick ? worn !== null : (psu?.open ?? 0) > AJAR);

/** Its Y axis points away from the face that wears it. */
function turnOf({ game }: Airbus, { worn, rec }: Mask): Quaternion {
  if (!worn) return rec.rest;
  if (worn === 'player') game.camera.getWorldDirection(face);
  else if (isPerson(worn) && worn._abFace) face.copy(worn._abFace);
  else return rec.rest;
  return turn.setFromUnitVectors(UP, face);
}

function layTube({ tubes }: Airbus, { anchor, p }: Mask, n: number): void {
  const position = tubes?.geometry.attributes.position;
  position?.setXYZ(2 * n, anchor.x, anchor.y, anchor.z);
  position?.setXYZ(2 * n + 1, p.x, p.y + TUBE_END, p.z);
}
