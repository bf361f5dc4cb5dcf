// draw-unseen.ts: has a thing drawn without a pixel changing. Its programs, buffers and textures are then ready for its
// real use. Muted colours would not do for that: to a driver they may be another program.

import {
  type Camera,
  InstancedBufferGeometry,
  InstancedMesh,
  Light,
  Mesh,
  type Object3D,
  type Scene,
  Vector4,
  type WebGLRenderer,
} from 'three';
import { nextFrame } from '../core/waiting';

const NOWHERE = new Vector4(0, 0, 0, 0);

/**
 * First its vertices and then its pixels: a driver that draws with the processor compiles both as it draws. A marked
 * body's skin takes it 190 and 300 ms, where a frame takes 160.
 */
export async function drawUnseen(thing: Object3D, scene: Scene): Promise<void> {
  const parts: Mesh[] = [];
  thing.traverse((part) => {
    if (part instanceof Mesh) parts.push(part);
  });
  scene.add(thing);
  await drawInSteps(parts);
  thing.removeFromParent();
}

const AHEAD = 30; // layer

/** The same at once, of things that are in the scene already, without the frame that they belong to. */
export function drawNow(
  renderer: WebGLRenderer,
  things: readonly Object3D[],
  scene: Scene,
  eye: Camera,
): void {
  scene.traverse((node) => {
    if (node instanceof Light) node.layers.enable(AHEAD);
  });
  for (const thing of things) thing.layers.enable(AHEAD);
  const { mask } = eye.layers;
  eye.layers.set(AHEAD);
  renderer.setScissor(NOWHERE);
  renderer.setScissorTest(true);
  renderer.render(scene, eye);
  renderer.setScissorTest(false);
  eye.layers.mask = mask;
  for (const thing of things) thing.layers.disable(AHEAD);
  renderer.getContext().flush();
}

/** The same of a thing that is in the game to stay: it appears two frames later, with all of it that is meant to be seen. */
export async function appear(thing: Object3D): Promise<void> {
  thing.visible = true;
  const parts: Mesh[] = [];
  thing.traverseVisible((part) => {
    if (part instanceof Mesh) parts.push(part);
  });
  const before = parts.map((part) => ({
    frustumCulled: part.frustumCulled,
    onBeforeRender: part.onBeforeRender,
    onAfterRender: part.onAfterRender,
    onBeforeShadow: part.onBeforeShadow,
    onAfterShadow: part.onAfterShadow,
  }));
  await drawInSteps(parts);
  for (const [i, part] of parts.entries()) Object.assign(part, before[i]);
}

let waiting = 0;

/** Whether something here waits for a frame that is drawn. A halted game and a capped frame rate leave many of them out. */
export const awaitsPicture = (): boolean => waiting > 0;

async function drawInSteps(parts: readonly Mesh[]): Promise<void> {
  waiting++;
  for (const pixels of [false, true]) {
    for (const part of parts) hide(part, pixels);
    await nextFrame();
  }
  waiting--;
}

function hide(part: Mesh, pixels: boolean): void {
  part.frustumCulled = false;
  part.visible = true;
  part.onBeforeRender = part.onBeforeShadow = (renderer: WebGLRenderer) => {
    renderer.state.scissor(NOWHERE);
    renderer.state.setScissorTest(true);
    discard(renderer, !pixels);
  };
  part.onAfterRender = part.onAfterShadow = (renderer: WebGLRenderer) => {
    renderer.state.setScissorTest(false);
    discard(renderer, false);
  };
  if (part instanceof InstancedMesh) part.count = Math.max(1, part.count);
  if (part.geometry instanceof InstancedBufferGeometry) drawSome(part, part.geometry);
}

function discard(renderer: WebGLRenderer, on: boolean): void {
  const gl = renderer.getContext();
  if (!(gl instanceof WebGL2RenderingContext)) return;
  if (on) gl.enable(gl.RASTERIZER_DISCARD);
  else gl.disable(gl.RASTERIZER_DISCARD);
}

/** A pool of particles that is empty would draw nothing at all. It is the one that the game uses. */
function drawSome(part: Mesh, pool: InstancedBufferGeometry): void {
  const { onBeforeRender, onAfterRender } = part;
  let count = 0;
  part.onBeforeRender = (...args) => {
    count = pool.instanceCount;
    pool.instanceCount = Math.max(1, count);
    onBeforeRender.apply(part, args);
  };
  part.onAfterRender = (...args) => {
    pool.instanceCount = count;
    onAfterRender.apply(part, args);
  };
}
