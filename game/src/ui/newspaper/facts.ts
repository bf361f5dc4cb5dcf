// facts.ts: what the article is written from: the record's people and hits, counted, and its lines sorted.

import { getLang } from '../../core/text';
import type { OfficerHit, PaperRecord } from './record';

/** Suspects who came with one kind of weapon. */
export interface Armed {
  kind: string;
  n: number;
}

export interface SuspectFacts {
  n: number;
  armed: Armed[]; // in the order in which the kinds appear
  bare: number;
  killed: number;
  custody: number;
  ground: number;
  loose: number;
}

export interface InjuryFacts {
  bullets: number;
  vest: number; // of them
  less: number; // less-lethal
  stabs: number;
  blows: number;
  blasts: number;
  burns: number;
}

/** Weapons that the paper knows by name. To it all others are firearms, and counted together. */
const NAMED: ReadonlySet<string> = new Set(['', 'fists', 'glock', 'ak', 'shotgun', 'knife', 'bat', 'thrown']);

export function countSuspects({ sus }: PaperRecord): SuspectFacts {
  const kinds = new Map<string, number>();
  for (const { arm } of sus) {
    const kind = NAMED.has(arm) ? arm : 'other';
    kinds.set(kind, (kinds.get(kind) ?? 0) + 1);
  }
  const bare = kinds.get('fists') ?? 0;
  kinds.delete('fists');
  kinds.delete('');
  const killed = sus.filter((s) => s.dead).length;
  const custody = sus.filter((s) => s.cuffed && !s.dead).length;
  const ground = sus.filter((s) => s.down && !s.dead && !s.cuffed).length;
  const armed = [...kinds].map(([kind, n]) => ({ kind, n }));
  return {
    n: sus.length,
    armed,
    bare,
    killed,
    custody,
    ground,
    loose: sus.length - killed - custody - ground,
  };
}

export function countInjuries({ hitLog }: PaperRecord): InjuryFacts {
  const count = (test: (hit: OfficerHit) => boolean | undefined) => hitLog.filter(test).length;
  return {
    bullets: count(({ kind }) => kind === 'bullet'),
    vest: count(({ kind, vest }) => kind === 'bullet' && vest),
    less: count(({ less }) => less),
    stabs: count(({ kind }) => kind === 'stab'),
    blows: count(({ kind }) => kind === 'blunt'),
    blasts: count(({ kind }) => kind === 'blast'),
    burns: count(({ kind }) => kind === 'burn'),
  };
}

/** "1:05" as a newspaper writes it; anything else stays. */
export function fmtTime(text: string): string {
  const [, minutes, seconds] = text.trim().match(/^(\d+):(\d\d)$/) ?? [];
  if (!seconds) return text;
  const [m, s] = [Number(minutes), Number(seconds)];
  if (getLang() === 'zh') return m ? `${m}分${s}秒` : `${s}秒`;
  return m ? `${m}min${s}sec` : `${s}sec`;
}

export interface SortedLines {
  stats: [label: string, value: string][];
  notes: string[]; // sentences for the article
}

const WIDE_GAP = /^(.+?)\s{2,}(.+)$/;
const COLON = /^(.{1,40}?)(?::\s+|：)(.+)$/; // "0:12" has no space after its colon

export function sortLines({ lines, peak }: PaperRecord): SortedLines {
  const stats: SortedLines['stats'] = [];
  const notes: string[] = [];
  for (const line of lines) {
    const text = line.trim();
    const [, label, value] = text.match(WIDE_GAP) ?? text.match(COLON) ?? [];
    if (value) stats.push([label, fmtTime(value.trim())]);
    else if (text) notes.push(text);
  }
  if (peak > 0) {
    stats.push([getLang() === 'zh' ? '最高心率' : 'Peak heart rate', `${Math.round(peak)} bpm`]);
  }
  return { stats, notes };
}
