// pose.ts: a person's shape in poses, made by turning the joints of the rest skeleton.
// --arg pose=stand|sit|kneel|arm|aside|up|reach|bend|walk
// --arg from=front|side|back|close|face|profile|nape|shoulder|behind|beside|waist|hip|knee|hand|palm|knuckles|foot
// --arg seed=N  --arg cut=I: the amputation point that is severed
// Each may be a list like sit,kneel: then every second shows the next.

import * as THREE from 'three';
import { HUMAN } from '../../../game/src/body/shape/human-def';
import { HUMAN_BODY } from '../../../game/src/body/shape/human-mesh';
import { humanColors, randomLook } from '../../../game/src/body/shape/looks';
import { createSkinnedMesh } from '../../../game/src/body/shape/mesh-builder';
import { B, CUTS, NB } from '../../../game/src/body/skeleton/bones';
import { computeFrames, REST_FRAMES } from '../../../game/src/body/skeleton/frames';
import { LONG_BONES, NP, P, REST } from '../../../game/src/body/skeleton/particles';
import { createCreatureMaterials } from '../../../game/src/body/skin/materials';
import { setHalves } from '../../../game/src/body/skin/twist';
import { setRestOrigins } from '../../../game/src/body/skin/volume';
import { entry } from '../choose';
import type { Show } from '../stage';
import { STEPS, type Turn, turnJoints } from '../turn-joints';

/**
 * Poses the rest skeleton without any simulation and writes the resulting bone frames straight
 * into a skinned mesh. At each new second the old body is taken out and another is built from the
 * next entry of every option list. The camera is then placed from the same frames, so it finds the
 * bone wherever the pose has put it. The running time is shared by the step, which decides when to
 * rebuild, and the caption.
 */
export const show: Show = ({ scene, camera, args }) => {
  const lists = { pose: 'stand', from: 'front', seed: '11', cut: '-1' };
  // Each list wraps round by itself: two poses with three seeds repeat after six seconds.
  const option = (name: keyof typeof lists, second: number): string => {
    const list = (args.get(name) ?? lists[name]).split(',');
    return list[second % list.length];
  };
  let body: THREE.SkinnedMesh | undefined;
  const showPerson = (second: number) => {
    body?.removeFromParent();
    const cut = Number(option('cut', second));
    const frames = framesOf(option('pose', second), cut);
    body = person(Number(option('seed', second)), cut);
    // Each bone takes 16 numbers, a column-major matrix, so frame b starts at 16 * b.
    for (const [b, bone] of body.skeleton.bones.entries()) bone.matrixWorld.fromArray(frames, 16 * b);
    // Elements 12 to 14 of a matrix are its position. The sphere is moved to the pelvis, because
    // three.js culls by it and the pose may have carried the body away from its rest place.
    body.boundingSphere?.center.fromArray(frames, 16 * B.PELVIS + 12);
    scene.add(body);
    look(camera, frames, option('from', second));
  };
  showPerson(0);

  let now = 0;
  return {
    step(dt) {
      // Half a step is added on both sides of the comparison, so that rounding can't delay a
      // change: sixty steps of 1/60 that sum to 0.9999 still count as second 1.
      const before = Math.floor(now + dt / 2);
      now += dt;
      if (Math.floor(now + dt / 2) > before) showPerson(before + 1);
    },
    caption: () => `${option('pose', Math.round(now))}, seed ${option('seed', Math.round(now))}`,
  };
};

/**
 * Materials and mesh both get the rest frames, as the pose only arrives later through the bone
 * matrices.
 */
function person(seed: number, cut: number): THREE.SkinnedMesh {
  const mats = createCreatureMaterials();
  setRestOrigins(mats.u, REST_FRAMES, NB);
  setHalves(mats.u, HUMAN);
  // One bit per amputation point, by its index in CUTS: cut 3 gives 8. With -1 the mask stays as
  // created.
  if (cut >= 0) mats.u.uCutMask.value = 1 << cut;
  return createSkinnedMesh(HUMAN_BODY, humanColors(randomLook(seed)), mats, REST_FRAMES, NB);
}

