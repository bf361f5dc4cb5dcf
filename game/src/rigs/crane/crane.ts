// crane.ts: the harbour's crane. It turns on its portal, raises its boom and lets down a magnet that lifts containers and
// cars. The player works it from its cab.
//
// Its own frame, the house's: the origin is on the deck where it turns, +X along the boom, +Y up, the cab at -Z.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Input } from '../../core/input';
import { clamp, FRACTION } from '../../core/maths';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { InteractPoint } from '../../player/interact';
import type { Player } from '../../player/player';
import type { Course, Point } from '../../world/course';
import type { Holder } from '../containers/body';
import { CabGlass, type GlassHit } from './cab-glass';
import { Colliders } from './colliders';
import { Touches, touchAround } from './contacts';
import { swing } from './hook';
import { type CraneLoad, grab, isGone, letGo, poseLoad, warn } from './load';
import { CraneModel } from './model';
import * as cab from './operator';
import { CranePose, poseMagnet, tipAt } from './pose';

type Place = NonNullable<Course['crane']>;

/** What its operator asks for: -1, 0 or 1 each. */
export interface CraneControls {
  slew: number; // to the left
  luff: number; // boom up and in
  hoist: number; // hook up
  slow: boolean; // all of it finely
}

const SLEW = { most: 0.22, from: 0.14, to: 0.224 }; // rad/s, and rad/s2 while a key is held and after
const LUFF = { speed: 0.07, low: 0.2, high: 1.36 }; // rad/s, rad over the horizontal
const HOIST = { speed: 1.8, short: 1.5, long: 46 }; // m/s, m
const WINCH = 9; // m/s2: faster than that, a falling hook would leave the rope slack and drop into it
const FINE = 0.3;

export class Crane implements Holder {
  readonly axis: Vector3; // where it turns, on the deck
  readonly ctl: CraneControls = { slew: 0, luff: 0, hoist: 0, slow: false };
  om = FRACTION; // rad/s of its slewing
  rope: number = FRACTION; // m that the winch has paid out, as the operator reads it:
  reach: number = FRACTION; // the winch gets there a moment later, and the hook hangs by this much;
  reachV = FRACTION; // m/s
  readonly now = new CranePose();
  readonly before = new CranePose(); // at the start of the last substep
  readonly shown = new CranePose(); // as it is drawn, between the two
  readonly tipV = new Vector3(); // m/s of the boom's tip
  readonly vel = new Vector3(); // m/s of the hook, and of all that hangs on it
  magnet = false;
  load: CraneLoad | null = null;
  _warnT = FRACTION; // s
  _hitT = Number.NEGATIVE_INFINITY; // s of world time: impacts count again from then on
  readonly touches = new Touches();

  private readonly colliders: Colliders;
  private readonly glass: CabGlass;
  private readonly model: CraneModel;
  private readonly door: InteractPoint;

  constructor(
    readonly game: Game,
    { x, z, deckY, yaw0 = 0 }: Place,
  ) {
    this.axis = new Vector3(x, deckY, z);
    this.now.theta = yaw0;
    this.now.phi = 0.62;
    this.rope = this.reach = 12;
    tipAt(this.axis, this.now, this.now.tip);
    this.now.H.copy(this.now.tip).setY(this.now.tip.y - this.rope);
    this.colliders = new Colliders(game.world.movers, this);
    this.glass = new CabGlass(game);
    this.model = new CraneModel(game.world.scene, this.glass.panes);
    for (const part of ['house', 'hook', 'magnet'] as const) this.colliders[part].drawn = this.model[part];
    for (const { m } of this.colliders.shell) m.drawn = this.model.house;
    this.door = game.interact.add({
      pos: new Vector3(),
      range: 2.6,
      label: () => t('int.crane.enter'),
      fn: () => game.enterCrane(this),
      enabled: () => !game.player.crane && game.player.position.y > deckY - 0.6,
    });
    this.step(0);
    this.before.copy(this.now);
    this.update(0);
  }

  get theta(): number {
    return this.now.theta;
  }

