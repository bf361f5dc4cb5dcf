// human.ts: a person: a body that stands, walks, falls and gets up by its own muscles, driven by a mind. Fields and
// method names live here, the work in the concern files beside this one.

import { Vector3 } from 'three';
import type { Symptoms } from '../../airliner/records';
import type { Car } from '../../cars/car';
import type { BusExitRecord, EscapeState } from '../../cars/escape/records';
import type { CarSeat } from '../../cars/specs/spec';
import type { WaterEscape } from '../../cars/water/records';
import { FRACTION } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Couple } from '../../modifiers/couples';
import type { CopState } from '../../police/officer';
import type { WristPull } from '../../police/wrists';
import type { Occupant } from '../../scenarios/traffic-stop/occupant';
import type { Seat } from '../../world/course';
import type { ShoveKind } from '../creature/brain-stimuli';
import { Creature } from '../creature/creature';
import type { ShotFx } from '../creature/shots';
import type { Wound } from '../creature/wounds';
import type { YoxiData } from '../design/tables';
import type { SkinHit } from '../health/ballistics';
import { OrganReact } from '../health/organs';
import { Brain } from '../mind/brain';
import type { Dance } from '../mind/dance';
import type { Dev } from '../mind/developer';
import { type HitRegion, Locomotion, type Sides } from '../motion/locomotion';
import type { Tether } from '../ragdoll/ragdoll';
import { HUMAN } from '../shape/human-def';
import { humanColors, type Look, lookSeed, randomLook } from '../shape/looks';
import { humanScaled } from '../shape/scaled-def';
import { NP, P } from '../skeleton/particles';
import * as capabilities from './capabilities';
import * as clutch from './clutch';
import { legSpread } from './crawling-legs';
import * as involuntary from './involuntary';
import { muscles } from './muscles';
import type { Outfit } from './outfit';
import * as reactions from './reactions';
import * as seating from './seating';
import { scaleTargets } from './size';
import type { HumanState } from './states';
import * as states from './states';
import * as frame from './update';

/** What injuries have left of the body's abilities, 0..1. */
export interface Caps {
  legSup: Sides<number>; // weight that the leg bears
  legMot: Sides<number>; // control of the leg
  foot: Sides<number>; // and of ankle and foot
  arm: Sides<number>;
  hand: Sides<number>; // grip
  trunk: number;
}

/** Least muscle strengths that a reflex wants in this frame, 0..1. */
export interface ReflexStrength {
  trunk: number;
  neck: number;
  leg: number;
  arm: number;
}

/** A member of a first-aid or extinguisher crew. */
export interface CrewRole {
  at?: boolean; // kneels at a patient
  low?: number; // 0 upright .. 1 on its knees there
  readonly ignores?: readonly Creature[]; // whom it works with, and walks up to instead of round
  drive(h: Human, dt: number): void;
}

const pelvisAt = new Vector3();
const spineDir = new Vector3();

export class Human extends Creature {
  declare state: HumanState;

  readonly lookData: Look; // to make the same person again
  override readonly yoxiData: YoxiData | null;

  // Motion
  override readonly loco = new Locomotion();
  override readonly caps: Caps = {
    legSup: [1, 1],
    legMot: [1, 1],
    foot: [1, 1],
    arm: [1, 1],
    hand: [1, 1],
    trunk: 1,
  };
  readonly kT = new Float32Array(NP); // 0..1, strength that each muscle moves to
  readonly gT = new Float32Array(NP); // 0..1, share of the weight that is carried, likewise
  readonly prevT: Float32Array; // m, targets of the last frame
  crawlStyle: 'prone' | 'scoot' = 'prone'; // of the next crawl
  exert = 0; // 0..1, effort of running
  support = 1; // 0..1, share of the weight that the limbs carry now
  air = 0; // s that a standing body has been lifted off its legs
  balanceErr = 0; // m, from the pelvis to where it should be
  _frame = 0; // counts them
  _ease = 0; // frames in which nothing disturbed it
  _ahead = FRACTION; // s that it has lived through beforehand
  _fear = FRACTION; // the mind's, in the last frame
  _since = FRACTION; // s since the mind and the body within last moved on
  _muscleT = FRACTION; // s since settled muscles were last looked at
  readonly _rootAt = new Vector3(); // the gait's root in the last frame
  _able = 0; // times that its abilities need not be looked up
  _dropV = 0; // m/s, the walking root jumps down; 0: it does not
  _sunk: number = FRACTION; // m that the pose hangs lower, since the legs lost the ground
  _landedT = -1; // s, when it last did
  _airSince = -1; // ms of real time: waits to land since then, -1 = doesn't wait

  // Goals that the mind sets back each frame before it thinks
  readonly want = new Vector3(); // m/s, horizontal
  face: number | null = null; // rad, heading while standing
  faceLock = false; // and while moving, as a fighter does
  bracing = -1; // hand that leans on a wall, -1 none

  override brain = new Brain(this);
  override readonly organs = new OrganReact(this);

