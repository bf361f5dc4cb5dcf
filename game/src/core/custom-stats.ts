// custom-stats.ts: what the player's own bullet, grenade and vest do, in the numbers that guns, explosions and armour
// reckon with.

import type { ExplodeOpts } from '../game';
import type { GunProfile } from '../weapons/profiles';
import {
  type Charge,
  type CustomBullet,
  type CustomGrenade,
  type CustomVest,
  getCustom,
  type Powder,
  type VestMat,
} from './custom';
import { clamp } from './maths';

// ---- the bullet

/** Factors on the stock cartridge of the gun that fires it. Lead, at a middle charge, is close to 1. */
export interface BulletStats {
  massK: number;
  vK: number;
  E: number; // energy
  penK: number; // through soft tissue
  boneK: number; // what a bone takes from it
  apK: number; // divides what armour stops
  expand: number;
  holeK: number;
  bleedK: number;
  sevK: number;
  knockK: number; // chance that it knocks somebody down whom it stays in
  pushK: number;
  recoilK: number;
  loudK: number;
  alertK: number;
  black: boolean;
  dragK: number; // 1/m
}

const LEAD = 11.3; // g/cm3
const POWDER_E: Readonly<Record<Powder, number>> = { smokeless: 1, black: 0.7 };
const CHARGE_E: Readonly<Record<Charge, number>> = { low: 0.5, mid: 1, high: 1.5 };
const CHARGE_P: Readonly<Record<Charge, number>> = { low: 0.75, mid: 1, high: 1.3 };
const CHARGE_LOUD: Readonly<Record<Charge, number>> = { low: 0.75, mid: 1, high: 1.2 };
const CHARGE_ALERT: Readonly<Record<Charge, number>> = { low: 0.8, mid: 1, high: 1.2 };
const FASTEST = 2.2; // x

export function bulletStats(b: CustomBullet | null = getCustom('bullet')): BulletStats | null {
  if (!b) return null;
  const { dens, hard, exp, powder, charge } = b;
  const black = powder === 'black';
  const massK = (0.5 + 18.8 * dens) / LEAD;
  // A light tip leaves faster, but takes up less of the powder's energy.
  const vK = Math.min(FASTEST, Math.sqrt(POWDER_E[powder] * CHARGE_E[charge]) * massK ** -0.3);
  const E = massK * vK ** 2;
  const light = Math.max(0, (0.3 - massK) / 0.3);
  const open = exp * (1 - 0.5 * hard); // a hard tip hardly opens
  return {
    massK,
    vK,
    E,
    penK: 0.78 * Math.sqrt(E) * massK ** 0.32 * (0.7 + 0.6 * hard) * (1 - 0.45 * exp) * CHARGE_P[charge],
    boneK: 1.45 - 0.95 * hard + 5 * light,
    apK: hard < 0.4 ? 0.6 + 0.9 * hard : 1 + 2.4 * ((hard - 0.4) / 0.6) ** 1.4,
    expand: open,
    holeK: 0.75 + 1.6 * open,
    bleedK: 0.6 + 2.4 * open,
    sevK: 0.8 + 0.9 * open + 0.25 * Math.min(1.5, E) - 0.3 * light,
    knockK: Math.min(0.85, 0.42 * Math.min(2, E) * (0.25 + open)),
    pushK: 0.6 + 0.9 * Math.sqrt(Math.min(2.5, E)) * (0.4 + open),
    recoilK: (massK * vK) ** 0.8,
    loudK: (black ? 1.45 : 1) * CHARGE_LOUD[charge],
    alertK: (black ? 1.7 : 1) * CHARGE_ALERT[charge],
    black,
    dragK: 0.035 * light,
  };
}

/** What a gun's own changes have made of its profile so far. */
export type GunOverlay = Partial<GunProfile> & { expand?: number };

type Factor =
  | 'bulletMass'
  | 'muzzleVelocity'
  | 'penetrationCm'
  | 'boneCostCm'
  | 'recoilKickUp'
  | 'recoilKickSide'
  | 'loud'
  | 'spreadHip'
  | 'spreadAds';

