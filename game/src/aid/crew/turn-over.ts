// turn-over.ts: who lies on what must be treated is turned over: most fall on their faces.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rollOver } from '../../body/creature/roll-over';
import { chest, newChest } from '../body-points';
import type { EmsTeam } from './records';

const STEP = 1 / 120; // s, of the body's own physics
/** How far up it looks, 1 straight up: from below the first they turn it, until it is past the second. */
const BREAST = [0.45, 0.9] as const;
const WOUND = [0.2, 0.6] as const; // of the trunk

const breast = newChest();
const way = new Vector3();
const speed = new Vector3();

/** Each frame in which somebody of the crew kneels there. */
export function turnOver(team: EmsTeam): void {
  const { patient, medics } = team;
  const { def } = patient;
  if (def.kind !== 'human' || !medics.some(({ job }) => job.at)) return;
  const wound = medics.find(({ job: { at, act } }) => at && act?.w && def.regionOf(act.w.bone) === 'torso');
  const side = wound?.job.act?.normal ?? chest(patient, breast).fwd;
  const [least, enough] = wound ? WOUND : BREAST;
  team.turns = side.y < (team.turns ? enough : least);
  if (team.turns && rollOver(patient, side)) foldArms(patient.rag, def);
}

const FOLDS = 1.5; // m/s
const over = new Vector3();

/** Over the breast, or he would come to lie on one. */
function foldArms(rag: Creature['rag'], { CHEST, CHEST_BONE, HANDS, MASS }: Creature['def']): void {
  over
    .fromArray(rag.frames, 16 * CHEST_BONE + 8)
    .normalize()
    .multiplyScalar(0.2)
    .add(way.fromArray(rag.x, 3 * CHEST));
  for (const [wrist, hand] of HANDS) {
    if (rag.detached[hand]) continue;
    for (const i of [wrist, hand]) {
      const o = 3 * i;
      way.fromArray(rag.x, o).sub(speed.fromArray(rag.px, o)).divideScalar(STEP);
      speed.fromArray(rag.x, o).sub(over).multiplyScalar(-6).clampLength(0, FOLDS);
      speed.sub(way).multiplyScalar(MASS[i]);
      rag.impulse(i, speed.x, speed.y, speed.z, STEP);
    }
  }
}
