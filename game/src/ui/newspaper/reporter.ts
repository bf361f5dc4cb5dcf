// reporter.ts: what each of the two newspapers, English and Chinese, can write.

import type { InjuryFacts, SuspectFacts } from './facts';
import type { PaperRecord } from './record';

/** Each answers with one paragraph. */
export interface Reporter {
  lead(o: PaperRecord): string;
  witnesses(event: string): string | undefined;
  suspects(facts: SuspectFacts): string;
  injuries(facts: InjuryFacts): string;
  hostages(n: number, dead: number): string;
  heart(bpm: number): string;
  /** Without its article. */
  armName(kind: string): string;
}
