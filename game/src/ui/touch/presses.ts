// presses.ts: turns what fingers do into keys and mouse buttons that stay down long enough for the game to notice.

import type { Input } from '../../core/input';

const MIN_HOLD = 70; // ms
const TAP = 60; // ms

/** A release that is still to come. */
interface Due {
  readonly key: string;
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
    const ripe = ({ at, frame }: Due) => performance.now() >= at && this.frame > frame;
    if (this.due.some(ripe)) setTimeout(() => this.release(ripe), 0);
  }

  /** A button that acts while it is held. */
  hold(key: string, down: boolean, act: (down: boolean) => void): void {
    if (down) {
      this.releaseNow(key);
      this.downs.set(key, { at: performance.now(), frame: this.frame });
      act(true);
      return;
    }
    const since = this.downs.get(key);
    this.downs.delete(key);
    const seen = !since || (performance.now() - since.at >= MIN_HOLD && this.frame > since.frame);
    if (seen) act(false);
    else this.due.push({ key, at: since.at + MIN_HOLD, frame: since.frame, run: () => act(false) });
  }

  /** `shift`: with it held; `after` puts Shift back as the stick wants it. */
  tap(code: string, shift = false, after: () => void = () => {}): void {
    this.releaseNow(code);
    if (shift) this.input.vkey('ShiftLeft', true);
    this.input.vkey(code, true);
    this.later(code, TAP, () => {
      this.input.vkey(code, false);
      if (!shift) return;
      this.input.vkey('ShiftLeft', false);
      after();
    });
  }

  click(button: number): void {
    const key = `mouse${button}`;
    this.releaseNow(key);
    this.input.vmouse(button, true);
    this.later(key, MIN_HOLD, () => this.input.vmouse(button, false));
  }

  /** Nothing is due any more. */
  clear(): void {
    this.release(() => true);
    this.downs.clear();
  }

  /** A second press that comes before the first has ended would not be one. */
  private releaseNow(key: string): void {
    this.release((one) => one.key === key);
  }

  private release(which: (one: Due) => boolean): void {
    const ready = this.due.filter(which);
    this.due = this.due.filter((one) => !ready.includes(one));
    for (const { run } of ready) run();
  }

  private later(key: string, ms: number, run: () => void): void {
    this.due.push({ key, at: performance.now() + ms, frame: this.frame, run });
  }
}
