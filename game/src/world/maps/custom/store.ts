// store.ts: the custom maps that this browser keeps.

import { Database } from '../../../core/database';
import { fieldsOf } from '../../../core/fields';
import type { NameRecord } from '../../../core/text';

/** A stored map without its file's bytes. */
export interface CustomMapRecord {
  id: string;
  name: NameRecord;
  desc: NameRecord;
  author: string;
  size: number; // bytes
  added: number; // ms since 1970
}

const MAPS = 'maps';
const LONGEST = 200; // letters of a text

const database = new Database('quv-maps', 1, { [MAPS]: 'id' });

/** Oldest first. Empty when the browser keeps nothing. */
export async function listMaps(): Promise<CustomMapRecord[]> {
  const maps: CustomMapRecord[] = [];
  try {
    await database.visit(MAPS, (record) => {
      const { id, name, desc, author, size, added } = fieldsOf(record);
      if (typeof id !== 'string') return;
      maps.push({
        id,
        name: texts(name, id),
        desc: texts(desc),
        author: text(author),
        size: Number(size) || 0,
        added: Number(added) || 0,
      });
    });
  } catch {
    return []; // a private window may keep nothing
  }
  return maps.sort((a, b) => a.added - b.added);
}

/** Keeps a file that can be played. Fails with a line for the player, and then keeps nothing. */
export async function importMap(file: File): Promise<CustomMapRecord> {
  const data = new Uint8Array(await file.arrayBuffer());
  const { readSound } = await import('./check');
  const { name, desc, author } = fieldsOf((await readSound(data)).json.meta);
  const described = {
    name: texts(name, file.name.replace(/\.[^.]*$/, '')),
    desc: texts(desc),
    author: text(author),
    size: data.length,
  };
  const record = { id: '', added: Date.now(), ...described };
  await database.change([MAPS], (open) => {
    const maps = open(MAPS);
    const keep = () => {
      record.id = `m${record.added.toString(36)}`;
      const there = maps.getKey(record.id);
      there.onsuccess = () => {
        if (there.result === undefined) maps.add({ ...record, data });
        else {
          record.added++; // two came in the same moment
          keep();
        }
      };
    };
    keep();
  });
  return record;
}

export const deleteMap = (id: string): Promise<void> =>
  database.change([MAPS], (open) => open(MAPS).delete(id));

/** The file's bytes; null when there is no such map. */
export async function storedFile(id: string): Promise<Uint8Array | null> {
  const { data } = fieldsOf(await database.get(MAPS, id));
  if (data instanceof ArrayBuffer) return new Uint8Array(data);
  return data instanceof Uint8Array ? data : null;
}

// ---- whatever a file or an older record says of itself

/** By language. A plain text counts as English; `missing` stands in where there is none at all. */
function texts(value: unknown, missing = ''): NameRecord {
  const { en, zh } = typeof value === 'object' ? fieldsOf(value) : { en: value, zh: '' };
  const name: NameRecord = {};
  if (text(en)) name.en = text(en);
  if (text(zh)) name.zh = text(zh);
  return name.en || name.zh ? name : { en: missing.slice(0, LONGEST) };
}

/** Numbers are written out; 0 is no name. */
const text = (value: unknown): string =>
  typeof value === 'string' || (typeof value === 'number' && value) ? String(value).slice(0, LONGEST) : '';
