// hud-readout.ts: what the HUD says about the thing in hand: its name, its readout and its keys. The first
// rule that holds decides. A system that is absent counts as off.

import { S } from '../core/settings';
import { t } from '../core/text';
import { OWN_PICTURE, viewOf } from '../core/whose-view';
import type { Game } from '../game';
import { isGun } from '../weapons/carried/gun-table';
import type { UnderBarrel } from '../weapons/under-barrel/under-barrel';
import { GAP } from './elements';

/** What is read of a gun. */
export interface GunState {
  readonly spread: number; // degrees
  readonly ammo: number; // rounds
  readonly reloading: number; // s left
  /**
   * The magazine's full size, shown after the slash beside the rounds left.
   */
  readonly W: { readonly magSize: number };
}

export interface Readout {
  value: string; // large
  suffix: string;
}

/** None while the player looks through a control chip. */
export function heldGun(g: Game): GunState | null {
  // The map gives undefined for a tool that is no gun, and that becomes null, so callers have one
  // value to test for.
  return g.chip?.viewing ? null : (g.guns.get(g.tool) ?? null);
}

/** The drone, the sniper's bullet or a scope has the view. */
export function viewIsAway(g: Game): boolean {
  // Without a sniper the comparison is with undefined, which is false.
  return viewOf(g, OWN_PICTURE) !== null || g.sniper?.scoped > 0.5;
}

/**
 * The order matters: a chip's view names what is seen through it, a crane keeps its name even
 * while the view is away, and a vehicle is named only when the view is the player's own. The held
 * tool comes last.
 */
export function toolName(g: Game): string {
  if (g.chip?.viewing) return g.chip.label;
  if (g.player.crane) return t('crane.name');
  if (viewIsAway(g)) return '';
  if (g.player.vehicle) return t('int.car.enter');
  if (g.tool === 'drag') return `${t('tool.drag')} / ${t(`drag.${g.drag?.mode ?? 'grab'}`)}`;
  if (g.tool === 'drone' && g.drone) return t(`dm.k.${g.drone.kind}`);
  return t(`tool.${g.tool}`);
}

// ---- the readout

/** Writes into one record, as it is asked every frame. */
export function readTool(g: Game, gun: GunState | null, out: Readout): void {
  const { crane, vehicle } = g.player;
  // Cleared first, because several branches below write nothing, and the record would still hold
  // the text of the tool before.
  out.value = out.suffix = '';
  // Whatever the player operates comes before what is in hand, so a gun carried in a car shows the
  // car's speed. An under-barrel launcher in use hides the count of the gun it is mounted on.
  if (g.chip?.viewing) readChip(g.chip, out);
  else if (crane) readCrane(crane, out);
  else if (vehicle) readSpeed(vehicle.speed, out);
  else if (gun && g.ugl?.mode) readUnderBarrel(g.ugl, g.tool, out);
  else if (gun) readGun(gun, out);
  else if (g.tool === 'drag') readDrag(g, out);
  else readOther(g, out);
}

/**
 * A car seen without a host gives its speed. With a host, the rounds of the gun it holds are
 * shown; a dropped weapon, or one that is no gun, leaves both texts blank.
 */
function readChip({ car, host }: NonNullable<Game['chip']>, out: Readout): void {
  const weapon = host?.wpn;
  if (!host && car) {
    readSpeed(car.speed, out);
  } else if (weapon && !weapon.dropped && isGun(weapon.kind)) {
    out.value = String(weapon.ammo);
    out.suffix = weapon.reload ? '/ ...' : '';
  }
}

function readCrane(crane: NonNullable<Game['crane']>, out: Readout): void {
  const magnet = t(crane.magnet ? 'crane.mag.on' : 'crane.mag.off');
  // The load is kept in kg and shown in tonnes, so 2500 reads "2.5 t".
  out.value = `${(crane.loadMass / 1000).toFixed(1)} t`;
  out.suffix = `${magnet}  R ${crane.radius.toFixed(1)} m  ${t('crane.rope')} ${crane.rope.toFixed(1)} m`;
}

function readSpeed(speed: number, out: Readout): void {
  // From m/s to km/h without the sign: -10 reads "36", and the suffix adds the R for reverse. That
  // R needs more than 0.2 m/s backwards, so a car that barely rolls at -0.1 shows a plain "0
  // km/h".
  out.value = String(Math.round(Math.abs(speed) * 3.6));
  out.suffix = speed < -0.2 ? 'km/h  R' : 'km/h';
}

function readUnderBarrel(
  ugl: Pick<UnderBarrel, 'busy' | 'loadedOf' | 'typeOf'>,
  tool: string,
  out: Readout,
): void {
  out.value = oneRound(ugl.busy, ugl.loadedOf(tool));
  out.suffix = `/ 1  ${t('gl.round')} ${t(`gl.${ugl.typeOf(tool)}`)}`;
}

function readGun(gun: GunState, out: Readout): void {
  out.value = S.debug.infiniteAmmo ? '--' : String(gun.ammo);
  out.suffix = gun.reloading > 0 ? '/ ...' : `/ ${gun.W.magSize}`;
}

/**
 * One chamber, so the count is 1 or 0. A running reload wins over a loaded round, and undefined
 * counts as no, which gives "0".
 */
