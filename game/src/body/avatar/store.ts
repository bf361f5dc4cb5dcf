// store.ts: the avatars that players have imported, as the browser keeps them.

import { Database } from '../../core/database';
import { fieldsOf, textOf } from '../../core/fields';
import { store, stored } from '../../core/stored';
import type { PopRole } from '../../game';

/** Where an avatar may turn up by itself. */
export const VRM_ROLES: readonly PopRole[] = ['cqb', 'traffic', 'map'];

export interface VrmEntry extends Record<PopRole, boolean> {
  readonly id: string;
  readonly name: string; // of its file
  readonly title: string; // that it gives itself, or empty
  readonly size: number; // bytes; 0 until the database has answered
  readonly t: number; // ms since 1970, when it came
  sex: 'm' | 'f'; // whose voice the wearer has
  thumb: string; // a picture's data address, or empty
  thumbV?: number; // how it was drawn
  noThumb?: boolean; // it can't be drawn
  unstored?: boolean; // the browser refused: it, or its last change, lasts until the page is left
}

export type VrmPatch = Partial<Pick<VrmEntry, PopRole | 'sex' | 'thumb' | 'thumbV' | 'noThumb'>>;

/** As players read it. */
export const nameOf = ({ name }: VrmEntry): string => name.replace(/\.(vrm|glb)$/i, '');

export const megabytes = ({ size }: VrmEntry): string => (size / 1_048_576).toFixed(1);

export const newId = (): string => Date.now().toString(36) + Math.random().toString(36).slice(2, 7);

// ---- a short list, which can be read at once

const INDEX = 'quv.vrmLib';

/** For the first people of a page, who come before the database has answered. */
export function shortList(): VrmEntry[] {
  try {
    const records: unknown = JSON.parse(stored(INDEX) ?? '');
    return Array.isArray(records) ? entriesOf(records) : [];
  } catch {
    return []; // none yet
  }
}

export function keepShortList(list: readonly VrmEntry[]): void {
  const short = list.map(({ id, name, sex, cqb, traffic, map, t }) => ({
    id,
    name,
    sex,
    cqb,
    traffic,
    map,
    t,
  }));
  store(INDEX, JSON.stringify(short));
}

// ---- the whole entries and their files

const OLD = 'last'; // key of the only avatar that earlier versions kept

const db = new Database('quv-vrm', 2, { lib: null, buf: null, f: null });

export const shelf = {
  async all(): Promise<VrmEntry[]> {
    await takeOver().catch(() => {}); // next time
    return entriesOf(await db.all('lib'));
  },

  async bytes(id: string): Promise<ArrayBuffer | null> {
    const found = await db.get('buf', id);
    return found instanceof ArrayBuffer ? found : null;
  },

  add: (entry: VrmEntry, bytes: ArrayBuffer): Promise<void> =>
    db.change(['lib', 'buf'], (open) => {
      open('lib').put(entry, entry.id);
      open('buf').put(bytes, entry.id);
    }),

  /** What is not there stays away. */
  patch: (id: string, patch: VrmPatch): Promise<void> =>
    db.change(['lib'], (open) => {
      const lib = open('lib');
      const request = lib.get(id);
      request.onsuccess = () => {
        if (request.result) lib.put({ ...request.result, ...patch }, id);
      };
    }),

  remove: (id: string): Promise<void> =>
    db.change(['lib', 'buf'], (open) => {
      open('lib').delete(id);
      open('buf').delete(id);
    }),
};

/** An earlier version's avatar becomes the newest entry. */
function takeOver(): Promise<void> {
  return db.change(['lib', 'buf', 'f'], (open) => {
    const request = open('f').get(OLD);
    request.onsuccess = () => {
      const { buf, name, voice } = fieldsOf(request.result);
      if (!(buf instanceof ArrayBuffer) || buf.byteLength === 0) return;
      const id = newId();
      const entry = { id, name: name || 'model.vrm', size: buf.byteLength, sex: voice, t: Date.now() };
      open('lib').put(entryOf(entry), id);
      open('buf').put(buf, id);
      open('f').delete(OLD);
    };
  });
}

const entriesOf = (records: readonly unknown[]): VrmEntry[] =>
  records.map(entryOf).filter(({ id }) => id !== '');

/** With what the record lacks: it may be new, or of an earlier version. */
export function entryOf(record: unknown): VrmEntry {
  const { id, name, title, size, t, sex, thumb, thumbV, noThumb, cqb, traffic, map } = fieldsOf(record);
  return {
    id: textOf(id),
    name: textOf(name),
    title: textOf(title),
    size: Number(size) || 0,
    t: Number(t) || 0,
    sex: sex === 'f' ? 'f' : 'm',
    thumb: textOf(thumb),
    thumbV: Number(thumbV) || undefined,
    noThumb: noThumb === true,
    cqb: cqb === true,
    traffic: traffic === true,
    map: map === true,
  };
}
