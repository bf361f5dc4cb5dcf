// drops.ts: spray in the air. Drops fly, fall back and start rings where they land in the water.

import { IcosahedronGeometry, MeshStandardMaterial } from 'three';
import { G } from '../../core/gravity';
import { chance } from '../../core/random';
import type { World } from '../../world/world';
import { show, swarm } from './swarm';

export const MAXDROP = 1200;

/**
 * A drop has the same slot in pos, vel and size. All of them are moved and the landed ones removed
 * before the first matrix is written, so matrices always follow the final slots.
 */
export class Drops {
  n = 0; // alive, in the slots 0 .. n - 1
  readonly pos = new Float32Array(3 * MAXDROP); // m
  readonly vel = new Float32Array(3 * MAXDROP); // m/s
  readonly size = new Float32Array(MAXDROP); // m, radius
  readonly mesh = swarm(
    new IcosahedronGeometry(1, 0),
    new MeshStandardMaterial({ color: 0xdfeef0, roughness: 0.05, transparent: true, opacity: 0.75 }),
    MAXDROP,
  );

  /** What finds no room is not made. */
  add(x: number, y: number, z: number, vx: number, vy: number, vz: number, size: number): void {
    if (this.n >= MAXDROP) return;
    const i = this.n++;
    const o = 3 * i;
    this.pos[o] = x;
    this.pos[o + 1] = y;
    this.pos[o + 2] = z;
    this.vel[o] = vx;
    this.vel[o + 1] = vy;
    this.vel[o + 2] = vz;
    this.size[i] = size;
  }

  /** `cabins`: some water has a level of its own. `ring` starts a ripple. */
  update(
    dt: number,
    world: World,
    cabins: boolean,
    ring: (x: number, z: number, strength: number) => void,
  ): void {
    const { pos, vel, size } = this;
    for (let i = 0; i < this.n; ) {
      const o = 3 * i;
      // Speed first, then the place with the new speed. With dt 0 neither changes.
      vel[o + 1] -= G * dt;
      for (let k = o; k < o + 3; k++) pos[k] += vel[k] * dt;
      if (this.lands(o, world, cabins)) {
        const r = size[i];
        // Up to 8 mm a drop makes no ring, up to 30 mm only if chance(0.2) grants it, above that
        // it always does. A radius of 0.02 m gives a strength of 0.24; the cap holds from about
        // 0.042 m.
        if (world.inHole(pos[o], pos[o + 2]) && r > 0.008 && (r > 0.03 || chance(0.2))) {
          ring(pos[o], pos[o + 2], Math.min(0.5, 12 * r));
        }
        this.remove(i);
      } else i++;
    }
    for (let i = 0; i < this.n; i++) this.write(i);
    show(this.mesh, this.n, world.scene);
  }

  clear(): void {
    this.n = this.mesh.count = 0;
  }

  private lands(o: number, world: World, cabins: boolean): boolean {
    const { pos, vel } = this;
    const x = pos[o];
    const y = pos[o + 1];
    const z = pos[o + 2];
    // Beside the hole the ground stops it, and no ring starts.
    if (!world.inHole(x, z)) return y < world.groundAt(x, z, y + 0.1);
    // Only a falling drop lands, or spray thrown up from below the surface would vanish in its
    // first step.
    return vel[o + 1] < 0 && y < (cabins ? world.waterY(x, y, z) : world.pool.water);
  }

  private remove(i: number): void {
    const last = --this.n;
    this.pos.copyWithin(3 * i, 3 * last, 3 * last + 3);
    this.vel.copyWithin(3 * i, 3 * last, 3 * last + 3);
    this.size[i] = this.size[last];
  }

  /** Stretched along its way: the second axis of its matrix. */
  private write(i: number): void {
    const { pos, vel, size, mesh } = this;
    const o = 3 * i;
    const r = size[i];
    const vx = vel[o];
    const vy = vel[o + 1];
    const vz = vel[o + 2];
    const speed = Math.sqrt(vx * vx + vy * vy + vz * vz);
    // A drop at rest has no direction: k = 0 makes it point straight up, so that its matrix
    // doesn't collapse.
    const k = speed > 1e-6 ? 1 / speed : 0;
    const ux = k * vx;
    const uy = k ? k * vy : 1;
    const uz = k * vz;
    const flat = Math.sqrt(ux * ux + uz * uz);
    // At right angles to the flight. Straight up or down leaves this open, and the x axis serves.
    const sx = flat > 1e-6 ? uz / flat : 1; // to the side, level
    const sz = flat > 1e-6 ? -ux / flat : 0;
    // 2.5 times as long at 5 m/s, and at most 3 times, from about 6.7 m/s on.
    const long = r * (1 + Math.min(2, 0.3 * speed));
    const m = mesh.instanceMatrix.array;
    const j = 16 * i;
    m[j] = r * sx;
    m[j + 1] = 0;
    m[j + 2] = r * sz;
    m[j + 4] = long * ux;
    m[j + 5] = long * uy;
    m[j + 6] = long * uz;
    // Cross product of the first two directions, in the order that doesn't mirror the ball.
    m[j + 8] = -r * uy * sz;
    m[j + 9] = r * (ux * sz - uz * sx);
    m[j + 10] = r * uy * sx;
    m[j + 12] = pos[o];
    m[j + 13] = pos[o + 1];
    m[j + 14] = pos[o + 2];
    m[j + 15] = 1;
  }
}
