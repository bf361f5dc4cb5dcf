// read.ts: opens a custom map's file: a .quvmap or any other zip, or a bare .glb model.

import { fieldsOf } from '../../../core/fields';
import { type Files, unzip } from '../../../core/zip';
import { type MapFile, type MapRecord, QUVMAP_VERSION } from './format';

const GLB_MAGIC = 'glTF';
const COPIES = '__MACOSX/'; // that an archiver adds for itself

/** Fails with a line that the player can read. */
export async function readQuvmap(bytes: Uint8Array): Promise<MapFile> {
  if (startsWith(bytes, GLB_MAGIC)) return { json: bare(), glb: bytes.slice() };
  const files = await unzip(bytes);
  const json = find(files, 'map.json');
  const glb = find(files, 'visual.glb');
  if (!json && !glb) throw new Error('no map.json / .glb in the file');
  return { json: json ? parse(json) : bare(), glb };
}

const startsWith = (bytes: Uint8Array, word: string) =>
  bytes.length >= word.length && [...word].every((letter, i) => bytes[i] === letter.charCodeAt(0));

/** In whatever folder it lies; else the first file of its kind. */
function find(files: Files, name: string): Uint8Array<ArrayBuffer> | null {
  const kind = name.slice(name.lastIndexOf('.'));
  const paths = [...files.keys()].filter((path) => !path.startsWith(COPIES));
  const path =
    paths.find((path) => `/${path}`.toLowerCase().endsWith(`/${name}`)) ??
    paths.find((path) => path.toLowerCase().endsWith(kind));
  return (path !== undefined && files.get(path)) || null;
}

const parse = (bytes: Uint8Array): MapRecord => fieldsOf(JSON.parse(new TextDecoder().decode(bytes)));

/** Of a model without a record: its objects' names say what they are. */
const bare = (): MapRecord => ({ format: 'quvmap', version: QUVMAP_VERSION });
