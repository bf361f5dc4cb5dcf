/*
 * Pushes people over, lets them come to rest and has hands roll them onto back or belly, at two
 * frame rates. Each frame asks rollOver for the side that should look up, and the physics steps of
 * the same game do the turning. Afterwards the test checks how far, how fast and how gently the
 * body went.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import { randomizer } from '../../core/random';
import type { Human } from '../human/human';
import { addMind, mindHub } from '../mind/trial';
import { P } from '../skeleton/particles';
import { rollOver } from './roll-over';
import { play } from './trial';

const STATES: readonly ((h: Human) => void)[] = [
  () => {},
  (h) => h.setState('unconscious'),
  (h) => h.phys.kill('brain'),
];

/** Somebody who was pushed over, each time differently: a man or a woman, small or tall, alive or not. */
function fallen(n: number, push: number): Human {
  // Seeded with n, so every fall differs from the others but is the same in each run.
  const random = randomizer(n);
  vi.spyOn(Math, 'random').mockImplementation(random);
  const game = mindHub([]);
  const { h } = addMind(game, { outfit: { female: n % 2 === 1, scale: [0.94, 1, 1.1][n % 3] } });
  h.script = () => true;
  h.setState('fallen');
  // Longer than the test lasts, so nobody gets up under the hands.
  h.getupWait = 99;
  h.rag.impulse(P.CHEST, 50 * (random() - 0.5), 0, push * (0.7 + 0.6 * random()), 1 / 120);
  play(game, 2.5);
  // With sex from n % 2, size from n % 3 and state from here, the 18 falls meet each combination
  // once.
  STATES[Math.floor(n / 3) % 3](h);
  play(game, 1);
  return h;
}

test.each([
  { onto: 'his back', push: 80, up: 1, frame: 1 / 60 },
  { onto: 'his back', push: 80, up: 1, frame: 1 / 20 },
  { onto: 'his belly', push: -40, up: -1, frame: 1 / 60 },
])('hands roll somebody onto $onto, and never lift or throw him ($frame s)', ({ push, up, frame }) => {
  const side = new Vector3();
  for (let n = 0; n < 18; n++) {
    const h = fallen(n, push);
    const { x, frames } = h.rag;
    // Takes the third axis of the chest bone, where the breast looks. A length of -1 turns it
    // round, so for the belly it is the back that has to look up. It writes into `side`, which
    // rollOver gets below.
    const look = () => side.fromArray(frames, 16 * h.def.CHEST_BONE + 8).setLength(up);
    const middle = () => (x[3 * P.PELVIS + 1] + x[3 * P.SPINE + 1] + x[3 * P.CHEST + 1]) / 3;
    const before = { y: middle(), x: x[0], z: x[2] };
    let highest = 0;
    let lasts = 0; // s until officers and medics are content
    let isLeft = false;
    play(
      h.game,
      3,
      (t) => {
        // Once the side is this far up the hands stay away for good; the rest of the 3 s shows
        // whether the body rolls back.
        if (look().y > 0.9) isLeft = true;
        if (look().y > 0.8) lasts ||= t;
        if (!isLeft) rollOver(h, side);
        highest = Math.max(highest, middle() - before.y);
      },
      frame,
    );
    const what = `fall ${n}`;
    expect(look().y, what).toBeGreaterThan(0.5);
    expect(lasts, what).toBeGreaterThan(0);
    expect(lasts, what).toBeLessThan(2.5);
    expect(highest, what).toBeLessThan(0.25); // m: half its width, and an arm that it rolls over
    expect(Math.hypot(x[0] - before.x, x[2] - before.z), what).toBeLessThan(0.6);
  }
});
