// aircraft.ts: what the aircraft weighs, and what its wings and engines can do.

export const MASS = 64000; // kg
export const WING = 122.6; // m2
export const MOST_LIFT = 1.32; // coefficient: beyond it the wings stall
export const LIFT_SLOPE = 5.6; // of the lift coefficient, 1/rad
export const THRUST = 118000; // N, of one engine standing on the ground
export const VMO = 180; // m/s, most indicated speed

/** What an instrument that feels the air shows at a true speed of V m/s, where the air has the density r. */
export const indicated = (V: number, r: number): number => V * Math.sqrt(r / 1.225);
