// pistol.ts: the pistol that the player carries: a full-size service pistol of our own, in the nodes by which the
// game knows its parts.

import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { worn } from '../guns/wear';
import { type ModelPart, writeModel } from '../model-file';
import { geometryOf, type Solid } from '../solids';
import { frame } from './frame';
import { diamonds } from './grip';
import { UNIT } from './measures';
import { frontSight, rearSight, slide } from './slide';
import { muzzleRing, steel, trigger, triggerSafety } from './small-parts';

export function make(): Promise<Uint8Array> {
  return writeModel(pistol(), 1 / UNIT);
}

export function pistol(): ModelPart[] {
  const part = (name: string, solid: Solid): ModelPart => ({ name, shape: geometryOf(solid) });
  return [
    { name: 'Varnuet_btm', shape: mergeGeometries([geometryOf(frame()), diamonds()]) },
    part('bj', trigger()),
    part('bj.001', triggerSafety()),
    part('dec', steel()),
    part('shot_point', muzzleRing()),
    { name: 'Varnet_top', shape: worn(geometryOf(slide())) },
    part('sight', rearSight()),
    part('sight_far', frontSight()),
  ];
}
