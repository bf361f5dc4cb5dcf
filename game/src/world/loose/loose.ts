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
import { CR } from './contacts';
import { KIND, type LooseKind } from './kinds';
import { move } from './motion';
import { meetPeople, startle } from './people';

const MAX = 72; // things at once
const HAS_COLLIDER = 2; // kg
const SWEPT_ASIDE = 0.2; // kg: lighter things don't feel people at all
const STIRS = 0.8; // m/s2 more or less than it fell asleep under
const STILL = 0.5; // s
const STIRRED = 0.004; // m that a corner may move in that time
const STUCK = 4; // s
const ROCKS = 0.15; // m that a jammed thing may still move about in that time
const DEPTHS = -40; // m

const SWEEPS = 0.05; // m/s and rad/s of a moving collider
const BEARS = 0.1; // m/s: who lies still on a bag doesn't wake it, who kicks it does
const GROWN = 0.01; // m around it that rays still meet
const PUSHED = 0.5; // of the impulse by which the player walks into the trolley

const THIN = new Vector3(0.002, 0.002, 0.002); // m, the least core
const SQUARE = new Vector3(Math.SQRT1_2, 1, Math.SQRT1_2); // that fits into a circle

const ONE = new Vector3(1, 1, 1);
const pose = new Matrix4();
const at = new Vector3();
const way = new Vector3();
const turn = new Quaternion();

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
  readonly core: Vector3; // m, half sizes without its rounded corners
  readonly inner: Vector3; // m, those of the largest box within them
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
  readonly sp: Vector3; // and where it has been since
  readonly sq: Quaternion;
  stuck: number; // s that it hasn't left its place, however it trembles,
  readonly place: Vector3; // m, which is around here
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
  private readonly spare: Mover[] = []; // colliders of things that have gone: the world keeps each for good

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
    const core = T.half.clone().subScalar(CR).max(THIN);
    const it: LooseItem = {
      kind,
      K,
      T,
      half: T.half.clone(),
      core,
      inner: K.round ? core.clone().multiply(SQUARE) : core,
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
      sp: new Vector3(),
      sq: new Quaternion(),
      stuck: 0,
      place: new Vector3(),
      aRef: 0,
      out: false,
      gone: false,
      brake: options.brake ?? false,
      mover: null,
      idx: -1,
    };
    if (it.m >= HAS_COLLIDER) this.giveCollider(it);
    this.list.push(it);
    this._reindex();
    return it;
  }

  /** Once a substep of h s, under the acceleration `a` besides gravity. */
  step(h: number, a: Readonly<Vector3>, suction: Suction): void {
    const felt = a.length();
    for (const m of this.game.world.movers.list) if (sweeps(m)) this.wakeNear(m);
    for (const it of this.list) {
      if (!it.sleep || it.out) {
        it.pp.copy(it.p);
        it.pq.copy(it.q);
      }
      if (it.out) continue;
      if (it.sleep) {
        if (Math.abs(felt - it.aRef) < STIRS && !suction(it.p, way, it)) continue;
        this.wake(it);
      }
      move(this.game, it, h, a, suction);
      if (!it.mover && it.m > SWEPT_ASIDE) meetPeople(this.game, it);
      rest(it, h, felt);
      if (it.p.y < DEPTHS) it.out = true;
    }
    for (const it of this.list) if (it.mover) follow(it.mover, it);
  }

  /** The nearest thing that a ray meets within maxT m, also outside. */
  ray(o: Vector3, d: Vector3, maxT: number): { it: LooseItem; t: number } | null {
    let hit: LooseItem | null = null;
    let nearest = maxT;
    for (const it of this.list) {
      const t = rayBox(it, o, d, nearest);
      if (t < 0 || (hit && t >= nearest)) continue;
      hit = it;
      nearest = t;
    }
    return hit && { it: hit, t: nearest };
  }

  /** An impulse in N s at a point of the world. */
  impulse(it: LooseItem, point: Readonly<Vector3>, jx: number, jy: number, jz: number): void {
    this.wake(it);
    strike(it, point, jx, jy, jz);
  }

  wake(it: LooseItem): void {
    it.sleep = false;
    it.still = it.stuck = 0;
  }

  remove(it: LooseItem): void {
    it.gone = true;
    if (it.mover) {
      it.mover.active = false;
      it.mover.owner = null;
      this.spare.push(it.mover);
      it.mover = null;
    }
    const i = this.list.indexOf(it);
    if (i >= 0) this.list.splice(i, 1);
    this._reindex();
  }

  clear(): void {
    for (const it of [...this.list]) this.remove(it);
  }

  /** Once a frame. What moves is drawn between the last two substeps. */
  update(): void {
    const { physAlpha } = this.game;
    for (const { T, p, q, pp, pq, idx, sleep, out } of this.list) {
      if (!T.im) continue;
      if (sleep || out) pose.compose(p, q, ONE);
      else pose.compose(at.lerpVectors(pp, p, physAlpha), turn.slerpQuaternions(pq, q, physAlpha), ONE);
      T.im.setMatrixAt(idx, pose);
    }
    for (const { im } of this.tpls) if (im) im.instanceMatrix.needsUpdate = true;
  }

  /** Each template draws as many as there are. */
  _reindex(): void {
    for (const { im } of this.tpls) if (im) im.count = 0;
    for (const it of this.list) if (it.T.im) it.idx = it.T.im.count++;
  }

  /** A door that opens takes along what lies in its way. */
  private wakeNear(m: Mover): void {
    for (const it of this.list) {
      if (!it.sleep || it.out) continue;
      const far = m.rad + it.half.length();
      if (it.p.distanceToSquared(m.pos) < far * far) this.wake(it);
    }
  }

  private giveCollider(it: LooseItem): void {
    const { movers } = this.game.world;
    const m = this.spare.pop() ?? movers.add({ half: [0, 0, 0] });
    m.light = m.loose = true;
    m.half.copy(it.half);
    m.rad = m.half.length();
    m.mass = it.m;
    m.owner = it;
    m.active = true;
    m.noPlayer = it.kind !== 'cart';
    m.pushK = m.noPlayer ? 0 : PUSHED;
    m.react = (x, y, z, jx, jy, jz) => {
      if (it.sleep && Math.hypot(jx, jy, jz) < BEARS * it.m) return;
      it.sleep = false;
      strike(it, at.set(x, y, z), jx, jy, jz);
    };
    m.onHit = (c) => startle(c, m);
    it.mover = m;
    follow(m, it);
  }
}

