// phases.ts: what a crew of paramedics does one after the other, from the first look to the way back.

import { Vector3 } from 'three';
import type { Animal } from '../../body/animal/animal';
import type { Creature } from '../../body/creature/creature';
import { chestOf, rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isAnimal, isPerson } from '../../body/human/person';
import { gapTo } from '../../body/mind/beside-body';
import { flat } from '../../core/maths';
import { compress } from '../compressions';
import { detachAed } from '../defibrillator';
import type { FirstAid } from '../first-aid';
import { extract } from '../rescue/extract';
import { carOf, extEnd } from '../rescue/plan';
import { moveArmsAside } from './arms-aside';
import { aimHands, followAction } from './hand-points';
import { drawInland, isAtEdge, walkInland } from './inland';
import { isOutOfReach } from './patience';
import { isCutOff } from './reach';
import {
  type ActionName,
  action,
  type EmsTeam,
  isAble,
  type Medic,
  type MedicAction,
  type Phase,
} from './records';
import { bagUp, between, collect, zip } from './remains';
import { operate, tieOff } from './surgery';
import { endTeam } from './team';
import { finish } from './treatments';
import { plan, severedPiece } from './triage';
import { turnOver } from './turn-over';

type Step = (aid: FirstAid, team: EmsTeam, dt: number) => void;

export function stepTeam(aid: FirstAid, team: EmsTeam, dt: number): void {
  team.t += dt;
  const present = aid.game.creatures.includes(team.patient);
  const gone = !present && team.phase !== 'carry' && team.phase !== 'leave';
  if (gone) {
    extEnd(team);
    enter(team, 'leave');
  }
  for (const medic of team.medics) watchOver(medic, dt);
  if (present) calm(team);
  // Somebody else has brought the pulse back, or it was never gone
  if (present && !team.patient.phys.cardiacArrest && HOPELESS.has(team.phase)) enter(team, 'treat');
  const inCar = team.ext && !team.ext.done && !isCutOff(team.patient);
  if (present && BESIDE.has(team.phase) && !inCar && isOutOfReach(team, dt)) {
    aid.answer('fa.ems.unreachable');
    extEnd(team);
    enter(team, 'leave');
  }
  if (present) {
    if (team.medics.some(({ job }) => job.at)) {
      untie(team);
      if (!inCar) drawInland(team.patient);
    }
    reach(team);
    moveArmsAside(team);
  }
  PHASES[team.phase](aid, team, dt);
}

const BESIDE: ReadonlySet<Phase> = new Set(['approach', 'assess', 'treat', 'photo', 'limbs', 'bag']);

/** Who isn't driven by the own job has left the place: fallen, locked, or led by the player. */
function watchOver(medic: Medic, dt: number): void {
  const { job } = medic;
  job.outT = job.driven ? 0 : job.outT + dt;
  if (job.outT > LAPSE) job.at = false;
  job.driven = false;
  if (!isAble(medic)) job.act = null; // the other one takes it over
}

const LAPSE = 0.1; // s

/** Whoever hangs or is tied comes down first. */
function untie({ patient }: EmsTeam): void {
  const { ropes } = patient.game;
  if (ropes && ropes.list.length > 0) ropes.forget(patient);
}

const HOPELESS: ReadonlySet<Phase> = new Set(['photo', 'limbs', 'bag']);
const ALARMED: ReadonlySet<string> = new Set(['crawl', 'drag', 'flee', 'roll', 'getup']);

function enter(team: EmsTeam, phase: Phase): void {
  team.phase = phase;
  team.t = 0;
  for (const { job } of team.medics) job.act = null;
}

const WORKS: ReadonlySet<Phase> = new Set(['assess', 'treat', 'bag']);

/** Hands stay where they work while the body moves, and nobody works under it. */
function reach(team: EmsTeam): void {
  if (!WORKS.has(team.phase)) return;
  turnOver(team);
  for (const { job } of team.medics) if (job.act) followAction(team.patient, job.act);
}

/** Help is there: nobody crawls away from it. */
function calm({ patient, medics, phase, ext }: EmsTeam): void {
  const { brain, rag } = patient;
  if (!brain || phase === 'leave' || phase === 'carry' || isCutOff(patient)) return;
  if (ext?.step === 'fire' && !ext.done && !carOf(patient)) return; // but from the fire
  const { root } = medics[0].h.loco;
  if (phase === 'approach' && flat(root.x - rag.x[0], root.z - rag.x[2]) >= 8) return;
  brain.fear = Math.min(0.1, brain.fear ?? 0);
  if ('knowsThreat' in brain) brain.knowsThreat = false;
  const rises = isPerson(patient) && patient._ex; // from the sill of a door
  if (!rises && !isAtEdge(patient)) stayDown(patient);
  if ((isPerson(patient) || isAnimal(patient)) && !patient.possessed) standStill(patient);
}

