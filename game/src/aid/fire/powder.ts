// powder.ts: puffs of extinguishing powder. They fly, slow down and sink, put out fire around themselves, and leave a
// white mark on the first thing they hit.

import { Vector3 } from 'three';
import { trimBefore } from '../../cars/blood-layers';
import { rayHit } from '../../cars/shell/ray';
import { uniform } from '../../core/random';
import { ANY_FACE, ANY_WAY, mark, markMover } from '../../fx/blood/mark';
import { BR } from '../../fx/paint/brushes';
import { Sprites } from '../../fx/sprites';
import type { Game } from '../../game';
import { firstHit } from '../../world/first-hit';

const MAXP = 220;
const LIFE = 1.7; // s
const CHECK = 0.1; // s between looks for fire
const CLOUD = 0.07; // s between sprites: oftener, one can alone would use up all of them
const SPRITES = 900;

const from = new Vector3();
const way = new Vector3();
const spread = new Vector3();

export class Powder {
  n = 0; // puffs in the air: the first slots
  readonly mist: Sprites;
  readonly p = new Float32Array(3 * MAXP); // m
  private readonly v = new Float32Array(3 * MAXP); // m/s
  private readonly age = new Float32Array(MAXP); // s
  private readonly fireT = new Float32Array(MAXP); // s until the next look
  private readonly cloudT = new Float32Array(MAXP);
  private readonly stuck = new Uint8Array(MAXP);

  constructor(private readonly game: Game) {
    this.mist = new Sprites(game.world.scene, SPRITES, 'mist');
  }

  /** `base`: velocity of whoever sprays. When all slots are taken, an old puff makes way. */
  add(o: Vector3, d: Vector3, base: Vector3 | null): void {
    const i = this.n < MAXP ? this.n++ : Math.floor(MAXP * Math.random());
    spread.set(uniform(-0.08, 0.08), uniform(-0.08, 0.08), uniform(-0.08, 0.08)).add(d).normalize();
    spread.multiplyScalar(uniform(8, 11));
    if (base) spread.add(base);
    o.toArray(this.p, 3 * i);
    spread.toArray(this.v, 3 * i);
    this.age[i] = this.cloudT[i] = this.stuck[i] = 0;
    this.fireT[i] = uniform(0, CHECK);
  }

  /** With dt = 0 the cloud hangs where it is, and is drawn all the same. */
  step(dt: number): void {
    if (dt > 0) {
      for (let i = this.n - 1; i >= 0; i--) {
        this.age[i] += dt;
        if (this.age[i] > LIFE) this.drop(i);
        else this.fly(i, dt);
      }
    }
    this.mist.update(dt);
  }

  clear(): void {
    this.n = 0;
    this.mist.clear();
  }

  private drop(i: number): void {
    const last = --this.n;
    if (i === last) return;
    for (let k = 0; k < 3; k++) {
      this.p[3 * i + k] = this.p[3 * last + k];
      this.v[3 * i + k] = this.v[3 * last + k];
    }
    for (const list of [this.age, this.fireT, this.cloudT, this.stuck]) list[i] = list[last];
  }

  private fly(i: number, dt: number): void {
    const { p, v } = this;
    const o = 3 * i;
    const drag = Math.exp(-2.4 * dt);
    for (let k = 0; k < 3; k++) v[o + k] *= drag;
    v[o + 1] -= 2.2 * dt;
    from.fromArray(p, o);
    way.fromArray(v, o).multiplyScalar(dt);
    const length = way.length();
    if (this.stuck[i] || length < 0.0001 || !this.meet(i, way.divideScalar(length), length)) {
      for (let k = 0; k < 3; k++) p[o + k] += v[o + k] * dt;
    }
    this.work(i, dt);
  }

  /** Marks what it hits and slides on along it. */
  private meet(i: number, d: Vector3, length: number): boolean {
    const { game, p, v, age } = this;
    const hit = firstHit(game, from, d, length);
    if (hit.t > length) return false;
    const { normal, door, car, machine } = hit;
    const r = 0.1 + 0.22 * age[i];
    const amount = 0.35 + 0.3 * (1 - age[i] / LIFE);
    if (door) whitenDoor(game, d, length, r, amount);
    else if (car) whitenCar(game, d, length, r, amount);
    from.addScaledVector(d, hit.t);
    const { surf } = game.blood;
    if (machine) markMover(surf, machine, BR.POWDER, from, normal, r, amount);
    else if (!door && !car) mark(surf, ANY_FACE, BR.POWDER, from, normal, ANY_WAY, r, r, amount);
    from.addScaledVector(normal, 0.03).toArray(p, 3 * i);
    way.fromArray(v, 3 * i);
    way
      .addScaledVector(normal, -way.dot(normal))
      .multiplyScalar(0.25)
      .toArray(v, 3 * i);
    this.stuck[i] = 1;
    return true;
  }

  private work(i: number, dt: number): void {
    const { p, v, age, game } = this;
    const o = 3 * i;
    this.fireT[i] -= dt;
    if (this.fireT[i] <= 0) {
      this.fireT[i] = CHECK;
      from.fromArray(p, o);
      game.fire.extinguish(from, 0.35 + 0.45 * age[i], 0.12 * (1 - (0.6 * age[i]) / LIFE));
    }
    this.cloudT[i] -= dt;
    if (this.cloudT[i] > 0) return;
    this.cloudT[i] = CLOUD;
    this.mist.spawn(
      p[o],
      p[o + 1],
      p[o + 2],
      0.4 * v[o],
      0.4 * v[o + 1] + 0.1,
      0.4 * v[o + 2],
      0.1 + 0.35 * age[i],
      0.9,
      uniform(0.7, 1.2),
      0.85,
    );
  }
}

/** In its own coordinates: the mark travels with it. Glass takes none. */
function whitenDoor(
  { doors, blood: { surf } }: Game,
  d: Vector3,
  length: number,
  r: number,
  k: number,
): void {
  const met = doors?.raycast(from, d, length);
  const body = met?.door.body;
  if (!met || !body) return;
  const { lp, ln } = met;
  mark(surf, surf.bodyFace(body, ln.x, ln.y, ln.z), BR.POWDER, lp, ln, ANY_WAY, r, r, k);
}

const at = new Vector3();
const trim = rayHit();

/** Its tyres take none. */
function whitenCar(game: Game, d: Vector3, length: number, r: number, k: number): void {
  const { cars, blood, rayVehicles } = game;
  const met = rayVehicles?.(cars, from, d, length);
  if (!met || met.part === 'wheel') return;
  const { car, part, t } = met;
  const inside = part === 'door' ? trimBefore(car, at.copy(from).addScaledVector(d, t), d, trim) : null;
  const body = inside ?? car.mover.blood;
  if (!body) return;
  const { rest, rn } = inside ? trim : met.hit;
  mark(blood.surf, blood.surf.bodyFace(body, rn.x, rn.y, rn.z), BR.POWDER, rest, rn, ANY_WAY, r, r, k);
}
