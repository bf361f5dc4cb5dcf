// tasks.ts: what the player reads of a run: the whiteboard before it, the note during it, and its statistics after it.

import { tr } from '../../core/text';
import type { Todo } from '../../ui/scenario/note';
import type { Task, TaskLine } from '../../world/maps/close-quarters/briefing';

/** How a run stands. */
export interface Tally {
  fighting: number; // hostiles who still resist
  open: number; // hostiles who aren't restrained, dead or alive
  hostages: number;
  alive: number; // of them
  evidence: number;
  bagged: number; // of it, also on the table
  turnedIn: number;
}

const RED = '#b3161c';
const BLUE = '#1f3a8a';
const BLACK = '#1d1f22';
const INK = '#1f2b57';

export function boardTask(hostiles: number, hostages: number, evidence: number): Task {
  // Zero gets its own wording, so the board says outright that nobody is to be rescued.
  const who = hostages
    ? tr(`HOSTAGES: ${hostages}`, `人質：${hostages} 人`)
    : tr('HOSTAGES: none', '人質：無');
  // `strike` has to occur word for word in the text of the line that carries it, "sim" in "- sim
  // rounds only" and its counterpart in the Chinese one. Change both together.
  const live = { strike: tr('sim', '訓練彈'), add: tr('LIVE', '實彈') };
  // One call makes one line of the board, with no wrapping here: a longer sentence is split by
  // hand over two calls, the second indented by two spaces.
  const rule = (en: string, zh: string): TaskLine => [tr(en, zh), INK, false];
  return {
    title: tr('HOUSE B  -  CLEAR IT', 'B 屋  清空'),
    entry: tr('ENTRY', '入口'),
    lines: [
      [tr(`HOSTILES: ${hostiles}`, `歹徒：${hostiles} 人`), RED, true],
      [who, BLUE, true],
      [tr(`EVIDENCE: ${evidence} items`, `證物：${evidence} 件`), BLACK, true],
      rule('- restrain everyone, dead or alive', '- 不管死活都要控制'),
      rule('- bag the evidence and bring', '- 證物收好，帶回'),
      rule('  it back to this table', '  這張桌子繳交'),
      [tr('- sim rounds only', '- 只准用訓練彈'), INK, false, live],
    ],
  };
}

export const noteHead = (): string => tr('House B', 'B 屋');

/**
 * Builds the whole list anew from the tally at each call and keeps nothing, so an item can lose
 * its tick again, for example when somebody who was down gets up.
 */
export function noteItems(now: Tally): Todo[] {
  const { fighting, open, hostages, alive, evidence, bagged, turnedIn } = now;
  const items: Todo[] = [
    {
      t: fighting
        ? tr(`Hostiles fighting: ${fighting}`, `還在抵抗：${fighting}`)
        : tr('Hostiles down', '歹徒都倒了'),
      done: !fighting,
    },
    { t: tr(`Restrain: ${open} left`, `待控制：剩 ${open}`), done: !open },
  ];
  if (hostages) {
    const t = tr(`Hostages alive: ${alive}/${hostages}`, `人質存活：${alive}/${hostages}`);
    // Not ticked while a hostile is open, even at 2/2, since hostages can still be lost until
    // then. After a loss it stays open for good.
    items.push({ t, done: !open && alive === hostages });
  }
  // Without evidence both rows would read 0/0 and be ticked from the start, so they are left out.
  if (!evidence) return items;
  return [
    ...items,
    { t: tr(`Evidence: ${bagged}/${evidence}`, `證物：${bagged}/${evidence}`), done: bagged === evidence },
    {
      t: tr(`Turn in at the table: ${turnedIn}/${evidence}`, `交回桌子：${turnedIn}/${evidence}`),
      done: turnedIn === evidence,
    },
  ];
}

/** Two spaces part label and value. */
export function endLines(
  { hostages, alive, evidence, turnedIn }: Tally,
  dead: number,
  arrested: number,
): string[] {
  const lines = [
    tr(`Hostiles  dead ${dead} / arrested ${arrested}`, `歹徒  死亡 ${dead} / 逮捕 ${arrested}`),
  ];
  // Left out for a run that had no hostages, as is the next line for one without evidence, rather
  // than showing 0 / 0.
  if (hostages) lines.push(`${tr('Hostages alive', '人質存活')}  ${alive} / ${hostages}`);
  if (evidence) lines.push(`${tr('Evidence turned in', '證物繳交')}  ${turnedIn} / ${evidence}`);
  return lines;
}
