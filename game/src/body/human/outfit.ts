// outfit.ts: what a person may be given when it is made. Everything left out is drawn at random.

import type { YoxiData } from '../design/tables';
import type { BodyDef } from '../shape/body-def';
import type { Look } from '../shape/looks';

/** A designed person, with a body, look and record of its own. */
export interface YoxiOutfit {
  def: BodyDef;
  look: Look;
  data: YoxiData;
}

export interface Outfit extends Partial<Look> {
  yoxi?: YoxiOutfit;
  female?: boolean; // one of the women whom `femaleNpc` makes
  scale?: number; // of an ordinary person, 1 = 1.75 m
}
