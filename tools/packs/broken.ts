// broken.ts: files that players choose by mistake, or that somebody has made to do harm.

import { Uint8ArrayReader, Uint8ArrayWriter, ZipWriter } from '@zip.js/zip.js';
import { zip } from '../../game/src/core/zip';
import { jsonFile, samplePack } from './sample';

const ENTRY = 0x02014b50; // how an archive's list writes each file
const SIZE = 24; // bytes from there to its unpacked size

const bytes = new TextEncoder().encode('This is no archive.');

/** By what is wrong with each. */
export async function brokenPacks(): Promise<Record<string, Uint8Array>> {
  const files = await samplePack();
  const good = await zip(files);
  const comma = new TextEncoder().encode('{ "id": "sample", }');
  const mod = { schemaVersion: 1, id: 'hollow', name: { en: 'Hollow' }, guns: ['guns/rifle.json'] };
  return {
    text: bytes,
    cut: good.slice(0, good.length / 2),
    encrypted: await encrypted(),
    bomb: claiming(good, 2 ** 31),
    comma: await zip(new Map([...files, ['mod.json', comma]])),
    model: await zip(new Map([...files, ['mod.json', jsonFile(mod)], ['guns/rifle.glb', bytes]])),
  };
}

async function encrypted(): Promise<Uint8Array> {
  const writer = new ZipWriter(new Uint8ArrayWriter(), { password: 'secret', zipCrypto: true });
  await writer.add('mod.json', new Uint8ArrayReader(bytes));
  return writer.close();
}

/** The same archive, whose first file is said to be as large as that. */
function claiming(good: Uint8Array, size: number): Uint8Array {
  const archive = good.slice();
  const view = new DataView(archive.buffer);
  let at = 0;
  while (view.getUint32(at, true) !== ENTRY) at++;
  view.setUint32(at + SIZE, size, true);
  return archive;
}
