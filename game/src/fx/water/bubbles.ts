// bubbles.ts: air under water, which wobbles up and bursts at the surface.

import { IcosahedronGeometry, MeshStandardMaterial } from 'three';
import { uniform } from '../../core/random';
import type { World } from '../../world/world';
import { show, swarm, writeBall } from './swarm';

export const MAXBUB = 400;

/**
 * Slots stay packed: a removal moves the last bubble into the gap, so an index names the same
 * bubble only until the next removal.
 */
export class Bubbles {
  n = 0; // alive, in the slots 0 .. n - 1
  readonly pos = new Float32Array(3 * MAXBUB); // m
  readonly size = new Float32Array(MAXBUB); // m, radius
  readonly phase = new Float32Array(MAXBUB); // rad, of the wobble
  readonly mesh = swarm(
    new IcosahedronGeometry(1, 1),
    new MeshStandardMaterial({
      color: 0xf2fbff,
      roughness: 0.02,
      metalness: 0.1,
      transparent: true,
      opacity: 0.45,
      depthWrite: false,
    }),
    MAXBUB,
  );

  constructor() {
    // After the clouds at 3 and before the water's surface at 5, as none of these writes depth.
    this.mesh.renderOrder = 4;
  }

  /** Up to `count` of about `size` m. */
  add(x: number, y: number, z: number, count: number, size: number): void {
    for (let k = 0; k < count && this.n < MAXBUB; k++) {
      const i = this.n++;
      this.pos[3 * i] = x + uniform(-0.02, 0.02);
      this.pos[3 * i + 1] = y + uniform(-0.015, 0.015);
      this.pos[3 * i + 2] = z + uniform(-0.02, 0.02);
      this.size[i] = size * uniform(0.4, 1.6);
      this.phase[i] = uniform(0, 2 * Math.PI);
    }
  }

  /** `cabins`: some water has a level of its own. `ring` starts a ripple. */
  update(
    dt: number,
    world: World,
    cabins: boolean,
    ring: (x: number, z: number, strength: number) => void,
  ): void {
    const { pos, size, phase } = this;
    // No step here: after a removal slot i holds another bubble, which still needs its turn.
    for (let i = 0; i < this.n; ) {
      const o = 3 * i;
      phase[i] += 9 * dt;
      size[i] *= 1 + 0.04 * dt;
      const r = size[i];
      pos[o] += 4 * r * Math.sin(phase[i]) * dt;
      // Bigger ones rise faster, up to a limit: 0.28 m/s at a radius of 0.004 m, 0.43 m/s from
      // 0.01 m on.
      pos[o + 1] += (0.18 + Math.min(0.25, 25 * r)) * dt;
      pos[o + 2] += 4 * r * Math.cos(0.8 * phase[i]) * dt;
      const level = cabins ? world.waterY(pos[o], pos[o + 1], pos[o + 2]) : world.pool.water;
      // Its top counts, not its centre. Straying sideways out of the hole ends it too.
      if (pos[o + 1] + r < level && world.inHole(pos[o], pos[o + 2])) {
        i++;
        continue;
      }
      if (r > 0.006) ring(pos[o], pos[o + 2], 0.05 + 5 * r);
      this.remove(i);
    }
    // Only now is it settled who stands in which slot, so remove needn't move matrices.
    for (let i = 0; i < this.n; i++) writeBall(this.mesh, i, pos, size[i], 0.8 * size[i]);
    show(this.mesh, this.n, world.scene);
  }

  clear(): void {
    this.n = this.mesh.count = 0;
  }

  private remove(i: number): void {
    // Where i is itself the last, it is copied onto itself and only n changes.
    const last = --this.n;
    this.pos.copyWithin(3 * i, 3 * last, 3 * last + 3);
    this.size[i] = this.size[last];
    this.phase[i] = this.phase[last];
  }
}
