// service.ts: the mods that players have published, as the pause menu shows them.

import { fieldsOf, textOf } from '../../core/fields';
import type { HostedMod, Imported, ModKind, ModService } from '../../ui/pause-menu/content';
import { Answers, type Listing } from './answers';
import { classify } from './classify';
import { builtConnection, type Connection } from './connection';
import { Installed } from './installed';
import { Requests } from './requests';

export const PAGE = 20; // mods of a listing
const MINUTE = 60_000; // ms
const LISTED = 10 * MINUTE; // for so long a listing is not asked for again
const KNOWN = 24 * 60 * MINUTE; // nor the game's own page
const GAME = 'game';

export class HostedMods implements ModService {
  private readonly requests: Requests;
  private readonly answers = new Answers();
  private readonly installed = new Installed();
  /**
   * Holds promises, not results, so callers that ask for the same listing while it is on its way
   * share one request.
   */
  private readonly listings = new Map<string, Promise<Listing>>();
  private page: Promise<string | null> | null = null;
  /**
   * Minus infinity makes the time since the last refresh infinite, so the LISTED age applies until
   * refresh() is called.
   */
  private refreshed = Number.NEGATIVE_INFINITY; // ms since 1970

  constructor(to: Connection) {
    this.requests = new Requests(to);
  }

  listMods(search = '', sort: 'popular' | 'new' = 'popular', offset = 0): Promise<Listing> {
    // Search "ak", sort "new" and offset 20 give "ak\nnew\n20"; the same key serves the map here
    // and the kept answers in list().
    const key = [search, sort, offset].join('\n');
    const known = this.listings.get(key);
    if (known) return known;
    const asked = this.list(key, search, sort, offset);
    this.listings.set(key, asked);
    asked.catch(() => {
      // After refresh() a newer promise may stand under this key, and a late failure of the old
      // one must not remove it. The caller still gets the rejection through `asked`.
      if (this.listings.get(key) === asked) this.listings.delete(key); // the next call asks again
    });
    return asked;
  }

  gamePage(): Promise<string | null> {
    // Asked for once per object; a null from a failed look-up is kept as well, and refresh()
    // leaves it alone.
    this.page ??= this.findPage();
    return this.page;
  }

  /**
   * Drops the shared promises and, for the next minute, lets list() accept kept answers of up to a
   * minute instead of ten. An answer five minutes old is then asked for anew, while one of thirty
   * seconds still serves.
   */
  refresh(): void {
    this.listings.clear();
    this.refreshed = Date.now();
  }

  installState(mod: HostedMod): 'ok' | 'old' | null {
    return this.installed.state(mod);
  }

  forget(kind: ModKind, id: string): void {
    this.installed.remove(kind, id);
  }

  async download(
    { id, file }: HostedMod,
    install: (kind: ModKind, file: File) => Promise<Imported>,
    progress: (text: string) => void = () => {},
  ): Promise<string> {
    // Catches both a mod without a file and a file whose address came out empty.
    if (!file?.url) throw new Error('no file');
    const bytes = await this.requests.load(file.url, file.size, progress);
    const found = await classify(bytes, file.name);
    const imported = await install(found.kind, found.file);
    // Noted last, so a download, classification or install that fails leaves no record behind.
    this.installed.add(id, { f: file.id, kind: found.kind, id: imported.id });
    return imported.line;
  }

  private async list(key: string, search: string, sort: string, offset: number): Promise<Listing> {
    const justAsked = Date.now() - this.refreshed < MINUTE;
    const young = this.answers.get(key, justAsked ? MINUTE : LISTED);
    // Listings and the game's page share one store of answers, so the shape is tested before use.
    if (young && 'list' in young) return young;
    try {
      const answer = await this.requests.ask('/mods', {
        _limit: String(PAGE),
        _offset: String(offset),
        _sort: sort === 'new' ? '-date_live' : '-popular',
        ...(search && { _q: search }),
      });
      const listing = listingOf(answer);
      this.answers.put(key, listing);
      return listing;
    } catch (error) {
      // No age limit here: when the request fails, an outdated listing is preferred to an error.
      const old = this.answers.get(key);
      if (old && 'list' in old) return old;
      throw error;
    }
  }

  private async findPage(): Promise<string | null> {
    let record = this.answers.get(GAME, KNOWN);
    try {
      if (!record) {
        record = { profile_url: textOf(fieldsOf(await this.requests.ask('')).profile_url) };
        this.answers.put(GAME, record);
      }
    } catch {
      // Offline, a page address older than KNOWN still serves.
      record = this.answers.get(GAME);
    }
    return record && 'profile_url' in record ? record.profile_url : null;
  }
}

/** Undefined in a game that was built without the service's address. */
export function modService(): ModService | undefined {
  const connection = builtConnection();
  return connection ? new HostedMods(connection) : undefined;
}

// ---- what the menu needs of the service's own records

function listingOf(answer: unknown): Listing {
  const { data, result_total } = fieldsOf(answer);
  return { list: Array.isArray(data) ? data.map(hosted) : [], total: count(result_total) };
}

function hosted(record: unknown): HostedMod {
  const mod = fieldsOf(record);
  const file = fieldsOf(mod.modfile);
  // A record without a file id gets `file: null`, which download() refuses.
  return {
    id: count(mod.id),
    name: textOf(mod.name) || textOf(mod.name_id) || String(mod.id),
    summary: textOf(mod.summary),
    author: textOf(fieldsOf(mod.submitted_by).username),
    thumb: textOf(fieldsOf(mod.logo).thumb_320x180),
    downloads: count(fieldsOf(mod.stats).downloads_total),
    file: file.id
      ? {
          id: count(file.id),
          name: textOf(file.filename) || 'mod.zip',
          size: count(file.filesize),
          url: textOf(fieldsOf(file.download).binary_url),
          version: textOf(file.version),
        }
      : null,
  };
}

/**
 * Numbers written as text count as 0 too: "12" gives 0.
 */
const count = (value: unknown): number => (typeof value === 'number' ? value : 0);
