// read.ts: gets a pack's files out of what the player has chosen, and the records out of those files.

import { type Fields, fieldsOf } from '../core/fields';
import { checkSize, unzip } from '../core/zip';
import type { PackFiles } from './format';
import type { PackReport } from './report';

/** One file picked alone is a zip, whatever its name; several, or one out of a folder, are the pack's own files. */
export async function readSource(chosen: readonly File[]): Promise<PackFiles> {
  checkSize(chosen.map(({ size }) => ({ uncompressedSize: size })));
  if (chosen.length === 1 && !chosen[0].webkitRelativePath) return unzip(await bytesOf(chosen[0]));
  const files = new Map<string, Uint8Array>();
  for (const file of chosen) files.set(file.webkitRelativePath || file.name, await bytesOf(file));
  return files;
}

const bytesOf = async (file: File) => new Uint8Array(await file.arrayBuffer());

export interface RootedFiles {
  files: PackFiles; // from the folder of `mod.json`
  hasModJson: boolean;
  others: readonly string[]; // outside that folder
}

const TOP = 'mod.json';

/** The highest `mod.json` decides where the pack begins; what Macs put into archives is dropped. */
export function rootAtModJson(unrooted: PackFiles): RootedFiles {
  const files = [...unrooted].filter(([path]) => !path.split('/').some(isMacs));
  const tops = files.map(([path]) => path).filter((path) => path === TOP || path.endsWith(`/${TOP}`));
  const depth = (path: string) => path.split('/').length;
  const [top] = tops.sort((a, b) => depth(a) - depth(b));
  const root = (top ?? TOP).slice(0, -TOP.length);
  const inside = files.filter(([path]) => path.startsWith(root));
  return {
    files: new Map(inside.map(([path, bytes]) => [path.slice(root.length), bytes])),
    hasModJson: top !== undefined,
    others: files.map(([path]) => path).filter((path) => !path.startsWith(root)),
  };
}

const isMacs = (segment: string) => segment.startsWith('__MACOSX') || segment.startsWith('.DS_Store');

/** Null when there is none, or it holds no record; the report says why. `label`: what kind of file it should be. */
export function readJson(files: PackFiles, path: string, report: PackReport, label: string): Fields | null {
  const bytes = files.get(path);
  if (!bytes) {
    report.err(`找不到 ${label}：${path}`, `${label} not found: ${path}`);
    return null;
  }
  try {
    const json: unknown = JSON.parse(new TextDecoder().decode(bytes));
    if (typeof json !== 'object' || json === null || Array.isArray(json))
      throw new Error('no { ... } record');
    return fieldsOf(json);
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    report.err(`${path} 不是正確的 JSON：${reason}`, `${path} is not valid JSON: ${reason}`);
    return null;
  }
}
