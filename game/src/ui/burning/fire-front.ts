// fire-front.ts: a front of fire that eats its way over a grid of cells, and the small pictures that it paints.

import { context2d } from '../elements';

type Rgb = readonly [number, number, number];

/** How a front looks. Widths are burn progress: how long a cell stays in each stage. */
export interface FrontLook {
  browning: number; // ahead of the fire
  burning: number; // the cell is an ember
  charring: number; // its remains fade away
  brown: Rgb;
  brownAlpha: number; // just before the fire arrives, 0 to 255
  flame: Rgb; // at its brightest; every ember ends at DYING
  char: Rgb;
}

const DYING: Rgb = [255, 80, 10];
const GLOW: Rgb = [255, 120, 30];

/** A picture with one pixel a cell, to be stretched with smoothing. */
class CellPicture {
  readonly canvas = document.createElement('canvas');
  private readonly context: CanvasRenderingContext2D;
  private readonly pixels: ImageData;

  constructor(columns: number, rows: number) {
    this.canvas.width = columns;
    this.canvas.height = rows;
    this.context = context2d(this.canvas);
    this.pixels = this.context.createImageData(columns, rows);
  }

  paint(cell: number, [r, g, b]: Rgb, alpha: number): void {
    const { data } = this.pixels;
    data[4 * cell] = r;
    data[4 * cell + 1] = g;
    data[4 * cell + 2] = b;
    data[4 * cell + 3] = alpha;
  }

  develop(): void {
    this.context.putImageData(this.pixels, 0, 0);
  }
}

export class FireFront {
  /** Opaque where something is left. */
  readonly remains: CellPicture;
  /** Scorch, flames and char. */
  readonly colours: CellPicture;
  readonly glow: CellPicture;
  /** Cells that burn now: the first `emberCount` entries. */
  readonly embers: Uint32Array;
  emberCount = 0;
  /** Cells of which something is left. */
  alive = 0;
  private readonly arrival: Float32Array;

  /** The fire reaches a cell when the progress passes what `arrival` says of it. */
  constructor(
    readonly columns: number,
    readonly rows: number,
    private readonly look: FrontLook,
    arrival: (column: number, row: number) => number,
  ) {
    this.remains = new CellPicture(columns, rows);
    this.colours = new CellPicture(columns, rows);
    this.glow = new CellPicture(columns, rows);
    this.embers = new Uint32Array(columns * rows);
    this.arrival = Float32Array.from({ length: columns * rows }, (_, cell) =>
      arrival(cell % columns, Math.floor(cell / columns)),
    );
  }

  burn(progress: number): void {
    this.alive = 0;
    this.emberCount = 0;
    for (let cell = 0; cell < this.arrival.length; cell++) {
      if (this.paintCell(cell, progress - this.arrival[cell])) this.alive++;
    }
    this.remains.develop();
    this.colours.develop();
    this.glow.develop();
  }

  /** `since` is the progress since the fire arrived. Tells whether something of the cell is left. */
  private paintCell(cell: number, since: number): boolean {
    const { remains, colours, glow, look } = this;
    const burnt = since - look.burning;
    if (since < 0) {
      const near = Math.max(0, 1 + since / look.browning);
      remains.paint(cell, WHITE, 255);
      colours.paint(cell, look.brown, near * near * look.brownAlpha);
      glow.paint(cell, GLOW, 0);
      return true;
    }
    if (burnt < 0) {
      const age = since / look.burning;
      this.embers[this.emberCount++] = cell;
      remains.paint(cell, WHITE, 255);
      colours.paint(cell, blend(look.flame, DYING, age), 255);
      glow.paint(cell, GLOW, 255 * (1 - 0.4 * age));
      return true;
    }
    const left = Math.max(0, 1 - burnt / look.charring);
    remains.paint(cell, WHITE, 255 * left);
    colours.paint(cell, look.char, left > 0 ? 255 : 0);
    glow.paint(cell, GLOW, 90 * left);
    return left > 0;
  }
}

const WHITE: Rgb = [255, 255, 255];
const blended: [number, number, number] = [0, 0, 0];

function blend(from: Rgb, to: Rgb, k: number): Rgb {
  for (let i = 0; i < 3; i++) blended[i] = from[i] + (to[i] - from[i]) * k;
  return blended;
}
