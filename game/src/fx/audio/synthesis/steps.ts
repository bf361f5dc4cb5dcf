// steps.ts: shoes on a hard floor. Filtered noise alone: a thump with a pitch would sound electronic.

import { onePole, type Random } from './blocks';
import { Layers } from './layers';

export function footstep(sr: number, rnd: Random, run = false): Float32Array {
  const l = new Layers(sr, rnd, 0.22);
  if (run) stride(l);
  else pace(l);
  onePole(l.out, sr, 60, 'high'); // on small speakers the deepest bass turns into a hum
  return l.finish({ peak: 0.8 });
}

/** The heel with the sole's fine grit, then the lighter forefoot, and a faint scuff. */
function pace(l: Layers): void {
  thud(l, 0, l.uniform(0.009, 0.014), l.uniform(340, 460), 1);
  l.burst(0.0005, l.uniform(0.003, 0.006), 0.14, l.uniform(2200, 3400), 0.9);
  const forefoot = l.uniform(0.04, 0.07);
  thud(l, forefoot, l.uniform(0.007, 0.011), l.uniform(500, 800), l.uniform(0.3, 0.5));
  l.burst(forefoot, 0.004, 0.06, l.uniform(2500, 3500), 1);
  l.friction(0.01, l.uniform(0.05, 0.08), l.uniform(1500, 2500), 0.8, 40, 0.025);
}

/** Heel and forefoot land nearly together, the sole slaps, and the shoe scrapes as it pushes off. */
function stride(l: Layers): void {
  thud(l, 0, l.uniform(0.014, 0.02), l.uniform(260, 360), 1);
  thud(l, l.uniform(0.008, 0.016), 0.01, l.uniform(500, 700), 0.5);
  l.burst(0.001, l.uniform(0.005, 0.009), 0.32, l.uniform(1400, 2200), 0.8);
  l.friction(l.uniform(0.06, 0.09), l.uniform(0.04, 0.06), l.uniform(1800, 2800), 0.9, 60, 0.08);
}

function thud(l: Layers, at: number, decay: number, f: number, gain: number): void {
  l.noise({ at, length: 8 * decay, attack: 0.0012, decay, pass: 'low', f, q: 0.7, gain });
}
