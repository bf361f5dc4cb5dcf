// menu.ts: the keys by which the player changes the held gun, or looks it over. It runs before the guns: what it has used
// of the mouse, they no longer see.

import { getCustom } from '../../core/custom';
import type { Input } from '../../core/input';
import { approach, clamp } from '../../core/maths';
import { RL_TYPES } from '../rocket/kinds';
import type { GunMods } from './gun-mods';
import { LOOK_TIME, lookPose } from './look-pose';
import { GUN_OPTS, slotsOf } from './offer';
import { IL_TYPES, save } from './saved';

const TWICE = 0.3; // s between two presses that count as one
const LOWER = 15; // 1/s
const LOOK_ENDS = 14; // 1/s
const AIMED = 0.9; // of the way to the sights
const POWER = 0.5; // x that one notch of the wheel changes

/** Tools that are changed in one respect alone. */
export const SINGLE: Readonly<Record<string, 'gren' | 'rl' | 'il'>> = {
  grenade: 'gren',
  rocket: 'rl',
  itemgun: 'il',
};

/** True while the menu is open. */
export function updateMenu(m: GunMods, dt: number, input: Input, tool: string, free: boolean): boolean {
  m._clock += dt;
  const pressed = input.justPressed('KeyL');
  const lookable = free && canLook(m, tool);
  const twice = pressed && lookable && isSecondPress(m);
  if (twice) {
    m.open = false;
    m._lookT = 0;
    m._looked = tool;
  }
  if (!free || !canChange(m, tool)) m.open = false;
  else if (pressed && !twice) toggle(m, tool);
  lookOver(m, dt, input, tool, lookable);
  turnPower(m, input, tool, free);
  if (m.open && m.kind !== tool) show(m, tool);
  if (m.open && input.mouseJustPressed(0)) m.open = false; // the gun takes the press for its trigger
  if (m.open) {
    if (SINGLE[tool]) changeSingle(m, input, tool);
    else changeGun(m, input);
    const { player } = m.game;
    player.ads = false;
    player.adsBlend *= Math.exp(-LOWER * dt);
  }
  m.vm.inspect = m.open && tool === 'pistol';
  m.longGuns.inspect = m.open && m.longGuns.models.has(tool);
  return m.open;
}

const canLook = ({ vm, longGuns }: GunMods, tool: string) =>
  tool === 'pistol'
    ? Boolean(vm.parts)
    : longGuns.models.has(tool) || tool === 'rocket' || tool === 'itemgun';

function canChange({ vm }: GunMods, tool: string): boolean {
  if (tool === 'grenade') return getCustom('grenade') !== null;
  return Object.hasOwn(SINGLE, tool) || (GUN_OPTS.has(tool) && (tool !== 'pistol' || Boolean(vm.parts)));
}

/** A third press begins anew. */
function isSecondPress(m: GunMods): boolean {
  const twice = m._clock - m._pressed < TWICE;
  m._pressed = twice ? Number.NEGATIVE_INFINITY : m._clock;
  return twice;
}

function toggle(m: GunMods, tool: string): void {
  m.open = !m.open;
  if (m.open) {
    show(m, tool);
    m.fetchOptics();
  }
  m.game.audio.click(0.3);
}

function show(m: GunMods, tool: string): void {
  m.kind = tool;
  m.slot = 0;
  m.changes++;
}

// ---- looking the gun over

function lookOver(m: GunMods, dt: number, input: Input, tool: string, lookable: boolean): void {
  const busy = input.mouseJustPressed(0) || input.mouseDown(2) || input.justPressed('KeyR');
  if (m._lookT >= 0) {
    if (!lookable || m.open || busy || tool !== m._looked || m.game.player.sprinting) m._lookT = -1;
    else m._lookT += dt;
    if (m._lookT > LOOK_TIME) m._lookT = -1;
  }
  if (m._lookT >= 0) lookPose(m._lookT, m.look);
  else m.look.w -= m.look.w * approach(LOOK_ENDS, dt);
}

// ---- the wheel

/** Notches since the last frame, taken from all who come later. */
function wheelOf(input: Input): number {
  const { wheel } = input;
  input.wheel = 0;
  return wheel;
}

/** The eye at it, an optic can be turned up and down. */
function turnPower(m: GunMods, input: Input, tool: string, free: boolean): void {
  const { player, audio } = m.game;
  const zooms = m.longGuns.models.get(tool)?.userData.zooms;
  if (!zooms || !free || m.open || !player.ads || player.adsBlend <= AIMED || !input.wheel) return;
  const before = m.pz;
  m.pz = clamp(m.pz + POWER * Math.sign(wheelOf(input)), ...zooms);
  if (m.pz !== before) audio.click(0.25);
}

function changeGun(m: GunMods, input: Input): void {
  const next = input.mouseJustPressed(2);
  if (!next && !input.wheel) return;
  const slots = slotsOf(m.kind);
  if (next) {
    m.slot = (m.slot + 1) % slots.length;
    m.changes++;
    m.game.audio.click(0.25);
  }
  const slot = slots[m.slot];
  const [list, sel] = [GUN_OPTS.get(m.kind)?.[slot], m.sel.get(m.kind)];
  if (!input.wheel || !list || !sel) return;
  sel[slot] = neighbour(list, sel[slot] ?? list[0], wheelOf(input));
  m.apply(m.kind);
  changed(m);
}

function changeSingle(m: GunMods, input: Input, tool: string): void {
  if (!input.wheel) return;
  const wheel = wheelOf(input);
  const what = SINGLE[tool];
  if (what === 'gren') m.gren = m.gren === 'frag' ? 'custom' : 'frag';
  else if (what === 'rl') m.rl = neighbour(RL_TYPES, m.rl, wheel);
  else m.il = neighbour(IL_TYPES, m.il, wheel);
  changed(m);
}

/** Rolled forward, the wheel goes back in the list. */
function neighbour<T extends string>(list: readonly T[], now: T, wheel: number): T {
  const i = list.indexOf(now) - Math.sign(wheel);
  return list[(i + list.length) % list.length];
}

function changed(m: GunMods): void {
  m.changes++;
  save(m);
  m.game.audio.click(0.4);
}
