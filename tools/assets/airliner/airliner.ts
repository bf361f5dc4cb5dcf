// airliner.ts: a narrow-body airliner of our own: its cabin, its cockpit, its wings and engines. The game knows each part
// by the name of its node.

import { type ModelNode, writeModel } from '../model-file';
import { cockpitNodes } from './cockpit';
import { engineNodes } from './engines';
import { galleyNodes } from './galleys';
import { hullNodes } from './hull';
import { placeNodes } from './places';
import { rowNodes } from './rows';

export function make(): Promise<Uint8Array> {
  return writeModel(airliner(), 1);
}

export const airliner = (): ModelNode[] => [
  ...hullNodes(),
  ...rowNodes(),
  ...galleyNodes(),
  ...cockpitNodes(),
  ...engineNodes(),
  ...placeNodes(),
];
