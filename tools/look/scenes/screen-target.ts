// screen-target.ts: the same picture drawn on the screen and off it. The caption tells what differs.

import * as THREE from 'three';
import { screenTarget } from '../../../game/src/world/screen-target';
import type { Show } from '../stage';

declare global {
  interface Window {
    comparison?: {
      newPrograms: number; // that the picture off the screen needed
      mostOff: number; // 0..255, the largest difference of a colour
    };
  }
}

export const show: Show = ({ renderer, scene, camera }) => {
  const ball = (x: number, look: THREE.MeshStandardMaterialParameters) => {
    const material = new THREE.MeshStandardMaterial({ roughness: 0.4, ...look });
    const mesh = new THREE.Mesh(new THREE.SphereGeometry(0.45, 32, 16), material);
    mesh.position.set(x, 1, 0);
    scene.add(mesh);
  };
  ball(-1, { color: 0xb04030 });
  ball(0, { color: 0x4070c0, transparent: true, opacity: 0.5 });
  // Seen only where the stencil buffer holds a 1, which nothing writes
  ball(1, { color: 0x00ff00, stencilWrite: true, stencilFunc: THREE.EqualStencilFunc, stencilRef: 1 });

  const { width, height } = renderer.domElement;
  const onScreen = new Uint8Array(4 * width * height);
  renderer.render(scene, camera);
  const gl = renderer.getContext();
  gl.readPixels(0, 0, width, height, gl.RGBA, gl.UNSIGNED_BYTE, onScreen);
  const known = renderer.info.programs?.length ?? 0;

  const target = screenTarget(renderer, { width, height, samples: 4 });
  const offScreen = new Uint8Array(4 * width * height);
  renderer.setRenderTarget(target);
  renderer.render(scene, camera);
  renderer.setRenderTarget(null);
  renderer.readRenderTargetPixels(target, 0, 0, width, height, offScreen);

  const comparison = {
    newPrograms: (renderer.info.programs?.length ?? 0) - known,
    mostOff: onScreen.reduce((most, v, i) => Math.max(most, Math.abs(v - offScreen[i])), 0),
  };
  window.comparison = comparison;
  return { caption: () => JSON.stringify(comparison) };
};
