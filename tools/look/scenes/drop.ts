// drop.ts: a limp body falls. --arg on=floor|stairs|edge|wall|body|heap, height=3 (m), and seed=N for another fall.

import * as THREE from 'three';
import type { Ragdoll } from '../../../game/src/body/ragdoll/ragdoll';
import { limpBody, type Pose, run, type TrialBox, trialWorld } from '../../../game/src/body/ragdoll/trial';
import type { Show } from '../stage';

const GROUND: Record<string, TrialBox[]> = {
  floor: [],
  stairs: Array.from(
    { length: 8 },
    (_, n): TrialBox => [0, (8 - n) * 0.09, n * 0.3 - 1, 2.4, (8 - n) * 0.18, 0.3],
  ),
  edge: [[0, 0.5, 0, 1.2, 1, 0.5]],
  wall: [[0, 0.6, 0, 2.4, 1.2, 0.12]],
  body: [],
  heap: [],
};
const PEOPLE: Record<string, number> = { body: 2, heap: 10 };

export const show: Show = ({ scene, camera, args }) => {
  const on = args.get('on') ?? 'floor';
  const height = Number(args.get('height') ?? 3);
  const random = generator(Number(args.get('seed') ?? 1));
  const boxes = GROUND[on];
  if (!boxes)
    throw new Error(`Nothing called "${on}" to fall on. There are: ${Object.keys(GROUND).join(' ')}`);
  for (const box of boxes) scene.add(boxMesh(box));

  const world = trialWorld(boxes);
  const bodies = Array.from({ length: PEOPLE[on] ?? 1 }, (_, n) => {
    const pose: Pose = { height: height + n * 0.9, heading: random() * 6.28, tilt: random() * 6.28 };
    return limpBody(world, n === 0 && on === 'body' ? { tilt: Math.PI / 2 } : pose);
  });
  const figures = bodies.map((body, n) => new Figure(body, n));
  for (const figure of figures) scene.add(figure.group);
  camera.position.set(1.9, 1.9, 2.6);
  const eye = new THREE.Vector3(0, height, 0);
  const middle = new THREE.Vector3();
  return {
    step: (dt) => {
      run(bodies, dt);
      for (const figure of figures) figure.follow();
      const lowest = bodies.reduce((a, b) => (a.com(middle).y < b.com(middle).y ? a : b));
      eye.lerp(lowest.com(middle), 0.2);
      camera.lookAt(eye);
    },
    caption: () => `${on}: ${bodies.filter((body) => body.sleeping).length} of ${bodies.length} asleep`,
  };
};

function boxMesh([cx, cy, cz, sx, sy, sz]: TrialBox): THREE.Mesh {
  const material = new THREE.MeshStandardMaterial({ color: 0x8c8478, roughness: 0.9 });
  const mesh = new THREE.Mesh(new THREE.BoxGeometry(sx, sy, sz), material);
  mesh.position.set(cx, cy, cz);
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  return mesh;
}

const LEFT = 0xc9683c;
const MIDDLE = 0xd9b38c;
const RIGHT = 0x3c7fc9;
const UP = new THREE.Vector3(0, 1, 0);

/** A body drawn as its pick capsules: left limbs orange, right limbs blue, and a nose. */
class Figure {
  readonly group = new THREE.Group();
  private readonly limbs: { mesh: THREE.Mesh; a: number; b: number }[];
  private readonly nose: THREE.Mesh;

  constructor(
    private readonly body: Ragdoll,
    shade: number,
  ) {
    const { REST, PICK_CAPSULES } = body.def;
    this.limbs = PICK_CAPSULES.map(([a, b, radius]) => {
      const length = Math.hypot(...[0, 1, 2].map((k) => REST[a * 3 + k] - REST[b * 3 + k]));
      const side = REST[a * 3] + REST[b * 3];
      const color = new THREE.Color(side > 0.02 ? LEFT : side < -0.02 ? RIGHT : MIDDLE);
      color.offsetHSL(0, 0, ((shade % 3) - 1) * 0.08);
      const material = new THREE.MeshStandardMaterial({ color, roughness: 0.7 });
      const mesh = new THREE.Mesh(new THREE.CapsuleGeometry(radius, length, 4, 12), material);
      mesh.castShadow = true;
      this.group.add(mesh);
      return { mesh, a: a * 3, b: b * 3 };
    });
    this.nose = new THREE.Mesh(
      new THREE.SphereGeometry(0.03),
      new THREE.MeshStandardMaterial({ color: 0x222222 }),
    );
    this.group.add(this.nose);
    this.follow();
  }

  follow(): void {
    const { x, def } = this.body;
    for (const { mesh, a, b } of this.limbs) {
      const end = new THREE.Vector3().fromArray(x, a);
      mesh.position.fromArray(x, b).add(end).multiplyScalar(0.5);
      const along = end.sub(mesh.position);
      if (along.lengthSq() > 0) mesh.quaternion.setFromUnitVectors(UP, along.normalize());
    }
    this.nose.position.fromArray(x, def.MOUTH * 3);
  }
}

function generator(seed: number): () => number {
  let state = seed * 2654435761;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}
