// trial.ts: a person who has goals but neither body nor mind, and one who wears the bare targets: for tests and
// scenes.

import type { Vector3 } from 'three';
import { clamp, wrapPi } from '../../core/maths';
import type { World } from '../../world/world';
import type { Human } from '../human/human';
import { Locomotion } from './locomotion';

export const FRAME = 1 / 60; // s

export class Walker {
  readonly loco = new Locomotion();
  speed = 0; // m/s, wanted
  turn = 0; // rad/s, of the way it goes
  way: number; // rad, where it goes
  face: number | null = null; // rad, where it looks when it stands

  constructor(
    readonly world: World,
    { x = 0, z = 0, heading = 0 } = {},
  ) {
    this.loco.place(x, world.groundAt(x, z, 2), z, heading);
    this.way = heading;
  }

  /** Moves the root as a person does: no jumps in speed, heading or height. */
  step(dt = FRAME): void {
    const { loco, world } = this;
    const { root, vel } = loco;
    this.way += this.turn * dt;
    const dx = Math.sin(this.way) * this.speed - vel.x;
    const dz = Math.cos(this.way) * this.speed - vel.z;
    const change = Math.min(1, ((this.speed > 2.2 ? 6 : 3.5) * dt) / Math.max(1e-6, Math.hypot(dx, dz)));
    vel.x += dx * change;
    vel.z += dz * change;
    root.addScaledVector(vel, dt);
    root.y += clamp(world.groundAt(root.x, root.z, root.y + 0.4) - root.y, -1.6 * dt, 2.2 * dt);

    const pace = Math.hypot(vel.x, vel.z);
    const facing = pace > 0.25 ? Math.atan2(vel.x, vel.z) : this.face;
    const most = clamp(8 / Math.max(0.1, pace), 1.6, 5.5) * dt;
    if (facing !== null) loco.heading += clamp(wrapPi(facing - loco.heading), -most, most);
    loco.update(dt, world);
  }

  run(seconds: number, each?: (time: number) => void, dt = FRAME): void {
    for (let n = 1; n <= Math.round(seconds / dt); n++) {
      this.step(dt);
      each?.(n * dt);
    }
  }

  /** Target of particle i. */
  at<V extends Vector3>(i: number, out: V): V {
    out.fromArray(this.loco.out, 3 * i);
    return out;
  }
}

/** Puts the body right into the pose that its muscles pull toward. */
export function wearTargets({ rag }: Human): void {
  rag.x.set(rag.T);
  rag.px.set(rag.T);
  rag.updateFrames();
}
