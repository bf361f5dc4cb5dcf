// record.ts: the person that the player has designed, and the player's own looks: kept in the page's storage, checked
// when they are read, and never changed in place: who holds a record keeps the design as it was.

import { clamp } from '../../core/maths';
import { S } from '../../core/settings';
import { store } from '../../core/stored';
import { STYLE_COUNTS } from './face-styles';
import {
  ADJ,
  H_FREE,
  H_GAME,
  HAIR_COLS,
  HAIRS,
  PANTS,
  SHIRTS,
  SKINS,
  STANDARD,
  type YoxiData,
} from './tables';

/** The player's own body also wears armour, for looks. */
export interface MyYoxiData extends YoxiData {
  helm: string;
  vest: string;
}

type Listener<T> = (design: T | null) => void;

/** One stored design, read when it is first asked for. */
class Slot<T extends YoxiData> {
  private record: T | null | undefined;
  private readonly listeners: Listener<T>[] = [];

  constructor(
    private readonly key: string,
    private readonly check: (stored: unknown) => T | null,
  ) {}

  get(): T | null {
    if (this.record === undefined) this.record = this.check(read(this.key));
    return this.record;
  }

  set(record: T | null): void {
    this.record = record;
    write(this.key, record);
    for (const listener of this.listeners) listener(record);
  }

  onChange(listener: Listener<T>): void {
    this.listeners.push(listener);
  }
}

const design = new Slot('quv.yoxi', sanitize);
const own = new Slot('quv.yoxi.me', sanitizeOwn);

// ---- the person to be spawned

export const getYoxi = (): YoxiData | null => design.get();

export function ensureYoxi(): YoxiData {
  return design.get() ?? setYoxi({});
}

/** Begins with the standard person where there is no design yet. */
export function setYoxi(patch: Partial<YoxiData>): YoxiData {
  const changed = checked({ ...STANDARD, ...design.get(), ...patch });
  design.set(changed);
  return changed;
}

export const deleteYoxi = (): void => design.set(null);

export const onYoxiChange = (listener: Listener<YoxiData>): void => design.onChange(listener);

// ---- the player's own body

export const getMyYoxi = (): MyYoxiData | null => own.get();

export function ensureMyYoxi(): MyYoxiData {
  const known = own.get();
  if (known) return known;
  const made = { ...(design.get() ?? STANDARD), helm: 'none', vest: 'none' };
  own.set(made);
  return made;
}

export const onMyYoxiChange = (listener: Listener<MyYoxiData>): void => own.onChange(listener);

// ---- height

export const yoxiHeightRange = (): readonly [number, number] => (S.debug.yoxiFreeHeight ? H_FREE : H_GAME);

/** The height in play, of 1.75 m. */
export function yoxiScale(k: Pick<YoxiData, 'height'> | null = getYoxi()): number {
  return clamp(k?.height ?? 1, ...yoxiHeightRange());
}

export const yoxiCm = (k: Pick<YoxiData, 'height'> | null = getYoxi()): number =>
  Math.round(175 * yoxiScale(k));

// ---- checking

type Key = keyof YoxiData;

const COUNTS: Partial<Record<Key, number>> = {
  ...STYLE_COUNTS,
  hair: HAIRS.length,
  skin: SKINS.length,
  hairCol: HAIR_COLS.length,
  shirt: SHIRTS.length,
  pants: PANTS.length,
  mask: 2,
  voice: 2,
  sex: 2,
};

/** Brings anything stored into range. What is no record at all gives null. */
export function sanitize(stored: unknown): YoxiData | null {
  return typeof stored === 'object' && stored !== null ? checked(stored) : null;
}

function checked(stored: object): YoxiData {
  const record = { ...STANDARD };
  for (const key of Object.keys(STANDARD) as Key[]) record[key] = valueFor(key, Reflect.get(stored, key));
  return record;
}

function valueFor(key: Key, value: unknown): number {
  if (key === 'height') return clamp(Number(value) || STANDARD.height, ...H_FREE);
  const given = Number(value ?? STANDARD[key]);
  if (key === 'weight') return clamp(Number.isNaN(given) ? STANDARD.weight : given, 0, 1);
  const count = COUNTS[key];
  const most = count === undefined ? stepsOf(key) : count - 1;
  return clamp(Math.round(given || 0), count === undefined ? -most : 0, most);
}

/** How far a moved feature may go, either way. */
export const stepsOf = (key: string): number => ADJ[key.slice(-1).toLowerCase()];

const ARMOUR = /^[a-z]{1,16}$/;

function sanitizeOwn(stored: unknown): MyYoxiData | null {
  const record = sanitize(stored);
  if (!record) return null;
  const worn = (key: string) => {
    const id: unknown = Reflect.get(stored as object, key);
    return typeof id === 'string' && ARMOUR.test(id) ? id : 'none';
  };
  return { ...record, helm: worn('helm'), vest: worn('vest') };
}

// ---- storage: a page without one forgets the design when it is left

function read(key: string): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null');
  } catch {
    return null;
  }
}

function write(key: string, record: object | null): void {
  store(key, JSON.stringify(record));
}
