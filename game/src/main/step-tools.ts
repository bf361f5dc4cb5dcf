// step-tools.ts: everything the player can hold has its turn each frame, told whether it may be used now.

import { S } from '../core/settings';
import { drawingCamera } from '../core/whose-view';
import type { Game } from '../game';
import { AID, AIMED, MELEE, THROWN } from '../weapons/tools';
import type { Part } from './frame-parts';
import type { FrameState } from './frame-state';
import { pressI } from './press';

export const TOOLS: readonly Part[] = [
  modify,
  accessoryKeys,
  launcherKey,
  guns,
  flyBullets,
  scopes,
  heavyGuns,
  lowerAim,
  wand,
  thrown,
  flames,
  blades,
  aid,
  recoverSight,
];

const LOWER = 15; // 1/s

const holds = (game: Game, f: FrameState, tool: string) => f.free && !f.modding && game.tool === tool;

// ---- what is mounted

/** The panels in which cars and guns are changed keep the weapons back. */
function modify({ carMods, mods, player, input, tool, drone }: Game, f: FrameState): void {
  const atWheel = f.running && f.driving && !f.wheelOpen && !drone?.busy; // the keys are the drone's while it is away
  const car = atWheel ? player.vehicle : null;
  f.carModding = carMods?.update(f.dt, input, car) ?? false;
  f.modding = mods.update(f.dt, input, tool, f.free && !f.driving) || f.carModding;
}

function accessoryKeys(game: Game, f: FrameState): void {
  if (!f.free || f.carModding) {
    f.iKey.t = f.accKey.t = f.kKey.t = -1; // a press that a menu interrupts never counts
    return;
  }
  answerAccessory(game, pressI(f.iKey, game.input.down('KeyI'), f.dt));
  answerAccessory(game, pressI(f.accKey, game.accDown, f.dt));
}

function answerAccessory(game: Game, press: ReturnType<typeof pressI>): void {
  if (press === 'tap') game.toggleAcc();
  else if (press === 'hold') game.accHold();
  else if (press === 'egg') game.laser.rainbow();
}

function launcherKey({ ugl, trailer, input, tool }: Game, f: FrameState): void {
  if (!f.free || f.carModding) return;
  const press = pressI(f.kKey, !trailer?.armed && ugl.has(tool) && input.down('KeyK'), f.dt);
  if (press === 'tap' && !f.modding) ugl.toggle();
  else if (press === 'hold' && ugl.mode) ugl.cycleAmmo(tool);
}

// ---- guns

function guns(game: Game, f: FrameState): void {
  const { input, camera, tool, ugl, vm } = game;
  f.glOn = ugl.update(f.dt, input, camera, f.free && !f.modding, tool);
  const { dt } = f;
  game.guns.forEach((gun, id) => {
    const loaded = id !== 'pistol' || Boolean(vm.parts);
    gun.update(dt, input, camera, holds(game, f, id) && loaded && !f.glOn);
  });
}

/** Right after the guns: a shot of this frame flies in this frame. */
function flyBullets(game: Game, f: FrameState): void {
  const { bullets, sniper } = game;
  if (sniper.kc?.t === 0) f.simDt *= sniper.timeWarp; // or the bullet would be 14 m off before the camera follows it
  f.following = sniper.busy;
  bullets.update(f.simDt, drawingCamera(game)); // tracers turn to whoever sees them
}

function scopes(game: Game, f: FrameState): void {
  const { mods, player, tool, gunTools } = game;
  game.sniper.update(f.dt, game.input, holds(game, f, 'barrett'), f.simDt);
  const isGun = gunTools.has(tool);
  const lens = isGun ? mods.lensZoom(tool) : 1;
  // Without a picture in the lens the whole view is magnified, as by other sights.
  if (isGun && tool !== 'barrett') {
    player.scopeZoom = S.fx.scopePip ? mods.zoomFor(tool) : Math.max(lens, mods.zoomFor(tool));
  }
  player.lensZoom = S.fx.scopePip ? lens : 1;
}

function heavyGuns(game: Game, f: FrameState): void {
  const { input, camera } = game;
  game.taser.update(f.dt, f.simDt, input, camera, holds(game, f, 'taser'));
  game.launcher.update(f.dt, input, camera, holds(game, f, 'rocket'));
  game.itemGun.update(f.dt, input, camera, holds(game, f, 'itemgun'));
}

/** After a flight with the bullet the eye is back at the scope. */
function lowerAim({ player, tool, gunTools }: Game, f: FrameState): void {
  if ((f.free && (gunTools.has(tool) || AIMED.has(tool))) || f.following) return;
  player.ads = false;
  player.adsBlend *= Math.exp(-LOWER * f.dt);
}

// ---- everything else

function wand(game: Game, f: FrameState): void {
  const { drag, ropes, mop, input, camera, creatures } = game;
  const held = game.tool === 'drag' && (!f.driving || f.fpDrive) && !f.craning; // else it is put away
  drag?.update(f.dt, input, camera, creatures, f.free && held);
  const ropeInHand = held && drag?.mode === 'rope';
  ropes?.update(f.dt, input, camera, ropeInHand, f.free && ropeInHand);
  mop?.update(f.dt, input, camera, creatures, f.free && held && drag?.mode === 'mop');
  if (drag?.grab) game.lastTouched = drag.grab.h;
}

function thrown(game: Game, f: FrameState): void {
  const { grenades, input, camera, tool } = game;
  const kind = THROWN[tool];
  if (kind && !grenades.holding) grenades.kind = kind;
  grenades.update(f.dt, input, camera, f.free && !f.modding && kind !== undefined);
  if (f.free && input.justPressed('KeyG')) grenades.detonateC4();
}

function flames({ flamer, input, camera, tool }: Game, f: FrameState): void {
  flamer.update(f.dt, input, camera, f.free && tool === 'flamer' && f.simDt > 0, f.simDt);
}

function blades(game: Game, f: FrameState): void {
  const { input, camera, tool, grenades } = game;
  game.knife.update(f.dt, input, camera, f.free && tool === 'knife');
  const throwing = grenades.holding || grenades.cooldown > 0;
  game.axeMelee.update(f.dt, input, camera, holds(game, f, 'axe') && !throwing);
  game.melee.update(f.dt, input, camera, f.free && MELEE.has(tool), tool);
  game.modMelee.update(f.dt, input, camera, tool, f.free);
}

function aid({ firstAid, ext, input, camera, tool }: Game, f: FrameState): void {
  firstAid.update(f.dt, f.simDt, input, camera, f.free && AID.has(tool), tool);
  ext.playerUpdate(f.dt, input, camera, f.free && tool === 'extinguisher' && f.simDt > 0);
}

function recoverSight(game: Game, f: FrameState): void {
  game.blind = Math.max(0, game.blind - f.dt);
}
