// run.ts: reads a line, carries it out and says what came of it.

import { t } from '../../core/text';
import type { TerminalCommand } from './commands';
import { answerDaily } from './daily';
import { display, hint } from './suggestions';
import type { Answer, Terminal } from './terminal';

const REMEMBERS = 30; // lines
/**
 * padEnd never cuts: a name and hint longer than this push their description to the right.
 */
const COLUMN = 32; // letters of the list of all commands before what they do
const ON = ['true', 'on', '1'];
const OFF = ['false', 'off', '0'];

/**
 * The field is emptied last, through _write, which also renews the suggestions. A blank line does
 * nothing but that. Browsing ends first, so the next arrow key starts from the newest line again.
 */
export function run(terminal: Terminal): void {
  const line = terminal.panel.field.value.trim();
  terminal.browsing = null;
  if (line) {
    remember(terminal.hist, line);
    terminal._log(`> ${line}`, 'dim');
    // Only the first two words count: "/noclip 0 1" gives "noclip" and "0". A lone "/" gives an
    // empty word, which is answered as unknown. The word keeps its case for that answer and is
    // lowered only for the search.
    const [word, argument] = line.replace(/^\//, '').split(/\s+/);
    const command = terminal._find(word.toLowerCase());
    tell(
      terminal,
      command ? answer(terminal, command, argument?.toLowerCase()) : failure('term.unknown', word),
    );
    const { debugMenu } = terminal.game;
    if (debugMenu?.open) debugMenu.rebuild(); // it may show what was switched
  }
  terminal._write('');
}

/** One line for each of them. */
export function list(cmds: readonly TerminalCommand[]): string {
  return cmds
    .map((command) => `${`/${command.name} ${hint(command)}`.padEnd(COLUMN)} ${t(`term.d.${command.name}`)}`)
    .join('\n');
}

function tell(terminal: Terminal, { text, error, about }: Answer): void {
  terminal._log(text, error ? 'error' : '');
  if (about) terminal._log(about, 'dim');
}

/**
 * The detail goes in through a function because replace would read signs such as $& in a plain
 * string as patterns, and the detail may be what somebody typed.
 */
const failure = (key: string, detail = ''): Answer => ({
  text: t(key).replace('%s', () => detail),
  error: true,
});

/**
 * Only a repeat of the newest line is left out. At most one line is added per call, so a single
 * shift keeps the limit.
 */
function remember(hist: string[], line: string): void {
  if (line !== hist.at(-1)) hist.push(line);
  if (hist.length > REMEMBERS) hist.shift();
}

function answer({ game }: Terminal, command: TerminalCommand, argument: string | undefined): Answer {
  if (command.kind === 'act') return command.run();
  if (command.kind === 'daily')
    return game.daily ? answerDaily(game.daily, argument) : failure('dfx.loading');
  // A missing argument means the default for numbers and picks, but a switch toggles instead and
  // gets no note.
  const byDefault = argument === undefined && command.kind !== 'bool' ? 'term.reset' : '';
  if (command.kind === 'pick') {
    const word = argument ?? command.def;
    if (!command.opts.includes(word)) return failure('term.badpick', command.opts.join(' / '));
    command.set(word);
    return result(command.name, word, byDefault);
  }
  if (command.kind === 'bool') {
    const on = argument === undefined ? !command.get() : ON.includes(argument);
    // "maybe" is in neither list and is refused before anything is set; "off" also makes `on`
    // false, but passes.
    if (argument !== undefined && !on && !OFF.includes(argument)) return failure('term.badbool');
    command.set(on);
    return result(command.name, on);
  }
  const asked = argument === undefined ? command.def : Number(argument);
  if (!Number.isFinite(asked)) return failure('term.badnum');
  // With a maximum of 5, asking for 9 sets 5, and the difference from `asked` brings the note
  // about the range. NaN has to be refused before this, since Math.min and Math.max would pass it
  // on.
  const value = Math.min(command.max, Math.max(command.min, asked));
  command.set(value);
  return result(command.name, value, value === asked ? byDefault : 'term.clamp');
}

const result = (name: string, value: boolean | number | string, note = ''): Answer => ({
  text: `${name} = ${display(value)}${note && `  ${t(note)}`}`,
});
