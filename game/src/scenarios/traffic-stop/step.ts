// step.ts: one frame of a stop.

import { fightRules } from './attack';
import { fleeCarTick } from './getaway';
import { incidentRules } from './incident';
import { chaseRules } from './on-foot';
import { ROUTINE, type Stage } from './records';
import { RULES as QUIET } from './routine';
import { drawScreen } from './screen';
import type { TrafficStop } from './stop';
import { moveWindow, reachOut } from './window';

type Rule = (stop: TrafficStop, dt: number) => void;

/** What moves each stage on. In those that are missing the player acts, or somebody speaks. */
const RULES: Partial<Record<Stage, Rule>> = {
  ...QUIET,
  fight: fightRules,
  incident: incidentRules,
  chase: chaseRules,
  flee: fleeCarTick,
};

/** dt: s of world time. */
export function step(stop: TrafficStop, dt: number): void {
  stop.life?.update(dt);
  stop.panicT = Math.max(0, stop.panicT - dt);
  runDelayed(stop);
  if (stop.ended) return;
  moveWindow(stop, dt);
  reachOut(stop, dt);
  stop._watch(dt);
  if (stop.ended) return;
  stop.car.lockDoors = !stop.trig && ROUTINE.has(stop.stage);
  drawScreen(stop);
  stop._backupTick(dt);
  RULES[stop.stage]?.(stop, dt);
}

function runDelayed(stop: TrafficStop): void {
  const { later, game } = stop;
  for (let i = 0; i < later.length && !stop.ended; ) {
    if (later[i].at > game.simTime) i++;
    else later.splice(i, 1)[0].fn();
  }
}
