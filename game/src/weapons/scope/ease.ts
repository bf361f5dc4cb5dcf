// ease.ts: how marks and discs open: fast at first, then slower.

import { clamp01 } from '../../core/maths';

export const ease = (x: number): number => 1 - (1 - clamp01(x)) ** 3;
