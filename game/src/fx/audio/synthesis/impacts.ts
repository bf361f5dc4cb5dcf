// impacts.ts: bullets on concrete, sheet metal and glass.

import type { Random } from './blocks';
import { Layers } from './layers';

/** On a wall: a hard crack and chips; `ric` adds the whine of the bullet that tumbles away. */
export function impactHard(sr: number, rnd: Random, ric = false): Float32Array {
  const l = new Layers(sr, rnd, ric ? 0.75 : 0.35);
  l.burst(0, 0.0005, 1, 2500, 0.6, 'high');
  l.burst(0.0005, 0.006, 0.5, 1600, 1.2);
  for (let n = 0; n < 14; n++) {
    l.burst(l.uniform(0.01, 0.3), l.uniform(0.0003, 0.0015), rnd() ** 2 * 0.3, l.uniform(2000, 7000), 2);
  }
  if (ric) whine(l, 0.004, 0.6);
  return l.finish({ peak: 0.85 });
}

/** Falls to 55 % of its pitch as the bullet leaves, and is gone after `length` s. */
function whine(l: Layers, at: number, length: number): void {
  const { sr, out } = l;
  const f0 = l.uniform(2600, 4200);
  const rough = l.wobble(30);
  const from = Math.round(at * sr);
  const n = Math.min(Math.ceil(length * sr), out.length - from);
  let turn = 0;
  for (let i = 0; i < n; i++) {
    const t = i / sr;
    turn += (2 * Math.PI * f0 * (0.55 + 0.45 * Math.exp(-t / 0.18))) / sr;
    const level = Math.min(1, t / 0.01, (length - t) / 0.02) * Math.exp(-t / 0.22);
    out[from + i] += 0.35 * Math.sin(turn + 0.6 * rough[i]) * level;
  }
}

/** Sheet metal rings far lower than a case. */
export function impactMetal(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.6);
  l.burst(0, 0.0004, 0.8, 4000, 0.6, 'high');
  [310, 740, 1180, 1730, 2450, 3390, 4600].forEach((f, k) => {
    l.mode(0, f * l.uniform(0.9, 1.1), l.uniform(0.04, 0.16), l.uniform(0.2, 0.7) / (1 + 0.2 * k));
  });
  return l.finish({ peak: 0.8 });
}

/** A pane breaks, and its shards ring as they fall. */
export function glass(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 1.1);
  l.burst(0, 0.002, 1, 5000, 0.6, 'high');
  for (let n = 0, t = 0.01; n < 70; n++) {
    t += rnd() ** 2 * 0.03;
    l.mode(t, l.uniform(3500, 11_000), l.uniform(0.006, 0.03), rnd() ** 1.5 * Math.exp(-t / 0.35) * 0.6);
  }
  return l.finish({ peak: 0.8 });
}
