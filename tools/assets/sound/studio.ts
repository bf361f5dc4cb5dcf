// studio.ts: the rate at which sounds are made, and how they come down from it.

/** Samples/s: high enough for blows of a tenth of a millisecond and for overload without false tones. */
export const STUDIO = 96_000;

const REACH = 16; // output samples to either side that make one

/** Keeps one sample in `by`, without what lies above half the new rate. */
export function decimate(x: Float32Array, by: number, loop = false): Float32Array {
  const half = REACH * by;
  const kernel = lowPass(half, 0.46 / by);
  const out = new Float32Array(Math.floor(x.length / by));
  for (let i = 0; i < out.length; i++) {
    let sum = 0;
    for (let k = -half; k <= half; k++) {
      let at = i * by + k;
      if (loop) at = (at + x.length) % x.length;
      else if (at < 0 || at >= x.length) continue;
      sum += x[at] * kernel[k + half];
    }
    out[i] = sum;
  }
  return out;
}

/** A windowed sinc; `cut` as a share of the sample rate. */
function lowPass(half: number, cut: number): Float32Array {
  const kernel = Float32Array.from({ length: 2 * half + 1 }, (_, i) => {
    const t = i - half;
    const sinc = t === 0 ? 2 * cut : Math.sin(2 * Math.PI * cut * t) / (Math.PI * t);
    return sinc * (0.5 + 0.5 * Math.cos((Math.PI * t) / (half + 1)));
  });
  const sum = kernel.reduce((a, b) => a + b, 0);
  return kernel.map((k) => k / sum);
}
