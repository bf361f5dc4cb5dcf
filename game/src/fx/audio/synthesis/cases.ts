// cases.ts: spent cases that bounce and roll on a hard floor.

import type { Random } from './blocks';
import { Layers } from './layers';

/** How a case rings. */
interface Shell {
  readonly modes: readonly (readonly [f: number, tau: number])[]; // Hz, s
  readonly click: number; // level of the contact itself
  readonly contact: number; // Hz
}

const BRASS_9MM: Shell = {
  modes: [
    [4650, 0.09],
    [6900, 0.07],
    [9400, 0.05],
    [11_800, 0.035],
    [14_500, 0.025],
  ],
  click: 0.35,
  contact: 6000,
};

const SHELL: Readonly<Record<string, Shell>> = {
  '9mm': BRASS_9MM,
  // Lacquered steel
  '762': {
    modes: [
      [3300, 0.05],
      [5150, 0.04],
      [7050, 0.03],
      [9200, 0.022],
      [11_600, 0.016],
    ],
    click: 0.45,
    contact: 6000,
  },
  '50': {
    modes: [
      [1420, 0.42],
      [2680, 0.3],
      [3950, 0.2],
      [5480, 0.14],
      [7300, 0.09],
      [9100, 0.06],
    ],
    click: 0.5,
    contact: 6000,
  },
  // Plastic
  hull: {
    modes: [
      [820, 0.012],
      [1650, 0.009],
      [2900, 0.006],
    ],
    click: 0.8,
    contact: 1800,
  },
};

/** One strike. Each hits another spot, and wakes the modes in other shares. */
export function shellHit(sr: number, rnd: Random, kind = '9mm'): Float32Array {
  const { modes, click, contact } = SHELL[kind] ?? BRASS_9MM;
  const longest = Math.max(...modes.map(([, tau]) => tau));
  const l = new Layers(sr, rnd, 6 * longest + 0.03);
  l.burst(0, 0.0003, click, contact, 0.8);
  modes.forEach(([f, tau], k) => {
    const amp = l.uniform(0.25, 1) / (1 + 0.35 * k);
    l.mode(0.0002, f * l.uniform(0.97, 1.03), tau * l.uniform(0.7, 1.2), amp, 0, l.uniform(0, 2 * Math.PI));
  });
  return l.finish({ peak: 0.8, fadeIn: 0.0001, fadeOut: 0.005 });
}

/** Comes to rest in ever closer, ever softer taps. */
export function shellRoll(sr: number, rnd: Random, kind = '9mm'): Float32Array {
  const { modes } = SHELL[kind] ?? BRASS_9MM;
  const l = new Layers(sr, rnd, 0.5);
  let a = 0.5;
  let gap = 0.05; // s
  for (let t = 0; t < 0.42 && a > 0.03; ) {
    modes.slice(0, 3).forEach(([f, tau], k) => {
      l.mode(t, f * l.uniform(0.98, 1.02), tau / 2, (a * l.uniform(0.3, 1)) / (1 + k));
    });
    l.burst(t, 0.0002, 0.4 * a, 5000, 1);
    t += gap * l.uniform(0.6, 1.4);
    gap *= 0.82;
    a *= 0.86;
  }
  return l.finish({ peak: 0.5 });
}
