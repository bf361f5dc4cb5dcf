// grenade-tool.ts: the hand that throws, and everything thrown or dropped that lies about in the world, whoever made it.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Input } from '../../core/input';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import { shatter } from './fire-bottle';
import { flashbang } from './flashbang';
import { stepThrown } from './flight';
import { KINDS, type LiveThrowable, type SpawnOptions, type ThrownKind } from './kinds';
import { customBand } from './models/grenade';
import { throwableModel } from './models/throwable-model';
import * as setting from './setting-off';
import { throwHeld } from './throwing';

const MAXG = 64; // loose things: play hardly ever reaches it

export class GrenadeTool {
  kind: ThrownKind = 'frag'; // in the hand
  readonly live: LiveThrowable[] = []; // oldest first
  holding = false; // the pin is pulled, or the axe is raised
  cooldown = FRACTION; // s of real time until the next throw
  readonly label = ''; // there are always enough
  _dangerT = FRACTION; // s until people near are warned again

  constructor(readonly game: Game) {}

  /** Once a frame, on real time. `active`: something to throw is in the hand, and the hands are free. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    if (this.cooldown > 0) this.cooldown -= dt;
    if (!active) {
      this.holding = false;
      return;
    }
    const axe = this.kind === 'axe'; // its left button chops
    const button = axe ? 2 : 0;
    const can = this.cooldown <= 0;
    if (!this.holding && can && input.mouseJustPressed(button) && !(axe && this.game.axeMelee.busy)) {
      this.holding = true;
      if (this.hasPin) this.game.audio.pin();
    }
    if (this.holding && !input.mouseDown(button)) {
      this.holding = false;
      this.throw(camera, false);
    } else if (!this.holding && can && !axe && input.mouseJustPressed(2)) this.throw(camera, true);
  }

  get hasPin(): boolean {
    return this.kind === 'frag' || this.kind === 'flash';
  }

  /** `under`: rolled from below. */
  throw(camera: PerspectiveCamera, under: boolean): void {
    throwHeld(this, camera, under);
  }

  /** Puts a loose thing at p with the velocity v. `fuse`: s; Infinity for none. */
  spawn(
    p: Readonly<Vector3>,
    v: Readonly<Vector3>,
    fuse: number,
    kind: ThrownKind = 'frag',
    { inert = false, custom = null, glType = 'he' }: SpawnOptions = {},
  ): LiveThrowable {
    if (this.live.length >= MAXG) this.loseOldest();
    const mesh = throwableModel(kind, !inert, glType);
    mesh.position.copy(p);
    if (custom) mesh.add(customBand());
    this.game.world.scene.add(mesh);
    const g: LiveThrowable = {
      kind,
      mesh,
      p: mesh.position,
      v: new Vector3().copy(v),
      w: inert
        ? new Vector3(uniform(-3, 3), uniform(-2, 2), uniform(-3, 3))
        : new Vector3(uniform(-10, 10), uniform(-4, 4), uniform(-10, 10)),
      r: KINDS[kind].r,
      fuse,
      idle: 0,
      ground: false,
      skipCar: this.game.player.vehicle ?? null,
      inert,
      custom,
      glType,
      stuck: null,
      stuckT: 0,
      wet: false,
      wetT: 0,
      blinkT: 0,
      hit: 0,
      hitN: new Vector3(0, 1, 0),
      hitC: null,
      hitI: 0,
      bluntC: null,
      bluntT: -1,
    };
    this.live.push(g);
    return g;
  }

  /** Once a frame, on world time. */
  step(dt: number): void {
    if (dt > 0 && this.live.length > 0) stepThrown(this, dt);
  }

  /** Takes everything away without a sound, and the white out of the player's eyes. */
  clear(): void {
    for (const g of [...this.live]) this._remove(g);
    this.game.blind = 0;
    this.game.chip?.clear();
  }

  // ---- what sets things off

  /** The remote control. Returns how many charges will follow. */
  detonateC4(): number {
    return setting.detonateC4(this);
  }

  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    setting.shake(this, centre, OP);
  }

  /** The first thing on a bullet's way that it can set off. */
  rayC4(o: Vector3, d: Vector3, maxT: number): setting.ThrowableHit | null {
    return setting.rayC4(this, o, d, maxT);
  }

  shotC4(g: LiveThrowable): void {
    setting.shotC4(g);
  }

  _detonate(g: LiveThrowable): void {
    setting.detonate(this, g);
  }

  _shatter(g: LiveThrowable): void {
    shatter(this, g);
  }

  _flashbang(p: Vector3): void {
    flashbang(this.game, p);
  }

  _remove(g: LiveThrowable): void {
    const i = this.live.indexOf(g);
    if (i < 0) return;
    this.live.splice(i, 1);
    g.mesh.removeFromParent();
    g.mesh.free();
  }

  private loseOldest(): void {
    const [oldest] = this.live;
    if (oldest.inert) this._remove(oldest);
    else this._detonate(oldest);
  }
}
