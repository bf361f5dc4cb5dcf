// shown-blood.ts: whether blood is seen. Every shader that draws some asks for itself: what is there vanishes with the
// setting and comes back with it, and who bleeds does so either way.

import { S } from './settings';

/** For `uniform bool uShowBlood;`. */
export const BLOOD_U = {
  uShowBlood: {
    get value(): boolean {
      return S.fx.blood;
    },
  },
};
