// fittings.ts: overhead bins, the lids above each row, and the oxygen masks behind them.

import { MathUtils, type Object3D, Quaternion, Vector3 } from 'three';
import type { World } from '../../../world';
import { batches } from './batch';
import { boxOf, type Part } from './nodes';
import { hidden } from './openings';
import { pilotOf, placeOf, rowOf, sideOf } from './places';
import type { BinRecord, MaskRecord, ServiceUnitRecord } from './records';

/**
 * Without a sign: the bin's side supplies it.
 */
const BIN_OPENS = 80; // degrees, where the model doesn't say
const LID_OPENS = 100;
/**
 * Applies to the hidden box alone; the drawn door stays as thin as it is modelled.
 */
const THIN = 0.04; // m: thinner doors would let bags through

/** rad about the part's own X axis. */
function opening({ userData }: Object3D, usual: number): number {
  const { open_deg } = userData;
  // A modelled angle is negated and otherwise used as it is, so 30 gives -30 degrees whatever the
  // side. `usual` has to come with its sign.
  return MathUtils.degToRad(typeof open_deg === 'number' ? -open_deg : usual);
}

const nodesOf = (parts: readonly Part[]) => parts.map(({ node }) => node);

/** Shut. */
const show = ({ batch, i }: ReturnType<typeof batches>[number], { matrixWorld }: Object3D) =>
  batch.set(i, matrixWorld);

export function overheadBins(W: World, parts: readonly Part[]): BinRecord[] {
  // In the order of the parts, so that n finds both the part and its place in a batch.
  const members = batches(W.scene, nodesOf(parts));
  return parts.map(({ id, node }, n) => {
    show(members[n], node);
    const { min, max } = boxOf(node);
    // The sum has the same sign as the middle, so there is no need to halve it.
    const side = sideOf(min.z + max.z);
    const [cx, cy, cz] = [(min.x + max.x) / 2, (min.y + max.y) / 2, (min.z + max.z) / 2];
    // `face` is the distance from the centre line to the nearer side: a bin from z -1.9 to -1.1
    // has 1.1. `base` is a copy, because the node leaves the model later and its own matrix may
    // then be worked out anew without its parents.
    return {
      ...members[n],
      ...{ id, side, x0: min.x, x1: max.x, y0: min.y, y1: max.y, cx, cy },
      face: Math.min(Math.abs(min.z), Math.abs(max.z)),
      base: node.matrixWorld.clone(),
      openRad: opening(node, side * BIN_OPENS),
      boxRef: hidden(W, cx, cy, cz, max.x - min.x, max.y - min.y, Math.max(THIN, max.z - min.z)),
      open: 0,
      latch: 1,
    };
  });
}

export function serviceUnits(W: World, parts: readonly Part[]): ServiceUnitRecord[] {
  const members = batches(W.scene, nodesOf(parts));
  return parts.map(({ id, node }, n) => {
    show(members[n], node);
    const { x, y, z } = placeOf(node);
    const place = { id, x, y, z, side: sideOf(z), row: rowOf(id) };
    const openRad = opening(node, -LID_OPENS);
    // Starts shut: `base` is the modelled pose, and `openRad` is the full turn away from it.
    return { ...members[n], ...place, base: node.matrixWorld.clone(), openRad, open: 0 };
  });
}

/** `mask__L03_1` hangs behind `psu__L03`. */
export function oxygenMasks(W: World, parts: readonly Part[]): MaskRecord[] {
  const members = batches(W.scene, nodesOf(parts));
  for (const { batch, i } of members) {
    // Hiding shrinks the mask to nothing. Once all of a batch are hidden, done() switches its
    // meshes off, so masks cost no draw call until one is set.
    batch.hide(i); // until their lid opens
    batch.done();
  }
  // 'L03_1' belongs to the unit 'L03'. A pilot's mask such as 'CAPT' has no underscore and keeps
  // its whole id; its `pilot` is the seat's index, where a passenger's is -1.
  return parts.map(({ id, node }, n) => ({
    ...members[n],
    id,
    psuId: id.split('_')[0],
    pilot: pilotOf(id),
    anchor: placeOf(node),
    rest: node.getWorldQuaternion(new Quaternion()),
    scale: node.getWorldScale(new Vector3()),
  }));
}
