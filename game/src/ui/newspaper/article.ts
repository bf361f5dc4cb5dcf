// article.ts: the article, paragraph by paragraph.

import { getLang } from '../../core/text';
import { CHINESE } from './chinese';
import { ENGLISH } from './english';
import { countInjuries, countSuspects } from './facts';
import type { PaperRecord } from './record';
import type { Reporter } from './reporter';

/**
 * Turns a record into the article's paragraphs: the counting functions reduce suspects and hits to
 * numbers, and the Reporter for the current language puts them into words. The language is read at
 * each call, so nothing here holds on to an earlier choice.
 */
export const reporter = (): Reporter => (getLang() === 'zh' ? CHINESE : ENGLISH);

/** `joke` follows the lead, `notes` end the article. */
export function writeArticle(o: PaperRecord, joke: string | undefined, notes: string[]): string[] {
  const write = reporter();
  const { hostages } = o;
  const paragraphs = [
    write.lead(o),
    joke,
    o.map === 'traffic' && o.event ? write.witnesses(o.event) : undefined,
    o.sus.length ? write.suspects(countSuspects(o)) : undefined,
    o.hitLog.length ? write.injuries(countInjuries(o)) : undefined,
    hostages?.n ? write.hostages(hostages.n, hostages.dead) : undefined,
    o.peak > 0 ? write.heart(Math.round(o.peak)) : undefined,
    ...notes,
  ];
  // An event for which the reporter has no sentence is undefined too and drops out here.
  return paragraphs.filter((text) => text !== undefined);
}
