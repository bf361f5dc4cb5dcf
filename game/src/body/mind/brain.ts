// brain.ts: a person's mind: what it knows, fears and wants. Each frame it turns that into goals for the body. Fields
// and method names live here, the work in the concern files beside this one.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { chance, uniform } from '../../core/random';
import type { PoolLadder, Seat } from '../../world/course';
import type { BrainStimuli, ShoveKind } from '../creature/brain-stimuli';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import type { HumanState } from '../human/states';
import * as bus from './bus';
import * as chairs from './chairs';
import * as cover from './cover';
import * as ground from './ground';
import * as hurt from './hurt';
import * as obstacles from './obstacles';
import * as overlays from './overlays';
import * as senses from './senses';
import * as standing from './standing';
import * as states from './states';
import * as steering from './steering';
import * as stimuli from './stimuli';
import * as frame from './update';
import * as voice from './voice';
import * as water from './water';
import type { Spot } from './water-exits';

/** How near it has come to where it walks. */
export interface StuckWatch {
  x: number; // m, the destination
  z: number;
  best: number; // m, nearest so far
  planned: boolean; // along a way round walls
  t: number; // s of the body's time, when that last got better
  asked: number; // when it last walked there
}

/** The parked car that it walks around. */
export interface CarDetour {
  car: Car;
  side: 1 | -1; // of the car's corners as seen by the walker: 1 the right one
  clearT: number; // s of the body's time, when the car last stood in the way
}

/** A walk without eyes. */
export interface BlindWalk {
  dir: number; // rad
  t: number; // s since it began
  stopT: number; // s that it stops, having touched something
  sitT: number; // s until it next looks for a wall
  hand: 0 | 1; // over the eyes
}

/** A place where hiding failed. */
export interface BadCover {
  x: number;
  z: number;
  t: number; // s of the body's time
}

/** What somebody who cowers looks at. */
export interface CowerGlance {
  peek: boolean; // at the threat
  t: number; // s until that changes
  readonly away: Vector3;
}

const FAR_PAST = -100; // s

/** Seconds are the body's own time, which stops with the world. Other systems write the fields without underscore. */
export class Brain implements BrainStimuli {
  // The threat. Only x and z count
  readonly threat = new Vector3();
  knowsThreat = false;
  threatBy: Creature | null = null; // whose place it is; null: the player's
  seesThreat = true;
  threatDist = 99; // m, when last looked
  zThreat: Creature | null = null; // nearest of the turned
  readonly danger = new Vector3(); // a point to get away from
  dangerT = 0; // s that it stays dangerous

  // Fear
  fear = 0; // 0..1.5
  habit = 0; // 0..0.75, share of the fright of noise that no longer arrives
  calmT = 0; // s without fear
  wary = 0; // s of watchfulness left

  // The body's reserves
  stamina = uniform(0.85, 1); // 0..1
  fitness = uniform(0.8, 1.2); // x, how long the reserve lasts
  breath = 0; // 0..1, out of breath
  speedMul = uniform(0.9, 1.1); // x; what it wears changes it
  skill = chance(0.18) ? uniform(0.05, 0.2) : uniform(0.35, 1); // 0..1, in the water

  // Sight
  blind = false; // both eyes are gone
  blindT = 0; // s of flash or pepper in the eyes left
  faceOff = uniform(-0.3, 0.3); // rad, by which it doesn't face a threat squarely

  // Frights that wait for the body to answer
  alertT = 0; // s
  shockT = 0; // s of staggering after a hit
  readonly shockDir = new Vector3(); // horizontal unit vector
  shockFlee = false; // and runs afterwards
  startleT = 0; // s, a bullet went by
  pokedT = 0; // s, a muzzle presses on it
  glareT = 0; // s of looking at who bumped into it
  cowerT = 0; // s
  notAimedT = 0; // s since the gun was lowered
  lowSurr = false; // raised its hands without getting up

