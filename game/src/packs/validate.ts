// validate.ts: reads a whole pack and tells its author what is wrong with it. It never stops at the first fault, and it
// decides neither what is stored nor what is installed.

import type { Fields } from '../core/fields';
import { bilingual } from './checks';
import {
  type AttachmentJson,
  type GunJson,
  ID_RE,
  type MeleeJson,
  type PackFiles,
  type PackJson,
} from './format';
import type { MeleeInspection, ModelInspection } from './inspect/inspection';
import { readJson, rootAtModJson } from './read';
import { packJson } from './records';
import { makeReport, type PackReport } from './report';
import { validateAttachment } from './validate-attachment';
import { validateGun } from './validate-gun';
import { validateMelee } from './validate-melee';
import { idOf, shown, texts } from './values';

export interface PackValidation {
  pack: PackJson | null; // null without a `mod.json` that can be read
  guns: readonly GunItem[];
  attachments: readonly AttachmentItem[];
  melee: readonly MeleeItem[];
  report: PackReport;
  files: PackFiles; // from the folder of `mod.json`
}

export interface PackItem<Json, Info> {
  path: string; // of its json
  json: Json;
  fullId: string; // "pack:item"; of two with the same one only the first is here
  info: Info | null; // null when its model can't be read
}

export type GunItem = PackItem<GunJson, ModelInspection>;
export type AttachmentItem = PackItem<AttachmentJson, ModelInspection>;
export type MeleeItem = PackItem<MeleeJson, MeleeInspection>;

/** An item before it has its pack's id. */
export type ReadItem<Item extends PackItem<unknown, unknown>> = Omit<Item, 'fullId'>;

const FORMAT = 1;

/** Its models are the caller's: installed, or disposed of. */
export async function validatePack(unrooted: PackFiles): Promise<PackValidation> {
  const report = makeReport();
  const { files, hasModJson, others } = rootAtModJson(unrooted);
  rootCheck(hasModJson, others.length, report);
  const top = hasModJson ? readJson(files, 'mod.json', report, 'mod.json') : null;
  if (!top) return { pack: null, guns: [], attachments: [], melee: [], report, files };

  topCheck(top, report);
  const pack = packJson(top);
  const read = <Json extends { id: string }, Info>(paths: unknown, read: Reader<Json, Info>) =>
    readItems(pack.id, texts(paths), read, report);
  const attachments = await read(top.attachments, (path) => validateAttachment(files, path, report));
  const own = new Set(attachments.map(({ fullId }) => fullId));
  const guns = await read(top.guns, (path) => validateGun(files, path, report, own));
  const melee = await read(top.melee, (path) => validateMelee(files, path, report));
  return { pack, guns, attachments, melee, report, files };
}

type Reader<Json, Info> = (path: string) => Promise<ReadItem<PackItem<Json, Info>> | null>;

/** One after another: each holds a whole model. */
async function readItems<Json extends { id: string }, Info>(
  pack: string,
  paths: readonly string[],
  read: Reader<Json, Info>,
  report: PackReport,
): Promise<PackItem<Json, Info>[]> {
  const items = new Map<string, PackItem<Json, Info>>();
  for (const path of new Set(paths)) {
    const item = await read(path);
    if (!item) continue;
    const { id } = item.json;
    const first = items.get(id);
    if (first) {
      report.err(
        `${path} 的 id "${shown(id)}" 和 ${first.path} 重複，不會安裝`,
        `${path}: id "${shown(id)}" is taken by ${first.path}; not installed`,
      );
    } else items.set(id, { ...item, fullId: `${pack}:${id}` });
  }
  return [...items.values()];
}

function rootCheck(hasModJson: boolean, ignored: number, report: PackReport): void {
  if (!hasModJson) {
    report.err(
      '找不到 mod.json（它要放在包的最上層，和 guns/ 資料夾同一層）',
      'mod.json not found (it belongs at the top of the pack, next to guns/)',
    );
  }
  if (ignored) {
    report.warn(
      `mod.json 外面還有 ${ignored} 個檔案，會被忽略`,
      `${ignored} files outside the mod.json folder are ignored`,
    );
  }
}

function topCheck(top: Fields, report: PackReport): void {
  const version = top.schemaVersion;
  if (version !== FORMAT) {
    report.warn(
      `schemaVersion 是 ${shown(version)}，這版遊戲只認 1`,
      `schemaVersion is ${shown(version)}; this build reads 1`,
    );
  }
  const id = idOf(top);
  if (!ID_RE.test(id)) {
    report.err(
      `mod.json 的 id "${shown(id)}" 只能用小寫英文、數字、. 和 _`,
      `mod.json id "${shown(id)}" may only use lowercase letters, digits, . and _`,
    );
  }
  bilingual(top, report, 'mod.json');
  if (![top.guns, top.attachments, top.melee].some((paths) => texts(paths).length)) {
    report.warn(
      'mod.json 的 guns、attachments、melee 都是空的，這個包沒有內容',
      'mod.json lists no guns, attachments or melee weapons',
    );
  }
}
