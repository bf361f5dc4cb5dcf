// finish.ts: wallpaper, carpet and ceiling tiles, all in one texture of one metre: red is the paper's brightness, green the
// carpet's, blue that of the ceiling. Drawn in memory, so that it needs no page.

import {
  DataTexture,
  LinearFilter,
  LinearMipmapLinearFilter,
  type MeshStandardMaterial,
  RepeatWrapping,
} from 'three';
import { smoothstep } from '../../../core/maths';
import { randomizer } from '../../../core/random';
import { after, patched, type Shader } from '../../../core/shader-steps';
import { DIMMED, LIGHT_AT } from './light';

const SIZE = 512; // px of one metre
const TUFTS = 16; // on each side of one metre of carpet: pile that lies this way and that
const TUFT = SIZE / TUFTS; // px
const ease = Float32Array.from({ length: TUFT }, (_, i) => smoothstep(0, TUFT, i));
const REPEAT = 128; // px after which the paper begins again: drawn once, it takes a sixteenth of the time

let drawn: DataTexture | null = null;

export function finishes(): DataTexture {
  drawn ??= draw();
  return drawn;
}

function draw(): DataTexture {
  const data = new Uint8Array(SIZE * SIZE * 4);
  const random = randomizer(31);
  const noise = Float32Array.from({ length: 2 * SIZE }, random);
  const paper = pattern();
  const tufts = Float32Array.from({ length: TUFTS * TUFTS }, random);
  for (let y = 0, o = 0; y < SIZE; y++) {
    const row = Math.floor(SIZE * random()); // of the noise
    const next = Math.floor(SIZE * random());
    const pile = pileAlong(tufts, y);
    for (let x = 0; x < SIZE; x++, o += 4) {
      const grain = noise[row + x] - 0.5;
      const yarn = noise[row + x] + noise[row + x + (x > 0 ? -1 : 1)] + noise[next + x]; // loops, not dots
      data[o] = 255 * (paper[(y % REPEAT) * REPEAT + (x % REPEAT)] + 0.025 * grain);
      const tuft = Math.floor(x / TUFT);
      const lies = pile[tuft] + ease[x % TUFT] * (pile[tuft + 1] - pile[tuft]);
      data[o + 1] = 255 * (0.56 + 0.12 * yarn + 0.16 * lies);
      data[o + 2] = 255 * (tile(x, y) - (noise[next + x] > 0.965 ? 0.09 : 0) + 0.02 * grain);
      data[o + 3] = 255;
    }
  }
  const texture = new DataTexture(data, SIZE, SIZE);
  texture.wrapS = texture.wrapT = RepeatWrapping;
  texture.minFilter = LinearMipmapLinearFilter;
  texture.magFilter = LinearFilter;
  texture.generateMipmaps = true;
  texture.anisotropy = 8;
  texture.needsUpdate = true;
  return texture;
}

/** Between two rows of the grid, and its first value once more at the end. */
function pileAlong(grid: Float32Array, y: number): Float32Array {
  const from = Math.floor(y / TUFT);
  const to = (from + 1) % TUFTS;
  const k = ease[y % TUFT];
  return Float32Array.from({ length: TUFTS + 1 }, (_, i) => {
    const a = grid[from * TUFTS + (i % TUFTS)];
    return a + k * (grid[to * TUFTS + (i % TUFTS)] - a);
  });
}

/** Broad stripes with a thin line on either side, and a small leaf climbing every other one. */
function pattern(): Float32Array {
  return Float32Array.from({ length: REPEAT * REPEAT }, (_, i) => {
    const [x, y] = [((i % REPEAT) + 0.5) / SIZE, (Math.floor(i / REPEAT) + 0.5) / SIZE]; // m
    const side = REPEAT / SIZE;
    const line = Math.min(Math.abs(x - side / 4), Math.abs(x - (3 * side) / 4));
    const inside = x > side / 4 && x < (3 * side) / 4;
    const across = Math.abs(x - side / 2);
    const up = y - side / 2;
    const outline = Math.abs(across - 0.016 * (1 - (up / 0.075) ** 2));
    const leaf = Math.abs(up) < 0.075 ? 1 - smoothstep(0.0015, 0.004, outline) : 0;
    const heart = 1 - smoothstep(0.004, 0.0075, Math.hypot(across, up));
    const thin = 1 - smoothstep(0.002, 0.005, line);
    return 0.965 - (inside ? 0.035 : 0) - 0.11 * thin - 0.1 * Math.max(leaf, heart);
  });
}

