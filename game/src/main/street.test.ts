/*
 * Both tests play one game, opened once on the traffic map, so the second begins where the first
 * has left it.
 */
import { expect, test } from 'vitest';
import { openGame } from './scene';

const { game, play } = await openGame('?test=scenes&npc=0&map=traffic');

test('the player steps onto the pavement, and every car takes stains', () => {
  play('player -10,-16,-90; key KeyW 1.2; wait 2');
  expect(game.player.position.y).toBeCloseTo(0.14);
  for (const { mover } of game.cars) expect(mover.blood).toBeTruthy();
});

test('the patrol car drives off along the road', () => {
  const [patrol] = game.cars;
  game.enterCar(patrol);
  // Kept as a number, since the position may change in place.
  const z = patrol.pos.z;
  play('wait 0.5; key KeyS 2; wait 2');
  expect(patrol.pos.z).toBeLessThan(z - 3);
});
