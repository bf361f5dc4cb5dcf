// outline.ts: cuts through a held model where a finger lies, as the convex line that the finger can touch. In the hand's
// plane: p toward the palm's side that holds, q up toward the wrist, m.

/** Corners of a convex polygon, counter-clockwise: p, q each. */
export type Outline = readonly number[];

const NEAR = 0.0025; // m: edges that end so close to each other belong to one part
const WINDOW = 0.055; // m around the axis: no hand reaches farther

/**
 * The outline at the heights `at`, of the part on the axis. `triangles`: nine numbers each, as p, q and the height along
 * the axis. Null where the model has ended. Other parts count as one with it when they are at most `near` m away.
 */
export function outlineAt(triangles: Float32Array, at: readonly number[], near = 0): Outline | null {
  const edges: number[] = []; // p, q of both ends
  for (const height of at) cut(triangles, height, edges);
  if (edges.length === 0) return null;
  const parts = new Set(partsOf(edges).map(hull));
  let held = [...parts].reduce((best, part) => (depth(part, 0, 0) < depth(best, 0, 0) ? part : best));
  if (depth(held, 0, 0) > Math.max(0.02, near)) return null;
  parts.delete(held);
  // What overlaps it is held with it: panels, screws, a rail
  for (let grown = true; grown; ) {
    grown = false;
    for (const part of parts) {
      if (!overlap(held, part, near)) continue;
      parts.delete(part);
      held = hull([...held, ...part]);
      grown = true;
    }
  }
  return held;
}

/** Adds the lines in which the plane at that height cuts the triangles. */
function cut(t: Float32Array, height: number, edges: number[]): void {
  for (let o = 0; o < t.length; o += 9) {
    const [h0, h1, h2] = [t[o + 2] - height, t[o + 5] - height, t[o + 8] - height];
    if (h0 > 0 === h1 > 0 && h1 > 0 === h2 > 0) continue;
    const ends: number[] = [];
    for (let k = 0; k < 3; k++) {
      const a = o + 3 * k;
      const b = o + 3 * ((k + 1) % 3);
      const [ha, hb] = [t[a + 2] - height, t[b + 2] - height];
      if (ha > 0 === hb > 0) continue;
      const s = ha / (ha - hb);
      ends.push(t[a] + s * (t[b] - t[a]), t[a + 1] + s * (t[b + 1] - t[a + 1]));
    }
    if (ends.length === 4 && clip(ends)) edges.push(...ends);
  }
}

/** Shortens the line to the window; false when nothing is left. */
function clip(e: number[]): boolean {
  for (let k = 0; k < 2; k++) {
    for (const side of [-1, 1]) {
      const [a, b] = [side * e[k] - WINDOW, side * e[k + 2] - WINDOW];
      if (a > 0 && b > 0) return false;
      if (a <= 0 && b <= 0) continue;
      const s = a / (a - b);
      const from = a > 0 ? 0 : 2;
      const [p, q] = [e[0] + s * (e[2] - e[0]), e[1] + s * (e[3] - e[1])];
      e[from] = p;
      e[from + 1] = q;
    }
  }
  return true;
}

/** Points of the edges that hang together. */
function partsOf(edges: readonly number[]): number[][] {
  const count = edges.length / 4;
  const owner = Array.from({ length: count }, (_, i) => i);
  const find = (i: number): number => {
    while (owner[i] !== i) i = owner[i] = owner[owner[i]];
    return i;
  };
  const cells = new Map<string, number>();
  const cell = (x: number) => Math.floor(x / NEAR);
  for (let e = 0; e < 2 * count; e++) {
    const [x, y] = [cell(edges[2 * e]), cell(edges[2 * e + 1])];
    for (let i = -1; i <= 1; i++) {
      for (let j = -1; j <= 1; j++) {
        const other = cells.get(`${x + i},${y + j}`);
        if (other !== undefined) owner[find(e >> 1)] = find(other);
      }
    }
    cells.set(`${x},${y}`, e >> 1);
  }
  const parts = new Map<number, number[]>();
  for (let i = 0; i < count; i++) {
    const points = parts.get(find(i)) ?? [];
    parts.set(find(i), points);
    points.push(...edges.slice(4 * i, 4 * i + 4));
  }
  return [...parts.values()];
}

/** Andrew's monotone chain. */
export function hull(points: readonly number[]): Outline {
  const order = Array.from({ length: points.length / 2 }, (_, i) => 2 * i);
  order.sort((a, b) => points[a] - points[b] || points[a + 1] - points[b + 1]);
  const chain = (from: readonly number[]) => {
    const line: number[] = [];
    for (const i of from) {
      while (line.length >= 2 && turn(points, line.at(-2)!, line.at(-1)!, i) <= 1e-12) line.pop();
      line.push(i);
    }
    line.pop();
    return line;
  };
  const around = [...chain(order), ...chain(order.reverse())];
  return around.flatMap((i) => [points[i], points[i + 1]]);
}

const turn = (v: readonly number[], a: number, b: number, c: number): number =>
  (v[b] - v[a]) * (v[c + 1] - v[a + 1]) - (v[b + 1] - v[a + 1]) * (v[c] - v[a]);

/** m from the outline to a point, negative inside. */
export function depth(o: Outline, p: number, q: number): number {
  let within = o.length >= 6;
  let nearest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < o.length; i += 2) {
    const j = (i + 2) % o.length;
    const [ep, eq] = [o[j] - o[i], o[j + 1] - o[i + 1]];
    const [dp, dq] = [p - o[i], q - o[i + 1]];
    if (ep * dq - eq * dp < 0) within = false;
    const along = Math.min(1, Math.max(0, (dp * ep + dq * eq) / (ep * ep + eq * eq || 1)));
    nearest = Math.min(nearest, Math.hypot(dp - along * ep, dq - along * eq));
  }
  return within ? -nearest : nearest;
}

function overlap(a: Outline, b: Outline, near: number): boolean {
  for (let i = 0; i < b.length; i += 2) if (depth(a, b[i], b[i + 1]) < near) return true;
  for (let i = 0; i < a.length; i += 2) if (depth(b, a[i], a[i + 1]) < near) return true;
  return false;
}
