// fighter.ts: what somebody brings into a fight, and remembers of it.

import type { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import type { Particle } from '../body/shape/body-def';
import { P } from '../body/skeleton/particles';
import { FRACTION } from '../core/maths';
import { chance, either, uniform } from '../core/random';
import type { PlayerTarget } from '../scenarios/player-target';
import { equip } from '../weapons/carried/equip';
import type { ArmKind } from '../weapons/carried/record';
import type { Aid } from './buddy-aid';
import type { Team } from './factions';

/** Whom somebody can fight. */
export type Foe = Creature | PlayerTarget;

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
export class Fighter {
  // Drawn once
  readonly lead: 0 | 1 = chance(0.85) ? 0 : 1; // the hand in front
  readonly skill: number = uniform(0.25, 0.9);
  readonly aggr = uniform(0.3, 1); // how soon and how long it attacks
  readonly power = uniform(0.85, 1.15); // x the blows
  readonly morale0: number = uniform(0.7, 1.3);
  readonly range = uniform(1.05, 1.35); // m kept while circling

  morale = FRACTION;
  strafe = either(1, -1); // the way it circles
  strafeT = FRACTION; // until it may turn round
  still = false; // stands instead, with a gun
  act: 'circle' | 'in' | 'out' | 'dodge' = 'circle';
  actT = FRACTION; // left of that
  cd = FRACTION; // until the next attack may begin
  combo = 0; // blows left in this one
  foe: Foe | null = null;
  scanT = FRACTION; // until it chooses anew
  los = false; // sees the foe
  losT = FRACTION;
  lastKnown: Vector3 | null = null; // where it last saw one
  out: 'flee' | 'surrender' | null = null; // how it has left the fight
  outT = FRACTION; // ago

  // Of each hand
  readonly pt: Hands<number> = [-1, -1]; // into a punch, -1: none
  readonly pk: Hands<PunchKind> = ['jab', 'jab'];
  readonly hit: Hands<boolean> = [false, false]; // it has landed
  readonly aim: Hands<Particle> = [P.HEAD, P.HEAD]; // of the foe
  air: Vector3 | null = null; // where a blow at nobody goes
  nextSide = this.lead; // the hand of the player's next blow

  lowAt = -9; // s of its clock, when it last bent down over a foe
  guardT = FRACTION; // that the fists stay up
  lastAtk: Creature | null = null; // who last struck it
  lastAtkT = -9;
  dodgeDir = 0; // 0 leans back, 1 and -1 step aside

  // Special situations
  flash: { t: number; dir: number; fireT: number } | null = null; // while it is blinded
  finish = false; // shoots somebody who can't resist
  fqT = FRACTION; // until it looks whether that is safe
  fqSafe = false;
  aid: Aid | null = null; // to a comrade
  aidCD = FRACTION;
  aidLast: Creature | null = null; // whom it goes back to

  // Of those who are placed for a scene
  post: Post | null;
  alerted = false; // a guard has noticed somebody
  alertAt = Number.POSITIVE_INFINITY; // when a shot that it heard wakes it
  senseT = FRACTION;
  style: 'hunt' | 'hold' | 'advance'; // hold: stays at its post
  committed: boolean; // never gives up
  arm: ArmKind | null = null; // what it was given
  urgent = false; // runs
  anchor = false; // keeps its post, without looking for cover
  via: Post[] = []; // on the way there
  rateK = 1; // x the time between shots
  spreadK = 1; // x

  constructor({ morale, skill, post, style = 'hunt', committed = false }: FighterOptions = {}) {
    this.morale = this.strafeT = this.cd = 1;
    if (skill !== undefined) this.skill = skill;
    if (morale !== undefined) this.morale = this.morale0 *= morale;
    this.post = post ?? null;
    this.style = style;
    this.committed = committed;
  }
}

export const newFx = (): Fighter => new Fighter();

export interface FighterOptions {
  morale?: number; // x
  skill?: number;
  post?: Post;
  style?: Fighter['style'];
  committed?: boolean;
}

/** Somebody who fights without band or shirt. */
export function makeFighter(h: Human, team: Team, arm: ArmKind | null, o: FighterOptions = {}): Fighter {
  const F = new Fighter(o);
  F.arm = arm;
  h.team = team;
  h.fx = F;
  if (arm) equip(h, arm);
  return F;
}

export function stopPunches(c: Creature): void {
  if (c.fx) c.fx.pt[0] = c.fx.pt[1] = -1;
  if (c.loco && 'punch' in c.loco) c.loco.punch = [0, 0];
}