  readonly _caught = new Float32Array(2); // s that the left and the right arm have been held by a wall

  // Of this frame, written before the muscles read them
  _clutchArm = -1; // presses a wound
  _closed = 0; // hands: 1 the left, 2 the right, 3 both
  readonly _clutchRound: Sides<boolean> = [false, false]; // the hand is on its way round the body to a wound
  _fallArms = false; // both catch a fall
  _struggling = false;
  _euK: ReflexStrength | null = null;

  // Reactions
  readonly _legGive: Sides<number> = [0, 0]; // 0..0.95, strength lost at once by a hit leg
  readonly _legRate: Sides<number> = [1, 1]; // 1/s, and how fast it comes back
  readonly _bk: Sides<{ x: number; v: number }> = [
    { x: 0, v: 0 }, // m and m/s, how deep each hip has sunk
    { x: 0, v: 0 },
  ];
  _shoveT = -1; // s, last push that counted
  _pokeT = -1; // s, last muzzle that the mind heard of
  readonly _limpK: Sides<number> = [1, 1]; // one side goes slack before the other
  _limpWas = false;
  _euLimp = 0; // 0..0.85, stunned by a landing
  euQuietT = 0; // s of `time` until which it is lifted down, so that no landing is hard
  _strugT = 0; // phase of the struggle
  _conv = 0; // 0..1, convulsion
  _pug = 0; // 0..1, muscles drawn together by heat
  _pugAt = 0; // s, `time` when that began
  readonly _drawn = new Float32Array(4); // 0..1, how hard heat bends the arms and the legs

  // What other systems put on a person
  stayPut?: boolean; // never walks off
  noFlee?: boolean; // cowers instead
  getupK?: number; // duration of getting up, 1
  script?: ((brain: Brain, dt: number) => boolean) | null; // true: it drove the person in this frame
  medic?: CrewRole | null;
  duty?: boolean; // of an airliner's crew: goes back to its post whatever it fears
  couple?: Couple | null; // holds hands
  _pairKid?: boolean; // came for a partner's sake
  cop?: CopState | null; // a police officer who came as backup
  occupant?: Occupant; // sat in a car that the police stopped
  voice?: 'm' | 'f'; // of an imported avatar
  vrmPop?: boolean; // wears one that was drawn by chance
  cuffing?: Vector3 | null; // where somebody stands who puts the cuffs on
  cuffed?: boolean;
  _restraint?: 'cuffs' | 'strap' | null;
  _tether?: Tether | null; // between its wrists or ankles
  _wristPull?: WristPull | null; // hands that draw its own behind the back
  getupWait?: number; // s on the ground, instead of what the mind works out
  holdDown?: number; // s of `time` until which it is held on the ground
  _aidBy?: Human | null; // the comrade who cares for it
  dev?: Dev; // the developer's own
  _ed?: Dance; // while everybody dances
  _chipFx?: boolean; // `fx` is lent by the player who leads it
  _buddyMeds?: boolean; // has had that one's drugs
  _aidHold?: number; // s of `time`, when a comrade last dragged or dressed it
  crawlTo?: Vector3 | null; // crawls there whatever it fears
  onBus?: Car | null; // on foot in its cabin
  _boardT?: number; // s of world time until which it counts as inside
  _cabT?: number; // s that it has lain in a cabin
  _outside?: Uint8Array | null; // by particle: 1 = it reaches out of that cabin through an opening
  _ex?: EscapeState | null; // fights its way out of a wreck
  _esc?: WaterEscape | null; // out of a flooding one
  _bus?: BusExitRecord | null; // out of a bus
  _push?: number; // N, how hard it pushes a door when fresh
  _belt?: Seat | null; // fastened to it
  _rocketHold?: number; // s of `time` until which a rocket kit or the airliner's belt holds it in the seat
  pilot?: number; // of an airliner: 1 the captain, 2 the first officer
  crew?: boolean; // of its cabin
  _abHome?: Seat | null; // its own seat aboard
  _abWay?: number; // s that it has been on the way there
  _abReact?: number; // s until it reaches for an oxygen mask
  _abSym?: Symptoms | null; // of thin air
  _abFace?: Vector3; // unit, from the head to the mouth with a mask on
  _abDown?: number; // s on the cabin's floor
  _abCrawl?: Vector3; // where a pilot crawls to
  glareT = 0; // s of light in the eyes left
  readonly glareFrom = new Vector3();
  glareHand = 0; // shields the eyes
  glareSide = 1; // where the head turns, 1 or -1

  constructor(
    game: Game,
    id: number,
    x: number,
    z: number,
    heading: number,
    y = 0,
    outfit: Outfit | null = null,
  ) {
    const size = outfit?.scale ?? 1;
    const def = outfit?.yoxi?.def ?? (size === 1 ? HUMAN : humanScaled(size));
    const look = outfit?.yoxi?.look ?? dressed(randomLook(lookSeed(id)), outfit);
    const volume = (def.scale ?? 1) ** 3;
    super(game, id, def, x, z, heading, humanColors(look), {
      y,
      volume: S.physio.bloodVolume * volume,
      mass: 72 * volume,
      clothFuel: 0.6,
    });
    this.lookData = look;
    this.yoxiData = outfit?.yoxi?.data ?? null;
    this.loco.place(x, y, z, heading);
    this.prevT = this.rag.T.slice();
  }

