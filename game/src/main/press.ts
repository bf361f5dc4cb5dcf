// press.ts: one key, three meanings: a tap, a hold, and a very long hold.

export interface Press {
  t: number; // s held, -1 when up
  held: boolean; // the hold has been told
  egg: boolean; // and the very long one
}

const HOLD = 0.5; // s
const EGG = 10; // s

export const createPress = (): Press => ({ t: -1, held: false, egg: false });

/** Once a frame. A tap is told on release, so that it can still become a hold. */
export function pressI(p: Press, down: boolean, dt: number): 'tap' | 'hold' | 'egg' | null {
  if (!down) {
    const tapped = p.t >= 0 && !p.held;
    p.t = -1;
    return tapped ? 'tap' : null;
  }
  if (p.t < 0) {
    p.t = 0;
    p.held = p.egg = false;
    return null;
  }
  p.t += dt;
  if (!p.held && p.t >= HOLD) {
    p.held = true;
    return 'hold';
  }
  if (!p.egg && p.t >= EGG) {
    p.egg = true;
    return 'egg';
  }
  return null;
}