  // Walking
  readonly dest = new Vector3();
  hasDest = false;
  idle = uniform(1, 4); // s until it walks somewhere
  repath = 0; // s until it looks for another place to flee to
  trapped = FAR_PAST; // s, when it last found none
  stuckN = 0;
  detourSide: -1 | 0 | 1 = 0;
  detourEnd = 0; // s
  avoidA = 0; // rad, last turn around an obstacle
  avoidT = -9; // s, when it was taken

  // Cover
  destCover = false; // the destination hides it
  coverLow = false; // crouched only
  coverLevel = -1; // least stance that hides it there; -1 nothing does
  coverPt: Vector3 | null = null; // claimed
  hideT = 0; // s
  peekT = uniform(2, 5); // s
  hlT = 0; // s until it next checks that it is hidden
  hlNow = -1; // what came of that
  cCrouch = -1; // 0..1, followed smoothly; below 0 not begun
  readonly _badCv: BadCover[] = [];

  // Balance
  fallAcc = 0; // s out of balance
  hopT = 0; // s on one leg
  lastCrouch = 0; // 0..1, of the last frame
  stagT = 0; // s left of a stagger
  stagFail = false; // it will not catch itself
  stagOK = 0; // s in balance again
  stagFace = 0; // rad
  postStagT = 0; // s that the feet still slide

  // On the ground
  attempts = 0; // failed get-ups
  shaken = -1; // s that it lies longer after this fall; below 0 not drawn
  lag = 0; // s that the body has not followed
  rush = 0; // 0..1, haste of the get-up
  rushT = 0; // s of swaying after it
  struggleT = 0; // s
  climbOutT = FAR_PAST; // s, when it last climbed out of the water

  // Looking around
  lookT = uniform(0, 3); // s until the next look back
  readonly gaze = new Vector3(); // below the ground: at nothing
  gazeT = 0; // s
  cowerSide: -1 | 0 | 1 = 0; // drawn when it first cowers

  // Hurt
  readonly slumpP = new Vector3(); // at the wall
  readonly slumpN = new Vector3();
  slumpTried = false;
  burnRunT = 0; // s
  rollTried = 0;

  // In the water
  _ladder: PoolLadder | null = null; // that it heads for or holds
  _wades = false; // on its way out, until it has left the shore
  _lands = false; // has climbed out of the water, and may stand on a pier
  _dunkT = 0; // s that the head has been under
  _rampT = 0; // s until it next looks which ways out are open
  _rampOK = false; // the slope is
  readonly _hidden = new Set<PoolLadder>(); // behind a pier
  _corner: Spot | null = null; // of that pier, which it swims round first
  _wHead = Number.NaN; // rad, where somebody who drowns drifts to
  _wHeadT = 0; // s
  _wLookT = 0; // s until the head turns
  _busDirect = false; // straight to the bus's door, not along the aisle

  // Seats
  seat: Seat | null = null; // claimed
  seatT = 0; // s since then
  sitFor = 0; // s to stay; 0 not drawn yet
  seatBrace = false; // head down against the seat in front

  // Voice
  vPitch = 0; // x, drawn with the first sound
  _scrV: voice.Scream | null = null; // the scream that sounds
  _scrAt = FAR_PAST; // s, when the last one began
  _hitK = 0; // hits in quick succession
  _hitKt = FAR_PAST; // s
  irritT = 0; // s of coughing left
  coughT = 0.3; // s until the next
  smokeT = uniform(0, 0.5); // s until it next notices smoke

