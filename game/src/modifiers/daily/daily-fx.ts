// daily-fx.ts: every day another rule is bent, for whoever wants it. The effect is a command of the terminal, which is
// given while play runs and taken back when the player or midnight ends it.

import { store, stored } from '../../core/stored';
import type { Game } from '../../game';
import type { Amount, TerminalCommand } from '../../ui/terminal/commands';
import { networkTime } from './network-time';
import { dayOf, pickDay } from './pick';
import type { DailyEffect, Value } from './pool';

const CHOICE = 'quv.dailyfx';
const CHECKS = 600; // s between two looks at the date

export interface DailyOptions {
  /** Play runs. */
  canApply: () => boolean;
  /** For programs, which ask no network: a day's number, or null for none. */
  day?: number | null;
}

/** The key of a text. */
export interface DailyAnswer {
  key: string;
  error: boolean;
}

export class DailyFx {
  state: 'loading' | 'ok' | 'offline' = 'loading'; // of the date
  on = stored(CHOICE) === '1'; // the player's choice
  day = 0;
  fx: DailyEffect | null = null; // the day's, once the date is known
  val: number | null = null; // which the player chose
  private applied: { cmd: string; prev: Value } | null = null;
  private checkT = CHECKS; // s
  private readonly listeners: (() => void)[] = [];

  constructor(
    private readonly game: Game,
    private readonly options: DailyOptions,
  ) {
    const { day } = options;
    if (day === undefined) void this.fetch();
    else if (day === null) this.state = 'offline';
    else this.setDay(day);
  }

  /** Of anything that a panel shows. */
  onChange(listener: () => void): void {
    this.listeners.push(listener);
  }

  /** Asks for the date. */
  async fetch(): Promise<void> {
    this.state = 'loading';
    this.changed();
    const time = await networkTime();
    if (time !== null) {
      this.setDay(dayOf(time));
      return;
    }
    this.state = 'offline';
    this.changed();
  }

  /** Null: today's effect takes no number. */
  get numRange(): readonly [min: number, max: number] | null {
    const command = this.command(this.fx?.cmd);
    return command?.kind === 'num' ? rangeOf(command, this.fx?.v) : null;
  }

  setOn(on: boolean): DailyAnswer {
    if (this.state !== 'ok') return this.refusal();
    this.on = on;
    store(CHOICE, on ? '1' : '0');
    if (!on) this.takeOff();
    this.changed();
    if (!on) return { key: 'dfx.off', error: false };
    return { key: this.options.canApply() ? 'dfx.onNow' : 'dfx.onLater', error: false };
  }

  setValue(value: number): DailyAnswer {
    if (this.state !== 'ok') return this.refusal();
    const range = this.numRange;
    if (!range) return { key: 'dfx.nonum', error: true };
    this.val = Math.min(range[1], Math.max(range[0], value));
    this.takeOff(); // the next frame gives it the new value
    return this.setOn(true);
  }

  /** Once a frame, on real time, also behind menus. */
  update(dt: number): void {
    if (this.state !== 'ok') return;
    if (this.on && !this.applied && this.options.canApply()) this.apply();
    if (this.options.day !== undefined) return;
    this.checkT -= dt;
    if (this.checkT > 0) return;
    this.checkT = CHECKS;
    void this.checkDate();
  }

  private async checkDate(): Promise<void> {
    const time = await networkTime();
    if (time === null || dayOf(time) === this.day) return;
    this.takeOff();
    this.val = null;
    this.setDay(dayOf(time));
  }

  private setDay(day: number): void {
    this.day = day;
    this.fx = pickDay(day);
    this.state = 'ok';
    this.changed();
  }

  private refusal(): DailyAnswer {
    return { key: this.state === 'loading' ? 'dfx.loading' : 'dfx.offline', error: true };
  }

  private apply(): void {
    const command = this.command(this.fx?.cmd);
    if (!this.fx || !command || !('set' in command)) return;
    this.applied = { cmd: command.name, prev: command.get() };
    give(command, command.kind === 'num' && this.val !== null ? this.val : this.fx.v);
    this.changed();
  }

  private takeOff(): void {
    const { applied } = this;
    if (!applied) return;
    this.applied = null;
    give(this.command(applied.cmd), applied.prev);
    this.changed();
  }

  private command(name: string | undefined): TerminalCommand | undefined {
    return this.game.terminal?.cmds.find((command) => command.name === name);
  }

  private changed(): void {
    for (const listener of this.listeners) listener();
  }
}

/** Wide enough for the effect's own value. */
const rangeOf = ({ min, max }: Amount, v?: Value): readonly [number, number] => [
  min,
  typeof v === 'number' ? Math.max(max, v) : max,
];

function give(command: TerminalCommand | undefined, value: Value): void {
  if (command?.kind === 'bool' && typeof value === 'boolean') command.set(value);
  else if (command?.kind === 'num' && typeof value === 'number') command.set(value);
  else if (command?.kind === 'pick' && typeof value === 'string') command.set(value);
}
