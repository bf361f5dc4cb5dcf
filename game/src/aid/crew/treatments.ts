// treatments.ts: what each thing that paramedics do does to the patient once it is done.

import type { Creature } from '../../body/creature/creature';
import { placeAed } from '../defibrillator';
import type { FirstAid } from '../first-aid';
import { ivLine, oxygenMask } from '../props/attached';
import type { ActionName, EmsTeam, MedicAction } from './records';
import { closeUp } from './surgery';

type Treatment = (aid: FirstAid, team: EmsTeam, act: MedicAction) => void;

/** With what they say and how it sounds. */
const TREATMENTS: Partial<Record<ActionName, { do: Treatment; line?: string; sound?: string }>> = {
  tourniquet: {
    do: (aid, { patient }, { w }) => {
      if (w) aid.tourniquet(patient, w);
    },
    line: 'fa.do.tourniquet',
  },
  dress: {
    do: (aid, { patient }, { w }) => {
      if (w) aid.dress(patient, w);
    },
  },
  o2: {
    do: (aid, { patient }) => {
      patient.phys.oxygen = 1;
      once(aid, patient, 'mask', () => oxygenMask(patient));
    },
    line: 'fa.do.o2',
    sound: 'o2',
  },
  txa: {
    do: (_aid, team) => {
      team.patient.phys.giveTXA();
      team.txaT = team.treatT;
    },
    line: 'fa.do.txa',
    sound: 'syringe',
  },
  anesth: {
    do: (_aid, { patient, did }) => {
      patient.phys.giveSedative();
      patient.phys.giveAnalgesic();
      patient.phys.conscious = Math.min(0.2, patient.phys.conscious);
      did.add('sedate');
    },
    line: 'fa.do.anesth',
    sound: 'syringe',
  },
  surgery: {
    do: (aid, team, act) => {
      team.did.add('surgeryDone');
      aid.say(team, closeUp(team.patient, act) ? 'fa.do.chest' : 'fa.do.surgery');
    },
  },
  iv: {
    do: (aid, { patient }, { point }) => {
      if (point) once(aid, patient, 'iv', () => ivLine(patient, point));
    },
    line: 'fa.do.iv',
    sound: 'syringe',
  },
  pain: { do: (_aid, { patient }) => patient.phys.giveAnalgesic(), line: 'fa.do.pain', sound: 'syringe' },
  sedate: { do: (_aid, { patient }) => patient.phys.giveSedative(), line: 'fa.do.sedate', sound: 'syringe' },
  binder: {
    do: (_aid, { patient }) => {
      for (const injury of patient.phys.injuries) {
        if (!injury.internal || injury.bleed <= 0) continue;
        injury.clot = Math.max(0.9, injury.clot);
        injury.bleed *= 0.35;
      }
    },
    line: 'fa.do.binder',
    sound: 'velcro',
  },
  splint: {
    do: (_aid, { patient: { phys }, splinted }, { li }) => {
      splinted.add(li);
      phys.painBase *= 0.8;
      phys.pain *= 0.8;
    },
    line: 'fa.do.splint',
    sound: 'velcro',
  },
  epi: {
    do: (_aid, team) => {
      team.patient.phys.epi = 1;
      team.epiT = 0;
    },
    line: 'fa.do.epi',
    sound: 'syringe',
  },
  aed: { do: (aid, team) => placeAed(aid, team.patient, team) },
};

export function finish(aid: FirstAid, team: EmsTeam, act: MedicAction): void {
  const treatment = TREATMENTS[act.name];
  if (!treatment) return;
  treatment.do(aid, team, act);
  if (act.name !== 'tourniquet' && act.name !== 'dress') team.did.add(act.name);
  if (treatment.line) aid.say(team, treatment.line, 3);
  if (treatment.sound) aid.game.audio.med(treatment.sound, act.point ?? undefined);
}

/** A second crew finds the line in its place. */
function once(aid: FirstAid, c: Creature, what: string, make: () => ReturnType<typeof ivLine>): void {
  if (aid.tqs.some((follower) => follower.h === c && follower.what === what)) return;
  aid.tqs.push({ ...make(), what });
}
