// trial.ts: a player without a page, driven by keys, for tests and scenes.

import { PerspectiveCamera } from 'three';
import { Input } from '../core/input';
import { S } from '../core/settings';
import type { Point } from '../world/course';
import type { World } from '../world/world';
import type { Bystander } from './bystanders';
import { Player } from './player';

export class TrialPlayer extends Player {
  readonly input = new Input({} as HTMLCanvasElement); // without a page it never touches the canvas

  constructor(world: World, at: Point, yaw = 0) {
    super(new PerspectiveCamera(S.player.fov, 16 / 9, 0.03, 200), world);
    this.placeAt(at);
    this.yaw = yaw;
    this.pitch = 0;
  }

  /** Holds exactly these keys. */
  hold(...keys: string[]): this {
    for (const key of [...this.input.keys]) if (!keys.includes(key)) this.input.vkey(key, false);
    for (const key of keys) this.input.vkey(key, true);
    return this;
  }

  /** Plays for some seconds at a frame rate; `each` sees every frame's end. */
  play(seconds: number, fps: number, each?: () => void, people: readonly Bystander[] = []): this {
    for (let n = Math.round(seconds * fps); n > 0; n--) {
      this.update(1 / fps, this.input, people);
      this.input.endFrame();
      each?.();
    }
    return this;
  }
}
