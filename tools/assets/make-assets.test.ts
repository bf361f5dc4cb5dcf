/*
 * Checks when makeWhenStale makes a file and when it skips it, on real files in a new temporary
 * folder for each test. The sources are only read for their fingerprint and never run; the bytes
 * come from the function passed in.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { makeWhenStale } from './make-assets';

let folder = '';
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'assets-'));
});
afterEach(() => rm(folder, { recursive: true }));

test('a file is made once, and again when anything that its maker imports has changed', async () => {
  const at = (name: string) => join(folder, name);
  await writeFile(at('maker.ts'), "import { size } from './size';");
  await writeFile(at('size.ts'), 'export const size = 1;');
  const make = vi.fn(async () => new TextEncoder().encode(`made ${make.mock.calls.length}`));
  const run = () => makeWhenStale(at('models/thing.glb'), at('maker.ts'), make);

  expect([await run(), await run()]).toEqual([true, false]);
  await writeFile(at('size.ts'), 'export const size = 2;');
  expect([await run(), await run()]).toEqual([true, false]);
  expect(await readFile(at('models/thing.glb'), 'utf8')).toBe('made 2');
  // The mark beside the file still matches the sources, so the missing target alone must make it
  // stale.
  await rm(at('models/thing.glb'));
  expect(await run()).toBe(true);
});

test('a maker that fails leaves the old file and is asked again', async () => {
  const [source, target] = [join(folder, 'maker.ts'), join(folder, 'thing.glb')];
  await writeFile(source, '1');
  await makeWhenStale(target, source, async () => new Uint8Array([1]));
  await writeFile(source, '2');
  const broken = () => Promise.reject(new Error('no steel'));
  await expect(makeWhenStale(target, source, broken)).rejects.toThrow('no steel');
  // The maker is awaited before anything is written, so its failure also leaves the old mark,
  // which holds the print of '1' and keeps the file stale.
  expect(await readFile(target)).toEqual(Buffer.from([1]));
  expect(await makeWhenStale(target, source, async () => new Uint8Array([2]))).toBe(true);
});
