// fire.ts: flames that roar and crackle, and the flamethrower.

import { brown, mixInto, onePole, pink, type Random, white } from './blocks';
import { Layers } from './layers';

/** Low turbulence, tongues of flame that puff, a little hiss. Repeats. */
export function fireRoar(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 6.4);
  const [roll, swell, puff] = [l.wobble(3.5), l.wobble(0.8), l.wobble(9)];
  l.noise({
    of: brown,
    shape: (_t, i) => 1 + 0.55 * roll[i] + 0.3 * swell[i],
    pass: 'low',
    f: 240,
    q: 0.7,
  });
  l.noise({
    of: pink,
    shape: (_t, i) => Math.max(0, 0.25 + 0.75 * puff[i]),
    pass: 'band',
    f: (_t, i) => 650 + 250 * puff[i],
    q: 0.9,
    gain: 0.55,
  });
  mixInto(l.out, onePole(white(l.out.length, rnd), sr, 3500, 'high'), 0, 0.04);
  return l.loop(0.8, 0.4);
}

/** Mostly tiny sizzles, now and then a pop of water or resin. Repeats. */
export function fireCrackle(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 5.2);
  for (let t = 0; t < 5.15; ) {
    t += l.gap(34);
    const a = rnd() ** 3.2;
    if (a > 0.45) {
      l.burst(t, 0.0012, a, l.uniform(1200, 3500), 0.8);
      l.burst(t, 0.006, 0.35 * a, l.uniform(350, 800), 1.5);
      l.burst(t + 0.002, 0.04, 0.08 * a, 5000, 0.7, 'high');
    } else l.burst(t, l.uniform(0.0002, 0.0012), 0.6 * a, l.uniform(1500, 7000), l.uniform(1, 3));
  }
  const oil = l.wobble(6);
  l.noise({ shape: (_t, i) => 0.025 * (1 + oil[i]), pass: 'band', f: 4500, q: 0.7 });
  return l.loop(0.8, 0.2);
}

/** The nozzle hisses, the jet rumbles, the fuel gurgles. Repeats. */
export function flameJet(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 3.2);
  const [nozzle, roll, fuel] = [l.wobble(12), l.wobble(18), l.wobble(45)];
  l.noise({ shape: (_t, i) => 1 + 0.2 * nozzle[i], pass: 'band', f: 2600, q: 0.6, gain: 0.35 });
  l.noise({ of: brown, shape: (_t, i) => 1 + 0.6 * roll[i], pass: 'low', f: 180, q: 0.8, gain: 1.1 });
  l.noise({
    of: pink,
    shape: (_t, i) => Math.max(0, 0.3 + fuel[i]),
    pass: 'band',
    f: 850,
    q: 1.5,
    gain: 0.4,
  });
  return l.loop(0.8, 0.3);
}

/** The valve, then the whoomph. */
export function flameIgnite(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.9);
  const lit = 0.02; // s
  l.burst(0, 0.0008, 0.3, 3000, 1);
  l.noise({
    shape: (t) => (t < lit ? 0 : Math.min(1, (t - lit) / 0.06) * Math.exp(-(t - lit) / 0.28)),
    pass: 'low',
    f: (t) => 150 + 2200 * Math.min(1, t / 0.14),
    q: 0.8,
  });
  l.glide(
    lit,
    0.88,
    (t) => 40 + 90 * Math.min(1, t / 0.12),
    (t) => 0.7 * Math.min(1, t / 0.03) * Math.exp(-t / 0.2),
  );
  return l.finish({ peak: 0.85 });
}

/** The trigger is let go: the valve shuts, a last puff. */
export function flameTail(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.7);
  l.burst(0, 0.0006, 0.35, 2500, 1.2);
  l.noise({
    shape: (t) => Math.min(1, t / 0.02) * Math.exp(-t / 0.16),
    pass: 'low',
    f: (t) => 900 * Math.exp(-t / 0.25) + 150,
    q: 0.8,
  });
  return l.finish({ peak: 0.6 });
}
