// first-picture.ts: what happens behind the cover until the game can be seen.

import {
  type Camera,
  DoubleSide,
  Frustum,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshStandardMaterial,
  Object3D,
  PointLight,
  type Scene,
  ShaderMaterial,
  SkinnedMesh,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { bareSkin } from '../body/skin/warm-up';
import { dressCars } from '../cars/warm-up';
import { nextFrame, wait } from '../core/waiting';
import type { DoorPiece } from '../doors/records';
import { compileSafe } from '../fx/compile-safe';
import { appear, drawNow, drawUnseen } from '../fx/draw-unseen';
import { showGround } from '../fx/paint/clean-ground';
import type { Game } from '../game';
import { surfaceMaterial } from '../world/surface';
import type { World } from '../world/world';
import type { FrameLoop } from './frame';
import { boot, flags } from './page';
import { askForAll, prepareFirstShot, warmUp } from './warm-up';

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

/** Water, panes, signs, doors and machines have shaders of their own, 0.1 to 0.3 s each: makeReady shows them right after the first picture. */
const latecomers: Object3D[] = [];

function holdBack(game: Game): void {
  const { doors, windmill, world } = game;
  const late = new Set<Object3D>();
  for (const piece of doors?.list ?? []) {
    if ('group' in piece && !isBeforeEyes(game, piece)) late.add(piece.group);
  }
  if (windmill) late.add(windmill.rotor); // behind the hall's wall, but in the view
  for (const thing of world.scene.children) {
    if (!thing.visible || !(late.has(thing) || isSeenThrough(thing))) continue;
    thing.visible = false;
    latecomers.push(thing);
  }
}

const NEAR = 6; // m
const hinge = new Vector3();

/** One would look through a closed door, and then see it appear. Behind the title screen nobody looks. */
const isBeforeEyes = ({ mainMenu, player }: Game, { door, M }: DoorPiece): boolean =>
  !mainMenu.active && !!door.hinge && hinge.setFromMatrixPosition(M).distanceTo(player.position) < NEAR;

/** Sprites and sparks have shader materials, and show themselves when there are some. */
const isSeenThrough = (thing: Object3D) =>
  thing instanceof Mesh && thing.material.transparent && !(thing.material instanceof ShaderMaterial);

const LAMPS = 3; // that the systems will hang: sparks, muzzle flash, fire

/**
 * The longest shader of the first picture is asked for as soon as there is a world: it is compiled while systems, people
 * and menus are made. Its code depends on how many lamps there are; were it another number, it would be asked for again.
 */
export function compileSkinAhead({ renderer, world: { scene }, camera }: Game): void {
  if (flags.test) return;
  const lamps = Array.from({ length: LAMPS }, () => new PointLight());
  scene.add(...lamps);
  renderer.compile(bareSkin(), camera, scene);
  scene.remove(...lamps);
  renderer.getContext().flush();
}

/** The same for floor and walls, once their paint is known. */
export function compileWorldAhead({ renderer, world, camera }: Game): void {
  if (flags.test) return;
  bare(world);
  renderer.compile(world.mesh, camera, world.scene);
  renderer.getContext().flush();
}

/**
 * A driver that draws with the processor compiles a program once more as it first draws with it, 0.7 s for people. It
 * does that while the rest of the first picture is made ready, 0.5 s sooner.
 */
export async function drawPeopleAhead({
  renderer,
  world: { scene },
  camera,
  creatures,
}: Game): Promise<void> {
  if (flags.test || creatures.length === 0) return;
  const { mesh } = creatures[0];
  const hair = scene.children.find(
    (thing) => thing instanceof SkinnedMesh && thing.material.side === DoubleSide,
  );
  const looks = hair ? [mesh, hair] : [mesh];
  await compileSafe(renderer, together(looks), camera, PATIENCE, scene);
  drawNow(renderer, looks, scene, camera);
}

/** Floor, walls and scenery that shows their paint, and how each will be drawn. */
const painted: { mesh: WorldMesh; later: WorldMesh }[] = [];

type WorldMesh = World['mesh'];

/** The first picture is clean: it does without the look of paint, the longest shader of all. */
function bare(world: World): void {
  const { mesh, visual } = world;
  const meshes = [mesh];
  visual?.traverse((thing) => {
    if (isStandard(thing)) meshes.push(thing);
  });
  for (const now of meshes) {
    const later: WorldMesh = new Mesh(now.geometry, now.material);
    later.receiveShadow = now.receiveShadow;
    painted.push({ mesh: now, later });
    now.material = now === mesh && world.finish ? surfaceMaterial(world) : now.material.clone();
    now.material.envMap = null;
  }
  if (world.groundFx) showGround(world, mesh.material);
}

const isStandard = (thing: Object3D): thing is WorldMesh =>
  thing instanceof Mesh && thing.material instanceof MeshStandardMaterial;

async function takePaint({ renderer, camera, world: { scene } }: Game): Promise<void> {
  for (const { mesh, later } of painted) {
    await compileSafe(renderer, later, camera, undefined, scene);
    await drawUnseen(later, scene);
    mesh.material.dispose();
    mesh.material = later.material;
  }
  painted.length = 0;
}

const frustum = new Frustum();
const toScreen = new Matrix4();

/** As one thing, but not their parent: everything stays where it is. */
function together(things: Object3D[]): Object3D {
  const all = new Object3D();
  all.children = things;
  return all;
}

/** What is drawn of a scene. */
function seenIn(scene: Scene, eye: Camera): Object3D {
  const seen: Object3D[] = [];
  scene.updateMatrixWorld();
  eye.updateMatrixWorld();
  frustum.setFromProjectionMatrix(toScreen.multiplyMatrices(eye.projectionMatrix, eye.matrixWorldInverse));
  scene.traverseVisible((node) => {
    if (!(node instanceof Mesh) || (node instanceof InstancedMesh && node.count === 0)) return;
    if (!node.frustumCulled || frustum.intersectsObject(node)) seen.push(node);
  });
  return together(seen);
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
  await prepareFirstShot(game);
  const { renderer, camera, world } = game;
  for (const thing of latecomers) {
    await compileSafe(renderer, thing, camera, undefined, world.scene);
    await appear(thing);
  }
  await takePaint(game);
  const asked = askForAll(game).catch((error) => console.warn('warm-up', error));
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
