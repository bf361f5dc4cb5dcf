// make-assets.ts: makes the game's own asset files. What has not changed since the last time is skipped.

import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { ASSETS, type Make } from './list';

const WORKSHOP = dirname(fileURLToPath(import.meta.url));
const GAME = join(WORKSHOP, '../../game');

/** Calls `tell` with the name of each file that it has made. */
export async function makeAssets(tell: (file: string) => void = () => {}): Promise<void> {
  for (const [file, maker] of Object.entries(ASSETS)) {
    const source = join(WORKSHOP, maker);
    if (await makeWhenStale(join(GAME, file), source, () => callMaker(source, file))) tell(file);
  }
}

async function callMaker(source: string, file: string): Promise<Uint8Array> {
  const { make }: { make: Make } = await import(pathToFileURL(source).href);
  return make(file);
}

/** True when the target was made. A hidden file beside it remembers from what. */
export async function makeWhenStale(
  target: string,
  source: string,
  make: () => Promise<Uint8Array>,
): Promise<boolean> {
  const mark = join(dirname(target), `.${basename(target)}.made-from`);
  const from = await fingerprint(source);
  if (existsSync(target) && existsSync(mark) && (await readFile(mark, 'utf8')) === from) return false;
  const bytes = await make();
  await mkdir(dirname(target), { recursive: true });
  await replace(target, bytes);
  await replace(mark, from);
  return true;
}

/** Whoever reads the file meanwhile gets the old one or the new one, never half of it. */
async function replace(file: string, content: Uint8Array | string): Promise<void> {
  const draft = `${file}.${process.pid}`;
  await writeFile(draft, content);
  await rename(draft, file);
}

/** Of a module and everything of ours that it imports. */
async function fingerprint(source: string): Promise<string> {
  const hash = createHash('sha256');
  for (const text of (await readWithImports(source)).values()) hash.update(text);
  return hash.digest('hex');
}

async function readWithImports(
  source: string,
  read = new Map<string, string>(),
): Promise<Map<string, string>> {
  if (read.has(source)) return read;
  const text = await readFile(source, 'utf8');
  read.set(source, text);
  for (const [, path = ''] of text.matchAll(/from '(\.[^']+)'/g)) {
    await readWithImports(`${join(dirname(source), path)}.ts`, read);
  }
  return read;
}
