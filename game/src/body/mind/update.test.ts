/*
 * Checks what the mind's update does to state, goals and fear. Some tests call update directly,
 * for exact single steps; the others let the whole game run for some seconds, where falls and
 * shocks take their time.
 */
import { expect, test } from 'vitest';
import { addMind, live, mindHub } from './trial';

test('people faint early and wake late', () => {
  const { h, b } = addMind(mindHub([]));
  const at = (conscious: number) => {
    h.phys.conscious = conscious;
    b.update(0.01);
    return h.state;
  };
  // The order matters, as each step starts from the state before: 0.4 isn't low enough to faint,
  // yet 0.5 isn't enough to wake.
  expect(at(0.4)).toBe('calm');
  expect(at(0.25)).toBe('unconscious');
  expect(at(0.5)).toBe('unconscious');
  expect(at(0.6)).toBe('fallen');
});

test('a script drives a person on its feet, and leaves falls to the mind', () => {
  const { h, b } = addMind(mindHub([]));
  let driven = 0;
  h.script = () => {
    driven++;
    return true;
  };
  b.fear = 1;
  b.update(0.1);
  expect(driven).toBe(1);
  expect(b.fear).toBe(1); // feels nothing meanwhile
  h.state = 'fallen';
  b.update(0.1);
  expect(driven).toBe(1);
  expect(b.fear).toBeLessThan(1);
});

test('goals last for one frame', () => {
  const { h, b } = addMind(mindHub([]));
  h.script = () => true;
  h.want.set(1, 0, 0);
  h.loco.crouch = 0.8;
  h.loco.armMode[0] = 'surrender';
  b.update(0.01);
  // The script sets nothing, so these values show that the goals were cleared; lastCrouch keeps
  // the old crouch.
  expect(h.want.length()).toBe(0);
  expect(h.loco.crouch).toBe(0);
  expect(h.loco.armMode[0]).toBe('swing');
  expect(b.lastCrouch).toBe(0.8);
});

test('a puppet that falls stays down', () => {
  const game = mindHub([]);
  const { h } = addMind(game);
  h.puppet = true;
  live(game, 1);
  expect(h.state).toBe('calm');
  h.setState('fallen');
  live(game, 12);
  expect(h.state).toBe('fallen');
});

test('a hit makes a person stumble, then run', () => {
  const game = mindHub([]);
  const { h, b } = addMind(game);
  live(game, 0.3);
  b.onHit(game.player.position);
  // The shock lasts 0.25 to 0.75 s, so 0.1 s falls within it and 1.1 s well after it.
  live(game, 0.1);
  expect(h.state).toBe('calm');
  expect(h.loco.armMode).toContain('flinch');
  live(game, 1);
  expect(h.state).toBe('flee');
});

test('a chair is free again once its owner runs', () => {
  const { h, b } = addMind(mindHub([]));
  const seat = { x: 0, y: 0.45, z: 0, fx: 0, fz: 1, by: h };
  b.seat = seat;
  h.state = 'flee';
  b.update(0.01);
  // Both ends have to let go: the chair of its owner, and the mind of the chair.
  expect(seat.by).toBeNull();
  expect(b.seat).toBeNull();
});
