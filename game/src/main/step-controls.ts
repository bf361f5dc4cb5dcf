// step-controls.ts: the keys of the frame, the player's body and vehicle, and whom the player looks at. All of
// it runs on real time.

import { MathUtils, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Human } from '../body/human/human';
import { S } from '../core/settings';
import type { Game } from '../game';
import type { InteractEntry } from '../player/interact';
import type { CarPort } from '../ports';
import { HOTKEY_CATS } from '../ui/tools';
import type { FrameState } from './frame-state';
import { syncOverlay } from './overlays';
import type { Part } from './parts';
import { DRAG_MODES } from './tool-tables';

export const CONTROLS: readonly Part[] = [
  switchChip,
  playKeys,
  movePlayer,
  takeTheWheel,
  operateCrane,
  viewKeys,
  driveVehicle,
  driveByChip,
  spawnTool,
  flyDrone,
  decideFree,
  offerInteraction,
  findFocus,
  shoveWithMuzzle,
];

const HOLD_X = 0.4; // s until the x-ray key opens the big panel
const DOUBLE_TAP = 300; // ms
const ZOOM_RATE = 1.5; // 1/s
const MOST_ZOOM = 30; // x
const SIGHT = 40; // m at which somebody can be looked at
const HONK_EVERY = 0.4; // s
const SONG_AFTER = 3; // s of horn in an electric car
const REACH_PISTOL = 0.62; // m from the eye to the muzzle
const REACH_RIFLE = 0.95;

const eye = new Vector3();
const ahead = new Vector3();
const normal = new Vector3();
const point = new Vector3();

// ---- keys of play

function switchChip(game: Game, f: FrameState): void {
  const { player, drone, sniper, freecam, trailer, spawner, chip } = game;
  f.down = game.playerDown;
  const seated = player.vehicle || player.crane;
  const elsewhere = drone?.busy || sniper?.busy || freecam.on || trailer?.on || spawner?.active;
  chip?.update(f.dt, game.input, f.running, !(f.down || seated || elsewhere));
  f.chipView = chip?.viewing ?? false;
}

function playKeys(game: Game, f: FrameState): void {
  f.craning = game.player.crane !== null;
  f.wheelOpen = false;
  if (!f.running) return;
  const { input, trailer, freecam, wheel } = game;
  if (trailer?.armed && !freecam.on && input.justPressed('KeyK')) trailer.toggle();
  if (!f.down && input.justPressed('Quote')) game.quickFreeCam();
  f.flying = isFlying(game, f);
  if (!f.flying && !f.craning) {
    f.wheelOpen = wheel.update?.(f.dt, input) ?? false;
    chooseTool(game);
  }
  if (input.justPressed('KeyT')) game.hud.toggleKeys();
  readXRayKey(game, f);
}

function isFlying({ drone, sniper, trailer, freecam }: Game, f: FrameState): boolean {
  return Boolean(drone?.busy || sniper?.busy || f.down || trailer?.on || freecam.on || f.chipView);
}

function chooseTool(game: Game): void {
  const { input, drag, wheel } = game;
  const shift = input.down('ShiftLeft') || input.down('ShiftRight');
  if (shift && drag && game.tool === 'drag') {
    const mode = DRAG_MODES.find((_, i) => input.justPressed(`Digit${i + 1}`));
    if (mode) {
      drag.mode = mode;
      return;
    }
  }
  for (let i = 0; i < HOTKEY_CATS.length; i++) {
    if (input.justPressed(DIGITS[i])) wheel.hotkey(HOTKEY_CATS[i]);
  }
}

const DIGITS = HOTKEY_CATS.map((_, i) => `Digit${i + 1}`);

