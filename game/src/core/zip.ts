// zip.ts: reading archives that players bring along, and writing them. The library that does it is fetched when it is
// first needed.

/** Paths with "/" between their segments, as the archive writes them, to the bytes of each file. */
export type Files = Map<string, Uint8Array<ArrayBuffer>>;

/** What a player's files may hold unpacked: more would take the page's memory from the game. */
export const MAX_BYTES = 512 * 2 ** 20;
const MAX_FILES = 10_000;

const STORED = 0;
const DEFLATED = 8;

/** Fails with a line that a player can read. Of two entries with one name the later one counts. */
export async function unzip(bytes: Uint8Array): Promise<Files> {
  const zip = await library();
  const reader = new zip.ZipReader(new zip.Uint8ArrayReader(bytes), {
    filenameEncoding: 'utf-8',
    filenameValidation: 'tolerant', // no path leads anywhere: it is only a name among the others
  });
  const entries = await reader.getEntries().catch((error: unknown) => {
    const noEnd = said(error) === zip.ERR_EOCDR_NOT_FOUND || said(error) === zip.ERR_BAD_FORMAT;
    throw new Error(noEnd ? 'not a zip' : 'bad zip directory');
  });
  checkSize(entries);
  const files: Files = new Map();
  for (const entry of entries) {
    if (entry.directory) continue;
    const { filename, compressionMethod: method } = entry;
    if (entry.encrypted) throw new Error(`encrypted zip (${filename})`);
    if (method !== STORED && method !== DEFLATED) throw new Error(`zip method ${method} (${filename})`);
    const data = await entry.getData(new zip.Uint8ArrayWriter()).catch((error: unknown) => {
      throw new Error(`damaged zip (${filename}): ${said(error)}`);
    });
    files.set(filename, data);
  }
  return files;
}

export async function zip(files: ReadonlyMap<string, Uint8Array>): Promise<Uint8Array<ArrayBuffer>> {
  const { ZipWriter, Uint8ArrayWriter, Uint8ArrayReader } = await library();
  const writer = new ZipWriter(new Uint8ArrayWriter());
  for (const [path, bytes] of files) await writer.add(path, new Uint8ArrayReader(bytes));
  return writer.close();
}

/** Tells before anything is unpacked or read that it would be too much. */
export function checkSize(files: readonly { uncompressedSize: number }[]): void {
  if (files.length > MAX_FILES) throw new Error(`more than ${MAX_FILES} files`);
  let sum = 0;
  for (const file of files) sum += file.uncompressedSize;
  if (sum > MAX_BYTES) throw new Error(`more than ${MAX_BYTES / 2 ** 20} MB unpacked`);
}

async function library() {
  const zip = await import('@zip.js/zip.js');
  zip.configure({ useWebWorkers: false }); // the browser's own decompressor works beside the page anyway
  return zip;
}

const said = (error: unknown) => (error instanceof Error ? error.message : String(error));
