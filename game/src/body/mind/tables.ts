// tables.ts: sets of states and stances that several parts of the mind share.

import type { HumanState } from '../human/states';

/** States in the water. */
export { WATER_STATES as WATER } from '../human/states';

/** States that go on as they are while the body is pinned to its place. */
export const PIN_FREE: ReadonlySet<HumanState> = new Set(['fallen', 'getup', 'sitchair', 'sitwall', 'roll']);

/** How to hide, from standing to the deepest crouch: `head` is the top of the head over the ground, m. */
export const LEVELS: readonly { crouch: number; head: number }[] = [
  { crouch: 0, head: 1.72 },
  { crouch: 0.3, head: 1.6 },
  { crouch: 0.62, head: 1.44 },
  { crouch: 0.82, head: 1.22 },
  { crouch: 1, head: 1.02 },
];

/**
 * m, eyes of a threat: the player's. Taken for 7 cm lower, one in five of those who hide stood upright behind a crate
 * with the face in full view.
 */
export const THREAT_EYE = 1.62;

/** States that a dance puts an end to. */
export const TENSE: ReadonlySet<HumanState> = new Set([
  'alert',
  'flee',
  'cower',
  'surrender',
  'hide',
  'recover',
]);
