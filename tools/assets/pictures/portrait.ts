// portrait.ts: a photo of the developer: the game's own body from the shoulders up, drawn without a graphics card.

import { Color } from 'three';
import { HUMAN_BODY } from '../../../game/src/body/shape/human-mesh';
import { humanColors } from '../../../game/src/body/shape/looks';
import { isCutFace, REGION } from '../../../game/src/body/shape/regions';
import { randomizer } from '../../../game/src/core/random';
import { jpegFile, type Picture } from './picture-file';

const SIDE = 512; // px
/**
 * Nine samples go into each pixel of the photo, which is what smooths the edges: drawBody itself
 * either fills a sample or leaves it.
 */
const FINER = 3; // pixels drawn for each of the photo, along each side
const S = SIDE * FINER;

const EYES = 1.661; // m over the floor: in the middle of the photo
const HIGH = 0.29; // m that the photo shows at the face
const AWAY = 0.75; // m from the lens to the face, near enough to make the nose grow

const LOOK = { skin: 0xe3bc9c, shirt: 0x23262b, pants: 0x2e3642, shoes: 0xd8d8d4, hair: 0x1c1512 };
const WALL = [0.33, 0.4, 0.47] as const; // linear light, as all colours here

type Vec = readonly [number, number, number];

/** Directions to the lamps, their colours. */
const LAMPS: readonly { to: Vec; light: Vec }[] = [
  { to: unit([-0.55, 0.45, 0.9]), light: [1.25, 1.16, 1.05] },
  { to: unit([0.9, 0.1, 0.35]), light: [0.28, 0.34, 0.44] },
];
const SKY: Vec = [0.4, 0.41, 0.43];

/**
 * The order matters: the body paints over the wall, and the glasses are laid on last without a
 * depth test. Depth starts at -Infinity so that the first triangle at a pixel wins.
 */
export async function make(): Promise<Uint8Array> {
  const light = new Float32Array(3 * S * S);
  const depth = new Float32Array(S * S).fill(-Infinity);
  drawWall(light);
  drawBody(light, depth);
  drawGlasses(light);
  return jpegFile(develop(light));
}

function drawWall(light: Float32Array): void {
  for (let i = 0; i < S * S; i++) {
    const x = (i % S) / S - 0.4;
    const y = Math.floor(i / S) / S - 0.35;
    // The bright spot lies left of and above the middle. Even in the farthest corner, 0.88 away,
    // 0.28 is left, so the light stays positive.
    const lit = 1.25 - 1.1 * Math.hypot(x, y);
    for (let c = 0; c < 3; c++) light[3 * i + c] = WALL[c] * lit;
  }
}

/** Triangle by triangle; what is nearer to the lens stays. */
function drawBody(light: Float32Array, depth: Float32Array): void {
  const { pos, idx, tris, triCut, regionArr, geometry } = HUMAN_BODY;
  const normals = geometry.getAttribute('normal').array;
  const colours = humanColors(LOOK).map((colour) => new Color(colour));
  for (let t = 0; t < tris; t++) {
    if (isCutFace(triCut[t])) continue;
    const corners = [idx[3 * t], idx[3 * t + 1], idx[3 * t + 2]].map((v) => {
      const [x, y, z] = [pos[3 * v], pos[3 * v + 1], pos[3 * v + 2]];
      // The lens sits at z = 0.85. A point at z = 0.1 gets exactly S / HIGH pixels per metre; one
      // 5 cm nearer is drawn 0.75 / 0.70, about 7 percent, larger.
      const k = (S / HIGH) * (AWAY / (AWAY + 0.1 - z));
      return { v, x, y, z, px: S / 2 + x * k, py: S / 2 - (y - EYES) * k };
    });
    const [a, b, c] = corners;
    // Twice the area, signed by the winding. The same sign stands in u and w and cancels there, so
    // both windings are drawn. Slivers are dropped before they become a divisor, and triangles
    // wholly below 1.35 m lie under the photo's lower edge.
    const area = (b.px - a.px) * (c.py - a.py) - (c.px - a.px) * (b.py - a.py);
    if (Math.abs(area) < 1e-6 || corners.every(({ y }) => y < 1.35)) continue;
    const [x0, x1] = span(corners.map(({ px }) => px));
    const [y0, y1] = span(corners.map(({ py }) => py));
    for (let y = y0; y <= y1; y++) {
      for (let x = x0; x <= x1; x++) {
        // Shares of corners b and c at the middle of the pixel; a has the rest. A negative share,
        // or a sum over 1, means outside.
        const u = ((x + 0.5 - a.px) * (c.py - a.py) - (c.px - a.px) * (y + 0.5 - a.py)) / area;
        const w = ((b.px - a.px) * (y + 0.5 - a.py) - (x + 0.5 - a.px) * (b.py - a.py)) / area;
        if (u < 0 || w < 0 || u + w > 1) continue;
        const mix = (of: (corner: (typeof corners)[number]) => number) =>
          of(a) * (1 - u - w) + of(b) * u + of(c) * w;
        const z = mix((corner) => corner.z);
        const i = y * S + x;
        // Larger z is nearer to the lens. Testing before the shading spares the work for hidden
        // pixels; on a tie the earlier triangle stays.
        if (z <= depth[i]) continue;
        depth[i] = z;
        // A mix of unit vectors comes out shorter than 1, so it is brought back to length before
        // lighting.
        const n = unit([0, 1, 2].map((axis) => mix(({ v }) => normals[3 * v + axis])) as unknown as Vec);
        const region = regionAt(
          corners.map(({ v }) => regionArr[v]),
          [1 - u - w, u, w],
        );
        const at: Vec = [mix((corner) => corner.x), mix((corner) => corner.y), z];
        const colour = surface(region, colours[region] ?? colours[REGION.SKIN], at);
        light.set(shade(colour, n, region), 3 * i);
      }
    }
  }
}

