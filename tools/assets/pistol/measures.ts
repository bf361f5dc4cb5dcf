// measures.ts: where the pistol's parts meet. Millimetres, seen from the right: X to the muzzle, Y up, Z to the right.

export const UNIT = 59.5; // mm in one unit of the game's pistol

/** Points on which the game counts, given there in units. */
export const MUZZLE_X = 1.4 * UNIT;
export const BORE_Y = 0.89 * UNIT;
export const SIGHT_TOP = 1.12 * UNIT;
export const REAR_SIGHT_X = -1.24 * UNIT;
export const FRONT_SIGHT_X = 1.3 * UNIT;

export const SLIDE = { back: -90, front: 82, bottom: 38.5, top: 61.6, half: 13.2 };
export const PORT = { back: -25, front: 13, bottom: 50.5 }; // where the case comes out, on the right
export const FRAME = { front: 71, top: 38.2, bottom: 24.5, half: 12.9 };
export const BARREL_RADIUS = 7;
export const ROD_Y = 42.6; // of the recoil spring under the barrel