  // Between frames
  _seeT = uniform(0, 0.2); // s until what it knows of the player is out of date
  _looked = true; // it is not
  _seesPlayer = false;
  _playerAng = Math.PI; // rad
  _losT = 0; // s until the next look at the threat
  _faceOffT = 0; // s
  _faceOffTo = this.faceOff; // rad
  _zT = 0; // s
  _lostT = 0; // s since it lost sight of the player
  _busWetT = -1; // s until it leaves a flooding bus; below 0 not drawn
  _shockAge = 0; // s
  _wished = false; // wanted to move in the last frame
  _brSide: -1 | 0 | 1 = -1; // hand that leant on a wall
  _stk: StuckWatch | null = null;
  readonly _ran = { x: 0, z: 0, t: FAR_PAST }; // where it was some seconds ago, in flight, and when
  _carDet: CarDetour | null = null;
  readonly _back = new Vector3(); // the end of a car along which it goes back,
  _backs = false; // if that is its detour
  _bl: BlindWalk | null = null;
  readonly _cw: CowerGlance = { peek: false, t: 0.4, away: new Vector3() };

  constructor(readonly h: Human) {
    h.phys.skill = this.skill;
  }

  // ---- the frame

  /** Resets the goals of body and gait; then one behaviour sets new ones. */
  update(dt: number): void {
    frame.update(this, dt);
  }

  _puppet(dt: number): void {
    frame.puppet(this, dt);
  }

  _tickSight(dt: number): void {
    senses.tickSight(this, dt);
  }

  get seesPlayer(): boolean {
    if (!this._looked) senses.lookForPlayer(this);
    return this._seesPlayer;
  }

  /** rad, from where it looks to the player's eye. */
  get playerAng(): number {
    if (!this._looked) senses.lookForPlayer(this);
    return this._playerAng;
  }

  /** True when a door leaf that is not glass lies within d m along a unit direction. */
  _doorBetween(x: number, y: number, z: number, dx: number, dy: number, dz: number, d: number): boolean {
    return senses.doorBetween(this, x, y, z, dx, dy, dz, d);
  }

  _tickFaceOff(dt: number): void {
    senses.tickFaceOff(this, dt);
  }

  _tickFear(dt: number): void {
    senses.tickFear(this, dt);
  }

  _tickStamina(dt: number): void {
    senses.tickStamina(this, dt);
  }

  // ---- what the world does to it

  /** A shot or blast `dist` m away; 1 is as loud as a pistol. */
  onHeard(pos: Vector3, dist: number, loud = 1, by?: Creature): void {
    stimuli.onHeard(this, pos, dist, loud, by);
  }

  /** A bullet from there passed the head at d m. */
  onNearMiss(from: Vector3, d: number, by?: Creature): void {
    stimuli.onNearMiss(this, from, d, by);
  }

  /** The player bumps into it at s m/s, or presses a muzzle s m deep into it. */
  onShove(dx: number, dz: number, s: number, kind: ShoveKind): void {
    stimuli.onShove(this, dx, dz, s, kind);
  }

  /** A car sounds its horn: m ahead of it and to its left. */
  onHorn(car: Car, ahead: number, lat: number, inPath: boolean): void {
    stimuli.onHorn(this, car, ahead, lat, inPath);
  }

  /** `frag`: a fragment or a light blow. */
  onHit(from: Vector3, frag = false, by?: Creature): void {
    stimuli.onHit(this, from, frag, by);
  }

  /** Somebody else is hit. */
  onWitness(pos: Vector3, dist: number): void {
    stimuli.onWitness(this, pos, dist);
  }

  /** Fear k of what happens to the own body. */
  onTrauma(k: number): void {
    stimuli.onTrauma(this, k);
  }

  /** Something there goes off in `timeLeft` s. */
  onDanger(pos: Vector3, radius: number, timeLeft: number): void {
    stimuli.onDanger(this, pos, radius, timeLeft);
  }

  /** A load hangs or falls there. */
  onOverhead(pos: Vector3, radius: number, falling: boolean): void {
    stimuli.onOverhead(this, pos, radius, falling);
  }

  // ---- voice

  /** With chance p, and no sooner than `gap` s after the last. */
  _scream(kind: voice.ScreamKind, p = 1, gap = 1.2): void {
    voice.scream(this, kind, p, gap);
  }

