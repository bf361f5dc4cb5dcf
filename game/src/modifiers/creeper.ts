// creeper.ts: the dead hiss for two seconds, and explode.

import { Vector3 } from 'three';
import { rootOf } from '../body/creature/points';
import type { Game } from '../game';

const FUSE = 2; // s
const GONE_OFF = -1;
const CHARGE = { tnt: 0.4, frags: 120 };

const at = new Vector3();

/** Who hasn't exploded yet gets a new one when it all begins again. */
export function putOutFuses({ creatures }: Game): void {
  for (const c of creatures) if (c._creep !== GONE_OFF) c._creep = undefined;
}

/** Once a frame while time runs. One goes off at a time: two dozen at once would stop the picture. */
export function burnFuses(game: Game): void {
  const { creatures, simTime, audio } = game;
  for (const c of creatures) {
    if (!c.phys.dead || c.menu || c._creep === GONE_OFF) continue;
    c._creep ??= simTime + FUSE;
    rootOf(c, at);
    if (simTime < c._creep) {
      audio.spray(c, at);
      continue;
    }
    c._creep = GONE_OFF;
    game.explode(at.clone(), CHARGE); // which may kill others and move what it was given
    return;
  }
}
