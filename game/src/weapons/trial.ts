// trial.ts: guns and their bullets in a game without a page, for tests, benches and scenes.

import type { Vector3 } from 'three';
import { mindHub, standPlayer } from '../body/mind/trial';
import type { TrialBox } from '../body/ragdoll/trial';
import { Effects } from '../fx/effects';
import { HeatHaze } from '../fx/haze/heat-haze';
import type { Game } from '../game';
import type { World } from '../world/world';
import { Bullets } from './bullets/bullets';
import { AXE, Knife } from './melee/knife';
import { GUNS, type GunId } from './profiles';
import { GrenadeTool } from './thrown/grenade-tool';
import { type GunView, Weapon } from './weapon';

const CHEST = 1.3; // m

/** The muzzle is the eye, and nothing is drawn. */
export const UNSEEN: GunView = {
  getMuzzleWorld: (camera, out: Vector3) => out.copy(camera.position),
  fire() {},
  startReload() {},
};

/** A player 10 m before the origin with all the guns. */
export function rangeHub(place: readonly TrialBox[] | World = []): Game {
  const game = addGuns(mindHub(place));
  shooter(game, -10);
  return game;
}

export function addGuns(game: Game): Game {
  game.effects = new Effects(game.world);
  game.haze = new HeatHaze(game);
  game.bullets = new Bullets(game);
  game.grenades = new GrenadeTool(game);
  game.axeMelee = new Knife(game, AXE);
  game.onGunshot = () => {};
  game.onHumanHit = () => {};
  game.weapon = new Weapon(game, UNSEEN);
  game.guns.set('pistol', game.weapon);
  for (const id of Object.keys(GUNS) as GunId[]) game.guns.set(id, new Weapon(game, UNSEEN, GUNS[id]));
  return game;
}

/** Puts the player at z, aiming at the chest of who stands at the origin. */
export function shooter(game: Game, z: number): void {
  const { player } = game;
  standPlayer(game, 0, z, { x: 0, z: 0 });
  player.pitch = Math.atan2(CHEST - player.eyePos.y, -z);
  player.syncCamera(0);
}
