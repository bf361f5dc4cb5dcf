// progress.ts: how a crew goes from one step to the next: what it says, and what the hands take up.

import { Vector3 } from 'three';
import { type ActionName, action, type EmsTeam, type Medic, type MedicAction } from '../crew/records';
import type { FirstAid } from '../first-aid';
import type { ExtractionPlan, ExtractionStep } from './records';

export function enter(ext: ExtractionPlan, step: ExtractionStep): void {
  ext.step = step;
  ext.t = 0;
}

/** Once: the same line is not said twice in a row. */
export function tell(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan, line: string): void {
  if (ext.said === line) return;
  ext.said = line;
  aid.say(team, line);
}

const ONE_HAND: ReadonlySet<ActionName> = new Set(['door', 'punch']);
const UP = new Vector3(0, 1, 0);

/** Works on at `point`, in the world. Without one the hands have their own way. */
export function handle(
  { job }: Medic,
  name: ActionName,
  point: Vector3 | null = null,
  normal = UP,
): MedicAction {
  if (job.act?.name !== name) {
    job.act = action(name, undefined, { oneHand: ONE_HAND.has(name), point: point?.clone() }, normal.clone());
  }
  const { act } = job;
  if (point) act.point?.copy(point);
  act.normal.copy(normal);
  return act;
}
