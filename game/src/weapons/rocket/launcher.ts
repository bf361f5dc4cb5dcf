// launcher.ts: the rocket launcher: its tube, its sight and what it has in the air. One launcher serves both types.

import type { PerspectiveCamera } from 'three';
import type { Input } from '../../core/input';
import { clamp, FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { raise } from '../aimed';
import type { GunModel } from '../long-guns/model-data';
import { ScopeOverlay } from '../scope/overlay';
import type { Viewmodel } from '../viewmodel';
import { fire } from './firing';
import { type LauncherType, SPEC } from './kinds';
import { type LockState, lockAnew, lockTick, noLock, STAGE_T } from './lock';
import { flyMissile, type LauncherMissile, removeMissile } from './missile';
import { drawSight } from './sight-picture';
import { LauncherView } from './view';

const RAISE = 2.2 / 0.34; // 1/s
const AT_EYE = 0.9; // of the aim, from where on the eye is at the sight
const FADE_IN = 22; // 1/s
const FADE_OUT = 30;
const UNSEEN = 0.01;

export class Launcher {
  loaded = true;
  reloadT = -1; // 0..1, -1 while it rests
  scoped = FRACTION; // 0..1, opacity of the sight's picture
  readonly missiles: LauncherMissile[] = [];
  readonly lock: LockState = noLock();
  readonly view: LauncherView;
  private applied: LauncherType | null = null;
  private readonly overlay = new ScopeOverlay();

  constructor(
    readonly game: Game,
    vm: Pick<Viewmodel, 'scene' | 'camera'>,
  ) {
    this.view = new LauncherView(vm);
  }

  get type(): LauncherType {
    return this.game.mods?.rl === 'stinger' ? 'stinger' : 'normal';
  }

  get visible(): boolean {
    return this.view.show > 0.02;
  }

  get busy(): boolean {
    return this.reloadT >= 0;
  }

  /** -1 without a target, then 0, 1, 2 the longer it is held. */
  get stage(): number {
    return this.lock.tgt ? Math.min(2, Math.floor(this.lock.t / STAGE_T)) : -1;
  }

  /** Once a frame, on real time. `active`: it is in the hand, and the hands are free. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    this.applyType();
    this.reload(dt);
    if (active) this.work(dt, input, camera);
    else {
      this.scoped = Math.max(0, this.scoped - FADE_OUT * dt);
      lockAnew(this.lock);
    }
    this.draw(camera);
  }

  /** False while there is nothing to reload. */
  startReload(): boolean {
    if (this.loaded || this.busy) return false;
    this.reloadT = 0;
    this.game.audio.rocketReload(this.type);
    return true;
  }

  /** Once a frame, on world time. */
  step(simDt: number): void {
    if (simDt <= 0 || this.missiles.length === 0) return;
    for (const missile of [...this.missiles]) {
      if (this.missiles.includes(missile)) flyMissile(this, missile, simDt);
    }
  }

  /** Takes what flies away, without a bang. */
  clear(): void {
    for (const missile of [...this.missiles]) removeMissile(this, missile);
  }

  // ---- what is seen

  setModel(model: GunModel): void {
    this.view.setModel(model);
    this.applied = null;
    this.applyType();
  }

  updateView(dt: number, tool: string, player: Player, mouseDX: number, mouseDY: number): void {
    this.view.update(dt, this, tool === 'rocket', player, mouseDX, mouseDY);
  }

  private applyType(): void {
    const { type } = this;
    if (type === this.applied) return;
    this.applied = type;
    this.view.paint(type);
    lockAnew(this.lock);
  }

  private reload(dt: number): void {
    if (!this.busy) return;
    this.reloadT += dt / SPEC[this.type].reload;
    if (this.reloadT < 1) return;
    this.reloadT = -1;
    this.loaded = true;
  }

  private work(dt: number, input: Input, camera: PerspectiveCamera): void {
    const { player, audio } = this.game;
    const aims = raise(player, input, this.busy, RAISE, dt);
    player.scopeZoom = SPEC[this.type].zoom;
    const open = aims && player.adsBlend > AT_EYE;
    this.scoped += ((open ? 1 : 0) - this.scoped) * clamp((open ? FADE_IN : FADE_OUT) * dt, 0, 1);

    if (input.justPressed('KeyR')) this.startReload();
    if (input.mouseJustPressed(0) && !this.busy) {
      if (this.loaded || S.debug.infiniteAmmo) fire(this, camera);
      else {
        audio.dryFire();
        this.startReload();
      }
    }
    if (this.type === 'stinger' && this.scoped > 0.5) lockTick(this, camera, dt);
    else lockAnew(this.lock);
  }

  private draw(camera: PerspectiveCamera): void {
    const pen = this.scoped > UNSEEN ? this.overlay.open() : this.overlay.close();
    if (!pen) return;
    pen.globalAlpha = this.scoped;
    drawSight(pen, this.overlay, this, camera);
  }
}
