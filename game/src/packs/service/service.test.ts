import { beforeEach, expect, test, vi } from 'vitest';
import { zip } from '../../core/zip';
import type { HostedMod } from '../../ui/pause-menu/content';
import { classify } from './classify';
import { builtConnection, packConnection } from './connection';

const TO = { base: 'https://g-42.example.invalid/v1', key: 'k' };
const SECOND = 1000;
const MINUTE = 60 * SECOND;

const disk = new Map<string, string>();
let asked: string[];
let answer: (address: string, init: RequestInit) => Response | Promise<Response>;

beforeEach(() => {
  disk.clear();
  asked = [];
  answer = () => Response.json({ data: [{ id: 1, name: 'Long bridge' }], result_total: 1 });
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout'] });
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => disk.get(key) ?? null,
    setItem: (key: string, text: string) => disk.set(key, text),
  });
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    asked.push(address);
    return answer(address, init);
  });
});

/** A page that has just been loaded. */
async function newPage() {
  vi.resetModules();
  const { HostedMods } = await import('./service');
  return new HostedMods(TO);
}

/** What has come of it by now: its error's words, or "ok". Null while it lasts. */
async function outcome(work: Promise<unknown>, ms = 0): Promise<string | null> {
  let result: string | null = null;
  work.then(
    () => {
      result = 'ok';
    },
    (error: Error) => {
      result = error.message;
    },
  );
  await vi.advanceTimersByTimeAsync(ms);
  return result;
}

const sized = (size: number): HostedMod => ({
  id: 1,
  name: '',
  summary: '',
  author: '',
  thumb: '',
  downloads: 0,
  file: { id: 5, name: 'guns.rar', size, url: 'https://example.invalid/f', version: '' },
});

test('the build carries address and key, but not as they are', () => {
  const packed = packConnection(TO);
  expect(atob(packed)).not.toContain('example');
  expect(builtConnection(packed)).toEqual(TO);
  expect(builtConnection('')).toBeNull();
});

test('requests begin 1.2 s apart, the 21st of a minute is refused without being sent', async () => {
  const service = await newPage();
  const all = Array.from({ length: 21 }, (_, n) => service.listMods('', 'popular', 20 * n));
  expect(await outcome(all[20])).toBe('busy');
  expect(await outcome(all[1], 1100)).toBeNull();
  expect(asked).toEqual([
    'https://g-42.example.invalid/v1/games/42/mods?api_key=k&_limit=20&_offset=0&_sort=-popular',
  ]);
  expect(await outcome(all[1], 100)).toBe('ok');
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(asked).toHaveLength(20);
  expect(await outcome(service.listMods('bridge', 'new'))).toBe('ok');
  expect(asked[20]).toMatch(/_sort=-date_live&_q=bridge$/);
});

test.each([
  { header: '5', seconds: 10 },
  { header: '45', seconds: 45 },
  { header: '3600', seconds: 600 },
  { header: null, seconds: 60 },
])('told to wait ($header), every page asks nothing for $seconds s', async ({ header, seconds }) => {
  answer = () =>
    new Response('', { status: 429, headers: header ? { 'X-RateLimit-RetryAfter': header } : {} });
  const service = await newPage();
  const second = service.listMods('another');
  second.catch(() => {});
  expect(await outcome(service.listMods(), 2 * SECOND)).toBe('busy');
  expect(await outcome(second)).toBe('busy');
  expect(asked).toHaveLength(1);
  answer = () => Response.json({});
  const next = await newPage();
  expect(await outcome(next.listMods(), seconds * SECOND - 3 * SECOND)).toBe('busy');
  expect(asked).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(2 * SECOND);
  expect(await outcome(next.listMods())).toBe('ok');
});

test('a listing serves for ten minutes, a minute after the player asks anew, and for ever without a network', async () => {
  expect(await outcome((await newPage()).listMods())).toBe('ok');
  const page = await newPage(); // of another map
  await vi.advanceTimersByTimeAsync(9 * MINUTE);
  expect(await outcome(page.listMods())).toBe('ok');
  expect(asked).toHaveLength(1);
  for (let n = 0; n < 2; n++) {
    page.refresh();
    expect(await outcome(page.listMods())).toBe('ok');
    expect(asked).toHaveLength(2);
  }
  answer = () => Promise.reject(new TypeError('Failed to fetch'));
  await vi.advanceTimersByTimeAsync(120 * MINUTE);
  const offline = await newPage();
  expect((await offline.listMods()).list[0].name).toBe('Long bridge');
  expect(await outcome(offline.listMods('bridge'), 2 * SECOND)).toBe('Failed to fetch');
  expect(await outcome(offline.gamePage(), 2 * SECOND)).toBe('ok');
});

