// frame-parts.ts: a frame is a list of parts. One that fails is told once, and the rest of the frame goes on.

import type { Game } from '../game';
import type { FrameState } from './frame-state';

export type Part = (game: Game, f: FrameState) => void;

const told = new Set<string>();

/** Calls `part` and keeps its error to itself. */
export function attempt<A, B>(part: (a: A, b: B) => void, a: A, b: B): void {
  try {
    part(a, b);
  } catch (error) {
    tellOnce(error);
  }
}

export function runParts(parts: readonly Part[], game: Game, f: FrameState): void {
  for (let i = 0; i < parts.length; i++) attempt(parts[i], game, f);
}

/** An error that comes back sixty times a second is still one error. */
function tellOnce(error: unknown): void {
  const name = String(error);
  if (told.has(name)) return;
  told.add(name);
  console.error(error);
}
