// choices.ts: what a vehicle can be fitted out with, and how it comes onto one.

import { whenDressed } from '../build';
import type { Car } from '../car';
import { KIT_TYPES } from '../rocket-kit/rocket';
import { GEAR_TYPES } from '../specs/front-gear';
import type { CarSpec } from '../specs/spec';
import { WHEEL_TYPES } from '../specs/wheel-types';

/** Colours to be had; null is the one in which the vehicle was built. */
const PRESETS = {
  stock: null,
  silver: 0xa9acaf,
  graphite: 0x4a4d52,
  black: 0x1c1d1f,
  red: 0x9e1b1f,
  blue: 0x1f3a6e,
  green: 0x2f5a3a,
  yellow: 0xc9a227,
  orange: 0xc4621c,
  sand: 0xb8a27a,
  brown: 0x5a3b26,
  custom: null,
} as const;

export type Slot = 'paint' | 'gear' | 'wheels' | 'kit';

/** In the order in which the wheel of the mouse shows them. */
export const OPTIONS: Readonly<Record<Slot, readonly string[]>> = {
  paint: Object.keys(PRESETS),
  gear: GEAR_TYPES,
  wheels: WHEEL_TYPES,
  kit: KIT_TYPES,
};

export type Rgb = [red: number, green: number, blue: number]; // 0..255 each, as seen

/** What all vehicles of a kind wear. Names that nobody knows stay, and mean the factory's. */
export interface Choice extends Record<Slot, string> {
  rgb: Rgb; // of "custom"
  rgbSet?: boolean; // the player has mixed it
}

export function slotsOf({ car, ev }: CarSpec): readonly Slot[] {
  if (!car) return ['paint'];
  return ev ? ['paint', 'gear', 'wheels', 'kit'] : ['paint', 'gear', 'wheels'];
}

export const packed = ([r, g, b]: Readonly<Rgb>): number => (r << 16) | (g << 8) | b;

export const unpacked = (hex: number): Rgb => [(hex >> 16) & 255, (hex >> 8) & 255, hex & 255];

export const colourOf = ({ paintHex, baseColor }: Car): number => paintHex ?? baseColor;

export function chosenColour({ paint, rgb }: Choice, { baseColor }: Car): number {
  if (paint === 'custom') return packed(rgb);
  const preset = Object.entries(PRESETS).find(([name]) => name === paint);
  return preset?.[1] ?? baseColor;
}

/** `anim`: the new colour runs over the body. Patrol cars and the like keep what they have. */
export function applyChoice(car: Car, choice: Choice, anim: boolean): void {
  if (car.fixedPaint) return;
  const colour = chosenColour(choice, car);
  if (colour !== colourOf(car)) car.paint(colour, anim);
  const { spec } = car;
  if (!spec.car) return;
  const gear = GEAR_TYPES.find((type) => type === choice.gear) ?? 'stock';
  if (gear !== car.gearType) car.setGear(gear);
  car.setWheels(choice.wheels);
  if (spec.ev) whenDressed(car, () => car.setKit(choice.kit));
}
