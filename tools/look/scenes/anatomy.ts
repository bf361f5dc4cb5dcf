// anatomy.ts: the inside of a body in the rest pose, as the x-ray view draws it, or as the capsules that a bullet
// meets, with the particles and the axes of the bones.
// --arg body=human|large|small   as=meshes|capsules  from=front|side|back|below  part=all|organs|vessels|bones|nerves|frame  at=HEIGHT  span=METRES
// --arg id=liver,spleen: only those meshes, all of them solid
// --arg skin=0..1: how much of the skin is seen over it   slice=METRES: nothing nearer to the eye than this is drawn

import * as THREE from 'three';
import { createAnatomyMaterials } from '../../../game/src/body/anatomy/materials';
import { loadBake } from '../../../game/src/body/anatomy/meshing/load-bake';
import { buildAnatomyGeometry } from '../../../game/src/body/anatomy/shapes/geometry';
import { type AnatomyStruct, KIND } from '../../../game/src/body/anatomy/structures';
import { QUAD } from '../../../game/src/body/animal/quadruped/definition';
import type { BodyDef } from '../../../game/src/body/shape/body-def';
import { HUMAN } from '../../../game/src/body/shape/human-def';
import { xformPoint } from '../../../game/src/body/skeleton/transform';
import { choose } from '../choose';
import type { Show } from '../stage';

const BODIES: Record<string, BodyDef> = { human: HUMAN, large: QUAD.animal_l, small: QUAD.animal_s };

/** Kinds of capsules, and what the meshes show of bones, organs, vessels and nerves. */
const PARTS: Record<string, { kinds: readonly number[]; show: readonly [number, number, number, number] }> = {
  all: { kinds: Object.values(KIND), show: [1, 1, 1, 1] },
  organs: { kinds: [KIND.ORGAN, KIND.CORD], show: [0, 1, 0, 0] },
  vessels: { kinds: [KIND.ARTERY, KIND.VEIN], show: [0, 0, 1, 0] },
  bones: { kinds: [KIND.BONE, KIND.SHELL], show: [1, 0, 0, 0] },
  nerves: { kinds: [KIND.NERVE, KIND.CORD], show: [0, 0, 0, 1] },
  frame: { kinds: [], show: [0, 0, 0, 0] },
};

const EYES: Record<string, readonly [x: number, y: number, z: number]> = {
  front: [0, 0, 1],
  side: [1, 0, 0],
  back: [0, 0, -1],
  below: [0, -1, 0],
};

export const show: Show = async ({ scene, camera, renderer, args }) => {
  const def = choose(args, 'body', BODIES, 'human');
  const part = choose(args, 'part', PARTS, 'all');
  const eye = new THREE.Vector3(...choose(args, 'from', EYES, 'front'));
  if (part === PARTS.frame) scene.add(...particles(def), ...axes(def));
  else if (args.get('as') === 'capsules') {
    for (const s of def.STRUCTS) if (part.kinds.includes(s.kind)) scene.add(capsule(def, s));
  } else {
    await loadBake();
    scene.add(...meshes(def, part.show, args.get('id')?.split(',')));
  }
  const skin = Number(args.get('skin') ?? 0);
  if (skin > 0) scene.add(skinOver(def, skin));
  const slice = args.get('slice');
  if (slice) renderer.clippingPlanes = [new THREE.Plane(eye.clone().negate(), Number(slice))];

  const height = Number(args.get('at') ?? 0.9);
  const span = Number(args.get('span') ?? 1.9);
  camera.fov = 12; // nearly parallel, as in an atlas
  camera.updateProjectionMatrix();
  const away = span / 2 / Math.tan(THREE.MathUtils.degToRad(camera.fov / 2));
  if (eye.y !== 0) camera.up.set(0, 0, 1);
  camera.position.set(0, height, 0).addScaledVector(eye, away);
  camera.lookAt(0, height, 0);
  return {};
};

function meshes(def: BodyDef, show: readonly [number, number, number, number], ids?: string[]): THREE.Mesh[] {
  const { opaque, shell } = buildAnatomyGeometry(def);
  const materials = createAnatomyMaterials();
  materials.u.uShow.value.set(...show);
  if (ids) {
    for (const { id, index } of def.STRUCTS) if (!ids.includes(id)) materials.data[4 * index + 1] = -1; // hidden
    materials.shell.setValues({ opacity: 1, depthWrite: true });
  }
  const inner = new THREE.Mesh(opaque, materials.opaque);
  const outer = new THREE.Mesh(shell, materials.shell);
  outer.renderOrder = 3;
  return [inner, outer];
}

function skinOver(def: BodyDef, opacity: number): THREE.Mesh {
  const material = new THREE.MeshStandardMaterial({ color: 0xd0a080, transparent: true, opacity });
  const skin = new THREE.Mesh(def.BODY.geometry, material);
  skin.renderOrder = 4;
  return skin;
}

/** Drawn from its place in the bone, through the bone's rest frame: where tracing finds it. */
function capsule(def: BodyDef, s: AnatomyStruct): THREE.Mesh {
  const a = inRest(def, s, s.la);
  const b = s.lb ? inRest(def, s, s.lb) : a;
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

function inRest({ REST_FRAMES }: BodyDef, s: AnatomyStruct, [x, y, z]: Float32Array): THREE.Vector3 {
  const out = new Float32Array(3);
  xformPoint(REST_FRAMES, 16 * s.bone, x, y, z, out, 0);
  return new THREE.Vector3().fromArray(out);
}

function particles({ NP, RADIUS, REST }: BodyDef): THREE.Object3D[] {
  const material = new THREE.MeshStandardMaterial({ color: 0x3f7fbf, transparent: true, opacity: 0.35 });
  return Array.from({ length: NP }, (_, i) => {
    const ball = new THREE.Mesh(new THREE.SphereGeometry(RADIUS[i], 20, 14), material);
    ball.position.fromArray(REST, 3 * i);
    return ball;
  });
}

/** Red to the body's left, green towards the proximal end, blue forwards. */
function axes({ NB, REST_FRAMES }: BodyDef): THREE.Object3D[] {
  return Array.from({ length: NB }, (_, bone) => {
    const cross = new THREE.AxesHelper(0.09);
    cross.applyMatrix4(new THREE.Matrix4().fromArray(REST_FRAMES, 16 * bone));
    (cross.material as THREE.LineBasicMaterial).depthTest = false;
    cross.renderOrder = 1;
    return cross;
  });
}
