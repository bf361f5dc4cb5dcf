// water.ts: the water that one sees: surfaces with their waves, spray, bubbles, clouds, the blasts, and the tint before the
// eyes of who is under it. It runs on world time and pushes nothing.

import type { Mesh, PerspectiveCamera, Texture } from 'three';
import { uniform } from '../../core/random';
import { overlay } from '../../ui/elements';
import type { Pool } from '../../world/course';
import { WATER_U } from '../../world/water/underwater';
import type { World } from '../../world/world';
import { WaterBlasts } from './blast';
import { Bubbles } from './bubbles';
import { showCabins } from './cabins';
import { Clouds } from './clouds';
import { Drops } from './drops';
import { createSurfaces } from './surface';
import { Waves } from './waves';

const TINT =
  'inset:0;z-index:5;background:radial-gradient(ellipse at 50% 40%,rgba(30,95,105,0.35),rgba(8,40,48,0.72))';

export class Water {
  readonly P: Pool; // the main one
  readonly y: number; // m, level of all pools
  readonly waves = new Waves();
  readonly surfaces: readonly Mesh[]; // that of the main pool first
  readonly drops = new Drops();
  readonly bubs = new Bubbles();
  readonly clouds = new Clouds();
  readonly blasts: WaterBlasts;
  private tint: HTMLElement | null = null; // before the eyes; it belongs to the picture, not to the interface
  private cabins = false; // some vehicle holds water at its own level
  private readonly ring = (x: number, z: number, strength: number) => this.ripple(x, z, strength);

  /** `reflections`: what the surface mirrors, where the map has no open sky. */
  constructor(
    readonly world: World,
    reflections: Texture | null = null,
  ) {
    this.P = world.pool;
    this.y = world.pool.water;
    const { uWaterY, uWaterRect, uWaterRect2 } = WATER_U;
    uWaterY.value = this.y;
    world.pools.forEach(({ x0, x1, z0, z1 }, i) => {
      (i === 0 ? uWaterRect : uWaterRect2).value.set(x0, x1, z0, z1);
    });
    this.surfaces = createSurfaces(world, this.waves, reflections);
    this.blasts = new WaterBlasts(this);
  }

  /** Depth below the water there, -1 outside it. m */
  depth(x: number, y: number, z: number): number {
    return this.world.waterDepth(x, y, z);
  }

  inside(x: number, z: number): boolean {
    return this.world.inHole(x, z);
  }

  // ---- what others do to it. Places in m

  /** A ring of small waves. */
  ripple(x: number, z: number, amplitude = 1): void {
    this.waves.ripple(x, z, amplitude);
  }

  /** A ring that lifts the surface, 1.6 to 6, `delay` s from now. */
  wave(x: number, z: number, strength: number, delay = 0): void {
    this.waves.wave(x, z, strength, delay);
  }

  /** Throws n drops up from the surface at about v m/s. */
  splash(x: number, z: number, n: number, v: number, spread = 0.6): void {
    for (let k = 0; k < n; k++) {
      const a = uniform(0, 2 * Math.PI);
      const r = spread * Math.random();
      const cos = Math.cos(a);
      const sin = Math.sin(a);
      const out = 0.6 * r * v;
      this.drops.add(
        x + 0.2 * r * cos,
        this.y + 0.01,
        z + 0.2 * r * sin,
        out * cos,
        v * uniform(0.5, 1.3),
        out * sin,
        uniform(0.004, 0.016),
      );
    }
    this.ripple(x, z, Math.min(1.5, 0.3 + 0.3 * v));
  }

  /** A lump of water is thrown up from the surface, white and torn. m/s */
  heave(x: number, z: number, vx: number, vy: number, vz: number): void {
    const about = (r: number) => uniform(-r, r);
    for (let k = 0; k < 6; k++) {
      const s = uniform(0.4, 1.1);
      const size = uniform(0.008, 0.026);
      this.drops.add(
        x + about(0.25),
        this.y,
        z + about(0.25),
        s * vx + about(0.5),
        s * vy,
        s * vz + about(0.5),
        size,
      );
    }
    const { mist } = this.blasts;
    mist.spawn(x, this.y + 0.1, z, 0.7 * vx, 0.6 * vy, 0.7 * vz, 0.3, 1.1, uniform(0.7, 1.3), 1.2, -3.5);
  }

  /** Sprays n small drops along (dx, dy, dz), of any length, at about `speed` m/s. A jet has little `spread`. */
  spit(
    x: number,
    y: number,
    z: number,
    dx: number,
    dy: number,
    dz: number,
    n: number,
    speed: number,
    spread = 1,
  ): void {
    const l = Math.hypot(dx, dy, dz) || 1;
    for (let k = 0; k < n; k++) {
      const s = speed * (1 - spread * uniform(-0.2, 0.6));
      this.drops.add(
        x,
        y,
        z,
        s * (dx / l + spread * uniform(-0.25, 0.25)),
        s * (dy / l + spread * uniform(-0.15, 0.35)),
        s * (dz / l + spread * uniform(-0.25, 0.25)),
        uniform(0.003, 0.009),
      );
    }
  }

  /** Lets n bubbles of about `size` m go under water. */
  bubbles(x: number, y: number, z: number, n: number, size = 0.006): void {
    this.bubs.add(x, y, z, n, size);
  }

  /** `vol` ml of blood. */
  blood(x: number, y: number, z: number, vol: number): void {
    this.clouds.blood(x, y, z, vol, this.y);
  }

  /** Something struck the bottom, k 0..1. */
  silt(x: number, y: number, z: number, k: number): void {
    this.clouds.silt(x, y, z, k);
  }

  /** Shows `tnt` kg going off in the water or just above it. */
  blast(x: number, y: number, z: number, tnt: number): void {
    this.blasts.blast(x, y, z, tnt);
  }

  // ---- once a frame. `camera`: the one that draws

  update(dt: number, camera: PerspectiveCamera): void {
    const { world, ring, cabins } = this;
    this.waves.pass(dt);
    WATER_U.uWaterT.value = this.waves.t;
    this.drops.update(dt, world, cabins, ring);
    this.bubs.update(dt, world, cabins, ring);
    this.clouds.update(dt, world);
    this.blasts.update(dt);
    this.cabins = showCabins(world.cars);
    const { x, y, z } = camera.position;
    this.showTint(world.waterDepth(x, y, z) > 0);
  }

  private showTint(under: boolean): void {
    if (typeof document === 'undefined') return;
    if (under) this.tint ??= overlay('', TINT);
    if (this.tint) this.tint.style.display = under ? 'block' : 'none';
  }

  /** Rings that have begun run out by themselves. */
  clear(): void {
    for (const part of [this.drops, this.bubs, this.clouds, this.blasts]) part.clear();
  }
}
