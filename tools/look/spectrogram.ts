// spectrogram.ts: what a sound is made of, as numbers and as a picture.

import { onePole } from '../../game/src/fx/audio/synthesis/blocks';

const SIZE = 1024; // samples of one slice
const LOWEST = 40; // Hz at the picture's foot

const hann = Float32Array.from({ length: SIZE }, (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / SIZE));

/** Power in each of SIZE / 2 equal steps up to half the sample rate, of the slice that starts at `from`. */
export function spectrum(data: Float32Array, from: number): Float32Array {
  const re = new Float32Array(SIZE);
  const im = new Float32Array(SIZE);
  for (let i = 0; i < SIZE; i++) re[reversed(i)] = (data[from + i] ?? 0) * hann[i];
  for (let half = 1; half < SIZE; half *= 2) {
    for (let k = 0; k < half; k++) {
      const c = Math.cos((Math.PI * k) / half);
      const s = -Math.sin((Math.PI * k) / half);
      for (let i = k; i < SIZE; i += 2 * half) {
        const j = i + half;
        const [x, y] = [re[j] * c - im[j] * s, re[j] * s + im[j] * c];
        [re[j], im[j]] = [re[i] - x, im[i] - y];
        re[i] += x;
        im[i] += y;
      }
    }
  }
  return Float32Array.from({ length: SIZE / 2 }, (_, i) => re[i] ** 2 + im[i] ** 2);
}

function reversed(i: number): number {
  let r = 0;
  for (let bit = 1, out = SIZE / 2; bit < SIZE; bit *= 2, out /= 2) if (i & bit) r += out;
  return r;
}

/** Share of a sound's power above `hz`. */
export function powerAbove(data: Float32Array, rate: number, hz: number): number {
  let [above, all] = [0, 0];
  for (let from = 0; from < data.length; from += SIZE / 2) {
    spectrum(data, from).forEach((power, i) => {
      all += power;
      if ((i * rate) / SIZE > hz) above += power;
    });
  }
  return all > 0 ? above / all : 0;
}

const DEAF = [20.6, 20.6, 107.7, 737.9]; // Hz below which the ear hears less and less: the A curve's low corners
const AT_1_KHZ = 1.26; // what they take there
const MOMENT = 0.1; // s that loudness needs

/** dB of the loudest tenth of a second, as the ear weighs it. */
export function earLevel(data: Float32Array, rate: number): number {
  const x = data.slice();
  for (const hz of DEAF) onePole(x, rate, hz, 'high');
  const span = Math.round(MOMENT * rate);
  let sum = 0;
  let most = 1e-12;
  for (let i = 0; i < x.length; i++) {
    sum += x[i] ** 2;
    if (i >= span) sum -= x[i - span] ** 2;
    if (sum > most) most = sum;
  }
  return 10 * Math.log10((AT_1_KHZ ** 2 * most) / span);
}

export interface Area {
  x: number; // px
  y: number;
  w: number;
  h: number;
}

const BLOCK = 2; // px, width and height of one point of the picture

/** Time to the right, pitch upwards, 80 dB from black to white. */
export function drawSpectrogram(
  ink: CanvasRenderingContext2D,
  data: Float32Array,
  rate: number,
  { x, y, w, h }: Area,
): void {
  const columns = Math.max(1, Math.floor(w / BLOCK));
  const rows = Math.max(1, Math.floor(h / BLOCK));
  const slices = Array.from({ length: columns }, (_, c) =>
    spectrum(data, Math.round((c / columns) * data.length - SIZE / 2)),
  );
  const loudest = slices.reduce((most, slice) => slice.reduce((m, p) => Math.max(m, p), most), 1e-9);
  const picture = new ImageData(columns, rows); // one rectangle each would take a minute for a full sheet
  for (let row = 0; row < rows; row++) {
    const hz = LOWEST * (rate / 2 / LOWEST) ** (1 - row / rows);
    const step = Math.min(SIZE / 2 - 1, Math.round((hz * SIZE) / rate));
    slices.forEach((slice, c) => {
      const k = Math.max(0, 1 + Math.log10(slice[step] / loudest + 1e-12) / 8);
      picture.data.set(HEAT[Math.round(255 * k)], 4 * (row * columns + c));
    });
  }
  const sheet = new OffscreenCanvas(columns, rows);
  sheet.getContext('2d')?.putImageData(picture, 0, 0);
  ink.imageSmoothingEnabled = false;
  ink.drawImage(sheet, x, y, columns * BLOCK, rows * BLOCK);
}

/** From black over blue, green and yellow to white. */
const HEAT = Array.from({ length: 256 }, (_, i) => {
  const k = i / 255;
  const rise = (from: number, to: number) => 255 * Math.min(1, Math.max(0, (k - from) / (to - from)));
  return [rise(0.5, 0.75), rise(0.25, 0.7), rise(0, 0.3) - rise(0.35, 0.6) + rise(0.8, 1), 255];
});

export function drawWave(ink: CanvasRenderingContext2D, data: Float32Array, { x, y, w, h }: Area): void {
  ink.fillStyle = '#8ad';
  const step = data.length / w;
  for (let c = 0; c < w; c++) {
    let [low, high] = [0, 0];
    for (let i = Math.floor(c * step); i < (c + 1) * step; i++) {
      low = Math.min(low, data[i]);
      high = Math.max(high, data[i]);
    }
    const top = Math.min(1, high);
    ink.fillRect(x + c, y + (h / 2) * (1 - top), 1, Math.max(1, (h / 2) * (top - Math.max(-1, low))));
  }
}
