/*
 * Places three people before and behind the player and checks how each look sorts them, with and
 * without a scope as second eye.
 */
import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { play } from '../body/creature/trial';
import { addMind, mindHub, standPlayer } from '../body/mind/trial';
import { secondEyes } from '../fx/second-view';
import { Sniper } from '../weapons/scope/sniper';
import { lookWhoIsSeen } from './who-is-seen';

test('who is far off may take long steps, until a scope brings him near', () => {
  const game = mindHub([]);
  game.sniper = new Sniper(game);
  const [near, far, behind] = [5, 20, -20].map((z) => addMind(game, { z }).h);
  standPlayer(game, 0, 0, { x: 0, z: 5 });
  play(game, 0.1);
  const look = () => {
    lookWhoIsSeen(game);
    // Whoever is out of view keeps both flags, so `unseen` has to be asked first.
    return [near, far, behind].map(({ unseen, distant }) => (unseen ? 'unseen' : distant ? 'far' : 'near'));
  };
  expect(look()).toEqual(['near', 'far', 'unseen']);

  // With 10 degrees the reach is 4 / tan(5°), about 46 m, which takes in the one at 20 m.
  const scope = new PerspectiveCamera(10, 1, 0.1, 200);
  scope.position.copy(game.camera.position);
  scope.lookAt(0, 1, 20);
  secondEyes.add(scope);
  expect(look()).toEqual(['near', 'near', 'unseen']);
  // Each look empties `secondEyes`, so a scope counts only for the frame in which it was added.
  expect(look()).toEqual(['near', 'far', 'unseen']); // put down again
});
