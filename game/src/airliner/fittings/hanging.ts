// hanging.ts: the oxygen masks and their tubes.

import { Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { MaskRecord } from '../../world/maps/airliner/model/records';
import type { Airbus } from '../airliner';
import type { Mask } from '../records';

export function buildMasks(a: Airbus): void {
  a.maskList = a.spec.masks.map((rec) => hung(a, rec));
}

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
