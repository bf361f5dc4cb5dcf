// trial.ts: keys and mouse buttons for tests, on the input that the game itself reads.

import { Input } from './input';

type Held = string | number; // a key's code, "KeyR", or a mouse button: 0 left, 2 right

export class TrialInput extends Input {
  private held: readonly Held[] = [];

  constructor() {
    super({} as HTMLCanvasElement); // without a page it never touches the canvas
  }

  /** Begins a frame in which these are held, and nothing else. What was held before has not just gone down. */
  hold(...held: Held[]): this {
    this.endFrame();
    for (const one of this.held) if (!held.includes(one)) this.set(one, false);
    for (const one of held) this.set(one, true);
    this.held = held;
    return this;
  }

  /** Begins a frame in which all of these have just gone down. */
  press(...held: Held[]): this {
    return this.hold().hold(...held);
  }

  private set(one: Held, down: boolean): void {
    if (typeof one === 'string') this.vkey(one, down);
    else this.vmouse(one, down);
  }
}
