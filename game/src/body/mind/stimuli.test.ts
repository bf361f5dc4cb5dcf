/*
 * Gives one stimulus at a time to a person without any boxes around and checks the fear and the
 * state that it leaves. AHEAD lies 6 m before that person, at about head height. Most cases read
 * the result straight after the call, so a person who staggers still counts as calm: the flight
 * comes only with later updates.
 */
import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { Zombie } from '../zombie/record';
import type { Brain } from './brain';
import { addMind, mindHub } from './trial';
import { parkedCar } from './trial-car';

const AHEAD = new Vector3(0, 1.5, 6);

function meetTurned(b: Brain): void {
  // No stimulus is called here: the mind has to notice the turned by itself, which takes an
  // update.
  addMind(b.h.game, { z: 6 }).h.zombie = new Zombie(true);
  b.update(0.01);
}

test.each<[what: string, fear: number, stimulus: (b: Brain) => void, after: number, state: string]>([
  ['a pistol 14 m away', 0, (b) => b.onHeard(AHEAD, 14), 0.18, 'alert'],
  ['a pistol 50 m away', 0, (b) => b.onHeard(AHEAD, 50), 0.01, 'calm'],
  ['a bullet just past the head', 0, (b) => b.onNearMiss(AHEAD, 0), 0.7, 'calm'],
  ['a hit', 0.2, (b) => b.onHit(AHEAD), 1.3, 'calm'],
  ['a second hit', 1.3, (b) => b.onHit(AHEAD), 1.5, 'calm'],
  ['somebody else hit next to it', 0, (b) => b.onWitness(AHEAD, 0), 0.4, 'calm'],
  ['a bump', 0, (b) => b.onShove(0, 1, 2, 'body'), 0.13, 'calm'],
  ['a bump in the middle of a shooting', 0.9, (b) => b.onShove(0, 1, 9, 'body'), 0.9, 'calm'],
  ['a muzzle in the back', 0, (b) => b.onShove(0, 1, 0.05, 'muzzle'), 0.95, 'surrender'],
  ['a load that sways overhead', 0, (b) => b.onOverhead(AHEAD, 8, false), 0.12, 'alert'],
  ['a load that falls', 0, (b) => b.onOverhead(AHEAD, 8, true), 0.6, 'flee'],
  ['a grenade across the room', 0, (b) => b.onDanger(AHEAD, 9, 3), 0.6, 'flee'],
  ['one of the turned 6 m away', 0, meetTurned, 0.85, 'flee'],
  ['a grenade too far away', 0, (b) => b.onDanger(AHEAD, 5, 3), 0, 'calm'],
])('%s', (_what, fear, stimulus, after, state) => {
  const { h, b } = addMind(mindHub([]));
  b.fear = fear;
  stimulus(b);
  // A precision of 1 lets the fear be off by less than 0.05.
  expect(b.fear).toBeCloseTo(after, 1);
  expect(h.state).toBe(state);
});

test('a shot is heard on the way to a chair, but not by who has to sit there', () => {
  for (const duty of [false, true]) {
    const { h, b } = addMind(mindHub([]));
    Object.assign(h, { duty, state: 'tochair' });
    b.onHeard(AHEAD, 19);
    // At 19 m a loudness of 1 brings a fear of 0.5 * exp(-19 / 14) = 0.13, just over the 0.12 from
    // which a person looks up.
    expect(h.state).toBe(duty ? 'tochair' : 'alert');
  }
});

test('a bullet past the head makes people duck away from it', () => {
  const { h, b } = addMind(mindHub([]));
  b.onNearMiss(AHEAD, 0);
  b.update(0.01);
  expect(h.loco.armMode).toEqual(['flinch', 'flinch']);
  expect(h.want.z).toBeLessThan(-0.5); // m/s
});

test('people get used to shots, until one strikes', () => {
  const { b } = addMind(mindHub([]));
  const fright = () => {
    // Cleared each time, so that the returned fear is that of one shot and not a sum.
    b.fear = 0;
    b.onHeard(AHEAD, 14);
    return b.fear;
  };
  const first = fright();
  for (let n = 0; n < 12; n++) fright();
  // Thirteen shots at 0.06 each would make a habit of 0.78; the cap holds it at 0.75, which leaves
  // a quarter of the fear. The hit then cuts the habit to 0.225, so over three quarters come
  // through.
  expect(fright()).toBeCloseTo(first / 4, 2);
  b.onHit(AHEAD);
  expect(fright()).toBeGreaterThan(first / 2);
});

test('who faints hears nothing, and still fears what hits it', () => {
  const { h, b } = addMind(mindHub([]));
  h.phys.conscious = 0.2;
  h.state = 'unconscious';
  b.onHeard(AHEAD, 1);
  expect(b.fear).toBe(0);
  b.onHit(AHEAD);
  expect(b.fear).toBeGreaterThan(1);
  expect(h.state).toBe('unconscious');
});

test('a hit while lying makes nobody stagger', () => {
  const { h, b } = addMind(mindHub([]));
  // Only who stands can stagger, so this one flees within the call itself.
  h.loco.mode = 'sit';
  b.onHit(AHEAD);
  expect(b.shockT).toBe(0);
  expect(h.state).toBe('flee');
});

test('from a hooting car people step aside, each to the side it stands on', () => {
  const game = mindHub([]);
  const car = parkedCar(0, -10);
  for (const x of [0.6, -0.6, 0]) {
    const { h, b } = addMind(game, { x });
    b.onHorn(car, 8, x, true);
    expect(h.state).toBe('flee');
    expect(b.danger.z).toBeCloseTo(0);
    const awayFromAxis = Math.sign(x - b.danger.x);
    // On the axis itself there is no nearer side, and the id decides.
    expect(awayFromAxis).toBe(Math.sign(x) || (h.id % 2 ? 1 : -1));
  }
});
