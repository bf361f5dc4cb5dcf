// step-crosshair.ts: what the player looks at: a thing to use, or somebody, who gives way to a raised gun.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { nearestBody } from '../body/creature/picking';
import { whoIsAhead } from '../body/creature/whereabouts';
import type { Human } from '../body/human/human';
import { S } from '../core/settings';
import type { Game } from '../game';
import type { InteractEntry } from '../player/interact';
import type { Part } from './frame-parts';
import type { FrameState } from './frame-state';

export const CROSSHAIR: readonly Part[] = [offerInteraction, findFocus, shoveWithMuzzle];

const SIGHT = 40; // m at which somebody can be looked at
const SELDOM = 4; // frames from one look to the next while neither a raised gun nor a panel asks for them
const REACH_PISTOL = 0.62; // m from the eye to the muzzle
const REACH_RIFLE = 0.95;

// The line of sight of this frame, from findFocus on
const eye = new Vector3();
const ahead = new Vector3();

let looked = 0; // frames ago
const normal = new Vector3();
const point = new Vector3();

function offerInteraction(game: Game, f: FrameState): void {
  const { interact, camera, input, player, drag } = game;
  const inCabin = f.driving ? null : pickInCabins(game);
  const { vehicle } = player;
  let only: InteractEntry | null = inCabin;
  if (vehicle) only = vehicle.fpPick(camera) ?? game.leaveCar;
  else if (f.craning) only = game.leaveCrane;
  const busy = f.wheelOpen || f.spawning || f.flying || drag?.holding;
  interact.update(f.dt, camera, input, only, f.running && !busy, player);
}

/** Buttons and handles of the car whose cabin the player stands in. */
function pickInCabins({ cars, camera }: Game): InteractEntry | null {
  let picked: InteractEntry | null = null;
  for (let i = 0; i < cars.length; i++) {
    const car = cars[i];
    if (!car.cabinP && !car._cabHl) continue; // asked once more after leaving, so that its highlight goes
    const found = car.fpPick(camera);
    picked ??= found;
  }
  return picked;
}

/** The nearest creature on the line of sight, unless a wall is nearer. */
function findFocus(game: Game, f: FrameState): void {
  const { camera, creatures, debugMenu, player, world, xray } = game;
  camera.getWorldDirection(ahead); // this also moves its matrix on, by which shots of this frame leave the muzzle
  const isAsked = player.ads || xray?.enabled || debugMenu?.open;
  if (!isAsked && ++looked < SELDOM) return;
  looked = 0;
  eye.copy(camera.position);
  const body = nearestBody(whoIsAhead(creatures, eye, ahead), eye, ahead, SIGHT);
  f.aimT = body?.t ?? SIGHT;
  const wall = world.look(eye.x, eye.y, eye.z, ahead.x, ahead.y, ahead.z, SIGHT, normal);
  const seen = body && body.t < wall ? body.c : null;
  player.aimTarget = seen;
  // The x-ray panel keeps its subject when the crosshair leaves it, as long as it exists.
  const kept = xray?.enabled && game.focus && creatures.includes(game.focus) ? game.focus : null;
  game.focus = seen ?? kept;
}

function shoveWithMuzzle({ player, tool, gunTools }: Game, f: FrameState): void {
  const target = player.aimTarget;
  if (!S.body.euphoria || !f.free || !player.ads || !target || !gunTools.has(tool)) return;
  const depth = (tool === 'pistol' ? REACH_PISTOL : REACH_RIFLE) - f.aimT;
  if (depth <= 0 || !canBeShoved(target)) return;
  point.copy(eye).addScaledVector(ahead, f.aimT);
  target.onShove(ahead.x, ahead.z, depth, 'muzzle', point);
}

function canBeShoved(c: Creature): c is Creature & Pick<Human, 'onShove'> {
  return 'onShove' in c;
}
