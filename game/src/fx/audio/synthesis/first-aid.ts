// first-aid.ts: small scenes of treatment: straps, wrappers, syringes, oxygen, chest compressions.

import type { Random } from './blocks';
import { Layers } from './layers';

/** The velcro rips, the strap is pulled tight, the rod turns ever faster and snaps into its clip. */
export function tourniquet(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 2.2);
  l.crinkle(0, 0.42, 1400, 1200, 5000, 0.6); // splints play this first half second alone
  l.friction(0, 0.42, 2500, 0.8, 120, 0.3);
  l.friction(0.55, 0.35, 900, 1.2, 15, 0.4, 1);
  let t = 1;
  for (let turn = 0, gap = 0.16; turn < 6; turn++, t += gap, gap *= 0.86) {
    l.mode(t, l.uniform(2400, 3000), 0.006, 0.5);
    l.burst(t, 0.0004, 0.4, 3500, 2);
  }
  const clip = t + 0.12;
  l.mode(clip, 1800, 0.012, 0.6);
  l.burst(clip, 0.0006, 0.5, 2500, 1.5);
  return l.finish({ peak: 0.65 });
}

/** The cap pops off, the needle, the plunger's rubber squeaks. */
export function syringe(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 1.3);
  l.mode(0.02, l.uniform(650, 900), 0.012, 0.6, -6);
  l.burst(0.02, 0.0005, 0.4, 2500, 1);
  l.burst(0.42, 0.0004, 0.12, 4000, 2);
  for (let t = 0.55; t < 1.1; t += 1 / l.uniform(55, 85)) {
    l.mode(t, l.uniform(1900, 2300), 0.004, 0.18 * Math.sin((Math.PI * (t - 0.55)) / 0.55));
  }
  l.friction(0.55, 0.55, 3000, 1.5, 20, 0.05);
  return l.finish({ peak: 0.6 });
}

/** The wrapper tears, the backing is peeled off, a pat. */
export function bandaid(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 1.1);
  l.friction(0, 0.3, 3200, 1.2, 60, 0.6);
  l.crinkle(0, 0.3, 220, 2000, 6000, 0.4);
  l.crinkle(0.42, 0.22, 600, 3000, 8000, 0.35);
  l.burst(0.85, 0.006, 0.35, 600, 0.8);
  return l.finish({ peak: 0.6 });
}

/** The pack tears, three turns of cloth, the clasp. */
export function gauze(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 2.4);
  l.crinkle(0, 0.35, 380, 2500, 9000, 0.5);
  l.friction(0.05, 0.25, 4500, 1, 80, 0.3);
  for (let k = 0; k < 3; k++) l.friction(0.5 + 0.5 * k, 0.42, l.uniform(1400, 2200), 0.9, 25, 0.55, 0.8);
  l.mode(2.1, 2400, 0.01, 0.3);
  l.burst(2.1, 0.0005, 0.3, 3500, 2);
  return l.finish({ peak: 0.6 });
}

/** Of a body bag, tooth after tooth. */
export function zipper(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 2);
  for (let t = 0.05; t < 1.85; ) {
    const rate = 120 + 260 * Math.sin(Math.PI * Math.min(1, t / 1.8)); // teeth a second
    t += l.uniform(0.8, 1.2) / rate;
    l.burst(t, 0.0003, l.uniform(0.2, 0.5), l.uniform(2500, 4200), 3);
  }
  l.friction(0.05, 1.8, 1800, 0.8, 8, 0.15, 0.6);
  return l.finish({ peak: 0.6 });
}

/** Oxygen from a valve that is opened for a moment. */
export function hiss(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 1.6);
  l.noise({
    shape: (t) => Math.min(1, t / 0.05) * (t < 1.2 ? 1 : Math.max(0, 1 - (t - 1.2) / 0.4)),
    pass: 'band',
    f: 5500,
    q: 0.8,
  });
  l.mode(0, 1800, 0.01, 0.5);
  return l.finish({ peak: 0.5 });
}

/** One chest compression: the palm, and cloth. */
export function cprPush(sr: number, rnd: Random): Float32Array {
  const l = new Layers(sr, rnd, 0.25);
  l.noise({ length: 0.2, attack: 0.015, decay: 0.05, pass: 'low', f: 260, q: 0.7 });
  l.friction(0, 0.12, 3000, 1, 50, 0.1);
  return l.finish({ peak: 0.5 });
}
