// warm-up.ts: makes ready what the first shot throws into the air, and what its brass reflects.

import { Group } from 'three';
import type { Game } from '../game';
import type { Surroundings } from './surroundings';

export function* warmUpGunfire({ effects, fire }: Game): Generator<Group> {
  const [brass] = effects.cases.meshes; // the others share its program
  yield new Group().add(brass.clone());
  yield new Group().add(fire.flames.mesh.clone(), fire.smoke.mesh.clone());
}

export function warmUpReflections({ blood }: Game): ReturnType<Surroundings['captureInPieces']> | [] {
  return blood.surf.envRT?.captureInPieces() ?? [];
}
