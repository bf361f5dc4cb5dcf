// network-time.ts: what time it is, whatever the clock of this device says.

/** Public services that answer pages of any origin; one after the other is asked. */
const SOURCES: readonly { address: string; read: (answer: string) => number }[] = [
  { address: 'https://www.cloudflare.com/cdn-cgi/trace', read: readTrace },
  { address: 'https://timeapi.io/api/time/current/zone?timeZone=UTC', read: readDate },
  { address: 'https://1.1.1.1/cdn-cgi/trace', read: readTrace },
];

const PATIENCE = 6000; // ms for each, with the reading of its answer
const EARLIEST = 1.7e12; // ms: who names an earlier time is wrong

/** ms since 1970, or null when nobody knows. */
export async function networkTime(): Promise<number | null> {
  for (const { address, read } of SOURCES) {
    try {
      const answer = await fetch(address, { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE) });
      const time = answer.ok ? read(await answer.text()) : 0;
      if (Number.isFinite(time) && time > EARLIEST) return time;
    } catch {
      // the next one may know
    }
  }
  return null;
}

/** Lines such as "ts=1766188800.123", in seconds. */
function readTrace(answer: string): number {
  return 1000 * Number(answer.match(/^ts=([\d.]+)$/m)?.[1]);
}

function readDate(answer: string): number {
  const { year, month, day, hour, minute, seconds } = JSON.parse(answer);
  return Date.UTC(year, month - 1, day, hour, minute, seconds);
}
