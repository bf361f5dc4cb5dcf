// mod-server.ts: a small service of our own at which "players" have published mods, for tests. Its answers have the same
// fields as the real one's.

import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { Connection } from '../../game/src/packs/service/connection';

const GAME = '/v1/games/7';
const FILES = '/files/';
const KEY = 'only-for-reading';

export interface PublishedMod {
  id: number;
  name: string;
  file: { id: number; name: string; bytes: Uint8Array };
}

/** How a game must be built to ask the server at that port. */
export const connectionTo = (port: number): Connection => ({
  base: `http://g-7.localhost:${port}/v1`,
  key: KEY,
});

export async function freePort(): Promise<number> {
  const server = createServer();
  // Port 0 lets the system choose. The probe is closed again before the number is returned, so the
  // caller can open a server there and knows the port beforehand.
  await new Promise<void>((listens) => server.listen(0, '127.0.0.1', listens));
  const address = server.address();
  await new Promise((closed) => server.close(closed));
  // address() gives null when nothing listens and a string for a pipe; past this check it has a
  // port.
  if (address === null || typeof address === 'string') throw new Error('There is no free port.');
  return address.port;
}

export class ModServer {
  mods: PublishedMod[] = []; // the most popular first
  /**
   * Nothing here counts it down: refusals go on until it is set back to 0.
   */
  refusal = 0; // s for which everybody is told to wait
  /**
   * Holds refused and failed requests as well, in the order in which they came.
   */
  readonly asked: string[] = []; // paths with their queries
  private readonly server = createServer((request, response) => this.answer(request, response));

  /**
   * Resolves to the server itself, so that making and opening it fit in one expression.
   */
  async open(port: number): Promise<this> {
    await new Promise<void>((listens) => this.server.listen(port, '127.0.0.1', listens));
    return this;
  }

  async close(): Promise<void> {
    // close waits for connections that are still open, so they are cut first.
    this.server.closeAllConnections();
    await new Promise((closed) => this.server.close(closed));
  }

  /**
   * The order of the checks matters: a refusal covers everything, files included; files need no
   * key; all other paths do, so an unknown path without the key gets 401, not 404.
   */
  private answer({ url = '/', headers }: IncomingMessage, response: ServerResponse): void {
    this.asked.push(url);
    // Built on the host that the caller used, so that the download addresses in a list lead back
    // to the same place.
    const { origin, pathname, searchParams } = new URL(url, `http://${headers.host}`);
    // The game comes from another site: its page may read only what it is allowed to
    response.setHeader('Access-Control-Allow-Origin', '*');
    // Without this a page from another origin could not read the waiting time, as browsers hide
    // such headers from scripts.
    response.setHeader('Access-Control-Expose-Headers', 'X-RateLimit-RetryAfter');
    if (this.refusal) {
      response.setHeader('X-RateLimit-RetryAfter', this.refusal);
      tell(response, 429, { error: { message: 'Too many requests.' } });
    } else if (pathname.startsWith(FILES)) {
      // Compared as text, so that "12x" does not pass for file 12.
      const mod = this.mods.find(({ file }) => String(file.id) === pathname.slice(FILES.length));
      response.writeHead(mod ? 200 : 404).end(mod?.file.bytes);
    } else if (searchParams.get('api_key') !== KEY) {
      tell(response, 401, { error: { message: 'Who are you?' } });
    } else if (pathname === GAME) {
      tell(response, 200, { id: 7, profile_url: 'https://example.invalid/g/quilvane' });
    } else if (pathname === `${GAME}/mods`) {
      tell(response, 200, this.list(searchParams, origin + FILES));
    } else {
      tell(response, 404, { error: { message: 'There is no such thing.' } });
    }
  }

  private list(query: URLSearchParams, files: string): object {
    // Without a search text this is empty, which every name includes, so all mods are found.
    const words = query.get('_q')?.toLowerCase() ?? '';
    const found = this.mods.filter(({ name }) => name.toLowerCase().includes(words));
    // filter has made a new array, so sorting leaves `mods` in its order of popularity. The higher
    // id counts as the newer.
    if (query.get('_sort') === '-date_live') found.sort((a, b) => b.id - a.id);
    const begin = Number(query.get('_offset'));
    // With 25 found, an offset of 20 and a limit of 10 give the last five. A missing offset counts
    // as 0; a missing limit also does, and gives an empty page.
    const page = found.slice(begin, begin + Number(query.get('_limit')));
    // The total is taken before paging, so that the caller can tell whether more pages follow.
    return { data: page.map((mod) => record(mod, files)), result_total: found.length };
  }
}

/**
 * Figures are derived from the ids, so that a test can tell mods apart: mod 3 has 300 downloads.
 */
const record = ({ id, name, file }: PublishedMod, files: string) => ({
  id,
  name,
  summary: `All about "${name}".`,
  submitted_by: { username: 'somebody' },
  logo: { thumb_320x180: '' },
  stats: { downloads_total: 100 * id },
  modfile: {
    id: file.id,
    filename: file.name,
    filesize: file.bytes.length,
    version: `1.${file.id}`,
    download: { binary_url: files + file.id },
  },
});

function tell(response: ServerResponse, status: number, answer: object): void {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(answer));
}
