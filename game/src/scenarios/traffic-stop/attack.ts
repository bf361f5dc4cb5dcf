// attack.ts: occupants who attack: who becomes an enemy, who joins in, and how the fight ends.

import { armed } from '../../body/human/armed';
import type { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import { flat } from '../../core/maths';
import { chance, oneOf, uniform } from '../../core/random';
import { tr } from '../../core/text';
import { makeFighter } from '../../factions/fighter';
import type { ArmKind } from '../../weapons/carried/record';
import { isSecured } from '../fate';
import { still } from './cars';
import { getOut } from './leading';
import { able, inReach, roleOf, seated } from './occupant';
import { hasEscaped } from './on-foot';
import type { HostileOptions } from './records';
import type { TrafficStop } from './stop';
import { speaker } from './talk';

/** He fights to the end. */
export function turnHostile(
  stop: TrafficStop,
  h: Human,
  arm: ArmKind,
  { style, post, via = [] }: HostileOptions,
): void {
  const { hostiles } = stop;
  if (hostiles.includes(h)) return;
  const role = roleOf(h);
  role.walkScript = null;
  role.plan = 'attack';
  const F = makeFighter(h, 'sus', arm, {
    ...{ morale: 2, committed: true, skill: uniform(0.35, 0.85) },
    ...{ style, post },
  });
  F.urgent = true;
  F.anchor = F.alerted = !!post;
  F.via = [...via];
  hostiles.push(h);
  if (stop.walker === h) stop.walker = null;
  stop._fight();
}

export function startFight(stop: TrafficStop): void {
  const { game, people, hostiles } = stop;
  if (stop.stage !== 'fight') {
    stop._interrupt();
    stop.stage = 'fight';
    const goal = tr(
      'Neutralize the threat. Secure every attacker: take the weapon, then restrain.',
      '制伏攻擊者。每一個都要收走武器、控制住。',
    );
    stop._goal(goal, tr('OFFICER UNDER ATTACK', '遇襲'));
    for (const h of people) {
      if (!able(h) || hostiles.includes(h) || roleOf(h).plan !== 'accomplice') continue;
      stop._after(uniform(0.6, 1.8), () => stop._accomplice(h));
    }
  }
  if (stop.fightT >= 0) return;
  stop.fightT = game.simTime;
  stop.panicAt = stop.fightT + uniform(3, 5);
}

/** An accomplice takes part. */
export function joinAttack(stop: TrafficStop, h: Human): void {
  if (!able(h) || stop.hostiles.includes(h) || stop.ended) return;
  if (seated(h) && chance(0.5)) {
    stop._attackWindow(h);
    return;
  }
  stop._hostile(h, oneOf<ArmKind>(['glock', 'glock', 'knife', 'shotgun']), { style: 'advance' });
  if (h.ride) getOut(h);
  stop._say(speaker(stop, h), oneOf([tr('Get him!', '幹掉他！'), tr('Go, go!', '上啊！')]), 1.4);
}

/** He has turned: past all talk, and of all plans. */
export function attackAsTurned(stop: TrafficStop, h: Human): void {
  const { hostiles, runners, trig, fleeCar, fightT } = stop;
  const isKnown = hostiles.includes(h);
  if ((isKnown && fightT >= 0) || runners.includes(h) || fleeCar) return;
  if (!trig) stop.event = 'none';
  still(stop.car); // it may be leaving
  if (!isKnown) hostiles.push(h); // or he had fainted at the wheel, and was only to be secured
  stop.victims = stop.victims.filter((o) => o !== h);
  stop._fight();
}

/** All who can, at once: the plot is blown. False: there is nobody. */
export function allAttack(stop: TrafficStop, strike: (h: Human) => void): boolean {
  const crew = stop.people.filter((h) => able(h) && /attack|accomplice/.test(roleOf(h).plan));
  for (const h of crew) {
    roleOf(h).walkScript = null;
    strike(h);
  }
  return crew.length > 0;
}

// ---- the fight

/** Sits there without a weapon: he won't attack any more, and can be told to get out. */
export const isBeaten = (stop: TrafficStop, h: Human): boolean =>
  stop.hostiles.includes(h) && seated(h) && !armed(h) && !isLiveZombie(h);

/** How it ends, too. */
export function fightRules(stop: TrafficStop): void {
  const { cops, hostiles, runners, walker } = stop;
  for (const h of hostiles) keepAtIt(stop, h);
  if (hasEscaped(stop)) {
    const line = tr('One of them disappeared into the fog.', '其中一個人消失在霧裡。');
    stop.end(false, tr('Suspect escaped', '嫌犯逃走了'), [...stop.statLines(), line]);
    return;
  }
  const bound = (h: Human) => isSecured(h) || !inReach(h);
  const turned = cops.some((h) => isLiveZombie(h) && !bound(h));
  const done = !turned && hostiles.every(bound) && (!walker || bound(walker));
  if (!done || stop.later.length > 0 || !runners.every((h) => bound(h) || h.phys.dead)) return;
  stop.end(true, tr('Scene secured', '現場已控制'), [
    ...stop.statLines(),
    ...hostiles.map((h) => fateOf(stop, h)),
    ...backupLine(stop),
  ]);
}

/** Whoever wants out of the car tries until he is. */
function keepAtIt(stop: TrafficStop, h: Human): void {
  const role = roleOf(h);
  if (!able(h)) return;
  if (!seated(h)) comeOut(h);
  else if (role.winShoot || role.walkScript) return;
  else if (isBeaten(stop, h)) role.handsT = 1;
  else getOut(h);
}

const OFF_POST = 4; // m

/** Nobody is near his cover any more. He comes all the way then, or he would turn back whenever he sees the player. */
function comeOut({ fx, loco: { root } }: Human): void {
  if (!fx?.anchor || !fx.post || fx.via.length > 0 || fx.foe) return;
  if (flat(fx.post.x - root.x, fx.post.z - root.z) < OFF_POST) return;
  fx.anchor = false;
  fx.style = 'advance';
}

function fateOf(stop: TrafficStop, h: Human): string {
  const fate = h.phys.dead ? tr('dead, restrained', '死亡（已控制）') : tr('in custody', '已逮捕');
  return `${speaker(stop, h)}: ${fate}`;
}

function backupLine(stop: TrafficStop): string[] {
  const { cops, backupT, fightT } = stop;
  if (cops.length === 0 || backupT < 0 || fightT < 0) return [];
  const time = stop.timeStr(backupT - fightT);
  return [tr(`Backup arrived ${time} after the attack began`, `支援在遇襲後 ${time} 抵達`)];
}
