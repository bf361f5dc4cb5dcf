// released.ts: people of crews that gave up: they walk about like any others, and are gone in a while. Not while somebody
// has to do with them.

import { heldDown } from '../body/biting/attack';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import { isAnimal } from '../body/human/person';
import { isLiveZombie } from '../body/human/states';
import { isTurning } from '../body/zombie/infection';
import type { Game } from '../game';

export interface Released {
  readonly h: Human;
  t: number; // s since then
}

const STAYS = 30; // s

/** Once a frame on world time. */
export function stepReleased(game: Game, list: Released[], dt: number): void {
  for (let i = list.length - 1; i >= 0; i--) {
    const left = list[i];
    left.t += dt;
    const stays = !game.creatures.includes(left.h) || isLiveZombie(left.h); // nobody takes away who has turned
    if (!stays && (left.t <= STAYS || isNeeded(game, left.h))) continue;
    if (!stays) game.remove(left.h);
    list.splice(i, 1);
  }
}

/** Treated, bitten, tied, led, or in a car. */
export function isNeeded(game: Game, h: Human): boolean {
  const led = h.possessed || game.chip?.link?.c === h || game.drag?.grab?.h === h;
  const held = h.pinned || h.cuffed || h.ride || h.inCab || heldDown(h) || isMeal(game, h) || isTied(game, h);
  return !!led || !!held || isTurning(h) || isLiveZombie(h) || isTreated(game, h);
}

/** Bitten, and still somebody's prey or meal: between two holds nobody hangs on to him. */
function isMeal({ creatures }: Game, h: Human): boolean {
  if (!h.phys.injuries.some(({ key }) => key === 'a.bite')) return false;
  return creatures.some((c) => {
    const hunts = isAnimal(c) && c.state === 'hunt' && (c.hunt.target === h || c.brain.angerAt === h);
    return hunts || (isAnimal(c) && c.brain.eatOn === h) || c.zombie?.target === h || c.zombie?.feed === h;
  });
}

function isTied({ ropes, restraints }: Game, c: Creature): boolean {
  const weighs = restraints?.weights.some((w) => w.c === c);
  return !!weighs || !!ropes?.list.some(({ a, b }) => [a, b].some((end) => end.k === 'body' && end.c === c));
}

function isTreated({ firstAid }: Game, c: Creature): boolean {
  const { teams, pending, devices } = firstAid;
  const called = teams.some(({ patient }) => patient === c) || pending.some(({ h }) => h === c);
  return called || devices.some(({ h }) => h === c) || firstAid.caresFor(c);
}
