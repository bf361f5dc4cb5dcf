// lights.ts: the cabin's lamps, the lights along its floor, its mist, and the lamps in the cockpit's buttons.

import { Color, Fog } from 'three';
import { chance } from '../../core/random';
import { S } from '../../core/settings';
import { drawingCamera } from '../../core/whose-view';
import type { Airbus } from '../airliner';
import type { PushButton } from '../records';
import { daylight } from './scenery';

const LAMP = 6; // intensity of a cabin lamp
const DIMMED = 0.65; // share of the light that goes after a decompression
const FLICKER = { chance: 0.4, low: 0.1 };
const CLEARS = 0.06; // 1/s, of the mist
const CLEAR = { near: 4000, far: 5000 }; // m: out of sight
const BLINK = 3; // half-periods a second

const color = (hex: number) => new Color(hex);
const PATH = { off: color(0x2a1c14), on: color(0xffe6c8) };
const MIST = color(0xd8dcdf);
const FIRE = { burns: color(0xff2a1e), pushed: color(0x6a1a14), off: color(0x2a1210) };
const AGENT = { full: color(0xf2f2ee), used: color(0x3a3a38) };
const AUTOPILOT = { on: color(0x3ef06a), off: color(0x1c2a1e) };
const WARNING = { on: color(0xff2a1e), off: color(0x2a0c0c) };
const UNLIT = color(0x202224);

/** Once a frame of dt s, also in a pause. */
export function lights(a: Airbus, dt: number): void {
  cabinLamps(a, dt);
  mist(a, dt);
  for (const b of a.buttons) b.mat.color.copy(lampOf(a, b));
}

function cabinLamps(a: Airbus, dt: number): void {
  const { dim, spec } = a;
  a.flicker = Math.max(0, a.flicker - dt);
  const drops = a.flicker > 0 && chance(FLICKER.chance);
  const level = S.debug.longDark ? 0 : (1 - DIMMED * dim) * (drops ? FLICKER.low : 1);
  for (const lamp of spec.lamps) lamp.intensity = LAMP * level;
  for (const material of spec.glowMats) material.emissiveIntensity = level;
  spec.pathMat.color.copy(dim > 0.1 ? PATH.on : PATH.off);
}

function mist(a: Airbus, dt: number): void {
  a.fog = Math.max(0, a.fog - CLEARS * dt);
  const thick = a.outside(drawingCamera(a.game).position) ? 0 : a.fog; // who falls sees it all
  a.spec.sky.u.uSmoke.value = thick;
  const { fog } = a.game.world.scene;
  if (!(fog instanceof Fog)) return;
  fog.near = thick > 0.01 ? 0.5 : CLEAR.near;
  fog.far = thick > 0.01 ? 4 + 60 * (1 - thick) ** 2 : CLEAR.far;
  fog.color.copy(MIST).multiplyScalar(daylight());
}

function lampOf(a: Airbus, { kind, eng = 0, n = 0 }: PushButton): Color {
  const { fire, pushed, bottles } = a.eng[eng];
  switch (kind) {
    case 'fire':
      return fire > 0 ? FIRE.burns : pushed ? FIRE.pushed : FIRE.off;
    case 'agent':
      if (!pushed) return UNLIT;
      return bottles[n] ? AGENT.full : AGENT.used;
    case 'ap':
      return a.ap ? AUTOPILOT.on : AUTOPILOT.off;
    case 'mw':
      return a._crc && Math.floor(BLINK * a.time) % 2 === 0 ? WARNING.on : WARNING.off;
    default:
      return UNLIT;
  }
}
