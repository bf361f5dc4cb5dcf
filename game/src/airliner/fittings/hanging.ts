// hanging.ts: the oxygen masks and their tubes.

import { BufferAttribute, BufferGeometry, LineBasicMaterial, LineSegments, Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { MaskRecord } from '../../world/maps/airliner/model/records';
import type { Airbus } from '../airliner';
import type { Mask } from '../records';

/**
 * Makes a record for each mask from the model's data, and one hidden set of lines for all the
 * tubes. The masks come first because their number sizes the line buffer.
 */
const TUBE = 0xd8d8d0;

export function buildMasks(a: Airbus): void {
  a.maskList = a.spec.masks.map((rec) => hung(a, rec));
  a.tubes = tubesFor(a.maskList.length);
  a.game.world.scene.add(a.tubes);
}

/** A line from each mask that hangs out to where it is fixed. */
function tubesFor(masks: number): LineSegments {
  const ends = new BufferAttribute(new Float32Array(2 * 3 * masks), 3);
  const tubes = new LineSegments(
    new BufferGeometry().setAttribute('position', ends),
    new LineBasicMaterial({ color: TUBE }),
  );
  // All ends are still zero here: there is nothing to show yet, and bounds taken from them would
  // not fit later positions.
  tubes.frustumCulled = tubes.visible = false;
  return tubes;
}

/**
 * The position is a clone, so moving the mask leaves its anchor in place. Only masks that aren't a
 * pilot's get a psu, the first one if no id matches.
 */
function hung({ spec: { psu } }: Airbus, rec: MaskRecord): Mask {
  const quick = rec.pilot >= 0;
  return {
    rec,
    quick,
    pilot: rec.pilot,
    psu: quick ? null : (psu.find(({ id }) => id === rec.psuId) ?? psu[0]),
    anchor: rec.anchor,
    p: rec.anchor.clone(),
    v: new Vector3(),
    drop: quick ? 1 : 0,
    len: quick ? 0.05 : uniform(0.5, 0.62),
    worn: null,
  };
}
