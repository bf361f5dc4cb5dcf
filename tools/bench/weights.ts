// weights.ts: what an iron ball costs per physics substep among thirty people, against a person who stands.

import { TrialCreature, trialGame } from '../../game/src/body/creature/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { P } from '../../game/src/body/skeleton/particles';
import { Restraints } from '../../game/src/handling/restraints';
import type { Row } from './rows';
import { bestRound } from './timing';

const PEOPLE = 30;
const WEIGHTS = 10;
const STEPS = 300;
const ROUNDS = 12;

export function benchWeights(): Row[] {
  const game = trialGame();
  const crowd = Array.from(
    { length: PEOPLE },
    (_, n) => new TrialCreature(game, 0.8 * (n % 6), 0.8 * Math.floor(n / 6)),
  );
  const restraints = new Restraints(game);
  for (const person of crowd) person.update(H);
  for (const person of crowd.slice(0, WEIGHTS)) restraints.addWeight(person, P.ANK_L);
  const person = perStep(PEOPLE, () => {
    for (const { rag } of crowd) rag.step(H);
  });
  const weight = perStep(WEIGHTS, () => restraints.step(H));
  return [
    { what: `one of ${PEOPLE} people who stand close together`, value: person, unit: 'us per substep' },
    { what: 'a ball at the foot of one of them', value: weight, unit: 'us per substep' },
    { what: 'weight / person', value: weight / person, unit: '(goal: below 2)' },
  ];
}

/** Microseconds for one of `many`. */
function perStep(many: number, step: () => void): number {
  const ms = bestRound(ROUNDS, () => {
    for (let n = 0; n < STEPS; n++) step();
  });
  return (1000 * ms) / (STEPS * many);
}
