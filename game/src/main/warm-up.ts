// warm-up.ts: makes ready, while the game already runs, what play would otherwise stop for when it first needs it.

import type { Object3D } from 'three';
import { warmUpAid } from '../aid/warm-up';
import { warmUpAirliner } from '../airliner/warm-up';
import { warmUpMaze } from '../backrooms/warm-up';
import { warmUpAnatomy } from '../body/anatomy/warm-up';
import { warmUpArmor } from '../body/armor/warm-up';
import { warmUpHair } from '../body/design/warm-up';
import { warmUpInsides } from '../body/insides/warm-up';
import { holdMarks, releaseMarks } from '../body/skin/marked';
import { sampleSkins, warmUpCuts, warmUpWounds } from '../body/skin/warm-up';
import { warmUpDents, warmUpEquipment } from '../cars/warm-up';
import { nextFrame, wait } from '../core/waiting';
import { warmUpDoors, warmUpGlass } from '../doors/warm-up';
import { warmUpFights } from '../factions/warm-up';
import { compileSafe } from '../fx/compile-safe';
import { drawUnseen } from '../fx/draw-unseen';
import { warmUpPuddles } from '../fx/excreta/excreta';
import { warmUpFuel } from '../fx/fuel/fuel-puddles';
import type { BloodSurface } from '../fx/paint/blood-surface';
import { takeMemory, warmUpPaint } from '../fx/paint/passes';
import {
  warmUpBodycam,
  warmUpBrass,
  warmUpFlies,
  warmUpGunfire,
  warmUpReflections,
  warmUpSplinters,
} from '../fx/warm-up';
import { warmUpWater } from '../fx/water/warm-up';
import type { Game } from '../game';
import { warmUpRopes } from '../handling/rope/warm-up';
import { warmUpGhosts } from '../handling/spawn/warm-up';
import { warmUpRestraints } from '../handling/warm-up';
import { warmUpArrests } from '../police/warm-up';
import { warmUpScenario } from '../scenarios/warm-up';
import { warmUpSharks } from '../sharks/warm-up';
import { warmUpXRay } from '../ui/x-ray/warm-up';
import { warmUpAttachments } from '../weapons/attachments/warm-up';
import { warmUpBlasts } from '../weapons/blast/warm-up';
import { warmUpDrones } from '../weapons/drone/warm-up';
import { warmUpItemGun } from '../weapons/item-gun/warm-up';
import { warmUpLongGuns } from '../weapons/long-guns/warm-up';
import { warmUpBulletCamera } from '../weapons/scope/warm-up';
import { warmUpHandTools, warmUpThrown } from '../weapons/warm-up';

type Stained = { surf: Pick<BloodSurface, '_held'> };
type Step = Object3D | Promise<unknown> | undefined;
type Rooms = Record<string, WarmUp>;

/**
 * What one room wants ready before play first needs it. Written as a generator that works for a few milliseconds, then
 * yields, and the game draws a frame. It may yield
 * - a thing that play will draw later, made as play makes it (same material patch, skinned or not, receiving shadows or
 *   not), or the clone() of one that is in the game already: it is compiled in the background and then drawn, unseen, all
 *   of it in one frame. Not to be disposed: its programs would go with it.
 * - a promise, for rooms that compile by themselves, such as `layer.warmPasses(compileSafe)`: it is waited for.
 * - nothing: the next piece of work comes in another frame.
 */
export type WarmUp = (game: Game) => Iterable<Step>;

const FIRST_SHOT: Rooms = {
  maze: warmUpMaze, // where nobody may be for long
  brass: warmUpBrass,
  'memory of paint': takeMemory,
  gunfire: warmUpGunfire,
  wounds: warmUpWounds,
  paint: warmUpPaint,
  splinters: warmUpSplinters,
};

/** To add a room: export a WarmUp from a file of that room, and name it here. What play needs first comes first. */
const ROOMS: Rooms = {
  hair: warmUpHair,
  cuts: warmUpCuts,
  insides: warmUpInsides,
  anatomy: warmUpAnatomy,
  guns: warmUpLongGuns,
  attachments: warmUpAttachments,
  water: warmUpWater,
  'x-ray': warmUpXRay,
  reflections: warmUpReflections,
  puddles: warmUpPuddles,
  'hand tools': warmUpHandTools,
  'thrown things': warmUpThrown,
  drones: warmUpDrones,
  'item launcher': warmUpItemGun,
  ropes: warmUpRopes,
  restraints: warmUpRestraints,
  'bullet camera': warmUpBulletCamera,
  ghosts: warmUpGhosts,
  doors: warmUpDoors,
  flies: warmUpFlies,
  'body camera': warmUpBodycam,
  armour: warmUpArmor,
  'first aid': warmUpAid,
  fights: warmUpFights,
  arrests: warmUpArrests,
  scenario: warmUpScenario,
  sharks: warmUpSharks,
  airliner: warmUpAirliner,
  'car equipment': warmUpEquipment,
  fuel: warmUpFuel,
  dents: warmUpDents,
  'car windows': warmUpGlass,
  blasts: warmUpBlasts,
};

const NEXT_TRY = 2000; // ms, while nobody is there
const HELD = 4; // s after which a stain is seen even if play stops for it

/**
 * Right after the first picture, since players begin with a shot. Wounds and stains wait until they can be drawn, too:
 * else somebody shot in the first seconds would stop the game for as long.
 */
export async function prepareFirstShot(game: Game): Promise<void> {
  if (game.creatures.length > 0) holdWounds(game.blood);
  for (const [room, steps] of Object.entries(FIRST_SHOT)) await prepare(game, room, steps);
}

/** All programs of what the first picture didn't show, and those of wounds: the driver works on them meanwhile. */
export async function askForAll({ renderer, world, camera, vm, creatures }: Game): Promise<void> {
  const things = creatures.length > 0 ? sampleSkins(creatures[0]) : [];
  renderer.compile(world.scene, camera);
  await nextFrame();
  renderer.compile(vm.scene, vm.camera);
  await nextFrame();
  for (const thing of things) {
    renderer.compile(thing, camera, world.scene);
    await nextFrame();
  }
}

/** A player must never shoot somebody and see nothing for long. */
export function holdWounds({ surf }: Stained): void {
  holdMarks();
  surf._held = HELD;
}

/** Once a page, from the first picture on. Most of it is worn, held or suffered by people: somebody must be there. */
export async function warmUp(game: Game): Promise<void> {
  if (game.creatures.length === 0) releaseMarks();
  // Again: a new lamp changes the programs of all that it may light
  for (const [room, steps] of Object.entries({ ...FIRST_SHOT, ...ROOMS })) {
    while (game.creatures.length === 0) await wait(NEXT_TRY);
    await prepare(game, room, steps);
  }
  performance.mark('warm-up: done');
}

async function prepare(game: Game, room: string, steps: WarmUp): Promise<void> {
  try {
    for (const step of steps(game)) {
      performance.mark(`warm-up: ${room}`);
      await makeReady(game, step);
    }
  } catch (error) {
    console.warn(`warm-up of ${room}`, error);
  }
}

async function makeReady({ renderer, world: { scene }, camera }: Game, step: Step): Promise<void> {
  if (step && 'isObject3D' in step) {
    await compileSafe(renderer, step, camera, undefined, scene);
    await drawUnseen(step, scene);
  } else await step;
  await nextFrame();
  await nextFrame(); // one that only draws: what holds frames up must not add up
}
