// history.ts: what the monitor shows of each body's last two minutes. Sampled on world time for everybody, whether or
// not anyone looks, so that another body under the crosshair has its own past at once.

import type { Creature } from '../../body/creature/creature';
import type { Game } from '../../game';

export const TREND_N = 240; // samples
const TREND_DT = 0.5; // s
export const WAVE_N = 200;
const WAVE_DT = 0.02; // s

const ring = (n: number) => new Float32Array(n);

export class History {
  n = 0; // samples ever written; the ring's place is n modulo its length
  readonly hr = ring(TREND_N);
  readonly sys = ring(TREND_N); // mmHg
  readonly dia = ring(TREND_N);
  readonly spo2 = ring(TREND_N); // %
  readonly vol = ring(TREND_N); // %
  readonly bleed = ring(TREND_N); // ml/s
  acc = 0; // s towards the next sample

  wn = 0;
  readonly ecg = ring(WAVE_N);
  readonly bp = ring(WAVE_N); // mmHg
  wacc = 0;
  arrestT = 0; // s of cardiac arrest that were watched
}

const histories = new WeakMap<Creature, History>();

export function histOf(c: Creature): History {
  let known = histories.get(c);
  if (!known) {
    known = new History();
    histories.set(c, known);
  }
  return known;
}

export const systolic = (map: number): number => 1.33 * map;
export const diastolic = (map: number): number => 0.83 * map;

/** `watched`: whose waves are drawn now. */
export function record({ creatures, simTime }: Game, dts: number, watched: Creature | null): void {
  if (dts <= 0) return;
  for (const c of creatures) sampleTrends(c, histOf(c), dts);
  if (watched) sampleWaves(watched, histOf(watched), dts, simTime);
}

function sampleTrends({ phys }: Creature, h: History, dts: number): void {
  h.acc += dts;
  while (h.acc >= TREND_DT) {
    h.acc -= TREND_DT;
    const i = h.n++ % TREND_N;
    const beats = !phys.cardiacArrest;
    h.hr[i] = beats ? phys.hr : 0;
    h.sys[i] = beats ? systolic(phys.map) : 0;
    h.dia[i] = beats ? diastolic(phys.map) : 0;
    h.spo2[i] = phys.spo2;
    h.vol[i] = (100 * phys.blood) / phys.volume;
    h.bleed[i] = phys.bleedRate;
  }
}

function sampleWaves({ phys }: Creature, h: History, dts: number, now: number): void {
  h.arrestT = phys.cardiacArrest ? h.arrestT + dts : 0;
  h.wacc += dts;
  while (h.wacc >= WAVE_DT) {
    h.wacc -= WAVE_DT;
    const i = h.wn++ % WAVE_N;
    if (phys.cardiacArrest) {
      // Fibrillation that fades to a flat line
      const a = Math.max(0, 0.45 - 0.007 * h.arrestT);
      const tremor = 0.6 * Math.sin(31 * now) + 0.4 * Math.sin(47 * now + 1.3);
      h.ecg[i] = a * tremor + (Math.random() - 0.5) * 0.03;
      h.bp[i] = Math.max(0, 8 - 0.5 * h.arrestT);
      continue;
    }
    const phase = fraction(phys.beat - (h.wacc * phys.hr) / 60); // several samples of one frame differ
    const low = diastolic(phys.map);
    h.ecg[i] = ecg(phase) * (0.85 + 0.15 * Math.min(1, phys.heart));
    h.bp[i] = low + (systolic(phys.map) - low) * abp(phase);
  }
}

const fraction = (x: number): number => x - Math.floor(x);

/** Centre, width and height of the waves P Q R S T. */
const WAVES = [
  [0.1, 0.025, 0.12],
  [0.2, 0.008, -0.12],
  [0.225, 0.009, 1],
  [0.25, 0.01, -0.28],
  [0.46, 0.05, 0.28],
] as const;

/** One heartbeat's electric trace, p 0..1 from before the P wave. */
function ecg(p: number): number {
  let value = 0;
  for (const [c, w, a] of WAVES) value += a * Math.exp(-((p - c) ** 2) / (2 * w * w));
  return value;
}

/** One heartbeat's arterial pressure: 0 diastolic, 1 systolic. */
function abp(p: number): number {
  const u = (p + 0.88) % 1;
  if (u < 0.12) return Math.sin(((u / 0.12) * Math.PI) / 2);
  const falls = Math.exp(-3.2 * (u - 0.12));
  const notch = 1 - 0.12 * Math.exp(-((u - 0.36) ** 2) / 0.0012);
  return falls * notch + 0.06 * Math.exp(-((u - 0.4) ** 2) / 0.002);
}