  /** m from where it turns to the boom's tip. */
  get radius(): number {
    return Math.hypot(this.now.tip.x - this.axis.x, this.now.tip.z - this.axis.z);
  }

  /** kg on the hook. */
  get loadMass(): number {
    return this.load?.mass ?? 0;
  }

  // ---- the operator

  /** Once a frame, while somebody works it. */
  control(input: Input): void {
    const on = (key: string) => Number(input.down(key));
    this.ctl.slew = on('KeyA') - on('KeyD');
    this.ctl.luff = on('KeyS') - on('KeyW');
    this.ctl.hoist = on('Space') - on('KeyC');
    this.ctl.slow = input.down('ShiftLeft') || input.down('ShiftRight');
    if (input.mouseJustPressed(0)) this.toggleMagnet();
  }

  toggleMagnet(): void {
    this.magnet = !this.magnet;
    this.game.audio.click();
    if (!this.magnet && this.load) {
      letGo(this);
      this.game.audio.click();
    }
  }

  /** Lets go of everything without a sound. */
  dropAll(): void {
    if (this.load) letGo(this);
    this.magnet = false;
  }

  seatWorld(out: Vector3): Vector3 {
    return cab.seatWorld(this, out);
  }

  camera(camera: PerspectiveCamera, player: Player): void {
    cab.camera(this, camera, player);
  }

  /** Where one stands after leaving the cab. */
  exitPose(): Point & { yaw: number } {
    return cab.exitPose(this);
  }

  shadowFocus(out: Vector3): Vector3 {
    return out.addVectors(this.axis, this.shown.H).multiplyScalar(0.5).setY(0);
  }

  // ---- motion

  /** One physics substep of h seconds, after the cars and before the containers. */
  step(h: number): void {
    this.before.copy(this.now);
    if (this.load && isGone(this, this.load)) this.dropAll();
    if (h > 0) {
      this.drive(h);
      swing(this, h);
      touchAround(this, h);
      if (this.magnet && !this.load) grab(this);
    }
    poseMagnet(this.now);
    if (this.load) poseLoad(this, this.load, h);
    this.colliders.sync(this);
    if (h > 0) warn(this, h);
  }

  private drive(h: number): void {
    const { ctl, now, tipV } = this;
    const k = ctl.slow ? FINE : 1;
    const most = (ctl.slew === 0 ? SLEW.to : SLEW.from) * h;
    this.om += clamp(ctl.slew * SLEW.most * k - this.om, -most, most);
    now.theta += this.om * h;
    now.phi = clamp(now.phi + ctl.luff * LUFF.speed * k * h, LUFF.low, LUFF.high);
    this.rope = clamp(this.rope - ctl.hoist * HOIST.speed * k * h, HOIST.short, HOIST.long);
    this.turnWinch(h);
    tipAt(this.axis, now, now.tip);
    tipV.subVectors(now.tip, this.before.tip).divideScalar(h);
  }

  /** Speeds up and brakes so that it stops where the operator wants it. */
  private turnWinch(h: number): void {
    const left = this.rope - this.reach;
    const speed = Math.sign(left) * Math.min(Math.abs(left) / h, Math.sqrt(2 * WINCH * Math.abs(left)));
    this.reachV += clamp(speed - this.reachV, -WINCH * h, WINCH * h);
    this.reach += this.reachV * h;
  }

  // ---- what is seen of it

  /** Once a frame, also while the world stands still. */
  update(dt: number): void {
    const { shown, axis, door } = this;
    shown.between(this.before, this.now, this.game.physAlpha);
    tipAt(axis, shown, shown.tip);
    this.model.update(this, dt);
    door.pos.set(1.9, 2.75, -2.9);
    cab.toWorld(axis, shown.theta, door.pos);
  }

  rayGlass(o: Vector3, d: Vector3, maxT: number): GlassHit | null {
    return this.glass.ray(this, o, d, maxT);
  }

  /** A pane takes E J along `dir`. */
  glassHit(hit: GlassHit, E: number, dir: Vector3 | null = null): void {
    this.glass.hit(hit, E, dir);
  }

  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    this.glass.blast(centre, OP);
  }

  repairGlass(): void {
    this.glass.repair();
  }
}
