// wheel-notches.ts: turns wheel and trackpad scrolling into notches.

const PIXELS_PER_NOTCH = 90; // at sensitivity 1
const IDLE = 160; // ms: a later event starts a new turn

/**
 * A click of a mouse wheel is one notch whatever it measures, and so is the start of a swipe; the dozens of
 * small events that follow on a trackpad are gathered into one notch for every 90 pixels.
 */
export class WheelNotches {
  private direction = 0;
  private gathered = 0; // px towards the next notch
  private last = Number.NEGATIVE_INFINITY; // ms

  /** Notches for a scroll of `pixels`, positive downwards, at the time `now` in ms: positive for up. */
  turn(pixels: number, now: number, sensitivity: number): number {
    if (pixels === 0) return 0;
    const direction = pixels > 0 ? -1 : 1;
    const fresh = now - this.last > IDLE || direction !== this.direction;
    this.last = now;
    if (fresh) {
      this.direction = direction;
      this.gathered = 0;
      return direction;
    }
    const need = PIXELS_PER_NOTCH / Math.max(0.1, sensitivity || 1);
    this.gathered += Math.abs(pixels);
    const notches = Math.floor(this.gathered / need);
    this.gathered -= notches * need;
    return notches * direction;
  }
}
