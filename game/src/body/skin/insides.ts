// insides.ts: what a body shows of its inside: the depth of a hole, charred flesh, loops of intestine.
// Nothing to be seen for now: the calls that creatures make, without a mesh.

import type { Mesh } from 'three';
import type { Creature } from '../creature/creature';
import type { Wound } from '../creature/wounds';

/**
 * What there is to be seen behind skin that is gone. While it is nothing, the skin itself closes the view: flesh on
 * its far side fills a hole, and burnt skin stays as a black crust. Else one would see through the body.
 */
export const DRAWN: Readonly<Record<'organs' | 'charredFlesh', boolean>> = {
  organs: false,
  charredFlesh: false,
};

/** The body wall and organs behind the skin's defects. */
export class CavityView {
  constructor(readonly c: Creature) {}
  /** Reads the body's defects again. */
  refresh(): void {}
  sync(_xrayOn: boolean): void {}
  dispose(): void {}
}

/** Bones and organs under flesh that has burnt away. */
export class CharredView {
  readonly meshes: Mesh[] = [];
  constructor(readonly c: Creature) {}
  sync(_xrayOn: boolean): void {}
  dispose(): void {}
}

/** A loop of intestine that hangs from a wound. */
export class Viscera {
  constructor(
    readonly c: Creature,
    readonly w: Wound,
    readonly maxLen: number, // m
  ) {}
  /** Whether the scene bears another loop. */
  static canSpawn(): boolean {
    return false;
  }
  update(_dt: number): void {}
  dispose(): void {}
}
