// physiology.ts: what injuries do to a body over time. Each creature owns one record of numbers: wounds,
// water, fire and first aid write into it, minds, muscles and the HUD read it.

import { FRACTION, smoothstep } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Wound } from '../creature/wounds';
import { bleed } from './bleeding';
import { checkConsciousness, supplyBrain } from './brain';
import { breathe, type DrownStage, drownStage, press, saturate, ventilate } from './breathing';
import { checkArrest, circulate, pulse } from './circulation';
import { keepAlive, letDie, putOff } from './god-mode';
import * as treatment from './treatment';

export type InjuryType =
  | 'artery'
  | 'vein'
  | 'organ'
  | 'rupture'
  | 'tissue'
  | 'fracture'
  | 'comminuted'
  | 'nerve'
  | 'cord'
  | 'brain'
  | 'pneumo'
  | 'blunt'
  | 'burn'
  | 'amputation'
  | 'crush'
  | 'flattened'
  | 'evisc'
  | 'skullburst'
  | 'shattered'
  | 'openfx'
  | 'boneout';

export interface Injury {
  type: InjuryType; // labelled by the text 'inj.' + type
  key: string; // text key of what is hurt
  bleed: number; // ml/s through the open wound at normal pressure; 0 bleeds not at all
  clot: number; // 0..1 closed
  internal: boolean; // the blood stays in the body, bar a little that seeps out
  pain: number;
  wound: Wound | null | -1; // the skin wound it bleeds from; -1 on an injury that never bled
  carotid: boolean; // takes blood from the brain
  intoAirway: boolean; // coughed up; so is every bleed with a `pneumo`
  rate: number; // ml/s now
  dress: number; // 0..1, pressure of a dressing or tourniquet
  pneumo: 'lungL' | 'lungR' | null; // the lung that collapses through it
  ligated?: boolean; // tied off by field surgery
}

/** '' while alive; others add what they kill by. */
export type DeathCause =
  | ''
  | 'arrest'
  | 'hypoxia'
  | 'brain'
  | 'brainstem'
  | 'decapitation'
  | 'transection'
  | 'crush'
  | 'burns'
  | 'arrhythmia'
  | 'trauma'
  | 'debug'
  | 'backrooms';

/** What the phases of one update hand on. */
export interface Step {
  dt: number; // s of the body's own time
  dtReal: number; // s of world time
  vf: number; // blood fraction at the start
  cpr: number; // 0..1, compressions of a heart that stands still
  neck: number; // 0..1, pressure of a rope round the neck
  chest: number; // 0..1, of a weight that keeps the ribs from rising
  ventilation: number; // 0..1, how much of a full breath could reach the blood
}

// One record for all bodies: as arguments, these numbers cost 85 bytes of garbage per update.
const step: Step = { dt: 0, dtReal: 0, vf: 1, cpr: 0, neck: 0, chest: 0, ventilation: 1 };

type Pair = [left: number, right: number];

export class Physiology {
  // What every new injury is multiplied by; body armour under a uniform lowers both.
  bleedK = 1;
  painK = 1;
  charmed = false; // neither fear, blast nor any wound gets at it

  // Circulation
  blood = 0; // ml; a field without a start value would hold a new box at each write
  hr = uniform(72, 82); // beats/min
  map = 93; // mmHg, mean arterial pressure
  spo2 = 98; // %, arterial oxygen saturation
  heart = 1; // 0..1, pump ability
  cardiacArrest = false;
  _arrestTimer = 0; // s of circulation too poor to go on
  hypoxT = 0; // s under 30 % saturation
  arrestT = 0; // s since the heart stopped
  beat = 0; // 0..1, phase of the heartbeat
  beatPulse = 0; // 1 at each beat, then fading: arterial spurts

  // Bleeding
  readonly injuries: Injury[] = []; // oldest first, never removed
  bleedRate = 0; // ml/s, all losses
  externalRate = 0; // ml/s that leave the body
  airBleed = 0; // ml/s into the airway
  _steal = FRACTION; // share of the brain's blood that cut carotids take; two take more than there is
  _flowing = -1; // injuries whose flow is summed up,
  _flowT = FRACTION; // and s since then

  // Brain and mind
  brainO2 = S.physio.brainO2Reserve; // s of consciousness left without perfusion
  brainDamage = 0; // 0..1
  brainHit = false; // something went through the brain
  conscious = 1; // 0..1; most readers call less than 0.5 unconscious
  concuss = 0; // 0..1
  ataxia = 0; // 0..1, lost coordination
  dead = false; // may be undone while `revivable`
  killed = false; // destroyed, never undone
  deathCause: DeathCause = '';
  pain = 0; // 0..3, acute
  painBase = 0; // 0..2.2, what the pain settles at
  adrenaline = 0; // 0..1
  fear = 0; // the mind's, for others to read

