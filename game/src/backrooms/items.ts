// items.ts: the loose laptop and the loose tablet. The things are boxes; the computers are drawn, and stop people, where these are.

import { Matrix4, Quaternion, Vector3 } from 'three';
import { toCopy } from '../core/repeating';
import type { Game } from '../game';
import type { BoxSpec } from '../world/course';
import { Loose, type LooseItem } from '../world/loose/loose';
import { PERIOD } from '../world/maps/backrooms/hash';
import type { MazeItem } from '../world/maps/backrooms/placing';
import type { Mover } from '../world/movers';

export interface ItemHit {
  readonly kind: string;
  readonly t: number; // m
  readonly it: LooseItem;
}

/** A computer, and its box while it has not fallen out of the world. */
interface Thing {
  readonly spec: MazeItem;
  readonly parts: readonly Part[];
  it: LooseItem | null;
  synced: boolean; // its colliders stand where it sleeps
}

/** One of its colliders, in the frame of its group. */
interface Part {
  readonly m: Mover;
  readonly lp: Vector3;
  readonly lq: Quaternion;
}

const DEPTHS = -40; // m
const LIES = 0.025; // m over half its thickness, below which it lies flat
const SLOW = 0.01; // m2/s2
const CALM = new Vector3();
const noWind = () => false;

// N s for each J or kPa m2, and the most for each kg
const SHOT = { J: 0.004, most: 6 };
const BLAST = { J: 1.6, most: 20, least: 5 };
const PUNCH = { fist: 3, bat: 8, most: 4 };
const KEEPS = { laptop: 0.4, tablet: 0.7 }; // of a bullet's speed
const PULL = 12; // 1/s
const ONE = new Vector3(1, 1, 1);

const at = new Vector3();
const way = new Vector3();
const turn = new Quaternion();
const pose = new Matrix4();

export class MazeItems {
  private readonly loose: Loose;
  private readonly things: Thing[];

  constructor(
    private readonly game: Game,
    specs: readonly MazeItem[],
  ) {
    this.loose = new Loose(game, []);
    this.things = specs.map((spec) => ({ spec, parts: partsOf(spec), it: null, synced: false }));
    this.lay();
  }

  get groups(): MazeItem['g'][] {
    return this.things.filter(({ it }) => it !== null).map(({ spec }) => spec.g);
  }

  /** Where the map placed them. */
  lay(): void {
    this.loose.clear();
    for (const thing of this.things) {
      const { kind, half, p, q, g } = thing.spec;
      thing.it = this.loose.add(kind, p.x, p.y, p.z, { q, tpl: { kind, geo: null, half } });
      if (thing.it) this.loose.wake(thing.it); // one that leans finds its hold first
      g.visible = true;
      for (const { m } of thing.parts) Object.assign(m, { active: true, light: true, loose: true });
      this.place(thing);
      draw(thing, 1);
    }
  }

  /** Once a substep of h s. */
  step(h: number): void {
    this.loose.step(h, CALM, noWind);
    for (const thing of this.things) {
      const { it, spec } = thing;
      if (!it) continue;
      if (it.p.y < DEPTHS) this.lose(thing, it);
      else if (!it.sleep || !thing.synced) {
        const flat = it.p.y < spec.half.y + LIES && it.v.lengthSq() < SLOW;
        if (flat && !it.sleep) it.w.multiplyScalar(0.5); // a thin box would rock from corner to corner
        this.place(thing);
      }
    }
  }

  private lose(thing: Thing, it: LooseItem): void {
    thing.spec.g.visible = false;
    for (const { m } of thing.parts) m.active = false;
    this.loose.remove(it);
    thing.it = null;
  }

  /** Its colliders. */
  private place(thing: Thing): void {
    const { it, spec, parts } = thing;
    if (!it) return;
    const origin = originOf(spec, it.p, it.q);
    for (const { m, lp, lq } of parts) {
      m.pos.copy(lp).applyQuaternion(it.q).add(origin);
      m.quat.copy(it.q).multiply(lq);
      m.inv.copy(m.quat).conjugate();
      m.vel.copy(it.v);
      m.angVel.copy(it.w);
      m.still = it.sleep;
    }
    thing.synced = it.sleep;
  }

