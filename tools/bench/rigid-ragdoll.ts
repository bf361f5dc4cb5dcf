// rigid-ragdoll.ts: a plain ragdoll of a rigid-body engine, with the measures of our people: the yardstick for theirs.

import RAPIER from '@dimforge/rapier3d-compat';
import { HUMAN } from '../../game/src/body/shape/human-def';
import { P } from '../../game/src/body/skeleton/particles';

type Part = [a: number, b: number, radius: number, mass: number];

/** Fifteen capsules between the same particles that our bodies have. */
const PARTS: Part[] = [
  [P.HIP_L, P.HIP_R, 0.1, 14],
  [P.SPINE, P.NECK, 0.11, 22],
  [P.NECK, P.HEAD, 0.09, 5.5],
  ...(['L', 'R'] as const).flatMap((s): Part[] => [
    [P[`SHO_${s}`], P[`ELB_${s}`], 0.045, 3],
    [P[`ELB_${s}`], P[`WRI_${s}`], 0.038, 2],
    [P[`WRI_${s}`], P[`HAND_${s}`], 0.03, 0.5],
    [P[`HIP_${s}`], P[`KNEE_${s}`], 0.07, 9],
    [P[`KNEE_${s}`], P[`ANK_${s}`], 0.05, 4],
    [P[`HEEL_${s}`], P[`TOE_${s}`], 0.035, 1],
  ]),
];

/** Parent part, child part, particle of the joint; a hinge is a knee or an elbow with its range. */
type Joint = [parent: number, child: number, at: number, hinge?: [min: number, max: number]];

const JOINTS: Joint[] = [
  [0, 1, P.SPINE],
  [1, 2, P.NECK],
  ...[3, 9].flatMap((arm, s): Joint[] => [
    [1, arm, s === 0 ? P.SHO_L : P.SHO_R],
    [arm, arm + 1, s === 0 ? P.ELB_L : P.ELB_R, [-2.4, 0]],
    [arm + 1, arm + 2, s === 0 ? P.WRI_L : P.WRI_R],
    [0, arm + 3, s === 0 ? P.HIP_L : P.HIP_R],
    [arm + 3, arm + 4, s === 0 ? P.KNEE_L : P.KNEE_R, [0, 2.4]],
    [arm + 4, arm + 5, s === 0 ? P.ANK_L : P.ANK_R],
  ]),
];

const FALL = 10; // s until it lies

/** Builds one and lets it fall. The returned function goes on by one step of h seconds. */
export async function fallenRigidRagdoll(h: number): Promise<() => void> {
  await RAPIER.init();
  const world = new RAPIER.World({ x: 0, y: -9.81, z: 0 });
  world.timestep = h;
  world.createCollider(RAPIER.ColliderDesc.cuboid(20, 0.5, 20).setTranslation(0, -0.5, 0));
  const bodies = PARTS.map((part) => addPart(world, part));
  for (const joint of JOINTS) addJoint(world, bodies, joint);
  for (let t = 0; t < FALL; t += h) world.step();
  return () => world.step();
}

function addPart(world: RAPIER.World, part: Part): RAPIER.RigidBody {
  const [a, b, radius, mass] = part;
  const [x, y, z] = middle(part);
  const along = restPlace(b).map((v, k) => v - restPlace(a)[k]);
  const length = Math.hypot(...along);
  const body = world.createRigidBody(
    RAPIER.RigidBodyDesc.dynamic()
      .setTranslation(x, y + 0.3, z)
      .setCanSleep(false),
  );
  const shape = RAPIER.ColliderDesc.capsule(length / 2, radius)
    .setMass(mass)
    .setFriction(0.7);
  world.createCollider(shape.setRotation(turnTo(along.map((v) => v / length))), body);
  return body;
}

function addJoint(world: RAPIER.World, bodies: RAPIER.RigidBody[], [parent, child, at, hinge]: Joint): void {
  const from = (part: number) => {
    const centre = middle(PARTS[part]);
    const [x, y, z] = restPlace(at).map((v, k) => v - centre[k]);
    return { x, y, z };
  };
  const data = hinge
    ? RAPIER.JointData.revolute(from(parent), from(child), { x: 1, y: 0, z: 0 })
    : RAPIER.JointData.spherical(from(parent), from(child));
  const joint = world.createImpulseJoint(data, bodies[parent], bodies[child], true);
  joint.setContactsEnabled(false);
  if (hinge) (joint as RAPIER.RevoluteImpulseJoint).setLimits(...hinge);
}

function middle([a, b]: Part): number[] {
  return restPlace(a).map((v, k) => (v + restPlace(b)[k]) / 2);
}

function restPlace(particle: number): number[] {
  return [0, 1, 2].map((k) => HUMAN.REST[particle * 3 + k]);
}

/** The rotation that takes +Y to a unit direction. */
function turnTo([x, y, z]: number[]): RAPIER.Rotation {
  const w = Math.sqrt(Math.max(1e-9, (1 + y) / 2));
  return { x: z / (2 * w), y: 0, z: -x / (2 * w), w };
}
