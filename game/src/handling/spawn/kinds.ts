// kinds.ts: who can be placed.

import type { Human } from '../../body/human/human';
import type { BodyDef } from '../../body/shape/body-def';
import { HUMAN } from '../../body/shape/human-def';
import type { Game } from '../../game';

export interface SpawnKind {
  readonly id: string; // its name is the text `c.` + id
  readonly height: number; // m that must be free above the ground, at size 1
  readonly width: number; // m, radius of a place where it touches nobody, likewise
  body(): BodyDef;
  spawn(game: Game, x: number, z: number, heading: number, y: number): Human;
}

/** In the order of the mouse wheel. */
export const KINDS: readonly SpawnKind[] = [
  {
    id: 'human',
    height: 1.8,
    width: 0.34,
    body: () => HUMAN,
    spawn: (game, x, z, heading, y) => game.spawn(x, z, heading, y),
  },
];
