// aimed.ts: what the right button does with a gun: it comes to the eye, and the player may lean.

import type { Input } from '../core/input';
import { approach } from '../core/maths';
import type { Game } from '../game';
import type { Player } from '../player/player';
import { AIMED } from './tools';

/** Up to the eye at `rate`, 1/s, and down again while its player runs or `busy` hands work on it. Whether it goes up. */
export function raise(
  player: Pick<Player, 'ads' | 'adsBlend' | 'sprinting'>,
  input: Input,
  busy: boolean,
  rate: number,
  dt: number,
): boolean {
  player.ads = input.mouseDown(2) && !player.sprinting && !busy;
  player.adsBlend += (Number(player.ads) - player.adsBlend) * approach(rate, dt);
  return player.ads;
}

/** The right button is held with a gun in hand: Q and E are there to lean, whether the gun is up already or not. */
export const leansByKeys = ({ guns, tool }: Game, input: Input): boolean =>
  input.mouseDown(2) && (guns.has(tool) || AIMED.has(tool));
