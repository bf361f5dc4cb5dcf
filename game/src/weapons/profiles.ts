// profiles.ts: how each gun cycles, reloads, kicks and sounds, and what its bullets do. The pistol's profile is the
// live S.weapon, so the debug menu tunes it; the other rows are shared by all who hold such a gun and never change.

export type SoundKind = 'pistol' | 'rifle' | 'shotgun' | 'sniper';

/** Ammunition other than standard ball. */
export type Round = 'ap' | '20ga' | 'bean' | 'dragon' | 'pepper' | 'custom';

export interface GunProfile {
  magSize: number; // rounds

  // Reload: of a magazine, or round by round
  reloadTime?: number; // s
  shellReload?: number; // s a round; only tube-fed shotguns have it
  rlSeq?: 'uzi' | 'mp5' | 'revolver'; // its sounds and motions come in stages

  // Fire
  rpm: number; // rounds/min at most
  auto?: boolean; // fires while the trigger is held
  pellets?: number; // a shot; any number makes it a shotgun by sound
  pelletSpread?: number; // deg from the shot's axis at most

  // Bullet
  muzzleVelocity: number; // m/s
  bulletMass: number; // kg
  penetrationCm: number; // cm of soft tissue
  boneCostCm: number; // cm of that for a long bone
  dragK?: number; // 1/m: the speed falls by e^-(dragK x m)
  gravK?: number; // x
  zero?: number; // m at which it crosses the line of sight
  maxRange?: number; // m; 250

  // Hit, each x on the ordinary effect
  holeK?: number;
  bleedK?: number;
  sevK?: number;
  pushK?: number;
  knockK?: number; // chance that a hit knocks down
  apK?: number; // against armour; 3 for `ap` rounds
  impactScale?: number; // push of every gun's hits; only S.weapon has it

  // Spread, degrees
  spreadHip: number;
  spreadAds: number; // aiming
  spreadPerShot: number;
  spreadRecover: number; // deg/s

  // Recoil
  recoilKickUp: number; // deg
  recoilKickSide: number; // deg
  recoilPunchBack: number; // m
  adsTime: number; // s to the sights
  blast?: number; // strength of a heavy muzzle blast

  // Sound
  loud?: number; // x a pistol
  alert?: number; // x 60 m within which it is heard; `loud`
  gainK?: number; // x
  snd?: string; // its own recordings
  rlSnd?: string; // reload recordings of another gun
  sk?: SoundKind;
  fireSample?: string; // recordings of a mod
  reloadSample?: string;
  doneSample?: string;

  // Parts
  scope?: readonly number[]; // magnifications
  noShell?: boolean; // cases stay in the cylinder
  cock?: boolean; // the hammer is cocked after each shot

  // What is mounted or loaded
  suppressed?: boolean;
  round?: Round;
  blackPowder?: boolean;
}

/** The fields that are numbers. */
export type Amount = {
  [K in keyof GunProfile]-?: GunProfile[K] extends number | undefined ? K : never;
}[keyof GunProfile];

export type GunId = 'ak' | 'shotgun' | 'barrett' | 'uzi' | 'revolver' | 'ar' | 'mp5';

