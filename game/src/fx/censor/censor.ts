// censor.ts: hides who the victims are and what was done to them, as the news do: a black bar over every person's eyes, a
// coarse mosaic over wounds and burns. While it is off it does nothing at all.

import type { Camera, Scene, WebGLRenderer } from 'three';
import type { Creature } from '../../body/creature/creature';
import { S } from '../../core/settings';
import { coverInjuries } from './covers';
import { EyeBars } from './eye-bars';
import { Mosaic } from './mosaic';

export class Censor {
  readonly bars = new EyeBars();
  readonly mosaic = new Mosaic();

  constructor(scene: Scene) {
    scene.add(this.bars.mesh);
  }

  /** Once a frame, after every body has taken its pose. */
  update(creatures: readonly Creature[]): void {
    const { bars, mosaic } = this;
    bars.clear();
    mosaic.clear();
    if (!S.fx.censor) return;
    for (const c of creatures) {
      if (!c.mesh.visible || c.noCensor) continue;
      if (c.def.kind === 'human') bars.cover(c);
      coverInjuries(c, mosaic);
    }
    bars.upload();
  }

  /**
   * Over the world that has just been drawn, on the screen or wherever that is. With `stencil` above 0 only where the
   * stencil buffer holds it.
   */
  render(renderer: WebGLRenderer, camera: Camera, stencil = 0): void {
    if (S.fx.censor) this.mosaic.draw(renderer, camera, stencil);
  }
}
