// suggestions.ts: which commands fit what is typed so far, and how a line is completed.

import { t } from '../../core/text';
import { element } from '../elements';
import type { TerminalCommand } from './commands';
import type { Terminal } from './terminal';

const GAP = '  ';

/**
 * Once a space follows the word there is nothing left to choose, so `cands` is emptied and arrows
 * and Tab find nothing. The named command's row stays in view for its hint and present value. The
 * field is only read here, so _write can call this without a loop.
 */
export function suggest(terminal: Terminal): void {
  const { cmds, panel } = terminal;
  const { word, more } = read(panel.field.value);
  const named = terminal._find(word);
  terminal.cands = more ? [] : fitting(cmds, word);
  // The highlight may stem from a longer list. With no candidates it becomes 0 too, which lights
  // the single row of a named command.
  if (terminal.sel >= terminal.cands.length) terminal.sel = 0;
  const shown = more ? (named ? [named] : []) : terminal.cands;
  panel.list.replaceChildren(...shown.map((command, i) => row(terminal, command, i === terminal.sel)));
  panel.list.querySelector('.lit')?.scrollIntoView({ block: 'nearest' });
}

export function complete(terminal: Terminal): boolean {
  const { cands, sel, panel } = terminal;
  const { word, more } = read(panel.field.value);
  const command = cands[sel] ?? cands[0];
  // False tells _enter to run the line. "/no" is completed first, but "/noclip" in full, with the
  // highlight on top, runs at once. If the arrows moved the highlight to another row, that one is
  // completed instead.
  if (more || !command || (command === terminal._find(word) && sel === 0)) return false;
  choose(terminal, command);
  return true;
}

function choose(terminal: Terminal, { name, kind }: TerminalCommand): void {
  terminal.sel = 0;
  // The space makes read() report `more`, so the next Enter runs the line instead of completing it
  // again. Commands of kind "act" go without, as they take no argument.
  terminal._write(`/${name}${kind === 'act' ? '' : ' '}`);
}

/** The command's word, and whether a space follows it. */
function read(line: string): { word: string; more: boolean } {
  const [first] = line.trimStart().split(/\s/, 1);
  // Leading spaces are trimmed first and do not count as the space after the word: " /NoClip "
  // gives "noclip" with `more` true, " /no" gives "no" with `more` false.
  return { word: first.replace(/^\//, '').toLowerCase(), more: /\s/.test(line.trimStart()) };
}

function fitting(cmds: readonly TerminalCommand[], word: string): TerminalCommand[] {
  if (!word) return cmds.filter(({ starter }) => starter);
  const found = cmds.filter(({ name }) => name.startsWith(word));
  // An exact name comes first, even if longer names begin with it, so that complete() can see it
  // is finished. The sort is stable and works on the filtered copy; the rest keep the order of
  // `cmds`.
  return found.sort((a, b) => Number(b.name === word) - Number(a.name === word));
}

function row(terminal: Terminal, command: TerminalCommand, lit: boolean): HTMLElement {
  const el = element('div', lit ? 'lit' : '');
  el.append(element('b', '', `/${command.name} ${hint(command)}`), details(command));
  el.addEventListener('mousedown', (event) => {
    event.preventDefault(); // the field keeps the focus
    // A press only fills in the line; running it takes another step. The rows are rebuilt
    // meanwhile, this one included.
    choose(terminal, command);
  });
  return el;
}

function details(command: TerminalCommand): string {
  const words = [t(`term.d.${command.name}`)];
  if (command.kind !== 'act') words.push(`${t('term.now')} ${display(command.get())}`);
  if (command.kind === 'num' || command.kind === 'pick') {
    words.push(`${t('term.def')} ${display(command.def)}`);
  }
  return GAP + words.join(GAP);
}

/** What may follow its name. */
export function hint(command: TerminalCommand): string {
  if (command.name === 'hpset') return '[Number]';
  if (command.kind === 'bool') return '[true/false]';
  if (command.kind === 'num') return `[${command.min}~${command.max}]`;
  if (command.kind === 'pick') return `[${command.opts.join('/')}]`;
  return command.kind === 'daily' ? '[true/false/Number]' : '';
}

/**
 * For showing only: 0.333 reads "0.33" and 5 stays "5", while the setting keeps its full value.
 */
export function display(value: boolean | number | string): string {
  return typeof value === 'number' && !Number.isInteger(value) ? value.toFixed(2) : String(value);
}
