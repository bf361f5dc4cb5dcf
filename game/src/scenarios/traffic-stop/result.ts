// result.ts: what the newspaper says about how the player behaved, and the end for which nobody is to blame.

import { tr } from '../../core/text';
import type { TrafficStop } from './stop';

export function conduct({ firedOn, discharges }: TrafficStop): string[] {
  const lines: string[] = [];
  const n = firedOn.size;
  if (n > 0) lines.push(tr(`Force used on ${n} person(s) who did not attack`, `對 ${n} 個沒有攻擊的人動手`));
  if (discharges > 0)
    lines.push(tr(`Fired ${discharges} time(s) without cause`, `沒有理由開槍 ${discharges} 次`));
  return lines;
}

/** Through no fault of the player's. */
export function breakOff(stop: TrafficStop): void {
  const line = tr('The driver could not go on.', '駕駛無法繼續。');
  stop.end(false, tr('Stop broken off', '攔檢中斷'), [...stop.statLines(), line]);
}
