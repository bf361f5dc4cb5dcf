// measure.ts: how loud a recording is, and when.

const LOUDEST = 0.3; // s over which loudness is taken

/** dBFS (RMS) of the loudest 0.3 s. */
export function loudness(x: Float32Array, rate: number): number {
  const span = Math.min(x.length, Math.round(LOUDEST * rate));
  let sum = 0;
  let most = 0;
  for (let i = 0; i < x.length; i++) {
    sum += x[i] ** 2;
    if (i >= span) sum -= x[i - span] ** 2;
    if (sum > most) most = sum;
  }
  return 10 * Math.log10(most / span + 1e-12);
}

/** s from the loudest 10 ms until nothing within `fall` dB of them follows. */
export function fallTime(x: Float32Array, fall: number, rate: number): number {
  const window = Math.round(0.01 * rate);
  const power: number[] = [];
  for (let i = 0; i + window <= x.length; i += window) {
    let sum = 0;
    for (let k = i; k < i + window; k++) sum += x[k] ** 2;
    power.push(sum);
  }
  const most = Math.max(...power);
  const last = power.findLastIndex((p) => p > most * 10 ** (-fall / 10));
  return 0.01 * (last + 1 - power.indexOf(most));
}
