// example.ts: follows a page of docs/ to the letter: writes the files that it shows, and runs its script.

import { cpSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';

const DOCS = join(import.meta.dirname, '../../docs');
/** Where the script finds its package, and git nothing. */
const MODULES = join(import.meta.dirname, '../../node_modules');

const FILE = /^`([^`\n]+)`\n```\w+\n(.*?)^```/gms;

/** All files that are there in the end, by their paths. */
export async function follow(page: string): Promise<Map<string, Uint8Array<ArrayBuffer>>> {
  const folder = mkdtempSync(join(MODULES, '.docs-'));
  const from = process.cwd();
  try {
    cpSync(join(DOCS, 'boxes.mjs'), join(folder, 'boxes.mjs'));
    const shown = [...readFileSync(join(DOCS, page), 'utf8').matchAll(FILE)];
    for (const [, path, text] of shown) {
      mkdirSync(dirname(join(folder, path)), { recursive: true });
      writeFileSync(join(folder, path), text);
    }
    process.chdir(folder);
    for (const [, path] of shown) if (path.endsWith('.mjs')) await import(join(folder, path));
    const paths = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) =>
      /\.\w+$/.test(path),
    );
    return new Map(paths.map((path) => [path.split(sep).join('/'), new Uint8Array(readFileSync(path))]));
  } finally {
    process.chdir(from);
    rmSync(folder, { recursive: true });
  }
}