  /** To the copies that are nearest to the player; then they are drawn. Once a frame. */
  follow({ x, z }: Readonly<Vector3>): void {
    for (const thing of this.things) {
      const { it } = thing;
      if (!it) continue;
      way.set(toCopy(it.p.x, x, PERIOD), 0, toCopy(it.p.z, z, PERIOD));
      if (way.x !== 0 || way.z !== 0) {
        for (const p of [it.p, it.pp, it.sp]) p.add(way);
        this.place(thing);
      }
      draw(thing, this.game.physAlpha);
    }
  }

  // ---- what strikes them

  ray(o: Vector3, d: Vector3, maxT: number): ItemHit | null {
    const hit = this.loose.ray(o, d, maxT);
    return hit && { kind: 'item', ...hit };
  }

  shot(it: LooseItem, p: Vector3, dir: Vector3, E: number): number {
    const { audio, effects } = this.game;
    this.strike(it, p, dir, Math.min(SHOT.most * it.m, SHOT.J * E));
    audio.impact('metal', p);
    effects.arc(p, 0.3);
    return it.kind === 'tablet' ? KEEPS.tablet : KEEPS.laptop;
  }

  punch(o: Vector3, d: Vector3, reach: number, bat: boolean): boolean {
    const hit = this.loose.ray(o, d, reach);
    if (!hit) return false;
    const J = Math.min(PUNCH.most * hit.it.m, bat ? PUNCH.bat : PUNCH.fist);
    this.strike(hit.it, at.copy(o).addScaledVector(d, hit.t), d, J);
    return true;
  }

  /** With J N s along d, and a little upwards. */
  private strike(it: LooseItem, p: Readonly<Vector3>, d: Readonly<Vector3>, J: number): void {
    this.loose.impulse(it, p, J * d.x, J * (d.y + 0.2), J * d.z);
  }

  /** `OP`: kPa at d m. */
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    for (const it of this.loose.list) {
      const r = Math.max(0.2, way.subVectors(it.p, centre).length());
      const P = OP(r);
      if (P < BLAST.least) continue;
      const { x, y, z } = it.half;
      const J = Math.min(BLAST.most * it.m, BLAST.J * P * Math.max(x * y, y * z, x * z));
      way.divideScalar(r).multiplyScalar(J);
      this.loose.impulse(it, it.p, way.x, way.y + 0.3 * J, way.z);
    }
  }

  /** What leans on a wall that breaks falls over. */
  wakeBeside({ min, max }: BoxSpec): void {
    for (const it of this.loose.list) {
      const { x, y, z } = it.p;
      const beside = x > min[0] - 0.5 && x < max[0] + 0.5 && z > min[2] - 0.5 && z < max[2] + 0.5;
      if (beside && y < max[1] + 0.3) this.loose.wake(it);
    }
  }

  // ---- in the hand

  /** The point that a ray meets after t m, in the thing's frame. */
  inFrame({ p, q }: LooseItem, o: Vector3, d: Vector3, t: number): Vector3 {
    return new Vector3().copy(o).addScaledVector(d, t).sub(p).applyQuaternion(turn.copy(q).conjugate());
  }

  /** Returns the point that is held. */
  pull(it: LooseItem, lp: Vector3, target: Vector3, dt: number): Vector3 {
    if (it.gone) return target;
    this.loose.wake(it);
    at.copy(lp).applyQuaternion(it.q).add(it.p);
    it.v.lerp(way.subVectors(target, at).multiplyScalar(PULL), Math.min(1, PULL * dt));
    it.w.multiplyScalar(0.92);
    return at;
  }
}

const partsOf = ({ g }: MazeItem): Part[] => g.userData.mv ?? [];

/** Of its group, when its box is there. */
function originOf({ co, sink }: MazeItem, p: Readonly<Vector3>, q: Readonly<Quaternion>): Vector3 {
  at.copy(co).applyQuaternion(q).negate().add(p);
  at.y -= sink;
  return at;
}

/** Between the last two substeps. */
function draw({ it, spec }: Thing, alpha: number): void {
  if (!it) return;
  const k = it.sleep ? 1 : alpha;
  turn.slerpQuaternions(it.pq, it.q, k);
  way.lerpVectors(it.pp, it.p, k);
  spec.g.matrix.copy(pose.compose(originOf(spec, way, turn), turn, ONE));
  spec.g.matrixWorldNeedsUpdate = true;
}
