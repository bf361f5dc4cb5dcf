// zones.ts: how much of a long city street is there. It runs along z; the rest lies in fog. All are |z|, m.

/** The simulated stretch, and where the fog begins. */
export const ZONE = 40;

/** From here on nothing is seen. */
export const ZONE_FULL = 56;

/** Who flees farther has escaped. */
export const ZONE_ESC = 52;

/** People walk and appear no farther out. The player may go on, up to the street's invisible ends. */
export const WALK_Z = 64;
