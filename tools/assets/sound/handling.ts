// handling.ts: what hands do with a gun, written down as moves: a part, a moment, how hard.

import type { Random } from '../../../game/src/fx/audio/synthesis/blocks';
import { BLOW, LOSS, struck, type Thing, type Touch } from './modes';
import { lay, rush, silence, uneven } from './noises';

const { steel, plastic, brass } = LOSS;

const PARTS = {
  catch: { low: 2600, high: 12_000, modes: 10, loss: steel, blow: BLOW.steel }, // small levers and pins
  frame: { low: 900, high: 9000, modes: 24, loss: steel, blow: BLOW.steel }, // what everything sits in
  slide: { low: 1300, high: 10_500, modes: 16, loss: 0.016, blow: BLOW.steel }, // bolts and slides
  heavy: { low: 520, high: 7000, modes: 28, tilt: 0.25, loss: 1.4 * steel, blow: 0.00018 }, // long bolts, breeches, pumps
  sheet: { low: 750, high: 7500, modes: 16, loss: 0.028, blow: 0.00016 }, // magazines of steel
  plastic: { low: 420, high: 4800, modes: 12, loss: plastic, blow: BLOW.plastic }, // magazines and grips of plastic
  tube: { low: 190, high: 3800, modes: 24, loss: 0.04, blow: 0.0004, tilt: 0.2 }, // a launcher's
  palm: { low: 110, high: 1300, modes: 7, loss: 0.25, blow: 0.003 }, // a hand that slaps or grips
  round: { low: 3000, high: 11_000, modes: 8, loss: 5 * brass, blow: BLOW.steel }, // a cartridge between fingers
  hull: { low: 700, high: 5200, modes: 9, loss: 0.06, blow: 0.0004 }, // a shotgun's, plastic
} as const satisfies Record<string, Thing>;

/** A knock on a part, or a scrape along it that lasts until `to`. */
export type Move = readonly [part: keyof typeof PARTS, at: number, level: number, to?: number];

const SLEEVE = 0.012; // level of the cloth and skin that are always in it

export function handled(seconds: number, moves: readonly Move[], rnd: Random): Float32Array {
  const out = silence(seconds);
  const touches = new Map<keyof typeof PARTS, Touch[]>();
  for (const [part, at, level, to] of moves) {
    const list = touches.get(part) ?? [];
    touches.set(part, list);
    list.push({ at, level: level * uneven(rnd, 1), to });
  }
  for (const [part, list] of touches) lay(out, struck(seconds, PARTS[part], list, rnd), 0);
  for (const [, at, level, to = at + 0.03] of moves) {
    const hold = to - at;
    rush(out, rnd, {
      at: Math.max(0, at - 0.02),
      rise: 0.02,
      hold,
      fall: 0.02,
      low: 300,
      high: 3800,
      level: SLEEVE + 0.03 * level,
    });
  }
  return out;
}

/** A recipe of moves alone. */
export const hands = (seconds: number, ...moves: readonly Move[]) => ({
  play: (rnd: Random) => handled(seconds, moves, rnd),
});
