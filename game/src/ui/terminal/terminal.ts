// terminal.ts: a line for commands over the running game. The backquote key opens it.

import type { PerspectiveCamera } from 'three';
import type { Input } from '../../core/input';
import { t } from '../../core/text';
import type { Game } from '../../game';
import { commands, type TerminalCommand } from './commands';
import { CreatureBoxes } from './creature-boxes';
import { DancingCars } from './dancing-cars';
import { fieldKey, fieldText, pageKey } from './keys';
import { buildPanel, writeFrame } from './panel';
import { list, run } from './run';
import { complete, suggest } from './suggestions';

export interface TerminalOptions {
  input: Input;
  /** The camera that draws. */
  getCam: () => PerspectiveCamera;
  /** Whether the backquote key may open it. */
  canOpen: () => boolean;
  onChange: () => void;
}

/** Lines for the log. */
export interface Answer {
  text: string;
  error?: boolean;
  about?: string; // in grey, below
}

const ENTRIES = 120; // of the log
const ALIAS = new Map([['mirro', 'mirror']]);

/** Built once. Closed, with neither dance nor boxes on, it costs nothing. */
export class Terminal {
  open = false;
  readonly cmds: readonly TerminalCommand[];
  readonly hist: string[] = []; // lines that were run, the oldest first
  browsing: number | null = null; // the line of `hist` that the field shows
  cands: TerminalCommand[] = []; // offered now
  sel = 0; // the highlighted one
  wasLocked = false; // play had the pointer when it opened
  readonly panel = buildPanel(this);
  readonly cars: DancingCars;
  private readonly boxes: CreatureBoxes;

  constructor(
    readonly game: Game,
    readonly options: TerminalOptions,
  ) {
    this.cmds = commands(this);
    this.cars = new DancingCars(game);
    this.boxes = new CreatureBoxes(game, options.getCam);
    // Before the game's input, which listens on the window, too
    window.addEventListener('keydown', (event) => pageKey(this, event), { capture: true });
    // Whoever clicks on the game wants to play
    options.input.on('lock', () => this.toggle(false));
  }

  toggle(force = !this.open): void {
    if (force === this.open || (force && this.game.backrooms)) return;
    this.open = force;
    this.panel.el.style.display = force ? 'flex' : 'none';
    if (force) this.begin();
    else this.end();
    this.options.onChange();
  }

  /** Once a frame, on real time. */
  update(): void {
    this.boxes.update();
  }

  /** Runs a line as if somebody had typed it. */
  type(line: string): void {
    this.toggle(true);
    this.panel.field.value = line;
    this._run();
  }

  private begin(): void {
    const { input } = this.options;
    const { log, field } = this.panel;
    writeFrame(this.panel, input.virtual);
    if (log.children.length === 0) this._log(t('term.hello'), 'dim');
    this.wasLocked = input.locked;
    input.armed = false; // no key may take the pointer from behind it
    input.releaseLockForMenu();
    this._write('');
    field.focus(); // in the tap itself, or a phone shows no keyboard
  }

  /** Beside the debug menu, and while a car's colour is mixed, the pointer stays as free as it was. */
  private end(): void {
    const { debugMenu, carMods } = this.game;
    this.panel.field.blur();
    if (this.wasLocked || !(debugMenu?.open || carMods?.picking)) this.options.input.requestLock();
  }

  // ---- the line

  /** Replaces the line, and offers what fits it. */
  _write(line: string): void {
    this.panel.field.value = line;
    this._suggest();
  }
  _key(event: KeyboardEvent): void {
    fieldKey(this, event);
  }
  _typed(): void {
    fieldText(this);
  }
  _suggest(): void {
    suggest(this);
  }
  /** True when it changed the line. */
  _complete(): boolean {
    return complete(this);
  }
  _enter(): void {
    if (!this._complete()) this._run();
  }
  _run(): void {
    run(this);
  }

  // ---- commands and answers

  _find(word: string): TerminalCommand | undefined {
    const name = ALIAS.get(word) ?? word;
    return this.cmds.find((command) => command.name === name);
  }
  _help(): Answer {
    return { text: list(this.cmds) };
  }
  _log(text: string, style: 'dim' | 'error' | '' = ''): void {
    const { log } = this.panel;
    const entry = document.createElement('p');
    entry.className = style;
    entry.textContent = text;
    log.append(entry);
    while (log.children.length > ENTRIES) log.children[0].remove();
    log.scrollTop = log.scrollHeight;
  }
}
