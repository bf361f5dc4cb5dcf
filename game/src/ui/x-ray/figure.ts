// figure.ts: the body in the panel: its anatomy in the rest pose, turned about its own axis, and drawn into a part of
// the game's picture. It shares the meshes and the damage of the x-ray view in the world.

import { Color, type InstancedMesh, MathUtils, Mesh, type PerspectiveCamera, Vector2, Vector3 } from 'three';
import { type AnatomyMaterials, createAnatomyMaterials } from '../../body/anatomy/materials';
import type { Creature } from '../../body/creature/creature';
import type { ShotChannel } from '../../body/creature/shots';
import { particleAtRest, restLength } from '../../body/health/rest-places';
import type { BodyDef } from '../../body/shape/body-def';
import { across } from '../../core/mirrored';
import { after, patched } from '../../core/shader-steps';
import type { XRayEntry } from '../../fx/x-ray/entry';
import { createTubes, onBone, placeTube, showTubes } from '../../fx/x-ray/tracks';
import { sendMasks } from './masks';
import type { XRayPanel } from './panel';
import { BACKDROP } from './styles';

export const FOV = 32; // deg, vertical
/** Half of the picture's height at 1 m. */
export const HALF = Math.tan(MathUtils.degToRad(FOV / 2));
const OVER_ALL = 3; // render order

export interface Figure extends Extent {
  entry: XRayEntry; // what it was built from
  anat: Mesh;
  shell: Mesh;
  mats: AnatomyMaterials;
}

/** m, in the rest pose. */
interface Extent {
  midY: number;
  halfH: number;
  around: number; // greatest distance from the vertical axis through its middle
}

/** Made with these arguments also by the warm-up. */
export const panelMaterials = (shared: AnatomyMaterials) =>
  createAnatomyMaterials(shared, 0.3, 'panel2', true);

export function buildFigure(panel: XRayPanel, { def }: Creature, entry: XRayEntry): void {
  clearFigure(panel);
  const mats = panelMaterials(entry.mats);
  const anat = new Mesh(entry.geometry.opaque, mats.opaque);
  const shell = new Mesh(entry.geometry.shell, mats.shell);
  shell.renderOrder = OVER_ALL;
  const { axis, ...extent } = measure(def);
  for (const part of [anat, shell, panel.chan]) {
    part.frustumCulled = false;
    part.position.copy(axis).negate();
    panel.rig.add(part);
  }
  panel.built = { entry, anat, shell, mats, ...extent };
}

export function clearFigure(panel: XRayPanel): void {
  if (!panel.built) return;
  const { anat, shell, mats } = panel.built;
  panel.rig.remove(anat, shell);
  mats.opaque.dispose();
  mats.shell.dispose();
  panel.built = null;
}

/** `axis`: where the body's own vertical axis meets the ground. */
function measure(def: BodyDef): Extent & { axis: Vector3 } {
  const low = new Vector3().setScalar(Number.POSITIVE_INFINITY);
  const high = low.clone().negate();
  for (let i = 0; i < def.NP; i++) {
    const at = particleAtRest(def, i);
    const r = restLength(def, def.RADIUS[i]);
    low.min(at.clone().subScalar(r));
    high.max(at.addScalar(r));
  }
  const half = high.clone().sub(low).divideScalar(2);
  return {
    axis: low.clone().add(half).setY(0),
    midY: low.y + half.y,
    halfH: 1.06 * half.y,
    around: 1.02 * Math.hypot(half.x, half.z),
  };
}

// ---- the tracks of bullets

const MOST_TRACKS = 80;
const BULLET = { radius: 0.006, color: new Color().setRGB(1, 0.12, 0.08) }; // m
const FRAGMENT = { radius: 0.004, color: new Color().setRGB(1, 0.55, 0.15) };
const LIT = new Color(0xffffff);

export interface DrawnTrack {
  a: Vector3; // in the rest pose, m
  b: Vector3;
  track: ShotChannel;
}

