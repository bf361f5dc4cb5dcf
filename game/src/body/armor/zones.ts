// zones.ts: what each piece covers, in the rest pose of the standard body, and how much it holds there. No armour
// geometry is ever traced. Energies in J: a pistol bullet has about 560, a rifle bullet 2000, a fragment under 300.

import { clamp } from '../../core/maths';
import type { SkinBone } from '../shape/body-def';
import { B } from '../skeleton/bones';
import { combatRim, edgeDeg, HC } from './helmets';
import { ring } from './torso';
import { BACK, FRONT, policeTop } from './vest-parts';
import type { ArmorState } from './wear';

export type ArmorPart =
  | 'head'
  | 'visor'
  | 'front'
  | 'back'
  | 'side'
  | 'shoulder'
  | 'collar'
  | 'groin'
  | 'butt'
  | 'torso'
  | 'arm'
  | 'c4';

export interface ArmorZone {
  readonly T: number; // J that it stops half of the time
  readonly hard: boolean; // rings, throws sparks, stops every blade
  readonly part: ArmorPart;
  readonly c4?: boolean; // the charges of a bomb vest
  readonly blunt?: number; // x, of what a stopped shot does to the body behind it; 1
}

type Point = Readonly<Float32Array>;

const zone = (part: ArmorPart, T: number, hard: boolean): ArmorZone => ({ part, T, hard });

// ---- helmets

const HEAD = {
  hardhat: zone('head', 120, true),
  steel: zone('head', 650, true),
  combat: zone('head', 1300, true),
  combatVisor: zone('visor', 300, true),
  motoVisor: zone('visor', 120, false),
  moto: zone('head', 260, false),
  medieval: zone('head', 480, true),
  diamond: zone('head', Number.POSITIVE_INFINITY, true),
};

const HARDHAT = edgeDeg(80, 82, 82);
const STEEL = edgeDeg(82, 99, 103);
const THROAT = 1.5; // m: lower, no helmet reaches

function zoneHead(id: string, [x, y, z]: Point): ArmorZone | null {
  if (y < THROAT) return null;
  const qx = x / 0.1;
  const qy = (y - HC.y) / 0.117;
  const qz = (z - HC.z) / 0.12;
  const theta = Math.acos(clamp(qy / (Math.hypot(qx, qy, qz) || 1), -1, 1));
  const phi = Math.atan2(qx, qz);
  const aside = Math.abs(phi);
  switch (id) {
    case 'hardhat':
      return theta < HARDHAT(phi) - 0.05 ? HEAD.hardhat : null;
    case 'steel':
      return theta < STEEL(phi) ? HEAD.steel : null;
    case 'combat':
      if (theta < combatRim(phi)) return HEAD.combat;
      return aside < 1.2 && y > 1.622 && y < 1.71 ? HEAD.combatVisor : null;
    case 'moto':
      return aside < 1 && theta > 1.13 && theta < 1.66 ? HEAD.motoVisor : HEAD.moto;
    case 'medieval': {
      const slit = Math.abs(y - HC.y) < 0.0085 && Math.cos(phi) > 0.42 && Math.abs(x) > 0.011;
      return y >= 1.52 && !slit ? HEAD.medieval : null;
    }
    case 'diamond':
      return inDiamond(Math.abs(x) / 0.09, y, (z - 0.003) / 0.115) ? HEAD.diamond : null;
    default:
      return null;
  }
}

/** Open at the face. */
const inDiamond = (xr: number, y: number, zr: number): boolean =>
  y >= 1.71 || (zr < -0.6 && y >= 1.59) || (xr > Math.abs(zr) && y >= 1.62);

// ---- vests

const VEST = {
  c4: { part: 'c4', T: 0, hard: false, c4: true } satisfies ArmorZone,
  front: zone('front', 1000, false),
  back: zone('back', 1000, false),
  side: zone('side', 300, false),
};
const CARRIER = {
  front: zone('front', 3000, true),
  back: zone('back', 3000, true),
  side: zone('side', 2600, true),
  shoulder: zone('shoulder', 1000, false),
  collar: zone('collar', 900, false),
  groin: zone('groin', 1000, false),
  butt: zone('butt', 1000, false),
};
const MAIL = {
  torso: zone('torso', Number.POSITIVE_INFINITY, true),
  arm: zone('arm', Number.POSITIVE_INFINITY, true),
};

