// keys.ts: keys that mean the same wherever the player goes: on foot, on a ladder, in the air.

import type { Input } from '../core/input';

/** 1 forwards, -1 backwards, 0 for neither or both. */
export const ahead = (input: Input): number => Number(input.down('KeyW')) - Number(input.down('KeyS'));

/** 1 to the right, -1 to the left. */
export const aside = (input: Input): number => Number(input.down('KeyD')) - Number(input.down('KeyA'));

export const shiftDown = (input: Input): boolean => input.down('ShiftLeft') || input.down('ShiftRight');
