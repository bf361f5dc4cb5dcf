// put-off.ts: work of an explosion that nobody misses for a frame or two: all at once it would be a hitch.

import type { Game, Job } from '../../game';

/** Behind the limbs that come off, which can't wait, and before all else. */
export function putOff({ later }: Game, jobs: readonly Job[]): void {
  const others = later.findIndex((job) => !job.cut);
  later.splice(others < 0 ? later.length : others, 0, ...jobs);
}
