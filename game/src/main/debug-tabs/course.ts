// course.ts: the debug menu's tab for the map's machines, people and places.

import { S } from '../../core/settings';
import { t, tr } from '../../core/text';
import type { Game } from '../../game';
import type { DebugItem } from '../../ui/debug-menu/items';
import { openMap, renewCourse } from '../pause-content';
import { PLACES, teleport } from '../transitions';
import { button, header, toggle } from './entries';

/**
 * Builds the rows for the current map: its machines, its placed people, its vehicles and the
 * places to teleport to. Rows for things the map lacks are left out while the list is built, so
 * the list fits the map only as it was then. The places are the map's own if it has some defined,
 * otherwise the general PLACES.
 */
export function course(game: Game): DebugItem[] {
  const respawn = () => renewCourse(game);
  return [
    ...machines(game),
    toggle(tr('Course NPCs on reset', '重置時放定點人物'), S.course, 'npcs'),
    button(tr('Respawn course NPCs', '重新放定點人物'), respawn, tr('Respawn', '重放')),
    ...vehicles(game),
    ...bedroom(),
    header(tr('Go to', '傳送')),
    ...(game.world.course.places ?? PLACES).map(([id, x, y, z, yaw]) =>
      button(t(`place.${id}`), () => teleport(game, { x, y, z }, yaw), tr('Go', '前往')),
    ),
  ];
}

/**
 * Each machine can be missing from a map, so each gets its row only after a check.
 */
function machines({ train, windmill, pendulum }: Game): DebugItem[] {
  const rows: DebugItem[] = [];
  if (train) rows.push(button(tr('Train', '火車'), () => train.call(), tr('Call', '發車')));
  if (windmill) rows.push(flip(tr('Windmill', '風車'), windmill));
  if (pendulum) rows.push(flip(tr('Wrecking ball', '破壞球'), pendulum));
  return rows;
}

/**
 * Asks for nothing but an on field, so any machine with one fits. The state is read on the press,
 * not when the row is built.
 */
function flip(label: string, machine: { on: boolean }): DebugItem {
  const press = () => {
    machine.on = !machine.on;
  };
  return button(label, press, tr('On / off', '開 / 關'));
}

function vehicles(game: Game): DebugItem[] {
  // An empty list spreads to nothing, so the row disappears without a gap.
  if (game.cars.length === 0) return [];
  const label = tr('Vehicles back to parking', '車子開回停車格');
  return [button(label, () => game.resetCourse(), tr('Reset', '重置'))];
}

function bedroom(): DebugItem[] {
  const load = () => openMap('bedroom', true);
  return [header(tr('Debug maps', 'Debug 地圖')), button(tr('Bedroom', '臥室'), load, tr('Load', '載入'))];
}
