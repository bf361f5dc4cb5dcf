// values.ts: reads what the author of a pack has written, whatever it is.

import { type Fields, fieldsOf, textOf } from '../core/fields';
import type { NameRecord } from '../core/text';

/** A field by its path, like "fire.rpm". */
export const at = (json: Fields, path: string): unknown =>
  path.split('.').reduce<unknown>((value, key) => fieldsOf(value)[key], json);

const SHOWN = 80; // characters of what an author wrote

/** As the report repeats it. */
export function shown(value: unknown): string {
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  return text.length > SHOWN ? `${text.slice(0, SHOWN)}…` : text;
}

const LONGEST = 60; // characters of a name

/** One short line, also of a number. */
export function plain(value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined;
  const line = String(value)
    .slice(0, 4 * LONGEST)
    .replace(/[\s\p{Cc}]+/gu, ' ')
    .trim();
  return Array.from(line).slice(0, LONGEST).join('') || undefined;
}

/** Stands in with the id where there is no name. */
export function nameFrom(value: unknown, id: string): NameRecord {
  const { en, zh } = fieldsOf(value);
  const name = { en: plain(en), zh: plain(zh) };
  const standIn = plain(id);
  return name.en || name.zh ? name : { en: standIn, zh: standIn };
}

/** A single text counts as a list of one. */
export const texts = (value: unknown): string[] =>
  [value].flat().filter((text): text is string => typeof text === 'string');

export const choice = <T extends string>(value: unknown, among: readonly T[]): T | undefined =>
  among.find((one) => one === value);

/** As it is written: it names the item in files and in what the browser keeps. */
export const idOf = ({ id }: Fields): string => (typeof id === 'number' ? String(id) : textOf(id));

export const textAt = (json: Fields, path: string): string | undefined => textOf(at(json, path)) || undefined;

export function keysOf<K extends string>(table: Readonly<Record<K, unknown>>): K[] {
  const keys: K[] = [];
  for (const key in table) keys.push(key);
  return keys;
}
