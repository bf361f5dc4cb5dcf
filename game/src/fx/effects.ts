// effects.ts: what gunfire leaves in the world: a moment of light, and empty cases.

import { PointLight, type Vector3 } from 'three';
import { uniform } from '../core/random';
import { S } from '../core/settings';
import type { World } from '../world/world';
import { type OnTink, ShellCases } from './shell-cases';

export interface ShellOptions {
  ap?: boolean; // with the red ring
  delay?: number; // s of world time until it leaves the gun
}

interface LateShell {
  t: number; // s left
  muzzle: Vector3;
  right: Vector3;
  up: Vector3;
  fwd: Vector3;
  kind: string;
  ap: boolean;
}

/** A burst of light that fades evenly. */
interface Flash {
  time: number; // s
  power: number; // cd
  range: number; // m
}

const MUZZLE: Flash = { time: 0.05, power: 60, range: 7 };
const EXPLOSION: Flash = { time: 0.18, power: 900, range: 25 };
const PHOTO: Flash = { time: 0.08, power: 45, range: 8 };
const FIRE_LIGHT = 0xffc27a;
const PHOTO_LIGHT = 0xf4f7ff;
const ARC_LIGHT = 0xa9c9ff;

export class Effects {
  /** Serves every flash of the game: another light in the scene would make every shader compile anew. */
  readonly light = new PointLight(FIRE_LIGHT, 0, MUZZLE.range, 2);
  lightT = -1; // s since the running flash began; -1 for none
  flashK = 0; // 0 for that of a muzzle, else that of an explosion
  private burst = MUZZLE; // the running flash
  arcT = 0; // s of glow left
  readonly cases: ShellCases;
  onTink: OnTink | null = null; // a case strikes something
  private readonly pend: LateShell[] = [];

  constructor(readonly world: World) {
    this.cases = new ShellCases(world);
    world.scene.add(this.light);
  }

  /**
   * Throws an empty case out of a gun whose muzzle is there, with these axes. Shorter or turned axes throw it
   * elsewhere: out of a revolver it drops to the shooter's feet.
   */
  shell(
    muzzle: Vector3,
    right: Vector3,
    up: Vector3,
    fwd: Vector3,
    kind = '9mm',
    { ap = false, delay = 0 }: ShellOptions = {},
  ): void {
    if (delay <= 0) {
      this.cases.eject(muzzle, right, up, fwd, kind, ap);
      return;
    }
    this.pend.push({
      t: delay,
      muzzle: muzzle.clone(),
      right: right.clone(),
      up: up.clone(),
      fwd: fwd.clone(),
      kind,
      ap,
    });
  }

  muzzle(p: Vector3): void {
    if (!S.fx.muzzleLight) return;
    this.light.color.setHex(FIRE_LIGHT);
    this.light.position.copy(p);
    this.lightT = 0;
    this.flashK = 0;
    this.burst = MUZZLE;
  }

  /** Of an explosion or heavy muzzle; every strength but 0 looks the same. */
  flash(p: Vector3, k: number): void {
    this.light.color.setHex(FIRE_LIGHT);
    this.light.position.copy(p);
    this.light.position.y += 0.4;
    this.lightT = 0;
    this.flashK = k;
    this.burst = k ? EXPLOSION : MUZZLE;
  }

  /** Of a camera. */
  photo(p: Vector3): void {
    this.light.color.setHex(PHOTO_LIGHT);
    this.light.position.copy(p);
    this.light.position.y += 0.3;
    this.lightT = 0;
    this.burst = PHOTO;
  }

  /** Called each frame while an electric arc burns there. */
  arc(p: Vector3, k = 1): void {
    if (!S.fx.muzzleLight || this.lightT >= 0) return;
    this.light.color.setHex(ARC_LIGHT);
    this.light.position.copy(p);
    this.light.intensity = uniform(4, 18) * k;
    this.light.distance = 3.5;
    this.arcT = 0.05;
  }

  /** World time: a flash stays lit while it stands still. */
  update(dt: number): void {
    this.fadeArc(dt);
    this.fadeFlash(dt);
    this.ejectLate(dt);
    this.cases.update(dt, this.onTink);
  }

  /** Takes the cases away; a flash ends by itself. */
  clear(): void {
    this.pend.length = 0;
    this.cases.clear();
  }

  private fadeArc(dt: number): void {
    if (this.arcT <= 0) return;
    this.arcT -= dt;
    if (this.arcT <= 0 && this.lightT < 0) this.light.intensity = 0;
  }

  private fadeFlash(dt: number): void {
    if (this.lightT < 0) return;
    const { time, power, range } = this.burst;
    this.lightT += dt;
    this.light.intensity = Math.max(0, 1 - this.lightT / time) * power;
    this.light.distance = range;
    if (this.lightT < time) return;
    this.lightT = -1;
    this.flashK = 0;
  }

  private ejectLate(dt: number): void {
    for (let i = this.pend.length - 1; i >= 0; i--) {
      const late = this.pend[i];
      late.t -= dt;
      if (late.t > 0) continue;
      this.pend.splice(i, 1);
      this.cases.eject(late.muzzle, late.right, late.up, late.fwd, late.kind, late.ap);
    }
  }
}
