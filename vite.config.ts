import { existsSync } from 'node:fs';
import { cp } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';

export default defineConfig({
  root: 'game',
  base: './',
  publicDir: false,
  plugins: [shipAssets()],
  build: { outDir: '../dist', emptyOutDir: true, target: 'es2022', chunkSizeWarningLimit: 4000 },
});

/** Puts the files of the asset workshop beside a built page, under the names by which the game asks for them. */
export function shipAssets(): Plugin {
  const game = fileURLToPath(new URL('game', import.meta.url));
  return {
    name: 'ship-assets',
    async writeBundle({ dir = '' }) {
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