/** A tap switches the x-ray view, a hold opens the big panel. */
function readXRayKey(game: Game, f: FrameState): void {
  const { input, xray, xrayPanel, creatures } = game;
  if (!xray) return;
  if (!f.flying && input.justPressed('KeyX')) f.xHold = 0;
  if (f.xHold < 0) return;
  if (f.flying) {
    f.xHold = -1;
  } else if (!input.down('KeyX')) {
    f.xHold = -1;
    xray.setEnabled(!xray.enabled, creatures);
  } else {
    f.xHold += f.dt;
    if (f.xHold <= HOLD_X) return;
    f.xHold = -1;
    if (!xray.enabled) xray.setEnabled(true, creatures);
    if (!xrayPanel?.openBig(game)) return;
    input.releaseLockForMenu();
    syncOverlay(game);
  }
}

function movePlayer({ player, input, creatures }: Game, f: FrameState): void {
  if (f.running && !f.flying) player.update(f.dt, input, creatures);
  else if (!f.menuOn) player.syncCamera(0); // a halted picture still shows what the player sees
}

// ---- crane, vehicle, view

function takeTheWheel({ player, freecam }: Game, f: FrameState): void {
  f.driving = player.vehicle !== null;
  f.drivable = f.running && !f.down && !freecam.on;
}

function operateCrane({ player, input }: Game, f: FrameState): void {
  if (!player.crane) return;
  if (f.drivable) player.crane.control(input);
  else Object.assign(player.crane.ctl, { slew: 0, luff: 0, hoist: 0 });
}

function viewKeys(game: Game, f: FrameState): void {
  const { player, input } = game;
  const { vehicle } = player;
  if (vehicle && f.drivable && input.justPressed('KeyV')) {
    vehicle.fp = !vehicle.fp;
    player.pitch = vehicle.fp ? 0 : -0.18;
    player.yaw = vehicle.rheading + Math.PI;
  }
  f.fpDrive = vehicle?.fp ?? false;
  if (f.running) zoom(game, f.dt);
  if (f.running && input.justPressed('KeyU')) S.debug.hideUI = !S.debug.hideUI;
  if (f.uiHidden === S.debug.hideUI) return;
  f.uiHidden = S.debug.hideUI;
  syncOverlay(game);
}

const ZOOM_IN = ['Equal', 'NumpadAdd'];
const ZOOM_OUT = ['Minus', 'NumpadSubtract'];
const ZOOM_KEYS = [...ZOOM_IN, ...ZOOM_OUT];

/** Of the world alone, for everybody and on top of any scope. Two taps set it back. */
function zoom({ player, input }: Game, dt: number): void {
  const way = Number(anyDown(ZOOM_IN)) - Number(anyDown(ZOOM_OUT));
  if (way) player.zoom = MathUtils.clamp(player.zoom * Math.exp(way * dt * ZOOM_RATE), 1, MOST_ZOOM);
  if (!ZOOM_KEYS.some((key) => input.justPressed(key))) return;
  const now = performance.now();
  const again = player._zoomTap > 0 && now - player._zoomTap < DOUBLE_TAP;
  if (again) player.zoom = 1;
  player._zoomTap = again ? 0 : now;

  function anyDown(keys: string[]): boolean {
    return keys.some((key) => input.down(key));
  }
}

function driveVehicle(game: Game, f: FrameState): void {
  const { player, input } = game;
  const { vehicle } = player;
  if (!vehicle) return;
  const on = (key: string) => Number(f.drivable && input.down(key));
  if (f.drivable && !f.craning && input.justPressed('KeyO')) vehicle.toggleAll();
  if (f.drivable && input.justPressed('KeyB')) vehicle.tech?.toggleAeb();
  vehicle.ctl.throttle = on('KeyW') - on('KeyS');
  vehicle.ctl.steer = on('KeyA') - on('KeyD');
  vehicle.ctl.brake = !vehicle.rocket && on('Space') > 0;
  vehicle.rocket?.input(on('Space') > 0);
  soundHorn(game, f, vehicle, on('KeyH') > 0);
}

