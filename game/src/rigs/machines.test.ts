// The lab's machines, started at their buttons, with people and cars in their way.

import { expect, test, vi } from 'vitest';
import { openGame } from '../main/scene';

/**
 * Opened once while the module loads: all tests here work on this one game and its machines.
 */
const { game, play, heard, screen } = await openGame();
const { windmill, pendulum, train, skeet, cars } = game;
if (!windmill || !pendulum || !train || !skeet) throw new Error('The lab has them all.');
const sedan = cars.find(({ kind }) => kind === 'sedan')!;

test('F starts the windmill: a turn takes 5.7 s, its sails strike both people on the platform, F stops it', () => {
  play('person 37.8,21.83; person 41.6,21.83; player 42.4,24.5,180,-25; wait 0.1');
  for (const c of game.creatures) Object.assign(c, { stayPut: true });
  expect(screen()).toContain('Start the windmill');
  play('key KeyF; wait 8');
  expect(screen()).toContain('Stop the windmill');
  expect([...heard]).toContain('click');
  for (const { lastHitT } of game.creatures) expect(lastHitT).toBeGreaterThan(0);
  // `w` is in rad/s, so this is the time of a whole turn. With 0 digits anything less than 0.5 s
  // from 5.7 passes.
  expect((2 * Math.PI) / windmill.w).toBeCloseTo(5.7, 0);
  const { z } = windmill.rotor.rotation;
  play('wait 0.1');
  expect(windmill.rotor.rotation.z).not.toBe(z); // and is seen to turn
  play('key KeyF; wait 10');
  expect(windmill.blades.every(({ still }) => still)).toBe(true);
});

test('F lets the ball go: it swings through whoever stands there, on and on, and in the end hangs still', () => {
  play('player -28.8,-27.4,180,-25; wait 3');
  expect([pendulum.th, pendulum.ball.still]).toEqual([pendulum.amp, true]);
  // Taken out as a plain number, so it keeps the angle from before the release while the mesh
  // turns on.
  const { x } = pendulum.mesh.rotation;
  play('person -32,-30; key KeyF; wait 1.6');
  const { ball } = pendulum;
  expect(ball.pos.y).toBeCloseTo(1.5, 0);
  expect(Math.abs(ball.vel.z)).toBeGreaterThan(8);
  expect(pendulum.mesh.rotation.x).toBeLessThan(x - 0.5); // and is seen to swing
  play('wait 0.3');
  expect(game.creatures[0].lastHitT).toBeGreaterThan(0);
  // Steps the pendulum alone, without the rest of the game, for 60 s. The peak is taken from the
  // last 10 s, so the height from which it was let go can't pass for a swing that lasts.
  let highest = 0;
  for (let n = 0; n < 60 * 120; n++) {
    pendulum.step(1 / 120);
    if (n > 50 * 120) highest = Math.max(highest, pendulum.th);
  }
  expect(highest).toBeCloseTo(pendulum.amp, 1);
  pendulum.on = false;
  for (let n = 0; n < 180 * 120; n++) pendulum.step(1 / 120);
  expect([pendulum.th, ball.still]).toEqual([0, true]);
});

test('F calls the train: who stands on the rails is struck after 3 s, and after 8 s it is gone', () => {
  play('person 0,36; player 3.5,39.2,0,-30; wait 0.1; key KeyF; wait 2.5');
  expect(screen()).toContain('Train on its way');
  // A time below zero stands for somebody who has not been struck. It is 2.5 s after the key here,
  // and 3.3 s at the next look.
  expect(game.creatures[0].lastHitT).toBeLessThan(0);
  play('wait 0.8');
  expect(game.creatures[0].lastHitT).toBeGreaterThan(0);
  expect([...heard]).toContain('horn');
  // Set up only now, so the last call it knows falls into the 5.2 s that follow, by whose end the
  // rumble must have been turned down to 0.
  const rumble = vi.spyOn(game.audio, 'rumble');
  play('wait 5.2');
  expect(rumble).toHaveBeenLastCalledWith(0);
  expect(train.cars.some(({ mesh, m }) => mesh.visible || m.active)).toBe(false);
});

test.each([
  { machine: 'windmill', at: '40,21.8' },
  { machine: 'ball', at: '-32,-30,90' },
  { machine: 'train', at: '0,36' },
])('a car in the way of the $machine takes the blow', ({ machine, at }) => {
  play(`car sedan ${at}; start ${machine}; wait 6`);
  expect(sedan.crashV).toBeGreaterThan(5);
});

test('F starts the launcher, the board counts targets and those that somebody shot, and F stops it', () => {
  play('player 46.8,8.6,0,-25; wait 0.1; key KeyF; wait 5');
  expect(skeet.shots).toBeGreaterThan(1);
  expect(skeet.hits).toBe(0);
  const [{ h }] = skeet.live;
  // A hit is feigned: the launcher counts a target once its `lastHitT` differs from the one at the
  // launch. The second change must not count again, so `hits` stays at 1.
  h.lastHitT = h.time;
  play('wait 0.1');
  h.lastHitT = h.time;
  play('wait 0.1');
  expect(skeet.hits).toBe(1);
  play('key KeyF; wait 4');
  // Targets still in the air are followed after the stop too, until they are down and removed from
  // the game.
  expect([skeet.on, skeet.live.length, game.creatures.length]).toEqual([false, 0, 0]);
});
