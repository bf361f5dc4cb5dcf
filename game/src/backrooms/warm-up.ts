// warm-up.ts: makes ready what the first picture did without, and what the first broken wall shows.

import { Group } from 'three';
import type { Game } from '../game';
import type { WarmUp } from '../main/warm-up';

export const warmUpMaze: WarmUp = function* ({ backrooms }: Game) {
  if (!backrooms) return;
  const looks = new Map(backrooms.late.map((thing) => [thing.material, thing]));
  for (const thing of looks.values()) yield Object.assign(thing.clone(), { visible: true });
  for (const thing of backrooms.late) thing.visible = true;
  const { debris, remnants, dust } = backrooms.walls;
  for (const mesh of [debris.mesh, remnants.mesh]) yield Object.assign(mesh.clone(), { count: 1 });
  yield new Group().add(dust.mesh.clone());
};
