// computing.ts: one variant of a generated sound, the same in every run.

import { rng } from './synthesis/blocks';
import { GEN } from './synthesis/table';

/** None when no such sound exists. */
export function computeVariant(name: string, v: number, sr: number): Float32Array | null {
  const generate = GEN[name];
  if (!generate) return null;
  const seed = 2654435761 ^ ((hash(name) + 7919 * v) % 2 ** 32);
  return generate(sr, rng(seed >>> 0));
}

/** FNV-1a, 32 bits. */
export function hash(text: string): number {
  let h = 2166136261;
  for (let i = 0; i < text.length; i++) h = Math.imul(h ^ text.charCodeAt(i), 16777619);
  return h >>> 0;
}