/** The one with the largest share: its border runs straight through the triangle. */
function regionAt(regions: number[], shares: number[]): number {
  // Corners of the same region add up: with regions 2, 2, 5 and shares 0.3, 0.25, 0.45, region 2
  // wins by 0.55. On a tie the earlier corner's region stays.
  const shareOf = (region: number) => shares.reduce((sum, k, i) => sum + (regions[i] === region ? k : 0), 0);
  return regions.reduce((best, region) => (shareOf(region) > shareOf(best) ? region : best));
}

function span(values: number[]): [number, number] {
  // Clamped to the picture. For a triangle wholly outside, the start lies beyond the end and the
  // caller's loop does not run.
  return [Math.max(0, Math.floor(Math.min(...values))), Math.min(S - 1, Math.ceil(Math.max(...values)))];
}

const EYE_AT = [0.031, 1.661] as const; // m
const IRIS = 0.0055; // m
const PUPIL = 0.0024;

function surface(region: number, { r, g, b }: Color, [x, y]: Vec): Vec {
  if (region === REGION.EYES && Math.abs(y - EYE_AT[1]) < 0.02) {
    // Taking x without its sign serves both eyes. A point 3 mm from the centre is past the pupil's
    // 2.4 mm but within the iris's 5.5 mm; farther out comes the white.
    const away = Math.hypot(Math.abs(x) - EYE_AT[0], y - EYE_AT[1]);
    if (away < PUPIL) return [0.006, 0.005, 0.005];
    return away < IRIS ? [0.06, 0.085, 0.09] : [0.62, 0.58, 0.54];
  }
  if (region === REGION.HAIR) {
    // Swings between 0.75 and 1.25 of the hair's colour; the inner sine bends the stripes into
    // waves.
    const strand = 0.75 + 0.5 * Math.sin(900 * x + 140 * Math.sin(60 * y)) ** 2;
    return [r * strand, g * strand, b * strand];
  }
  const shaved = region === REGION.SKIN ? stubble(x, y) : 0;
  // Red loses most and blue least, which gives the beard its cold tint.
  return [r * (1 - 0.55 * shaved), g * (1 - 0.48 * shaved), b * (1 - 0.38 * shaved)];
}

/** Three days of beard on jaw and upper lip, 0 to 1. */
function stubble(x: number, y: number): number {
  // Full below a line that climbs towards the ears, gone 3 cm above it: 1.578 m in the middle,
  // 1.593 m at 5 cm to the side. The next line keeps the neck below 1.53 m bare.
  const jaw = 1 - Math.min(1, Math.max(0, (y - 1.578 - 6 * x * x) / 0.03));
  const chin = Math.min(1, Math.max(0, (y - 1.53) / 0.01));
  const hairs = 0.7 + 0.3 * Math.sin(2600 * x + 900 * Math.sin(700 * y)) * Math.sin(2300 * y);
  return jaw * chin * hairs;
}

/** Light creeps a little round the edge of skin, redder than it fell on it. */
function shade(colour: Vec, n: Vec, region: number): Vec {
  const skin = region === REGION.SKIN || region === REGION.LIPS;
  const lit = [0, 1, 2].map((c) => {
    const wrap = skin ? [0.3, 0.14, 0.1][c] : 0.05;
    const lamps = LAMPS.reduce((sum, { to, light }) => {
      // Wrap lets light reach past the edge, and the divisor keeps a surface facing the lamp at 1.
      // On skin turned away to a dot product of -0.1, red still gets 0.15, green 0.04 and blue
      // nothing.
      return sum + light[c] * Math.max(0, (dot(n, to) + wrap) / (1 + wrap));
    }, 0);
    // The sky gives full light from above and half from below. Shine is added after the colour, so
    // highlights do not take on the surface's hue.
    return colour[c] * (lamps + SKY[c] * (0.75 + 0.25 * n[1])) + shine(n, region);
  });
  return [lit[0], lit[1], lit[2]];
}

