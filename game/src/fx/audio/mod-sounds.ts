// mod-sounds.ts: sound files outside the list of recordings: single ones, and those that mods bring along.

import { uniform } from '../../core/random';
import type { Audio } from './audio';
import type { SoundOptions, Spot } from './chain';
import { fetchSound } from './recordings';

/** A file that is fetched when it is first asked for. */
export interface SingleFile {
  b: AudioBuffer | null;
  want: SoundOptions | null; // waits for the file
}

export interface ModFile {
  readonly bytes: ArrayBuffer;
  busy: boolean; // is being decoded, or failed to be
}

export interface FileOptions {
  gain?: number;
  load?: boolean; // only get it ready
}

export function file(a: Audio, name: string, pos: Spot | null, { gain = 0.9, load }: FileOptions): void {
  const { ctx } = a;
  if (!ctx) return;
  const held = a._files.get(name) ?? fetchFile(a, ctx, name);
  if (load) return;
  const o = {
    pos: pos && { x: pos.x, y: pos.y, z: pos.z }, // it may have to wait
    gain,
    ref: 3,
    send: 0.15,
    key: 'file',
    max: 2,
  };
  if (held.b) a.play(held.b, o);
  else held.want = o;
}

function fetchFile(a: Audio, ctx: BaseAudioContext, name: string): SingleFile {
  const entry: SingleFile = { b: null, want: null };
  a._files.set(name, entry);
  const arrive = async () => {
    const bytes = await fetchSound(name);
    if (!bytes) return;
    entry.b = await ctx.decodeAudioData(bytes);
    if (entry.want) a.play(entry.b, entry.want);
    entry.want = null;
  };
  arrive().catch(() => {}); // it stays silent
  return entry;
}

export function addSample({ _modRaw, samples }: Audio, key: string, bytes: ArrayBuffer): void {
  _modRaw.set(key, { bytes, busy: false });
  samples.delete(key);
}

export function removeSample({ _modRaw, samples }: Audio, key: string): void {
  _modRaw.delete(key);
  samples.delete(key);
}

/** Decodes a mod's sound when it is first needed; the built-in one plays in the meantime. */
export function decodeMod({ ctx, _modRaw, samples }: Audio, key: string): void {
  const raw = _modRaw.get(key);
  if (!raw || !ctx || raw.busy) return;
  raw.busy = true;
  ctx.decodeAudioData(raw.bytes.slice(0)).then(
    (buffer) => {
      if (_modRaw.get(key) === raw) samples.set(key, buffer);
    },
    (error) => console.warn('mod sound', key, error),
  );
}

/** False: play a built-in sound this time. */
export function modSfx(a: Audio, key: string, o: SoundOptions): boolean {
  if (!a.ctx) return false;
  const buffer = a.samples.get(key);
  if (!buffer) {
    a._decodeMod(key);
    return false;
  }
  const rate = uniform(0.93, 1.07);
  a.play(buffer, { gain: 0.8, ref: 1.5, send: 0.1, key: 'modm', max: 6, ...o, rate });
  return true;
}
