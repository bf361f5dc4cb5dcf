// trial.ts: a crew's visit as a player sees it. For scenes: import it once the game is open.

import type { Creature } from '../../body/creature/creature';
import { gapTo } from '../../body/mind/beside-body';
import { flat } from '../../core/maths';
import type { Game } from '../../game';
import { startTeam } from './team';

interface Scene {
  readonly game: Game;
  until(isSo: () => boolean, most?: number): boolean;
}

export interface Visit {
  end: 'treated' | 'carried off' | 'in vain';
  crowded: boolean; // one stood in the other or in the patient, for longer than a moment
  left: boolean; // by the exit
}

const LOOKS = 0.1; // s, of a scene
const MOMENT = 0.7; // s
const SAME_PLACE = 0.3; // m between two pairs of hips
const DEEP = 0.05; // m
const AT_EXIT = 2; // m

/** Calls a crew, and plays on until it is gone. */
export function visit({ game, until }: Scene, patient: Creature): Visit {
  const { firstAid } = game;
  startTeam(firstAid, patient);
  const [team] = firstAid.teams;
  const seen: Visit = { end: 'in vain', crowded: false, left: false };
  if (!team) return seen;
  const [a, b] = team.medics.map(({ h }) => h);
  let inEach = 0; // s
  let inHim = 0;
  until(() => {
    if (!firstAid.teams.includes(team)) return true;
    const { phase, exit } = team;
    if (flat(a.pelvis.x - b.pelvis.x, a.pelvis.z - b.pelvis.z) < SAME_PLACE) inEach += LOOKS;
    if (phase === 'carry') seen.end = 'carried off';
    else if (phase === 'leave') seen.end = patient.phys.bleedRate < 0.25 ? 'treated' : 'in vain';
    else if (game.creatures.includes(patient)) {
      for (const { pelvis } of [a, b]) if (gapTo(patient, pelvis) < -DEEP) inHim += LOOKS;
    }
    seen.left = [a, b].every(({ loco: { root } }) => flat(root.x - exit.x, root.z - exit.z) < AT_EXIT);
    return false;
  }, 90);
  seen.crowded = Math.max(inEach, inHim) > MOMENT;
  return seen;
}
