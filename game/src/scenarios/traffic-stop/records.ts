// records.ts: what a traffic stop keeps about itself: its stages, what a hand holds out of the window, what is to happen later.

import type { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Brain } from '../../body/mind/brain';
import type { Fighter, Post } from '../../factions/fighter';

/** In the order in which a quiet stop runs through them. */
const ROUTINE_STAGES = [
  ...(['incar', 'approach', 'ask', 'talk', 'card', 'check', 'write', 'handover', 'talk2'] as const),
  ...(['warrant', 'order'] as const),
] as const;

/**
 * `fight`: somebody attacks; `incident`: somebody is hurt who didn't; `chase` on foot, `flee` by car; `alone`: the driver was
 * taken out of the world.
 */
export type Stage =
  (typeof ROUTINE_STAGES)[number] | ('leave' | 'fight' | 'incident' | 'flee' | 'chase' | 'alone');

/** Nothing has gone wrong yet. */
export const ROUTINE: ReadonlySet<Stage> = new Set(ROUTINE_STAGES);

/** What the driver's left hand does outside his window. */
export interface Offer {
  readonly pt: Vector3; // his wrist
  readonly gun: boolean; // the other hand draws a pistol
  readonly take: boolean; // he takes the citation
}

/** What the licence check finds. */
export type IdResult = 'valid' | 'suspended' | 'warrant';

/** Of a flight: as the player comes near, asks for the licence, or checks it. */
export type Moment = 'approach' | 'ask' | 'check';

export type BackupState = 'home' | 'enroute' | 'arrived';

/** What is said or decided once in a stop. */
export type Once = 'card' | 'aimed' | 'aimHint' | 'aimRoll' | 'door' | 'death';

export interface Delayed {
  readonly at: number; // s of world time
  fn(): void;
}

export interface HostileOptions {
  readonly style?: Fighter['style'];
  readonly post?: Post;
  readonly via?: readonly Post[]; // on the way there
}

/** Leads somebody for a frame. False: his own mind does. */
export type WalkScript = (h: Human, b: Brain, dt: number) => boolean;

/** Passing cars and people on the pavement. */
export interface Street {
  begin(): void;
  /** Once a frame of dt s of world time. */
  update(dt: number): void;
  /** The scene is dangerous. */
  hot(): boolean;
}