const HELD = 0.2; // s
const SETTLED = 1; // s on the ground, from which no animal tries to rise

/** Or they would try to get up every few seconds, and twitch under the medics' hands. */
function stayDown(patient: Creature): void {
  if (ALARMED.has(patient.state)) patient.setState('fallen');
  if (isPerson(patient)) patient.holdDown = Math.max(patient.holdDown ?? 0, patient.time + HELD);
  else if (patient.state === 'fallen') patient.stateT = Math.min(patient.stateT, SETTLED);
}

/** Who still stands waits for them, and looks for no chair. */
function standStill(c: Human | Animal): void {
  const { brain } = c;
  if (c.state === 'tochair') c.setState('calm');
  if (walkInland(c)) return;
  brain.hasDest = false;
  brain.idle = Math.max(1, brain.idle);
}

/** Takes up something, unless that is what the medic does already. */
function take(
  team: EmsTeam,
  { h, job }: Medic,
  name: ActionName,
  dur?: number,
  more?: Partial<MedicAction>,
): MedicAction {
  if (job.act?.name === name) return job.act;
  const act = action(name, dur, more, new Vector3(0, 1, 0));
  aimHands(team.patient, act, h);
  job.act = act;
  return act;
}

const allThere = ({ medics }: EmsTeam): boolean => medics.every(({ job }) => job.at);

/** A phase's time stands still until one of them is at the patient's side. */
function waitFor(team: EmsTeam, medics: readonly Medic[], dt: number): void {
  if (!medics.some(({ job }) => job.at)) team.t -= dt;
}

const PHASES: Record<Phase, Step> = {
  approach(aid, team, dt) {
    if (team.ext && !team.ext.done) {
      if (!extract(aid, team, team.ext, dt)) enter(team, 'leave');
      return;
    }
    if (allThere(team) || team.t > 12) enter(team, 'assess');
  },
  assess(aid, team, dt) {
    const [a, b] = team.medics;
    take(team, a, 'pulse');
    take(team, b, 'vitals');
    waitFor(team, [a, b], dt);
    if (team.t <= 3) return;
    const { cardiacArrest, revivable } = team.patient.phys;
    if (cardiacArrest && !revivable) {
      aid.say(team, 'fa.ems.dead');
      enter(team, 'photo');
      return;
    }
    aid.say(team, cardiacArrest ? 'fa.ems.arrest' : 'fa.ems.treat');
    team.treatT = 0;
    enter(team, 'treat');
  },
  treat(aid, team, dt) {
    const { phys } = team.patient;
    team.treatT += dt;
    if (team.did.has('iv') && phys.vf < 0.88) {
      phys.blood = Math.min(0.88 * phys.volume, phys.blood + 15 * dt);
    }
    if (phys.cardiacArrest) resuscitate(aid, team, dt);
    else stabilise(aid, team, dt);
  },
  photo(aid, team, dt) {
    const [a, b] = team.medics;
    // In a corner there may be room for one alone
    const by = a.job.at && (a.job.act?.name === 'photo' || !b.job.at) ? a : b;
    take(team, by, 'photo');
    waitFor(team, [by], dt);
    if (team.t > 1.2 && !team.flashed) {
      team.flashed = true;
      aid.game.effects?.photo(chestOf(team.patient, at));
      aid.game.audio.click();
    }
    if (team.t <= 2.5) return;
    const more = severedPiece(team) > 0;
    enter(team, more ? 'limbs' : 'bag');
    if (!more) zip(aid, team);
  },
  limbs(aid, team, dt) {
    const [, b] = team.medics;
    if (b.job.act && b.job.act.t >= b.job.act.dur) b.job.act = null;
    if (!b.job.act) {
      const d = severedPiece(team);
      if (d) take(team, b, 'limb', 5, { d });
      else {
        enter(team, 'bag');
        zip(aid, team);
        return;
      }
    }
    const { act } = b.job;
    if (act && b.job.at) {
      act.t += dt;
      collect(aid, team, b, act);
    }
    if (team.t > 20) enter(team, 'bag');
  },
  bag(aid, team, dt) {
    const [a, b] = team.medics;
    const { patient } = team;
    take(team, a, 'bag');
    take(team, b, 'bag', undefined, { point: rootOf(patient, at).clone() });
    waitFor(team, [a, b], dt);
    if (team.t <= 3.5) return;
    team.bag = bagUp(aid, patient);
    enter(team, 'carry');
  },
  carry(aid, team) {
    const [a, b] = team.medics;
    if (team.bag) between(team.bag, a, b);
    if (team.t > 20 || areGone(team)) endTeam(aid, team);
  },
  leave(aid, team) {
    for (const { h } of team.medics) {
      if (h.rag.tends && gapTo(team.patient, h.loco.root) > OFF) h.rag.tends = null; // and they touch each other again
    }
    if (team.t > 14 || areGone(team)) endTeam(aid, team);
  },
};

