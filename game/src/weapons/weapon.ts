// weapon.ts: one gun: its magazine, trigger, spread and reload. What is seen of it in the hand is its view's part;
// what it fires flies on in bullets.ts.

import type { PerspectiveCamera, Vector3 } from 'three';
import type { Input } from '../core/input';
import { FRACTION } from '../core/maths';
import { S } from '../core/settings';
import type { Game } from '../game';
import { raise } from './aimed';
import { projectileOf } from './bullets/projectiles';
import { newShot, RANGE, type ShotState } from './bullets/shot-state';
import { stepShot } from './bullets/step';
import { fire } from './firing';
import { type GunProfile, reloadSounds, type SoundKind, soundKind } from './profiles';
import { delayFirstCue, type Reload, type ReloadCue, startReload, tickReload } from './reloading';

/** What a gun drives in the hand of whoever holds it. */
export interface GunView {
  /** Writes the world point at which the muzzle is seen. */
  getMuzzleWorld(camera: PerspectiveCamera, out: Vector3): unknown;
  /** The same of an open cylinder, out of which cases fall. */
  getCylinderWorld?(camera: PerspectiveCamera, out: Vector3): unknown;
  /** `empty`: this was the last round. */
  fire(empty: boolean): void;
  startReload(reload: Readonly<Reload>): void;
  /** A stage of the reload: `out`, `in`, `rack` ... `done`. */
  event?(cue: string): void;
}

const MAX_MOVE_SPREAD = 1.6; // x the walking speed
const AIRBORNE_SPREAD = 1.2; // deg
const SCOPE_FULL = 0.95; // of the opacity of its picture
const AFTER_CLICK = 0.22; // s: the click of an empty gun is heard before its reload

export class Weapon {
  over: GunProfile | null = null; // what is mounted; its missing fields read through to the profile below
  ammo: number; // rounds
  cooldown = FRACTION; // s to the next shot; below 0 in the frame in which it ends: by so much the frame is late
  spread = 0; // deg
  _aimed = 0; // deg: the same, had the gun been at the eye all the time
  readonly reload: Reload = { t: -1, duration: 1 };

  _hammerT = -1; // s until the hammer is heard; -1 for none
  readonly _cues: ReloadCue[] = []; // still to come, earliest first
  _spent = 0; // cases in the cylinder when the reload began
  _key: string | null = null; // in game.guns, once it has been looked for

  /** Without a profile it is the pistol, whose profile is live. */
  constructor(
    readonly game: Game,
    readonly vm: GunView,
    readonly profile: GunProfile | null = null,
  ) {
    this.ammo = this.W.magSize;
  }

  /** The profile of this moment. Never kept: attachments and the debug menu change it under way. */
  get W(): GunProfile {
    return this.over ?? this.profile ?? S.weapon;
  }

  /** s left of the reload, 0 while none runs. */
  get reloading(): number {
    const { t, duration } = this.reload;
    return t < 0 ? 0 : duration - t;
  }

  get soundKind(): SoundKind {
    return soundKind(this.W);
  }

  /** Prefix of its reload recordings. */
  get sfx(): string {
    return reloadSounds(this.W);
  }

  /** The look of what it fires. */
  get projKind(): string {
    return projectileOf(this.W);
  }

  /** Each frame on real time. `active`: it is in the player's hand and free to be used. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    this.cooldown = this.cooldown > 0 ? this.cooldown - dt : 0;
    this._tickHammer(dt, active);
    tickReload(this, dt, camera, active);
    if (!active) return;
    const aiming = this._aim(dt, input);
    if (input.justPressed('KeyR')) this.startReload();
    this._trigger(input, camera);
    this._settle(dt, aiming);
  }

  /** False when it is full or reloads already. */
  startReload(): boolean {
    return startReload(this);
  }

  fire(camera: PerspectiveCamera): void {
    fire(this, camera);
  }

  // ---- its bullets

  shot(origin: Vector3, dir: Vector3): ShotState {
    return newShot(this, origin, dir);
  }

  /** Flies a bullet `len` metres on, through all that it meets. */
  step(st: ShotState, len: number): ShotState {
    return stepShot(this, st, len);
  }

  /** A shot that arrives at once. */
  trace(origin: Vector3, dir: Vector3): ShotState {
    return this.step(this.shot(origin, dir), RANGE);
  }

  // ---- the phases of a frame

  _tickHammer(dt: number, active: boolean): void {
    if (this._hammerT < 0) return;
    this._hammerT -= dt;
    if (this._hammerT >= 0) return;
    this._hammerT = -1;
    if (active) this.game.audio.reload(this.sfx, 'hammer');
  }

  _aim(dt: number, input: Input): boolean {
    const { player } = this.game;
    const { adsTime } = this.W;
    const rate = 2.2 / Math.max(0.02, player.bodycam ? 2 * adsTime : adsTime);
    return raise(player, input, this.reloading > 0, rate, dt);
  }

  _trigger(input: Input, camera: PerspectiveCamera): void {
    const held = Boolean(this.W.auto) && this.ammo > 0 && input.mouseDown(0);
    if (!held && !input.mouseJustPressed(0)) return;
    if (this.reloading > 0 || this.cooldown > 0) return;
    if (this.ammo > 0 || S.debug.infiniteAmmo) {
      this.fire(camera);
      return;
    }
    this.game.audio.dryFire();
    if (this.startReload()) delayFirstCue(this, AFTER_CLICK);
  }

  /** Running and jumping open the spread; it closes again as fast as the gun allows. */
  _settle(dt: number, aiming: boolean): void {
    const { player } = this.game;
    const { spreadAds, spreadHip, spreadRecover } = this.W;
    const speed = Math.hypot(player.velocity.x, player.velocity.z) / Math.max(1, S.player.walkSpeed);
    const moving = 0.8 * Math.min(MAX_MOVE_SPREAD, speed) + (player.onGround ? 0 : AIRBORNE_SPREAD);
    const calmer = spreadRecover * dt;
    this.spread = Math.max((aiming ? spreadAds : spreadHip) + moving, this.spread - calmer);
    this._aimed = Math.max(spreadAds + moving, this._aimed - calmer);
    // What lies under the mark of a scope is hit, however lately the gun has come up from the hip.
    if (aiming && this.scopeFull) this.spread = Math.min(this.spread, this._aimed);
  }

  private get scopeFull(): boolean {
    return Boolean(this.W.scope) && this.game.sniper?.scoped > SCOPE_FULL;
  }
}
