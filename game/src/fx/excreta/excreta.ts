// excreta.ts: what bodies lose besides blood lies in puddles on the ground. They are no part of the paint, which holds
// blood alone, and lie over it: a pool of blood shows yellow-brown liquid mixed into it.

import { FL } from '../../body/health/fluids';
import { clamp, FRACTION, flat } from '../../core/maths';
import type { Game } from '../../game';
import type { World } from '../../world/world';
import { rnd } from '../blood/chances';
import { PuddleMesh } from './look';

export interface Puddle {
  x: number; // centre, m
  y: number; // ground below it
  z: number;
  readonly type: number;
  vol: number; // ml
  r: number; // m, grows towards ...
  rT: number; // ... this
  dryT: number; // s since something was added
  readonly seed: number;
  readonly ang: number; // rad about the vertical
  readonly sx: number; // stretch along its own axes
  readonly sz: number;
}

// Of each kind
const THICK = [0.0015, 0.008, 0.004, 0.004]; // m
const LARGEST = [0.9, 0.45, 0.45, 0.45]; // m, radius
const SPREADING = [1.2, 3, 2, 2]; // 1/s

const MAX = 320;
const ML = 1e-6; // m3
const REACH = 0.12; // m beyond a puddle within which more of the same joins it
const LEVEL = 0.05; // m by which the ground may differ then
const MOP_HEIGHT = 0.3; // m
const LEAST = 0.025; // m, radius below which a mopped puddle is gone
const DRYING = 600; // s
const SEEN = 5e-4; // m: who spreads less lies still to the eye,
const DRAWN_EVERY = 0.5; // s, and is drawn anew only because it dries

/** The first puddle must not hold the picture up. */
export function* warmUpPuddles({ excreta }: Game): Generator<PuddleMesh> {
  yield excreta.mesh.clone();
}

export class Excreta {
  readonly list: Puddle[] = []; // oldest first
  readonly mesh = new PuddleMesh(MAX);
  private shown = FRACTION; // s since they were last drawn

  constructor(private readonly world: World) {
    world.scene.add(this.mesh);
  }

  /** `ml` of an FL kind fall to the ground below a point. Returns the puddle that takes them; over water none does. */
  add(x: number, y: number, z: number, type: number, ml: number): Puddle | null {
    if (this.world.inHole(x, z)) return null;
    const ground = this.world.groundAt(x, z, y + 0.3);
    for (let i = 0; i < this.list.length; i++) {
      const p = this.list[i];
      if (p.type !== type || Math.abs(p.y - ground) > LEVEL) continue;
      if (flat(x - p.x, z - p.z) >= p.rT + REACH) continue;
      this.join(p, x, z, ml);
      return p;
    }
    if (this.list.length === MAX) this._drop(0);
    const puddle = {
      ...{ x, y: ground, z, type, vol: ml, r: 0.01, rT: this._radius(type, ml), dryT: 0 },
      ...{ seed: 100 * rnd(), ang: 6.28 * rnd(), sx: 0.75 + 0.6 * rnd(), sz: 0.75 + 0.6 * rnd() },
    };
    this.list.push(puddle);
    return puddle;
  }

  /** What is added flows in from its side. */
  private join(p: Puddle, x: number, z: number, ml: number): void {
    const k = (0.4 * ml) / (p.vol + ml);
    p.x += k * (x - p.x);
    p.z += k * (z - p.z);
    p.vol += ml;
    p.rT = this._radius(p.type, p.vol);
    p.dryT = 0;
  }

  /** A mop of radius R takes the share `str` of what lies under it. Returns how many puddles it has reached. */
  wipe(x: number, y: number, z: number, R: number, str: number): number {
    let reached = 0;
    for (let i = this.list.length - 1; i >= 0; i--) {
      const p = this.list[i];
      const d = flat(x - p.x, z - p.z);
      if (Math.abs(p.y - y) > MOP_HEIGHT || d > R + p.r) continue;
      reached++;
      const covered = d < R ? 1 : 1 - (d - R) / Math.max(0.01, p.r);
      p.rT *= 1 - 0.6 * str * covered;
      p.r = Math.min(p.r, 1.2 * p.rT);
      p.vol = (Math.PI * p.rT * p.rT * THICK[p.type]) / ML; // or the next drop would bring all of it back
      if (p.rT < LEAST) this._drop(i);
    }
    return reached;
  }

  /** Once a frame. */
  update(dt: number): void {
    const { list } = this;
    let most = 0; // m that a puddle has yet to spread, or to shrink
    for (let i = 0; i < list.length; i++) {
      const p = list[i];
      const more = p.rT - p.r;
      most = Math.max(most, Math.abs(more));
      p.r += more * Math.min(1, dt * SPREADING[p.type]);
      p.dryT += dt;
    }
    this.shown += dt;
    if (most < SEEN && list.length === this.mesh.count && this.shown < DRAWN_EVERY) return;
    this.shown = 0;
    this.draw();
  }

  private draw(): void {
    const { list, mesh } = this;
    for (let i = 0; i < list.length; i++) {
      const p = list[i];
      mesh.place(i, p, p.type === FL.URINE ? 0.002 : 0.0026, clamp(p.dryT / DRYING, 0, 1));
    }
    mesh.show(list.length);
  }

  clear(): void {
    this.list.length = 0;
    this.mesh.show(0);
  }

  /** m, the radius to which so much of a kind spreads. */
  _radius(type: number, ml: number): number {
    return Math.min(LARGEST[type], Math.sqrt((ml * ML) / (Math.PI * THICK[type])));
  }

  _drop(i: number): void {
    this.list.splice(i, 1);
  }
}
