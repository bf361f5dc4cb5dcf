// followers.ts: what rides on a patient: straps, masks and lines.

import type { Object3D } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Game } from '../game';

export interface Follower {
  readonly h: Creature;
  readonly what?: string; // of which a patient gets only one
  readonly things: readonly Object3D[]; // in the world's scene
  /** Onto the body as it is drawn now. */
  place(): void;
}

export function syncFollowers({ creatures, world }: Game, followers: Follower[]): void {
  for (let i = followers.length - 1; i >= 0; i--) {
    const follower = followers[i];
    if (creatures.includes(follower.h)) follower.place();
    else {
      world.scene.remove(...follower.things);
      followers.splice(i, 1);
    }
  }
}

export function dropFollowers({ world }: Game, followers: Follower[]): void {
  for (const { things } of followers) world.scene.remove(...things);
  followers.length = 0;
}
