// make.ts: makes the game's own asset files. What has not changed since the last time is skipped.

import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

interface Asset {
  file: string; // below game/
  sources: string[]; // below tools/assets/; a change in one of them makes the file anew
  make(): Promise<Uint8Array>;
}

/** One entry a file. The maker is imported only when its file is stale. */
const ASSETS: Asset[] = [];

async function makeStale(): Promise<void> {
  for (const asset of ASSETS) {
    const target = fileURLToPath(new URL(`../../game/${asset.file}`, import.meta.url));
    const mark = `${target}.made-from`;
    const from = await fingerprint(asset.sources);
    if (existsSync(target) && existsSync(mark) && (await readFile(mark, 'utf8')) === from) continue;
    await mkdir(dirname(target), { recursive: true });
    await writeFile(target, await asset.make());
    await writeFile(mark, from);
    console.log(`made ${asset.file}`);
  }
}

async function fingerprint(sources: string[]): Promise<string> {
  const hash = createHash('sha256');
  for (const source of sources) hash.update(await readFile(new URL(source, import.meta.url)));
  return hash.digest('hex');
}

await makeStale();
