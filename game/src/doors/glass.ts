// glass.ts: panes, the glass in doors and the windows of cars.

import { BoxGeometry, type BufferGeometry, DoubleSide, FrontSide, MeshStandardMaterial } from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { after, before } from '../core/shader-steps';
import type { Game } from '../game';
import type { PaneLook } from '../world/course';
import { daylight } from '../world/daylight';
import { WATER_U } from '../world/water/underwater';
import type { GlassRect } from './leaves/shape';
import { type PieceUniforms, patchedToo, patchSheet } from './sheet/shader';

const COLOUR = 0xcfe3ea;
const CLEAR = 0.2; // opacity
const SOLID = 0.99; // opacity from which it is a wall that breaks like glass

/** Slabs of thickness t. A picture runs over all of them. */
export function glassGeometry(rects: readonly GlassRect[], t: number): BufferGeometry {
  const slabs = rects.map(([x0, y0, x1, y1]) =>
    new BoxGeometry(x1 - x0, y1 - y0, t).translate((x0 + x1) / 2, (y0 + y1) / 2, 0),
  );
  const geometry = mergeGeometries(slabs);
  const { position, uv } = geometry.attributes;
  geometry.computeBoundingBox();
  const box = geometry.boundingBox;
  if (!box) return geometry;
  const wide = Math.max(1e-6, box.max.x - box.min.x);
  const high = Math.max(1e-6, box.max.y - box.min.y);
  for (let i = 0; i < position.count; i++) {
    uv.setXY(i, (position.getX(i) - box.min.x) / wide, (position.getY(i) - box.min.y) / high);
  }
  return geometry;
}

/** `look`: of the glass that a map's author has chosen. */
export function glassMat(
  U: PieceUniforms,
  look: PaneLook | null | undefined,
  game: Game,
): MeshStandardMaterial {
  const opacity = look?.opacity ?? CLEAR;
  const solid = opacity >= SOLID;
  const material = new MeshStandardMaterial({
    color: look?.color ?? COLOUR,
    map: look?.map ?? null,
    roughness: look ? 0.6 : 0.05,
    metalness: look ? 0 : 0.1,
    transparent: !solid,
    opacity: solid ? 1 : opacity,
    depthWrite: solid,
    ...bothSides(game),
  });
  return patchSheet(patchShine(material), U, 'glass');
}

/** Dark enough to be seen from outside, clear enough to see who sits behind it. */
export function carGlassMat(U: PieceUniforms, game: Game): MeshStandardMaterial {
  const material = new MeshStandardMaterial({
    color: 0x3a4a52,
    roughness: 0.04,
    metalness: 0.2,
    transparent: true,
    opacity: 0.3,
    depthWrite: false,
    ...bothSides(game),
    side: FrontSide, // a slab has a face for each side: both at once would darken the road twice
  });
  return patchSheet(patchShine(patchWaterline(material)), U, 'glass');
}

const bothSides = ({ blood }: Game) => ({
  side: DoubleSide,
  forceSinglePass: true, // or the renderer draws it twice, with two programs
  envMap: blood?.surf.envRT?.texture ?? null,
  envMapIntensity: 0.9,
});

/** What glass reflects hides what is behind it: clear glass would else show a fifth of it. */
function patchShine(material: MeshStandardMaterial): MeshStandardMaterial {
  return patchedToo(material, 'shine', (shader) => {
    shader.uniforms.daylight = daylight;
    const code = after(shader.fragmentShader, 'common', 'uniform float daylight;');
    shader.fragmentShader = before(code, 'opaque_fragment', SHINE);
  });
}

// Clear glass lets the light of a lamp or a flash through: only cracks and stains are lit up by it
const SHINE = /* glsl */ `
vec3 film = min(totalDiffuse, vec3(mix(0.1, 1.0, daylight)));
film = mix(film, totalDiffuse, smoothstep(0.35, 0.7, diffuseColor.a));
float shine = min(1.0, max(totalSpecular.r, max(totalSpecular.g, totalSpecular.b)));
float cover = 1.0 - (1.0 - diffuseColor.a) * (1.0 - shine);
outgoingLight = (film * diffuseColor.a + totalSpecular) / max(cover, 0.001);
diffuseColor.a = cover;
`;

/** Below the water outside, a car's window shows the water. */
function patchWaterline(material: MeshStandardMaterial): MeshStandardMaterial {
  return patchedToo(material, 'waterline', (shader) => {
    const { uWaterY, uWaterRect, uWaterRect2, uWaterT } = WATER_U;
    Object.assign(shader.uniforms, { uWaterY, uWaterRect, uWaterRect2, uWaterT });
    shader.vertexShader = after(
      after(shader.vertexShader, 'common', 'varying vec3 vInWorld;'),
      'begin_vertex',
      'vInWorld = (modelMatrix * vec4(position, 1.0)).xyz;',
    );
    const code = after(shader.fragmentShader, 'common', WATER_PARS);
    shader.fragmentShader = after(code, 'color_fragment', WATERLINE);
  });
}

const WATER_PARS = /* glsl */ `
varying vec3 vInWorld;
uniform float uWaterY;
uniform vec4 uWaterRect; // x0 x1 z0 z1
uniform vec4 uWaterRect2;
uniform float uWaterT;

bool inPool(vec4 r) {
  return vInWorld.x > r.x && vInWorld.x < r.y && vInWorld.z > r.z && vInWorld.z < r.w;
}
`;

const WATERLINE = /* glsl */ `
float deep = uWaterY + 0.008 * sin(5.1 * vInWorld.x + 1.9 * vInWorld.z + 2.1 * uWaterT) - vInWorld.y;
if (deep > 0.0 && (inPool(uWaterRect) || inPool(uWaterRect2))) {
  diffuseColor.rgb = mix(vec3(0.03, 0.16, 0.18), vec3(0.012, 0.07, 0.085), clamp(0.8 * deep, 0.0, 1.0));
  diffuseColor.a = max(diffuseColor.a, 0.62 + 0.25 * clamp(1.2 * deep, 0.0, 1.0));
}
`;
