// ropes.ts: hemp ropes that the player ties to bodies, walls and cars, holds by one end, reels in and pays out.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { nearestBody } from '../../body/creature/picking';
import type { Input } from '../../core/input';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Mover } from '../../world/movers';
import { handAt } from '../drag-line';
import { RopeMeshes } from './drawing';
import { bodyEnd, endAt, moverEnd, type RopeEnd, type WandEnd, wakeEnd } from './ends';
import { pull, reel } from './holds';
import { leash } from './leash';
import { link } from './links';
import { pickEnd, pickRope, pickSolid } from './picking';
import { MAXR, Rope, type Side } from './rope';
import { pressNeck, strain } from './strain';
import { tear } from './tearing';

const REACH = 8; // m
const NOTCH = 0.15; // m, of the wheel
const SNUG = 0.03; // m that a rope is longer than the way it was tied over
const NEAR_ROPE = 0.12; // m beside it that still aim at a rope
const NEAR_ROPE_TOUCH = 0.25; // with a finger
const LONGEST_FRAME = 1 / 30; // s

const ahead = new Vector3();
const from = new Vector3();
const to = new Vector3();

export interface HeldRope {
  R: Rope;
  side: Side; // that lies in the hand
}

/** What a click did; '' for nothing. */
export type RopeAction = '' | 'rope.tie' | 'rope.pin' | 'rope.pick' | 'rope.off' | 'rope.drop' | 'rope.max';

export class Ropes {
  readonly list: Rope[] = [];
  held: HeldRope | null = null;
  aim: Rope | null = null; // under the crosshair
  readonly tip = new Vector3(); // of the wand
  lastAction: RopeAction = '';
  private readonly wand: WandEnd = { k: 'wand', p: this.tip, v: new Vector3() };
  private readonly hanging = new Set<Creature>();
  private drawn = false; // there was a rope in the last frame
  readonly meshes: RopeMeshes;

  constructor(readonly game: Game) {
    this.meshes = new RopeMeshes(game.world);
  }

  /** Length of the rope in the hand, else of the one that is aimed at. */
  get label(): string {
    const rope = this.held?.R ?? this.aim;
    return rope ? `${rope.want.toFixed(1)} m` : '--';
  }

  // ---- the player

  /** Ties, nails or takes up a rope. */
  click(o: Vector3, d: Vector3, creatures: readonly Creature[]): RopeAction {
    this.lastAction = this.act(o, d, creatures);
    return this.lastAction;
  }

  /** Once a frame. `equipped`: the wand ties ropes; `active`: and may do so now. */
  update(_dt: number, input: Input, camera: PerspectiveCamera, equipped: boolean, active: boolean): void {
    this.followHand(camera);
    if (this.held && !equipped) this._remove(this.held.R);
    this.aim = null;
    if (!active) return;
    if (this.held && input.mouseJustPressed(2)) {
      this._remove(this.held.R);
      this.lastAction = 'rope.drop';
      return;
    }
    if (this.held) {
      if (input.wheel !== 0) this.held.R.reel = true;
    } else {
      const near = this.game.touch?.enabled ? NEAR_ROPE_TOUCH : NEAR_ROPE;
      this.aim = pickRope(this.list, camera.position, camera.getWorldDirection(ahead), REACH, near);
    }
    const rope = this.held?.R ?? this.aim;
    if (!rope || input.wheel === 0) return;
    rope.change(NOTCH * input.wheel);
    wake(rope);
  }

  // ---- each physics substep

  /** First of all: what moves is drawn from here on. */
  snap(): void {
    const h = 1 / S.sim.physicsHz;
    for (const rope of this.list) {
      if (rope.a.k === 'mover') endAt(rope.a, rope.a.p0);
      if (rope.b.k === 'mover') endAt(rope.b, rope.b.p0);
      reel(rope, h);
    }
  }

  /** After the cars. */
  rigid(h: number): void {
    link(this, h);
  }

  /** Before the body's step, and before its own hands take hold. */
  pre(c: Creature): void {
    pull(this.list, c);
  }

  /** After all bodies' steps. */
  post(): void {
    strain(this, 1 / S.sim.physicsHz);
  }

  /** Once a frame after physics, also while the world stands still. */
  draw(simDt: number): void {
    const { game, list } = this;
    const h = Math.min(simDt, LONGEST_FRAME);
    if (list.length === 0 && this.hanging.size === 0 && !this.drawn) return;
    this.drawn = list.length > 0;
    this.markHanging();
    if (h > 0) tear(list, game.creatures, h);
    this.meshes.update(list, game.physAlpha, h);
  }

  // ---- for others

  /** Ties a rope of a given length, m. */
  add(a: RopeEnd, b: RopeEnd, length: number): Rope {
    const rope = new Rope(a, b, length);
    rope.reel = true;
    rope.span(gap(rope));
    this.list.push(rope);
    wake(rope);
    return rope;
  }

  /** Takes from a wish to walk, m/s, what ropes on that body would not allow. True when there was such a thing. */
  leash(c: Creature, want: Vector3): boolean {
    return leash(this.list, c, want);
  }

