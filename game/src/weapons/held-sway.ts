// held-sway.ts: what is held lags behind the mouse and bobs with the steps, everything by figures of its own.

import { approach, clamp, FRACTION } from '../core/maths';
import type { Player } from '../player/player';

export interface SwayFigures {
  readonly perPixel: number; // m
  readonly most: number; // m
  readonly follows: number; // 1/s in which it comes after the hands
  readonly bob: number; // m
  readonly standing: number; // rad/s of the bob
  readonly running: number; // rad/s more at full speed
  readonly soft?: true; // no jolt at a step: something swings from it
}

export class HeldSway {
  x = FRACTION; // m by which it hangs aside, from both
  y = FRACTION;
  lagX = FRACTION; // m after the mouse alone
  lagY = FRACTION;
  private steps = FRACTION; // rad

  constructor(private readonly figures: SwayFigures) {}

  /** Once a frame. `aim`: 0 at the hip .. 1 at the eye. `heft`: what is heavy swings wider and follows later. */
  update(
    dt: number,
    { stride, speedRatio }: Pick<Player, 'stride' | 'speedRatio'>,
    mouseDX: number,
    mouseDY: number,
    aim = 0,
    heft = 1,
  ): void {
    const { perPixel, most, follows, standing, running, soft } = this.figures;
    const k = approach(follows / heft, dt);
    this.lagX += (mouseLag(-mouseDX, dt, perPixel, most) - this.lagX) * k;
    this.lagY += (mouseLag(mouseDY, dt, perPixel, most) - this.lagY) * k;
    this.steps += dt * (standing + running * speedRatio);
    const bob = this.figures.bob * heft * Math.min(1, stride) * (1 - 0.8 * aim);
    const loose = 1 - 0.85 * aim;
    this.x = (this.lagX + Math.cos(this.steps) * bob) * loose;
    const dip = Math.abs(Math.sin(this.steps));
    this.y = (this.lagY - (soft ? dip * dip : dip) * bob) * loose;
  }
}

const SWAY_FRAME = 1 / 60; // s of the mouse's way that sway it: in a shorter frame the mouse gets less far

/** m by which what is held stays behind a mouse that went so many pixels in dt s. */
export function mouseLag(pixels: number, dt: number, perPixel: number, most: number): number {
  return dt > 0 ? clamp(((perPixel * SWAY_FRAME) / dt) * pixels, -most, most) : 0;
}
