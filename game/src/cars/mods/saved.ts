// saved.ts: what the player has chosen for each kind of vehicle, kept from visit to visit.

import { type Fields, fieldsOf } from '../../core/fields';
import { store, stored } from '../../core/stored';
import type { Choice, Rgb } from './choices';

const KEY = 'quv.carmods';

/** By kind of vehicle. */
export type Choices = Record<string, Choice>;

export const factory = (): Choice => ({
  paint: 'stock',
  rgb: [200, 200, 200],
  gear: 'stock',
  wheels: 'stock',
  kit: 'stock',
});

export function saveChoices(choices: Choices): void {
  store(KEY, JSON.stringify(choices));
}

/** What is damaged, or was saved before there was such a choice, is the factory's. */
export function savedChoices(): Choices {
  return Object.fromEntries(
    Object.entries(fieldsOf(parsed())).map(([kind, v]) => [kind, choiceOf(fieldsOf(v))]),
  );
}

function parsed(): unknown {
  try {
    return JSON.parse(stored(KEY) ?? 'null');
  } catch {
    return null;
  }
}

function choiceOf({ paint, rgb, gear, wheels, kit, rgbSet }: Fields): Choice {
  const own = factory();
  const text = (v: unknown) => (typeof v === 'string' ? v : 'stock');
  return {
    paint: text(paint),
    rgb: isRgb(rgb) ? rgb : own.rgb,
    gear: text(gear),
    wheels: text(wheels),
    kit: text(kit),
    ...(rgbSet === true && { rgbSet }),
  };
}

const isRgb = (v: unknown): v is Rgb =>
  Array.isArray(v) && v.length === 3 && v.every((c) => Number.isInteger(c) && c >= 0 && c <= 255);
