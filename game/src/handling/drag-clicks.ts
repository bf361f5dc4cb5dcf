// drag-clicks.ts: the wand's modes that hold nothing: what a click does to the body that is pointed at.

import { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { nearestBody } from '../body/creature/picking';
import type { Game } from '../game';
import { handReach } from './reach';

/** Returns a code of what was done, null for nothing. */
type Click = (
  game: Game,
  eye: Vector3,
  ahead: Vector3,
  creatures: readonly Creature[],
  lobo: boolean,
) => string | null;

/** By mode. The mop reads the button itself. */
export const CLICKS: Readonly<Record<string, Click>> = {
  pin: lock,
  weight: weighDown,
  team: sort,
  rope: tie,
};

const REACH = 8; // m
const TEAM_REACH = 30; // m
const BEHIND = 0.05; // m: a ball or a cuff is found so far behind the skin, a wall so far before it

const normal = new Vector3();

function lock(
  game: Game,
  eye: Vector3,
  ahead: Vector3,
  creatures: readonly Creature[],
  lobo: boolean,
): string | null {
  const { restraints } = game;
  const c = nearestBody(creatures, eye, ahead, handReach(game, eye, ahead, REACH))?.c;
  if (!c || !restraints) return null;
  if (lobo) return restraints.togglePuppet(c) ? 'lobo.on' : 'lobo.off';
  return restraints.togglePin(c) ? 'pin.on' : 'pin.off';
}

function weighDown(game: Game, eye: Vector3, ahead: Vector3, creatures: readonly Creature[]): string | null {
  const { restraints } = game;
  const reach = handReach(game, eye, ahead, REACH);
  const body = nearestBody(creatures, eye, ahead, reach);
  const old = restraints?.hitWeight(eye, ahead, body ? body.t + BEHIND : reach);
  if (old) {
    restraints.removeWeight(old.w);
    return 'weight.off';
  }
  if (!body || !restraints) return null;
  restraints.addWeight(body.c, body.particle);
  return 'weight.on';
}

function tie({ ropes }: Game, eye: Vector3, ahead: Vector3, creatures: readonly Creature[]): string {
  return ropes.click(eye, ahead, creatures);
}

/** Whom a wall hides is not meant. A click on nobody may still begin or end the fight. */
function sort(
  { factions, world }: Game,
  eye: Vector3,
  ahead: Vector3,
  creatures: readonly Creature[],
): string | null {
  const body = nearestBody(creatures, eye, ahead, TEAM_REACH);
  const clear = body ? body.t - BEHIND : 0;
  const hidden =
    clear > 0 && world.raycast(eye.x, eye.y, eye.z, ahead.x, ahead.y, ahead.z, clear, normal) < clear;
  return factions.click(body && !hidden ? body.c : null);
}
