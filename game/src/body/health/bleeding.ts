// bleeding.ts: the flow from every open wound, the clots that slow it, and what burns weep.

import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import { NORMAL_PRESSURE } from './circulation';
import type { Injury, Physiology, Step } from './physiology';

const SEEPS_OUT = 0.06; // share of an inner bleed that finds its way out of the wound
const CAROTID_SHARE = 0.72; // of the brain's supply, lost through one cut carotid
const OOZE = 0.06; // share of a wound's flow that gravity alone keeps up once the heart stands still
const OOZE_TIME = 200; // s in which that fades to a third
// Burnt skin weeps 4 ml a day for each kg and percent of the body.
const BURN_LOSS = (4 * 100) / 86400; // ml/s per kg, all skin burnt

const SELDOM = 0.1; // s

/** Wounds close slowly, and a fight leaves people with dozens: in between, all bleed on as they did. */
export function bleed(p: Physiology, { dt }: Step): void {
  p._flowT += dt;
  if (p._flowT >= SELDOM || p._flowing !== p.injuries.length) {
    sumUp(p, p._flowT);
    p._flowT = 0;
    p._flowing = p.injuries.length;
  }
  p.blood = Math.max(0, p.blood - p.bleedRate * dt);
}

/** What all wounds of the body have in common. Handed to each of them, these numbers would be garbage. */
const shared = {
  pressure: FRACTION, // share of the normal one
  thickening: FRACTION, // by which a clot grows
  ooze: FRACTION, // share of a wound's flow that needs no heart
  txa: FRACTION,
};

/** What flows from every wound, and what cut carotids take from the brain, after dt seconds more. */
function sumUp(p: Physiology, dt: number): void {
  const pressure = Math.max(0, p.map / NORMAL_PRESSURE);
  shared.pressure = pressure;
  shared.thickening = dt * (1.4 - 0.6 * pressure) * S.physio.clotRate * (1 + 6 * p.txa); // low pressure spares a clot
  shared.ooze = p.cardiacArrest ? OOZE * Math.exp(-p.arrestT / OOZE_TIME) : 0;
  shared.txa = p.txa;
  let total = 0;
  let outside = 0;
  let airway = 0;
  let steal = 0;

  for (let i = 0; i < p.injuries.length; i++) {
    const injury = p.injuries[i];
    if (injury.bleed <= 0) continue;
    if (injury.carotid) steal += CAROTID_SHARE * (1 - injury.clot) * (1 - injury.dress);
    closeUp(injury);
    flow(injury);
    const { rate } = injury;
    total += rate;
    outside += injury.internal ? SEEPS_OUT * rate : rate;
    if (injury.pneumo || injury.intoAirway) airway += rate;
  }

  total += (0.4 * p.burn2 + p.burn3) * BURN_LOSS * p.mass;
  if (S.debug.godMode) {
    total = 0;
    outside = 0;
  }
  p.bleedRate = total;
  p.externalRate = outside;
  p.airBleed = airway;
  p._steal = steal;
}

/** Pressed on, a wound clots faster. The pulse of an artery never lets it close for good. */
function closeUp(injury: Injury): void {
  const most = injury.type === 'artery' ? 0.97 : 0.97 + 0.025 * shared.txa;
  injury.clot = Math.min(most, injury.clot + shared.thickening * clotSpeed(injury) * (1 + 3 * injury.dress));
}

function clotSpeed({ type }: Injury): number {
  if (type === 'artery') return 0.08;
  return type === 'organ' || type === 'rupture' ? 0.3 : 1;
}

/** The blood pressure drops to its root behind an artery. */
function flow(injury: Injury): void {
  const { type, bleed, clot, dress, internal } = injury;
  const { pressure, ooze } = shared;
  const rate = bleed * (1 - clot) * (type === 'artery' ? pressure : Math.sqrt(pressure)) * (1 - dress);
  injury.rate = internal ? rate : Math.max(rate, bleed * ooze * (1 - 0.5 * clot));
}
