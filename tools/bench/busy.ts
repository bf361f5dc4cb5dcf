// busy.ts: people as a yardstick. Whom nothing disturbs takes every second step or fewer, and each such saving would make
// all else look dearer: so something always has to do with these.

import { weighDown } from '../../game/src/body/ragdoll/pace';
import type { Game } from '../../game/src/game';

/** Once a frame, or before a step: as if a weight dragged on each of them. */
export function keepBusy({ creatures }: Pick<Game, 'creatures'>): void {
  for (const { rag } of creatures) weighDown(rag);
}
