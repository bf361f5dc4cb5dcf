// foes.ts: who can still fight, and whom somebody fights next.

import type { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { groundBetween, headOf, rootOf } from '../body/creature/points';
import { armed } from '../body/human/armed';
import type { Human } from '../body/human/human';
import { isPerson, isPlayer } from '../body/human/person';
import { isLiveZombie, offFeet } from '../body/human/states';
import { S } from '../core/settings';
import type { Game } from '../game';
import type { Foe } from './fighter';
import { canSee } from './sight';

/** How many there are to fight: all creatures, and who stands in no list of theirs. */
export const foeCount = ({ creatures, factions }: Game): number => creatures.length + factions.extra.length;

export const foeAt = ({ creatures, factions }: Game, i: number): Foe =>
  i < creatures.length ? creatures[i] : factions.extra[i - creatures.length];

/** Can go on, if it gets up. */
export function able(c: Foe): boolean {
  if (isPlayer(c)) return c.active && !c.phys.dead;
  const { phys, fx } = c;
  const bound = isPerson(c) && (c.cuffed || c.cuffing);
  return !phys.dead && phys.conscious > 0.5 && !fx?.out && !bound && !isLiveZombie(c);
}

export const standing = (c: Creature): boolean =>
  able(c) &&
  c.state !== 'crawl' &&
  c.state !== 'drag' &&
  c.state !== 'sitwall' &&
  !(c.state === 'fallen' && c.stateT > 6);

/** On its feet. */
export const fights = (c: Foe): boolean => able(c) && !offFeet(c);

export const isEnemy = (h: Creature, o: Foe): boolean => Boolean(o.team) && o.team !== h.team;

/** Down, bound, or with raised hands. */
export const helpless = (o: Foe): boolean => !isPlayer(o) && !o.phys.dead && !isLiveZombie(o) && !fights(o);

/** The turned are everybody's enemies who has a weapon. */
export const turnedFoe = (h: Creature, o: Foe): boolean => isLiveZombie(o) && !isLiveZombie(h) && armed(h);

const noQuarter = (h: Human): boolean => S.combat.noQuarter && !h.cop;

export const stillFoe = (h: Human, o: Foe): boolean =>
  fights(o) || turnedFoe(h, o) || (noQuarter(h) && helpless(o));

/** Among those who can still fight; with `down` also among the beaten. */
export function nearestEnemy(h: Creature, down = false, but: Foe | null = null): Foe | null {
  const { game } = h;
  let nearest: Foe | null = null;
  let best = Number.POSITIVE_INFINITY;
  for (let i = 0; i < foeCount(game); i++) {
    const o = foeAt(game, i);
    if (o === h || o === but || !isEnemy(h, o) || o.phys.dead || !(down || fights(o))) continue;
    const d = groundBetween(h, o);
    if (d >= best) continue;
    best = d;
    nearest = o;
  }
  return nearest;
}

/** Of a player only the player knows what is seen. */
export const watches = (o: Foe, h: Creature): boolean => isPlayer(o) || canSee(o, h);

/** Another who can fight and sees h. */
export function otherThreat(h: Creature, foe: Foe, radius: number): Foe | null {
  const { game } = h;
  for (let i = 0; i < foeCount(game); i++) {
    const o = foeAt(game, i);
    if (o === foe || o === h || !isEnemy(h, o) || !fights(o)) continue;
    if (groundBetween(h, o) <= radius && watches(o, h)) return o;
  }
  return null;
}

const FAR = 40; // m
const FAR_TURNED = 25;

/** Near, seen, and not fought by everybody else already. Who has just struck comes first. */
export function pickFoe(h: Human, turnedOnly = false): Foe | null {
  const { game, fx, time } = h;
  let choice: Foe | null = null;
  let best = Number.POSITIVE_INFINITY;
  for (let i = 0; i < foeCount(game); i++) {
    const o = foeAt(game, i);
    if (o === h) continue;
    const turned = turnedFoe(h, o);
    if (!turned && (turnedOnly || !isEnemy(h, o) || !stillFoe(h, o) || (h.cop && !isPlayer(o) && !armed(o))))
      continue;
    const d = groundBetween(h, o);
    if (d > (turned ? FAR_TURNED : FAR)) continue;
    const down = !turned && helpless(o);
    let score = down ? d + 10 : d;
    if (turned && d < 8) score -= 3;
    if (fx?.lastAtk === o && time - fx.lastAtkT < 4) score -= 2.5;
    if (o.fx?.foe === h) score -= 0.8;
    if (fx?.foe === o) score -= 0.7;
    if (score >= best) continue; // before the comrades are counted and the ray is cast: both only make it worse
    score += others(h, o) * (down ? 6 : 1.6);
    if (score >= best) continue;
    if (d < 30 && !canSee(h, o)) score += 6;
    if (score >= best) continue;
    best = score;
    choice = o;
  }
  return choice;
}

function others(h: Creature, foe: Foe): number {
  let n = 0;
  for (const o of h.game.creatures) if (o !== h && o.team === h.team && o.fx?.foe === foe) n++;
  return n;
}

/** What a fighter who has run flees from. */
export function fleeThreat(h: Human, out: Vector3): boolean {
  if (h.fx?.out !== 'flee' || !h.game.factions.fighting) return false;
  const enemy = nearestEnemy(h);
  if (!enemy) return false;
  rootOf(enemy, out).setY(1.5);
  return true;
}

const EYE = 1.58; // m over the ground

/** Where c would see from if it stood up, which cover must hide from. */
export function foeEye(c: Foe, out: Vector3): Vector3 {
  const ground = isPlayer(c) || isPerson(c) ? c.loco.root.y : 0;
  headOf(c, out).y = Math.max(out.y, ground + EYE);
  return out;
}
