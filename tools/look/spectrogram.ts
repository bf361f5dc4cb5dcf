// spectrogram.ts: what a sound is made of, as numbers and as a picture.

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

export interface Area {
  x: number; // px
  y: number;
  w: number;
  h: number;
}

/** Time to the right, pitch upwards, 80 dB from black to white. */
export function drawSpectrogram(
  ink: CanvasRenderingContext2D,
  data: Float32Array,
  rate: number,
  { x, y, w, h }: Area,
): void {
  const columns = Math.max(1, Math.round(w / 2));
  const slices = Array.from({ length: columns }, (_, c) =>
    spectrum(data, Math.round((c / columns) * data.length - SIZE / 2)),
  );
  const loudest = Math.max(1e-9, ...slices.map((slice) => Math.max(...slice)));
  for (let c = 0; c < columns; c++) {
    for (let row = 0; row < h; row += 2) {
      const hz = LOWEST * (rate / 2 / LOWEST) ** (1 - row / h);
      const power = slices[c][Math.min(SIZE / 2 - 1, Math.round((hz * SIZE) / rate))];
      const k = Math.max(0, 1 + Math.log10(power / loudest + 1e-12) / 8);
      ink.fillStyle = `hsl(${260 - 220 * k} 80% ${70 * k}%)`;
      ink.fillRect(x + 2 * c, y + row, 2, 2);
    }
  }
}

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
