// screens.ts: what laptops and tablets show: desktops of no real system, in big shapes, as they are seen from a metre away.

import { coverage, type Point, paint } from './outlines';
import { type Picture, pngFile } from './picture-file';

/**
 * Red, green and blue from 0 to 255; what is drawn in them is opaque unless an edge is smoothed.
 */
type Rgb = readonly [number, number, number];
type Draw = (page: Page) => void;

/**
 * Keyed by bare file name, which has to match exactly, doubled endings included.
 */
const SCREENS: Record<string, { width: number; height: number; draw: Draw }> = {
  'laptop_screen.png': { width: 1280, height: 831, draw: desktop },
  'laptop_screen_02.png': { width: 1280, height: 831, draw: program },
  'laptop_screen_03.png': { width: 1280, height: 831, draw: figures },
  'screen.png.png': { width: 1024, height: 709, draw: floorPlan },
  'screen_02.png': { width: 709, height: 1024, draw: notes },
};

export async function make(file: string): Promise<Uint8Array> {
  // Folders before the name are ignored; an unknown name fails loudly instead of yielding an empty
  // picture.
  const screen = SCREENS[file.split('/').pop() ?? ''];
  if (!screen) throw new Error(`No screen shows ${file}.`);
  const page = new Page(screen.width, screen.height);
  screen.draw(page);
  return pngFile(page.picture);
}

const WHITE: Rgb = [244, 246, 248];
const INK: Rgb = [44, 52, 64];
const GREY: Rgb = [206, 212, 219];
const BLUE: Rgb = [62, 124, 196];
const GREEN: Rgb = [92, 168, 116];
const ORANGE: Rgb = [232, 152, 72];
const RED: Rgb = [206, 82, 76];
const NIGHT: Rgb = [30, 35, 46];

/** Shares of its width and height, so that a drawing fits any screen. */
class Page {
  readonly picture: Picture;

  constructor(
    readonly width: number,
    readonly height: number,
  ) {
    // It starts out fully transparent, so each drawing begins by covering the whole page.
    this.picture = { width, height, data: new Uint8ClampedArray(4 * width * height) };
  }

  shape(color: Rgb, ...points: Point[]): void {
    // For slanted edges, which coverage smooths. It works through the whole page for each shape,
    // so straight boxes go through rect instead.
    const outline = points.map(([x, y]): Point => [x * this.width, y * this.height]);
    paint(this.picture, coverage([outline], this.width, this.height), color);
  }

  rect(color: Rgb, x: number, y: number, w: number, h: number): void {
    const { width, height, data } = this.picture;
    // Both ends are rounded from the page's origin, so boxes that share an edge meet without a
    // gap: at 831 rows, 0.35 is row 291 both as an end and as a start. Nothing is clipped: a box
    // past the right side would run on into the next row, and one past the bottom would make
    // data.set throw.
    const [x0, x1] = [Math.round(x * width), Math.round((x + w) * width)];
    for (let row = Math.round(y * height); row < Math.round((y + h) * height); row++) {
      for (let column = x0; column < x1; column++) {
        data.set([...color, 255], 4 * (row * width + column));
      }
    }
  }

  /** With a bar on top and three buttons in it. */
  window(x: number, y: number, w: number, h: number, bar = GREY, body = WHITE): void {
    this.rect(body, x, y, w, h);
    // The bar has the same height in every window, whatever the window's size, so contents have to
    // start 0.045 below its top.
    this.rect(bar, x, y, w, 0.045);
    [RED, ORANGE, GREEN].forEach((button, i) => {
      this.rect(button, x + 0.012 + 0.02 * i, y + 0.015, 0.011, 0.017);
    });
  }
}

/** Hills at dusk, a document and a picture on them, and a row of programs below. */
function desktop(page: Page): void {
  page.rect([96, 132, 176], 0, 0, 1, 0.35);
  page.rect([150, 160, 184], 0, 0.35, 1, 0.25);
  page.rect([222, 176, 150], 0, 0.6, 1, 0.4);
  // The far hills come first and the nearer, darker ones cover their feet; both run down to the
  // bottom corners.
  page.shape([96, 110, 142], [0, 0.7], [0.22, 0.46], [0.45, 0.72], [0.7, 0.42], [1, 0.68], [1, 1], [0, 1]);
  page.shape([60, 84, 98], [0, 0.86], [0.3, 0.68], [0.62, 0.84], [0.86, 0.7], [1, 0.8], [1, 1], [0, 1]);
  page.window(0.08, 0.1, 0.44, 0.62);
  page.rect(INK, 0.11, 0.18, 0.22, 0.035);
  for (let line = 0; line < 9; line++) {
    // Every fourth line is short, like the end of a paragraph.
    page.rect(GREY, 0.11, 0.26 + 0.045 * line, line % 4 === 3 ? 0.2 : 0.37, 0.018);
  }
  page.window(0.58, 0.2, 0.34, 0.42);
  // Fills the window below its bar: 0.2 + 0.045 down, and 0.42 - 0.045 high.
  page.rect([150, 190, 214], 0.58, 0.245, 0.34, 0.375);
  page.shape(GREEN, [0.58, 0.52], [0.72, 0.38], [0.92, 0.56], [0.92, 0.62], [0.58, 0.62]);
  page.rect(WHITE, 0.28, 0.89, 0.44, 0.08);
  [BLUE, GREEN, ORANGE, RED, INK, GREY].forEach((icon, i) => {
    page.rect(icon, 0.3 + 0.07 * i, 0.902, 0.038, 0.056);
  });
}

