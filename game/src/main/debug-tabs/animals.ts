// animals.ts: the debug menu's tab for animals.

import type { Animal, AnimalKind } from '../../body/animal/animal';
import { isAnimal } from '../../body/human/person';
import { S } from '../../core/settings';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { button, crossGround, header, info, range } from './entries';

/**
 * Builds the rows that spawn, count, remove and list animals. The plain spawn buttons leave the
 * place to game.spawnAnimal, while the crosshair ones go through spawnAhead, which also passes a
 * position and the player's yaw. The two ranges are tied to fields of S.body, and the state row
 * makes its text from game.creatures anew whenever it is called.
 */
export function animals(game: Game): DebugItem[] {
  const spawn = tr('Spawn', '生成');
  return [
    button(t('c.animal_l'), () => game.spawnAnimal('animal_l'), spawn),
    button(t('c.animal_s'), () => game.spawnAnimal('animal_s'), spawn),
    button(
      tr('Large animal at crosshair', '在準星處生成大型動物'),
      () => spawnAhead(game, 'animal_l'),
      spawn,
    ),
    button(
      tr('Small animal at crosshair', '在準星處生成小型動物'),
      () => spawnAhead(game, 'animal_s'),
      spawn,
    ),
    range(tr('Large animals on reset', '重置時大型動物數'), S.body, 'animalsLarge', [0, 6, 1]),
    range(tr('Small animals on reset', '重置時小型動物數'), S.body, 'animalsSmall', [0, 8, 1]),
    button(tr('Remove all animals', '移除所有動物'), () => removeAll(game), tr('Remove', '移除')),
    header(tr('State', '狀態')),
    info(() => game.creatures.filter(isAnimal).map(line).join('\n') || '-'),
  ];
}

function spawnAhead(game: Game, kind: AnimalKind): void {
  const { x, y, z } = crossGround(game);
  // The height goes last, after the yaw, and keeps the animal on the storey that crossGround
  // found.
  game.spawnAnimal(kind, x, z, game.player.yaw, y);
}

function removeAll(game: Game): void {
  // The filter makes a list of its own, so removal can change game.creatures without upsetting the
  // loop.
  for (const animal of game.creatures.filter(isAnimal)) game.remove(animal);
}

function line({ id, def, state, loco, phys }: Animal): string {
  const who = `#${id} ${t(`c.${def.kind}`).padEnd(8)} ${t(`s.${state}`).padEnd(10)}`;
  return `${who} ${loco.gait} ${phys.blood.toFixed(0)}ml`;
}
