// record.ts: what an infection and a body that has risen from it remember. Seconds of world time.

import type { Vector3 } from 'three';
import { chance, uniform } from '../../core/random';
import { type AttackState, newAttack } from '../biting/attack';
import type { Creature } from '../creature/creature';

export interface Infection {
  t: number; // since it began
  stage: 'incubate' | 'turning' | 'done' | 'never'; // never: without a brain nobody rises
  readonly injected: boolean; // by the serum
  readonly turnAt: number;
  t2: number; // of turning
  dur: number; // that it takes
  spT: number; // until the next spasm
}

export interface Zombie extends AttackState {
  dead: boolean; // for good
  target: Creature | null;
  scanT: number; // until it looks for prey again
  groanT: number;
  wanderT: number;
  fails: number; // to stand, since it last stood
  readonly speed: number; // x
  readonly shamble: boolean; // never runs
  seen: Creature | null; // prey at which it has stared
  noticeT: number; // of that stare left
  twitchT: number;
  readonly twitchRate: number;
  lure: Vector3 | null; // where it heard something
  lureT: number;
  feed: Creature | null; // the corpse that it eats or goes to
  feedT: number; // of eating
  corpseT: number; // until it looks for corpses again
}

export const newZombie = (person: boolean): Zombie => ({
  ...newAttack(),
  ...{ dead: false, target: null, scanT: 0, groanT: 0.5, wanderT: 0, fails: 0 },
  ...{ speed: uniform(0.88, 1.12), shamble: person && chance(0.4), seen: null, noticeT: 0 },
  ...{ twitchT: uniform(1, 4), twitchRate: uniform(0.6, 1.8), lure: null, lureT: 0 },
  ...{ feed: null, feedT: 0, corpseT: 0 },
});
