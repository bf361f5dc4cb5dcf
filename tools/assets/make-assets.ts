// make-assets.ts: makes the game's own asset files. What has not changed since the last time is skipped.

import { type ChildProcess, fork } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { availableParallelism } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { ASSETS, type Make } from './list';

const WORKSHOP = dirname(fileURLToPath(import.meta.url));
const PROJECT = join(WORKSHOP, '../..');
const GAME = join(PROJECT, 'game');

/** Side by side, a process for each core. Calls `tell` with the name of each file that was made. */
export async function makeAssets(tell: (file: string) => void = () => {}): Promise<void> {
  const prints = new Map<string, string>(); // many files have the same maker
  const waiting: string[] = [];
  for (const [file, maker] of Object.entries(ASSETS)) {
    const from = prints.get(maker) ?? (await fingerprint(join(WORKSHOP, maker)));
    prints.set(maker, from);
    if (await isStale(join(GAME, file), from)) waiting.push(file);
  }
  const count = Math.min(waiting.length, availableParallelism());
  const workers = Array.from({ length: count }, () =>
    fork(join(WORKSHOP, 'worker.ts'), { cwd: PROJECT, execArgv: ['--import', 'tsx'] }),
  );
  try {
    await Promise.all(workers.map((worker) => employ(worker, waiting, tell)));
  } finally {
    for (const worker of workers) worker.kill();
  }
}

/** Until nothing waits any more. */
async function employ(worker: ChildProcess, waiting: string[], tell: (file: string) => void): Promise<void> {
  let file = waiting.shift();
  const died = once(worker, 'exit').then(() => Promise.reject(new Error(`${file} could not be made.`)));
  died.catch(() => {}); // when all is done it is sent away
  for (; file; file = waiting.shift()) {
    worker.send(file);
    await Promise.race([once(worker, 'message'), died]);
    tell(file);
  }
}

/** What a worker does. */
export async function makeAsset(file: string): Promise<void> {
  const source = join(WORKSHOP, ASSETS[file]);
  await makeWhenStale(join(GAME, file), source, async () => {
    const { make }: { make: Make } = await import(pathToFileURL(source).href);
    return make(file);
  });
}

/** True when the target was made. A hidden file beside it remembers from what. */
export async function makeWhenStale(
  target: string,
  source: string,
  make: () => Promise<Uint8Array>,
): Promise<boolean> {
  const from = await fingerprint(source);
  if (!(await isStale(target, from))) return false;
  const bytes = await make();
  await mkdir(dirname(target), { recursive: true });
  await replace(target, bytes);
  await replace(markOf(target), from);
  return true;
}

const markOf = (target: string) => join(dirname(target), `.${basename(target)}.made-from`);

async function isStale(target: string, from: string): Promise<boolean> {
  const mark = markOf(target);
  return !existsSync(target) || !existsSync(mark) || (await readFile(mark, 'utf8')) !== from;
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
