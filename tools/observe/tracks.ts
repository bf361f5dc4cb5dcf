// tracks.ts: a map from above of where people went, in the colour of the state they were in.

import type { World } from '../../game/src/world/world';

export interface Step {
  x: number;
  z: number;
  state: string;
}

export interface Mark {
  x: number;
  z: number;
  text: string;
}

const COLOURS: Record<string, string> = {
  calm: '#5a9e5a',
  alert: '#d9a400',
  flee: '#e0491f',
  hide: '#2f6fd0',
  cower: '#8a4fc7',
  surrender: '#d05fa8',
  recover: '#3fb3b3',
  slump: '#7a5230',
  sitwall: '#7a5230',
  tochair: '#8fbf6f',
  sitchair: '#8fbf6f',
  crawl: '#a31515',
  fallen: '#555555',
  getup: '#999999',
  unconscious: '#222222',
  dead: '#000000',
};

const SCALE = 30; // px per m
const STEP_OVER = 0.3; // m: lower boxes are no obstacle
const WALK_UNDER = 1.9; // m: nor are boxes that begin higher
const HIDES = 1.6; // m: who stands is not seen behind higher boxes

/** An SVG of the square of `half` m around the middle. Each walk begins at a ring and ends at a disc. */
export function drawTracks(
  world: World,
  walks: readonly (readonly Step[])[],
  marks: readonly Mark[],
  half = 17,
): string {
  const size = 2 * half * SCALE;
  const px = (v: number) => ((v + half) * SCALE).toFixed(1);
  const parts = [...boxes(world, px), ...walks.flatMap((walk, n) => drawWalk(walk, n, px))];
  for (const { x, z, text } of marks) {
    parts.push(`<text x="${px(x)}" y="${px(z)}" font-size="16" font-weight="bold">✕ ${text}</text>`);
  }
  Object.entries(COLOURS).forEach(([state, colour], n) => {
    parts.push(
      `<text x="${8 + 84 * (n % 12)}" y="${16 + 16 * Math.floor(n / 12)}" fill="${colour}">${state}</text>`,
    );
  });
  const style = 'font-family="sans-serif" font-size="13" style="background:#fff"';
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" ${style}>${parts.join('\n')}</svg>`;
}

type Px = (v: number) => string;

function boxes({ boxes: b }: World, px: Px): string[] {
  const out: string[] = [];
  for (let o = 0; o < b.length; o += 6) {
    if (b[o + 4] < STEP_OVER || b[o + 1] > WALK_UNDER) continue;
    const grey = b[o + 4] > HIDES ? '#bbb' : '#ddd';
    const [w, d] = [b[o + 3] - b[o], b[o + 5] - b[o + 2]].map((v) => (v * SCALE).toFixed(1));
    out.push(`<rect x="${px(b[o])}" y="${px(b[o + 2])}" width="${w}" height="${d}" fill="${grey}"/>`);
  }
  return out;
}

function drawWalk(walk: readonly Step[], n: number, px: Px): string[] {
  const out: string[] = [];
  const colour = (s: Step) => COLOURS[s.state] ?? '#f0f';
  for (let from = 0; from < walk.length - 1; ) {
    let to = from + 1;
    while (to < walk.length - 1 && walk[to].state === walk[from].state) to++;
    const points = walk.slice(from, to + 1).map((s) => `${px(s.x)},${px(s.z)}`);
    out.push(
      `<polyline points="${points.join(' ')}" fill="none" stroke="${colour(walk[from])}" stroke-width="2.5"/>`,
    );
    from = to;
  }
  const first = walk[0];
  const last = walk[walk.length - 1];
  out.push(`<circle cx="${px(first.x)}" cy="${px(first.z)}" r="5" fill="none" stroke="#333"/>`);
  out.push(`<circle cx="${px(last.x)}" cy="${px(last.z)}" r="7" fill="${colour(last)}"/>`);
  out.push(`<text x="${px(last.x + 0.25)}" y="${px(last.z)}">${n}</text>`);
  return out;
}
