// step-world.ts: the world moves on: heavy work that was put off, minds and muscles, then physics in fixed
// substeps, then the new shape of every body. Nothing of it happens while world time stands still.

import type { Creature } from '../body/creature/creature';
import { catchUp } from '../body/creature/post-physics';
import { newBallisticsFrame } from '../body/health/posed-skin';
import { collideCreatures } from '../body/ragdoll/creature-contacts';
import { collideCars } from '../cars/driving/collisions';
import { countQueued, timeForQueue } from '../core/frame-time';
import { S } from '../core/settings';
import type { Game } from '../game';
import { applyWristPulls } from '../police/wrists';
import type { MachinePort } from '../ports';
import { attempt, type Part } from './frame-parts';
import type { FrameState } from './frame-state';

export const WORLD: readonly Part[] = [
  stepAid,
  whileTimeRuns(doQueuedWork),
  whileTimeRuns(updateCreatures),
  whileTimeRuns(hunt),
  whileTimeRuns(physics),
  whileTimeRuns(postCreatures),
  showWhoIsMet,
  whileTimeRuns(updateGrips),
];

const SUBSTEP: readonly ((game: Game, h: number) => void)[] = [
  rememberPoses,
  pullBodies,
  moveMachines,
  moveCars,
  moveRigs,
  moveBodies,
  holdBodies,
  touchOthers,
];

const H = 1 / S.sim.physicsHz; // s of a substep

function whileTimeRuns(part: Part): Part {
  return (game, f) => {
    if (f.simDt > 0) part(game, f);
  };
}

function stepAid({ firstAid, ext }: Game, { simDt }: FrameState): void {
  firstAid?.step(simDt);
  ext?.step(simDt);
}

/** At least one job, so that the queue empties however long a single one takes. */
function doQueuedWork({ later }: Game): void {
  if (later.length === 0) return;
  const start = performance.now();
  const time = timeForQueue();
  let gone = 0; // ms
  while (gone < time) {
    const job = later.shift(); // before it runs: one that fails must not come back
    if (!job) break;
    attempt(job, undefined, undefined);
    gone = performance.now() - start;
    if (job.alone || later[0]?.alone) break;
  }
  countQueued(gone);
}

// The time goes to each of them as it came, as an argument: read of a record, the engine would allocate it for each anew.

function updateCreatures({ creatures }: Game, { simDt }: FrameState): void {
  attempt(updateAll, creatures, simDt);
}

function updateAll(creatures: readonly Creature[], dt: number): void {
  for (let i = 0; i < creatures.length; i++) attempt(updateCreature, creatures[i], dt);
}

function hunt({ shark }: Game, { simDt }: FrameState): void {
  shark?.update(simDt);
}

function physics(game: Game, f: FrameState): void {
  const start = performance.now();
  f.acc += f.simDt;
  let n = 0;
  for (; f.acc >= H && n < S.sim.maxSubsteps; n++) {
    for (let i = 0; i < SUBSTEP.length; i++) attempt(SUBSTEP[i], game, H);
    f.acc -= H;
  }
  if (n === S.sim.maxSubsteps) f.acc = 0; // what a slow machine can't do is dropped, not owed
  game.physMs += (performance.now() - start - game.physMs) * 0.1;
  game.physAlpha = Math.min(1, f.acc / H);
}

function postCreatures({ creatures }: Game, { simDt }: FrameState): void {
  attempt(postAll, creatures, simDt);
  newBallisticsFrame(); // bullets fly next, and a mind or queued work may have traced somebody before he moved
}

function postAll(creatures: readonly Creature[], dt: number): void {
  for (let i = 0; i < creatures.length; i++) attempt(postCreature, creatures[i], dt);
}

/** The player goes about in a frozen world, too. */
function showWhoIsMet({ creatures, world }: Game, { simDt }: FrameState): void {
  if (simDt > 0) return;
  world.movers.sync(); // somebody may have set a door right, or put a car there
  for (const c of creatures) if (c._behind && !c.unseen) attempt(catchUp, c, undefined);
}

function updateGrips({ grips }: Game, { simDt }: FrameState): void {
  grips.update(simDt);
}

// ---- one substep of h seconds

/** Before anything moves a body: passengers are drawn between the same two moments as their vehicle. */
function rememberPoses({ creatures, ropes }: Game): void {
  for (let i = 0; i < creatures.length; i++) creatures[i].rag.x0.set(creatures[i].rag.x);
  ropes?.snap();
}

function pullBodies(game: Game, h: number): void {
  game.drag?.apply();
  game.factions.applyDrags();
  applyWristPulls(game.creatures);
  game.shark?.step();
  game.onSubstep?.(h);
}

function moveMachines({ machines }: Game, h: number): void {
  for (let i = 0; i < machines.length; i++) attempt(stepMachine, machines[i], h);
}

function moveCars({ cars, ropes }: Game, h: number): void {
  for (let i = 0; i < cars.length; i++) attempt(stepMachine, cars[i], h);
  collideCars(cars);
  ropes?.rigid(h);
}

/** What hangs, swings or opens; then everything that moves stands where bodies will meet it. */
function moveRigs({ crane, containers, cooler, doors, world }: Game, h: number): void {
  crane?.step(h);
  containers?.step(h);
  cooler?.step(h);
  doors?.step(h);
  world.movers.sync();
}

function moveBodies(game: Game): void {
  const { creatures } = game;
  for (let i = 0; i < creatures.length; i++) attempt(stepBody, game, creatures[i]);
}

function holdBodies({ restraints, ropes }: Game, h: number): void {
  restraints?.step(h);
  ropes?.post();
}

function touchOthers({ creatures }: Game, h: number): void {
  collideCreatures(creatures, h);
}

function stepBody({ ropes, grips }: Game, c: Creature): void {
  c.preStep();
  ropes?.pre(c); // claims grips before the hands do
  grips.pre(c, H);
  c.rag.step(H);
  grips.post(c, H);
}

const updateCreature = (c: Creature, dt: number) => c.update(dt);
const postCreature = (c: Creature, dt: number) => c.post(dt);
const stepMachine = (m: Pick<MachinePort, 'step'>, h: number) => m.step(h);
