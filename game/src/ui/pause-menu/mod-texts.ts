// mod-texts.ts: how names and sizes of imported content are written.

import { getLang, type NameRecord } from '../../core/text';

const MEGABYTE = 1_048_576;

/** In the player's language, else in the other one. */
export function nameOf({ id, name: { en, zh } }: { id: string; name: NameRecord }): string {
  return (getLang() === 'zh' ? zh || en : en || zh) || id;
}

export function sizeText(bytes: number): string {
  if (bytes < MEGABYTE) return `${Math.max(1, Math.round(bytes / 1024))} KB`;
  return `${(bytes / MEGABYTE).toFixed(1)} MB`;
}

/** What is known of it, in one line. */
export const details = (parts: (string | undefined)[]) => parts.filter(Boolean).join('  /  ');

export const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));
