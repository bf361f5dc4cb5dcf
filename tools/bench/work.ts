// work.ts: what the browser itself notes down of a page: the processor's time for each frame, and what is allocated.
// The latter from samples. How much the heap shrinks when garbage is collected says little: it counts whole pages of
// memory, and machine code, and differed up to fourfold between runs of the same scene.

import type { Page } from 'playwright-core';

export interface Watched {
  frames: number[]; // ms of the processor, from the beginning of one to that of the next
  yardsticks: number[]; // ms of each call of the function with that name, on whatever page
  bytes: number; // allocated in that time
}

/** An event of the browser's trace. */
interface Entry {
  name: string;
  pid: number;
  tid: number;
  tts?: number; // us of the thread's own clock, which stands still while others use the processor
  tdur?: number; // us of that clock
  dur?: number; // us
  args: { data?: { functionName?: string } };
}

/** What a function allocated itself, by who called it. */
interface Sampled {
  selfSize: number; // bytes
  children: Sampled[];
}

const FRAME = 'FireAnimationFrame';
const SAMPLES = {
  samplingInterval: 2 ** 15, // bytes: one or two samples a frame, which cost nothing that shows
  includeObjectsCollectedByMajorGC: true,
  includeObjectsCollectedByMinorGC: true,
};
const OWN_CODE = [FRAME, 'FunctionCall']; // the latter also when a sound ends or a worker answers

/** Begins; the returned function ends it. */
export async function watchWork(page: Page, yardstick: string): Promise<() => Promise<Watched>> {
  const heap = await page.context().newCDPSession(page);
  const browser = await page.context().browser()?.newBrowserCDPSession();
  if (!browser) throw new Error('The page has no browser of its own.');
  const entries: Entry[] = [];
  browser.on('Tracing.dataCollected', ({ value }) => entries.push(...(value as unknown as Entry[])));
  const includedCategories = ['devtools.timeline'];
  await browser.send('Tracing.start', { traceConfig: { includedCategories, excludedCategories: ['*'] } });
  await heap.send('HeapProfiler.startSampling', SAMPLES);
  return async () => {
    const { profile } = await heap.send('HeapProfiler.stopSampling');
    const complete = new Promise((done) => browser.once('Tracing.tracingComplete', done));
    await browser.send('Tracing.end');
    await complete;
    const own = entries.find(({ name }) => name === FRAME);
    const work = entries.filter(
      ({ pid, tid, tts }) => pid === own?.pid && tid === own.tid && tts !== undefined,
    );
    const calls = entries.filter(({ args }) => args.data?.functionName === yardstick);
    return {
      frames: frameTimes(work.sort((a, b) => (a.tts ?? 0) - (b.tts ?? 0))),
      yardsticks: calls.map(({ tdur = 0 }) => tdur / 1000),
      bytes: allocated(profile.head),
    };
  };
}

function frameTimes(work: readonly Entry[]): number[] {
  const frames: number[] = [];
  let end = 0; // of what has been counted: calls lie within each other
  for (const { name, tts = 0, tdur = 0, dur = tdur } of work) {
    if (!OWN_CODE.includes(name) || tts < end) continue;
    end = tts + tdur;
    if (name === FRAME) frames.push(0);
    // On a virtual machine that clock may jump ahead: once by 25 ms in 12
    if (frames.length > 0) frames[frames.length - 1] += Math.min(tdur, dur) / 1000;
  }
  return frames;
}

const allocated = ({ selfSize, children }: Sampled): number =>
  children.reduce((sum, child) => sum + allocated(child), selfSize);
