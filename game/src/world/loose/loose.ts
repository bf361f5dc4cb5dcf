// loose.ts: small things that lie about: bags, cans, the trolley of an airliner, laptops. Each is one box.

import {
  type BufferGeometry,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
  Quaternion,
  Vector3,
} from 'three';
import type { Game } from '../../game';
import type { Mover } from '../movers';
import { KIND, type LooseKind } from './kinds';

const MAX = 72; // things at once
const ONE = new Vector3(1, 1, 1);
const pose = new Matrix4();

/** The look and the size that things share. */
export interface LooseTemplate {
  kind: string;
  geo: BufferGeometry | null; // null: its owner draws it
  half: Vector3; // m, half sizes of its box
  im?: InstancedMesh;
}

export interface LooseItem {
  readonly kind: string;
  readonly K: LooseKind;
  readonly T: LooseTemplate;
  readonly half: Vector3; // m
  readonly m: number; // kg
  readonly iInv: number; // 1 / (kg m2)
  readonly p: Vector3; // m, the middle of its box
  readonly q: Quaternion;
  readonly pp: Vector3; // both at the start of the last substep
  readonly pq: Quaternion;
  readonly v: Vector3; // m/s
  readonly w: Vector3; // rad/s, world
  sleep: boolean;
  still: number; // s that it has hardly moved
  aRef: number; // m/s2 that it fell asleep under
  out: boolean; // outside: moved by its owner, still drawn and hit
  gone: boolean;
  brake: boolean; // of a trolley
  mover: Mover | null;
  idx: number; // among those of its template, -1 before it has a place
}

export interface LooseOptions {
  tpl?: LooseTemplate;
  q?: Quaternion;
  yaw?: number; // rad, where there is no `q`
  brake?: boolean;
}

/** Writes the pull of rushing air on a thing, m/s2. False where there is none. */
export type Suction = (p: Vector3, out: Vector3, it: LooseItem) => boolean;

export class Loose {
  readonly list: LooseItem[] = []; // in the order of adding

  constructor(
    readonly game: Game,
    readonly tpls: readonly LooseTemplate[],
  ) {
    const material = new MeshStandardMaterial({ vertexColors: true, roughness: 0.6, metalness: 0.15 });
    for (const tpl of tpls) {
      if (!tpl.geo) continue;
      const im = new InstancedMesh(tpl.geo, material, MAX);
      im.count = 0;
      im.frustumCulled = false;
      im.castShadow = im.receiveShadow = true;
      game.world.scene.add(im);
      tpl.im = im;
    }
  }

  /** Null when there is no room for more, or nothing of that kind. */
  add(kind: string, x: number, y: number, z: number, options: LooseOptions = {}): LooseItem | null {
    const alike = this.tpls.filter((tpl) => tpl.kind === kind);
    const T = options.tpl ?? alike[Math.floor(Math.random() * alike.length)];
    if (!T || this.list.length >= MAX) return null;
    const K = KIND[kind] ?? KIND.bag;
    const p = new Vector3(x, y, z);
    const q = options.q?.clone() ?? new Quaternion().setFromAxisAngle(new Vector3(0, 1, 0), options.yaw ?? 0);
    const it: LooseItem = {
      kind,
      K,
      T,
      half: T.half.clone(),
      m: K.mass,
      iInv: 3 / (K.mass * T.half.lengthSq()),
      p,
      q,
      pp: p.clone(),
      pq: q.clone(),
      v: new Vector3(),
      w: new Vector3(),
      sleep: true,
      still: 0,
      aRef: 0,
      out: false,
      gone: false,
      brake: options.brake ?? false,
      mover: null,
      idx: -1,
    };
    this.list.push(it);
    this._reindex();
    return it;
  }

  /** Once a substep of h s, under the acceleration `a` besides gravity. */
  step(_h: number, _a: Readonly<Vector3>, _suction: Suction): void {}

  ray(_o: Vector3, _d: Vector3, _maxT: number): { it: LooseItem; t: number } | null {
    return null;
  }

  /** An impulse in N s at a point of the world. */
  impulse(_it: LooseItem, _point: Vector3, _jx: number, _jy: number, _jz: number): void {}

  wake(it: LooseItem): void {
    it.sleep = false;
    it.still = 0;
  }

  remove(it: LooseItem): void {
    it.gone = true;
    const i = this.list.indexOf(it);
    if (i >= 0) this.list.splice(i, 1);
    this._reindex();
  }

  clear(): void {
    for (const it of [...this.list]) this.remove(it);
  }

  /** Once a frame. */
  update(): void {
    for (const { T, p, q, idx } of this.list) T.im?.setMatrixAt(idx, pose.compose(p, q, ONE));
    for (const { im } of this.tpls) if (im) im.instanceMatrix.needsUpdate = true;
  }

  /** Each template draws as many as there are. */
  _reindex(): void {
    for (const { im } of this.tpls) if (im) im.count = 0;
    for (const it of this.list) if (it.T.im) it.idx = it.T.im.count++;
  }
}
