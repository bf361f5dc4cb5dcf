// warm-up.ts: what happens behind the cover before the first picture is shown, and what is made ready after it.

import type { Camera, Scene } from 'three';
import { prewarm } from '../fx/prewarm';
import type { Game } from '../game';
import type { FrameLoop } from './frame';
import { boot, flags } from './page';

const PATIENCE = 20_000; // ms for shaders; what is late is compiled on first use
const FIRST_TRY = 1200; // ms after the first picture
const NEXT_TRY = 2000; // ms, while nobody is there
const LATER = 600; // ms

/**
 * All shaders are asked for at once, also where the driver cannot tell when they are ready: it works on several
 * at a time. With software rendering the first picture needs a third less of the processor than with one after
 * the other.
 */
export async function compileShaders({ renderer, world, camera, vm }: Game): Promise<void> {
  if (flags.test) return;
  const compile = async (scene: Scene, eye: Camera) => renderer.compileAsync(scene, eye);
  const scenes = [compile(world.scene, camera), compile(vm.scene, vm.camera)];
  renderer.getContext().flush();
  await Promise.race([Promise.allSettled(scenes), wait(PATIENCE)]); // what fails here is told when it is drawn
}

/**
 * Starts the frames, and lifts the cover together with the first of them. The reflections follow once it has been
 * seen: before it they would take a seventh of the whole start.
 */
export async function showGame(game: Game, loop: FrameLoop): Promise<void> {
  loop.start();
  await nextFrame();
  boot.hide();
  await nextFrame();
  game.blood.surf.envRT?.capture();
  void warmUpRest(game);
}

/** What the first picture did without, and what has entered the scene since then. */
async function warmUpRest(game: Game): Promise<void> {
  if (flags.test) return;
  await wait(FIRST_TRY);
  while (!(await prewarm(game))) await wait(NEXT_TRY);
  await wait(LATER);
  if (game.renderer.extensions.has('KHR_parallel_shader_compile')) await compileShaders(game);
}

const SOON = 200; // ms

/** Waits for what is on its way, but not for long. */
export const soon = (thing: Promise<unknown>) => Promise.race([thing, wait(SOON)]);

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));
const nextFrame = () => new Promise((done) => requestAnimationFrame(done));
