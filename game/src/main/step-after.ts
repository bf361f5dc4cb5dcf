// step-after.ts: what must see the world where physics has just left it: cameras, effects, things in flight,
// held models, sound and the interface. All of it also runs while world time stands still.

import { Vector3 } from 'three';
import { carryEye } from '../cars/aboard/eye';
import { S } from '../core/settings';
import { drawingCamera, OWN_PICTURE, type View, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import { composeBodycam, stampBodycam } from './bodycam';
import { updateDebugDraw } from './debug-draw';
import { type Part, runParts } from './frame-parts';
import type { FrameState } from './frame-state';
import { flags } from './page';
import { soundDrone, soundOnRoad, soundOwnVehicle } from './vehicle-sound';

/**
 * The order matters: machines are updated before placeCamera and so get the camera as it stood
 * until then, while the flies, shadows and held things after it get the eye just set. Cars come
 * before the camera because a seated player looks out from one. The list can stand above its parts
 * only because function declarations are hoisted; one rewritten as a const arrow below would throw
 * while the list is built.
 */
export const AFTER: readonly Part[] = [
  callTrains,
  moveScenery,
  drawMachines,
  drawCars,
  placeCamera,
  bloodAndFights,
  effects,
  water,
  bonds,
  thingsInFlight,
  fires,
  looksOfBodies,
  interfaceOfBodies,
  focusShadows,
  soundOwnVehicle,
  soundDrone,
  aidProps,
  heldItems,
  composeBodycam,
  playerBody,
  stampBodycam,
  listen,
  updateDebugDraw,
  menus,
  hud,
];

const GUN_ELSEWHERE: readonly View[] = [...OWN_PICTURE, 'chip']; // its lamps must not shine from that eye
const FLOWN: readonly View[] = ['freecam', 'trailer'];
const FIRST_TRAIN = 8; // s
const CRACKS = 4; // textures uploaded a frame

const focus = new Vector3();
const sunward = new Vector3();

// ---- the map

function callTrains({ world, train }: Game, f: FrameState): void {
  const every = world.course.trainEvery;
  // A trainEvery of 0 or none means no trains. The clock counts world time alone, so a halted
  // world brings the next one no nearer.
  if (!every || !train || f.simDt <= 0) return;
  // The clock starts short of a full interval: with trainEvery at 60 it begins at 52, so the first
  // call comes after 8 s of world time and later ones at least 60 s apart.
  f.trainT = (f.trainT ?? every - FIRST_TRAIN) + f.simDt;
  // The clock goes on counting while a train runs, so one that falls due meanwhile is called as
  // soon as the running one has stopped.
  if (f.trainT < every || train.running) return;
  f.trainT = 0;
  train.call();
}

function moveScenery(game: Game, { running, simDt }: FrameState): void {
  game.world.animate(simDt, running ? game : null);
}

function drawMachines({ machines, camera }: Game, { dt }: FrameState): void {
  for (let i = 0; i < machines.length; i++) machines[i].update(dt, camera.position);
}

function drawCars(game: Game, f: FrameState): void {
  const { cars } = game;
  // While no world time passes the cars get 1, whatever fraction physAlpha was left at; containers
  // and doors get physAlpha as it is.
  const alpha = f.simDt > 0 ? game.physAlpha : 1;
  game.terminal?.cars.update(f.dt); // first: doors that fell off are drawn in their car's frame
  for (let i = 0; i < cars.length; i++) cars[i].update(f.simDt, alpha);
  game.containers?.draw(game.physAlpha);
  game.doors?.draw(game.physAlpha); // also while time stands still: a reset may have moved them
  // A loop of its own, so that all cars have been updated before the first of them is heard.
  for (let i = 0; i < cars.length; i++) soundOnRoad(game, f, cars[i]);
  game.crane?.update(f.dt);
  game.cooler?.update(f.simDt);
  game.bombSite?.update();
}

// ---- cameras: each replaces the ones before it, all on real time

function placeCamera(game: Game, f: FrameState): void {
  const { player, input, trailer, freecam, pauseMenu, debugMenu } = game;
  // movePlayer has set the view earlier in the frame, but vehicles and crane have moved since;
  // without this the eye would trail behind its seat.
  if (player.vehicle || player.crane) player.syncCamera(f.dt);
  else carryEye(game);
  game.chip?.camera(f.dt);
  // Trailer and freecam are updated even in a pause, but without control, so keys meant for the
  // menu do not steer them. An open debug menu takes control from the freecam only.
  const control = f.running && !pauseMenu?.open;
  trailer?.update(f.dt, input, control);
  freecam.update(f.dt, input, control && !debugMenu?.open);
}

// ---- what spills, burns and flies

function bloodAndFights(game: Game, f: FrameState): void {
  const start = performance.now();
  runParts(BLOOD_AND_FIGHTS, game, f);
  // A running mean that takes in a tenth of each new difference: at 2 ms, a frame of 12 ms moves
  // it to 3, so one slow frame hardly shows.
  game.bloodMs += (performance.now() - start - game.bloodMs) * 0.1;
}

const BLOOD_AND_FIGHTS: readonly Part[] = [blood, scenario, fights];

function blood(game: Game, { dt, simDt }: FrameState): void {
  const { creatures, camera } = game;
  game.blood.update(simDt, creatures, dt);
  game.excreta.update(simDt);
  game.flies.update(simDt, creatures, camera.position);
}

function scenario({ scenario, input, freecam }: Game, f: FrameState): void {
  // Only the display is held back by these; the scenario is updated in any case, on both clocks.
  const showUI = f.running && !S.debug.hideUI && !f.menuOn && !freecam.on;
  scenario?.update(f.dt, f.simDt, input, showUI);
}

function fights({ factions, tool, drag }: Game, f: FrameState): void {
  const choosesTeam = f.free && tool === 'drag' && drag?.mode === 'team';
  factions.update(f.dt, choosesTeam && !S.debug.hideUI, f.simDt);
}

function effects({ effects, shards, doors, haze, blood }: Game, { simDt }: FrameState): void {
  blood.surf.envRT?.followLight();
  effects.update(simDt);
  shards.update(simDt);
  doors?.flushCracks(CRACKS);
  haze.update(simDt);
}

function water(game: Game, { simDt }: FrameState): void {
  game.water.update(simDt, drawingCamera(game));
}

function bonds({ restraints, ropes }: Game, { simDt }: FrameState): void {
  restraints?.update(simDt);
  ropes?.draw(simDt);
}

function thingsInFlight(game: Game, { simDt }: FrameState): void {
  // These weapons took their input earlier, among TOOLS, on real time; here they get world time
  // alone, which is 0 while the world is halted. Taser and launcher have a third turn in
  // heldItems, for their view in the hand.
  game.grenades.step(simDt);
  game.taser.step(simDt);
  game.launcher.step(simDt);
  game.ugl.step(simDt);
  game.hats.step(simDt);
}

function fires({ fire, oil, fuel, audio, creatures }: Game, { simDt }: FrameState): void {
  fire.update(simDt, creatures);
  oil.update(simDt, creatures);
  fuel.update(simDt, creatures);
  audio.fireTick(fire, creatures);
}

// ---- how bodies are shown

function looksOfBodies({ xray, censor, creatures }: Game, { dt }: FrameState): void {
  xray.update(dt, creatures);
  censor?.update(creatures);
}

function interfaceOfBodies(game: Game, { dt, running }: FrameState): void {
  game.touch?.update(running && !flags.test && !game.pauseMenu?.open);
  game.xrayPanel.update(dt, game);
}

function focusShadows(game: Game, { chipView, menuOn }: FrameState): void {
  const { world, player, chip, drone, sniper, camera } = game;
  // The first case that fits wins, so a camera that has left the body comes before whatever the
  // player sits in, and the player's own position is the last resort.
  if (menuOn || viewOf(game, FLOWN)) world.followShadow(camera.position);
  else if (chip && chipView) world.followShadow(chip.focus(focus));
  else if (drone.shadowFocus(focus) ?? sniper.shadowFocus(focus)) world.followShadow(focus);
  else if (player.vehicle) world.followShadow(player.vehicle.pos);
  else if (player.crane) world.followShadow(player.crane.shadowFocus(focus));
  else world.followShadow(player.position);
}

// ---- what the player holds

function aidProps({ firstAid, ext }: Game): void {
  firstAid.sync();
  ext.sync();
}

function heldItems(game: Game, f: FrameState): void {
  const { vm, longGuns, player, camera, drone, input, world } = game;
  const { dx, dy } = input.mouse;
  const handsOff = (f.driving && !f.fpDrive) || f.spawning || f.craning;
  // With 'none' the views below are still updated, so that each learns it is not in hand; skipping
  // the calls would leave them in their last state.
  const held = handsOff ? 'none' : game.tool;
  // From the light's target towards the sun, not normalized. The vector is reused each frame.
  sunward.subVectors(world.sun.position, world.sun.target.position);
  vm.update(f.dt, player, dx, dy, sunward, camera, held !== 'pistol');
  poseTools(game, f, held);
  longGuns.update(f.dt, held, player, dx, dy);
  const lowered = handsOff || viewOf(game, GUN_ELSEWHERE) !== null;
  game.flashlight.update(f.dt, camera, lowered); // after the guns that carry them
  game.laser.update(f.dt, camera, lowered);
  game.melee?.updateView(f.dt, held, player);
  game.modMelee?.updateView(f.dt, held, player, dx, dy);
  game.taser?.updateView(f.dt, held, player, dx, dy, camera);
  game.launcher?.updateView(f.dt, held, player, dx, dy);
  game.itemGun?.updateView(f.dt, held, player, dx, dy, camera);
  drone.updateView(f.dt, held, player, dx, dy);
  game.firstAid.updateView(f.dt, held, player);
  game.ext.updateView(f.dt, held, player);
}

function poseTools(game: Game, f: FrameState, held: string): void {
  const { viewTool, flamer, drag, mop, grenades, player, factions } = game;
  const { dx, dy } = game.input.mouse;
  viewTool.flamerReload = flamer.reloading;
  // Pinning has two looks, told apart by the lobo flag; without a drag tool the pose falls back to
  // 'grab'.
  viewTool.dragMode = drag?.mode === 'pin' && drag.lobo ? 'lobo' : (drag?.mode ?? 'grab');
  // The mop keeps its own hold flag, which counts only while the drag tool is in mop mode.
  viewTool.dragHold = Boolean(drag?.holding || (drag?.mode === 'mop' && mop?.hold));
  viewTool.band = factions.bandKey;
  viewTool.loadout = factions.loadout;
  const ready = grenades.holding;
  viewTool.update(f.dt, held, player, dx, dy, ready, flamer.firing, game.knife, game.axeMelee);
}

function playerBody({ playerBody, camera }: Game, { dt }: FrameState): void {
  playerBody?.update(dt, camera);
}

// ---- sound and interface

function listen(game: Game, { dt, simDt }: FrameState): void {
  // Heard from the camera that draws the picture, not from the player's head. The last argument is
  // true while the world stands still.
  game.audio.listen(drawingCamera(game), dt, simDt <= 0);
}

function menus(game: Game, { dt, simDt }: FrameState): void {
  game.debugMenu?.update(dt);
  game.terminal?.update();
  game.funfx?.update(dt, simDt);
  game.daily?.update(dt);
}

/**
 * Last in the list, so the figures shown include what the parts before it changed in this frame.
 */
function hud(game: Game, { dt }: FrameState): void {
  game.hud.update(dt, game);
  game.gunMenu.update(game);
  game.damageFeed.update(dt, game);
}
