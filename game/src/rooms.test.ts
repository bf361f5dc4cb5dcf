// What a file runs, it finds in its own room or in one below. ARCHITECTURE.md says what lives where.

import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { expect, test } from 'vitest';

const ROOMS = [
  ...['core', 'world', 'body', 'fx', 'doors', 'weapons', 'cars', 'factions', 'police', 'player', 'handling'],
  ...['aid', 'rigs', 'sharks', 'airliner', 'backrooms', 'packs', 'modifiers', 'ui', 'scenarios', 'main'],
];
/** They import nothing themselves: every room may use them. */
const FOR_ALL = ['ui/theme.ts', 'ui/elements.ts', 'ui/wheel/icons.ts', 'packs/format.ts'];

/** `trial.ts` and `trial-...ts` help tests; they don't ship. */
const TEST = /\.test\.ts$|(^|\/)trial(-[^/]*)?\.ts$/;
const IMPORT = /^(?:import|export) ([^;]*?)from '(\.[^']+)';/gm;
const TYPES = /^type |^\{(\s*type [^,}]+,?)+\s*\} $/;

test('rooms import functions and tables only from those below', () => {
  const paths = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' });
  const upward = paths
    .filter((path) => path.endsWith('.ts') && !TEST.test(path))
    .flatMap((path) => imports(path).map((from) => [path, from]))
    .filter(([path, from]) => height(from) > height(path));
  expect(upward).toEqual([]);
  const unlisted = paths.filter((path) => path.endsWith('.ts') && !ROOMS.includes(roomOf(path)));
  expect(unlisted).toEqual([]);
});

function imports(path: string): string[] {
  const found = readFileSync(join(import.meta.dirname, path), 'utf8').matchAll(IMPORT);
  return [...found]
    .filter(([, names]) => !TYPES.test(names))
    .map(([, , from]) => `${join(dirname(path), from)}.ts`);
}

function height(path: string): number {
  if (FOR_ALL.includes(path.split(sep).join('/'))) return -1;
  return ROOMS.indexOf(roomOf(path));
}

/** Files in no room are the start and the hub. */
function roomOf(path: string): string {
  const [room, ...inside] = path.split(sep);
  return inside.length > 0 ? room : 'main';
}
