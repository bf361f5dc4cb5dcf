// blows.ts: fists, bats and blades: through the air, on bodies and on walls.

import { pink, type Random } from './blocks';
import { Layers } from './layers';

interface Swing {
  readonly length: number; // s
  readonly rest: number; // Hz of the torn air as the swing begins and ends
  readonly full: number; // Hz at its fastest
  readonly q: number;
  readonly flutter?: number; // turns a second of what tumbles
}

const FIST: Swing = { length: 0.2, rest: 380, full: 1500, q: 1.4 };

const SWINGS: Readonly<Record<string, Swing>> = {
  fist: FIST,
  bat: { length: 0.36, rest: 240, full: 950, q: 1.1, flutter: 22 },
  blade: { length: 0.17, rest: 900, full: 4200, q: 2.2 },
  heavy: { length: 0.3, rest: 300, full: 1200, q: 1.2 },
};

/** Pitch follows the speed, loudness its square. */
export function whoosh(sr: number, rnd: Random, kind = 'fist'): Float32Array {
  const { length, rest, full, q, flutter } = SWINGS[kind] ?? FIST;
  const l = new Layers(sr, rnd, length);
  const fastest = l.uniform(0.42, 0.55); // share of the way
  const speed = (t: number) => Math.exp(-(((t / length - fastest) / 0.2) ** 2));
  const tumble = (t: number) => (flutter ? 0.65 + 0.35 * Math.sin(2 * Math.PI * flutter * t) : 1);
  l.noise({
    of: pink,
    shape: (t) => speed(t) ** 2 * tumble(t),
    pass: 'band',
    f: (t) => rest + (full - rest) * speed(t),
    q,
  });
  return l.finish({ peak: 0.7, fadeIn: 0.005, fadeOut: 0.02 });
}

/** A fist: skin on skin, the thump of chest or belly, cloth. */
export function punch(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.3);
  l.burst(0, 0.0006, 0.6, 2800, 0.7);
  l.noise({ length: 0.2, attack: 0.0015, decay: 0.045, pass: 'low', f: 420, q: 0.8, gain: 1.2 });
  l.mode(0.001, l.uniform(75, 110), 0.06, 0.9, -1.5);
  l.burst(0.004, 0.02, 0.12, 4000, 0.8);
  return l.finish({ drive: 1.5, peak: 0.85 });
}

/** A bat on a body: heavier than a fist, and a knock of wood that the flesh deadens. */
export function batFlesh(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.4);
  l.noise({ length: 0.3, attack: 0.001, decay: 0.06, pass: 'low', f: 520, q: 0.8, gain: 1.3 });
  l.mode(0, l.uniform(60, 85), 0.09, 1, -1.2);
  for (const f of [480, 1150, 2100]) l.mode(0, f * l.uniform(0.95, 1.05), l.uniform(0.012, 0.025), 0.22);
  l.burst(0, 0.0008, 0.5, 2500, 0.8);
  return l.finish({ drive: 1.4, peak: 0.9 });
}

const WOOD = [
  [520, 0.09], // Hz, s
  [1240, 0.06],
  [2330, 0.04],
  [3650, 0.025],
  [5100, 0.015],
];

/** A bat on a wall or the floor. */
export function batHard(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.45);
  l.burst(0, 0.0008, 0.9, 3000, 0.7);
  WOOD.forEach(([f, tau], k) => {
    l.mode(0, f * l.uniform(0.96, 1.04), tau * l.uniform(0.8, 1.2), l.uniform(0.4, 1) / (1 + 0.4 * k));
  });
  l.burst(0.001, 0.01, 0.35, 900, 1);
  return l.finish({ peak: 0.85 });
}