  // Function of the parts, 1 is whole
  lungL = 1;
  lungR = 1;
  airway = 1;
  airwayEdema = 0; // 0..1, swelling after hot smoke
  _edemaTarget = 0;
  neckPress = 0; // 0..1, a rope round the neck; each update uses it up
  chestPress = 0; // 0..1, a weight on the ribs; the same
  _neckHeld = FRACTION; // what the last substep said of both,
  _chestHeld = FRACTION;
  _pressT = FRACTION; // and s of world time since
  breathDrive = 1;
  readonly cord = { c_high: 1, c_low: 1, t: 1, l: 1 };
  readonly nerve = {
    femoral: [1, 1] as Pair,
    sciatic: [1, 1] as Pair,
    peroneal: [1, 1] as Pair,
    tibial: [1, 1] as Pair,
    plexus: [1, 1] as Pair,
    radial: [1, 1] as Pair,
    median: [1, 1] as Pair,
    ulnar: [1, 1] as Pair,
    cauda: 1,
  };
  readonly organ: Partial<Record<string, number>> = {}; // by organ name; a missing one is whole
  pelvisIntact = true;
  eyeL = 1;
  eyeR = 1;
  burn2 = 0; // share of the skin with second-degree burns
  burn3 = 0; // and with third-degree burns
  faceBurn = 0;

  // Breathing and drowning
  lungAir = 3; // l
  lungWater = 0; // ml
  stomachWater = 0; // ml
  paco2 = 40; // mmHg, arterial carbon dioxide
  o2L = 1.2; // l of oxygen that the body can use before it falls into a coma
  o2Max = 1.2; // l, the most it can hold with this much air in the lungs
  ambO2 = 1; // oxygen of the air, 1 at sea level
  apneaT = 0; // s since the last breath
  mouthUnder = false;
  faceUnder = false;
  hold = false; // holds the breath on purpose
  exertion = 0; // 0..1
  skill = 0.5; // 0..1, at ease in the water
  laryngo = 0; // s that the cramped glottis stays shut
  gaspT = 0; // s to the next gasp for air that is none
  broke = false; // could not hold the breath any longer and inhales water
  aspirations = 0; // gasps of water so far
  coughT = 0; // s
  vomitT = 0; // s with a stomach full of water
  convulse = 0; // s of seizure left
  _convDone = false; // whether lack of oxygen brings on a seizure is decided once in a life
  _waterMode = false; // no breathing: the saturation follows the store o2L

  // Events of the last update, for bubbles, spit and sounds
  coughEv: 0 | 1 | 2 = 0; // 2 chokes under water
  gaspEv: 0 | 1 = 0;
  aspEv = 0; // ml of water inhaled
  vomitEv = false;

  // Treatment
  oxygen: 0 | 1 = 0; // mask on
  cpr = 0; // 0..1, this frame's compressions; each update uses them up
  _cprAcc = 0; // s of compressions in this arrest
  analgesia = 0; // 0..1, levels of the drugs
  txa = 0; // tranexamic acid, which keeps clots
  epi = 0; // epinephrine
  sedation = 0;
  roscN = 0; // times the heart was brought back
  _vfGone = false; // nothing left that a shock could put right
  _godOn = false;
  _godSkip = false; // was dead before nobody could die
  _godOwed: DeathCause = ''; // comes when people can die again

  onFracture: ((type: 'fracture' | 'comminuted', key: string) => void) | null = null;

  /** Normal blood volume in ml and body mass in kg. */
  constructor(
    readonly volume = S.physio.bloodVolume,
    readonly mass = 70,
  ) {
    this.blood = volume;
  }

  /** Once per frame, before whatever reads the result; dtReal is the frame's world time in s. */
  update(dtReal: number): void {
    step.dt = dtReal * S.sim.physiologyScale;
    if (step.dt <= 0) return;
    step.dtReal = dtReal;
    step.vf = this.vf;
    step.cpr = this.cardiacArrest ? this.cpr : 0;
    this.cpr = 0;
    press(this, step);

    circulate(this, step);
    pulse(this, step);
    checkArrest(this, step);
    bleed(this, step);
    ventilate(this, step);
    breathe(this, step);
    saturate(this, step);
    supplyBrain(this, step);
    checkConsciousness(this, step);
    calmDown(this, step);
    treatment.wearOff(this, step);
    if (S.debug.godMode) keepAlive(this);
    else letDie(this);
  }

  /** Blood fraction: 1 is the normal volume. */
  get vf(): number {
    return this.blood / this.volume;
  }

  get bloodLossPct(): number {
    return (1 - this.vf) * 100;
  }

  get perceivedPain(): number {
    const dulled = (1 - 0.6 * this.adrenaline) * (1 - 0.95 * this.analgesia) * (1 - 0.5 * this.sedation);
    return this.pain * dulled * this.conscious;
  }

  /** What the body is still able to do, 0 to 1.12. */
  get motor(): number {
    const vf = this.vf;
    const blood = vf > 0.8 ? 1 : vf > 0.5 ? 0.35 + ((vf - 0.5) / 0.3) * 0.65 : (0.35 * vf) / 0.5;
    const pain = 1 - Math.min(0.35, 0.18 * this.perceivedPain);
    return smoothstep(0.25, 0.75, this.conscious) * blood * pain * (1 + 0.12 * this.adrenaline);
  }

