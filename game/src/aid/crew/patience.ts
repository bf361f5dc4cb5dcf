// patience.ts: how long a crew tries to get to its patient.

import { Vector3 } from 'three';
import { isCutOff, isOverhead, leadsTo } from './reach';
import type { EmsTeam } from './records';
import { workingSpot } from './spots';

const WAITS = 12; // s without any way to the patient,
const WAITS_ON = 25; // and once they have begun: who fell into the water may climb out
const TRIES = 45; // s on a way that leads there, and yet nobody arrives

/** Each frame. True once the crew can't get to its patient. */
export function isOutOfReach(team: EmsTeam, dt: number): boolean {
  const { patient, medics, phase } = team;
  const cutOff = isCutOff(patient);
  if (cutOff) for (const { job } of medics) job.at = false;
  if (medics.some(({ job }) => job.at)) team.lostT = team.awayT = 0;
  else {
    team.awayT += dt;
    team.lostT = !cutOff && !isOverhead(patient) && anyWay(team) ? 0 : team.lostT + dt;
  }
  return team.lostT > (cutOff && phase !== 'approach' ? WAITS_ON : WAITS) || team.awayT > TRIES;
}

const spot = new Vector3();

function anyWay(team: EmsTeam): boolean {
  const { patient, medics } = team;
  const { game, world, rag } = patient;
  return medics.some((medic) => {
    workingSpot(team, medic, spot);
    spot.y = world.groundAt(spot.x, spot.z, rag.x[1] + 0.3);
    return leadsTo(game, medic.h.loco.root, spot);
  });
}
