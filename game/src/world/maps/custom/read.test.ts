/*
 * Packs small archives in memory and checks which record and which model `readQuvmap` picks from
 * them, and with what reason it refuses a file. The contents are mere marks, an author's name or a
 * single letter, so a result shows which entry was taken. No model is parsed here.
 */
import { expect, test } from 'vitest';
import { zip } from '../../../core/zip';
import { readQuvmap } from './read';

const text = (value: string) => new TextEncoder().encode(value);
/**
 * Entries keep the order in which they are written, and the rows about "the first" file depend on
 * it.
 */
const archive = (files: Record<string, string>) =>
  zip(new Map(Object.entries(files).map(([path, data]) => [path, text(data)])));

/**
 * Written out rather than taken from `QUVMAP_VERSION`, so a changed version shows up here.
 */
const DEFAULT = { format: 'quvmap', version: 1 };
const named = (author: string) => JSON.stringify({ meta: { author } });

// A record holding `null` yields {} and not `DEFAULT`, which stands in just where no record is
// found.
test.each<[what: string, files: Record<string, string>, json: object, glb: string | null]>([
  [
    'map.json in any folder and any case',
    { 'a.json': named('a'), 'My map/MAP.JSON': named('b') },
    { meta: { author: 'b' } },
    null,
  ],
  [
    'else the first record',
    { 'x/b.json': named('b'), 'a.json': named('a') },
    { meta: { author: 'b' } },
    null,
  ],
  [
    'only whole names count',
    { 'my-map.json': named('a'), 'map.json': named('b') },
    { meta: { author: 'b' } },
    null,
  ],
  ['visual.glb before others', { 'a.glb': 'A', 'x/visual.GLB': 'V' }, DEFAULT, 'V'],
  ['else the first model', { 'notes.txt': '', 'b.GLB': 'B', 'a.glb': 'A' }, DEFAULT, 'B'],
  [
    "an archiver's own copies never",
    { '__MACOSX/map.json': 'x', 'a.json': named('a') },
    { meta: { author: 'a' } },
    null,
  ],
  [
    'a record that starts with a byte-order mark',
    { 'map.json': `\ufeff${named('a')}` },
    { meta: { author: 'a' } },
    null,
  ],
  ['a record that is none', { 'map.json': 'null', 'a.glb': 'A' }, {}, 'A'],
])('%s', async (_, files, json, glb) => {
  const read = await readQuvmap(await archive(files));
  expect(read).toEqual({ json, glb: glb && text(glb) });
});

// The first four letters decide before unzipping is tried, so all bytes come back as the model.
test('a model alone is a map, whatever stands behind it', async () => {
  const bytes = text(`glTF${await archive({ 'map.json': named('a') })}`);
  expect(await readQuvmap(bytes)).toEqual({ json: DEFAULT, glb: bytes });
});

// Functions, because packing is asynchronous; each reason need only be a part of the message.
test.each([
  ['a text', () => text('this is no map'), 'not a zip'],
  ['an archive of something else', () => archive({ 'a.txt': 'a' }), 'no map.json / .glb in the file'],
  ['a broken record', () => archive({ 'map.json': '{"meta": ' }), 'JSON'],
])('%s is refused with a reason', async (_, bytes, reason) => {
  await expect(readQuvmap(await bytes())).rejects.toThrow(reason);
});
