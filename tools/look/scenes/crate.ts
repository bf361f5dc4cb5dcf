// crate.ts: the smallest scene, as a pattern for others: a crate that turns.

import * as THREE from 'three';
import type { Show } from '../stage';

export const show: Show = ({ scene }) => {
  const crate = new THREE.Mesh(
    new THREE.BoxGeometry(1, 1, 1),
    new THREE.MeshStandardMaterial({ color: 0xb5793a }),
  );
  crate.position.y = 0.75;
  crate.castShadow = true;
  scene.add(crate);
  return {
    step: (dt) => crate.rotateY(dt),
    caption: () => `turned ${crate.rotation.y.toFixed(2)} rad`,
  };
};
