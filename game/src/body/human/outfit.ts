// outfit.ts: what a person may be given when it is made. Everything left out is drawn at random.

import type { BodyDef } from '../shape/body-def';
import type { Look } from '../shape/looks';

/** A person designed by the player, with a body, look and design record of its own. */
export interface YoxiOutfit {
  def: BodyDef;
  look: Look;
  data: object;
}

export interface Outfit extends Partial<Look> {
  yoxi?: YoxiOutfit;
  scale?: number; // of an ordinary person, 1 = 1.75 m
}
