import { fork } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { type Connection, packConnection } from './game/src/packs/service/connection.ts';

const { MOD_SERVICE_URL: base, MOD_SERVICE_KEY: key, CHAT_URL: chat } = process.env;

export default defineConfig({
  root: 'game',
  base: './',
  publicDir: false,
  plugins: [shipAssets(), keepFunctions(), players({ mods: base && key ? { base, key } : null, chat })],
  build: { outDir: '../dist', emptyOutDir: true, target: 'es2022', chunkSizeWarningLimit: 4000 },
});

/**
 * Puts the files of the asset workshop beside a built page, under the names by which the game asks for them. What has
 * changed of them is made while the page is built.
 */
export function shipAssets(): Plugin {
  const game = fileURLToPath(new URL('game', import.meta.url));
  const workshop = fileURLToPath(new URL('tools/assets/make.ts', import.meta.url));
  let made: Promise<unknown[]>;
  return {
    name: 'ship-assets',
    // The page is soon written and waits for its files: no reason to warn
    config: () => ({ build: { rolldownOptions: { checks: { pluginTimings: false } } } }),
    buildStart() {
      made = once(fork(workshop, { execArgv: ['--import', 'tsx'] }), 'exit');
    },
    async writeBundle({ dir = '' }) {
      const [code] = await made;
      if (code !== 0) this.error('The asset files could not be made.');
      for (const folder of ['models', 'sound', 'assets/ui']) {
        const from = join(game, folder);
        if (!existsSync(from)) continue;
        await cp(from, join(dir, folder), {
          recursive: true,
          filter: (file) => !basename(file).startsWith('.'), // the workshop's own notes
        });
      }
    },
  };
}

/**
 * Makes the page's code short by names and spaces alone. Full compression writes a function that is called in one place
 * into its caller, which then makes it anew at each call: 200 functions, 7 KB of garbage, a frame.
 */
export function keepFunctions(): Plugin {
  const minify = { compress: false, mangle: true, codegen: { removeWhitespace: true } };
  return {
    name: 'keep-functions',
    config: ({ build }) =>
      build?.minify === false ? {} : { build: { rolldownOptions: { output: { minify } } } },
  };
}

/** The game offers nothing whose address is absent. */
export interface Places {
  mods?: Connection | null; // where players share what they make
  chat?: string; // where they talk
}

/** Tells the game where players meet. */
export function players({ mods, chat = '' }: Places): Plugin {
  const define = {
    'import.meta.env.MOD_SERVICE': JSON.stringify(mods ? packConnection(mods) : ''),
    'import.meta.env.CHAT_URL': JSON.stringify(chat),
  };
  return { name: 'players', config: () => ({ define }) };
}