/** Mineral fibre in a painted metal grid, at a place in px. */
function tile(x: number, y: number): number {
  const edge = Math.min(x, y, SIZE - 1 - x, SIZE - 1 - y);
  if (edge >= 10) return 0.93;
  return edge < 6 ? 0.99 : 0.53 + 0.1 * (edge - 6);
}

/**
 * In place of a plain texture. Only what is yellow wears paper, and it stands on a skirting. Where the lamps are out,
 * a torch shines as brightly as anywhere.
 */
export function layFinishes(shader: Shader): void {
  cover(shader, 'vMapUv', 'vWorldPoint.y', LIGHT_AT);
  shader.fragmentShader = after(shader.fragmentShader, 'lights_fragment_end', DIMMED('vWorldPoint.xz'));
}

/** The same on things without texture coordinates, on every storey. */
export function paperStoreys(material: MeshStandardMaterial, storey: number): void {
  patched(material, 'storeys', (shader) => {
    shader.uniforms.finishes = { value: finishes() };
    const ways = 'varying vec3 vWorldPoint;\nvarying float vUp;\nvarying float vEast;\n';
    const vertex = after(shader.vertexShader, 'common', ways);
    shader.vertexShader = after(
      vertex,
      'begin_vertex',
      'vWorldPoint = position;\nvUp = normal.y;\nvEast = abs(normal.x);',
    );
    cover(
      shader,
      '(abs(vUp) > 0.5 ? vWorldPoint.zx : vEast > 0.5 ? vWorldPoint.zy : vWorldPoint.xy)',
      `mod(vWorldPoint.y, ${storey.toFixed(1)})`,
      `${ways}uniform sampler2D finishes;\n#define map finishes\n`,
    );
  });
}

/** `uv` and `y` say in the shader's words where a point of the pattern lies, and how high over the floor. */
function cover(shader: Shader, uv: string, y: string, head = ''): void {
  shader.fragmentShader = shader.fragmentShader
    .replace('#include <map_fragment>', '')
    .replace('#include <color_fragment>', `#include <color_fragment>\n${FINISH(uv, y)}`)
    .replace('void main() {', `${head}${WORN}\nvoid main() {`);
}

const WORN = /* glsl */ `
float mazeHash(vec2 p) { return fract(sin(dot(mod(p, 64.0), vec2(12.9898, 78.233))) * 43758.5453); }
float mazeWear(vec2 p) {
  vec2 i = floor(p), f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  return mix(mix(mazeHash(i), mazeHash(i + vec2(1.0, 0.0)), f.x),
    mix(mazeHash(i + vec2(0.0, 1.0)), mazeHash(i + vec2(1.0, 1.0)), f.x), f.y);
}`;

/** Lamps reach the foot of a wall badly, and its top. */
const FINISH = (uv: string, y: string) => /* glsl */ `
vec3 finish = texture2D(map, ${uv}).rgb;
float high = ${y};
if (vUp > 0.5) {
  float worn = 0.15 * mazeWear(vWorldPoint.xz) + 0.1 * mazeWear(5.0 * vWorldPoint.zx);
  diffuseColor.rgb *= finish.g * (0.88 + worn);
} else if (vUp < -0.5) {
  diffuseColor.rgb *= finish.b;
} else if (vColor.b < 0.5 * vColor.r) {
  float skirting = 1.0 - smoothstep(0.088, 0.092, high);
  float edge = smoothstep(0.0, 0.45, high) * (1.0 - 0.6 * smoothstep(2.2, 2.7, high));
  float line = smoothstep(0.084, 0.088, high) * skirting;
  diffuseColor.rgb *= mix(finish.r, 0.74 - 0.3 * line, skirting) * (0.78 + 0.22 * edge);
}`;
