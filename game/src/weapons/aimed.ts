// aimed.ts: whether the player means to aim, also while the gun can't: in the middle of a reload, for one.

import type { Input } from '../core/input';
import type { Game } from '../game';
import { AIMED } from './tools';

/** The right button is held with a gun in hand: Q and E are there to lean, whether the gun is up already or not. */
export const leansByKeys = ({ guns, tool }: Game, input: Input): boolean =>
  input.mouseDown(2) && (guns.has(tool) || AIMED.has(tool));
