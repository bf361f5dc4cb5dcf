// trial.ts: a motorbike in a game without a page, for tests and benches.

import type { TrialBox } from '../../body/ragdoll/trial';
import { addCar, roadHub } from '../trial';
import { Moto } from './moto';

/** With the player on it, unless `ridden` is false. */
export function bike(boxes: readonly TrialBox[] = [], ridden = true): Moto {
  const game = roadHub(boxes);
  const moto = addCar(game, 'moto');
  if (!(moto instanceof Moto)) throw new Error('That is no motorbike.');
  game.exitCar = () => {
    if (game.player.vehicle) game.player.vehicle.driver = null;
    game.player.vehicle = null;
  };
  if (ridden) {
    game.player.vehicle = moto;
    moto.driver = game.player;
  }
  return moto;
}
