// patchwork.ts: sheet metal while it is being cut: triangles that share a corner wherever they touch.

/** A corner on its way into the sheet. */
export interface Corner {
  readonly x: number; // m
  readonly y: number;
  readonly z: number;
  readonly shade: number; // x the paint's brightness
}

export const GONE = -1;

const CELL = 0.1e-3; // m: what lies nearer is one place

export class Patchwork {
  readonly points: Corner[] = [];
  readonly spots: number[] = []; // place of each: corners of several panels may share it
  readonly index: number[] = []; // corners, three a triangle
  readonly panels: number[] = []; // of each triangle; GONE: it was cut up

  private readonly own = new Map<number, number>(); // corner of each panel at each place
  private readonly cells = new Map<number, number>(); // place in each
  private readonly firsts: Corner[] = []; // at each place

  /** Two panels never share a corner: each can bend and turn on its own. */
  corner(p: Corner, panel: number): number {
    const spot = this.spotOf(p);
    const key = spot * 32 + panel;
    const there = this.own.get(key);
    if (there !== undefined) return there;
    // Where panels meet, they meet to the last digit: the least difference, and dents would wrinkle them apart
    const { x, y, z } = this.firsts[spot];
    this.own.set(key, this.points.length);
    this.spots.push(spot);
    return this.points.push({ x, y, z, shade: p.shade }) - 1;
  }

  private spotOf(p: Corner): number {
    const cell = cellOf(p, 0, 0, 0);
    const known = this.cells.get(cell);
    if (known !== undefined) return known;
    const spot = this.beside(p) ?? this.firsts.push(p) - 1;
    this.cells.set(cell, spot);
    return spot;
  }

  private beside(p: Corner): number | undefined {
    for (let n = 0; n < 27; n++) {
      const spot = this.cells.get(cellOf(p, (n % 3) - 1, (Math.floor(n / 3) % 3) - 1, Math.floor(n / 9) - 1));
      if (spot === undefined) continue;
      const q = this.firsts[spot];
      if ((p.x - q.x) ** 2 + (p.y - q.y) ** 2 + (p.z - q.z) ** 2 < CELL ** 2) return spot;
    }
    return undefined;
  }

  /** Corners run counter-clockwise, seen from outside, round a convex patch. */
  add(outline: readonly Corner[], panel: number): void {
    const first = this.corner(outline[0], panel);
    let last = this.corner(outline[1], panel);
    for (let k = 2; k < outline.length; k++) {
      const next = this.corner(outline[k], panel);
      this.triangle(first, last, next, panel);
      last = next;
    }
  }

  triangle(a: number, b: number, c: number, panel: number): void {
    if (a === b || b === c || c === a) return;
    this.index.push(a, b, c);
    this.panels.push(panel);
  }

  remove(triangle: number): void {
    this.panels[triangle] = GONE;
  }
}

/** Of the point, or of a cell beside its own. */
function cellOf({ x, y, z }: Corner, i: number, j: number, k: number): number {
  const at = (m: number, off: number, span: number) => Math.round(m / CELL) + off + span / 2;
  return (at(x, i, 2 ** 16) * 2 ** 17 + at(y, j, 2 ** 17)) * 2 ** 18 + at(z, k, 2 ** 18);
}
