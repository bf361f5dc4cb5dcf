// The whole game plays: what each part of it must do for somebody who walks, shoots, drives and heals.

import { expect, test } from 'vitest';
import { openGame } from './scene';

const { game, play, heard, press, screen } = await openGame();

test('the AK: a man 6 m away bleeds, the other runs, a case lies there, R fills the magazine', () => {
  play('player 0,-9,0,-4; tool ak; person 0,-3; person 3,-3; wait 0.6; click 0.05; wait 2');
  const [hit, other] = game.creatures;
  expect(hit.phys.blood).toBeLessThan(4998); // ml
  expect(other.state).toBe('flee');
  expect(game.effects.cases.count).toBe(1);
  expect([...heard]).toEqual(expect.arrayContaining(['gunshot', 'bodyHit', 'tink 762']));
  expect(screen()).toMatch(/AK Rifle 29 +\/ 30/);
  play('key KeyR; wait 3');
  expect(screen()).toMatch(/AK Rifle 30 +\/ 30/);
});

test('settings: a switch reaches the game, and "Defaults" takes it back', () => {
  play('menu settings');
  press('Off', 'Shadows');
  expect(game.world.sun.castShadow).toBe(false);
  press('Defaults');
  expect(game.world.sun.castShadow).toBe(true);
});
