// constants.ts: fixed numbers that several stages of the solver share.

export const MAX_ACC = 700; // m/s2, the most that all pulls on one particle add up to
export const D2R = Math.PI / 180;
export const LIMP_K = 0.03; // muscle strength at which a living body's particle counts as limp
export const SLACK = 0.15; // muscle strength up to which weight has its way; who lies awake has 0.1
export const HARD = 15 * D2R; // beyond a range by this much, anatomical limits act with full strength
export const AIRBORNE = 6; // steps without contact after which a body has no footing
export const SETTLED = 24; // steps of slow motion after which a limp body only comes to rest
export const HOLDS = 8; // that can pull at one body: with fewer, a third rope would fling it about
export const PIECES = 16; // the main body and at most 15 cut pieces: sizes the sums over pieces
