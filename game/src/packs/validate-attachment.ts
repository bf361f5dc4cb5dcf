// validate-attachment.ts: tests one of a pack's attachments.

import { bilingual, idCheck, modelFile, oneOf } from './checks';
import { MOUNTS, type PackFiles } from './format';
import { inspectGlb } from './inspect/inspect-glb';
import { readJson } from './read';
import { attachmentJson } from './records';
import type { PackReport } from './report';
import type { AttachmentItem, ReadItem } from './validate';

/**
 * Null means that no json could be read. Other complaints go to the report, and the item is still
 * returned, so the caller has to consult the report as well.
 */
export async function validateAttachment(
  files: PackFiles,
  path: string,
  report: PackReport,
): Promise<ReadItem<AttachmentItem> | null> {
  const json = readJson(files, path, report, '配件 json');
  if (!json) return null;
  idCheck(json, report, path);
  bilingual(json, report, path);
  oneOf(json, 'slot', MOUNTS, report, path);
  const model = modelFile(files, json, report, path);
  // Without a model `info` is empty, and both point checks below are skipped: a missing model is
  // not also blamed for missing points.
  const info = model && (await inspectGlb(model.glb, report, model.path));
  if (info && json.slot === 'muzzle' && !info.points.pt_muzzle) {
    report.warn(
      `${path} 是槍口配件但沒有 pt_muzzle，子彈會從配件後端出來`,
      `${path} is a muzzle device without pt_muzzle; shots will leave from its rear`,
    );
  }
  // Like the muzzle point, a missing eye point is a warning and not an error.
  if (info && json.slot === 'optic' && !info.points.pt_eye) {
    report.warn(
      `${path} 是瞄具但沒有 pt_eye，開鏡會對不準`,
      `${path} is an optic without pt_eye; ADS will be off`,
    );
  }
  return { path, json: attachmentJson(json, report, path), info };
}
