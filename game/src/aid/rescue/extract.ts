// extract.ts: a crew gets its patient out of a car before anything else: the fire first, then the door or a window, then
// the body.

import { isPerson } from '../../body/human/person';
import type { EmsTeam } from '../crew/records';
import type { FirstAid } from '../first-aid';
import { atBus } from './bus';
import { atCar } from './car';
import { walksOut } from './overturned';
import { carOf, extEnd, isOnFire, liesInHeat } from './plan';
import { enter, handle, tell } from './progress';
import type { DoorPlan, ExtractionPlan, ExtractionStep } from './records';

const LONGEST = 40; // s, without the fire
const FIGHTS = 25; // s in all
const AFTER = 1.5; // s that they go on once it is out

/** Once a frame. False: the car burns on, and nobody can get near it. */
export function extract(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan, dt: number): boolean {
  const { patient } = team;
  const { car } = ext;
  ext.t += dt;
  ext.T += dt;
  const inside = isPerson(patient) && carOf(patient) === car ? patient : null;
  if (!inside) {
    if (walksOut(team, ext)) return true;
    if (!liesInHeat(car, patient)) {
      arrive(team);
      return true;
    }
  } else if (ext.T - ext.fireT > LONGEST) {
    car.forceOut(inside, ext.st);
    return true;
  }
  if (ext.step === 'fire') return fightFire(aid, team, ext, dt);
  if (!inside || (FROM_OUTSIDE.has(ext.step) && isOnFire(car))) {
    if (ext.fireT >= FIGHTS) return givesUp(aid, team, ext);
    ext.prev = ext.step;
    enter(ext, 'fire');
    tell(aid, team, ext, 'fa.ems.fire');
    return true;
  }
  if (car.spec.bus && !ext.lies && hasDoor(ext)) atBus(aid, team, ext, inside);
  else atCar(aid, team, ext, inside, dt);
  return true;
}

const hasDoor = (ext: ExtractionPlan): ext is DoorPlan => ext.st !== null;

const FROM_OUTSIDE: ReadonlySet<ExtractionStep> = new Set(['goto', 'access', 'door']);

/** On the ground, the treatment begins. */
function arrive(team: EmsTeam): void {
  extEnd(team);
  team.t = 0;
}

function fightFire(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan, dt: number): boolean {
  const [a] = team.medics;
  ext.fireT += dt;
  const fire = isOnFire(ext.car);
  if (fire && ext.fireT > FIGHTS) return givesUp(aid, team, ext);
  if (!fire && ext.t > AFTER) {
    a.job.act = null;
    enter(ext, ext.prev);
  } else handle(a, 'ext');
  return true;
}

/** Who steps up to a burning car burns, too. */
function givesUp(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan): false {
  tell(aid, team, ext, ext.car.batt?.run ? 'ff.batt' : 'ff.empty');
  extEnd(team);
  return false;
}
