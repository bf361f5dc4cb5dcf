// shot-path.ts: the way of one pistol bullet through a body: green where it goes in, red where it comes out, with
// all that it meets.
// --arg aim=heart|thigh|belly|head|arm|hand or any structure  --arg pose=stand|lie|heap|bent  --arg from=front|side|back|above
// --arg budget=CM of soft tissue

import * as THREE from 'three';
import { type AnatomyStruct, KIND } from '../../../game/src/body/anatomy/structures';
import { type ShotTrace, type TracedBody, traceShot } from '../../../game/src/body/health/ballistics';
import type { Ragdoll } from '../../../game/src/body/ragdoll/ragdoll';
import { bendAtRandom, seeded } from '../../../game/src/body/ragdoll/random-pose';
import { limpBody, run, standingBody, trialWorld } from '../../../game/src/body/ragdoll/trial';
import { HUMAN } from '../../../game/src/body/shape/human-def';
import { humanColors, randomLook } from '../../../game/src/body/shape/looks';
import { createSkinnedMesh } from '../../../game/src/body/shape/mesh-builder';
import { NO_CUT } from '../../../game/src/body/shape/regions';
import { xformPoint } from '../../../game/src/body/skeleton/transform';
import { choose } from '../choose';
import type { Show } from '../stage';

/**
 * Short names for structure ids. A name that is not a key is taken as an id itself, so "heart"
 * passes straight through and every id in HUMAN.STRUCTS can be aimed at.
 */
const AIMS: Record<string, string> = {
  thigh: 'femur_l',
  belly: 'stomach',
  head: 'brain',
  arm: 'humerus_l',
  hand: 'hand_l',
};

/**
 * Functions, not finished bodies, so that only the chosen pose is built: lie and heap each run a
 * simulation first.
 */
const POSES: Record<string, () => Ragdoll> = {
  stand: () => standingBody(trialWorld()),
  lie: () => settled(1.4),
  heap: () => settled(0),
  bent() {
    const body = limpBody(trialWorld());
    bendAtRandom(body, seeded(7), 0.9);
    return body;
  },
};

/**
 * The way the bullet flies, not the place it comes from: front flies towards -z and so starts on
 * the +z side. Each has length 1, which makes every t along the shot a distance in metres.
 */
const WAYS: Record<string, readonly [x: number, y: number, z: number]> = {
  front: [0, 0, -1],
  side: [-1, 0, 0],
  back: [0, 0, 1],
  above: [0, -1, 0],
};

const START = 1; // m before what it aims at

export const show: Show = ({ scene, camera, args }) => {
  const rag = choose(args, 'pose', POSES, 'stand')();
  // ends and glassBody both read rag.frames, so these must be up to date with the pose before
  // anything is measured or drawn.
  rag.updateFrames();
  const body: TracedBody = { def: HUMAN, rag, cutMask: 0 };
  const aim = args.get('aim') ?? 'heart';
  const target = HUMAN.STRUCTS.find((s) => s.id === (AIMS[aim] ?? aim));
  if (!target) throw new Error(`no structure "${aim}"`);

  const d = new THREE.Vector3(...choose(args, 'from', WAYS, 'front'));
  // Both ends are fresh vectors, so the lerp that changes a in place does no harm to the body.
  const [a, b] = ends(body, target);
  const middle = a.lerp(b, 0.5);
  // One metre back against the flight, so the middle of the target lies at t = 1. From above, that
  // is 1 m over it.
  const o = middle.clone().addScaledVector(d, -START);
  const budget = Number(args.get('budget') ?? 62);
  const trace = traceShot(body, o.x, o.y, o.z, d.x, d.y, d.z, 5, budget);

  scene.add(glassBody(rag));
  if (trace) {
    scene.add(...path(trace, o, d));
    // The bullet can hit one structure more than once; the Set draws it a single time.
    for (const s of new Set(trace.hits.map((h) => h.s))) scene.add(capsule(body, s));
  }
  // From the side, so that the path is seen in its length
  const aside = new THREE.Vector3(d.z, 0, -d.x);
  // Straight down, d is (0, -1, 0) and aside comes out as zero, which would put the camera in the
  // line of the shot; z serves instead. The level ways give length 1 and pass.
  if (aside.lengthSq() < 0.5) aside.set(0, 0, 1);
  camera.position.copy(middle).addScaledVector(aside, 1.1).addScaledVector(d, -0.5);
  camera.position.y += 0.25;
  camera.lookAt(middle);
  return { caption: () => (trace ? told(trace) : 'misses') };
};

/**
 * Lets a limp body drop from a small height and come to rest, so the pose is whatever the
 * simulation leaves. Only the tilt at the start tells lie from heap.
 */
