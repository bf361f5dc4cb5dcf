// validate-gun.ts: tests one of a pack's guns.

import { type Fields, fieldsOf, textOf } from '../core/fields';
import { bilingual, clampAll, idCheck, modelFile, oneOf, wavCheck } from './checks';
import {
  ACTIONS,
  AMMO,
  BASES,
  BUILTIN,
  CALIBERS,
  CLASSES,
  MAG_TYPES,
  type PackFiles,
  RANGE,
  SLOT_KEYS,
  SOUNDS,
} from './format';
import { gunJson, HEX } from './gun-record';
import { inspectGlb } from './inspect/inspect-glb';
import type { ModelInspection } from './inspect/inspection';
import { readJson } from './read';

import type { PackReport } from './report';
import type { GunItem, ReadItem } from './validate';
import { at, choice, shown, texts } from './values';

/** `own`: the full ids of this pack's attachments. */
export async function validateGun(
  files: PackFiles,
  path: string,
  report: PackReport,
  own: ReadonlySet<string>,
): Promise<ReadItem<GunItem> | null> {
  // Null is returned just for a json that cannot be read. The checks after it add to the report
  // and go on, so an author sees all complaints of one gun in a single run.
  const json = readJson(files, path, report, '槍 json');
  if (!json) return null;
  idCheck(json, report, path);
  bilingual(json, report, path);
  choicesCheck(json, report, path);
  soundsCheck(json, files, report, path);
  pepperCheck(json, report, path);
  // The clamped numbers, not the raw ones, feed both the model's scale below and the final record.
  const numbers = clampAll(json, report, path, RANGE);
  const model = modelFile(files, json, report, path, 'guns/xxx.glb');
  // Automatic sizing is on unless the json says exactly `false`, and a missing gunScale counts as
  // 1. `reserved` collects the muzzle points that variants name, leaving out variants that name
  // none.
  const sizing = {
    auto: json.gunSizeAuto !== false,
    scale: numbers.gunScale ?? 1,
    class: choice(json.class, CLASSES),
    reserved: new Set(variantsOf(json).flatMap(([, { muzzle }]) => textOf(muzzle) || [])),
  };
  const info = model && (await inspectGlb(model.glb, report, model.path, sizing));
  // Runs without a model too, since the names of slots and parts can be tested from the json
  // alone; variantsCheck has nothing to compare with then.
  slotsCheck(json, info, own, report, path);
  if (info) variantsCheck(json, info, report, path);
  return { path, json: gunJson(json, numbers, report, path), info };
}

/**
 * Each variant goes through fieldsOf, so callers can destructure it whatever the author wrote
 * there.
 */
const variantsOf = (json: Fields): [string, Fields][] =>
  Object.entries(fieldsOf(json.variants)).map(([id, variant]) => [id, fieldsOf(variant)]);

function choicesCheck(json: Fields, report: PackReport, path: string): void {
  // A gun must have a base, so a missing one is reported here; a missing class, by contrast, draws
  // no complaint from oneOf.
  if (json.base) oneOf(json, 'base', BASES, report, path);
  else {
    const bases = BASES.join(' / ');
    report.err(`${path} 缺 base（${bases}）`, `${path} has no base (${bases})`);
  }
  oneOf(json, 'class', CLASSES, report, path);
  oneOf(json, 'fire.action', ACTIONS, report, path);
  oneOf(json, 'mag.type', MAG_TYPES, report, path);
  oneOf(json, 'ballistics.caliber', CALIBERS, report, path);
  for (const kind of texts(json.ammo)) {
    if (choice(kind, AMMO)) continue;
    const [a, list] = [shown(kind), AMMO.join(' / ')];
    report.err(
      `${path} 的 ammo "${a}" 不認得，可用：${list}`,
      `${path}: ammo "${a}" is unknown; use ${list}`,
    );
  }
}

