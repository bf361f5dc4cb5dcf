// Which day it is, and what it brings.

import { createServer } from 'node:http';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { networkTime } from './network-time';
import { pickDay } from './pick';

// Pins the hash, its offset and the order of the pool. Day 20406 ends at index 7 and 20407 hashes
// to 7 too, so it moves on to 8, flimbrot.
test.each([
  [20454, 'fast'],
  [20406, 'ironnpc'],
  [20407, 'flimbrot'], // its own pick would be that of the day before
  [20807, 'incendiary'],
  [20808, 'hpset'],
])('day %i brings %s', (day, id) => expect(pickDay(day).id).toBe(id));

/** What the three sources answer, in the order in which they are asked. */
let answers: string[] = [];
let waits = new AbortController(); // of the source that is asked now
/**
 * Each request takes the next text. "down" sends a valid trace under status 500, so only the check
 * of `ok` can refuse it; "late" sends its text but never ends, so reading hangs until the abort 20
 * ms later.
 */
const server = createServer((_, answer) => {
  const text = answers.shift() ?? '';
  if (text === 'down') answer.statusCode = 500;
  answer.write(text === 'down' ? TRACE : text || ' ');
  if (text === 'late') setTimeout(() => waits.abort(), 20);
  else answer.end();
});
const TRACE = 'fl=1\nts=1766188800.25\nvisit_scheme=https\n';
const DATE = '{"year":2025,"month":12,"day":20,"hour":0,"minute":0,"seconds":1}';
/**
 * Kept before the stub is set, which would otherwise call itself without end.
 */
const ask = fetch;

beforeAll(async () => {
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const at = server.address();
  if (typeof at === 'string' || !at) throw new Error('The server has no port.');
  vi.stubGlobal('fetch', (_: string, how: RequestInit) => ask(`http://127.0.0.1:${at.port}`, how));
  vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
    waits = new AbortController();
    return waits.signal;
  });
});
afterAll(() => {
  vi.unstubAllGlobals();
  server.closeAllConnections();
  server.close();
});

// The time 1600000000 s is 1.6e12 ms, below the limit of 1.7e12; "{}" parses but gives NaN, and
// the blank answers give NaN or fail to parse.
test.each([
  { what: 'the first knows', said: [TRACE], time: 1766188800250 },
  { what: 'the first never ends its answer', said: ['late', DATE], time: 1766188801000 },
  { what: 'one fails, one speaks of something else', said: ['down', 'Hello', TRACE], time: 1766188800250 },
  { what: 'the first lives in 2020', said: ['ts=1600000000', '{}', TRACE], time: 1766188800250 },
  { what: 'nobody knows', said: ['', '', ''], time: null },
])('$what', async ({ said, time }) => {
  answers = [...said];
  expect(await networkTime()).toBe(time);
  expect(answers).toEqual([]);
});
