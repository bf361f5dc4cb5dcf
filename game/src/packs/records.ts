// records.ts: makes the game's own records of a pack's json files. Whatever their author wrote, what comes out is of the
// right kind: the report has told the author what was wrong, and those who install need not ask again.

import { type Fields, fieldsOf } from '../core/fields';
import type { ModEffect } from '../weapons/attachments/offer';
import { ranged } from './checks';
import {
  type AttachmentJson,
  MELEE_MOVES,
  type MELEE_RANGE,
  type MeleeJson,
  MOUNTS,
  type PackJson,
  type Span,
} from './format';
import type { PackReport } from './report';
import { at, choice, idOf, keysOf, nameFrom, plain, textAt, texts } from './values';

/** What `clampAll` has left of a table's fields. */
export type Numbers<Ranges> = Partial<Record<keyof Ranges, number>>;

export function packJson(json: Fields): PackJson {
  const id = idOf(json);
  return { id, name: nameFrom(json.name, id), version: plain(json.version), author: plain(json.author) };
}

export function attachmentJson(json: Fields, report: PackReport, where: string): AttachmentJson {
  const id = idOf(json);
  const { guns, class: classes } = fieldsOf(json.fits);
  return {
    id,
    name: nameFrom(json.name, id),
    slot: choice(json.slot, MOUNTS),
    fits: { guns: guns ? texts(guns) : undefined, class: classes ? texts(classes) : undefined },
    effect: effectOf(json.effect, 'effect', report, where),
  };
}

export function meleeJson(json: Fields, numbers: Numbers<typeof MELEE_RANGE>): MeleeJson {
  const id = idOf(json);
  return {
    type: json.type === 'melee' ? 'melee' : null,
    id,
    name: nameFrom(json.name, id),
    attack: {
      left: choice(at(json, 'attack.left'), MELEE_MOVES),
      right: choice(at(json, 'attack.right'), MELEE_MOVES),
    },
    weightKg: numbers.weightKg,
    bladeLengthCm: numbers.bladeLengthCm ?? 0,
    sound: { hit: textAt(json, 'sound.hit'), swing: textAt(json, 'sound.swing') },
  };
}

// ---- what a part changes

const FACTOR: Span = [0, 100];
const SECONDS: Span = [-10, 10];

const EFFECT = {
  loud: FACTOR,
  recoilKickUp: FACTOR,
  recoilKickSide: FACTOR,
  spreadHip: FACTOR,
  spreadAds: FACTOR,
  spreadPerShot: FACTOR,
  pelletSpread: FACTOR,
  muzzleVelocity: FACTOR,
  adsTime: SECONDS,
  reloadTime: SECONDS,
  magSize: [1, 10_000], // rounds
  zoom: [0.5, 50], // x
} as const satisfies Partial<Record<keyof ModEffect, Span>>;

/** `path`: of the effect, for the report. */
export function effectOf(
  json: unknown,
  path: string,
  report: PackReport,
  where: string,
): ModEffect | undefined {
  if (!json) return undefined;
  const written = fieldsOf(json);
  const effect: ModEffect = {};
  if (written.suppressed === true) effect.suppressed = true;
  for (const key of keysOf(EFFECT)) {
    const value = ranged(written[key], EFFECT[key], `${path}.${key}`, report, where);
    if (value !== undefined) effect[key] = key === 'magSize' ? Math.round(value) : value;
  }
  return effect;
}
