// fine-lines.ts: draws lines and dots into a picture of one byte a pixel, with soft edges. On a canvas the first stroke
// after an upload copied the whole canvas, which took up to 20 ms.

export interface Pixels {
  readonly data: Uint8Array<ArrayBuffer>;
  readonly width: number;
  readonly height: number;
}

/**
 * From a to b, all in px; from a point to itself it is a dot. `strength`: 0..1. Where lines cross, the stronger one shows.
 */
export function drawFineLine(
  { data, width, height }: Pixels,
  ax: number,
  ay: number,
  bx: number,
  by: number,
  radius: number,
  strength: number,
): void {
  const reach = radius + 0.5; // a pixel is as white as the part of it that is covered
  const y0 = Math.max(0, Math.floor(Math.min(ay, by) - reach));
  const y1 = Math.min(height - 1, Math.floor(Math.max(ay, by) + reach));
  const left = Math.min(ax, bx) - reach;
  const right = Math.max(ax, bx) + reach;
  const wx = bx - ax;
  const wy = by - ay;
  const perLength = 1 / Math.max(1e-9, wx * wx + wy * wy);
  const slope = wx / (Math.abs(wy) < 1e-3 ? 1e-3 : wy);
  const half = reach * Math.sqrt(1 + slope * slope); // px of a row that the endless line covers, on each side
  const most = Math.min(1, 2 * radius); // a line thinner than a pixel fills none
  for (let y = y0; y <= y1; y++) {
    const py = y + 0.5 - ay;
    const middle = ax + slope * py;
    const x0 = Math.max(0, Math.floor(Math.max(left, middle - half)));
    const x1 = Math.min(width - 1, Math.floor(Math.min(right, middle + half)));
    for (let x = x0; x <= x1; x++) {
      const px = x + 0.5 - ax;
      const along = Math.max(0, Math.min(1, (px * wx + py * wy) * perLength));
      const dx = px - along * wx;
      const dy = py - along * wy;
      const white = Math.min(most, reach - Math.sqrt(dx * dx + dy * dy)) * strength * 255;
      const k = y * width + x;
      if (white > data[k]) data[k] = white;
    }
  }
}
