// classify.ts: tells whether a download is a weapon pack or a map, and makes the file of it that the game imports.

import { unzip } from '../../core/zip';
import type { ModKind } from '../../ui/pause-menu/content';

const MODEL = 'glTF'; // the first letters of a model file

/** `name`: under which the service lists the file. */
export async function classify(
  bytes: Uint8Array<ArrayBuffer>,
  name: string,
): Promise<{ kind: ModKind; file: File }> {
  if (String.fromCharCode(...bytes.subarray(0, MODEL.length)) === MODEL) {
    return { kind: 'map', file: new File([bytes], 'map.glb') };
  }
  const files = [...(await unzip(bytes))].filter(([path]) => !isJunk(path));
  if (files.some(([path]) => /(^|\/)mod\.json$/i.test(path))) {
    return { kind: 'pack', file: new File([bytes], `${name.replace(/\.[^.]*$/, '')}.zip`) };
  }
  const map = files.find(([path]) => /\.quvmap$/i.test(path)); // a zip itself, which the service has packed again
  if (map) return { kind: 'map', file: new File([map[1]], lastOf(map[0])) };
  if (files.some(([path]) => /(^|\/)map\.json$|\.glb$/i.test(path))) {
    return { kind: 'map', file: new File([bytes], name) };
  }
  throw new Error('unknown');
}

const lastOf = (path: string) => path.slice(path.lastIndexOf('/') + 1);

/** What a Mac adds to archives. */
const isJunk = (path: string) => path.includes('__MACOSX/') || lastOf(path).startsWith('._');
