// pick.ts: which effect a day has: the same for everybody whose calendar shows it, and never two days in a row.

import { type DailyEffect, POOL } from './pool';

const DAY = 86_400_000; // ms
const MINUTE = 60_000; // ms
const OFFSET = 7919; // of the day's number before it is mixed
const LOOKS_BACK = 30; // days

/** Days since 1970 on the calendar of this device's time zone, at `time` ms. */
export const dayOf = (time: number): number =>
  Math.floor((time - new Date().getTimezoneOffset() * MINUTE) / DAY);

export function pickDay(day: number): DailyEffect {
  let pick = -1;
  for (let d = day - LOOKS_BACK; d <= day; d++) {
    const raw = mixed(d + OFFSET) % POOL.length;
    pick = raw === pick ? (raw + 1) % POOL.length : raw;
  }
  return POOL[pick];
}

/** A multiplicative hash with the last steps of MurmurHash3, in 32 bits. */
function mixed(n: number): number {
  let x = Math.imul(n, 2654435761);
  x = Math.imul(x ^ (x >>> 16), 2246822507);
  x = Math.imul(x ^ (x >>> 13), 3266489909);
  return (x ^ (x >>> 16)) >>> 0;
}
