// warm-up.ts: what happens behind the cover before the first picture is shown.

import type { Game } from '../game';
import type { FrameLoop } from './frame';
import { boot, flags } from './page';

const PATIENCE = 20_000; // ms for shaders; what is late is compiled on first use

/** Where the graphics driver works on several shaders at once, all of them are ready before the first frame. */
export async function compileShaders({ renderer, world, camera, vm }: Game): Promise<void> {
  if (flags.test || !renderer.extensions.has('KHR_parallel_shader_compile')) return;
  const scenes = [renderer.compileAsync(world.scene, camera), renderer.compileAsync(vm.scene, vm.camera)];
  await Promise.race([Promise.allSettled(scenes), wait(PATIENCE)]);
}

/** Starts the frames, and lifts the cover once two of them have been drawn. */
export async function showGame(loop: FrameLoop): Promise<void> {
  loop.start();
  await nextFrame();
  await nextFrame();
  boot.hide();
}

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));
const nextFrame = () => new Promise((done) => requestAnimationFrame(done));
