// escape.ts: who gets out of a wreck step by step, and how each step is led.

import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import type { Rider } from '../aboard/records';
import type { Car } from '../car';

/** Whether somebody who wants to leave the seat has to fight their way out. Nobody can yet: all leave by their doors. */
export const escapeOK = (_car: Car, _c: Human): boolean => false;

/** Begins it. False: the person stays in the seat for now. */
export const startEscape = (_car: Car, _rider: Rider, _want: HumanState | null): false => false;

/** One physics substep of h s. */
export function escapeStep(_car: Car, _h: number): void {}

export function endEscape(_car: Car, _c: Human): void {}
