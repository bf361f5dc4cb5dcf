// result.ts: what the newspaper says about how the player behaved.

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
