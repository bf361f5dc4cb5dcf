// start.mjs: `npm start`. Installs what is missing, builds the game with its asset files, and serves it.

import { ensurePackages, run } from './packages.mjs';

ensurePackages();
run('npx', ['vite', 'build', '--logLevel', 'warn']);
run('npx', ['vite', 'preview', '--host', '127.0.0.1', ...process.argv.slice(2)]);
