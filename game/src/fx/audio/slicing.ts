// slicing.ts: cuts a recording into its single sounds, and finds where it begins and ends.

/** One sound of a recording. */
export interface SoundCut {
  readonly b: AudioBuffer;
  readonly at: number; // s
  readonly dur: number; // s
  readonly g?: number; // evens the levels of a recording's cuts
}

const WINDOW = 0.01; // s

interface Envelope {
  readonly peaks: Float32Array; // largest sample of each window
  readonly pk: number; // of them all
}

/** Each sound that starts loudly, as bubbles and stabs do, up to the next one. */
export function sliceOnsets(b: AudioBuffer, maxDur = 0.45): SoundCut[] {
  const { peaks, pk } = envelope(b);
  const onsets: number[] = [];
  let loud = false;
  peaks.forEach((peak, k) => {
    if (!loud && peak > 0.2 * pk) {
      onsets.push(Math.max(0, k - 1));
      loud = true;
    } else if (loud && peak < 0.08 * pk) loud = false;
  });
  return onsets
    .map((k, i) => ({
      b,
      at: k * WINDOW,
      dur: Math.min(maxDur, ((onsets[i + 1] ?? peaks.length) - k) * WINDOW),
    }))
    .filter(({ dur }) => dur > 0.04);
}

/** The sounds between which at least `gap` s are silent. */
export function sliceGaps(b: AudioBuffer, gap = 0.3, maxDur = 1.2): SoundCut[] {
  const { peaks, pk } = envelope(b);
  const patience = Math.round(gap / WINDOW);
  const cuts: SoundCut[] = [];
  let first = -1; // loud windows of the open segment
  let last = -1;
  const close = () => {
    const loudest = first < 0 ? 0 : peaks.subarray(first, last + 1).reduce((m, p) => Math.max(m, p), 0);
    if (loudest > 0.08 * pk && last - first >= 3) {
      cuts.push({
        b,
        at: Math.max(0, first - 1) * WINDOW,
        dur: Math.min(maxDur, (last - first + 6) * WINDOW),
        g: Math.min(4, (0.5 * pk) / loudest),
      });
    }
    first = -1;
  };
  peaks.forEach((peak, k) => {
    if (peak > 0.03 * pk) {
      if (first < 0) first = k;
      last = k;
    } else if (first >= 0 && k - last > patience) close();
  });
  close();
  return cuts;
}

/** Shortens a cut to its impact. */
export function trimHit(cut: SoundCut, maxDur = 1): SoundCut {
  const { b, at, dur } = cut;
  const { peaks, pk } = envelope(b, at, dur);
  const start = Math.max(
    0,
    peaks.findIndex((p) => p >= 0.3 * pk),
  );
  let end = start;
  for (let k = start, quiet = 0; k < peaks.length && quiet < 16 && (k - start) * WINDOW < maxDur; k++) {
    if (peaks[k] > 0.05 * pk) {
      end = k;
      quiet = 0;
    } else quiet++;
  }
  const from = Math.max(at, at + start * WINDOW - 0.015);
  return { ...cut, at: from, dur: Math.max(0.1, at + (end + 4) * WINDOW - from) };
}

/** s at which the first stretch within 14 dB of the loudest begins. */
export function loudStart(b: AudioBuffer): number {
  const window = Math.round(b.sampleRate * 0.05);
  const data = b.getChannelData(0);
  const loudness: number[] = [];
  for (let i = 0; i + window <= data.length; i += window) loudness.push(rms(data.subarray(i, i + window)));
  const most = Math.max(1e-9, ...loudness);
  const first = loudness.findIndex((l) => l > 0.2 * most);
  return first < 0 ? 0 : Math.max(0, first * 0.05 - 0.01);
}

export function rms(data: Float32Array): number {
  let sum = 0;
  for (const x of data) sum += x * x;
  return Math.sqrt(sum / Math.max(1, data.length));
}

export function peakOf(data: Float32Array): number {
  let peak = 0;
  for (const x of data) {
    if (x > peak) peak = x;
    else if (-x > peak) peak = -x;
  }
  return peak;
}

/** Scales the recording itself to the peak `pk`. */
export function normalizeBuf(b: AudioBuffer, pk: number): void {
  const peak = loudest(b);
  if (peak < 1e-6) return;
  for (const data of channels(b)) for (let i = 0; i < data.length; i++) data[i] *= pk / peak;
}

/** s just after the last sample that is heard. */
export function contentEnd(b: AudioBuffer): number {
  const floor = 0.03 * loudest(b);
  const heard = Math.max(...channels(b).map((data) => data.findLastIndex((x) => Math.abs(x) > floor)));
  return heard < 0 ? b.duration : (heard + 1) / b.sampleRate;
}

/** s of silence before the first sound. */
export function contentStart(b: AudioBuffer): number {
  const data = b.getChannelData(0);
  const floor = 0.03 * peakOf(data);
  const first = data.findIndex((x) => Math.abs(x) > floor);
  return first < 0 ? 0 : Math.max(0, first / b.sampleRate - 0.005);
}

const channels = (b: AudioBuffer) =>
  Array.from({ length: b.numberOfChannels }, (_, c) => b.getChannelData(c));

const loudest = (b: AudioBuffer) => Math.max(...channels(b).map(peakOf));

/** Of the first channel. */
function envelope(b: AudioBuffer, at = 0, dur = b.duration): Envelope {
  const { sampleRate: rate } = b;
  const data = b.getChannelData(0).subarray(Math.round(at * rate), Math.round((at + dur) * rate));
  const window = Math.round(rate * WINDOW);
  const peaks = new Float32Array(Math.ceil(data.length / window));
  for (let k = 0; k < peaks.length; k++) peaks[k] = peakOf(data.subarray(k * window, (k + 1) * window));
  return { peaks, pk: peakOf(peaks) };
}