function shine(n: Vec, region: number): number {
  // Halfway between the main lamp and the viewer, who is taken to be straight ahead along +Z for
  // every point.
  const half = unit([LAMPS[0].to[0], LAMPS[0].to[1], LAMPS[0].to[2] + 1]);
  const sharp = region === REGION.EYES ? 220 : region === REGION.HAIR ? 30 : 24;
  const strength = region === REGION.EYES ? 0.8 : 0.045;
  return strength * Math.max(0, dot(n, half)) ** sharp;
}

const RIM = [0.0265, 0.0205, 0.0026] as const; // half width, half height and thickness, m

/** Horn rims, flat before the face, with a reflection of the lamp. */
function drawGlasses(light: Float32Array): void {
  for (let i = 0; i < S * S; i++) {
    // Pixels back to metres, on a plane about 11 mm nearer to the lens than the face, hence the
    // 0.985.
    const x = (((i % S) + 0.5 - S / 2) / S) * HIGH * 0.985;
    const y = EYES - ((Math.floor(i / S) + 0.5 - S / 2) / S) * HIGH * 0.985 - (EYE_AT[1] - 0.003);
    // Each glass is centred 34 mm from the middle, and its edge lies where u or v reaches 1 on its
    // axis.
    const [u, v] = [(Math.abs(x) - EYE_AT[0] - 0.003) / RIM[0], y / RIM[1]];
    const edge = (u ** 4 + v ** 4) ** 0.25; // a rounded box
    const rim = Math.abs(edge - 1) * RIM[1] < RIM[2] / 2;
    // A shallow arch that ends 7.5 mm from the middle, just where the two rims begin.
    const bridge = Math.abs(x) < 0.0075 && Math.abs(y - 0.008 + 60 * x * x) < RIM[2] / 2;
    const arm = Math.abs(x) > EYE_AT[0] + RIM[0] && Math.abs(x) < 0.073 && Math.abs(y - 0.011) < RIM[2] / 2;
    if (rim || bridge || arm) {
      const lit = 0.02 + 0.05 * Math.max(0, v) ** 3;
      light.fill(lit, 3 * i, 3 * i + 3);
    } else if (edge < 1) {
      // A slanting streak across the glass, at most 0.16 bright, over a view dimmed to 93 percent.
      const glare = Math.max(0, 1 - Math.abs(u * 0.6 + v - 0.75) * 5) * 0.16;
      for (let c = 0; c < 3; c++) light[3 * i + c] = 0.93 * light[3 * i + c] + glare;
    }
  }
}

function dot(a: Vec, b: Vec): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

function unit([x, y, z]: Vec): Vec {
  // A zero vector stays zero instead of turning into NaN.
  const length = Math.hypot(x, y, z) || 1;
  return [x / length, y / length, z / length];
}

/** Smaller, with darker corners and the grain of film. */
function develop(light: Float32Array): Picture {
  const data = new Uint8ClampedArray(4 * SIDE * SIDE);
  const random = randomizer(5);
  for (let i = 0; i < SIDE * SIDE; i++) {
    const [x, y] = [i % SIDE, Math.floor(i / SIDE)];
    const corner = Math.hypot(x / SIDE - 0.5, y / SIDE - 0.5);
    const exposure = 1 - 0.75 * Math.max(0, corner - 0.3);
    // One value for all three channels, so the grain is grey; at most 3.5 steps of 255 either way.
    const grain = 7 * (random() - 0.5);
    for (let c = 0; c < 3; c++) {
      let sum = 0;
      for (let s = 0; s < FINER * FINER; s++) {
        const px = x * FINER + (s % FINER);
        const py = y * FINER + Math.floor(s / FINER);
        sum += light[3 * (py * S + px) + c];
      }
      // The samples are averaged while still linear; the curve for the screen comes after, or
      // bright edges would come out too dark. The clamped array catches what the grain pushes
      // below 0 or above 255.
      const linear = (exposure * sum) / FINER ** 2;
      data[4 * i + c] = 255 * Math.min(1, linear) ** (1 / 2.2) + grain;
    }
    data[4 * i + 3] = 255;
  }
  return { width: SIDE, height: SIDE, data };
}
