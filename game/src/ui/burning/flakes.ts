// flakes.ts: sparks that rise from a burning edge, and ash.

import type { FireFront } from './fire-front';

/** A range: the least, and what chance adds at most. */
type Range = readonly [least: number, more: number];

/** Lengths are pixels of the page, times are seconds. Down is positive. */
export interface FlakeKind {
  speedX: Range;
  speedY: Range;
  fall: number; // px/s2
  life: Range;
  size: Range;
  colour: (strength: number) => string; // from 1 when new to 0 at its end
}

export interface FlakeRain {
  tries: number; // new flakes a frame at most
  chance: number; // that a try makes one
  sparks: number; // the part of them that glows
  flutter: number; // px/s2 to either side
  spark: FlakeKind;
  ash: FlakeKind;
}

interface Flake {
  kind: FlakeKind;
  x: number;
  y: number;
  vx: number;
  vy: number;
  age: number;
  life: number;
  size: number;
}

export const sparkColour = (strength: number) =>
  `rgba(255,${150 + Math.round(80 * strength)},60,${strength})`;

const within = ([least, more]: Range) => least + more * Math.random();

export class Flakes {
  private readonly flying: Flake[] = [];

  /** `scale` is device pixels per pixel of the page. */
  constructor(
    private readonly rain: FlakeRain,
    private readonly scale: number,
  ) {}

  get none(): boolean {
    return this.flying.length === 0;
  }

  /** New ones from the embers of a front that covers `width` times `height` device pixels, from (x, y) on. */
  rise(front: FireFront, x: number, y: number, width: number, height: number): void {
    const { rain, scale } = this;
    for (let k = Math.min(rain.tries, front.emberCount); k > 0; k--) {
      if (Math.random() >= rain.chance) continue;
      const cell = front.embers[Math.floor(Math.random() * front.emberCount)];
      const kind = Math.random() < rain.sparks ? rain.spark : rain.ash;
      this.flying.push({
        kind,
        x: x + (((cell % front.columns) + Math.random()) / front.columns) * width,
        y: y + ((Math.floor(cell / front.columns) + Math.random()) / front.rows) * height,
        vx: within(kind.speedX) * scale,
        vy: within(kind.speedY) * scale,
        age: 0,
        life: within(kind.life),
        size: within(kind.size) * scale,
      });
    }
  }

  /** Moves them on by dt seconds and draws them as light. */
  draw(context: CanvasRenderingContext2D, dt: number): void {
    const { flying, rain, scale } = this;
    context.globalCompositeOperation = 'lighter';
    for (let i = flying.length - 1; i >= 0; i--) {
      const flake = flying[i];
      flake.age += dt;
      if (flake.age > flake.life) {
        flying.splice(i, 1);
        continue;
      }
      flake.x += flake.vx * dt;
      flake.y += flake.vy * dt;
      flake.vy += flake.kind.fall * scale * dt;
      flake.vx += rain.flutter * scale * Math.sin(7 * flake.age + i) * dt;
      context.fillStyle = flake.kind.colour(1 - flake.age / flake.life);
      context.fillRect(flake.x, flake.y, flake.size, flake.size);
    }
    context.globalCompositeOperation = 'source-over';
  }
}
