// values.ts: reads records from outside. Whatever a field holds, something of the right kind comes out.

import { clamp } from '../../../core/maths';

const TEXT = 200; // characters

/** A text that reads as a number is one, true is 1, false and null are 0. */
export function number(value: unknown, lo: number, hi: number, otherwise: number): number {
  const plain = value === null || ['number', 'string', 'boolean'].includes(typeof value);
  const read = plain ? Number(value) : Number.NaN;
  return clamp(Number.isFinite(read) ? read : otherwise, lo, hi);
}

/** From a number or from six hexadecimal digits. */
export function colorNum(value: unknown, otherwise = 0xcccccc): number {
  if (typeof value === 'number' && Number.isFinite(value)) return value & 0xffffff;
  const digits = typeof value === 'string' && /^#?([0-9a-f]{6})$/i.exec(value);
  return digits ? Number.parseInt(digits[1], 16) : otherwise;
}

export function choice<T extends string>(value: unknown, among: readonly T[], otherwise: T): T {
  return among.find((one) => one === value) ?? otherwise;
}

/** A name of something; null when there is none. */
export const nameOrNull = (value: unknown): string | null =>
  typeof value === 'string' && value ? value.slice(0, TEXT) : null;

export const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
