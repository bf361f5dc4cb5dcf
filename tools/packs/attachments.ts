// attachments.ts: what can be mounted on the sample pack's rifle: a silencer on its muzzle, and a sight that magnifies.

import { block, cut, join, rod } from '../assets/guns/shapes';
import { writeModel } from '../assets/model-file';
import { METAL, node, POLYMER } from './rifle';

const TUBE = 110; // mm
const EYE = 34; // mm over the rail

/** The origin lies off its mount on purpose: the game must place it by the point. */
export function makeSilencer(): Promise<Uint8Array> {
  return writeModel([node('body__tube', METAL, rod(-20, TUBE, 15, { bore: 5, edge: 2 }))], 1 / 1000, [
    { name: 'pt_mount', at: [0, 0, 0] },
    { name: 'pt_muzzle', at: [TUBE, 0, 0] },
  ]);
}

export function makeSight(): Promise<Uint8Array> {
  const frame = cut(
    block([-24, 6, -19], [24, 56, 19], 3),
    block([-30, EYE - 15, -15], [30, EYE + 15, 15], 4),
  );
  const lens = block([-0.5, EYE - 15, -15], [0.5, EYE + 15, 15], 0);
  return writeModel(
    [
      node('body__frame', POLYMER, join(frame, block([-24, 0, -12], [24, 8, 12]))),
      node('dot__lens', METAL, lens),
    ],
    1 / 1000,
    [{ name: 'pt_eye', at: [-24, EYE, 0] }],
  );
}