  forget(c: Creature): void {
    this.removeWhere((end) => end.k === 'body' && end.c === c);
    this.hanging.delete(c);
  }

  /** What its owner takes away or puts elsewhere leaves its ropes behind. */
  forgetOwner(owner: object & { readonly mover?: Mover }): void {
    this.removeWhere((end) => end.k === 'mover' && (end.m === owner.mover || end.m.owner === owner));
  }

  clear(): void {
    for (const c of this.hanging) this.letGo(c);
    this.hanging.clear();
    for (const rope of this.list) wake(rope);
    this.list.length = 0;
    this.held = this.aim = null;
  }

  _remove(rope: Rope): void {
    const at = this.list.indexOf(rope);
    if (at >= 0) this.list.splice(at, 1);
    wake(rope); // who hung there asleep falls
    if (this.held?.R === rope) this.held = null;
    if (this.aim === rope) this.aim = null;
  }

  private removeWhere(test: (end: RopeEnd) => boolean): void {
    for (const rope of [...this.list]) if (test(rope.a) || test(rope.b)) this._remove(rope);
  }

  // ---- a click

  private act(o: Vector3, d: Vector3, creatures: readonly Creature[]): RopeAction {
    const { held, list, game } = this;
    const body = nearestBody(creatures, o, d, REACH);
    const solid = pickSolid(game.world, o, d, body ? body.t + 0.05 : REACH);
    const near = Math.min(REACH, (body?.t ?? REACH) + 0.08, (solid?.t ?? REACH) + 0.08);
    const end = pickEnd(held ? [held.R] : list, o, d, near);
    if (end && held) {
      this._remove(held.R);
      game.audio.click(0.25);
      return 'rope.off';
    }
    if (end) {
      this.takeUp(end.R, end.side);
      return 'rope.pick';
    }
    const onBody = body !== null && (!solid || body.t <= solid.t);
    if (!onBody && !solid) return '';
    if (!held && list.length >= MAXR) return 'rope.max';
    const target = onBody ? bodyEnd(body.c, body.particle) : solid && solidEnd(solid);
    if (!target || !this.tie(target)) return '';
    game.audio.click(0.35);
    return onBody ? 'rope.tie' : 'rope.pin';
  }

  private takeUp(R: Rope, side: Side): void {
    R[side] = this.wand;
    R.reel = false;
    this.held = { R, side };
    wake(R);
    this.game.audio.click(0.25);
  }

  /** The rope in the hand, else a new one. */
  private tie(target: RopeEnd): boolean {
    const { held } = this;
    if (!held) {
      const R = new Rope(target, this.wand, 0);
      reel(R, 0);
      this.list.push(R);
      this.held = { R, side: 'b' };
      wake(R);
      return true;
    }
    const { R, side } = held;
    const other = side === 'a' ? R.b : R.a;
    if (isSameLimb(target, other)) return false;
    R[side] = target;
    this.held = null;
    if (!R.reel) R.setLength(gap(R) + SNUG);
    R.span(gap(R));
    wake(R);
    return true;
  }

  private followHand(camera: PerspectiveCamera): void {
    const { tip, game, wand } = this;
    handAt(tip, camera, game.drag?.tipFn);
    wand.v.copy(game.player.velocity);
  }

  // ---- who hangs

  /** Who hangs behaves as if the player held him. */
  private markHanging(): void {
    const { hanging, list } = this;
    for (const { a, b, ex } of list) {
      this.markEnd(a);
      this.markEnd(b);
      pressNeck(a, b, ex);
      pressNeck(b, a, ex);
    }
    for (const c of hanging) {
      if (hangs(list, c)) continue;
      hanging.delete(c);
      this.letGo(c);
    }
  }

  private markEnd(end: RopeEnd): void {
    if (end.k !== 'body' || !end.hang) return;
    end.c.grabbed = true;
    end.c.rag.lastGrab = end.i;
    this.hanging.add(end.c);
  }

  private letGo(c: Creature): void {
    if (this.game.drag?.grab?.h !== c) c.grabbed = false;
  }
}

function hangs(list: readonly Rope[], c: Creature): boolean {
  for (const { a, b } of list) {
    if ((a.k === 'body' && a.hang && a.c === c) || (b.k === 'body' && b.hang && b.c === c)) return true;
  }
  return false;
}

/** m between the ends. */
const gap = ({ a, b }: Rope): number => endAt(a, from).distanceTo(endAt(b, to));

function wake({ a, b }: Rope): void {
  wakeEnd(a);
  wakeEnd(b);
}

const isSameLimb = (a: RopeEnd, b: RopeEnd): boolean =>
  a.k === 'body' && b.k === 'body' && a.c === b.c && a.i === b.i;

function solidEnd({ p, n, m }: { p: Vector3; n: Vector3; m: Mover | null }): RopeEnd {
  return m ? moverEnd(m, p, n) : { k: 'world', p: p.clone(), n: n.clone() };
}
