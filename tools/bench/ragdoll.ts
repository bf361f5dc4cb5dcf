// ragdoll.ts: what one awake person costs per physics substep, against a plain ragdoll of a rigid-body engine that
// runs in the same process. These machines are noisy: the ratio is the figure that counts.

import { collideCreatures } from '../../game/src/body/ragdoll/creature-contacts';
import type { Ragdoll } from '../../game/src/body/ragdoll/ragdoll';
import { H, limpBody, run, standingBody, type TrialBox, trialWorld } from '../../game/src/body/ragdoll/trial';
import { S } from '../../game/src/core/settings';
import { fallenRigidRagdoll } from './rigid-ragdoll';
import type { Row } from './rows';
import { bestRounds } from './timing';

const CROWDS = [1, 12, 33];
const ROUNDS = 12;
/**
 * Crowds share this number: 12 people do 250 substeps each. For 33 it is rounded up to 91, or 3003
 * steps in all, still divided by 3000: an error of 0.1 %.
 */
const STEPS = 3000; // of one body, per round

export async function benchRagdoll(): Promise<Row[]> {
  const people: [what: string, people: Ragdoll[]][] = [
    ...CROWDS.map((n): [string, Ragdoll[]] => [`${n} standing`, crowd(n, standing)]),
    ...CROWDS.map((n): [string, Ragdoll[]] => [`${n} lying`, crowd(n, lying)]),
    ['1 standing between walls, table and stairs', [standing(trialWorld(FURNITURE), 0, 0)]],
  ];
  // Kept apart from the others because the slowest person is sought among those only. Their times
  // follow in the same order, so times[people.length] is the one who stands by small steps.
  const small: typeof people = [
    ['1 standing, by small steps', crowd(1, standing)],
    ['1 lying, by small steps', crowd(1, lying)],
  ];
  const stepRigid = await fallenRigidRagdoll(H);
  const [rigid, ...times] = bestRounds(
    ROUNDS,
    () => {
      for (let n = 0; n < STEPS; n++) stepRigid();
    },
    ...people.map(([, each]) => stepsOf(each)),
    ...small.map(([, each]) => stepsOf(each, true)),
  ).map((ms) => (1000 * ms) / STEPS);
  const slowest = Math.max(...times.slice(0, people.length));
  return [
    ...[...people, ...small].map(([what], i) => ({
      what,
      value: times[i],
      unit: 'us per person and substep',
    })),
    { what: 'heap growth', value: heapGrowth(), unit: 'KB per 10,000 substeps' },
    { what: 'plain rigid-body ragdoll', value: rigid, unit: 'us per body and substep' },
    { what: 'slowest person / rigid-body ragdoll', value: slowest / rigid, unit: '(goal: below 0.25)' },
    {
      what: 'standing by small steps / rigid-body ragdoll',
      value: times[people.length] / rigid,
      unit: '(goal: below 0.4)',
    },
  ];
}

/** Does STEPS of one of them, all in all. */
function stepsOf(people: readonly Ragdoll[], bySmallSteps = false): () => void {
  const creatures = people.map((rag) => ({ rag }));
  const substeps = Math.ceil(STEPS / people.length);
  return () => {
    // A setting that all bodies share, so each round sets its own and puts it back to false at the
    // end; the heap measurement later counts on that.
    S.body.ragdollV2 = bySmallSteps;
    for (let n = 0; n < substeps; n++) {
      for (const person of people) person.step(H);
      // Contacts between bodies come after everybody has moved, once per substep, so their cost is
      // part of each person's share.
      collideCreatures(creatures, H);
    }
    S.body.ragdollV2 = false;
  };
}

type Place = (world: ReturnType<typeof trialWorld>, x: number, z: number) => Ragdoll;

function crowd(n: number, place: Place): Ragdoll[] {
  const world = trialWorld();
  // All in one world, on a grid six wide and 2.5 apart: number 8 stands at x = 5, z = 2.5.
  return Array.from({ length: n }, (_, i) => place(world, (i % 6) * 2.5, Math.floor(i / 6) * 2.5));
}

const standing: Place = (world, x, z) => standingBody(world, x, z);

/** Fallen but alive: the tone of its muscles keeps it awake. */
const lying: Place = (world, x, z) => {
  const body = limpBody(world, { x, z, height: 1, tilt: 1.3, heading: x });
  run([body], 4);
  // Only after the fall: T takes the positions in which the body has come down, not those it was
  // dropped from. Then the points that aren't attached get a little strength.
  body.T.set(body.x);
  for (let i = 0; i < body.def.NP; i++) if (!body.attached[i]) body.k[i] = 0.1;
  body.wake();
  return body;
};

/**
 * Each step of the stairs reaches down to the floor, as its middle is at half its height: the
 * third is 0.54 high with its middle at 0.27.
 */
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
    // Switches between limp and toned at each call, so the body falls in one thousand substeps and
    // has its strength back in the next.
    body.k.fill(body.k[0] > 0 ? 0 : 0.4);
    for (let n = 0; n < 1000; n++) {
      // Before each step, or a body that has come to rest could fall asleep and the loop would
      // measure next to nothing.
      body.wake();
      body.step(H);
    }
  };
  // Ten uncounted calls first, so that what is allocated only at the beginning isn't taken for
  // growth.
  for (let n = 0; n < 10; n++) live();
  let grown = 0;
  for (let n = 0; n < 10; n++) {
    const before = process.memoryUsage().heapUsed;
    live();
    // If garbage was collected meanwhile, the heap may have shrunk; such a call counts as 0
    // instead of hiding the growth of others. The ten calls make up the 10,000 substeps of the
    // row's unit.
    grown += Math.max(0, process.memoryUsage().heapUsed - before);
  }
  return grown / 1024;
}
