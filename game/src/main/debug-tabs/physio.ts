// physio.ts: the debug menu's tab for blood and brains, and how whoever is under the crosshair is.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { yoxiHairOn } from '../../body/design/wear-hair';
import { Human } from '../../body/human/human';
import type { Outfit } from '../../body/human/outfit';
import { isPerson } from '../../body/human/person';
import { S } from '../../core/settings';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { button, header, info, range, target } from './entries';

/**
 * Builds the rows for the physiology settings, a readout of the creature under the crosshair and a
 * button that heals it. Healing does not mend the old body: heal removes it and puts a new Human
 * with the same id and looks in its place in each list. The readout asks for the target on every
 * call, so after a healing it follows the new body through game.focus.
 */
const pelvis = new Vector3();

export function physio(game: Game): DebugItem[] {
  const { physio } = S;
  return [
    range(tr('Blood volume (ml)', '血量 ml'), physio, 'bloodVolume', [3000, 7000, 50]),
    range(tr('Clotting rate', '凝血速度'), physio, 'clotRate', [0, 0.1, 0.001]),
    range(tr('Brain O2 reserve (s)', '腦氧儲備 秒'), physio, 'brainO2Reserve', [2, 30, 1]),
    range(tr('Brain death time (s)', '腦死時間 秒'), physio, 'brainDeathTime', [30, 600, 10]),
    header(tr('Target', '目標')),
    info(() => vitals(target(game))),
    button(tr('Heal target', '治療目標'), () => heal(game), tr('Heal', '治療')),
  ];
}

/** Somebody new of the same looks stands, or sits in a car, in the place of the old body. */
function heal(game: Game): void {
  const old = target(game);
  if (!old || !isPerson(old)) return;
  // Looked up before the removal. The splice below deletes nothing and relies on game.remove
  // having taken the old body out, so the new one gets the same place.
  const at = game.creatures.indexOf(old);
  const { x, y, z } = rootOf(old, pelvis);
  // Kept from before the removal, because the car and seat are needed again at the very end.
  const { ride } = old;
  // The old height picks the floor, so somebody upstairs is not put on the ground below.
  const ground = game.world.groundAt(x, z, y);
  game.remove(old);
  const fresh = new Human(game, old.id, x, z, 0, ground, sameClothes(old));
  fresh.stayPut = old.stayPut;
  game.creatures.splice(at, 0, fresh);
  // Gives -1 for people who are not on the course's list, and then nothing is written.
  const post = game.courseBodies.indexOf(old);
  if (post >= 0) game.courseBodies[post] = fresh; // who is still to come goes by this very list
  // target accepts the focus only if it is among the creatures, so the old body would leave the
  // menu without a target.
  game.focus = fresh;
  yoxiHairOn(fresh);
  if (ride) fresh.sitInCar(ride.car, ride.sl);
}

function sameClothes({ def, lookData: look, yoxiData: data }: Human): Outfit {
  // People with yoxi data reuse their whole def. For the others the scale is added after the look,
  // because it is kept in the def and must win over a scale in the look.
  return data ? { yoxi: { def, look, data } } : { ...look, scale: def.scale };
}

function vitals(c: Creature | null): string {
  if (!c) return tr('Look at an NPC', '把準星對準一個 NPC');
  const { phys: p } = c;
  // The chest value is renamed because t is already the function that looks up texts.
  const { c_high, c_low, t: chest, l } = p.cord;
  return [
    `#${c.id} ${t(`s.${c.state}`)}`,
    `MAP ${p.map.toFixed(0)}  HR ${p.hr.toFixed(0)}  SpO2 ${p.spo2.toFixed(0)}`,
    `blood ${p.blood.toFixed(0)} ml  bleed ${p.bleedRate.toFixed(2)} ml/s`,
    `brainO2 ${p.brainO2.toFixed(1)}  brainDmg ${p.brainDamage.toFixed(2)}`,
    `heart ${p.heart.toFixed(2)}  lungs ${pair([p.lungL, p.lungR])}  airway ${p.airway.toFixed(2)}`,
    `cord C1-4 ${c_high} C5-7 ${c_low} T ${chest} L ${l}`,
    ...(isPerson(c) ? carriage(c) : []),
  ].join('\n');
}

/** What only people have. */
function carriage({ caps, support, balanceErr }: Human): string[] {
  return [
    `legSup ${pair(caps.legSup)}  arm ${pair(caps.arm)}  trunk ${caps.trunk.toFixed(2)}`,
    `support ${support.toFixed(2)}  balanceErr ${balanceErr.toFixed(2)}`,
  ];
}

/**
 * Takes anything iterable, so plain and typed arrays both work: 0.5 and 1 give 0.50/1.00.
 */
const pair = (sides: Iterable<number>) => Array.from(sides, (side) => side.toFixed(2)).join('/');
