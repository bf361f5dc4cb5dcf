// build-and-serve.ts: builds a page into a folder of its own and serves it, so that several people
// can look at the same work tree at once.

import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { build, preview } from 'vite';
import { keepFunctions, type Places, players, shipAssets } from '../../vite.config';

const SCENES = 'tools/look/scenes';

export interface Served {
  url: string; // with a trailing slash
  dir: string; // what lies there is served
  close(): Promise<void>;
}

/** Readable in a browser's tools, or as players get it. */
export function serveGame(minify = false, places: Places = {}): Promise<Served> {
  return buildAndServe('game', 'index.html', minify, {}, places);
}

/** The empty stage with one scene of tools/look/scenes; the others are not even read. */
export async function serveStage(scene: string): Promise<Served> {
  const scenes = (await readdir(SCENES)).map((file) => basename(file, '.ts'));
  if (!scenes.includes(scene)) throw new Error(`No scene "${scene}". There are: ${scenes.join(' ')}`);
  return buildAndServe('tools/look', 'stage.html', false, { '#scene': resolve(SCENES, `${scene}.ts`) });
}

async function buildAndServe(
  root: string,
  page: string,
  minify: boolean,
  alias: Record<string, string> = {},
  places: Places = {},
): Promise<Served> {
  const outDir = await mkdtemp(join(tmpdir(), 'quilvane-'));
  const base = {
    root: resolve(root),
    base: './',
    publicDir: false,
    logLevel: 'warn',
    configFile: false,
  } as const;
  await build({
    ...base,
    plugins: [shipAssets(), keepFunctions(), players(places)],
    resolve: { alias },
    build: {
      outDir,
      emptyOutDir: true,
      minify,
      chunkSizeWarningLimit: 4000,
      rolldownOptions: { input: resolve(root, page) },
    },
  });
  const server = await preview({ ...base, build: { outDir }, preview: { port: 0, host: '127.0.0.1' } });
  const address = server.httpServer.address();
  if (address === null || typeof address === 'string') throw new Error('The preview server has no port.');
  return {
    url: `http://127.0.0.1:${address.port}/`,
    dir: outDir,
    async close() {
      await server.close();
      await rm(outDir, { recursive: true, force: true });
    },
  };
}
