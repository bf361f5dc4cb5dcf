// fighter.ts: what somebody brings into a fight, and remembers of it.

import type { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { chance, either, uniform } from '../core/random';
import { equip } from '../weapons/carried/equip';
import type { ArmKind } from '../weapons/carried/record';
import type { Aid } from './buddy-aid';
import type { Team } from './factions';

export type PunchKind = 'jab' | 'cross' | 'stab';

/** A pair for the hands: left, right. */
type Hands<T> = [left: T, right: T];

export interface Post {
  readonly x: number;
  readonly z: number;
  readonly face: number; // rad
  readonly crouch?: boolean;
}

/** Seconds of world time. */
export interface Fighter {
  // Drawn once
  readonly skill: number; // 0.25..0.9
  readonly aggr: number; // 0.3..1, how soon and how long it attacks
  readonly power: number; // x the blows
  readonly morale0: number;
  readonly range: number; // m kept while circling
  readonly lead: 0 | 1; // the hand in front

  morale: number;
  strafe: number; // 1 or -1, the way it circles
  strafeT: number; // until it may turn round
  still: boolean; // stands instead, with a gun
  act: 'circle' | 'in' | 'out' | 'dodge';
  actT: number; // left of that
  cd: number; // until the next attack may begin
  combo: number; // blows left in this one
  foe: Creature | null;
  scanT: number; // until it chooses anew
  los: boolean; // sees the foe
  losT: number;
  lastKnown: Vector3 | null; // where it last saw one
  out: 'flee' | 'surrender' | null; // how it has left the fight
  outT: number; // ago

  // Of each hand
  readonly pt: Hands<number>; // into a punch, -1: none
  readonly pk: Hands<PunchKind>;
  readonly hit: Hands<boolean>; // it has landed
  readonly aim: Hands<Particle>; // of the foe
  air: Vector3 | null; // where a blow at nobody goes
  nextSide: 0 | 1; // the hand of the player's next blow

  guardT: number; // that the fists stay up
  lastAtk: Creature | null; // who last struck it
  lastAtkT: number;
  dodgeDir: number; // 0 leans back, 1 and -1 step aside

  // Special situations
  flash: { t: number; dir: number; fireT: number } | null; // while it is blinded
  finish: boolean; // shoots somebody who can't resist
  fqT: number; // until it looks whether that is safe
  fqSafe: boolean;
  aid: Aid | null; // to a comrade
  aidCD: number;
  aidLast: Creature | null; // whom it goes back to

  // Of those who are placed for a scene
  post: Post | null;
  alerted: boolean; // a guard has noticed somebody
  alertAt: number; // when a shot that it heard wakes it
  senseT: number;
  style: 'hunt' | 'hold' | 'advance'; // hold: stays at its post
  committed: boolean; // never gives up
  arm: ArmKind | null; // what it was given
  urgent: boolean; // runs
  anchor: boolean; // keeps its post, without looking for cover
  via: Post[]; // on the way there
  rateK: number; // x the time between shots
  spreadK: number; // x
}

export function newFx(): Fighter {
  const lead = chance(0.85) ? 0 : 1;
  return {
    ...{ skill: uniform(0.25, 0.9), aggr: uniform(0.3, 1), power: uniform(0.85, 1.15) },
    ...{ morale0: uniform(0.7, 1.3), range: uniform(1.05, 1.35), lead, nextSide: lead },
    ...{ morale: 1, strafe: either(1, -1), strafeT: 1, still: false },
    ...{ act: 'circle', actT: 0, cd: 1, combo: 0 },
    ...{ foe: null, scanT: 0, los: false, losT: 0, lastKnown: null, out: null, outT: 0 },
    ...{ pt: [-1, -1], pk: ['jab', 'jab'], hit: [false, false], aim: [P.HEAD, P.HEAD], air: null },
    ...{ guardT: 0, lastAtk: null, lastAtkT: -9, dodgeDir: 0 },
    ...{ flash: null, finish: false, fqT: 0, fqSafe: false, aid: null, aidCD: 0, aidLast: null },
    ...{ post: null, alerted: false, alertAt: Number.POSITIVE_INFINITY, senseT: 0, style: 'hunt' },
    ...{ committed: false, arm: null, urgent: false, anchor: false, via: [], rateK: 1, spreadK: 1 },
  };
}

export interface FighterOptions {
  morale?: number; // x
  skill?: number;
  post?: Post;
  style?: Fighter['style'];
  committed?: boolean;
}

/** Somebody who fights without band or shirt. */
export function makeFighter(h: Human, team: Team, arm: ArmKind | null, o: FighterOptions = {}): Fighter {
  const drawn = newFx();
  const morale0 = drawn.morale0 * (o.morale ?? 1);
  const F: Fighter = {
    ...drawn,
    morale0,
    morale: o.morale === undefined ? drawn.morale : morale0,
    skill: o.skill ?? drawn.skill,
    post: o.post ?? null,
    style: o.style ?? 'hunt',
    committed: o.committed ?? false,
    arm,
  };
  h.team = team;
  h.fx = F;
  if (arm) equip(h, arm);
  return F;
}

export function stopPunches(c: Creature): void {
  if (c.fx) c.fx.pt[0] = c.fx.pt[1] = -1;
  if (c.loco && 'punch' in c.loco) c.loco.punch = [0, 0];
}
