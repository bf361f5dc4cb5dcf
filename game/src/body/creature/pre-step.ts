// pre-step.ts: what a body does before each physics substep.

import { S } from '../../core/settings';
import { euPreStep } from '../motion/fall-reflexes';
import { P } from '../skeleton/particles';
import type { Creature } from './creature';
import { turnByHands } from './roll-over';

const h = 1 / S.sim.physicsHz; // s

export function preStep(c: Creature): void {
  const { rag } = c;
  rag.held = c.grabbed;
  c._fallT += h;
  if (c.armor) c.armor.physT += h;
  if (rag.steady) return; // stands or walks on dry land, and nobody has to do with it
  // Contacts last one substep: a look per frame would miss most bounces and rolls.
  if (c.exitGraceT <= c.time) c._scrape(h);
  if (c.eu) euPreStep(c);
  if (c._spreadOn) c._legSpread();
  if (c._rollOn) rollOver(c);
  if (c._turning && c._turning.left > 0) turnByHands(c, c._turning);
  const swims = c.inWater && !c.ride && !c.inCab?.spec.car; // a car lets people out, in a bus they swim to a door
  if (swims || c.swimmer.style === 'climb') c.swimmer.apply();
}

/** A pure torque about the long axis. Only human corpses set it. */
function rollOver({ rag, _rollF: f }: Creature): void {
  rag.force(P.SHO_L, f[0], f[1], f[2]);
  rag.force(P.SHO_R, -f[0], -f[1], -f[2]);
}