  /** Where the pelvis is. One vector for all people: the next read overwrites it. */
  get pelvis(): Vector3 {
    return pelvisAt.fromArray(this.rag.x, 3 * P.PELVIS);
  }

  /** rad between the line from pelvis to neck and the vertical. */
  torsoTilt(): number {
    const { pelvis } = this;
    spineDir.fromArray(this.rag.x, 3 * P.NECK).sub(pelvis);
    const up = spineDir.y / (spineDir.length() || 1);
    return Math.acos(Math.max(-1, Math.min(1, up)));
  }

  // ---- states

  /** Asks for a state; read `state` for what came of it. */
  override setState(s: HumanState): void {
    states.setState(this, s);
  }

  /** Sits at once, at rest. `sitFor` in s; `floorY`: under the feet. */
  sitAt(seat: Seat, sitFor = uniform(120, 360), floorY: number | null = null): void {
    seating.sitAt(this, seat, sitFor, floorY);
  }

  sitInCar(car: Car, sl: CarSeat): void {
    seating.sitInCar(this, car, sl);
  }

  /** Height of the ground that the feet stand on, -Infinity when they stand on none. */
  _footGround(): number {
    return states.footGround(this);
  }

  /** A heading near `yaw` with room to run, or false. */
  _openYaw(yaw: number): number | false {
    return states.openYaw(this, yaw);
  }

  // ---- the frame

  override update(dt: number): void {
    frame.update(this, dt);
  }

  override post(dt: number): void {
    frame.post(this, dt);
  }

  _caps(): void {
    capabilities.caps(this);
  }

  /** Turns away from a light in the eyes. */
  _glare(dt: number): void {
    capabilities.glare(this, dt);
  }

  /** Brings a pose of the standard size to that of this body. */
  _yoxiScaleT(T: Float32Array): void {
    scaleTargets(this, T);
  }

  _muscles(dt: number): void {
    muscles(this, dt);
  }

  // ---- hits, pushes, falls

  override onShot(p0: SkinHit, fx: ShotFx, d: Vector3, J: number, region: HitRegion): void {
    reactions.onShot(this, p0, fx, d, J, region);
  }

  _getupHit(region: HitRegion, J: number, frag: boolean): void {
    reactions.getupHit(this, region, J, frag);
  }

  _legBuckle(dt: number, T: Float32Array): void {
    reactions.legBuckle(this, dt, T);
  }

  override onBlast(way: Vector3, s: number): void {
    reactions.onBlast(this, way, s);
  }

  /** A push along (dx, dz). `s`: m/s, of a muzzle the depth in m that it reaches in; `pt`: where it presses. */
  onShove(dx: number, dz: number, s: number, kind: ShoveKind, pt: Vector3 | null = null): void {
    reactions.onShove(this, dx, dz, s, kind, pt);
  }

  _bump(): void {
    reactions.bump(this);
  }

  _fallReaction(): void {
    reactions.fallReaction(this);
  }

  override _legSpread(): void {
    legSpread(this);
  }

  override onSevered(ci: number): void {
    const leg = ci >= 4 && ci <= 7;
    if (leg && this.alive) this.setState('fallen');
    this.phys.scare(1);
    this.brain.onTrauma(1);
  }

  // ---- what the body does by itself

  _tazeTonic(): void {
    involuntary.tazeTonic(this);
  }

  _tazeAfter(): void {
    involuntary.tazeAfter(this);
  }

  _convulse(): void {
    involuntary.convulse(this);
  }

  _pugilistic(): void {
    involuntary.pugilistic(this);
  }

  _struggle(dt: number): void {
    involuntary.struggle(this, dt);
  }

  _cuffHold(): void {
    involuntary.cuffHold(this);
  }

  // ---- wounds held with a hand

  /** Whether hand s can press the wound at p with the outward normal n. */
  clutchReach(s: number, p: Vector3, n: Vector3): boolean {
    return clutch.clutchReach(this, s, p, n);
  }

  _clutchPath(s: number, p: Vector3, n: Vector3, T: Float32Array): void {
    clutch.clutchPath(this, s, p, n, T);
  }

  _clutchSitting(): void {
    clutch.clutchSitting(this);
  }

  _clutchOnGround(): void {
    clutch.clutchOnGround(this);
  }

  _worstWound(): Wound | null {
    return clutch.worstWound(this);
  }
}

function dressed(look: Look, outfit: Outfit | null): Look {
  const { skin, shirt, pants, shoes, hair } = { ...look, ...outfit };
  return { skin, shirt, pants, shoes, hair };
}
