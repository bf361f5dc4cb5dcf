// under-barrel.ts: the 40 mm launcher under an assault rifle. While it is in use it has the rifle's trigger, sight and
// reload key. One object serves both rifles.

import type { PerspectiveCamera, Vector3 } from 'three';
import { getCustom } from '../../core/custom';
import type { Input } from '../../core/input';
import { approach, FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { raise } from '../aimed';
import type { HeldPose } from '../held-pose';
import type { GunModelData } from '../long-guns/model-data';
import { fire } from './firing';
import { pose } from './pose';
import { finishReload, reloadTick } from './reload';
import { flyRound, type GlRound, removeRound } from './round';
import { GL_TYPES, type GlType } from './types';

const SWITCH = 0.35; // s
const SWITCHED = 9; // 1/s
const KICK = 12; // 1/s
const AIM = 2.2 / 0.26; // 1/s

/** What is in the breech of one rifle's launcher. */
export interface Breech {
  loaded: boolean;
  spent: boolean; // the empty case is still in it
  type: GlType;
}

export class UnderBarrel {
  mode = false; // it is in use, not the rifle
  w = FRACTION; // 0..1, how far the hands have gone over to it
  ammo: GlType = 'he'; // what the next reload loads
  reloadT = -1; // 0..1, -1 while none runs
  kick = FRACTION; // 0..1, the muzzle's jump
  readonly rounds: GlRound[] = [];
  _rlKind = ''; // the rifle whose launcher is reloaded
  _ev = 0; // next cue of the reload
  _swap: GlType | null = null; // an unfired round that is taken out
  private switchT = FRACTION; // s until it can fire
  private readonly breeches = new Map<string, Breech>();

  constructor(readonly game: Game) {}

  has(tool: string): boolean {
    const { mods, longGuns } = this.game;
    return Boolean(mods?.glOf?.(tool) && longGuns.models.get(tool)?.userData.ugl);
  }

  breech(tool: string): Breech {
    let breech = this.breeches.get(tool);
    if (!breech) {
      breech = { loaded: true, spent: false, type: 'he' };
      this.breeches.set(tool, breech);
    }
    return breech;
  }

  get busy(): boolean {
    return this.reloadT >= 0;
  }

  loadedOf(tool: string): boolean {
    return this.breech(tool).loaded;
  }

  typeOf(tool: string): GlType {
    const { loaded, type } = this.breech(tool);
    return loaded ? type : this.ammo;
  }

  /** Once a frame, on real time, before the guns. True while it has the rifle's keys. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean, tool: string): boolean {
    if (this.switchT > 0) this.switchT -= dt;
    const here = this.has(tool);
    if (!here) this.putAway();
    const inUse = this.mode && here;
    this.w += ((inUse ? 1 : 0) - this.w) * approach(SWITCHED, dt);
    this.kick -= this.kick * approach(KICK, dt);
    if (this.busy) reloadTick(this, dt, camera, this._rlKind === tool);
    if (inUse && active) this.work(dt, input, camera, tool);
    return inUse;
  }

  /** Between rifle and launcher. False while either reloads. */
  toggle(): boolean {
    const { tool, guns, audio } = this.game;
    if (!this.has(tool) || this.busy || (guns.get(tool)?.reloading ?? 0) > 0) return false;
    this.mode = !this.mode;
    this.switchT = SWITCH;
    audio.click(0.35);
    return true;
  }

  /** To the next kind of round. A loaded one is taken out for it. */
  cycleAmmo(tool: string): void {
    const offered = GL_TYPES.filter((type) => type !== 'custom' || getCustom('grenade'));
    this.ammo = offered[(offered.indexOf(this.ammo) + 1) % offered.length];
    this.game.audio.click(0.4);
    const { loaded, type } = this.breech(tool);
    if (!this.has(tool) || !loaded || type === this.ammo || this.busy) return;
    this._swap = type;
    this.startReload(tool, true);
  }

  /** The player's own grenade is no more: what was loaded is an ordinary one. */
  forgetCustom(): void {
    if (this.ammo === 'custom') this.ammo = 'he';
    for (const breech of this.breeches.values()) if (breech.type === 'custom') breech.type = 'he';
  }

  startReload(tool: string, swap = false): boolean {
    if (this.busy || (!swap && this.loadedOf(tool) && !S.debug.infiniteAmmo)) return false;
    if (!swap) this._swap = null;
    this.reloadT = 0;
    this._rlKind = tool;
    this._ev = 0;
    return true;
  }

  /** Once a frame, on world time. */
  step(simDt: number): void {
    if (simDt <= 0 || this.rounds.length === 0) return;
    for (const round of [...this.rounds]) {
      if (this.rounds.includes(round)) flyRound(this, round, simDt);
    }
  }

  clear(): void {
    for (const round of [...this.rounds]) removeRound(this, round);
  }

  /** Moves its parts, and the rifle as the launcher wants it. `aim`: where the rifle itself is held to aim. */
  pose(tool: string, gun: GunModelData, ads: number, aim: Vector3, held: HeldPose): void {
    pose(this, tool, gun, ads, aim, held);
  }

  /** A launcher that was taken off in the middle of a reload must not stay open. */
  private putAway(): void {
    this.mode = false;
    if (this.busy && !this.has(this._rlKind)) finishReload(this);
  }

  private work(dt: number, input: Input, camera: PerspectiveCamera, tool: string): void {
    const { player, audio } = this.game;
    raise(player, input, this.busy, AIM, dt);
    player.scopeZoom = 1;
    if (input.justPressed('KeyR')) this.startReload(tool);
    if (!input.mouseJustPressed(0) || this.switchT > 0 || this.busy) return;
    if (this.loadedOf(tool) || S.debug.infiniteAmmo) fire(this, camera, tool);
    else {
      audio.dryFire();
      this.startReload(tool);
    }
  }
}
