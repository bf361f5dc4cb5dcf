// start.mjs: `npm start`. Installs what is missing, makes the asset files, builds and serves the game.

import { ensurePackages, run } from './packages.mjs';

ensurePackages();
run('npx', ['tsx', 'tools/assets/make.ts']);
run('npx', ['vite', 'build', '--logLevel', 'warn']);
run('npx', ['vite', 'preview', '--host', '127.0.0.1', ...process.argv.slice(2)]);