export function createTracks(mask: { value: number }): InstancedMesh {
  const tracks = createTubes(MOST_TRACKS);
  patched(tracks.material, 'xr-chan-mask', (shader) => {
    shader.uniforms.uMask = mask;
    const code = after(shader.fragmentShader, 'common', 'uniform float uMask;');
    shader.fragmentShader = after(code, 'clipping_planes_fragment', 'if (gl_FragCoord.x < uMask) discard;');
  });
  return tracks;
}

/** Where they run through the standing body, however it lay when it was shot. */
export function placeTracks(panel: XRayPanel, { def, channels }: Creature): void {
  const { tracks, chan, big } = panel;
  const lit = panel.hover >= 0 ? panel.hover : panel.sel;
  tracks.length = Math.min(channels.length, MOST_TRACKS);
  for (let i = 0; i < tracks.length; i++) {
    const track = channels[i];
    tracks[i] ??= { a: new Vector3(), b: new Vector3(), track };
    const drawn = tracks[i];
    drawn.track = track;
    onBone(def.REST_FRAMES, track.b0, track.p0, drawn.a);
    onBone(def.REST_FRAMES, track.b1, track.p1, drawn.b);
    const isLit = big && i === lit;
    const { radius, color } = track.frag ? FRAGMENT : BULLET;
    const thick = (big ? 1.6 : 1) * (isLit ? 1.8 : 1);
    placeTube(chan, i, drawn.a, drawn.b, thick * radius, isLit ? LIT : color);
  }
  showTubes(chan, tracks.length);
}

// ---- drawing

const LEAST = 4; // px
const size = new Vector2();
const clearColor = new Color();
const lookAt = new Vector3();

/** Into the part of the game's picture that lies under `view`. */
export function drawFigure(panel: XRayPanel, view: HTMLElement): void {
  const { renderer, camera, scene, built } = panel;
  const canvas = renderer.domElement.getBoundingClientRect();
  const { left, top, width, height } = view.getBoundingClientRect();
  if (!built || width < LEAST || height < LEAST) return;
  panel.fitted = fitCamera(camera, built, width / height);
  if (panel.inspected) orbit(panel, built);
  const x = panel.inspected || across() > 0 ? left - canvas.left : canvas.right - left - width;
  const y = canvas.height - (top - canvas.top + height); // from below
  sendMasks(panel, built.mats, x, width, renderer.domElement.width / canvas.width);

  renderer.getClearColor(clearColor);
  const clearAlpha = renderer.getClearAlpha();
  renderer.getSize(size);
  renderer.setScissorTest(true);
  renderer.setScissor(x, y, width, height);
  renderer.setViewport(x, y, width, height);
  renderer.setClearColor(BACKDROP, 1);
  renderer.clear();
  renderer.render(scene, camera);
  renderer.setScissorTest(false);
  renderer.setViewport(0, 0, size.x, size.y);
  renderer.setClearColor(clearColor, clearAlpha);
}

/** So that the body fills the view and leaves it at no turn. Returns the distance, m. */
function fitCamera(camera: PerspectiveCamera, { midY, halfH, around }: Extent, aspect: number): number {
  // Its sides may turn towards the eye by their full distance from the axis, head and feet stay close to it.
  const high = halfH / HALF + 0.35 * around;
  const wide = around / (HALF * aspect) + around;
  const distance = Math.max(high, wide);
  camera.aspect = aspect;
  camera.position.set(0, midY, distance);
  camera.lookAt(0, midY, 0);
  setDepth(camera, 0.01, distance, 3 * around);
  return distance;
}

/** Moves the eye around the body, and along its own right and up. */
function orbit({ camera, pitch, zoom, panX, panY, fitted }: XRayPanel, { midY, halfH }: Extent): void {
  const distance = fitted / zoom;
  const [sin, cos] = [Math.sin(pitch), Math.cos(pitch)];
  lookAt.set(panX, midY + cos * panY, -sin * panY);
  camera.position.set(lookAt.x, lookAt.y + sin * distance, lookAt.z + cos * distance);
  camera.lookAt(lookAt);
  setDepth(camera, 0.005, distance, 3 * halfH);
}

function setDepth(camera: PerspectiveCamera, least: number, distance: number, reach: number): void {
  camera.near = Math.max(least, distance - reach);
  camera.far = distance + reach;
  camera.updateProjectionMatrix();
  camera.updateMatrixWorld();
}
