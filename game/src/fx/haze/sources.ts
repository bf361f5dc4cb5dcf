// sources.ts: what is hot enough to make the air shimmer, nearest to the camera first.

import { type Camera, Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { uniform } from '../../core/random';
import type { Game } from '../../game';

/** A puff of hot air that others have added: a shot, an explosion. */
export interface Puff {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly r: number; // m
  readonly k: number; // 0..1
  readonly life: number; // s of world time
  readonly seed: number;
  left: number; // s of it
}

export const MAX = 20; // discs in one picture
export const newSeed = (): number => uniform(0, 20);

const FAR = 60; // m
const SOURCE = 8; // numbers of one: centre, radius, strength, seed, distance, and one that is free

/** The nearest of those in view, each as the shader reads it. */
export class HeatSources {
  n = 0;
  private readonly eye = new Vector3();
  private readonly ahead = new Vector3();

  /** `data` has room for MAX sources. */
  constructor(private readonly data: Float32Array) {}

  /** Finds them anew. */
  gather(game: Game, camera: Camera, puffs: readonly Puff[]): void {
    this.n = 0;
    this.eye.setFromMatrixPosition(camera.matrixWorld);
    camera.getWorldDirection(this.ahead);
    for (const p of puffs) {
      this.offer(p.x, p.y + 0.25 * p.r, p.z, p.r, p.k * Math.min(1, (2 * p.left) / p.life), p.seed);
    }
    offerGround(this, game);
    game.cars.forEach(this.offerCar);
    offerBodies(this, game);
  }

  /** Of equally distant ones the first stays in front. */
  offer(x: number, y: number, z: number, r: number, k: number, seed: number): void {
    const { data, eye, ahead } = this;
    const dx = x - eye.x;
    const dy = y - eye.y;
    const dz = z - eye.z;
    const away = Math.fround(dx * dx + dy * dy + dz * dz);
    if (away > FAR * FAR || dx * ahead.x + dy * ahead.y + dz * ahead.z < -r) return;
    let i = this.n;
    while (i > 0 && data[SOURCE * (i - 1) + 6] > away) i--;
    if (i === MAX) return;
    this.n = Math.min(MAX, this.n + 1);
    const o = SOURCE * i;
    data.copyWithin(o + SOURCE, o, SOURCE * (this.n - 1));
    data[o] = x;
    data[o + 1] = y;
    data[o + 2] = z;
    data[o + 3] = r;
    data[o + 4] = k;
    data[o + 5] = seed;
    data[o + 6] = away;
  }

  /** One over a motorbike, two along everything longer. */
  private readonly offerCar = ({ burn, spec, group }: Car, index: number): void => {
    if (!burn || burn.level < 0.04) return;
    const { level } = burn;
    const { len, wid, y1, moto } = spec;
    const n = moto ? 1 : 2;
    const up = y1 * (0.55 + 0.45 * level) + 0.3;
    const r = 0.6 + 0.6 * level * Math.max(wid, len / n);
    const m = group.matrixWorld.elements;
    for (let i = 0; i < n; i++) {
      const along = moto ? 0 : (i - 0.5) * 0.5 * len;
      this.offer(
        m[4] * up + m[8] * along + m[12],
        m[5] * up + m[9] * along + m[13],
        m[6] * up + m[10] * along + m[14],
        r,
        Math.min(0.8, 0.25 + 0.6 * level),
        7 * index + 3.3 * i,
      );
    }
  };
}

function offerGround(sources: HeatSources, { fire }: Game): void {
  for (const { x, y, z, r, fuel, seed } of fire.patches) {
    if (fuel <= 0.05) continue;
    const k = Math.min(0.75, 0.25 + fuel / 8);
    sources.offer(x, y + 0.25 + 0.8 * r, z, 0.35 + 2.2 * r, k, seed);
  }
}

/** Over whatever burns longest on each body. */
function offerBodies(sources: HeatSources, { creatures }: Game): void {
  for (let n = 0; n < creatures.length; n++) {
    const { burning, fuel, rag, id } = creatures[n];
    if (burning === 0) continue;
    let hottest = -1;
    let most = 0;
    for (let i = 0; i < fuel.length; i++) {
      if (fuel[i] <= most) continue;
      most = fuel[i];
      hottest = i;
    }
    if (hottest < 0) continue;
    const o = 3 * hottest;
    sources.offer(rag.x[o], rag.x[o + 1] + 0.35, rag.x[o + 2], 0.7, 0.6, id);
  }
}
