// record.ts: what an infection and a body that has risen from it remember. Seconds of world time.

import type { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { AttackState } from '../biting/attack';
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

export class Zombie extends AttackState {
  dead = false; // for good
  target: Creature | null = null;
  scanT = FRACTION; // until it looks for prey again
  groanT = 0.5;
  wanderT = FRACTION;
  fails = 0; // to stand, since it last stood
  readonly speed = uniform(0.88, 1.12); // x
  readonly shamble: boolean; // never runs
  seen: Creature | null = null; // prey at which it has stared
  noticeT = FRACTION; // of that stare left
  twitchT = uniform(1, 4);
  readonly twitchRate = uniform(0.6, 1.8);
  lure: Vector3 | null = null; // where it heard something
  lureT = FRACTION;
  feed: Creature | null = null; // the corpse that it eats or goes to
  feedT = FRACTION; // of eating
  corpseT = FRACTION; // until it looks for corpses again

  constructor(person: boolean) {
    super();
    this.shamble = person && chance(0.4);
  }
}
