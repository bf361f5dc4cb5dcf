// packages.mjs: installs the packages when they do not match the lock file.
// Plain JavaScript without imports from packages: it runs on a fresh clone with nothing but Node.js.

import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const PROJECT = fileURLToPath(new URL('../..', import.meta.url));

export function ensurePackages() {
  if (installedMatchesLock()) return;
  console.log('Installing packages ...');
  run('npm', ['ci', '--no-audit', '--no-fund']);
}

/** Runs a command in the project's folder; its failure ends this process with the same code. */
export function run(command, args) {
  const result = spawnSync(command, args, {
    cwd: PROJECT,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (result.status !== 0) process.exit(result.status ?? 1);
}

// npm keeps its own copy of the lock in node_modules; packages for other platforms are missing there.
function installedMatchesLock() {
  const copy = `${PROJECT}node_modules/.package-lock.json`;
  if (!existsSync(copy)) return false;
  const wanted = JSON.parse(readFileSync(`${PROJECT}package-lock.json`, 'utf8')).packages;
  const installed = JSON.parse(readFileSync(copy, 'utf8')).packages;
  return Object.entries(wanted).every(
    ([path, entry]) =>
      path === '' ||
      (path in installed ? installed[path].version === entry.version : entry.optional === true),
  );
}
