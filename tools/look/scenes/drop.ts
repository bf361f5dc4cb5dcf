// drop.ts: limp bodies fall. --arg on=floor|stairs|edge|wall|body|heap|field, height=3 (m), seed=N for other falls,
// as=capsules to see what the tools pick: left limbs orange, right limbs blue. steps=small: by the small-step solver.

import * as THREE from 'three';
import { seeded } from '../../../game/src/body/ragdoll/random-pose';
import { limpBody, type Pose, run, type TrialBox, trialWorld } from '../../../game/src/body/ragdoll/trial';
import { S } from '../../../game/src/core/settings';
import { choose } from '../choose';
import { showBody } from '../show-body';
import type { Show } from '../stage';

interface Ground {
  boxes?: TrialBox[];
  people?: number;
  apart?: number; // m between them; else they fall one onto the other
}

/**
 * Each box is its centre followed by its full size, in metres. The stairs go down towards +z: box
 * 0 has its centre at 0.72 and is 1.44 high, so it stands on the ground, and box 7 is 0.18 high.
 * Each step is thus 0.18 lower and 0.3 further on.
 */
const GROUNDS: Record<string, Ground> = {
  floor: {},
  stairs: {
    boxes: Array.from(
      { length: 8 },
      (_, n): TrialBox => [0, (8 - n) * 0.09, n * 0.3 - 1, 2.4, (8 - n) * 0.18, 0.3],
    ),
  },
  edge: { boxes: [[0, 0.5, 0, 1.2, 1, 0.5]] },
  wall: { boxes: [[0, 0.6, 0, 2.4, 1.2, 0.12]] },
  body: { people: 2 },
  heap: { people: 10 },
  field: { people: 12, apart: 1.9 },
};

export const show: Show = ({ scene, camera, args }) => {
  // Written on every start, not just for small, because the settings are shared and would
  // otherwise keep an earlier choice.
  S.body.ragdollV2 = args.get('steps') === 'small';
  const height = Number(args.get('height') ?? 3);
  const seed = Number(args.get('seed') ?? 1);
  const ground = choose(args, 'on', GROUNDS, 'floor');
  const { boxes = [], people = 1, apart } = ground;
  for (const box of boxes) scene.add(boxMesh(box));

  const world = trialWorld(boxes);
  // One generator serves all bodies, so the same seed gives the same turns as long as the order of
  // the draws stays: heading, then tilt, body by body.
  const random = seeded(seed * 7919);
  const bodies = Array.from({ length: people }, (_, n) => {
    // Compared by identity with the entry in the table, so a copy of it would not match. The first
    // body lies flat, a quarter turn over, and draws no random numbers; the second falls onto it.
    if (ground === GROUNDS.body && n === 0) return limpBody(world, { tilt: Math.PI / 2 });
    const turns = { heading: random() * 6.28, tilt: random() * 6.28 };
    // With a distance they form rows of four: at 1.9 m, x runs from -2.85 to 2.85 and twelve
    // people fill z = -1.9, 0 and 1.9. Without one they start 0.9 m above each other, so that they
    // don't begin inside one another: from 3 m, the tenth falls from 11.1 m.
    const place: Pose = apart
      ? { height, x: ((n % 4) - 1.5) * apart, z: (Math.floor(n / 4) - 1) * apart }
      : { height: height + n * 0.9 };
    return limpBody(world, { ...turns, ...place });
  });
  // Either function adds its meshes once and returns an update, which step calls after the
  // simulation has moved the body.
  const draw = args.get('as') === 'capsules' ? capsules : showBody;
  const follow = bodies.map((body, n) => draw(scene, body, seed + n));

  camera.position.set(1.9, 1.9, 2.6).multiplyScalar(apart ? 2.2 : 1);
  const eye = new THREE.Vector3(0, apart ? 0 : height, 0);
  const middle = new THREE.Vector3();
  return {
    step(dt) {
      run(bodies, dt);
      for (const update of follow) update();
      if (!apart) {
        // Both calls share one scratch vector. That works because the first y is already read as a
        // number before the second call overwrites it.
        const lowest = bodies.reduce((a, b) => (a.com(middle).y < b.com(middle).y ? a : b));
        // The gaze covers a fifth of the remaining way in each step, so it doesn't jump when
        // another body becomes the lowest. The share is per step and doesn't depend on dt.
        eye.lerp(lowest.com(middle), 0.2);
      }
      camera.lookAt(eye);
    },
    caption: () => `${bodies.filter((body) => body.sleeping).length} of ${bodies.length} asleep`,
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

const UP = new THREE.Vector3(0, 1, 0);

/**
 * Draws each pick capsule between its two particles. Positions lie in flat arrays, three numbers
 * to a particle, so particle 5 starts at index 15.
 */
const capsules: typeof showBody = (scene, body) => {
  const { REST, PICK_CAPSULES, MOUTH } = body.def;
  const add = (geometry: THREE.BufferGeometry, color: number) => {
    const mesh = new THREE.Mesh(geometry, new THREE.MeshStandardMaterial({ color, roughness: 0.7 }));
    mesh.castShadow = true;
    scene.add(mesh);
    return mesh;
  };
  const limbs = PICK_CAPSULES.map(([a, b, radius]) => {
    // Measured in the rest pose and then fixed: the mesh turns and moves but never stretches. The
    // length leaves out the round caps, so their centres fall on the particles.
    const length = Math.hypot(...[0, 1, 2].map((k) => REST[a * 3 + k] - REST[b * 3 + k]));
    // The sum of both x tells the side. Two ends at 0.1 give 0.2, orange; ends at 0.01 and -0.01
    // give 0, and within 0.02 of the middle it is neither side's colour.
    const side = REST[a * 3] + REST[b * 3];
    const color = side > 0.02 ? 0xc9683c : side < -0.02 ? 0x3c7fc9 : 0xd9b38c;
    return { mesh: add(new THREE.CapsuleGeometry(radius, length, 4, 12), color), a: a * 3, b: b * 3 };
  });
  const nose = add(new THREE.SphereGeometry(0.03), 0x222222);
  return () => {
    for (const { mesh, a, b } of limbs) {
      const end = new THREE.Vector3().fromArray(body.x, a);
      mesh.position.fromArray(body.x, b).add(end).multiplyScalar(0.5);
      // This changes end itself, which from here on is the way from the middle to particle a. The
      // position must be set first, as it needs the old value.
      const along = end.sub(mesh.position);
      // A capsule stands along y when made, hence the turn from UP. With both particles in one
      // place there is no direction, and the last rotation stays.
      if (along.lengthSq() > 0) mesh.quaternion.setFromUnitVectors(UP, along.normalize());
    }
    nose.position.fromArray(body.x, MOUTH * 3);
  };
};
