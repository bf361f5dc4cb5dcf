// entries.ts: how the debug menu's rows are written, and whom and where they mean.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';
import type { ButtonItem, DebugItem, HeaderItem, InfoItem } from '../../ui/debug-menu/items';
import { crossPoint } from '../transitions';

export const header = (label: string): HeaderItem => ({ type: 'header', label });

export const info = (fn: () => string): InfoItem => ({ type: 'info', fn });

export const button = (label: string, fn: () => void, text: string): ButtonItem => ({
  type: 'button',
  label,
  fn,
  text,
});

export const toggle = <K extends string>(
  label: string,
  obj: Record<K, boolean>,
  key: K,
  onChange?: (on: boolean) => void,
): DebugItem => ({ type: 'toggle', label, obj, key, onChange });

export const range = <K extends string>(
  label: string,
  obj: Record<K, number>,
  key: K,
  [min, max, step]: readonly [min: number, max: number, step: number],
  onChange?: (value: number) => void,
): DebugItem => ({ type: 'range', label, obj, key, min, max, step, onChange });

/** Who is under the crosshair, as long as they exist. */
export function target({ focus, creatures }: Game): Creature | null {
  return focus && creatures.includes(focus) ? focus : null;
}

/** Nobody there: then the first of all. */
export const anyTarget = (game: Game): Creature | undefined => target(game) ?? game.creatures[0];

/** On the ground under the crosshair, also upstairs and on a platform. */
export function crossGround(game: Game, above = 0): Vector3 {
  const p = crossPoint(game);
  p.y = game.world.groundAt(p.x, p.z, p.y) + above;
  return p;
}
