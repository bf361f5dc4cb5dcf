// check.ts: opens a map's file and makes sure that it can be played before anything is kept or built.

import { modelFault } from '../../../core/model-check';
import type { MapFile } from './format';
import { readQuvmap } from './read';

/** Fails with a line that the player can read. */
export async function readSound(bytes: Uint8Array): Promise<MapFile> {
  const file = await readQuvmap(bytes);
  const fault = file.glb && modelFault(file.glb);
  if (fault) throw new Error(fault);
  if (!file.json.compiled && !file.glb) throw new Error('map has neither compiled data nor a glb');
  return file;
}