  _screamTick(): void {
    voice.screamTick(this);
  }

  /** Something in the air makes it cough for t s. */
  irritate(t: number): void {
    voice.irritate(this, t);
  }

  _irritTick(dt: number): void {
    voice.irritTick(this, dt);
  }

  /** `body`: the cough shakes it. */
  cough(k = 1, body = true): void {
    voice.cough(this, k, body);
  }

  // ---- walking

  /** Sets the wish to walk there. True: within `arrive` m. */
  _steer(dest: Vector3, speed: number, arrive = 0.7): boolean {
    return steering.steer(this, dest, speed, arrive);
  }

  /** m to the first obstacle along a unit direction, Infinity when the way is clear. */
  _obstacle(px: number, pz: number, dx: number, dz: number, maxT: number): number {
    return steering.obstacle(this, px, pz, dx, dz, maxT);
  }

  _inCar(x: number, z: number): boolean {
    return obstacles.inCar(this.h.game, x, z);
  }

  _pickWander(pos: Vector3): void {
    steering.pickWander(this, pos);
  }

  _pickCover(pos: Vector3): void {
    cover.pickCover(this, pos);
  }

  // ---- on its feet

  _standing(dt: number): void {
    standing.standing(this, dt);
  }

  /** The player aims at it from within dMax m, and it can tell. */
  _aimed(dMax: number): boolean {
    return standing.aimed(this, dMax);
  }

  /** Whether somebody in that state raises the hands when aimed at. */
  _canSurrender(st: HumanState): boolean {
    return standing.canSurrender(this, st);
  }

  _hide(dt: number, pos: Vector3, dThreat: number): void {
    states.hide(this, dt, pos, dThreat);
  }

  _idleGaze(dt: number, pos: Vector3): void {
    states.idleGaze(this, dt, pos);
  }

  // ---- in the water

  _water(dt: number): void {
    water.water(this, dt);
  }

  /** True when it took the frame. */
  _busWalk(_dt: number): boolean {
    return bus.busWalk(this);
  }

  // ---- hurt

  _blind(dt: number, pos: Vector3, vmax: number): void {
    hurt.blind(this, dt, pos, vmax);
  }

  _burning(dt: number, pos: Vector3, vmax: number): void {
    hurt.burning(this, dt, pos, vmax);
  }

  _roll(_dt: number): void {
    hurt.roll(this);
  }

  /** True once it slides down the wall. */
  _slump(_dt: number, pos: Vector3): boolean {
    return hurt.slump(this, pos);
  }

  _cuffed(dt: number): void {
    hurt.cuffed(this, dt);
  }

  _brace(_dt: number, pos: Vector3, force = false): void {
    overlays.brace(this, pos, force);
  }

  _clutch(): void {
    overlays.clutch(this);
  }

  // ---- on the ground

  canStand(): boolean {
    return ground.canStand(this);
  }

  canCrawl(): boolean {
    return ground.canCrawl(this);
  }

  _sliding(): boolean {
    return ground.sliding(this);
  }

  _fallen(dt: number): void {
    ground.fallen(this, dt);
  }

  _getup(dt: number): void {
    ground.getup(this, dt);
  }

  _crawl(dt: number): void {
    ground.crawl(this, dt);
  }

  _pinned(dt: number): void {
    ground.pinned(this, dt);
  }

  // ---- seats

  /** True once it has claimed one and walks there. */
  _wantSit(pos: Vector3, vmax: number): boolean {
    return chairs.wantSit(this, pos, vmax);
  }

  /** True once it sits down. */
  _toChair(dt: number, pos: Vector3): boolean {
    return chairs.toChair(this, dt, pos);
  }

  _sitchair(dt: number): void {
    chairs.sitchair(this, dt);
  }

  _sitwall(dt: number): void {
    chairs.sitwall(this, dt);
  }
}
