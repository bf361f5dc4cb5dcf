// anatomy.ts: the inside of a person in the rest pose: particles, the axes of the bones, and every structure that a
// bullet can meet, as the capsule it is traced as.
// --arg from=front|side|back  part=all|organs|vessels|bones|nerves|frame  at=HEIGHT  span=METRES

import * as THREE from 'three';
import { STRUCTS } from '../../../game/src/body/anatomy/human-structures';
import { type AnatomyStruct, KIND } from '../../../game/src/body/anatomy/structures';
import { NB } from '../../../game/src/body/skeleton/bones';
import { REST_FRAMES } from '../../../game/src/body/skeleton/frames';
import { NP, RADIUS, REST } from '../../../game/src/body/skeleton/particles';
import { xformPoint } from '../../../game/src/body/skeleton/transform';
import { choose } from '../choose';
import type { Show } from '../stage';

const PARTS: Record<string, readonly number[]> = {
  all: Object.values(KIND),
  organs: [KIND.ORGAN, KIND.CORD],
  vessels: [KIND.ARTERY, KIND.VEIN],
  bones: [KIND.BONE, KIND.SHELL],
  nerves: [KIND.NERVE, KIND.CORD],
  frame: [],
};

const EYES: Record<string, readonly [x: number, z: number]> = { front: [0, 1], side: [1, 0], back: [0, -1] };

export const show: Show = ({ scene, camera, args }) => {
  const kinds = choose(args, 'part', PARTS, 'all');
  const eye = choose(args, 'from', EYES, 'front');
  for (const s of STRUCTS) if (kinds.includes(s.kind)) scene.add(capsule(s));
  if (kinds === PARTS.frame) scene.add(...particles(), ...axes());

  const height = Number(args.get('at') ?? 0.9);
  const span = Number(args.get('span') ?? 1.9);
  camera.fov = 12; // nearly parallel, as in an atlas
  camera.updateProjectionMatrix();
  const away = span / 2 / Math.tan(THREE.MathUtils.degToRad(camera.fov / 2));
  camera.position.set(eye[0] * away, height, eye[1] * away);
  camera.lookAt(0, height, 0);
  return {};
};

/** Drawn from its place in the bone, through the bone's rest frame: where tracing finds it. */
function capsule(s: AnatomyStruct): THREE.Mesh {
  const a = inRest(s, s.la);
  const b = s.lb ? inRest(s, s.lb) : a;
  const mesh = new THREE.Mesh(
    new THREE.CapsuleGeometry(s.r, s.len, 6, 12),
    new THREE.MeshStandardMaterial({
      color: s.color,
      roughness: 0.6,
      transparent: s.kind === KIND.SHELL,
      opacity: s.kind === KIND.SHELL ? 0.25 : 1,
    }),
  );
  mesh.position.copy(a).lerp(b, 0.5);
  if (s.len > 0) mesh.quaternion.setFromUnitVectors(new THREE.Vector3(0, 1, 0), b.clone().sub(a).normalize());
  return mesh;
}

function inRest(s: AnatomyStruct, [x, y, z]: Float32Array): THREE.Vector3 {
  const out = new Float32Array(3);
  xformPoint(REST_FRAMES, 16 * s.bone, x, y, z, out, 0);
  return new THREE.Vector3().fromArray(out);
}

function particles(): THREE.Object3D[] {
  const material = new THREE.MeshStandardMaterial({ color: 0x3f7fbf, transparent: true, opacity: 0.35 });
  return Array.from({ length: NP }, (_, i) => {
    const ball = new THREE.Mesh(new THREE.SphereGeometry(RADIUS[i], 20, 14), material);
    ball.position.fromArray(REST, 3 * i);
    return ball;
  });
}

/** Red to the body's left, green towards the proximal end, blue forwards. */
function axes(): THREE.Object3D[] {
  return Array.from({ length: NB }, (_, bone) => {
    const cross = new THREE.AxesHelper(0.09);
    cross.applyMatrix4(new THREE.Matrix4().fromArray(REST_FRAMES, 16 * bone));
    (cross.material as THREE.LineBasicMaterial).depthTest = false;
    cross.renderOrder = 1;
    return cross;
  });
}