/** Loads the gun with it: the last thing to be laid over its profile `B`. */
export function bulletOver(o: GunOverlay, B: Readonly<GunProfile>): void {
  const s = bulletStats();
  if (!s) return;
  const times = (key: Factor, f: number) => {
    o[key] = (o[key] ?? B[key] ?? 1) * f;
  };
  o.round = 'custom';
  times('bulletMass', s.massK);
  times('muzzleVelocity', s.vK);
  times('penetrationCm', s.penK);
  times('boneCostCm', s.boneK);
  const kick = 0.6 + 0.4 * s.recoilK;
  times('recoilKickUp', kick);
  times('recoilKickSide', kick);
  times('loud', s.loudK);
  o.alert = (o.alert ?? B.loud ?? 1) * s.alertK; // black powder is heard farther even through a suppressor
  if (s.black) {
    times('spreadHip', 1.15);
    times('spreadAds', 1.4);
  }
  const { apK, expand, holeK, bleedK, sevK, knockK, pushK } = s;
  Object.assign(o, { apK, expand, holeK, bleedK, sevK, knockK, pushK, blackPowder: s.black, gainK: s.loudK });
  if (s.dragK > 0) o.dragK = (o.dragK ?? B.dragK ?? 0) + s.dragK;
}

// ---- the grenade

/** What the explosion is told, and the share of the shell that the filler has, for the panel. */
export type GrenadeStats = ExplodeOpts & { tnt: number; fill: number };

const HAND_GRENADE = 0.25; // kg

export function grenadeStats(g: CustomGrenade | null = getCustom('grenade')): GrenadeStats | null {
  if (!g) return null;
  const { core, filler } = g;
  const fill = 1 - core ** 2;
  const tnt = 0.03 + 1.5 * core ** 2.25; // its volume ^ 0.75
  const vK = Math.sqrt(tnt / HAND_GRENADE);
  const shell = Math.round(200 + 150 * Math.min(1, tnt / 0.5));
  const speed = (base: number, most: number) => Math.min(most, base * vK ** 0.4);
  const all = {
    tnt,
    fill,
    pushK: Math.max(0.5, 1 + 1.6 * (tnt - HAND_GRENADE)),
    frags: shell,
    fragK: 1,
    fragMass: 0.0003,
    fragDecay: 6.5,
  };
  if (filler === 'nails') {
    return {
      ...all,
      frags: Math.round(shell + 620 * fill),
      fragV: speed(1150, 1700),
      fragK: 1.7,
      fragMass: 0.0012,
      fragDecay: 9.5,
      fragCap: 34,
      fragBleed: 1.8,
    };
  }
  if (filler === 'rubber') {
    const rubberV = Math.min(320, 190 * vK ** 0.45);
    return { ...all, fragV: speed(1300, 1600), rubber: Math.round(420 * fill), rubberV };
  }
  return { ...all, fragV: speed(1350, 1700) };
}

// ---- the vest

export interface VestLayer {
  T: number; // J that it stops
  kg: number;
  mm: number;
  hard?: boolean; // breaks or flattens the bullet
  blunt: number; // share of the blow that gets through
  brittle?: boolean; // cracks where it is hit
}

export const VEST_SPEC: Readonly<Record<VestMat, VestLayer>> = {
  kevlar: { T: 420, kg: 1.1, mm: 7, blunt: 0.85 },
  ceramic: { T: 1500, kg: 2.6, mm: 10, hard: true, blunt: 1, brittle: true },
  steel: { T: 1150, kg: 4.2, mm: 6, hard: true, blunt: 1.6 },
  foam: { T: 60, kg: 0.35, mm: 12, blunt: 0.45 },
};

export interface VestStats {
  T: number; // J, front and back
  sideT: number; // J: only soft layers go round
  kg: number;
  mm: number;
  hard: boolean; // the outer layer
  blunt: number;
  brittle: boolean;
  speedK: number; // of the wearer
}

const CAUGHT = 1.3; // x: a soft layer behind a hard one catches what that has broken

export function vestStats(v: CustomVest | null = getCustom('vest')): VestStats | null {
  if (!v) return null;
  const layers = v.layers.map((id) => VEST_SPEC[id]);
  const sum: VestStats = {
    T: 0,
    sideT: 0,
    kg: 0,
    mm: 0,
    hard: Boolean(layers[0].hard),
    blunt: 1,
    brittle: false,
    speedK: 1,
  };
  let behindHard = false;
  for (const { T, kg, mm, hard, blunt, brittle } of layers) {
    sum.T += T * (!hard && behindHard ? CAUGHT : 1);
    if (!hard) sum.sideT += 0.6 * T;
    sum.kg += kg;
    sum.mm += mm;
    sum.blunt *= blunt;
    sum.brittle ||= Boolean(brittle);
    behindHard ||= Boolean(hard);
  }
  if (!layers[layers.length - 1].hard) sum.blunt *= 0.9;
  sum.speedK = clamp(1.06 - 0.04 * (sum.kg - 1.5), 0.6, 1.05);
  return sum;
}