function settled(tilt: number): Ragdoll {
  const body = limpBody(trialWorld(), { tilt, height: 0.1 });
  run([body], 2.5);
  return body;
}

/**
 * Depths count from t0, not from the start of the shot, and turn metres into centimetres: with t0
 * = 0.9 a hit at t = 1.02 reads 12.0.
 */
function told({ skin, hits, exited, budgetLeft, t0, stopT }: ShotTrace): string {
  const depth = (t: number) => (100 * (t - t0)).toFixed(1);
  const met = hits.map((h) => `${h.s.id} ${depth(h.t)}`).join(', ');
  const end = exited ? `flies on, good for ${budgetLeft.toFixed(0)} cm` : `stops at ${depth(stopT)}`;
  return `${skin.map((s) => (s.entry ? 'in' : 'out')).join(' ')}; cm deep: ${met}; ${end}`;
}

function glassBody(rag: Ragdoll): THREE.SkinnedMesh {
  const { BODY, REST_FRAMES, NB } = HUMAN;
  const normal = new THREE.MeshStandardMaterial({
    vertexColors: true,
    transparent: true,
    opacity: 0.3,
    depthWrite: false,
  });
  const mats = { normal, depth: new THREE.MeshDepthMaterial() };
  const mesh = createSkinnedMesh(BODY, humanColors(randomLook(11)), mats, REST_FRAMES, NB);
  // Keeps the triangles that belong to no cut. Three indices make a triangle, so k = 6, 7 and 8
  // all ask for triangle 2 and stay or go together.
  mesh.geometry.setIndex([...BODY.idx].filter((_, k) => BODY.triCut[Math.floor(k / 3)] === NO_CUT));
  // The pose comes straight from the ragdoll, 16 numbers a bone, so the skeleton's bones must
  // stand in the same order as the frames.
  for (const [b, bone] of mesh.skeleton.bones.entries()) bone.matrixWorld.fromArray(rag.frames, 16 * b);
  mesh.frustumCulled = false;
  // After the structures, which keep order 0, and before the path, which has 2.
  mesh.renderOrder = 1;
  return mesh;
}

function ends({ rag }: TracedBody, { bone, la, lb }: AnatomyStruct): [THREE.Vector3, THREE.Vector3] {
  const world = ([x, y, z]: Float32Array) => {
    const out = new Float32Array(3);
    xformPoint(rag.frames, 16 * bone, x, y, z, out, 0);
    return new THREE.Vector3().fromArray(out);
  };
  // A structure without lb is a single point: both ends are then equal, and so is their middle.
  return [world(la), world(lb ?? la)];
}

function capsule(body: TracedBody, s: AnatomyStruct): THREE.Mesh {
  const [a, b] = ends(body, s);
  const shell = s.kind === KIND.SHELL;
  const mesh = new THREE.Mesh(
    new THREE.CapsuleGeometry(s.r, s.len, 6, 14),
    new THREE.MeshStandardMaterial({ color: s.color, transparent: shell, opacity: shell ? 0.3 : 1 }),
  );
  // The capsule is made along y and is turned to run from a to b. At length 0 there is no
  // direction to turn to. b is cloned because sub would change it, and the next line still needs
  // it.
  if (s.len > 0) mesh.quaternion.setFromUnitVectors(new THREE.Vector3(0, 1, 0), b.clone().sub(a).normalize());
  mesh.position.copy(a.lerp(b, 0.5));
  return mesh;
}

/** Drawn over everything, so that no organ hides it. */
const bright = (color: number) => new THREE.MeshBasicMaterial({ color, depthTest: false, transparent: true });

function path({ skin, t1, stopT, exited }: ShotTrace, o: THREE.Vector3, d: THREE.Vector3): THREE.Mesh[] {
  // A bullet that comes out is drawn half a metre past t1: with t1 = 1.12 the line is 1.62 m long.
  // One that stays inside ends at stopT.
  const length = exited ? t1 + 0.5 : stopT;
  const line = new THREE.Mesh(new THREE.CylinderGeometry(0.0025, 0.0025, length, 8), bright(0xffe03a));
  line.quaternion.setFromUnitVectors(new THREE.Vector3(0, 1, 0), d);
  // A cylinder has its origin in its middle, hence half the length from the start.
  line.position.copy(o).addScaledVector(d, length / 2);
  const points = skin.map(({ t, entry }) => {
    const point = new THREE.Mesh(new THREE.SphereGeometry(0.008), bright(entry ? 0x1fc24a : 0xe02020));
    point.position.copy(o).addScaledVector(d, t);
    return point;
  });
  for (const mesh of [line, ...points]) mesh.renderOrder = 2;
  return [line, ...points];
}
