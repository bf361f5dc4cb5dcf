// water.ts: what falls or flies into water, and how it sounds below. A slap, spray, and bubbles that ring.

import { brown, type Random } from './blocks';
import { Layers } from './layers';

/** A bullet: a hard slap, fine spray, a few bubbles of its channel, drops that fall back. */
export function waterBullet(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.7);
  l.burst(0, 0.0012, 0.9, 4500, 0.7, 'high');
  const rough = l.wobble(140);
  l.noise({
    length: 0.25,
    shape: (t, i) => Math.exp(-t / 0.045) * Math.max(0, 0.4 + rough[i]),
    pass: 'band',
    f: 3200,
    q: 0.7,
    at: 0.001,
    gain: 0.55,
  });
  l.bubble(l.uniform(0.012, 0.025), l.uniform(0.0012, 0.0022), 0.65);
  bubblesIn(l, 4, [0.03, 0.2], [0.0006, 0.0014], [0.1, 0.3]);
  bubblesIn(l, 6, [0.12, 0.5], [0.0004, 0.001], [0.03, 0.1]);
  return l.finish({ peak: 0.85 });
}

/** A stone, a case or a grenade: plop. */
export function waterSmall(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.9);
  l.burst(0, 0.004, 0.5, 1600, 0.8);
  l.noise({
    length: 0.4,
    shape: (t) => Math.exp(-t / 0.08),
    pass: 'band',
    f: (t) => 2600 - 4000 * t,
    q: 0.9,
    gain: 0.35,
  });
  l.bubble(l.uniform(0.03, 0.05), l.uniform(0.004, 0.007), 0.9);
  bubblesIn(l, 10, [0.05, 0.6], [0.0008, 0.003], [0.05, 0.25]);
  return l.finish({ peak: 0.8 });
}

/** Somebody, or a car: the slap, the boom of the hole that closes, a wide splash, and what falls back. */
export function waterBig(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 2.4);
  l.burst(0, 0.008, 0.9, 900, 0.6, 'low');
  l.burst(0, 0.003, 0.5, 3000, 0.6, 'high');
  l.mode(l.uniform(0.08, 0.14), l.uniform(85, 130), 0.07, 0.8, 1.5);
  const rough = l.wobble(60);
  l.noise({
    length: 1.4,
    shape: (t, i) => Math.min(1, t / 0.01) * Math.exp(-t / 0.3) * Math.max(0, 0.5 + 0.8 * rough[i]),
    pass: 'band',
    f: (t) => 2400 - (1200 * t) / 1.4,
    q: 0.6,
    gain: 0.8,
  });
  for (let n = 0; n < 90; n++) {
    l.bubble(0.04 + 1.4 * rnd() ** 1.6, l.uniform(0.0012, 0.012), l.uniform(0.04, 0.22));
  }
  l.noise({
    shape: (t) => 0.3 * Math.exp(-(((t - 0.6) / 0.4) ** 2)),
    pass: 'band',
    f: 3500,
    q: 0.5,
  });
  bubblesIn(l, 60, [0.3, 1.6], [0.0004, 0.0015], [0.03, 0.1]);
  return l.finish({ peak: 0.85, fadeOut: 0.2 });
}

/** Breath under water, or a wound that bubbles: `n` of them within `len` s, most towards the end. */
export function bubbles(sr: number, rnd: Random, n = 24, len = 1.2): Float32Array {
  const l = new Layers(sr, rnd, len + 0.15);
  for (let k = 0; k < n; k++) l.bubble(len * rnd() ** 0.7, l.uniform(0.0015, 0.006), l.uniform(0.2, 0.8));
  return l.finish({ peak: 0.6 });
}

/** Pressure that swells slowly, and bubbles far off. Repeats. */
export function underwaterBed(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 4);
  const swell = l.wobble(0.7);
  l.noise({ of: brown, shape: (_t, i) => 0.6 + 0.4 * swell[i], pass: 'low', f: 220, q: 0.7 });
  bubblesIn(l, 18, [0, 3.8], [0.002, 0.008], [0.01, 0.04]);
  return l.loop(0.6, 0.4);
}

type Range = readonly [from: number, to: number];

function bubblesIn(l: Layers, n: number, at: Range, radius: Range, amp: Range): void {
  for (let k = 0; k < n; k++) l.bubble(l.uniform(...at), l.uniform(...radius), l.uniform(...amp));
}