/** Where the camera stands and what it looks at, relative to a bone of the posed body. */
const VIEWS: Record<string, { eye: number[]; at: number; up: number }> = {
  front: { eye: [0.9, 0.4, 3.9], at: B.PELVIS, up: -0.1 },
  side: { eye: [3.9, 0.3, 0.6], at: B.PELVIS, up: -0.1 },
  back: { eye: [-1.2, 0.6, -3.7], at: B.PELVIS, up: -0.1 },
  close: { eye: [0.35, 0.25, 1], at: B.CHEST, up: 0.05 },
  face: { eye: [0.13, 0.02, 0.38], at: B.HEAD, up: 0 },
  profile: { eye: [0.4, 0.03, 0.03], at: B.HEAD, up: 0 },
  shoulder: { eye: [0.35, 0.2, 0.75], at: B.UPARM1_L, up: 0 },
  nape: { eye: [0.25, 0.02, -0.4], at: B.HEAD, up: -0.07 },
  behind: { eye: [0.35, 0.2, -0.75], at: B.UPARM1_L, up: 0 },
  beside: { eye: [0.8, 0.15, 0.1], at: B.UPARM1_L, up: 0 },
  waist: { eye: [0.35, 0.1, 0.85], at: B.PELVIS, up: -0.05 },
  hip: { eye: [0.75, 0.1, -0.75], at: B.THIGH1_L, up: 0 },
  knee: { eye: [0.6, 0.2, 0.6], at: B.SHIN1_L, up: 0 },
  hand: { eye: [0.16, 0.06, 0.2], at: B.HAND_L, up: -0.08 },
  palm: { eye: [0.05, 0.05, 0.3], at: B.HAND_L, up: -0.08 },
  knuckles: { eye: [0.3, 0, -0.02], at: B.HAND_L, up: -0.08 },
  foot: { eye: [0.5, 0.35, 0.5], at: B.FOOT_L, up: 0 },
};

/**
 * The eye's offset runs along the world's axes and doesn't turn with the bone. As it is added to
 * the raised or lowered target, up shifts both: in front, the eye ends 0.3 above the pelvis.
 */
function look(camera: THREE.PerspectiveCamera, frames: Float32Array, from: string): void {
  const view = entry(VIEWS, from, 'from');
  const target = new THREE.Vector3().fromArray(frames, 16 * view.at + 12);
  target.y += view.up;
  camera.position.fromArray(view.eye).add(target);
  camera.lookAt(target);
}

/**
 * The limbs are listed from the middle joint outwards, without their root. bendLimb relies on
 * this: it bends at the first entry and moves the others.
 */
const LEG_L = [P.KNEE_L, P.ANK_L, P.HEEL_L, P.TOE_L];
const LEG_R = [P.KNEE_R, P.ANK_R, P.HEEL_R, P.TOE_R];
const ARM_L = [P.ELB_L, P.WRI_L, P.HAND_L];
const ARM_R = [P.ELB_R, P.WRI_R, P.HAND_R];
const HEAD = [P.HEAD, P.FACE];
/**
 * Whatever has to go along when the trunk bends, so the head and both arms are in it.
 */
const CHEST = [P.CHEST, P.NECK, P.SHO_L, P.SHO_R, ...HEAD, ...ARM_L, ...ARM_R];

/**
 * The joint is the pivot and is not among the particles that move; they have to be listed
 * completely, or a part stays behind.
 */
const turn = (axis: Turn['axis'], degrees: number, joint: number, ...moves: number[]): Turn => ({
  joint,
  moves,
  axis,
  degrees,
});
/** A limb bent at its root and at its middle joint, both about the body's left axis. */
const bendLimb = (root: number, limb: number[], swing: number, bend: number): Turn[] => [
  turn('x', bend, limb[0], ...limb.slice(1)),
  turn('x', swing, root, ...limb),
];

/**
 * Angles in degrees from the rest pose, so stand needs no turns. Turns about the same axis add up
 * along a limb: in sit the shin gets 82 at the knee and -84 at the hip, which leaves it 2 degrees
 * from its rest direction while the thigh lies almost level.
 */
