// store.ts: the packs that this browser keeps.

import { Database } from '../core/database';
import { fieldsOf, textOf } from '../core/fields';
import type { NameRecord } from '../core/text';
import type { PackFiles, PackJson } from './format';
import { nameFrom, plain } from './values';

/** A stored pack without its files' bytes: those are read one pack at a time. */
export interface PackRecord {
  id: string;
  name: NameRecord;
  version?: string;
  author?: string;
  added: number; // ms since 1970
  files: number; // how many
}

const PACKS = 'packs';
const shelf = new Database('quv-mods', 1, { [PACKS]: 'id' });

/** Replaces the stored pack of the same id. Rejects when nothing was stored. */
export function savePack({ id, name, version, author }: PackJson, files: PackFiles): Promise<void> {
  const record = { id, name, version, author, added: Date.now(), files: Object.fromEntries(files) };
  return shelf.change([PACKS], (open) => open(PACKS).put(record));
}

/** By id. */
export async function listPacks(): Promise<PackRecord[]> {
  const packs: PackRecord[] = [];
  await shelf.visit(PACKS, (record) => {
    const { id: key, name, version, author, added, files } = fieldsOf(record);
    const id = textOf(key);
    packs.push({
      id,
      name: nameFrom(name, id),
      version: plain(version),
      author: plain(author),
      added: Number(added),
      files: Object.keys(fieldsOf(files)).length,
    });
  });
  return packs;
}

export function deletePack(id: string): Promise<void> {
  return shelf.change([PACKS], (open) => open(PACKS).delete(id));
}

/** Empty when it is no longer there. */
export async function filesOf({ id }: Pick<PackRecord, 'id'>): Promise<PackFiles> {
  const { files } = fieldsOf(await shelf.get(PACKS, id));
  const entries = Object.entries(fieldsOf(files));
  return new Map(entries.flatMap(([path, bytes]) => (bytes instanceof Uint8Array ? [[path, bytes]] : [])));
}