const TRUNK: ReadonlySet<SkinBone> = new Set([B.PELVIS, B.SPINE, B.CHEST, B.NECK]);
const UPPER_ARMS: ReadonlySet<SkinBone> = new Set([B.UPARM1_L, B.UPARM2_L, B.UPARM1_R, B.UPARM2_R]);

function zoneBody(id: string, bone: SkinBone, [x, y, z]: Point, worn: ArmorState): ArmorZone | null {
  if (id === 'chainmail') {
    if (TRUNK.has(bone)) return y >= 0.97 && y <= 1.49 ? MAIL.torso : null;
    return UPPER_ARMS.has(bone) && y >= 1.25 ? MAIL.arm : null;
  }
  if (!TRUNK.has(bone)) return null;
  const phi = Math.atan2(x, z - ring(clamp(y, 0.9, 1.47))[3]);
  const a = Math.abs(phi);
  switch (id) {
    case 'bomb':
      if (a < 0.62 && y > 1.13 && y < 1.31) return VEST.c4;
      return inVest(a, phi, y, VEST);
    case 'police':
      return inVest(a, phi, y, VEST);
    case 'custom':
      return ownVest(a, phi, y, worn);
    case 'military':
      return inCarrier(a, x, y);
    default:
      return null;
  }
}

type Panels = Readonly<Record<'front' | 'back' | 'side', ArmorZone>>;

function inVest(a: number, phi: number, y: number, { front, back, side }: Panels): ArmorZone | null {
  if (a < FRONT && y >= 1.05 && y <= policeTop(phi)) return front;
  if (a > Math.PI - BACK && y >= 1.06 && y <= 1.45) return back;
  return y >= 1.1 && y <= 1.25 ? side : null;
}

function inCarrier(a: number, x: number, y: number): ArmorZone | null {
  const behind = Math.PI - a;
  if (a < 0.95 && y >= 1.1 && y <= 1.44) return CARRIER.front;
  if (behind < 0.95 && y >= 1.1 && y <= 1.455) return CARRIER.back;
  if (y >= 1.09 && y <= 1.3) return CARRIER.side;
  if (y > 1.42 && Math.abs(x) > 0.07 && Math.abs(x) < 0.145) return CARRIER.shoulder;
  if (y > 1.465 && a > 0.9) return CARRIER.collar;
  if (a < 0.45 && y >= 0.84 && y < 1.1) return CARRIER.groin;
  return behind < 0.55 && y >= 0.86 && y < 1.1 ? CARRIER.butt : null;
}

// ---- the player's own vest

interface OwnZone {
  part: ArmorPart;
  T: number;
  hard: boolean;
  blunt: number;
}

const ownZone = (part: ArmorPart): OwnZone => ({ part, T: 0, hard: false, blunt: 1 });
const own = { front: ownZone('front'), back: ownZone('back'), side: ownZone('side') };

/** Returns shared records: read them before the next question. */
function ownVest(a: number, phi: number, y: number, { vest }: ArmorState): ArmorZone | null {
  if (!vest) return null;
  const record = inVest(a, phi, y, own);
  if (record === own.side && vest.sideT <= 0) return null;
  own.front.T = plateLeft(vest, vest.cracks.front);
  own.back.T = plateLeft(vest, vest.cracks.back);
  own.side.T = vest.sideT;
  own.front.hard = own.back.hard = vest.hard;
  own.front.blunt = own.back.blunt = own.side.blunt = vest.blunt;
  return record;
}

/** Each crack takes a third of what the ceramic holds. A plate never falls below a quarter of the whole vest. */
const plateLeft = ({ T, ceramicT }: NonNullable<ArmorState['vest']>, cracks: number): number =>
  Math.max(0.25 * T, T - ceramicT * Math.min(0.85, 0.35 * cracks));

/** What covers a point of the skin. The helmet comes before the vest at head and neck. */
export function zoneAt(worn: ArmorState, bone: SkinBone, rp: Point): ArmorZone | null {
  const helmet = bone === B.HEAD || bone === B.NECK ? zoneHead(worn.head, rp) : null;
  return helmet ?? zoneBody(worn.body, bone, rp, worn);
}
