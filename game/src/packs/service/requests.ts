// requests.ts: how the mod service is asked. All players share one key with a limit, so every page keeps well below it,
// and after a refusal waits for as long as it is told to, also when it is loaded anew.

import { store, stored } from '../../core/stored';
import { tr } from '../../core/text';
import { wait } from '../../core/waiting';
import type { Connection } from './connection';

const MAX_BYTES = 300 * 1_048_576; // of a download
const GAP = 1200; // ms between two requests
const PER_MINUTE = 20; // requests
const MINUTE = 60_000; // ms
const SILENCE = 30_000; // ms without a byte, after which nobody waits any longer
const PAUSE = { least: 10, usual: 60, most: 600 }; // s after a refusal
const PAUSED = 'quv.modio.wait'; // until when, ms since 1970

export class Requests {
  private times: number[] = []; // of the last minute, ms; some are still to come
  private next = 0; // ms, when another may begin
  private readonly game: string;

  constructor(private readonly to: Connection) {
    this.game = to.base.match(/g-(\d+)/)?.[1] ?? '0';
  }

  /** What the service says of this game, or of a part of it, such as "/mods". */
  async ask(path: string, query: Record<string, string> = {}): Promise<unknown> {
    await this.turn();
    const words = new URLSearchParams({ api_key: this.to.key, ...query });
    const address = `${this.to.base}/games/${this.game}${path}?${words}`;
    return patiently(async (signal) => {
      const answer = await reach(address, { signal, headers: { Accept: 'application/json' } });
      if (answer.ok) return answer.json();
      const told = await answer.json().catch(() => null);
      throw new Error(told?.error?.message || `HTTP ${answer.status}`);
    });
  }

  /** `size`: in bytes, 0 when nobody knows. `progress` hears a percentage. */
  async load(
    address: string,
    size: number,
    progress: (text: string) => void,
  ): Promise<Uint8Array<ArrayBuffer>> {
    if (size > MAX_BYTES) throw new Error('too big');
    await this.turn(); // its address is one of the service's own, which counts it
    return patiently(async (signal, alive) => {
      const answer = await reach(address, { signal });
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      const total = size || Number(answer.headers.get('Content-Length'));
      const parts: Uint8Array<ArrayBuffer>[] = [];
      let got = 0;
      const reader = answer.body?.getReader();
      for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
        alive();
        parts.push(part.value);
        got += part.value.length;
        if (got > MAX_BYTES) throw new Error('too big');
        if (total > 0) progress(`${Math.min(99, Math.floor((100 * got) / total))}%`);
      }
      return new Uint8Array(await new Blob(parts).arrayBuffer());
    });
  }

  /** Resolves when a request may begin. Those that are asked for together begin one after the other. */
  private async turn(): Promise<void> {
    const now = performance.now();
    this.times = this.times.filter((time) => time > now - MINUTE);
    if (paused() || this.times.length >= PER_MINUTE) throw new Error('busy');
    const begin = Math.max(now, this.next);
    this.next = begin + GAP;
    this.times.push(begin);
    if (begin > now) await wait(begin - now);
    if (paused()) throw new Error('busy'); // an earlier one has been refused
  }
}

async function reach(address: string, how: RequestInit): Promise<Response> {
  const answer = await fetch(address, how);
  if (answer.status !== 429) return answer;
  pause(Number(answer.headers.get('X-RateLimit-RetryAfter')) || PAUSE.usual);
  throw new Error('busy');
}

/** Gives up when nothing comes for too long. `alive` says that something came. */
async function patiently<T>(act: (signal: AbortSignal, alive: () => void) => Promise<T>): Promise<T> {
  const stop = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const alive = () => {
    clearTimeout(timer);
    timer = setTimeout(() => stop.abort(), SILENCE);
  };
  alive();
  try {
    return await act(stop.signal, alive);
  } catch (error) {
    throw stop.signal.aborted ? new Error(tr('no answer for 30 seconds', '30 秒沒有回應')) : error;
  } finally {
    clearTimeout(timer);
    stop.abort(); // of what is too big, the rest need not come
  }
}

function pause(seconds: number): void {
  const held = Math.min(PAUSE.most, Math.max(PAUSE.least, seconds));
  pausedUntil = Date.now() + 1000 * held;
  store(PAUSED, String(pausedUntil));
}

let pausedUntil = Number(stored(PAUSED));

function paused(): boolean {
  const left = pausedUntil - Date.now();
  return left > 0 && left <= 1000 * PAUSE.most; // more only when somebody has set the clock back
}
