// warm-up.ts: makes ready what the first shot throws into the air, and what its brass reflects.

import { Group } from 'three';
import type { Game } from '../game';
import type { Surroundings } from './surroundings';

export function* warmUpBrass({ effects }: Game): Generator<Group> {
  const [brass] = effects.cases.meshes; // the others share its program
  yield new Group().add(brass.clone());
}

export function* warmUpGunfire({ fire, haze }: Game): Generator<Group> {
  yield new Group().add(fire.flames.mesh.clone(), fire.smoke.mesh.clone(), haze.sample());
}

export function warmUpReflections({ blood }: Game): ReturnType<Surroundings['captureInPieces']> | [] {
  return blood.surf.envRT?.captureInPieces() ?? [];
}

/** What breaking doors and panes throw about. */
export function* warmUpSplinters({ shards }: Game): Generator<Group> {
  yield new Group().add(shards.mesh.clone());
}

export function* warmUpFlies({ flies }: Game): Generator<Group> {
  yield new Group().add(flies.mesh.clone());
}

export function* warmUpBodycam({ bodycamPost, renderer }: Game): Generator<Promise<unknown>> {
  yield bodycamPost.compile(renderer);
}
