// moment.ts: what holds in one step of the flight.

/** One record, filled anew in every step. */
export interface Moment {
  air: number; // kg/m3
  speed: number; // m/s, never so small that a division by it runs away
  wing: number; // N, dynamic pressure on the wings
  most: number; // load factor at which they stall
  right: number; // side stick, -1..1
  back: number; // nose up
  // What whoever flies asks for
  load: number; // load factor
  roll: number; // rad/s, to the right
}
