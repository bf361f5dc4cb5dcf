// lights.ts: sky light and sun of every map. The sun alone casts shadows, into a square that follows the
// player. Day and night change colours and strengths, never the number of lights: no shader is compiled.

import * as THREE from 'three';
import type { RenderQuality } from '../core/quality';
import type { LightSet } from './course';
import { darken } from './daylight';
import { floorTexture } from './surface';
import type { World } from './world';

const RANGE = 24; // m, half the side of the square with shadows
const DEPTH = 70; // m below the sun that its shadows reach
const TEXELS = 2048; // on each side of the shadow map
const NORMAL_BIAS = 0.02; // m, for texels of 2 RANGE / TEXELS
const ANISO = 4;
const RISE = 10; // m that the sun stands above its offset once it follows
const LAMP_OFF = 0x16181b;

export function createLights(W: World, renderer: THREE.WebGLRenderer | null): void {
  W.dark = 0;
  darken(W.dark);
  const o = W.light ?? {};
  W.hemi = new THREE.HemisphereLight(o.sky ?? 0xdfe8ee, o.ground ?? 0x4a4540, o.hemi ?? 1.35);
  W.sun = new THREE.DirectionalLight(0xfff4e6, o.sun ?? 2.3);
  W.sun.position.set(...(o.sunPos ?? [9, 16, 6]));
  W._sunOff = W.sun.position.clone();
  W.sun.castShadow = castsShadows(W, true);
  const { shadow } = W.sun;
  shadow.mapSize.set(TEXELS, TEXELS);
  shadow.bias = -0.0004;
  shadow.normalBias = NORMAL_BIAS;
  shadow.camera.near = 1;
  coverSquare(W.sun, RANGE, DEPTH);
  W.scene.add(W.hemi, W.sun, W.sun.target);
  if (!renderer) return;
  renderer.shadowMap.enabled = true;
  renderer.shadowMap.type = THREE.PCFShadowMap;
}

/** Whether the sun casts shadows when the player wants them. */
export const castsShadows = ({ light }: World, wanted: boolean): boolean =>
  wanted && light?.shadows !== false;

function coverSquare(sun: THREE.DirectionalLight, r: number, far: number): void {
  const { camera } = sun.shadow;
  camera.left = camera.bottom = -r;
  camera.right = camera.top = r;
  camera.far = far;
  camera.updateProjectionMatrix();
}

export function setQuality(W: World, q: RenderQuality, renderer: THREE.WebGLRenderer | null): void {
  const { shadow } = W.sun;
  const r = q.shadowR || RANGE;
  const texels = q.shadow || TEXELS;
  if (shadow.mapSize.x !== texels) {
    shadow.mapSize.set(texels, texels);
    shadow.map?.dispose();
    shadow.map = null; // the next shadow pass makes a new one
  }
  if (shadow.camera.right !== r) coverSquare(W.sun, r, DEPTH + r);
  shadow.radius = q.soft || 1;
  shadow.normalBias = (NORMAL_BIAS * ((2 * r) / texels)) / ((2 * RANGE) / TEXELS);
  const texture = floorTexture();
  const aniso = Math.min(q.aniso || ANISO, renderer?.capabilities.getMaxAnisotropy() ?? ANISO);
  if (texture.anisotropy === aniso) return;
  texture.anisotropy = aniso;
  texture.needsUpdate = true;
}

/** Moves the square in whole texels, or shadow edges would crawl with every step. */
export function followShadow(W: World, p: { x: number; z: number }): void {
  const { camera, mapSize } = W.sun.shadow;
  const texel = (camera.right - camera.left) / mapSize.x;
  const x = Math.round(p.x / texel) * texel;
  const z = Math.round(p.z / texel) * texel;
  W.sun.target.position.set(x, 0, z);
  W.sun.target.updateMatrixWorld();
  W.sun.position.set(x + W._sunOff.x, W._sunOff.y + RISE, z + W._sunOff.z);
  holdTexels(W.sun, texel);
}

const UP = new THREE.Vector3(0, 1, 0);
const toSun = new THREE.Vector3();
const across = new THREE.Vector3(); // the shadow map's axes in the world
const along = new THREE.Vector3();

// The map lies square to a slanted light, so whole texels on the ground are parts of texels in the map. The
// rest is taken back here: every texel keeps its place in the world. Under an upright sun there is none.
function holdTexels({ position, target, shadow }: THREE.DirectionalLight, texel: number): void {
  toSun.subVectors(position, target.position).normalize();
  across.crossVectors(UP, toSun).normalize();
  along.crossVectors(toSun, across);
  const u = across.dot(target.position) / texel;
  const v = along.dot(target.position) / texel;
  const { x: w, y: h } = shadow.mapSize;
  const right = Math.round(u) - u;
  const down = v - Math.round(v);
  const { view } = shadow.camera;
  const holds =
    view?.offsetX === right && view.offsetY === down && view.fullWidth === w && view.fullHeight === h;
  if (!holds) shadow.camera.setViewOffset(w, h, right, down, w, h);
}

export function setNight(W: World, on: boolean): boolean {
  const { dayNight } = W.course;
  if (!dayNight) return false;
  dayNight.day ??= currentLights(W);
  const set = on ? dayNight.night : dayNight.day;
  W.hemi.intensity = set.hemi;
  W.hemi.color.set(set.sky);
  W.hemi.groundColor.set(set.ground);
  W.sun.intensity = set.sun;
  W.sun.color.set(set.sunCol);
  if (set.bg !== null) {
    if (W.scene.background instanceof THREE.Color) W.scene.background.set(set.bg);
    W.scene.fog?.color.set(set.bg);
  }
  for (const lamp of dayNight.lamps) lamp.color.set(on ? LAMP_OFF : 0xffffff);
  dayNight.sky.color.set(on ? dayNight.skyNight : 0xffffff);
  W.dark = set.dark;
  darken(W.dark);
  W.night = on;
  return true;
}

function currentLights(W: World): LightSet {
  const { background } = W.scene;
  return {
    hemi: W.hemi.intensity,
    sun: W.sun.intensity,
    sky: W.hemi.color.clone(),
    ground: W.hemi.groundColor.clone(),
    sunCol: W.sun.color.clone(),
    bg: background instanceof THREE.Color ? background.clone() : null,
    dark: 0,
  };
}
