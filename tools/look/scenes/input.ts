// input.ts: a crate that follows keys, mouse and wheel once the picture was clicked, and a few page controls
// beside it that take the keyboard away or don't.

import * as THREE from 'three';
import { Input } from '../../../game/src/core/input';
import type { Show } from '../stage';

declare global {
  interface Window {
    /** The scene's input and the names of the events that it raised. */
    inputScene?: { input: Input; events: string[] };
  }
}

export const show: Show = ({ renderer, scene }) => {
  const input = new Input(renderer.domElement);
  const events: string[] = [];
  input
    .on('escape', () => events.push('escape'))
    .on('secret', () => events.push('secret'))
    .on('tab', () => events.push('tab'))
    .on('lock', () => events.push('lock'))
    .on('unlock', (reason) => events.push(`unlock ${reason}`));
  window.inputScene = { input, events };
  document.body.append(field('text'), field('range'), document.createElement('button'));

  const crate = new THREE.Mesh(new THREE.BoxGeometry(), new THREE.MeshStandardMaterial({ color: 0xb5793a }));
  crate.position.y = 0.75;
  scene.add(crate);
  return {
    step(dt) {
      const right = Number(input.down('KeyD')) - Number(input.down('KeyA'));
      crate.position.x += right * dt;
      crate.rotation.y += input.mouse.dx * 0.01;
      crate.scale.multiplyScalar(1.1 ** input.wheel);
      input.endFrame();
    },
    caption: () => `held: ${[...input.keys].join(' ')}; events: ${events.join(', ')}`,
  };
};

function field(type: string): HTMLInputElement {
  const input = document.createElement('input');
  input.type = type;
  return input;
}