function oneRound(reloads: boolean | undefined, loaded: boolean | undefined): string {
  if (S.debug.infiniteAmmo) return '--';
  return reloads ? '...' : loaded ? '1' : '0';
}

/**
 * Each mode fills the record in its own way. A mode without a branch, or no drag system at all,
 * leaves the blanks set by `readTool`.
 */
function readDrag(g: Game, out: Readout): void {
  const { drag } = g;
  if (drag?.mode === 'grab') {
    out.value = t(`drag.pow.${drag.power ?? 1}`);
    out.suffix = t('drag.pow');
  } else if (drag?.mode === 'pin') {
    out.value = t(drag.lobo ? 'drag.pin.lobo' : 'drag.pin.only');
    out.suffix = t('drag.pin.l');
  } else if (drag?.mode === 'rope') {
    out.value = g.ropes?.label ?? '';
    out.suffix = t('rope.len');
  } else if (drag?.mode === 'mop') {
    out.value = g.mop?.label ?? '';
    out.suffix = t('mop.size');
  } else if (drag?.mode === 'team') {
    const { subKey, mode, loadout } = g.factions;
    out.value = t(subKey); // what a click does
    out.suffix = mode === 'fight' ? t(`load.${loadout}`) : 'L';
  }
}

/**
 * Tools without a branch here show no readout, only their name.
 */
function readOther(g: Game, out: Readout): void {
  const { launcher, taser, itemGun } = g;
  if (g.tool === 'grenade') out.value = g.grenades.label;
  else if (g.tool === 'flamer') out.value = g.flamer?.label ?? '';
  else if (g.tool === 'extinguisher') out.value = g.ext?.label ?? '';
  else if (g.tool === 'rocket' && launcher) {
    out.value = oneRound(launcher.busy, launcher.loaded);
    out.suffix = t(launcher.type === 'stinger' ? 'mods.rl.stinger' : 'mods.rl.normal');
  } else if (g.tool === 'itemgun' && itemGun) {
    out.value = itemGun.label;
    out.suffix = itemGun.what;
  } else if (g.tool === 'taser' && taser) {
    // The tiny addend keeps a charge that rounding errors left just under a whole number from
    // losing one percent: 56.9999999 shows 57, while 56.9 still shows 56.
    out.value = `${Math.floor(taser.battery + 0.000001)}%`;
    out.suffix = t(`taser.cart.${taser.cart}`);
  }
}

// ---- the keys

/** The keys that matter now, as one text of hints set apart by three spaces. */
export function contextHint(g: Game, gun: GunState | null): string {
  const { chip, ugl } = g;
  if (chip?.viewing) return t(chip.hintKey);
  // In a vehicle the gun's attachments get no hints, even though the gun is still the chosen tool.
  const armed = gun !== null && !g.player.vehicle;
  const launches = armed && ugl?.has(g.tool);
  let text = launches && ugl?.mode ? t('hint.gl') : fitting(g, known(contextKey(g)));
  const add = (key: string): void => {
    // The gap is added only after existing text, so a gun without a text of its own does not start
    // its hints with an empty one.
    text += (text && GAP) + t(key);
  };
  if (launches && !ugl?.mode) add('hint.glOn');
  if (armed && g.flashlight?.has(g.tool)) add(g.flashlight.on ? 'hint.lightOff' : 'hint.lightOn');
  if (armed && g.laser?.has(g.tool)) {
    add(g.laser.on ? 'hint.laserOff' : 'hint.laserOn');
    add('hint.laserCol');
  }
  const atItsWheel = chip?.car && chip.car === g.player.vehicle; // there its keys mean something else
  if (chip?.link && !atItsWheel) add(chip.hintKey);
  return text;
}

/** A motorbike has no doors that O could open. */
function fitting({ player }: Game, text: string): string {
  // Hints are told apart by their first letter alone, so in the texts shown on a motorbike every
  // hint that begins with O is dropped, whatever it says.
  if (!player.vehicle?.spec.moto) return text;
  return text
    .split(GAP)
    .filter((hint) => !hint.startsWith('O'))
    .join(GAP);
}

/**
 * The first match wins. The busy drone must come before `viewIsAway`, which is also true while the
 * drone has the view and would show the keys of the scope instead. An open spawner gives no hint
 * here.
 */
function contextKey(g: Game): string {
  const { crane, vehicle } = g.player;
  if (crane) return 'hint.crane';
  if (vehicle) return vehicle.rocket ? 'hint.driveRcs' : 'hint.drive';
  if (g.drone?.busy) return g.drone.hintKey;
  if (viewIsAway(g)) return 'hint.barrett';
  if (g.spawner?.active) return '';
  if (g.tool === 'drag') {
    const mode = g.drag?.mode ?? 'grab';
    return mode === 'pin' && g.drag?.lobo ? 'hint.drag.lobo' : `hint.drag.${mode}`;
  }
  if (g.tool === 'rocket' && g.launcher?.type === 'stinger') return 'hint.rocket.s';
  return `hint.${g.tool}`;
}

/** Empty when the key has no text, as for guns from mod packs. */
function known(key: string): string {
  // A key without a text comes back from `t` unchanged, which is how a missing one is recognised.
  const text = t(key);
  return text === key ? '' : text;
}