/** People ahead are startled at once and again while it lasts. */
function soundHorn({ audio }: Game, f: FrameState, vehicle: CarPort, on: boolean): void {
  const { bus, moto, ev } = vehicle.spec;
  const kind = bus ? 'bus' : moto ? 'moto' : ev ? 'ev' : 'car';
  audio.carHorn?.(on, vehicle.hornPos(point), kind);
  const before = f.hornHold;
  f.hornHold = on ? f.hornHold + f.dt : 0;
  if (ev && before < SONG_AFTER && f.hornHold >= SONG_AFTER) audio.carHornSong?.();
  f.honkT = on ? f.honkT - f.dt : 0;
  if (!on || f.honkT > 0) return;
  f.honkT = HONK_EVERY;
  vehicle.honk();
}

function driveByChip({ chip, input }: Game, f: FrameState): void {
  chip?.drive(input, f.drivable, f.dt);
}

// ---- what else may take the hands

function spawnTool(game: Game, f: FrameState): void {
  f.flying = isFlying(game, f);
  const can = f.running && !f.wheelOpen && !f.flying && !f.craning;
  f.spawning = can && (game.spawner?.update(f.dt, game.input, game.camera) ?? false);
}

function flyDrone(game: Game, f: FrameState): void {
  f.droneEat = false;
  if (!f.running || !game.drone) return;
  const hands = !f.down && (!f.driving || f.fpDrive) && !f.craning && !f.wheelOpen && !f.spawning;
  const active = hands && game.tool === 'drone';
  f.droneEat = game.drone.update(f.dt, game.input, game.camera, active, f.simDt);
}

function decideFree({ player, safeZone }: Game, f: FrameState): void {
  const seated = (f.driving && !f.fpDrive) || f.craning || player.onLadder !== null;
  const elsewhere = f.wheelOpen || f.spawning || f.droneEat || f.flying;
  f.free = f.running && !seated && !elsewhere && !safeZone;
}

// ---- what is under the crosshair

function offerInteraction(game: Game, f: FrameState): void {
  const { interact, camera, input, player, drag } = game;
  const inCabin = f.driving ? null : pickInCabins(game);
  const { vehicle } = player;
  let only: InteractEntry | null = inCabin;
  if (vehicle) only = vehicle.fpPick(camera) ?? game.leaveCar;
  else if (f.craning) only = game.leaveCrane;
  const busy = f.wheelOpen || f.spawning || f.flying || drag?.grab || drag?.doorGrab;
  interact.update(camera, input, only, f.running && !busy);
}

/** Buttons and handles of the car whose cabin the player stands in. */
function pickInCabins({ cars, camera }: Game): InteractEntry | null {
  let picked: InteractEntry | null = null;
  for (const car of cars) {
    if (!car.cabinP && !car._cabHl) continue; // asked once more after leaving, so that its highlight goes
    const found = car.fpPick(camera);
    car._cabHl = found !== null;
    picked ??= found;
  }
  return picked;
}

/** The nearest creature on the line of sight, unless a wall is nearer. */
function findFocus(game: Game, f: FrameState): void {
  const { camera, creatures, player, world, xray } = game;
  camera.getWorldDirection(ahead);
  eye.copy(camera.position);
  let seen: Creature | null = null;
  f.aimT = SIGHT;
  for (const c of creatures) {
    const hit = c.pick(eye, ahead, f.aimT);
    if (!hit) continue;
    seen = c;
    f.aimT = hit.t;
  }
  const wall = world.raycast(eye.x, eye.y, eye.z, ahead.x, ahead.y, ahead.z, SIGHT, normal);
  if (f.aimT >= wall) seen = null;
  player.aimTarget = seen;
  // The x-ray panel keeps its subject when the crosshair leaves it, as long as it exists.
  const kept = xray?.enabled && game.focus && creatures.includes(game.focus) ? game.focus : null;
  game.focus = seen ?? kept;
}

/** Somebody who is poked with a raised gun gives way. */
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
