// lights.ts: lamps that flicker and surge, and zones in which the dark takes the whole view.

import { Color } from 'three';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import { darken } from '../../world/daylight';
import { DIM, lightAt } from '../../world/maps/backrooms/light';
import type { PanelLights } from '../../world/maps/backrooms/panels';
import type { World } from '../../world/world';

const GLOW = 1.2;
const OUT = 0.05;
const SURGE = 1.3; // s
const NIGHT = 0.85; // of `world.dark`: torches and lasers are worth something there

export class MazeLights {
  private dark = 0; // 0..1, follows the place slowly
  private on = true; // the flickering panels
  private left = 0; // s until they change
  private surgeT = 0; // s
  private readonly hemi: number;
  private readonly fog: Color;
  private readonly background: Color;

  constructor(
    private readonly game: Game,
    private readonly panels: PanelLights,
  ) {
    const { world } = game;
    const { background, fog } = world.scene;
    this.hemi = world.hemi.intensity;
    this.fog = fog?.color.clone() ?? new Color();
    this.background = background instanceof Color ? background.clone() : new Color();
  }

  surge(): void {
    this.surgeT = SURGE;
  }

  /** Once a frame of dt s of real time. Returns how loud the lamps hum, 0..1. */
  update(dt: number): number {
    const { game, panels } = this;
    const { x, z } = game.player.position;
    const blackout = S.debug.longDark;
    const here = blackout ? 1 : (1 - lightAt(x, z)) / (1 - DIM);
    this.dark += (here - this.dark) * Math.min(1, 1.5 * dt);
    this.flicker(dt);
    panels.flick.emissiveIntensity = this.on && !blackout ? GLOW : OUT;
    const power = blackout ? 0 : this.power(dt);
    panels.lit.emissiveIntensity = Math.max(OUT, GLOW * power);
    this.shine(game.world, power);
    return (1 - 0.85 * this.dark) * power;
  }

  private flicker(dt: number): void {
    this.left -= dt;
    if (this.left > 0) return;
    this.on = !this.on;
    if (this.on) this.left = 0.08 + uniform(0, chance(0.3) ? 2.5 : 0.4);
    else this.left = 0.03 + uniform(0, 0.12);
  }

  /** 1, or less while the mains fail. */
  private power(dt: number): number {
    if (this.surgeT <= 0) return 1;
    this.surgeT -= dt;
    return chance(0.5) ? uniform(0.35, 0.65) : 1;
  }

  private shine(world: World, power: number): void {
    const { dark } = this;
    const { background, fog } = world.scene;
    world.hemi.intensity = this.hemi * (1 - 0.88 * dark) * (0.5 + 0.5 * power);
    fog?.color.copy(this.fog).multiplyScalar(1 - 0.86 * dark);
    if (background instanceof Color) background.copy(this.background).multiplyScalar(1 - 0.86 * dark);
    world.dark = NIGHT * dark;
    darken(world.dark);
  }
}
