// compile-safe.ts: has the materials of a scene compiled while the game goes on.

import type { Camera, Material, Object3D, Scene, WebGLRenderer } from 'three';

const CHECK = 10; // ms
const UNTOLD = 500; // ms that a driver gets for new programs when it can't tell whether they are ready

/**
 * Resolves with `scene` when its programs are ready, or after `timeout` ms: what is late is finished when it is first
 * drawn. Never fails. Which variant of each program is made is decided at the call, by the lights and whatever else is
 * visible in `lit` then, so what is shown for the call alone may be hidden again right after it.
 *
 * The renderer's own compileAsync breaks off for good when a material is disposed while it waits.
 */
export async function compileSafe<T extends Object3D>(
  renderer: WebGLRenderer,
  scene: T,
  camera: Camera,
  timeout = 20_000,
  lit: Scene | null = null, // where `scene` will be drawn, unless it is one itself
): Promise<T> {
  const start = performance.now();
  const known = renderer.info.programs?.length;
  const waiting = startCompiling(renderer, scene, camera, lit);
  const blind =
    !renderer.extensions.has('KHR_parallel_shader_compile') && renderer.info.programs?.length !== known;
  const soonest = start + (blind ? UNTOLD : 0);
  for (;;) {
    const now = performance.now();
    if (now >= soonest) {
      for (const material of waiting) if (isDone(renderer, material)) waiting.delete(material);
    }
    if (waiting.size === 0 || now - start > timeout) return scene;
    await new Promise((resolve) => setTimeout(resolve, CHECK));
  }
}

function startCompiling(
  renderer: WebGLRenderer,
  scene: Object3D,
  camera: Camera,
  lit: Scene | null,
): Set<Material> {
  try {
    return renderer.compile(scene, camera, lit);
  } catch (error) {
    console.warn('compile', error);
    return new Set();
  }
}

/**
 * Also when it has no program any more, since its owner has left the game. The names of a program's variables are asked
 * for at once: at its first draw that question would wait for everything that is being drawn.
 */
function isDone(renderer: WebGLRenderer, material: Material): boolean {
  const { currentProgram } = renderer.properties.get(material) as {
    currentProgram?: { isReady(): boolean; getUniforms(): unknown }; // the renderer's types leave it open
  };
  try {
    if (!currentProgram) return true;
    if (!currentProgram.isReady()) return false;
    currentProgram.getUniforms();
    return true;
  } catch {
    return true;
  }
}
