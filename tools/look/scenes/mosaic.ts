// mosaic.ts: a wounded person under the censor's mosaic, a wall before half of it. Also in a small picture off the screen,
// and in one that holds linear colours, as optics draw them.

import * as THREE from 'three';
import { TrialCreature, trialGame } from '../../../game/src/body/creature/trial';
import { WOUND } from '../../../game/src/body/creature/wound-kind';
import { B } from '../../../game/src/body/skeleton/bones';
import { S } from '../../../game/src/core/settings';
import { Censor } from '../../../game/src/fx/censor/censor';
import { screenTarget } from '../../../game/src/world/screen-target';
import type { Show } from '../stage';

declare global {
  interface Window {
    /** Of each picture: px of the longest row of one colour in the middle of the mosaic, and beside it. */
    mosaic?: { onScreen: Flat; small: Flat; linear: Flat };
  }
}

interface Flat {
  hidden: number;
  open: number;
}

const SMALL = 128; // px

export const show: Show = ({ renderer, scene, camera }) => {
  const game = trialGame();
  const person = new TrialCreature(game);
  person.addWound(B.CHEST, 0, 1.3, 0.13, 0, 0, 1, WOUND.STUMP, 0.01, { lost: 40 });
  person.marks.update(0.2);
  scene.add(person.mesh);
  const stripes = new THREE.Mesh(new THREE.PlaneGeometry(2, 2), new THREE.ShaderMaterial(STRIPES)); // on the chest
  stripes.position.set(0, 1.3, 0.14);
  const wall = new THREE.Mesh(new THREE.BoxGeometry(1, 3, 0.1), stripes.material);
  wall.position.set(0.55, 1.3, 0.7);
  scene.add(stripes, wall);
  camera.position.set(0, 1.3, 1.6);
  camera.lookAt(0, 1.3, 0);

  S.fx.censor = true;
  const censor = new Censor(scene);
  censor.update(game.creatures);
  const draw = (target: THREE.WebGLRenderTarget | null): Flat => {
    renderer.setRenderTarget(target);
    renderer.clear();
    renderer.render(scene, camera);
    censor.render(renderer, camera);
    const { width, height } = target ?? renderer.domElement;
    const gl = renderer.getContext();
    const type = target?.texture.type === THREE.HalfFloatType ? gl.FLOAT : gl.UNSIGNED_BYTE;
    const row = type === gl.FLOAT ? new Float32Array(4 * width) : new Uint8Array(4 * width);
    gl.readPixels(0, Math.floor(height / 2), width, 1, gl.RGBA, type, row);
    renderer.setRenderTarget(null);
    return { hidden: longestRun(row, 0.4, 0.5), open: longestRun(row, 0.62, 0.9) };
  };
  const linear = new THREE.WebGLRenderTarget(SMALL, SMALL, {
    type: THREE.HalfFloatType,
    stencilBuffer: true,
  });
  window.mosaic = {
    small: draw(screenTarget(renderer, { width: SMALL, height: SMALL })),
    linear: draw(linear),
    onScreen: draw(null),
  };
  return { caption: () => JSON.stringify(window.mosaic) };
};

/** One pixel light, one dark: what the mosaic doesn't cover has no two alike side by side. */
const STRIPES: THREE.ShaderMaterialParameters = {
  vertexShader: 'void main() { gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0); }',
  fragmentShader: 'void main() { gl_FragColor = vec4(vec3(mod(floor(gl_FragCoord.x), 2.0)), 1.0); }',
};

/** px of one colour, between two places of a row, 0..1. */
function longestRun(row: ArrayLike<number>, from: number, to: number): number {
  const width = row.length / 4;
  let most = 0;
  let run = 0;
  for (let x = Math.floor(from * width); x < to * width; x++) {
    run = Math.abs(row[4 * x] - row[4 * x - 4]) < 0.01 ? run + 1 : 1;
    most = Math.max(most, run);
  }
  return most;
}
