// validate-melee.ts: tests one of a pack's melee weapons.

import { type Fields, textOf } from '../core/fields';
import { bilingual, clampAll, idCheck, modelFile, oneOf, wavCheck } from './checks';
import { MELEE_MOVES, MELEE_RANGE, MELEE_SOUNDS, type PackFiles } from './format';
import { inspectMelee } from './inspect/inspect-melee';
import type { MeleeInspection } from './inspect/inspection';
import { readJson } from './read';
import { meleeJson } from './records';
import type { PackReport } from './report';
import type { MeleeItem, ReadItem } from './validate';
import { at, shown } from './values';

export async function validateMelee(
  files: PackFiles,
  path: string,
  report: PackReport,
): Promise<ReadItem<MeleeItem> | null> {
  const json = readJson(files, path, report, '近戰武器 json');
  if (!json) return null;
  // A wrong type is reported, but the remaining checks still run.
  if (json.type !== 'melee') {
    report.err(
      `${path} 的 type 要寫 "melee"（列在 mod.json 的 melee 裡的都是近戰武器）`,
      `${path}: type must be "melee" (everything listed under melee in mod.json is a melee weapon)`,
    );
  }
  idCheck(json, report, path);
  bilingual(json, report, path);
  attackCheck(json, report, path);
  // Tests for a missing weight, so a weight of 0 does not count as missing here.
  if (json.weightKg === undefined) {
    report.err(`${path} 缺 weightKg（武器重量，公斤）`, `${path} has no weightKg (weapon weight in kg)`);
  }
  const numbers = clampAll(json, report, path, MELEE_RANGE);
  // A missing blade length becomes 0, which edgeCheck treats the same as a written 0: no edge.
  const edge = numbers.bladeLengthCm ?? 0; // cm
  edgeCheck(json, edge, report, path);
  soundsCheck(json, files, report, path);
  const model = modelFile(files, json, report, path, 'melee/xxx.glb');
  const found = model && (await inspectMelee(model.glb, report, model.path, numbers.modelScale));
  // Stands before the length check, so complaints about blood come first in the report; the tests
  // compare that order.
  const blood = bloodOf(json, found, report, path);
  // The model's size is in metres and the edge in centimetres, with 1 cm to spare. For a model of
  // 0.9 m the limit is 91: an edge of 110 is reported, one of 90.5 is not.
  if (found && edge && edge > 100 * found.size.x + 1) {
    const cm = (100 * found.size.x).toFixed(0);
    report.warn(
      `${path} 的 bladeLengthCm ${edge} 比模型全長 ${cm} cm 還長`,
      `${path}: bladeLengthCm ${edge} is longer than the model (${cm} cm)`,
    );
  }
  // The inspection is copied with the blood meshes added; without a model `info` stays empty.
  return { path, json: meleeJson(json, numbers), info: found && { ...found, blood } };
}

const BUTTONS = ['left', 'right'] as const;

function attackCheck(json: Fields, report: PackReport, path: string): void {
  for (const k of BUTTONS) {
    // Both buttons need a move, so a missing one is an error rather than something oneOf passes
    // over.
    if (at(json, `attack.${k}`)) oneOf(json, `attack.${k}`, MELEE_MOVES, report, path);
    else {
      const moves = MELEE_MOVES.join(' / ');
      report.err(`${path} 缺 attack.${k}（${moves}）`, `${path} has no attack.${k} (${moves})`);
    }
  }
}

function edgeCheck(json: Fields, edge: number, report: PackReport, path: string): void {
  // One slashing button is enough to need an edge. A weapon with length 0 that stabs and hits
  // bluntly passes.
  if (edge > 0 || !BUTTONS.some((k) => at(json, `attack.${k}`) === 'slash')) return;
  report.err(
    `${path} 沒有刃口（bladeLengthCm 是 0 或沒寫）卻用 slash；鈍器請用 blunt`,
    `${path} uses slash without an edge (bladeLengthCm is 0 or missing); use blunt for blunt weapons`,
  );
}

function soundsCheck(json: Fields, files: PackFiles, report: PackReport, path: string): void {
  const [hit, swing] = [at(json, 'sound.hit'), at(json, 'sound.swing')];
  // `hit` may name a built-in sound or a file of the pack.
  if (hit && !MELEE_SOUNDS.some((id) => id === hit)) {
    const file = files.get(textOf(hit));
    if (file) wavCheck(file, report, shown(hit));
    else {
      report.err(
        `${path} 的 sound.hit 找不到：${shown(hit)}（內建可用 knife / bat）`,
        `${path}: sound.hit not found: ${shown(hit)} (built-in: knife / bat)`,
      );
    }
  }
  // `swing` has no built-in choices: if given, it must be a file of the pack.
  if (!swing) return;
  const file = files.get(textOf(swing));
  if (file) wavCheck(file, report, shown(swing));
  else {
    report.err(
      `${path} 的 sound.swing 找不到：${shown(swing)}`,
      `${path}: sound.swing not found: ${shown(swing)}`,
    );
  }
}

/** The names of the meshes that take blood. */
function bloodOf(
  { bloodMeshes }: Fields,
  found: MeleeInspection | null,
  report: PackReport,
  path: string,
): string[] {
  if (bloodMeshes === undefined) return [];
  // A bare string such as "blade__" has no `filter` or `some`, so it is turned away before the
  // code below relies on a list.
  if (!Array.isArray(bloodMeshes) || !bloodMeshes.every((prefix) => typeof prefix === 'string')) {
    report.err(
      `${path} 的 bloodMeshes 要是字串陣列，例如 ["blade__"]`,
      `${path}: bloodMeshes must be an array of strings, e.g. ["blade__"]`,
    );
    return [];
  }
  // With no model there are no mesh names to match, and blaming the prefixes would mislead.
  if (!found) return [];
  const begins = (prefix: string) => (name: string) => name.startsWith(prefix);
  // Prefixes without a match are named in a warning; the others still take effect.
  const idle = bloodMeshes.filter((prefix) => !found.names.some(begins(prefix)));
  if (idle.length) {
    const list = shown(idle.join(', '));
    report.warn(
      `${path} 的 bloodMeshes 裡 ${list} 在模型裡找不到開頭相同的 mesh`,
      `${path}: bloodMeshes ${list} match no mesh in the model`,
    );
  }
  // Filters the model's names rather than the prefixes, so a mesh that fits two prefixes is listed
  // once, in the model's order.
  const blood = found.names.filter((name) => bloodMeshes.some((prefix) => begins(prefix)(name)));
  if (blood.length) {
    const n = blood.length;
    report.ok(`${path} 會染血的 mesh：${n} 個`, `${path} bloody meshes: ${n}`);
  }
  return blood;
}
