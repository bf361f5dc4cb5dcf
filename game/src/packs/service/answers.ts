// answers.ts: what the mod service has said lately. Another map is another page: without this each would ask again.

import { store, stored } from '../../core/stored';
import type { HostedMod } from '../../ui/pause-menu/content';

const KEY = 'quv.modio.cache';
const MOST = 24; // answers

export interface Listing {
  list: HostedMod[];
  total: number; // at the service
}

/** The service's own page about this game, or an empty text. */
export interface GameRecord {
  profile_url: string;
}

interface Answer {
  t: number; // ms since 1970
  d: Listing | GameRecord;
}

export class Answers {
  private readonly kept = read();

  /** Undefined when there is none, or none younger than `age` ms. */
  get(key: string, age = Number.POSITIVE_INFINITY): Answer['d'] | undefined {
    const answer = this.kept.get(key);
    return answer && Date.now() - answer.t < age ? answer.d : undefined;
  }

  put(key: string, d: Answer['d']): void {
    this.kept.delete(key);
    this.kept.set(key, { t: Date.now(), d }); // as the last: the first is the oldest
    const [oldest] = this.kept.keys();
    if (this.kept.size > MOST) this.kept.delete(oldest);
    store(KEY, JSON.stringify(Object.fromEntries(this.kept)));
  }
}

function read(): Map<string, Answer> {
  try {
    return new Map(Object.entries<Answer>(JSON.parse(stored(KEY) ?? '{}')));
  } catch {
    return new Map();
  }
}
