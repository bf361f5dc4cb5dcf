// blasts.ts: explosions near and far, and what rains down after them.

import { brown, envAD, mixInto, onePole, pink, type Random, svf, white } from './blocks';
import { Layers } from './layers';

/** `size` 1 is a hand grenade, 2 about a kilogram of high explosive. */
export function explosionNear(sr: number, rnd: Random, size = 1): Float32Array {
  const l = new Layers(sr, rnd, 3.6 + 0.8 * size);
  const c = Math.cbrt(size); // a blast's times grow with the cube root of its charge
  pressureWave(l, 0.0022 * c);
  crack(l, 0.011 * c);
  l.glide(
    0,
    1.2,
    (t) => 20 + 34 * Math.exp(-t / (0.09 * c)),
    (t) => 0.95 * Math.min(1, t / 0.004) * Math.exp(-t / (0.26 * c)),
  );
  fireball(l, c);
  const torn = l.wobble(24);
  l.noise({
    of: pink,
    length: 1.6,
    shape: (t, i) => Math.min(1, t / 0.003) * Math.exp(-t / (0.18 * c)) * (1 + 0.6 * torn[i]),
    pass: 'band',
    f: (t) => 1800 * Math.exp(-t / 0.12) + 380,
    q: 0.8,
    gain: 0.75,
  });
  return l.finish({ drive: 1.6, peak: 0.95, fadeOut: 0.3 });
}

/** The shock: a short push for `push` s, then a longer, weaker pull. */
function pressureWave({ out, sr }: Layers, push: number): void {
  const pull = 2.6 * push;
  for (let i = 0; i < (push + pull) * sr; i++) {
    const t = i / sr;
    out[i] += t < push ? Math.sin((Math.PI * t) / push) : -0.42 * Math.sin((Math.PI * (t - push)) / pull);
  }
}

/** Hot gas breaks out. */
function crack({ out, sr, rnd }: Layers, decay: number): void {
  const x = envAD(white(Math.ceil(0.25 * sr), rnd), sr, 0.0004, decay);
  mixInto(out, onePole(x, sr, 160, 'high'), 0, 0.85);
}

function fireball(l: Layers, c: number): void {
  const roll = l.wobble(9);
  const swell = l.wobble(2.2);
  l.noise({
    of: brown,
    shape: (t, i) =>
      Math.min(1, t / 0.006) *
      (0.75 * Math.exp(-t / (0.32 * c)) + 0.25 * Math.exp(-t / (1.3 * c))) *
      (1 + 0.45 * roll[i]) *
      (1 + 0.25 * swell[i]),
    pass: 'low',
    f: (t) => 90 + 520 * Math.exp(-t / 0.25),
    q: 0.7,
    gain: 0.9,
  });
}

/** From afar a dull thump, then thunder that rolls back from the ground and from houses. */
export function explosionFar(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 6);
  const thump = envAD(white(Math.ceil(1.5 * sr), rnd), sr, 0.008, 0.09);
  mixInto(l.out, svf(svf(thump, sr, 260, 0.8), sr, 260, 0.6), 0, 1.6);
  l.glide(
    0,
    1.5,
    (t) => 18 + 22 * Math.exp(-t / 0.15),
    (t) => 0.8 * Math.min(1, t / 0.012) * Math.exp(-t / 0.35),
  );
  const swells = Array.from({ length: 4 + Math.floor(3 * rnd()) }, (_, k) => ({
    centre: 0.25 + k * l.uniform(0.35, 0.8), // s
    height: Math.exp(-0.45 * k) * l.uniform(0.5, 1),
    width: 0.25 + 0.15 * k, // s
  }));
  const thunder = (t: number) =>
    swells.reduce((sum, { centre, height, width }) => {
      const u = (t - centre) / width;
      return sum + height * Math.exp(-0.5 * u * u);
    }, 0);
  const roll = l.wobble(3);
  l.noise({
    of: brown,
    shape: (t, i) => thunder(t) * (1 + 0.35 * roll[i]) * Math.min(1, t / 0.05),
    pass: 'low',
    f: 150,
    q: 0.7,
    gain: 0.7,
  });
  return l.finish({ peak: 0.9, fadeIn: 0.002, fadeOut: 0.5 });
}

/** Rubble, earth and bits of metal, densest 0.6 s after the blast. */
export function debris(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 3.4);
  for (let t = 0.18; t < 3.3; ) {
    t += l.gap(260 * Math.exp(-(((t - 0.6) / 0.55) ** 2)) + 70 * Math.exp(-t / 1.1) + 4);
    land(l, t);
  }
  l.noise({
    of: pink,
    shape: (t) => 0.05 * Math.min(1, t / 0.3) * Math.exp(-t / 1.2),
    pass: 'band',
    f: 2500,
    q: 0.6,
  });
  return l.finish({ peak: 0.7, fadeOut: 0.2 });
}

function land(l: Layers, t: number): void {
  const big = l.rnd() < 0.05;
  const a = l.rnd() ** 2.2 * (big ? 1 : 0.35) * Math.exp(-t / 1.6);
  if (big) {
    l.burst(t, 0.006, a, l.uniform(180, 420), 1.2);
    l.burst(t + 0.002, 0.012, 0.4 * a, l.uniform(900, 2200), 2);
  } else if (l.rnd() < 0.08) {
    l.mode(t, l.uniform(3000, 6500), 0.02, 0.5 * a);
    l.mode(t, l.uniform(7000, 9500), 0.012, 0.3 * a);
  } else l.burst(t, l.uniform(0.0006, 0.003), a, l.uniform(1200, 6500), l.uniform(1, 4));
}
