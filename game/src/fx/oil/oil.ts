// oil.ts: fuel on the water. Each pool has a film of its own; here a place finds the pool it belongs to.

import type { Object3D } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';
import { type LightPoint, OilPool } from './oil-pool';

/** Fuel is in l, places in m. */
export class Oil {
  readonly list: readonly OilPool[];
  total = 0;
  burnTotal = 0; // how much burns, as the fires on land are measured
  readonly lightPts: LightPoint[] = []; // one for each pool that burns

  constructor(game: Game) {
    this.list = game.world.pools.map((pool) => new OilPool(game, pool));
  }

  at(x: number, z: number): number {
    const pool = this.poolAt(x, z);
    const c = pool.cellAt(x, z);
    return c < 0 ? 0 : pool.a[c];
  }

  /** 0..1 */
  burningAt(x: number, z: number): number {
    const pool = this.poolAt(x, z);
    const c = pool.cellAt(x, z);
    return c < 0 ? 0 : pool.b[c];
  }

  /** Lets fuel go under water: a blob that rises. */
  emit(x: number, y: number, z: number, vx: number, vy: number, vz: number, amount: number): void {
    this.poolAt(x, z).blobs.emit(x, y, z, vx, vy, vz, amount);
  }

  /** Pours it on the surface, within r m. */
  add(x: number, z: number, amount: number, r = 0.2): void {
    this.poolAt(x, z).add(x, z, amount, r);
  }

  /** True when some fuel within r m caught fire. */
  ignite(x: number, z: number, r = 0.2): boolean {
    let lit = false;
    for (const pool of this.list) if (pool.ignite(x, z, r)) lit = true;
    return lit;
  }

  update(dt: number, creatures: readonly Creature[]): void {
    this.total = this.burnTotal = this.lightPts.length = 0;
    for (const pool of this.list) {
      pool.update(dt, creatures);
      this.total += pool.total;
      this.burnTotal += pool.burnTotal;
      if (pool.lit) this.lightPts.push(pool.light);
    }
  }

  clear(): void {
    for (const pool of this.list) pool.clear();
    this.total = this.burnTotal = this.lightPts.length = 0;
  }

  clearFilm(): void {
    for (const pool of this.list) pool.clearFilm();
  }

  /** For the warm-up. */
  samples(): Object3D[] {
    const [{ film, blobs }] = this.list;
    return [film.clone(), blobs.mesh.clone()];
  }

  /** The pool over the point, else the nearest. */
  private poolAt(x: number, z: number): OilPool {
    let nearest = this.list[0];
    let best = Number.POSITIVE_INFINITY;
    for (const pool of this.list) {
      const { x0, x1, z0, z1 } = pool.P;
      const off = Math.max(0, x0 - x, x - x1) + Math.max(0, z0 - z, z - z1);
      if (off >= best) continue;
      best = off;
      nearest = pool;
    }
    return nearest;
  }
}
