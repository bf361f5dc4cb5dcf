/*
 * Checks what a standing person's mind decides: to flee, rest, surrender, stagger, fall or slump
 * against a wall. The table tests set state, fear and threat by hand and run one frame of
 * _standing, which settles balance first, then aim, weakness and fear. The others let the game
 * run, because their outcome builds up over time. Distances and fears sit on either side of the
 * limits in standing.ts.
 */
import { Vector3 } from 'three';
import { expect, test, vi } from 'vitest';
import type { HumanState } from '../human/states';
import { addMind, live, mindHub, standPlayer } from './trial';

const frame = 1 / 60;

// People run above fear 0.5 from a threat within 30 m. On the way to a chair the later alert rule
// overrides that, even at fear 0.7. Stamina 0.05 is under the 0.13 that stops a runner, but he
// rests only if the threat is unseen or more than 14 m off.
test.each<{ from: HumanState; fear: number; at: number; to: HumanState; stamina?: number }>([
  { from: 'calm', fear: 0.6, at: 10, to: 'flee' },
  { from: 'calm', fear: 0.6, at: 40, to: 'calm' },
  { from: 'calm', fear: 0.4, at: 10, to: 'calm' },
  { from: 'alert', fear: 0.6, at: 10, to: 'flee' },
  { from: 'tochair', fear: 0.3, at: 10, to: 'alert' },
  { from: 'tochair', fear: 0.7, at: 10, to: 'alert' },
  { from: 'flee', fear: 0.7, at: 20, stamina: 0.05, to: 'recover' },
  { from: 'flee', fear: 0.7, at: 10, stamina: 0.05, to: 'flee' },
  { from: 'recover', fear: 0.7, at: 20, stamina: 0.2, to: 'recover' },
  { from: 'recover', fear: 0.7, at: 10, stamina: 0.2, to: 'flee' },
])('$from with fear $fear and the threat $at m away: $to', ({ from, fear, at, stamina = 1, to }) => {
  const { h, b } = addMind(mindHub([]));
  live(h.game, 0.1);
  h.state = from;
  b.threat.set(0, 0, at);
  b.knowsThreat = true;
  b.alertT = 5;
  b.fear = fear;
  b.stamina = stamina;
  b._standing(frame);
  expect(h.state).toBe(to);
});

interface Aim {
  what: string;
  at: number;
  state?: HumanState;
  turned?: number;
  hit?: boolean;
  to?: HumanState;
}

// At 7 m the gun is noticed, since aim counts up to 10 m, but somebody in flight gives up only
// within 6 m. A hit in the last 6 s rules out surrender altogether.
test.each<Aim>([
  { what: 'raises its hands', at: 5 },
  { what: 'runs on when it is far away', state: 'flee', at: 7, to: 'flee' },
  { what: 'gives up while running', state: 'flee', at: 5 },
  { what: 'does not notice a gun at its back', at: 5, turned: Math.PI, to: 'calm' },
  { what: 'is too hurt to think of it', at: 5, hit: true, to: 'calm' },
])('a person who is aimed at $what', ({ at, state = 'calm', turned = 0, hit, to = 'surrender' }) => {
  const game = mindHub([]);
  standPlayer(game, 0, at, { x: 0, z: 0 });
  const { h, b } = addMind(game, { heading: turned });
  live(game, 0.4);
  h.state = state;
  if (hit) h.lastHitT = h.time;
  game.player.aimTarget = h;
  game.player.ads = true;
  b._standing(frame);
  expect(h.state).toBe(to);
});

// The callback renews fear, goal and threat in each frame until the first stop, so neither calm
// nor arrival can end the run. The threat stays 16 m behind, past the 14 m at which a spent runner
// dares to rest.
test('who has run himself out stops to catch his breath, and only then', () => {
  const game = mindHub([]);
  const { h, b } = addMind(game);
  b.fear = 0.9;
  b.knowsThreat = true;
  h.setState('flee');
  let stops = 0; // s
  live(game, 60, (t) => {
    if (h.state === 'recover') stops ||= t;
    if (stops > 0) return;
    const { x, z } = h.loco.root;
    const a = Math.atan2(x, z) + 0.7; // round and round, 16 m ahead of what it fears
    b.dest.set(20 * Math.sin(a), 0, 20 * Math.cos(a));
    Object.assign(b, { fear: 0.9, calmT: 0, hasDest: true, repath: 4 });
    b.threat.set(x - 16 * Math.sin(h.loco.heading), 0, z - 16 * Math.cos(h.loco.heading));
  });
  // Also fails if he never stops, as stops then stays 0. At fitness 1 a sprint from full stamina
  // down to 0.13 takes 0.87 / 0.055 = 15.8 s.
  expect(stops).toBeGreaterThan(15);
});

// Lowering the sights is enough to end the aim, although aimTarget still names him.
test('hands come down a while after the gun does', () => {
  const game = mindHub([]);
  standPlayer(game, 0, 5, { x: 0, z: 0 });
  const { h } = addMind(game);
  live(game, 0.4);
  game.player.aimTarget = h;
  game.player.ads = true;
  live(game, 2);
  expect(h.state).toBe('surrender');
  expect(h.loco.armMode[0]).toBe('surrender');
  game.player.ads = false;
  live(game, 1);
  expect(h.state).toBe('surrender');
  live(game, 0.5);
  expect(h.state).not.toBe('surrender');
});

test('a push is caught with a few quick steps, a hard one throws the body', () => {
  const push = (v: number) => {
    const game = mindHub([]);
    const { h } = addMind(game);
    live(game, 1);
    h.loco.rPushZ.v = v;
    let fell = false;
    live(game, 1.5, () => {
      fell ||= h.state === 'fallen';
    });
    return fell;
  };
  // Repeated because trips and failed staggers are drawn by chance. A push of 1 is below THROWN;
  // 3.5 is above STAGGERS, so no step is tried and fallAcc jumps past its limit at once.
  const falls = (v: number) => Array.from({ length: 8 }, () => push(v)).filter(Boolean).length;
  expect(falls(1)).toBe(0);
  expect(falls(3.5)).toBe(8);
});

// The 0.2 s must outlast the 0.12 s that a fall takes to build up, yet stay below 0.25 s, the
// shortest stagger that can fail. A tilt of 1.1 gets steps that reset fallAcc; 1.4 is over LYING
// and gets none.
test('who leans far over catches himself with steps, who lies on something does not', () => {
  const leans = (tilt: number) => {
    const { h } = addMind(mindHub([]));
    live(h.game, 0.5);
    vi.spyOn(h, 'torsoTilt').mockReturnValue(tilt);
    live(h.game, 0.2);
    return h.state;
  };
  expect([1.1, 1.4].map(leans)).toEqual(['calm', 'fallen']);
});

// 0.66 of the blood is just under the 0.68 that counts as spent, and the wall 3 m away is within
// the 4 m he will go. The normal points back at him.
test('who has lost much blood looks for a wall', () => {
  const game = mindHub([[0, 1.5, 3, 6, 3, 0.2]]);
  const { h, b } = addMind(game);
  live(game, 0.3);
  h.phys.blood = 0.66 * h.phys.volume;
  b._standing(frame);
  expect(h.state).toBe('slump');
  expect(b.slumpN.distanceTo(new Vector3(0, 0, -1))).toBeLessThan(0.01);
});
