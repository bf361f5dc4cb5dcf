// words.ts: the words and numbers of a script, read or refused with what they should be.

import { Vector3 } from 'three';

/**
 * Number reads an empty text as 0, so that passes, while undefined is refused here.
 */
export function number(text: string | undefined): number {
  const value = Number(text);
  if (text === undefined || Number.isNaN(value)) throw new Error(`"${text ?? ''}" should be a number.`);
  return value;
}

/**
 * A missing text counts as an empty one and gives [0], which `least` refuses from 2 upwards.
 */
export function numbers(text: string | undefined, least: number): number[] {
  const values = (text ?? '').split(',').map(number);
  if (values.length < least) throw new Error(`"${text}" should be ${least} numbers or more, like 0,4.`);
  return values;
}

/**
 * Numbers after the third are dropped: 1,2,3,4 gives (1, 2, 3).
 */
export function point(text: string | undefined): Vector3 {
  const [x, y, z] = numbers(text, 3);
  return new Vector3(x, y, z);
}

/**
 * The refusal lists the table's keys as the choices.
 */
export function oneOf<T>(table: Record<string, T>, name: string): T {
  const value = table[name];
  if (value === undefined) throw new Error(`"${name}" is none of: ${Object.keys(table).join(', ')}`);
  return value;
}
