// surface.ts: the look of floor and boxes: a matt lit material with a 1 m grid. The floor is one plane;
// pools are cut out of it here, and what lies in them is seen through water.

import * as THREE from 'three';
import { randomizer } from '../core/random';
import { after, patched, type Shader } from '../core/shader-steps';
import type { FloorHoles, Pool } from './course';
import { WATER_GLSL, WATER_U } from './water/underwater';
import type { World } from './world';

export function surfaceMaterial(W: World): THREE.MeshStandardMaterial {
  const material = new THREE.MeshStandardMaterial({
    map: W.finish?.map ?? floorTexture(),
    vertexColors: true,
    roughness: 0.92,
    metalness: 0,
    shadowSide: THREE.FrontSide,
    // A model's own ground lies on the floor plane: seen from anywhere it is the nearer one
    polygonOffset: W.visual !== undefined,
    polygonOffsetFactor: 1,
    polygonOffsetUnits: 4,
  });
  const pools = W.pools.length > 0 ? W.pools : [W.pool];
  return patched(material, 'world', (shader) => {
    cutPoolsAndTint(shader, pools);
    if (W.holes) cutHoles(shader, W.holes);
    W.finish?.patch(shader);
  });
}

// The mesh never moves, so its vertices are world points.
function cutPoolsAndTint(shader: Shader, pools: Pool[]): void {
  Object.assign(shader.uniforms, WATER_U, {
    uHoles: { value: pools.map((p) => new THREE.Vector4(p.x0, p.x1, p.z0, p.z1)) },
  });
  let code = after(shader.vertexShader, 'common', 'varying vec3 vWorldPoint;\nvarying float vUp;');
  code = after(code, 'begin_vertex', 'vWorldPoint = position;\nvUp = normal.y;');
  shader.vertexShader = after(code, 'project_vertex', AWAY_FROM_THE_EYE);
  const tinted = after(
    shader.fragmentShader,
    'color_fragment',
    'diffuseColor.rgb = underwater(diffuseColor.rgb, vWorldPoint);',
  );
  shader.fragmentShader = tinted.replace(
    'void main() {',
    `varying vec3 vWorldPoint;
    varying float vUp;
    uniform vec4 uHoles[${pools.length}];
    ${WATER_GLSL}
    void main() {
      if (vUp > 0.5 && abs(vWorldPoint.y) < 0.003)
        for (int i = 0; i < ${pools.length}; i++) if (inRect(vWorldPoint.xz, uHoles[i])) discard;`,
  );
}

function cutHoles(shader: Shader, { period, rects }: FloorHoles): void {
  shader.uniforms.uPits = { value: rects.map((r) => new THREE.Vector4(r.x0, r.x1, r.z0, r.z1)) };
  shader.fragmentShader = shader.fragmentShader.replace(
    'void main() {',
    `uniform vec4 uPits[${rects.length}];
    void main() {
      if (vUp > 0.5 && abs(vWorldPoint.y) < 0.003) {
        vec2 inPeriod = mod(vWorldPoint.xz, ${period.toFixed(1)});
        for (int i = 0; i < ${rects.length}; i++) if (inRect(inPeriod, uPits[i])) discard;
      }`,
  );
}

// Software rendering spoils quads with a corner level with the eye (w = 0), as those of the floor have when the player
// starts out. Such corners are never seen: 1 cm ahead or behind they do no harm.
const AWAY_FROM_THE_EYE = /* glsl */ `
if (abs(gl_Position.w) < 0.01) gl_Position.w = gl_Position.w < 0.0 ? -0.01 : 0.01;`;

/**
 * What floor and boxes are drawn with into a shadow map: their lit faces, pushed back by two texels' slope.
 * With the usual back faces a line of light runs along the foot of every wall, as wide as the soft edge;
 * unpushed, lit walls are striped by their own shadow.
 */
export function shadowMaterial(): THREE.MeshDepthMaterial {
  return new THREE.MeshDepthMaterial({ polygonOffset: true, polygonOffsetFactor: 2 });
}

const TILE = 256; // px of one metre

let tile: THREE.DataTexture | null = null;

/** The grid that shows true metres on every face. Drawn in memory, so that it needs no page. */
export function floorTexture(): THREE.DataTexture {
  tile ??= drawTile();
  return tile;
}

function drawTile(): THREE.DataTexture {
  const data = new Uint8Array(TILE * TILE * 4);
  const random = randomizer(7);
  for (let y = 0; y < TILE; y++) {
    for (let x = 0; x < TILE; x++) {
      const grain = (random() - 0.5) * 14;
      const edge = Math.min(x, y, TILE - 1 - x, TILE - 1 - y); // px from the tile's border
      const ink = edge === 0 ? 0.35 : edge === 1 ? 0.175 : x === TILE / 2 || y === TILE / 2 ? 0.12 : 0;
      const grey = Math.round(Math.round(0xd8 + grain) * (1 - ink) + 40 * ink);
      data.set([grey, grey, grey, 255], ((TILE - 1 - y) * TILE + x) * 4);
    }
  }
  const texture = new THREE.DataTexture(data, TILE, TILE);
  texture.wrapS = THREE.RepeatWrapping;
  texture.wrapT = THREE.RepeatWrapping;
  texture.minFilter = THREE.LinearMipmapLinearFilter;
  texture.magFilter = THREE.LinearFilter;
  texture.generateMipmaps = true;
  texture.colorSpace = THREE.SRGBColorSpace;
  texture.anisotropy = 4;
  texture.needsUpdate = true;
  return texture;
}