  /** A wound that bleeds `rate` ml/s at normal pressure. */
  addBleed(
    type: InjuryType,
    key: string,
    rate: number,
    internal: boolean,
    wound: Wound | null,
    pain: number,
  ): Injury {
    const injury = newInjury(type, key, pain * this.painK, wound);
    injury.bleed = rate * this.bleedK;
    injury.internal = internal;
    injury.clot = 0;
    this.injuries.push(injury);
    this.hurt(injury.pain);
    return injury;
  }

  /** An injury that does not bleed. Reported again, it only hurts a little more. */
  addPlain(type: InjuryType, key: string, pain: number): Injury {
    const felt = pain * this.painK;
    const known = this.injuries.find((i) => i.type === type && i.key === key && i.bleed === 0);
    if (known) {
      this.pain = Math.min(3, this.pain + 0.3 * felt);
      return known;
    }
    const injury = newInjury(type, key, felt, -1);
    this.injuries.push(injury);
    this.hurt(felt);
    if (type === 'fracture' || type === 'comminuted') this.onFracture?.(type, key);
    return injury;
  }

  /** Death at once and for good. */
  kill(cause: DeathCause): void {
    if (this.charmed) return;
    if (S.debug.godMode) {
      putOff(this, cause);
      return;
    }
    this.breathDrive = 0;
    this.heart = 0;
    this.conscious = 0;
    this.brainO2 = 0;
    this.cardiacArrest = true;
    this.dead = true;
    this.killed = true;
    this.deathCause = cause;
    // Whoever did not drown keeps the lungs full of air, and floats.
    if (this.lungWater < 5) this.lungAir = Math.max(this.lungAir, 4.3);
  }

  /** Burnt shares of the skin and how badly the face is burnt, 0..1 each. Burns only ever grow. */
  setBurns(b2: number, b3: number, face: number): void {
    const new2 = Math.max(0, b2 - this.burn2);
    const new3 = Math.max(0, b3 - this.burn3);
    this.burn2 += new2;
    this.burn3 += new3;
    this.faceBurn = Math.max(this.faceBurn, face);
    // Third-degree burns have killed the nerves that would hurt.
    this.pain = Math.min(3, this.pain + 9 * new2 + 3 * new3);
    this.painBase = Math.min(2.2, this.painBase + 4 * new2 + 1.2 * new3);
    this._edemaTarget = Math.max(this._edemaTarget, 0.85 * smoothstep(0.25, 0.9, this.faceBurn));
  }

  /** The pressure wave of an explosion, kPa. */
  blast(kPa: number): void {
    if (this.charmed) return;
    const lung = 0.8 * smoothstep(70, 600, kPa);
    this.lungL = Math.max(0, this.lungL - lung * uniform(0.8, 1.2));
    this.lungR = Math.max(0, this.lungR - lung * uniform(0.8, 1.2));
    if (lung > 0.15) this.addBleed('organ', 'a.lungs_blast', 1.5 * lung, true, null, 0.3);
    this.concuss = Math.min(1, this.concuss + 1.1 * smoothstep(40, 400, kPa));
    this.scare(1);
  }

  scare(amount: number): void {
    if (this.charmed) return;
    this.adrenaline = Math.min(1, this.adrenaline + amount);
  }

  /** '' while no water or want of air is in play; labelled by the text 'dr.' + stage. */
  get drownStage(): DrownStage {
    return drownStage(this);
  }

  /** A heart in arrest that can still be brought back. */
  get revivable(): boolean {
    return !this.killed && this.brainDamage < 0.95 && this.heart > 0.25 && this.vf > 0.42;
  }

  /** A rhythm that a defibrillator advises to shock. */
  get shockable(): boolean {
    return treatment.shockable(this);
  }

  /** One shock of the defibrillator; true when the heart beats again. */
  shock(): boolean {
    return treatment.shock(this);
  }

  /** The heart beats again on its own. */
  rosc(): void {
    treatment.rosc(this);
  }

  giveAnalgesic(): void {
    treatment.giveAnalgesic(this);
  }

  giveTXA(): void {
    treatment.giveTXA(this);
  }

  giveSedative(): void {
    treatment.giveSedative(this);
  }

  private hurt(pain: number): void {
    this.pain = Math.min(3, this.pain + pain);
    // Burns may have raised it past 2; another wound must not ease them.
    this.painBase = Math.max(this.painBase, Math.min(2, this.painBase + 0.45 * pain));
  }
}

/** Pain settles and fright passes. */
function calmDown(p: Physiology, { dt }: Step): void {
  p.pain += (p.painBase - p.pain) * Math.min(1, 0.05 * dt);
  p.adrenaline *= Math.exp(-dt / 150);
}

function newInjury(type: InjuryType, key: string, pain: number, wound: Injury['wound']): Injury {
  return {
    type,
    key,
    bleed: 0,
    clot: 1,
    internal: true,
    pain,
    wound,
    carotid: type === 'artery' && key.startsWith('a.carotid'),
    intoAirway: key === 'a.trachea' || key === 'a.lungs_blast',
    rate: 0,
    dress: 0,
    pneumo: null,
  };
}
