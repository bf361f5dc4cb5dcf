// serve-for-tests.ts: builds the game once before the page tests and serves it to them.

import type { TestProject } from 'vitest/node';
import { connectionTo, freePort } from '../packs/mod-server';
import { serveGame } from './build-and-serve';

declare module 'vitest' {
  interface ProvidedContext {
    gameUrl: string;
    modPort: number; // where the game looks for the service of players' mods; a test may open one there
  }
}

export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const modPort = await freePort();
  const served = await serveGame(false, { mods: connectionTo(modPort), chat: 'https://chat.test/quilvane' });
  project.provide('gameUrl', served.url);
  project.provide('modPort', modPort);
  return served.close;
}
