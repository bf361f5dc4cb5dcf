// gun-record.ts: what the game takes of a gun's json.

import { type Fields, fieldsOf, textOf } from '../core/fields';
import type { Amount } from '../weapons/profiles';
import { ranged } from './checks';
import {
  AMMO,
  BALLISTICS,
  BASES,
  CLASSES,
  type GunJson,
  MAG_TYPES,
  RANGE,
  SLOT_KEYS,
  type Span,
  type VariantJson,
} from './format';
import { effectOf, type Numbers } from './records';
import type { PackReport } from './report';
import { at, choice, idOf, keysOf, nameFrom, textAt, texts } from './values';

/**
 * Numbers arrive already read, keyed by their path in the json; texts and choices are picked out
 * here. A missing number stays undefined instead of getting a default. Only the travels and the
 * extra handling numbers are still read through ranged.
 */
export function gunJson(
  json: Fields,
  numbers: Numbers<typeof RANGE>,
  report: PackReport,
  where: string,
): GunJson {
  const id = idOf(json);
  // The first listed mode decides; fire.action counts only when the list yields none.
  const mode = texts(at(json, 'fire.modes'))[0] ?? textOf(at(json, 'fire.action'));
  const size = numbers['mag.size'];
  // travel('bolt') reads parts.bolt.travel, and the same path goes to ranged for the report.
  const travel = (block: string) => {
    const path = `parts.${block}.travel`;
    return ranged(at(json, path), FREE, path, report, where);
  };
  // Without a mode, auto is undefined, which differs from false for a gun that names another mode.
  // Ammo kinds that aren't known are dropped, so a list of nothing else ends up empty, while a
  // missing list stays undefined.
  return {
    id,
    name: nameFrom(json.name, id),
    base: choice(json.base, BASES) ?? null,
    class: choice(json.class, CLASSES),
    fire: { rpm: numbers['fire.rpm'], auto: mode ? mode === 'auto' : undefined },
    mag: {
      size: size && Math.round(size),
      type: choice(at(json, 'mag.type'), MAG_TYPES),
      reloadTime: numbers['mag.reloadTime'],
      shellReload: numbers['mag.shellReload'],
    },
    ballistics: ballisticsOf(numbers),
    handling: handlingOf(json, numbers, report, where),
    sound: {
      fire: textAt(json, 'sound.fire'),
      reload: textAt(json, 'sound.reload'),
      reloadDone: textAt(json, 'sound.reloadDone'),
      loud: numbers['sound.loud'],
    },
    ammo: json.ammo ? texts(json.ammo).flatMap((kind) => choice(kind, AMMO) ?? []) : undefined,
    pepperColor: colourOf(json),
    slots: slotsOf(json),
    variants: variantsOf(json, report, where),
    opticHides: texts(json.opticHides),
    travel: { bolt: travel('bolt'), slide: travel('slide') },
  };
}

/**
 * A key without a number is left out altogether. Pellets are counted, so 8.6 becomes 9.
 */
function ballisticsOf(numbers: Numbers<typeof RANGE>): GunJson['ballistics'] {
  const fields: GunJson['ballistics'] = {};
  for (const key of BALLISTICS) {
    const value = numbers[`ballistics.${key}`];
    if (value !== undefined) fields[key] = key === 'pellets' ? Math.round(value) : value;
  }
  return fields;
}

/** Far beyond any use, and still finite when several are multiplied. */
const FREE: Span = [-1e6, 1e6];

/**
 * Takes the field from a path: 'handling.adsTime' gives 'adsTime', while 'fire.rpm' gives never
 * and so drops out of the union.
 */
type Own<Path> = Path extends `handling.${infer Field}` ? Field : never;
type OwnField = Own<keyof typeof RANGE>;

/**
 * As a record and not a list, it makes the type checker demand every handling key of RANGE. A new
 * one there must be added here too.
 */
