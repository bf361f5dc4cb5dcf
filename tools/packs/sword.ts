// sword.ts: the sword of the sample pack. Millimetres, the origin at the guard, the edge down.

import { block, type Corner, join, plate, rod, type Solid } from '../assets/guns/shapes';
import { type Look, writeModel } from '../assets/model-file';
import { node, POLYMER } from './rifle';

const STEEL: Look = { name: 'steel', color: 0xc4c8cc, roughness: 0.22, metalness: 0.9 };
const BRASS: Look = { name: 'quv_metal', color: 0x8a6a2c, roughness: 0.4, metalness: 0.35 };

const TIP = 720;
const GRIP = -70;

export function makeSword(): Promise<Uint8Array> {
  return writeModel(
    [
      node('blade__steel', STEEL, blade()),
      node('guard', BRASS, join(block([-12, -62, -9], [4, 62, 9], 4), rod(-176, -150, 17, { edge: 6 }))),
      node('hilt', POLYMER, rod(-152, -10, 13, { edge: 2 })),
    ],
    1 / 1000,
    [
      { name: 'handle__grip', at: [GRIP, 0, 0] },
      { name: 'tip__point', at: [TIP, 8, 0] },
    ],
  );
}

/** Straight at the back, thin towards the edge. */
function blade(): Solid {
  const side: Corner[] = [
    [0, -22],
    [600, -20, 200],
    [TIP, 8],
    [690, 17, 40],
    [0, 20],
  ];
  return plate(side, 7, { edge: 3.2, corner: 0 });
}
