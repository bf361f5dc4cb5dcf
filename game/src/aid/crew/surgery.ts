// surgery.ts: when bleeding inside goes on, it is stopped right there: an incision, clamps, a chest tube if need be.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf, rootOf } from '../../body/creature/points';
import type { Injury } from '../../body/health/physiology';
import { chance } from '../../core/random';
import type { EmsTeam, MedicAction } from './records';

const AIRWAY: ReadonlySet<string> = new Set(['a.trachea', 'a.lungs_blast']);
const INNER: ReadonlySet<string> = new Set(['organ', 'rupture']);

const intoAirway = ({ pneumo, key }: Injury): boolean => Boolean(pneumo) || AIRWAY.has(key);

/** What to operate on; null when nothing bleeds enough. The pelvis is left to its binder. */
export function surgTarget({ phys }: Creature): Injury | null {
  const coughs = phys.airBleed > 0.02;
  let most = coughs ? 0 : 0.06;
  let choice: Injury | null = null;
  for (const injury of phys.injuries) {
    if (injury.ligated || injury.bleed <= 0 || injury.key === 'a.pelvis' || !INNER.has(injury.type)) continue;
    const airway = intoAirway(injury);
    if (!injury.internal && !airway) continue;
    if (injury.rate <= most && !(coughs && airway && !choice)) continue;
    choice = injury;
    most = injury.rate;
  }
  return choice;
}

const axis = new Vector3();

/** Each frame that the surgeon kneels there. True in the one in which the incision is made. */
export function operate({ patient }: EmsTeam, act: MedicAction, dt: number): boolean {
  const { phys, game } = patient;
  phys.sedation = Math.max(0.5, phys.sedation);
  act.depth = 0.9 + 0.5 * Math.sin(5.3 * act.t) + 0.3 * Math.sin(11.7 * act.t);
  if (act.cutW) {
    if (act.point && chance(0.8 * dt)) {
      game.blood.spray(act.point, act.normal, 3, 0.2, 0.7, 0.5, 0.0015, 0.003, 0.2);
    }
    return false;
  }
  if (act.t <= 1 || !act.point) return false;
  cut(patient, act, act.point);
  return true;
}

function cut(c: Creature, act: MedicAction, p: Vector3): void {
  const { phys } = c;
  const n = act.normal;
  rootOf(c, axis).negate();
  axis.add(headOf(c, new Vector3()));
  axis.addScaledVector(n, -axis.dot(n)).normalize();
  const bone = act.bone === -1 ? c.nearestBone(p.x, p.y, p.z) : act.bone;
  const short = Boolean(act.inj?.pneumo) || act.inj?.key === 'a.heart';
  act.cutW = c.gash(bone, p.x, p.y, p.z, n.x, n.y, n.z, axis, short ? 0.07 : 0.09, 0.014);
  act.cutInj = phys.addBleed('tissue', 'a.incision', 0.6, false, act.cutW, 0);
  c.marks.dirty = true;
  c.game.audio.scrape(p);
}

export function tieOff(injury: Injury): void {
  injury.ligated = true;
  injury.clot = 1;
  injury.bleed = injury.rate = 0;
}

/** Ties off everything that bleeds inside. Returns whether a lung was helped, too. */
export function closeUp(c: Creature, act: MedicAction): boolean {
  const { phys, _pneumo: lungs } = c;
  let tube = lungs.length > 0;
  for (const injury of phys.injuries) {
    if (!INNER.has(injury.type) || injury.key === 'a.pelvis' || injury.bleed <= 0) continue;
    if (injury.pneumo) tube = true;
    tieOff(injury);
  }
  for (const lung of lungs) phys[lung] = Math.max(0.75, phys[lung]);
  lungs.length = 0;
  phys.airway = Math.max(0.6, phys.airway);
  if (act.cutW) {
    act.cutW.dressed = 'gauze';
    act.cutW.soak = 0;
  }
  if (act.cutInj) act.cutInj.dress = 1;
  c.marks.dirty = true;
  phys.pain *= 0.6;
  return tube;
}
