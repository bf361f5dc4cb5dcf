// weights.ts: what an iron ball costs per physics substep among thirty people, against a busy person who stands.

import { TrialCreature, trialGame } from '../../game/src/body/creature/trial';
import { H } from '../../game/src/body/ragdoll/trial';
import { P } from '../../game/src/body/skeleton/particles';
import { Restraints } from '../../game/src/handling/restraints';
import { keepBusy } from './busy';
import type { Row } from './rows';
import { bestRounds } from './timing';

const PEOPLE = 30;
const WEIGHTS = 10;
const STEPS = 300;
const ROUNDS = 12;

/**
 * Both costs are brought down to one piece before they are compared: 600 us for 30 people are 20
 * each, 300 us for 10 balls are 30 each, a ratio of 1.5.
 */
export function benchWeights(): Row[] {
  const game = trialGame();
  const crowd = Array.from(
    { length: PEOPLE },
    (_, n) => new TrialCreature(game, 0.8 * (n % 6), 0.8 * Math.floor(n / 6)),
  );
  const restraints = new Restraints(game);
  for (const person of crowd) person.update(H);
  // Only the first ten carry a ball, yet the people's time is spread over all thirty.
  for (const person of crowd.slice(0, WEIGHTS)) restraints.addWeight(person, P.ANK_L);
  const [people, weights] = perStep(
    () => {
      // Before each step of the bodies, so that they never settle into cheaper rest while being
      // measured.
      keepBusy({ creatures: crowd });
      for (const { rag } of crowd) rag.step(H);
    },
    () => restraints.step(H),
  );
  const person = people / PEOPLE;
  const weight = weights / WEIGHTS;
  return [
    { what: `one of ${PEOPLE} people who stand close together`, value: person, unit: 'us per substep' },
    { what: 'a ball at the foot of one of them', value: weight, unit: 'us per substep' },
    { what: 'weight / person', value: weight / person, unit: '(goal: below 2)' },
  ];
}

/** Microseconds for each kind of step. */
function perStep(...steps: (() => void)[]): number[] {
  // A single step is too short to time well, so a round is 300 of them: 6 ms a round is 20 us a
  // step. bestRounds lets the kinds take turns, and the results keep the order of the arguments.
  const rounds = steps.map((step) => () => {
    for (let n = 0; n < STEPS; n++) step();
  });
  return bestRounds(ROUNDS, ...rounds).map((ms) => (1000 * ms) / STEPS);
}
