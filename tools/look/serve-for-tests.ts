// serve-for-tests.ts: builds the game once before the page tests and serves it to them.

import type { TestProject } from 'vitest/node';
import { serveGame } from './build-and-serve';

declare module 'vitest' {
  interface ProvidedContext {
    gameUrl: string;
  }
}

export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const served = await serveGame();
  project.provide('gameUrl', served.url);
  return served.close;
}
