// chromium.ts: sees to it that the page tests have a browser.

import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findChromium } from '../look/browser';

const ADVICE =
  'The page tests need Chromium: install it, or name its program in the environment variable CHROMIUM_PATH.';

function installOnDebian(): void {
  // apt-get needs root. On Windows getuid doesn't exist, so the comparison with undefined ends the
  // function there, too.
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return;
  console.log('Installing Chromium ...');
  spawnSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
  spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], {
    stdio: 'inherit',
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

if (!findChromium()) installOnDebian();
// Looked for again, because the installation may have been skipped or have failed, and its results
// aren't checked.
if (!findChromium()) {
  console.error(ADVICE);
  process.exitCode = 1;
}
