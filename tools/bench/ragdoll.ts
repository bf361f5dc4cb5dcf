// ragdoll.ts: what one awake person costs per physics substep, against a plain ragdoll of a rigid-body engine that
// runs in the same process. These machines are noisy: the ratio is the figure that counts.

import RAPIER from '@dimforge/rapier3d-compat';
import { collideCreatures } from '../../game/src/body/ragdoll/creature-contacts';
import type { Ragdoll } from '../../game/src/body/ragdoll/ragdoll';
import { H, limpBody, run, standingBody, type TrialBox, trialWorld } from '../../game/src/body/ragdoll/trial';
import { HUMAN } from '../../game/src/body/shape/human-def';
import { P } from '../../game/src/body/skeleton/particles';
import type { Row } from './rows';

const CROWDS = [1, 12, 33];
const ROUNDS = 12; // the best of them counts
const STEPS = 3000; // of one body, per round

export async function benchRagdoll(): Promise<Row[]> {
  const rows: Row[] = [];
  const time = (what: string, people: Ragdoll[]) => {
    const creatures = people.map((rag) => ({ rag }));
    const substeps = Math.ceil(STEPS / people.length);
    const value = perStep(() => {
      for (let n = 0; n < substeps; n++) {
        for (const person of people) person.step(H);
        collideCreatures(creatures, H);
      }
    });
    rows.push({ what, value, unit: 'us per person and substep' });
    return value;
  };
  for (const n of CROWDS) time(`${n} standing`, crowd(n, standing));
  for (const n of CROWDS) time(`${n} lying`, crowd(n, lying));
  const furnished = time('1 standing between walls, table and stairs', [
    standing(trialWorld(FURNITURE), 0, 0),
  ]);
  rows.push({ what: 'heap growth', value: heapGrowth(), unit: 'KB per 10,000 substeps' });

  const plain = await rigidRagdoll();
  rows.push({ what: 'plain rigid-body ragdoll', value: plain, unit: 'us per body and substep' });
  const slowest = Math.max(...rows.slice(0, CROWDS.length * 2).map((row) => row.value), furnished);
  rows.push({
    what: 'slowest person / rigid-body ragdoll',
    value: slowest / plain,
    unit: '(goal: below 0.25)',
  });
  return rows;
}

/** Microseconds for one of STEPS, in the best round. */
function perStep(work: () => void): number {
  let best = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) {
    const start = performance.now();
    work();
    best = Math.min(best, performance.now() - start);
  }
  return (best * 1000) / STEPS;
}

type Place = (world: ReturnType<typeof trialWorld>, x: number, z: number) => Ragdoll;

function crowd(n: number, place: Place): Ragdoll[] {
  const world = trialWorld();
  return Array.from({ length: n }, (_, i) => place(world, (i % 6) * 2.5, Math.floor(i / 6) * 2.5));
}

const standing: Place = (world, x, z) => standingBody(world, x, z);

/** Fallen but alive: the tone of its muscles keeps it awake. */
const lying: Place = (world, x, z) => {
  const body = limpBody(world, { x, z, height: 1, tilt: 1.3, heading: x });
  run([body], 4);
  body.T.set(body.x);
  for (let i = 0; i < body.def.NP; i++) if (!body.attached[i]) body.k[i] = 0.1;
  body.wake();
  return body;
};

const FURNITURE: TrialBox[] = [
  [0, 1.25, 0.45, 4, 2.5, 0.3],
  [0.55, 1.25, 0, 0.3, 2.5, 4],
  [-0.7, 0.72, 0, 0.8, 0.04, 1.2],
  ...[-1.05, -0.35].flatMap((x) => [-0.55, 0.55].map((z): TrialBox => [x, 0.35, z, 0.05, 0.7, 0.05])),
  ...Array.from(
    { length: 6 },
    (_, n): TrialBox => [0, 0.09 * (n + 1), -0.5 - n * 0.3, 1, 0.18 * (n + 1), 0.3],
  ),
];

/** What the heap gains while a person stands, falls and lies, KB. */
function heapGrowth(): number {
  const body = standingBody(trialWorld(FURNITURE), 0, 0);
  const live = () => {
    body.k.fill(body.k[0] > 0 ? 0 : 0.4);
    for (let n = 0; n < 1000; n++) {
      body.wake();
      body.step(H);
    }
  };
  for (let n = 0; n < 10; n++) live();
  let grown = 0;
  for (let n = 0; n < 10; n++) {
    const before = process.memoryUsage().heapUsed;
    live();
    grown += Math.max(0, process.memoryUsage().heapUsed - before);
  }
  return grown / 1024;
}

// ---- the yardstick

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
const JOINTS: [parent: number, child: number, at: number, hinge?: [min: number, max: number]][] = [
  [0, 1, P.SPINE],
  [1, 2, P.NECK],
  ...[3, 9].flatMap((arm, s): typeof JOINTS => [
    [1, arm, s === 0 ? P.SHO_L : P.SHO_R],
    [arm, arm + 1, s === 0 ? P.ELB_L : P.ELB_R, [-2.4, 0]],
    [arm + 1, arm + 2, s === 0 ? P.WRI_L : P.WRI_R],
    [0, arm + 3, s === 0 ? P.HIP_L : P.HIP_R],
    [arm + 3, arm + 4, s === 0 ? P.KNEE_L : P.KNEE_R, [0, 2.4]],
    [arm + 4, arm + 5, s === 0 ? P.ANK_L : P.ANK_R],
  ]),
];

const UP = { x: 0, y: 1, z: 0 };

async function rigidRagdoll(): Promise<number> {
  await RAPIER.init();
  const world = new RAPIER.World({ x: 0, y: -9.81, z: 0 });
  world.timestep = H;
  world.createCollider(RAPIER.ColliderDesc.cuboid(20, 0.5, 20).setTranslation(0, -0.5, 0));
  const middles = PARTS.map(([a, b]) =>
    [0, 1, 2].map((k) => (HUMAN.REST[a * 3 + k] + HUMAN.REST[b * 3 + k]) / 2),
  );
  const bodies = PARTS.map(([a, b, radius, mass], n) => {
    const [x, y, z] = middles[n];
    const along = [0, 1, 2].map((k) => HUMAN.REST[b * 3 + k] - HUMAN.REST[a * 3 + k]);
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
  });
  for (const [parent, child, at, hinge] of JOINTS) {
    const from = (part: number) => {
      const [x, y, z] = [0, 1, 2].map((k) => HUMAN.REST[at * 3 + k] - middles[part][k]);
      return { x, y, z };
    };
    const data = hinge
      ? RAPIER.JointData.revolute(from(parent), from(child), { x: 1, y: 0, z: 0 })
      : RAPIER.JointData.spherical(from(parent), from(child));
    const joint = world.createImpulseJoint(data, bodies[parent], bodies[child], true);
    joint.setContactsEnabled(false);
    if (hinge) (joint as RAPIER.RevoluteImpulseJoint).setLimits(...hinge);
  }
  for (let n = 0; n < 1200; n++) world.step(); // it has fallen and lies
  const time = perStep(() => {
    for (let n = 0; n < STEPS; n++) world.step();
  });
  world.free();
  return time;
}

/** The rotation that takes +Y to a unit direction. */
function turnTo([x, y, z]: number[]): { x: number; y: number; z: number; w: number } {
  const w = Math.sqrt(Math.max(1e-9, (UP.y + y) / 2));
  return { x: z / (2 * w), y: 0, z: -x / (2 * w), w };
}
