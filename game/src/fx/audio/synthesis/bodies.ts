// bodies.ts: what happens to flesh and bone: bullets in and out, fractures, limbs torn off, bites.

import { mixInto, onePole, type Random } from './blocks';
import { Layers } from './layers';

/** A bullet enters. `heavy` 0 is a pistol's, 1 a rifle's: lower, longer, wetter. */
export function fleshHit(sr: number, rnd: Random, heavy = 0): Float32Array {
  const l = new Layers(sr, rnd, 0.35);
  l.burst(0, 0.0007, 0.8, 3500, 0.6, 'high'); // the skin slaps
  l.noise({
    length: 0.15,
    attack: 0.001,
    decay: 0.03 + 0.02 * heavy,
    pass: 'low',
    f: 700 + 300 * heavy,
    q: 0.8,
  });
  l.mode(0.0005, l.uniform(120, 190) * (1 - 0.25 * heavy), 0.035 + 0.02 * heavy, 0.9);
  const grains = 6 + Math.round(10 * heavy);
  for (let n = 0; n < grains; n++) {
    const amp = l.uniform(0.1, 0.35) * (1 + heavy);
    l.burst(
      l.uniform(0.003, 0.07 + 0.08 * heavy),
      l.uniform(0.002, 0.008),
      amp,
      l.uniform(500, 2200),
      l.uniform(2, 6),
    );
  }
  return l.finish({ drive: 1.3, peak: 0.85 });
}

/** Blown out of the exit wound: a pop, a hiss, drops that land. */
export function fleshExit(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.6);
  l.burst(0, 0.002, 0.7, 1400, 0.8);
  const rough = l.wobble(90);
  l.noise({
    length: 0.25,
    shape: (t, i) => Math.exp(-t / 0.05) * Math.max(0, 0.3 + rough[i]),
    pass: 'band',
    f: 2600,
    q: 0.9,
    gain: 0.6,
  });
  for (let n = 0; n < 8; n++) {
    l.burst(l.uniform(0.12, 0.5), 0.0015, l.uniform(0.04, 0.14), l.uniform(900, 2500), 3);
  }
  return l.finish({ peak: 0.7 });
}

/** Many tiny fractures in a row, as of a dry twig, and the bone's own short ring, wrapped in flesh. */
export function boneCrack(sr: number, rnd: Random, big = false, skull = false): Float32Array {
  const l = new Layers(sr, rnd, 0.35);
  const count = (big ? 10 : 5) + Math.floor(4 * rnd());
  const span = big ? 0.09 : 0.035; // s
  for (let k = 0, t = 0; k < count; k++) {
    const amp = (k === 0 ? 1 : l.uniform(0.25, 0.8)) * Math.exp(-t / (1.5 * span));
    l.burst(t, l.uniform(0.0002, 0.0007), amp, l.uniform(1800, skull ? 5200 : 4200), l.uniform(3, 9));
    t += (rnd() ** 1.5 * 2 * span) / count;
  }
  l.mode(0, l.uniform(550, 900) * (skull ? 1.6 : 1), 0.018, 0.55);
  l.mode(0, l.uniform(1400, 2100) * (skull ? 1.4 : 1), 0.008, 0.3);
  l.noise({ length: 0.1, attack: 0.0005, decay: 0.02, pass: 'low', f: 500, q: 0.7, gain: 0.7 });
  onePole(l.out, sr, 9000);
  return l.finish({ peak: 0.85 });
}

/** A limb comes off: fibres rip, the bone breaks, a tendon snaps. */
export function tear(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.7);
  for (let t = 0; t < 0.45; ) {
    const pull = Math.sin(Math.PI * Math.min(1, t / 0.45));
    t += l.gap(500 * pull + 40);
    l.burst(t, l.uniform(0.0004, 0.002), rnd() ** 1.5 * pull * 0.5, l.uniform(500, 2600), l.uniform(1.5, 4));
  }
  const rough = l.wobble(35);
  l.noise({
    shape: (t, i) => 0.25 * Math.sin(Math.PI * Math.min(1, t / 0.5)) * Math.max(0, 0.2 + rough[i]),
    pass: 'band',
    f: (t) => 700 + (900 * t) / 0.7,
    q: 1.2,
  });
  mixInto(l.out, boneCrack(sr, rnd, true), Math.round(l.uniform(0.12, 0.25) * sr), 0.8);
  l.mode(l.uniform(0.3, 0.42), l.uniform(160, 260), 0.03, 0.4, -2);
  return l.finish({ peak: 0.85 });
}

/** Teeth meet, a crunch, and flesh is squeezed and torn away. */
export function bite(sr: number, rnd: Random, big = false): Float32Array {
  const l = new Layers(sr, rnd, 0.6);
  l.burst(0, 0.0004, 0.6, big ? 2600 : 3800, 3);
  l.burst(0.012, 0.0004, 0.4, big ? 2400 : 3500, 3);
  for (let t = 0.02; t < 0.13; ) {
    t += l.uniform(0.002, 0.009);
    l.burst(t, 0.0004, l.uniform(0.1, 0.45), l.uniform(1200, 3200), 4);
  }
  for (let n = 0; n < 8; n++) {
    l.burst(l.uniform(0.02, 0.2), l.uniform(0.003, 0.01), l.uniform(0.15, 0.4), l.uniform(400, 1500), 3);
  }
  const rough = l.wobble(40);
  l.noise({
    length: 0.3,
    shape: (t, i) => 0.35 * Math.sin(Math.PI * Math.min(1, t / 0.3)) * Math.max(0, 0.2 + rough[i]),
    pass: 'band',
    f: 1100,
    q: 1.4,
    at: 0.18,
  });
  l.noise({ length: 0.12, attack: 0.002, decay: 0.03, pass: 'low', f: big ? 300 : 500, q: 0.8, gain: 0.8 });
  return l.finish({ peak: 0.8 });
}
