// outline.ts: cuts through a held model where a finger lies, as the convex line that the finger can touch. In the hand's
// plane: p toward the palm's side that holds, q up toward the wrist, m.

/** Corners of a convex polygon, counter-clockwise: p, q each. */
export type Outline = readonly number[];

const NEAR = 0.0025; // m: edges that end so close to each other belong to one part

/**
 * The outline at the heights `at`, of the part on the axis. `triangles`: nine numbers each, as p, q and the height along
 * the axis. Null where the model has ended. Other parts count as one with it when they are at most `near` m away;
 * nothing counts that is farther than `reach` m.
 */
export function outlineAt(
  triangles: Float32Array,
  at: readonly number[],
  near: number,
  reach: number,
): Outline | null {
  const edges: number[] = []; // p, q of both ends
  for (const height of at) cut(triangles, height, reach, edges);
  if (edges.length === 0) return null;
  const parts = partsOf(edges).map(hull);
  let held = parts.reduce((best, part) => (depth(part, 0, 0) < depth(best, 0, 0) ? part : best));
  if (depth(held, 0, 0) > Math.max(0.02, near)) return null;
  // What overlaps it is held with it: panels, screws, a rail
  let others = parts.filter((part) => part !== held);
  for (let found = others; found.length > 0; ) {
    found = others.filter((part) => overlap(held, part, near));
    if (found.length > 0) held = hull([held, ...found].flat());
    others = others.filter((part) => !found.includes(part));
  }
  return held;
}

/** Adds the lines in which the plane at that height cuts the triangles. */
function cut(t: Float32Array, height: number, reach: number, edges: number[]): void {
  for (let o = 0; o < t.length; o += 9) {
    const above0 = t[o + 2] > height;
    const above1 = t[o + 5] > height;
    const above2 = t[o + 8] > height;
    if (above0 === above1 && above1 === above2) continue;
    // The corner that is alone on its side
    const alone = o + (above0 === above1 ? 6 : above0 === above2 ? 3 : 0);
    const b = alone === o + 6 ? o : alone + 3;
    const c = alone === o ? o + 6 : alone - 3;
    line(t, alone, b, height, 0);
    line(t, alone, c, height, 2);
    if (clip(ends, reach)) edges.push(ends[0], ends[1], ends[2], ends[3]);
  }
}

const ends = new Float64Array(4);

/** Where the line from corner a to corner b crosses the height. */
function line(t: Float32Array, a: number, b: number, height: number, to: number): void {
  const s = (height - t[a + 2]) / (t[b + 2] - t[a + 2]);
  ends[to] = t[a] + s * (t[b] - t[a]);
  ends[to + 1] = t[a + 1] + s * (t[b + 1] - t[a + 1]);
}

/** Shortens the line to what is in reach; false when nothing is left. */
function clip(e: Float64Array, reach: number): boolean {
  for (let k = 0; k < 2; k++) {
    for (const side of [-1, 1]) {
      const [a, b] = [side * e[k] - reach, side * e[k + 2] - reach];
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
  const cells = new Map<number, number>();
  const key = (x: number, y: number) => 4096 * x + y;
  const cell = (x: number) => Math.floor(x / NEAR);
  for (let e = 0; e < 2 * count; e++) {
    const [x, y] = [cell(edges[2 * e]), cell(edges[2 * e + 1])];
    for (let i = -1; i <= 1; i++) {
      for (let j = -1; j <= 1; j++) {
        const other = cells.get(key(x + i, y + j));
        if (other !== undefined) owner[find(e >> 1)] = find(other);
      }
    }
    cells.set(key(x, y), e >> 1);
  }
  const parts = new Map<number, number[]>();
  for (let i = 0; i < count; i++) {
    const points = parts.get(find(i)) ?? [];
    parts.set(find(i), points);
    for (let k = 4 * i; k < 4 * i + 4; k++) points.push(edges[k]);
  }
  return [...parts.values()];
}

const FLAT = 4e-8; // m2: a corner that stands out less is left out

/** Andrew's monotone chain. */
export function hull(points: readonly number[]): Outline {
  const order = Array.from({ length: points.length / 2 }, (_, i) => 2 * i);
  order.sort((a, b) => points[a] - points[b] || points[a + 1] - points[b + 1]);
  const chain = (from: readonly number[]) => {
    const line: number[] = [];
    for (const i of from) {
      while (line.length >= 2 && turn(points, line.at(-2)!, line.at(-1)!, i) <= FLAT) line.pop();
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
  let ap = o[o.length - 2];
  let aq = o[o.length - 1];
  for (let i = 0; i < o.length; i += 2) {
    const ep = o[i] - ap;
    const eq = o[i + 1] - aq;
    const dp = p - ap;
    const dq = q - aq;
    if (ep * dq - eq * dp < 0) within = false;
    const along = Math.min(1, Math.max(0, (dp * ep + dq * eq) / (ep * ep + eq * eq || 1)));
    const x = dp - along * ep;
    const y = dq - along * eq;
    nearest = Math.min(nearest, x * x + y * y);
    ap = o[i];
    aq = o[i + 1];
  }
  return within ? -Math.sqrt(nearest) : Math.sqrt(nearest);
}

function overlap(a: Outline, b: Outline, near: number): boolean {
  if (apart(a, b, near, 0) || apart(a, b, near, 1)) return false;
  for (let i = 0; i < b.length; i += 2) if (depth(a, b[i], b[i + 1]) < near) return true;
  for (let i = 0; i < a.length; i += 2) if (depth(b, a[i], a[i + 1]) < near) return true;
  return false;
}

function apart(a: Outline, b: Outline, near: number, axis: 0 | 1): boolean {
  const [least, most] = span(a, axis);
  const [from, to] = span(b, axis);
  return from > most + near || to < least - near;
}

function span(o: Outline, axis: 0 | 1): [number, number] {
  let [least, most] = [o[axis], o[axis]];
  for (let i = axis; i < o.length; i += 2) {
    least = Math.min(least, o[i]);
    most = Math.max(most, o[i]);
  }
  return [least, most];
}