function strike(
  { p, v, w, m, iInv }: LooseItem,
  point: Readonly<Vector3>,
  jx: number,
  jy: number,
  jz: number,
) {
  at.subVectors(point, p).cross(way.set(jx, jy, jz));
  v.addScaledVector(way, 1 / m);
  w.addScaledVector(at, iInv);
}

function follow(m: Mover, { p, q, v, w, sleep }: LooseItem): void {
  m.pos.copy(p);
  m.quat.copy(q);
  m.vel.copy(v);
  m.angVel.copy(w);
  m.still = sleep;
}

const sweeps = ({ active, ghost, loose, still, vel, angVel }: Mover): boolean =>
  active && !ghost && !loose && !still && vel.lengthSq() + angVel.lengthSq() > SWEEPS * SWEEPS;

// ---- rest

/**
 * It sleeps once no corner has left its place for a while: what is left of its spin says nothing. A bag that is jammed
 * between armrests may rock for good; so it also sleeps when it gets nowhere.
 */
function rest(it: LooseItem, h: number, felt: number): void {
  if (it.still === 0 || strayed(it) > STIRRED) {
    it.sp.copy(it.p);
    it.sq.copy(it.q);
    it.still = 0;
  }
  if (it.stuck === 0 || it.p.distanceTo(it.place) > ROCKS) {
    it.place.copy(it.p);
    it.stuck = 0;
  }
  it.still += h;
  it.stuck += h;
  if (it.still <= STILL && it.stuck <= STUCK) return;
  it.sleep = true;
  it.aRef = felt;
  it.v.set(0, 0, 0);
  it.w.set(0, 0, 0);
}

/** m, as far as any corner can have got. */
function strayed({ p, q, sp, sq, half }: LooseItem): number {
  const cos = Math.min(1, Math.abs(q.dot(sq))); // of half the angle between
  return p.distanceTo(sp) + 2 * Math.sqrt(1 - cos * cos) * half.length();
}

// ---- rays

/** m to it; -1 when the ray misses it or meets it further than maxT. */
function rayBox({ p, q, half }: LooseItem, o: Vector3, d: Vector3, maxT: number): number {
  turn.copy(q).conjugate();
  at.subVectors(o, p).applyQuaternion(turn);
  way.copy(d).applyQuaternion(turn);
  let enter = 0;
  let leave = maxT;
  for (let axis = 0; axis < 3; axis++) {
    const from = at.getComponent(axis);
    const slope = way.getComponent(axis);
    const side = half.getComponent(axis) + GROWN;
    if (Math.abs(slope) < 1e-9) {
      if (Math.abs(from) > side) return -1;
      continue;
    }
    const middle = -from / slope;
    const width = side / Math.abs(slope);
    enter = Math.max(enter, middle - width);
    leave = Math.min(leave, middle + width);
  }
  return enter <= leave ? enter : -1;
}