const OFF = 0.5; // m from the patient

const AT_EXIT = 1.5; // m

/** Both: some maps say where crews go off to, and that is behind a door. */
const areGone = ({ exit, medics }: EmsTeam): boolean =>
  medics.every(({ h: { loco } }) => flat(loco.root.x - exit.x, loco.root.z - exit.z) < AT_EXIT);

const at = new Vector3();

const GIVES_UP = 240; // s of treatment

// ---- a heart that stands still

const READY: ReadonlySet<ActionName> = new Set(['bvm', 'vitals', 'dress']);

/** One presses, the other does everything else. */
function resuscitate(aid: FirstAid, team: EmsTeam, dt: number): void {
  const { patient, did } = team;
  const { phys } = patient;
  const [a, b] = isAble(team.medics[0]) ? team.medics : [...team.medics].reverse();
  const presses = take(team, a, 'cpr');
  if (a.job.at) {
    presses.depth = compress(patient, dt, a.job);
  }
  team.epiT += dt;
  work(aid, team, b, dt);
  if (!b.job.act || READY.has(b.job.act.name)) {
    if (!aid.devices.some(({ h }) => h === patient)) take(team, b, 'aed', 3);
    else if (!did.has('iv')) take(team, b, 'iv', 4);
    else if (team.epiT > 30) take(team, b, 'epi', 2);
    else take(team, b, 'bvm');
  }
  if (b.job.act?.name === 'bvm' && b.job.at) {
    phys.oxygen = 1;
    phys.cpr = Math.max(1, phys.cpr);
  }
  if (phys.revivable && team.treatT <= GIVES_UP) return;
  aid.say(team, 'fa.ems.lost');
  enter(team, 'photo');
}

/** An action's time runs only at the spot; its effect comes at the end. */
function work(aid: FirstAid, team: EmsTeam, { job }: Medic, dt: number): void {
  const { act } = job;
  if (!act) return;
  if (job.at) act.t += dt;
  if (act.t < act.dur) return;
  job.act = null;
  finish(aid, team, act);
}

// ---- a heart that beats

const ARREST: ReadonlySet<ActionName> = new Set(['cpr', 'bvm']);

function stabilise(aid: FirstAid, team: EmsTeam, dt: number): void {
  const { patient } = team;
  const able = team.medics.filter(isAble);
  for (const medic of able) {
    const { job } = medic;
    if (job.act && ARREST.has(job.act.name)) job.act = null;
    work(aid, team, medic, dt);
    if (!job.act) {
      job.act = plan(team, medic);
      aimHands(patient, job.act, medic.h);
    }
    const { act } = job;
    if (!job.at) {
      act.wayT += dt;
      if (!act.idle && act.wayT > SEARCHES) leaveIt(team, medic, act);
      continue;
    }
    if (act.name === 'surgery' && operate(team, act, dt)) aid.say(team, 'fa.do.surgStart');
    if (act.name === 'limb' || act.name === 'stow') collect(aid, team, medic, act);
  }
  const idle = able.every(({ job }) => job.act?.idle);
  const there = able.some(({ job }) => job.at);
  if (!idle) team.idleT = 0;
  else if (there) team.idleT += dt; // it waits while both follow somebody who writhes
  const { bleedRate, vf, apneaT, cardiacArrest } = patient.phys;
  const lives = apneaT < BREATHLESS && !cardiacArrest;
  const steady = bleedRate < 0.25 && vf > 0.75;
  const done = lives && idle && there && team.treatT > 8 && (steady || team.idleT > 6);
  // Whoever lies where only one of the two can kneel would keep them for good
  if (done || team.treatT > GIVES_UP) handOver(aid, team, lives);
}

const SEARCHES = 15; // s: a limb may lie on a roof, and beside a body in a corner there is room for one alone
const BREATHLESS = 4; // s without a breath

/** Who gets nowhere leaves a limb where it is, and anything else to the other one. */
function leaveIt(team: EmsTeam, medic: Medic, { name, d }: MedicAction): void {
  medic.job.act = null;
  if (name === 'limb') team.left.add(d);
  else take(team, medic, 'vitals', 3, { idle: true });
}

function handOver(aid: FirstAid, team: EmsTeam, stable: boolean): void {
  const { phys, brain } = team.patient;
  for (const injury of phys.injuries) {
    if (injury.bleed <= 0) continue;
    if (!injury.internal) injury.dress = 1;
    else if (injury.type === 'artery') tieOff(injury);
    else injury.clot = Math.max(0.99, injury.clot);
  }
  phys.pain *= 0.5;
  if (brain) brain.fear = 0;
  for (const device of aid.devices) if (device.owner === team) detachAed(device);
  if (stable) aid.say(team, 'fa.ems.stable');
  enter(team, 'leave');
}