const POSES: Record<string, Turn[]> = {
  stand: [],
  sit: [
    ...bendLimb(P.HIP_L, LEG_L, -84, 82),
    ...bendLimb(P.HIP_R, LEG_R, -84, 82),
    ...bendLimb(P.SHO_L, ARM_L, -22, -52),
    ...bendLimb(P.SHO_R, ARM_R, -22, -52),
  ],
  kneel: [
    ...bendLimb(P.HIP_L, LEG_L, -8, 96),
    ...bendLimb(P.HIP_R, LEG_R, -86, 86),
    ...bendLimb(P.SHO_R, ARM_R, -35, -40),
  ],
  arm: [
    turn('z', 28, P.ELB_L, P.WRI_L, P.HAND_L),
    turn('z', 135, P.SHO_L, ...ARM_L),
    turn('z', -70, P.SHO_R, ...ARM_R),
  ],
  aside: [turn('z', 85, P.SHO_L, ...ARM_L), turn('z', -50, P.SHO_R, ...ARM_R)],
  up: [turn('z', 165, P.SHO_L, ...ARM_L), turn('z', -120, P.SHO_R, ...ARM_R)],
  reach: [turn('x', -90, P.SHO_L, ...ARM_L), turn('x', -165, P.SHO_R, ...ARM_R)],
  bend: [
    turn('x', 35, P.SPINE, ...CHEST),
    turn('x', 30, P.PELVIS, P.SPINE, ...CHEST),
    turn('x', -45, P.SHO_L, ...ARM_L),
    turn('x', -45, P.SHO_R, ...ARM_R),
  ],
  walk: [
    ...bendLimb(P.HIP_L, LEG_L, -26, 8),
    ...bendLimb(P.HIP_R, LEG_R, 14, 34),
    ...bendLimb(P.SHO_L, ARM_L, 24, -12),
    ...bendLimb(P.SHO_R, ARM_R, -22, -22),
    turn('y', 20, P.NECK, ...HEAD),
  ],
};

/**
 * Goes from rest to the full pose in small steps. The same frames and twist arrays are passed to
 * every computeFrames call, so what one step leaves in them is there for the next.
 */
function framesOf(name: string, cut: number): Float32Array {
  const turns = entry(POSES, name, 'pose');
  const frames = new Float32Array(16 * NB);
  // Gives each bone the vector (0, 0, 1) to start with.
  const twist = new Float32Array(3 * NB).map((_, i) => (i % 3 === 2 ? 1 : 0));
  const severed = new Uint8Array(CUTS.length);
  const fractured = new Uint8Array(LONG_BONES.length);
  for (let step = 0; step <= STEPS; step++) {
    // Each step turns a fresh copy by its whole share of the angles, so errors don't add up and
    // REST stays unchanged.
    const x = REST.slice();
    turnJoints(x, turns, step / STEPS);
    setDown(x);
    // The cut is made in the last step alone, and after setDown, so the shifted piece has no say
    // in how high the body stands.
    if (cut >= 0 && step === STEPS) {
      severed[cut] = 1;
      moveAside(x, cut);
    }
    computeFrames(x, frames, twist, fractured, severed);
  }
  return frames;
}

/** Parts a severed piece from its stump. */
function moveAside(x: Float32Array, cut: number): void {
  const { piece, long } = CUTS[cut];
  // In metres: without a long bone the piece is lifted by 0.15; otherwise it goes 0.08 out to its
  // own side and 0.12 down.
  const shift = long < 0 ? [0, 0.15, 0] : [0.08 * LONG_BONES[long].side, -0.12, 0];
  for (const i of piece) {
    for (let k = 0; k < 3; k++) x[3 * i + k] += shift[k];
  }
}

/** Lowers the body until its lowest point rests on the floor as the soles do when it stands. */
function setDown(x: Float32Array): void {
  let lowest = Number.POSITIVE_INFINITY;
  for (let i = 0; i < NP; i++) lowest = Math.min(lowest, x[3 * i + 1]);
  // The goal is the toe's height at rest, not zero. All particles move by the same amount, which
  // keeps the pose: if the toe rests at 0.03 and the lowest point is at 0.45, everything sinks by
  // 0.42.
  for (let i = 0; i < NP; i++) x[3 * i + 1] += REST[3 * P.TOE_L + 1] - lowest;
}
