// test.mjs: `npm test`. Installs what is missing, a browser included, then runs every check and test.

import { ensurePackages, run } from './packages.mjs';

ensurePackages();
run('npx', ['tsx', 'tools/setup/chromium.ts']);
run('npx', ['tsx', 'tools/assets/make.ts']);
run('npm', ['run', '--silent', 'check']);
run('npx', ['vitest', 'run']);
