// checks.ts: what is tested in more than one kind of a pack's files.

import { type Fields, fieldsOf } from '../core/fields';
import { clamp } from '../core/maths';
import { ID_RE, type PackFiles, type Span } from './format';
import type { PackReport } from './report';
import { at, idOf, shown } from './values';

/**
 * A name that is no object, a plain string for instance, is an error; a missing language is only a
 * warning, and an empty text counts as missing.
 */
export function bilingual({ name }: Fields, report: PackReport, where: string): void {
  if (typeof name !== 'object' || name === null) {
    report.err(
      `${where} 缺 name（要寫成 {"zh": "...", "en": "..."}）`,
      `${where} has no name ({"zh": "...", "en": "..."})`,
    );
    return;
  }
  const { zh, en } = fieldsOf(name);
  if (zh && en) return;
  report.warn(
    `${where} 的 name 只有一種語言，另一種會借用它`,
    `${where} name has only one language; the other will reuse it`,
  );
}

export function oneOf(
  json: Fields,
  path: string,
  allowed: readonly string[],
  report: PackReport,
  where: string,
): void {
  const value = at(json, path);
  // An absent field is fine. The comparison is strict, so a number never matches a text that looks
  // like it.
  if (value === undefined || allowed.some((known) => known === value)) return;
  const [v, list] = [shown(value), allowed.join(' / ')];
  report.err(
    `${where} 的 ${path} = "${v}" 不認得，可用：${list}`,
    `${where}: ${path} = "${v}" is unknown; use ${list}`,
  );
}

/** The fields of the table that are numbers, by their paths, each within its range. */
export function clampAll<Path extends string>(
  json: Fields,
  report: PackReport,
  where: string,
  ranges: Readonly<Record<Path, Span>>,
): Partial<Record<Path, number>> {
  // The result is flat: its keys are whole paths such as "fire.rpm", and a path without a usable
  // number gets no key at all.
  const numbers: Partial<Record<Path, number>> = {};
  for (const path in ranges) {
    const value = ranged(at(json, path), ranges[path], path, report, where);
    if (value !== undefined) numbers[path] = value;
  }
  return numbers;
}

/** Undefined when it is absent, or no finite number. */
export function ranged(
  value: unknown,
  [lo, hi]: Span,
  path: string,
  report: PackReport,
  where: string,
): number | undefined {
  if (value === undefined) return undefined;
  // Numbers written as text are refused, not converted. The check for finite ones also stops
  // 1e999, which JSON.parse turns into Infinity.
  if (typeof value !== 'number' || !Number.isFinite(value)) {
    report.err(`${where} 的 ${path} 要是數字`, `${where}: ${path} must be a number`);
    return undefined;
  }
  // With the range 30 to 1500, 2000 becomes 1500 and is reported, while 1500 itself passes
  // silently.
  const c = clamp(value, lo, hi);
  if (c !== value) {
    report.warn(
      `${where} 的 ${path} = ${value} 超出 ${lo}–${hi}，改成 ${c}`,
      `${where}: ${path} = ${value} is outside ${lo}–${hi}; clamped to ${c}`,
    );
  }
  return c;
}

/** Of an attachment, a gun or a melee weapon. */
export function idCheck(json: Fields, report: PackReport, where: string): void {
  // At least one character, and only small letters, digits, dots and underscores: "AK-47" fails
  // twice over.
  if (!ID_RE.test(idOf(json))) report.err(`${where} 的 id 不合法`, `${where} has an invalid id`);
}

/** Its file's bytes. `hint`: where the author might have put it. */
export function modelFile(
  files: PackFiles,
  { model }: Fields,
  report: PackReport,
  where: string,
  hint = '',
): { path: string; glb: Uint8Array } | null {
  if (!model) {
    report.err(`${where} 缺 model`, `${where} has no model`);
    return null;
  }
  const path = shown(model);
  // The text must equal a key of the map exactly, capitals included. Anything but a text finds
  // nothing and ends in the error below.
  const glb = typeof model === 'string' ? files.get(model) : undefined;
  if (glb) return { path, glb };
  const [zh, en] = hint ? [`，例如 ${hint}`, `, e.g. ${hint}`] : ['', ''];
  report.err(
    `${where} 的 model 找不到：${path}（路徑從包的最上層算${zh}）`,
    `${where}: model not found: ${path} (paths start at the pack root${en})`,
  );
  return null;
}

const WAV_HEADER = 44; // bytes
/**
 * A little above the 2 s of the message, so a file of 2.03 s draws no warning.
 */
const LONGEST = 2.05; // s

/** Only WAV files tell their length so simply. */
export function wavCheck(sound: Uint8Array, report: PackReport, where: string): void {
  // The bytes may be a window into a larger buffer; without the offset the header would be read
  // from the buffer's start.
  const file = new DataView(sound.buffer, sound.byteOffset, sound.byteLength);
  // The length is tested first, because reading past the end of a DataView throws.
  if (sound.length < WAV_HEADER || file.getUint32(0) !== 0x52494646) return; // "RIFF"
  const [channels, rate, bits] = [
    file.getUint16(22, true),
    file.getUint32(24, true),
    file.getUint16(34, true),
  ];
  // All that follows the header counts as sound. Mono at 48000 Hz with 16 bits takes 96000 bytes a
  // second, so 240044 bytes last 2.5 s.
  const seconds = (sound.length - WAV_HEADER) / ((rate * channels * bits) / 8);
  // Written as a negation so that NaN, from a header with zeros and no data after it, returns here
  // too.
  if (!(seconds > LONGEST)) return;
  const s = seconds.toFixed(2);
  report.warn(`${where} 長 ${s} 秒，超過 2 秒`, `${where} is ${s} s; keep it under 2 s`);
}
