// waves.ts: rings that run over the water. Twenty small ones shade it; four big ones, of explosions, also lift it.

import { Vector4 } from 'three';

const SMALL = 20;
const BIG = 4;
const MOST_SMALL = 1.5; // strength from which a ring would lift the surface
const LONGEST = 7; // s that a ring runs at most

export class Waves {
  t = 0; // s, the water's clock
  /** x, z, start and strength of each: the very numbers that the surface is drawn with. */
  readonly slots = Array.from({ length: SMALL + BIG }, () => new Vector4(0, 0, -100, 0));
  /** 1 while any of them runs: calm water, which may fill the whole view, takes a quarter less time to draw. */
  readonly running = { value: 0 };
  private calmAt = 0; // s
  private small = 0; // rings begun
  private big = 0;

  pass(dt: number): void {
    this.t += dt;
    this.running.value = this.t < this.calmAt ? 1 : 0;
  }

  ripple(x: number, z: number, strength: number): void {
    this.calmAt = Math.max(this.calmAt, this.t + LONGEST);
    this.slots[this.small++ % SMALL].set(x, z, this.t, Math.min(MOST_SMALL, strength));
  }

  /** It takes its slot at once, and begins `delay` s later. */
  wave(x: number, z: number, strength: number, delay: number): void {
    this.calmAt = Math.max(this.calmAt, this.t + delay + LONGEST);
    const slot = this.slots[SMALL + (this.big++ % BIG)];
    slot.set(x, z, this.t + delay, Math.max(1.6, Math.min(6, strength)));
  }
}

/** waveHeight: m by which the big rings lift the surface at a point. */
export const WAVE_HEIGHT = /* glsl */ `
uniform vec4 uRip[${SMALL + BIG}];
uniform float uT;
uniform float uRings;

float waveHeight(vec2 p) {
  float h = 0.0;
  if (uRings < 0.5) return h;
  for (int i = ${SMALL}; i < ${SMALL + BIG}; i++) {
    float big = uRip[i].w - ${MOST_SMALL};
    float age = uT - uRip[i].z;
    if (big <= 0.0 || age < 0.0 || age > 5.0) continue;
    float l = distance(uRip[i].xy, p) + 1e-4;
    float from = l - age * (0.9 + 0.9 * big);
    float w = from * 7.0 / (1.0 + 0.5 * big);
    h += cos(from * 38.0 / (1.0 + 0.9 * big)) * exp(-w * w - 0.8 * age) / (1.0 + 1.5 * l) * 0.045 * big;
  }
  return h;
}`;

/** waveSlope: how the surface leans at a point, by the waves that never rest and by every ring. */
export const WAVE_SLOPE = /* glsl */ `
uniform vec4 uRip[${SMALL + BIG}];
uniform float uRings;

vec2 waveSlope(vec2 p) {
  vec2 slope = vec2(0.8, 0.3) * cos(dot(vec2(5.1, 1.9), p) + uT * 2.1) * 0.012
    + vec2(-0.4, 0.9) * cos(dot(vec2(-2.7, 6.3), p) + uT * 2.6) * 0.01
    + vec2(0.6, -0.7) * cos(dot(vec2(9.3, -7.7), p) + uT * 3.4) * 0.006;
  if (uRings < 0.5) return slope;
  for (int i = 0; i < ${SMALL + BIG}; i++) {
    float s = uRip[i].w;
    float big = max(0.0, s - ${MOST_SMALL});
    float age = uT - uRip[i].z;
    if (age < 0.0 || age > 3.5 + 0.6 * big) continue;
    vec2 d = p - uRip[i].xy;
    float l = length(d) + 1e-4;
    float from = l - age * (0.9 + 0.9 * big);
    float w = from * 7.0 / (1.0 + 0.5 * big);
    slope += d / l * sin(from * 38.0 / (1.0 + 0.9 * big)) * exp(-w * w - 1.1 * age / (1.0 + 0.4 * big))
      * min(s, ${MOST_SMALL}) * (1.0 + 0.5 * big) / (1.0 + l * (3.0 - min(2.0, big)));
  }
  return slope;
}`;