export const GUNS: Readonly<Record<GunId, GunProfile>> = {
  ak: {
    magSize: 30,
    reloadTime: 2.5,
    rpm: 600,
    auto: true,
    muzzleVelocity: 715,
    bulletMass: 0.0079,
    penetrationCm: 95,
    boneCostCm: 8,
    spreadHip: 2.4,
    spreadAds: 0.22,
    spreadPerShot: 0.55,
    spreadRecover: 5,
    recoilKickUp: 1.5,
    recoilKickSide: 1.0,
    recoilPunchBack: 0.1,
    adsTime: 0.2,
    loud: 1.5,
  },
  shotgun: {
    magSize: 6,
    shellReload: 0.5,
    rpm: 75,
    auto: false,
    pellets: 9,
    pelletSpread: 2.4,
    muzzleVelocity: 400,
    bulletMass: 0.0035,
    penetrationCm: 34,
    boneCostCm: 14,
    spreadHip: 1.0,
    spreadAds: 0.2,
    spreadPerShot: 1.5,
    spreadRecover: 4,
    recoilKickUp: 5.5,
    recoilKickSide: 1.2,
    recoilPunchBack: 0.3,
    adsTime: 0.2,
    loud: 1.7,
  },
  // So much gravity and so near a zero that the drop shows within a map: 9 cm at 60 m, 85 cm at 150 m.
  barrett: {
    magSize: 10,
    reloadTime: 3.6,
    rpm: 110,
    auto: false,
    muzzleVelocity: 853,
    bulletMass: 0.042,
    penetrationCm: 320,
    boneCostCm: 3,
    dragK: 0.00032,
    gravK: 7,
    zero: 30,
    maxRange: 1500,
    spreadHip: 4.5,
    spreadAds: 0,
    spreadPerShot: 3,
    spreadRecover: 2.2,
    recoilKickUp: 8,
    recoilKickSide: 1.6,
    recoilPunchBack: 0.38,
    adsTime: 0.42,
    loud: 2.8,
    scope: [4, 8, 15],
  },
  uzi: {
    magSize: 25,
    reloadTime: 2.3,
    rlSeq: 'uzi',
    rpm: 950,
    auto: true,
    muzzleVelocity: 390,
    bulletMass: 0.0075,
    penetrationCm: 55,
    boneCostCm: 11,
    spreadHip: 2.2,
    spreadAds: 0.3,
    spreadPerShot: 0.45,
    spreadRecover: 6,
    recoilKickUp: 1.0,
    recoilKickSide: 0.9,
    recoilPunchBack: 0.07,
    adsTime: 0.15,
    loud: 1.05,
    snd: 'uzi',
    sk: 'pistol',
  },
  revolver: {
    magSize: 6,
    reloadTime: 3.2,
    rlSeq: 'revolver',
    rpm: 150,
    auto: false,
    muzzleVelocity: 470,
    bulletMass: 0.0117,
    penetrationCm: 115,
    boneCostCm: 6,
    holeK: 2.3,
    bleedK: 2.2,
    sevK: 1.9,
    pushK: 2.6,
    knockK: 0.55,
    spreadHip: 1.6,
    spreadAds: 0.1,
    spreadPerShot: 3.6,
    spreadRecover: 3.5,
    recoilKickUp: 11,
    recoilKickSide: 2.2,
    recoilPunchBack: 0.5,
    adsTime: 0.17,
    blast: 1,
    loud: 2.0,
    gainK: 1.55,
    snd: 'revolver',
    sk: 'pistol',
    noShell: true,
    cock: true,
  },
  ar: {
    magSize: 30,
    reloadTime: 2.2,
    rpm: 800,
    auto: true,
    muzzleVelocity: 920,
    bulletMass: 0.004,
    penetrationCm: 70,
    boneCostCm: 9.5,
    spreadHip: 2.0,
    spreadAds: 0.3,
    spreadPerShot: 0.35,
    spreadRecover: 6,
    recoilKickUp: 0.8,
    recoilKickSide: 0.6,
    recoilPunchBack: 0.06,
    adsTime: 0.16,
    loud: 1.2,
    snd: 'ar',
    rlSnd: 'ak',
  },
  mp5: {
    magSize: 30,
    reloadTime: 2.6,
    rlSeq: 'mp5',
    rpm: 800,
    auto: true,
    muzzleVelocity: 400,
    bulletMass: 0.0075,
    penetrationCm: 60,
    boneCostCm: 10.5,
    spreadHip: 1.9,
    spreadAds: 0.18,
    spreadPerShot: 0.3,
    spreadRecover: 7,
    recoilKickUp: 0.7,
    recoilKickSide: 0.5,
    recoilPunchBack: 0.05,
    adsTime: 0.17,
    loud: 1.1,
    snd: 'mp5',
    sk: 'pistol',
  },
};

/** Recordings of guns that have none of their own. */
const GUN_SFX: Readonly<Record<SoundKind, string>> = {
  pistol: 'glock',
  rifle: 'ak',
  shotgun: 'shotgun',
  sniper: 'barrett',
};

export function soundKind(W: GunProfile): SoundKind {
  if (W.sk) return W.sk;
  if (W.pellets) return 'shotgun';
  if (W.scope) return 'sniper';
  return W.auto ? 'rifle' : 'pistol';
}

/** Prefix of the reload recordings. */
export function reloadSounds(W: GunProfile): string {
  return W.rlSnd ?? W.snd ?? GUN_SFX[soundKind(W)];
}
