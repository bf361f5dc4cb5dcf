// photos.ts: press photos: a crop of the picture on the screen, printed in dots.

import { context2d } from '../elements';

export const PAPER = '#ece8dc';
export const INK = '#141414';

const CELL = 3; // px
const FULL_DOT = 0.72; // radius of a black cell's dot, in cells

/** The centre of a picture. It must be taken in the task that drew it, while its pixels are there. */
export function snapshot(src: HTMLCanvasElement, w: number, h: number): HTMLCanvasElement {
  const shot = canvas(w, h);
  const width = Math.min(src.width, (src.height * w) / h);
  const height = Math.min(src.height, (src.width * h) / w);
  const [x, y] = [(src.width - width) / 2, (src.height - height) / 2];
  context2d(shot).drawImage(src, x, y, width, height, 0, 0, w, h);
  return shot;
}

/** One path for all dots: ten thousand fills of their own took a second. */
export function halftone(photo: HTMLCanvasElement): HTMLCanvasElement {
  const { width, height } = photo;
  const luma = lumaOf(photo);
  const gain = exposure(luma);
  const print = canvas(width, height);
  const pen = context2d(print);
  pen.fillStyle = PAPER;
  pen.fillRect(0, 0, width, height);
  pen.fillStyle = INK;
  pen.beginPath();
  for (let y = 0, row = 0; y < height; y += CELL, row++) {
    for (let x = 0; x < width; x += CELL) {
      const light = Math.min(1, (cellMean(luma, width, height, x, y) / 255) * gain);
      const darkness = Math.min(1, Math.max(0, 1 - ((light - 0.5) * 1.25 + 0.52)));
      if (darkness < 0.04) continue;
      const cx = x + CELL / 2 + (row % 2) * (CELL / 2); // every other row shifted: a screen at 45 degrees
      const radius = CELL * FULL_DOT * Math.sqrt(darkness); // the dot's area follows the darkness
      pen.moveTo(cx + radius, y + CELL / 2);
      pen.arc(cx, y + CELL / 2, radius, 0, 2 * Math.PI);
    }
  }
  pen.fill();
  return print;
}

function canvas(width: number, height: number): HTMLCanvasElement {
  return Object.assign(document.createElement('canvas'), { width, height });
}

function lumaOf(photo: HTMLCanvasElement): Float32Array {
  const { data } = context2d(photo).getImageData(0, 0, photo.width, photo.height);
  return Float32Array.from(
    { length: data.length / 4 },
    (_, i) => 0.3 * data[4 * i] + 0.59 * data[4 * i + 1] + 0.11 * data[4 * i + 2],
  );
}

/** Photos of night and fog must be readable too. */
function exposure(luma: Float32Array): number {
  let sum = 0;
  let count = 0;
  for (let i = 0; i < luma.length; i += 4) {
    sum += luma[i];
    count++;
  }
  return Math.min(1.8, Math.max(0.7, 120 / Math.max(1, sum / count)));
}

function cellMean(luma: Float32Array, width: number, height: number, x0: number, y0: number): number {
  const x1 = Math.min(width, x0 + CELL);
  const y1 = Math.min(height, y0 + CELL);
  let sum = 0;
  for (let y = y0; y < y1; y++) for (let x = x0; x < x1; x++) sum += luma[y * width + x];
  return sum / ((x1 - x0) * (y1 - y0));
}
