// presses.ts: turns what fingers do into keys and mouse buttons that stay down long enough for the game to notice.

import type { Input } from '../../core/input';

const MIN_HOLD = 70; // ms
const TAP = 60; // ms

interface Due {
  readonly at: number; // ms
  readonly frame: number; // that has seen the press
  run(): void;
}

export class Presses {
  private frame = 0;
  private readonly downs = new Map<string, { at: number; frame: number }>();
  private due: Due[] = [];

  constructor(private readonly input: Input) {}

  /** Once a frame. What is due happens between two frames, or nobody would see the release. */
  update(): void {
    this.frame++;
    const now = performance.now();
    const ready = this.due.filter(({ at, frame }) => now >= at && this.frame > frame);
    if (ready.length === 0) return;
    this.due = this.due.filter((one) => !ready.includes(one));
    setTimeout(() => {
      for (const { run } of ready) run();
    }, 0);
  }

  /** A button that acts while it is held. */
  hold(key: string, down: boolean, act: (down: boolean) => void): void {
    if (down) {
      this.downs.set(key, { at: performance.now(), frame: this.frame });
      act(true);
      return;
    }
    const since = this.downs.get(key);
    this.downs.delete(key);
    const seen = !since || (performance.now() - since.at >= MIN_HOLD && this.frame > since.frame);
    if (seen) act(false);
    else this.due.push({ at: since.at + MIN_HOLD, frame: since.frame, run: () => act(false) });
  }

  /** `shift`: with it held; `after` puts Shift back as the stick wants it. */
  tap(code: string, shift = false, after: () => void = () => {}): void {
    if (shift) this.input.vkey('ShiftLeft', true);
    this.input.vkey(code, true);
    this.later(TAP, () => {
      this.input.vkey(code, false);
      if (!shift) return;
      this.input.vkey('ShiftLeft', false);
      after();
    });
  }

  click(button: number): void {
    this.input.vmouse(button, true);
    this.later(MIN_HOLD, () => this.input.vmouse(button, false));
  }

  /** Nothing is due any more. */
  clear(): void {
    for (const { run } of this.due) run();
    this.due = [];
    this.downs.clear();
  }

  private later(ms: number, run: () => void): void {
    this.due.push({ at: performance.now() + ms, frame: this.frame, run });
  }
}
