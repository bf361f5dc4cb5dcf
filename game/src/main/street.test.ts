import { Vector3 } from 'three';
import { expect, test } from 'vitest';
import { openGame } from './scene';

const { game, play } = await openGame('?test=scenes&npc=0&map=traffic');
const { rootOf } = await import('../body/creature/points');

test('passers-by walk along the street and stay on their feet', () => {
  play('people; wait 1');
  const { creatures } = game;
  const began = creatures.map((c) => rootOf(c, new Vector3()));
  expect(began).toHaveLength(6);
  const walked = began.map(() => 0); // m
  const at = new Vector3();
  for (let s = 0; s < 20; s++) {
    play('wait 1');
    creatures.forEach((c, i) => {
      walked[i] = Math.max(walked[i], rootOf(c, at).distanceTo(began[i]));
      expect(at.y, `person ${i} after ${s} s`).toBeGreaterThan(0.7);
    });
  }
  for (const far of walked) expect(far).toBeGreaterThan(3);
});

test('the player steps onto the pavement, and every car takes stains', () => {
  play('player -10,-16,-90; key KeyW 1.2; wait 2');
  expect(game.player.position.y).toBeCloseTo(0.14);
  for (const { mover } of game.cars) expect(mover.blood).toBeTruthy();
});

test('the patrol car drives off along the road', () => {
  const [patrol] = game.cars;
  game.enterCar(patrol);
  const z = patrol.pos.z;
  play('wait 0.5; key KeyS 2; wait 2');
  expect(patrol.pos.z).toBeLessThan(z - 3);
});
