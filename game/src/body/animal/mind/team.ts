// team.ts: an animal on a side of a team fight: it mauls the other side, growls at it in a truce, and runs when it is badly
// hurt.

import type { Foe } from '../../../factions/fighter';
import type { Creature } from '../../creature/creature';
import { groundTo, rootOf } from '../../creature/points';
import { isPlayer } from '../../human/person';
import type { AnimalBrain } from './animal-brain';
import { growl, letVictimGo } from './attacks';
import { turnTo, watch } from './goals';
import { engage } from './hunting';
import { fears } from './threat';

/** On its legs. True: it drives the body. */
export function teamFight(b: AnimalBrain, dt: number, vmax: number): boolean {
  const { a } = b;
  const { fx: F, game } = a;
  const { fighting, truceOn } = game.factions;
  if (!F || !(fighting || truceOn)) return false;
  const H = a.hunt;
  H.cd = Math.max(0, H.cd - dt);
  if (F.out === 'flee') {
    const enemy = nearestFoe(b);
    if (enemy) fears(b, rootOf(enemy, b.threat), enemy);
    return false;
  }
  if (breaksOff(b)) return false;
  F.scanT -= dt;
  if (F.scanT <= 0 || !isFoe(a, F.foe)) {
    F.scanT = 0.5 + 0.3 * Math.random();
    F.foe = isFoe(a, F.lastAtk) && a.time - F.lastAtkT < 4 ? F.lastAtk : nearestFoe(b);
  }
  if (!F.foe) return false;
  b.eatOn = null;
  if (truceOn) standOff(b, F.foe, dt);
  else {
    b.fear = Math.min(0.8, b.fear);
    engage(b, F.foe, dt, vmax);
  }
  return true;
}

/** Badly hurt, or beaten until its morale breaks, it lets go of its victim and leaves the fight for good. */
export function breaksOff(b: AnimalBrain): boolean {
  const { a } = b;
  const { fx: F, phys } = a;
  if (!F || !b.fighting) return false;
  const hurt = phys.vf < 0.55 || (b.fear > 1.3 && phys.perceivedPain > 1);
  if (!hurt && F.morale >= 0) return false;
  F.out = 'flee';
  F.foe = null;
  b.fear = Math.max(1.1, b.fear);
  letVictimGo(a);
  a.setState('flee');
  return true;
}

/** Never the player. */
function isFoe(a: Creature, c: Foe | null): c is Creature {
  if (!c || isPlayer(c)) return false;
  const { creatures, factions } = a.game;
  return c !== a && !!c.team && c.team !== a.team && creatures.includes(c) && factions.able(c);
}

const FAR = 40; // m
const LIES = 3; // m that who lies counts as further away

function nearestFoe({ a }: AnimalBrain): Creature | null {
  const { root } = a.loco;
  let foe: Creature | null = null;
  let best = FAR;
  for (const c of a.game.creatures) {
    if (!isFoe(a, c)) continue;
    const lies = c.state === 'fallen' || c.state === 'crawl';
    const d = groundTo(c, root.x, root.z) + (lies ? LIES : 0);
    if (d >= best) continue;
    best = d;
    foe = c;
  }
  return foe;
}

function standOff(b: AnimalBrain, foe: Creature, dt: number): void {
  const { a } = b;
  a.setState('alert');
  b.alertT = 1;
  watch(a, foe, 0.8);
  turnTo(a, a.loco.look);
  a.loco.crouch = 0.25;
  growl(b, dt, 3, 4);
}