const OWN: Readonly<Record<OwnField, true>> = {
  spreadHip: true,
  spreadAds: true,
  spreadPerShot: true,
  spreadRecover: true,
  recoilKickUp: true,
  recoilKickSide: true,
  recoilPunchBack: true,
  adsTime: true,
};

/** Any other number of the profile can be written there too. What has a range elsewhere keeps it. */
const OTHERS: Readonly<Record<Exclude<Amount, OwnField>, Span>> = {
  magSize: RANGE['mag.size'],
  reloadTime: RANGE['mag.reloadTime'],
  shellReload: RANGE['mag.shellReload'],
  rpm: RANGE['fire.rpm'],
  muzzleVelocity: RANGE['ballistics.muzzleVelocity'],
  bulletMass: RANGE['ballistics.bulletMass'],
  penetrationCm: RANGE['ballistics.penetrationCm'],
  boneCostCm: RANGE['ballistics.boneCostCm'],
  pellets: RANGE['ballistics.pellets'],
  pelletSpread: RANGE['ballistics.pelletSpread'],
  dragK: RANGE['ballistics.dragK'],
  loud: RANGE['sound.loud'],
  gravK: FREE,
  zero: FREE,
  maxRange: FREE,
  holeK: FREE,
  bleedK: FREE,
  sevK: FREE,
  pushK: FREE,
  knockK: FREE,
  apK: FREE,
  impactScale: FREE,
  blast: FREE,
  alert: FREE,
  gainK: FREE,
};

/**
 * Two passes fill one record. The first copies numbers that were read with the rest, the second
 * reads the other amounts from the json. OTHERS excludes the keys of OWN, so the second pass can't
 * overwrite the first.
 */
function handlingOf(
  json: Fields,
  numbers: Numbers<typeof RANGE>,
  report: PackReport,
  where: string,
): GunJson['handling'] {
  const fields: GunJson['handling'] = {};
  for (const key of keysOf(OWN)) {
    const value = numbers[`handling.${key}`];
    if (value !== undefined) fields[key] = value;
  }
  for (const key of keysOf(OTHERS)) {
    const path = `handling.${key}`;
    const value = ranged(at(json, path), OTHERS[key], path, report, where);
    // Must come before the rounding, which would turn undefined into NaN.
    if (value === undefined) continue;
    fields[key] = key === 'magSize' || key === 'pellets' ? Math.round(value) : value;
  }
  return fields;
}

/**
 * Takes exactly six digits, so '#fff' fails. Without the g flag, exec keeps no position between
 * calls.
 */
export const HEX = /^#([0-9a-f]{6})$/i;

/**
 * '#ff8000' gives 16744448; anything that doesn't match gives undefined.
 */
function colourOf({ pepperColor }: Fields): number | undefined {
  const digits = HEX.exec(texts(pepperColor)[0] ?? '');
  return digits ? Number.parseInt(digits[1], 16) : undefined;
}

/**
 * An empty list still sets its key, unlike a missing one.
 */
function slotsOf(json: Fields): GunJson['slots'] {
  const slots: GunJson['slots'] = {};
  for (const key of SLOT_KEYS) {
    const list = at(json, `slots.${key}`);
    if (list) slots[key] = texts(list);
  }
  return slots;
}

function variantsOf(json: Fields, report: PackReport, where: string): Map<string, VariantJson> {
  // The tuple type is needed: an inferred array of mixed values wouldn't fit the Map constructor.
  const variants = Object.entries(fieldsOf(json.variants)).map(([id, value]): [string, VariantJson] => {
    const { slot, name, hides, effect, muzzle } = fieldsOf(value);
    // The id takes part in the effect's path, so the report can tell which variant is meant. An
    // empty muzzle text counts as none.
    const variant = {
      slot: choice(slot, SLOT_KEYS),
      name: nameFrom(name, id),
      hides: texts(hides),
      effect: effectOf(effect, `variants.${id}.effect`, report, where),
      muzzle: textOf(muzzle) || undefined,
    };
    return [id, variant];
  });
  return new Map(variants);
}
