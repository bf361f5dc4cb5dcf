// first-picture.ts: what happens behind the cover until the game can be seen.

import {
  type Camera,
  Frustum,
  InstancedMesh,
  Matrix4,
  Mesh,
  Object3D,
  type Scene,
  ShaderMaterial,
  type WebGLRenderer,
} from 'three';
import { bareSkin } from '../body/skin/warm-up';
import { dressCars } from '../cars/warm-up';
import { nextFrame, wait } from '../core/waiting';
import { compileSafe } from '../fx/compile-safe';
import { appear } from '../fx/draw-unseen';
import type { Game } from '../game';
import type { FrameLoop } from './frame';
import { boot, flags } from './page';
import { prepareFirstShot, warmUp } from './warm-up';

const PATIENCE = 20_000; // ms for shaders; what is late is compiled on first use
const SOON = 200; // ms
const CHECK = 5; // ms
const MODELS_LATE = 2000; // ms for which the rest waits for the pistol

/**
 * All shaders of the first picture are asked for at once, also where the driver cannot tell when they are ready: it
 * works on several at a time. With software rendering the first picture needs a third less of the processor than with
 * one after the other. Those of things that it doesn't show, more than half, come after it.
 */
export async function compileShaders(game: Game, loop: FrameLoop): Promise<void> {
  if (flags.test) return;
  const { renderer, world, camera, vm, mainMenu } = game;
  holdBack(game);
  loop.advance(0); // everything takes its place, the player's eye first of all
  const patience = renderer.extensions.has('KHR_parallel_shader_compile') ? PATIENCE : 0;
  const compile = (scene: Scene, eye: Camera) =>
    compileSafe(renderer, seenIn(scene, eye), eye, patience, scene);
  const scenes = [compile(world.scene, camera), compile(vm.scene, vm.camera)];
  if (mainMenu?.active) scenes.push(compile(mainMenu.guns.scene, mainMenu.guns.camera));
  renderer.getContext().flush();
  await Promise.all(scenes);
}

/** Water, panes, signs and doors have shaders of their own, 0.1 to 0.3 s each: makeReady shows them right after the first picture. */
const latecomers: Object3D[] = [];

function holdBack({ doors, world: { scene } }: Game): void {
  const leaves = new Set<Object3D>(doors?.list.flatMap((piece) => ('group' in piece ? piece.group : [])));
  for (const thing of scene.children) {
    if (!thing.visible || !(leaves.has(thing) || isSeenThrough(thing))) continue;
    thing.visible = false;
    latecomers.push(thing);
  }
}

/** Sprites and sparks have shader materials, and show themselves when there are some. */
const isSeenThrough = (thing: Object3D) =>
  thing instanceof Mesh && thing.material.transparent && !(thing.material instanceof ShaderMaterial);

/**
 * The two longest shaders of the first picture are asked for once all lamps hang, and compiled while people, menus and
 * the map's objects are made: 0.4 s sooner.
 */
export function compileAhead({ renderer, world, camera }: Game): void {
  if (flags.test) return;
  for (const thing of [bareSkin(), world.mesh]) renderer.compile(thing, camera, world.scene);
  renderer.getContext().flush();
}

const frustum = new Frustum();
const toScreen = new Matrix4();

/** A list of what is drawn, not its parent: everything stays where it is. */
function seenIn(scene: Scene, eye: Camera): Object3D {
  const seen = new Object3D();
  scene.updateMatrixWorld();
  eye.updateMatrixWorld();
  frustum.setFromProjectionMatrix(toScreen.multiplyMatrices(eye.projectionMatrix, eye.matrixWorldInverse));
  scene.traverseVisible((node) => {
    if (!(node instanceof Mesh) || (node instanceof InstancedMesh && node.count === 0)) return;
    if (!node.frustumCulled || frustum.intersectsObject(node)) seen.children.push(node);
  });
  return seen;
}

/** Waits for what is on its way, but not for long. */
export const soon = (thing: Promise<unknown>) => Promise.race([thing, wait(SOON)]);

/**
 * The cover lifts from a picture that is there: a driver that compiles as it draws takes longer for the first one than
 * for everything before. Only then do the frames start.
 */
export async function showGame(game: Game, loop: FrameLoop, models: Promise<void>): Promise<void> {
  if (flags.test) loop.advance(0);
  await compileShaders(game, loop);
  loop.draw(performance.now());
  if (!flags.test) await drawn(game.renderer);
  boot.hide();
  loop.start();
  if (flags.test) game.blood.surf.envRT?.capture();
  else void makeReady(game, models);
}

/** One thing after the other: what holds frames up must not add up. */
async function makeReady(game: Game, models: Promise<void>): Promise<void> {
  for (const thing of latecomers) await appear(thing);
  const asked = prepareFirstShot(game).catch((error) => console.warn('warm-up', error));
  const pistol = models.then(() => game.vm.parts && appear(game.vm.parts.root)); // at once, or it would flicker
  await Promise.race([pistol, wait(MODELS_LATE)]);
  await asked;
  await nextFrame();
  await dressCars(game);
  await warmUp(game);
  await game.flashlight.added;
  await warmUp(game);
}

/** Everything that was asked of the graphics card has been done. */
async function drawn(renderer: WebGLRenderer): Promise<void> {
  const gl = renderer.getContext();
  if (!(gl instanceof WebGL2RenderingContext)) return;
  const fence = gl.fenceSync(gl.SYNC_GPU_COMMANDS_COMPLETE, 0);
  gl.flush();
  while (fence && gl.getSyncParameter(fence, gl.SYNC_STATUS) === gl.UNSIGNALED) await wait(CHECK);
  gl.deleteSync(fence);
}
