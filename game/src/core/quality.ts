// quality.ts: the graphics presets, and the preferences of a first start, both fitted to the device.

import { COARSE, MAC } from './device';

/** The visual preferences that a preset sets together. */
export interface Visuals {
  vRes: number; // upper limit of render pixels per layout pixel, 0.3..3
  vSsaa: boolean; // supersampling, up to twice the screen's pixels
  vShadows: boolean; // the sun casts shadows
  vShadowMap: string; // texels: 1024, 2048, 4096
  vShadowR: number; // m, half-width of the shadowed area, 16..48
  vSoft: number; // texels of blur at shadow edges, 0.5..3
  vAniso: string; // filtering of the ground: 1, 2, 4, 8, 16
  vNpcShadows: boolean; // people and animals cast shadows
  vBlood: string; // side of the blood atlas: 2048, 3072
  vDyn: boolean; // dynamic resolution
}

/** What the world draws with. */
export interface RenderQuality {
  shadow: number; // texels, side of the sun's shadow map
  shadowR: number; // m, half-width of the shadowed area
  soft: number; // texels of blur at shadow edges
  aniso: number;
}

export function renderQuality({ vShadowMap, vShadowR, vSoft, vAniso }: Visuals): RenderQuality {
  return { shadow: Number(vShadowMap), shadowR: vShadowR, soft: vSoft, aniso: Number(vAniso) };
}

export type Preset = 'low' | 'medium' | 'high' | 'ultra';

/** Frames per second, 0 for none; the preference `fpsCap` is an index into them. */
export const FPS_CAPS = [30, 60, 0] as const;

// biome-ignore format: a table
const DESKTOP: Record<Preset, Visuals> = {
  low:    { vRes: 1,   vSsaa: false, vShadows: false, vShadowMap: '1024', vShadowR: 24, vSoft: 1,   vAniso: '2',  vNpcShadows: false, vBlood: '2048', vDyn: true },
  medium: { vRes: 1.5, vSsaa: false, vShadows: true,  vShadowMap: '2048', vShadowR: 24, vSoft: 1,   vAniso: '4',  vNpcShadows: false, vBlood: '3072', vDyn: true },
  high:   { vRes: 2,   vSsaa: false, vShadows: true,  vShadowMap: '2048', vShadowR: 24, vSoft: 1.5, vAniso: '8',  vNpcShadows: false, vBlood: '3072', vDyn: true },
  ultra:  { vRes: 3,   vSsaa: true,  vShadows: true,  vShadowMap: '4096', vShadowR: 34, vSoft: 2.5, vAniso: '16', vNpcShadows: true,  vBlood: '3072', vDyn: false },
};

// Phones have dense screens and slow memory: more resolution, less shadow and a smaller blood atlas.
// biome-ignore format: a table
const MOBILE: Record<Preset, Visuals> = {
  low:    { vRes: 2,   vSsaa: false, vShadows: false, vShadowMap: '1024', vShadowR: 24, vSoft: 1,   vAniso: '2',  vNpcShadows: false, vBlood: '2048', vDyn: true },
  medium: { vRes: 2.5, vSsaa: false, vShadows: false, vShadowMap: '1024', vShadowR: 24, vSoft: 1,   vAniso: '4',  vNpcShadows: false, vBlood: '2048', vDyn: true },
  high:   { vRes: 3,   vSsaa: false, vShadows: true,  vShadowMap: '1024', vShadowR: 24, vSoft: 1.5, vAniso: '8',  vNpcShadows: false, vBlood: '2048', vDyn: true },
  ultra:  { vRes: 3,   vSsaa: false, vShadows: true,  vShadowMap: '2048', vShadowR: 24, vSoft: 1.5, vAniso: '16', vNpcShadows: false, vBlood: '3072', vDyn: true },
};

export const QUALITY: Readonly<Record<Preset, Readonly<Visuals>>> = COARSE ? MOBILE : DESKTOP;

export const BASE_PRESET: Preset = COARSE ? 'low' : 'medium';

/** The preferences of a first start. Choices are texts, also those that look like numbers. */
export const DEFAULTS = {
  lang: 'auto', // auto, en, zh
  quality: BASE_PRESET as string, // a preset, or custom once a visual was changed by itself
  ...QUALITY[BASE_PRESET],
  fpsCap: COARSE ? 1 : 2, // index into FPS_CAPS
  scopeQ: COARSE ? 'low' : 'high', // high magnifies only inside the lens of the 4x optic
  bulletCam: 'sometimes', // never, sometimes, always

  gore: 'full', // full, reduced, off
  dismember: true,
  vomit: true,
  excreta: true,
  flies: true,
  bloodDry: true,
  damageFeed: true,
  skinHoles: true,
  xrayPulse: true,
  censor: false,

  femaleNpc: '50', // percent: 0, 25, 50, 75, 100
  buddyAid: false,
  noQuarter: false,
  bodycam: false, // stored only

  master: 0.8, // volumes 0..1
  sfx: 0.75,
  music: 0.7,
  ui: 0.8,
  screams: false,
  coughs: false,
  audioLite: COARSE,

  sens: 1, // mouse, 0.2..3
  scroll: MAC ? 0.6 : 1, // wheel, 0.2..3: Mac trackpads send long runs of small wheel events
  invertScroll: false,
  touch: 'auto', // auto, on, off
  touchLook: 1, // 0.2..3
  touchDrone: '', // one, dual; empty asks at the first flight
  touchLeftFire: true,
  touchCar: '', // stick, pedals; empty asks at the first drive
};

export type Prefs = typeof DEFAULTS;

/** Names of the preferences of one type. */
export type PrefsOf<T> = { [K in keyof Prefs]: Prefs[K] extends T ? K : never }[keyof Prefs];

const VOLUME = [0, 1] as const;
const SENSITIVITY = [0.2, 3] as const;

/** From and to: what sliders offer, and what a stored number may be. */
export const RANGES: Readonly<Record<PrefsOf<number>, readonly [from: number, to: number]>> = {
  vRes: [0.3, 3],
  vShadowR: [16, 48],
  vSoft: [0.5, 3],
  fpsCap: [0, FPS_CAPS.length - 1],
  master: VOLUME,
  sfx: VOLUME,
  music: VOLUME,
  ui: VOLUME,
  sens: SENSITIVITY,
  scroll: SENSITIVITY,
  touchLook: SENSITIVITY,
};
