// held-shadow.ts: what people hold casts a shadow only while they do: alone, it would slide over the floor without an owner.

import type { Object3D } from 'three';
import { S } from '../../core/settings';

/** Once a frame. */
export const followShadows = (held: Object3D): void => held.traverse(follow);

const follow = (part: Object3D): void => {
  part.castShadow = S.fx.npcShadows;
};