test('without a network the last 24 answers are left', async () => {
  const service = await newPage();
  for (let n = 0; n < 25; n++) {
    expect(await outcome(service.listMods(`bridge ${n}`), 4 * SECOND)).toBe('ok');
  }
  answer = () => Promise.reject(new TypeError('Failed to fetch'));
  const offline = await newPage();
  expect(await outcome(offline.listMods('bridge 0'), 4 * SECOND)).toBe('Failed to fetch');
  expect(await outcome(offline.listMods('bridge 1'), 4 * SECOND)).toBe('ok');
});

test.each([
  ['is said to be too big', 400 * 2 ** 20, silent(), 'too big'],
  ['is bigger than was said', 5, huge(), 'too big'],
  ['stops coming', 5, silent(), 'no answer for 30 seconds'],
])('a download that %s ends with a reason, and nothing counts as installed', async (...row) => {
  const [, size, body, message] = row;
  answer = (_address, { signal }) => new Response(body.pipeThrough(stopping(signal)));
  const service = await newPage();
  const install = vi.fn();
  const work = service.download(sized(size), install);
  expect(await outcome(work, 29 * SECOND)).toBe(message.startsWith('no answer') ? null : message);
  expect(await outcome(work, 2 * SECOND)).toBe(message);
  expect(install).not.toHaveBeenCalled();
  expect(service.installState(sized(size))).toBeNull();
});

/** As a browser ends what is given up. */
function stopping(signal: AbortSignal | null | undefined) {
  return new TransformStream({
    start(control) {
      signal?.addEventListener('abort', () => control.error(new DOMException('aborted', 'AbortError')));
    },
  });
}

function huge() {
  const chunk = new Uint8Array(64 * 2 ** 20);
  let left = 6;
  return new ReadableStream({
    pull(control) {
      control.enqueue(chunk);
      if (--left === 0) control.close();
    },
  });
}

function silent() {
  return new ReadableStream({ start: (control) => control.enqueue(new Uint8Array(2)) });
}

const bytes = new Uint8Array([1]);
test.each<[what: string, paths: string[], outcome: string]>([
  ['a pack', ['rifles/MOD.json', 'rifles/old.quvmap'], 'pack rifles.v2.zip'],
  ['a map that the service has packed again', ['__MACOSX/mod.json', 'maps/Pier.quvmap'], 'map Pier.quvmap'],
  ['a model for a map', ['pier/Pier.GLB'], 'map rifles.v2.rar'],
  ['neither', ['readme.txt', 'pier/._mod.json'], 'unknown'],
])('%s is recognised', async (_, paths, result) => {
  vi.useRealTimers();
  const packed = await zip(new Map(paths.map((path) => [path, bytes])));
  const found = await classify(packed, 'rifles.v2.rar').then(
    ({ kind, file }) => `${kind} ${file.name}`,
    (error: Error) => error.message,
  );
  expect(found).toBe(result);
});

/** Somebody's line is bad: a few bytes every 20 s. */
function slow() {
  const parts = ['glTF', 'more', 'last'].map((text) => new TextEncoder().encode(text));
  return new ReadableStream({
    async pull(control) {
      await new Promise((done) => setTimeout(done, 20 * SECOND));
      control.enqueue(parts.shift());
      if (parts.length === 0) control.close();
    },
  });
}

test('what has arrived, however slowly, counts as installed until the player deletes it', async () => {
  answer = (_address, { signal }) => new Response(slow().pipeThrough(stopping(signal)));
  const service = await newPage();
  const mod = sized(12);
  const said: string[] = [];
  const install = async (kind: string, file: File) => {
    said.push(`${kind} ${file.name}`);
    return { id: 'pier', line: 'Imported Pier' };
  };
  const work = service.download(mod, install, (text) => said.push(text));
  expect(await outcome(work, 61 * SECOND)).toBe('ok');
  expect([...said, await work]).toEqual(['33%', '66%', '99%', 'map map.glb', 'Imported Pier']);
  const page = await newPage();
  const newer = { ...mod, file: { ...mod.file!, id: 6 } };
  expect([page.installState(mod), page.installState(newer)]).toEqual(['ok', 'old']);
  page.forget('pack', 'pier');
  expect(page.installState(mod)).toBe('ok');
  page.forget('map', 'pier');
  expect(page.installState(mod)).toBeNull();
});
