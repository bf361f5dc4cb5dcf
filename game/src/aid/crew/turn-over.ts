// turn-over.ts: who lies on what must be treated is turned over: most fall on their faces.

import { rollOver } from '../../body/creature/roll-over';
import { chest, newChest } from '../body-points';
import type { EmsTeam } from './records';

/** How far up it looks, 1 straight up: from below the first they turn it, until it is past the second. */
const BREAST = [0.6, 0.9] as const;
const WOUND = [0.2, 0.6] as const; // of the trunk

const breast = newChest();

/** Each frame in which somebody of the crew kneels there. */
export function turnOver(team: EmsTeam): void {
  const { patient, medics } = team;
  const { def } = patient;
  if (def.kind !== 'human' || !medics.some(({ job }) => job.at)) return;
  const wound = medics.find(({ job: { at, act } }) => at && act?.w && def.regionOf(act.w.bone) === 'torso');
  const side = wound?.job.act?.normal ?? chest(patient, breast).fwd;
  const [least, enough] = wound ? WOUND : BREAST;
  team.turns = side.y < (team.turns ? enough : least);
  if (team.turns) rollOver(patient, side);
}