/** Lines of a program on dark ground, coloured by kind. */
function program(page: Page): void {
  page.rect(NIGHT, 0, 0, 1, 1);
  page.rect([22, 26, 35], 0, 0, 0.2, 1);
  page.rect([42, 49, 63], 0, 0, 1, 0.05);
  for (let file = 0; file < 12; file++) {
    const open = file === 4;
    if (open) page.rect([42, 49, 63], 0, 0.085 + 0.05 * file, 0.2, 0.04);
    page.rect(open ? WHITE : [104, 114, 132], 0.025 + 0.015 * (file % 3), 0.095 + 0.05 * file, 0.11, 0.018);
  }
  const kinds: Rgb[] = [BLUE, WHITE, GREEN, ORANGE];
  // One entry for each line of the program, in steps of indentation. With 0.05 per line from 0.1
  // down there is room for 18; a nineteenth would start at the page's lower edge.
  const depths = [0, 1, 1, 2, 2, 3, 2, 1, 0, 0, 1, 2, 2, 1, 1, 0, 0];
  depths.forEach((depth, line) => {
    let x = 0.25 + 0.035 * depth;
    for (let word = 0; word < 2 + ((line * 5) % 4); word++) {
      const w = 0.035 + 0.017 * ((line * 3 + word * 5) % 5);
      page.rect(kinds[(line + word * word) % kinds.length], x, 0.1 + 0.05 * line, w, 0.02);
      x += w + 0.014;
    }
  });
}

/** Columns, a curve and a table. */
function figures(page: Page): void {
  page.rect([228, 233, 239], 0, 0, 1, 1);
  page.rect(BLUE, 0, 0, 1, 0.075);
  page.rect(WHITE, 0.03, 0.025, 0.2, 0.026);
  page.rect(WHITE, 0.04, 0.12, 0.54, 0.48);
  [0.18, 0.26, 0.22, 0.34, 0.3, 0.4, 0.37].forEach((h, i) => {
    // Columns stand on a common ground at 0.57, so y is that less the height; the tallest, the
    // sixth, is picked out in orange.
    page.rect(i === 5 ? ORANGE : BLUE, 0.075 + 0.07 * i, 0.57 - h, 0.042, h);
  });
  page.rect(WHITE, 0.62, 0.12, 0.34, 0.48);
  // The last two points close the curve along the same ground as the columns.
  page.shape(GREEN, [0.64, 0.5], [0.73, 0.36], [0.8, 0.42], [0.94, 0.2], [0.94, 0.57], [0.64, 0.57]);
  for (let row = 0; row < 5; row++) {
    page.rect(row % 2 ? [240, 243, 246] : WHITE, 0.04, 0.65 + 0.06 * row, 0.92, 0.06);
    for (let cell = 0; cell < 5; cell++) {
      page.rect(cell ? GREY : INK, 0.07 + 0.18 * cell, 0.67 + 0.06 * row, 0.1, 0.02);
    }
  }
}

/** The plan of a house. */
function floorPlan(page: Page): void {
  page.rect([238, 240, 236], 0, 0, 1, 1);
  page.rect(INK, 0, 0, 1, 0.07);
  const wall = 0.012;
  const room = (color: Rgb, x: number, y: number, w: number, h: number): void => {
    page.rect(INK, x, y, w, h);
    // Shares of height are stretched by 1.4 because the page is wider than high: 0.012 of 1024 and
    // 0.0168 of 709 are both about 12 pixels, so walls look equally thick all round.
    page.rect(color, x + wall, y + 1.4 * wall, w - 2 * wall, h - 2.8 * wall);
  };
  // Neighbours overlap by about one wall, so a single wall stands between them instead of two.
  room([188, 210, 226], 0.1, 0.16, 0.42, 0.4);
  room([226, 212, 184], 0.51, 0.16, 0.39, 0.28);
  room([196, 220, 196], 0.51, 0.42, 0.39, 0.46);
  room([222, 196, 196], 0.1, 0.54, 0.42, 0.34);
  // Gaps in the walls, in the colour of the ground; they have to come after the rooms, whose walls
  // they paint over.
  page.rect([238, 240, 236], 0.3, 0.54, 0.07, 0.03);
  page.rect([238, 240, 236], 0.505, 0.6, 0.02, 0.1);
  page.rect(WHITE, 0.15, 0.24, 0.14, 0.16);
  page.rect(BLUE, 0.15, 0.32, 0.14, 0.08);
  page.rect(ORANGE, 0.66, 0.58, 0.12, 0.12);
}

/** A list of things to do, some of them done. */
function notes(page: Page): void {
  page.rect([250, 246, 232], 0, 0, 1, 1);
  page.rect(ORANGE, 0, 0, 1, 0.09);
  page.rect(WHITE, 0.08, 0.03, 0.4, 0.03);
  for (let line = 0; line < 10; line++) {
    const y = 0.15 + 0.08 * line;
    const done = line < 4 || line === 6;
    // A finished entry has a green box and faded text, an open one a grey box and dark text.
    page.rect(done ? GREEN : GREY, 0.08, y, 0.06, 0.042);
    page.rect(done ? GREY : INK, 0.19, y + 0.01, 0.35 + 0.07 * ((line * 3) % 5), 0.022);
  }
}
