// compile.ts: has an avatar's programs made before they are needed: the first ones before it is seen, those for holes, cuts and
// the x-ray while the game goes on.

import { DoubleSide, type Material, type SkinnedMesh, type WebGLRenderer, WebGLRenderTarget } from 'three';
import { wait } from '../../core/waiting';
import { materialsOf } from './parse';
import { inPlaceOf, oneSided } from './shading';
import type { VRMSkin } from './vrm-skin';

const PATIENCE = 8000; // ms: some phones never tell that a program is ready
const CHECK = 16; // ms
const TOLD = 120; // letters of the driver's complaint

/** What the renderer keeps of a program. */
interface Program {
  program: WebGLProgram;
  isReady(): boolean;
  getUniforms(): unknown; // waits until it is linked
}

/**
 * Fails when one of the programs can't run: the renderer would draw nothing and say nothing. `setup` and `restore`
 * put another look on a mesh for the call alone.
 */
export async function precompile(
  skin: VRMSkin,
  setup: (mesh: SkinnedMesh) => void = () => {},
  restore: (mesh: SkinnedMesh) => void = () => {},
): Promise<void> {
  const { renderer, camera, world } = skin.c.game;
  if (!renderer || !camera) return;
  const inBackground = renderer.extensions.has('KHR_parallel_shader_compile');
  const programs = new Set<Program>();
  for (const mesh of skin.meshes) {
    if (skin.dead) return;
    setup(mesh);
    try {
      renderer.compile(mesh, camera, world.scene);
      for (const program of programsOf(renderer, mesh)) {
        programs.add(program);
        if (!inBackground) program.getUniforms();
      }
    } finally {
      restore(mesh);
    }
    await skin._yield(!inBackground);
  }
  const end = performance.now() + PATIENCE;
  while (inBackground && performance.now() < end && [...programs].some((program) => !program.isReady())) {
    if (skin.dead) return;
    await wait(CHECK);
  }
  if (skin.dead) return;
  const gl = renderer.getContext();
  for (const each of programs) {
    each.getUniforms();
    if (gl.getProgramParameter(each.program, gl.LINK_STATUS) !== false) continue;
    throw new Error(`shader link failed: ${(gl.getProgramInfoLog(each.program) ?? '').slice(0, TOLD)}`);
  }
}

function programsOf(renderer: WebGLRenderer, mesh: SkinnedMesh): Program[] {
  return materialsOf(mesh).flatMap((material) => {
    const { currentProgram } = renderer.properties.get(material) as { currentProgram?: Program }; // its types leave it open
    return currentProgram ? [currentProgram] : [];
  });
}

/** For the first hole in the skin, the first press of the x-ray's key and the first amputation. */
export async function precompileVariants(skin: VRMSkin): Promise<void> {
  const flips = oneSided(skin);
  if (!skin.ds && flips.length > 0) await precompileTwoSided(skin, flips);
  if (!skin.ghostOn) await precompileAs(skin, skin.ghost);
  if (!skin.ghostOn) await precompileShadow(skin);
}

/** With another material in place of the avatar's, for the screen or what is drawn into `target`. */
function precompileAs(
  skin: VRMSkin,
  material: Material | null,
  target: WebGLRenderTarget | null = null,
): Promise<void> {
  const { renderer } = skin.c.game;
  return precompile(
    skin,
    (mesh) => {
      mesh.userData.quvPre = mesh.material;
      mesh.material = inPlaceOf(skin, mesh.material, material);
      if (target) renderer.setRenderTarget(target);
    },
    (mesh) => {
      mesh.material = mesh.userData.quvPre;
      if (target) renderer.setRenderTarget(null);
    },
  );
}

async function precompileShadow(skin: VRMSkin): Promise<void> {
  const target = new WebGLRenderTarget(1, 1);
  try {
    await precompileAs(skin, skin.depth, target);
  } finally {
    target.dispose();
  }
}

function precompileTwoSided(skin: VRMSkin, flips: readonly Material[]): Promise<void> {
  const turn = (side: (material: Material) => Material['side']) => () => {
    if (skin.ds) return;
    for (const material of flips) {
      material.side = side(material);
      material.needsUpdate = true;
    }
  };
  return precompile(
    skin,
    turn(() => DoubleSide),
    turn(({ userData }) => userData.quvSide0),
  );
}
