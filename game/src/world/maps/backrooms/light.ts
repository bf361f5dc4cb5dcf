// light.ts: how much light there is: zones whose lamps are out lie in the dark, and it fades in towards them.

import type { Material } from 'three';
import { smoothstep } from '../../../core/maths';
import { after, patched } from '../../../core/shader-steps';
import { CELL, CELLS, cellNumber, PERIOD, ZONE } from './hash';
import { brZones, kindOfCell, zoneKind } from './zones';

export const DIM = 0.38; // in the dark

const INSIDE = 1; // m from a dark zone's border that it is quite dark
const FADE = 5; // m over which the light comes back

/** Cells that the dark reaches, of one period: most lie far from it. */
const dim = Uint8Array.from({ length: CELLS * CELLS }, (_, n) => {
  const [i, j] = [Math.floor(n / CELLS), n % CELLS];
  const around = [-1, 0, 1].flatMap((di) => [-1, 0, 1].map((dj) => kindOfCell(i + di, j + dj)));
  return around.includes('dark') ? 1 : 0;
});

/** DIM..1 */
export function lightAt(x: number, z: number): number {
  if (dim[cellNumber(Math.floor(x / CELL), Math.floor(z / CELL))] === 0) return 1;
  const zx = Math.floor(x / ZONE);
  const zz = Math.floor(z / ZONE);
  let light = 1;
  for (let i = zx - 1; i <= zx + 1; i++) {
    for (let j = zz - 1; j <= zz + 1; j++) {
      if (zoneKind(i, j) !== 'dark') continue;
      const far = Math.hypot(beyond(x, i), beyond(z, j));
      light = Math.min(light, DIM + (1 - DIM) * smoothstep(0, FADE, far));
    }
  }
  return light;
}

// ---- the same in a shader

const middles = brZones
  .filter(({ ty }) => ty === 'dark')
  .map(({ zi, zj }) => `vec2(${(ZONE * (zi + 0.5)).toFixed(1)}, ${(ZONE * (zj + 0.5)).toFixed(1)})`);

/** `outOfDark`: m from the dark of a zone whose middle is p = 0. */
export const LIGHT_AT = /* glsl */ `
float outOfDark(vec2 p) {
  vec2 d = abs(mod(p + ${(PERIOD / 2).toFixed(1)}, ${PERIOD.toFixed(1)}) - ${(PERIOD / 2).toFixed(1)});
  return length(max(d - ${(ZONE / 2 - INSIDE).toFixed(1)}, 0.0));
}
float lightAt(vec2 p) {
  float far = ${FADE.toFixed(1)};
  ${middles.map((at) => `far = min(far, outOfDark(p - ${at}));`).join('\n  ')}
  return mix(${DIM}, 1.0, smoothstep(0.0, ${FADE.toFixed(1)}, far));
}`;

/** For instanced things. A torch shines on them as brightly as anywhere. */
export function dimByPlace<M extends Material>(material: M): M {
  return patched(material, 'dim by place', (shader) => {
    const way = 'varying vec2 vPlace;';
    const vertex = after(shader.vertexShader, 'common', way);
    const place = 'vPlace = (instanceMatrix * vec4(position, 1.0)).xz;';
    shader.vertexShader = after(vertex, 'begin_vertex', place);
    const fragment = after(shader.fragmentShader, 'common', `${way}\n${LIGHT_AT}`);
    shader.fragmentShader = after(fragment, 'lights_fragment_end', DIMMED('vPlace'));
  });
}

/** `at` says in the shader's words where it is. */
export const DIMMED = (at: string) => `reflectedLight.indirectDiffuse *= lightAt(${at});`;

/** m that v lies outside the dark of the zone with that index, along one axis. */
function beyond(v: number, index: number): number {
  const from = ZONE * index + INSIDE;
  return Math.max(0, from - v, v - (from + ZONE - 2 * INSIDE));
}
