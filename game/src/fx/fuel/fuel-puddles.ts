// fuel-puddles.ts: fuel that lies on the ground, in pools and trails, until it dries up, is wiped away or burns.

import type { Mesh } from 'three';
import type { Creature } from '../../body/creature/creature';
import { FRACTION } from '../../core/maths';
import type { Game } from '../../game';
import { Film } from './film';
import * as lighting from './lighting';
import * as trails from './trails';

const FIRE_DT = 0.1; // s from one search for fires beside it to the next

/** The first leak must not hold the picture up. */
export function* warmUpFuel({ fuel }: Game): Generator<Mesh> {
  const sample = fuel.mesh.clone();
  sample.geometry = sample.geometry.clone();
  sample.geometry.setDrawRange(0, 6);
  yield sample;
}

export class FuelPuddles {
  readonly list: trails.FuelNode[] = []; // oldest first
  changed = false; // since it was drawn
  private readonly film: Film;
  private fireT = FRACTION; // s until the next search

  constructor(readonly game: Game) {
    this.film = new Film(game.blood?.surf.envRT?.texture ?? null);
    game.world.scene.add(this.mesh);
  }

  get mesh(): Film['mesh'] {
    return this.film.mesh;
  }

  /** Pours L litres onto the ground at a point. Returns the spot that took them. */
  add(x: number, y: number, z: number, L: number): trails.FuelNode | null {
    return trails.add(this, x, y, z, L);
  }

  /** L litres drip off a vehicle; `link` is where it dripped last. Returns where its trail ends now. */
  drip(
    x: number,
    y: number,
    z: number,
    L: number,
    link: trails.FuelNode | null = null,
  ): trails.FuelNode | null {
    return trails.drip(this, x, y, z, L, link);
  }

  /** Takes away up to 0.6 of what lies within R m, by `str` 0..1. Returns how many spots it has reached. */
  wipe(x: number, y: number, z: number, R: number, str: number): number {
    return trails.wipe(this, x, y, z, R, str);
  }

  /** A bullet strikes the ground there. True: in fuel, which burns after a few of them. */
  shot(x: number, y: number, z: number): boolean {
    return lighting.shot(this, x, y, z);
  }

  /** Lights all within r m, at any height. */
  ignite(x: number, z: number, r: number): void {
    lighting.ignite(this, x, z, r);
  }

  /** Once a frame. */
  update(dt: number, creatures: readonly Creature[]): void {
    if (dt <= 0) return;
    this.film.shimmer(dt);
    if (this.list.length > 0) {
      trails.spread(this, dt);
      lighting.runFire(this);
      this.fireT -= dt;
      if (this.fireT <= 0) {
        this.fireT = FIRE_DT;
        lighting.meetFires(this, creatures);
      }
    }
    if (this.changed) this.draw();
  }

  clear(): void {
    this.list.length = 0;
    this.draw();
  }

  private draw(): void {
    this.film.draw(this.list);
    this.changed = false;
  }
}