function soundsCheck(json: Fields, files: PackFiles, report: PackReport, path: string): void {
  for (const field of ['fire', 'reload', 'reloadDone']) {
    const sound = at(json, `sound.${field}`);
    // A sound that is left out or names a built-in one passes; anything else is taken as a path
    // within the pack.
    if (!sound || SOUNDS.some((id) => id === sound)) continue;
    // All three sounds must exist, but the recording itself is tested for `fire` alone.
    const file = files.get(textOf(sound));
    if (!file) {
      report.err(
        `${path} 的 sound.${field} 找不到：${shown(sound)}`,
        `${path}: sound.${field} not found: ${shown(sound)}`,
      );
    } else if (field === 'fire') wavCheck(file, report, shown(sound));
  }
}

function pepperCheck({ pepperColor, ammo }: Fields, report: PackReport, path: string): void {
  // Of a list of colours the first is tested.
  const colour = Array.isArray(pepperColor) ? pepperColor[0] : pepperColor;
  if (!colour) return;
  if (!HEX.test(textOf(colour))) {
    report.warn(`${path} 的 pepperColor 要寫成 "#RRGGBB"`, `${path}: pepperColor should be "#RRGGBB"`);
  }
  // Independent of the format check: "orange" on a gun without pepper ammo gets both warnings.
  if (texts(ammo).includes('pepper')) return;
  report.warn(
    `${path} 寫了 pepperColor，但 ammo 沒有 pepper`,
    `${path} sets pepperColor but ammo has no pepper`,
  );
}

function slotsCheck(
  json: Fields,
  info: ModelInspection | null,
  own: ReadonlySet<string>,
  report: PackReport,
  path: string,
): void {
  const variants = fieldsOf(json.variants);
  for (const [key, list] of Object.entries(fieldsOf(json.slots))) {
    const k = shown(key);
    const slot = choice(key, SLOT_KEYS);
    if (!slot) {
      const keys = SLOT_KEYS.join(' / ');
      report.err(
        `${path} 的 slots.${k} 不認得，可用：${keys}`,
        `${path}: slots.${k} is unknown; use ${keys}`,
      );
      // Without a known slot there is no BUILTIN list to look parts up in, so the parts are passed
      // over.
      continue;
    }
    // The mag slot needs no mount in the model, and without an inspected model nothing can be said
    // about mounts.
    if (info && slot !== 'mag' && !info.slots[slot]) {
      report.warn(
        `${path} 寫了 slots.${k}，但模型裡沒有 slot_${k} 開頭的插槽（空體或方塊）`,
        `${path} lists slots.${k} but the model has no slot starting with slot_${k} (Empty or box)`,
      );
    }
    for (const part of texts(list)) {
      // `own` holds full ids such as "sample:sight", so the pack's own attachments pass here,
      // before the colon test below could take them for another pack's. Object.hasOwn keeps
      // inherited names such as "toString" from passing as variants.
      if (BUILTIN[slot].includes(part) || own.has(part) || Object.hasOwn(variants, part)) continue;
      const id = shown(part);
      // "other:sight" may exist on the player's side, hence a warning; a bare "sight" can be
      // settled here and is an error.
      if (part.includes(':')) {
        report.warn(
          `${path} 的 slots.${k} 用了別的包的配件 ${id}，那個包沒裝就不會出現`,
          `${path}: slots.${k} uses ${id} from another pack; it only shows when that pack is installed`,
        );
      } else {
        report.err(
          `${path} 的 slots.${k} 裡 "${id}" 不是內建配件、也不是這把槍的變體`,
          `${path}: slots.${k} "${id}" is neither built-in nor a variant of this gun`,
        );
      }
    }
  }
}

function variantsCheck(json: Fields, info: ModelInspection, report: PackReport, path: string): void {
  for (const [id, { muzzle }] of variantsOf(json)) {
    const vid = shown(id);
    if (!info.vars.has(id)) {
      report.warn(
        `${path} 宣告了變體 ${vid}，但模型裡沒有 var_${vid}__ 開頭的 mesh`,
        `${path} declares variant ${vid} but the model has no var_${vid}__ mesh`,
      );
    }
    // A variant may leave its muzzle out. One that names a point is looked up among all points of
    // the model, not just the chosen ones.
    if (!muzzle || info.allPoints.has(textOf(muzzle))) continue;
    report.err(
      `${path} 變體 ${vid} 的 muzzle 點 ${shown(muzzle)} 不在模型裡`,
      `${path}: variant ${vid} muzzle point ${shown(muzzle)} is not in the model`,
    );
  }
}
