// locomotion.ts: what one person's body is trying to do. Minds and tools write the goals, `update` turns them
// into target positions for 24 particles, and the ragdoll's muscles pull the body there as well as they can:
// a weak or wounded limb lags, drags or hangs by itself. The work lies in the concern files beside this one.

import { type Matrix4, Vector3 } from 'three';
import { FRACTION, flat, setXYZ, smooth } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Seat, SeatHold } from '../../world/course';
import type { World } from '../../world/world';
import { NP, P, REST } from '../skeleton/particles';
import * as arms from './arms';
import { carry } from './carrying';
import * as crawl from './crawl';
import type { Stride } from './feet';
import * as gait from './gait';
import * as getUp from './get-up';
import * as hits from './hit-springs';
import { SPRING, SPRINGS, Spring } from './hit-springs';
import { footAnkle } from './limb-ik';
import { MAIN } from './pose-builder';
import * as sequences from './sequences';
import * as sitting from './sitting';
import { newTurn } from './turn';

/** hold: `update` is not called, the body keeps the pose it has. */
export type MotionMode = 'stand' | 'crawl' | 'scoot' | 'seq' | 'sit' | 'hold';

/** Both arms choose for themselves. Modes that only sitting people know swing like `swing` when standing. */
export type ArmMode =
  | 'swing'
  | 'clutch' // presses `armTarget`, a wound
  | 'flinch'
  | 'brace' // leans on `armTarget`, a wall or a top surface
  | 'tuck' // cowers
  | 'struggle'
  | 'surrender'
  | 'eyes' // shields them
  | 'cuffed'
  | 'reach'
  | 'hold' // a partner's hand at `armTarget`
  | 'grasp' // closes round a bar at `armTarget` that runs along `armNormal`, out of the hand beside the thumb
  | 'fight'
  | 'aim'
  | 'bat'
  | 'throw'
  | 'zhang' // a shambling zombie's
  | 'zclaw' // a lunging zombie's
  | 'sign'
  | 'cradle'
  | 'dance'
  | 'balance'
  | 'flail'
  | 'knees' // chosen by the arms themselves when hands rest on the knees
  | 'duck' // seated
  | 'hand'; // seated, reaches for `handPt`

export type HitRegion = 'torso' | 'abdomen' | 'legL' | 'legR' | 'armL' | 'armR' | 'head';

/** The ragdoll's particle positions or a key pose: x, y, z of 32 particles. */
export type Points = ArrayLike<number>;

/** A value for the left side and one for the right. */
export type Sides<T> = [left: T, right: T];

/** What the muscles of a get-up, a roll and so on are told apart by. */
export type SeqKind = '' | 'getup' | 'chairup' | 'roll' | 'slump' | 'chair' | 'fireroll';

/** What may follow a sequence. */
export type SeqNext = 'stand' | 'crawl' | 'sit' | 'hold';

const MAXK = 12; // key poses of a sequence, the start included

const STANCE = 0.105; // m, from the root to each foot of a body that was put down

export class Foot {
  readonly pos = new Vector3(); // ground under the ankle of the planted, flat foot
  readonly from = new Vector3(); // ankle at lift-off
  readonly fromRoot = new Vector3();
  readonly cur = new Vector3(); // ankle now
  yaw = 0;
  fromYaw = 0;
  swing = false; // in the air
  at = 1; // of the leg's cycle, in the air (below 0 when it left early) or when it last came down
  liftedAt = 0; // the same
  stretched = false; // the leg no longer reaches to where it stands
  pitch = 0; // rad, positive = heel up, toes down
  fromPitch = 0;
  lift = 0; // m, of a swinging ankle over its height when flat on the landing spot
  free = 0; // frames for which nothing is in its way
  ground = FRACTION; // m, height of the ground where it will land

  constructor(readonly side: 1 | -1) {}

  /** Sets the foot down flat. */
  plant(x: number, y: number, z: number, yaw: number): void {
    this.pos.set(x, y, z);
    this.yaw = yaw;
    this.swing = false;
    this.at = 1;
    this.pitch = 0;
    footAnkle(this.pos, yaw, 0, false, this.cur);
  }
}

/** Crawling and scooting. */
export interface CrawlState {
  t: number; // cycles
  fat: number; // fatigue; a rest begins above 1
  rest: number; // s left of it
  restB: number; // 0..1, smoothed
  hand: Sides<Vector3>; // on the ground or on its way
  from: Sides<Vector3>; // where each reach began
  reaching: Sides<boolean>;
}

const forward = new Vector3(0, 0, 1);
const left = new Vector3(1, 0, 0);
const torso = newTurn();

const vectors = (): Sides<Vector3> => [new Vector3(), new Vector3()];

/**
 * Metres, seconds, radians. A heading h looks along (sin h, 0, cos h); a positive yaw turns to the body's left.
 * Sides: left 0, right 1. "Each frame" marks goals that the mind sets back to their default before it thinks;
 * the other goals keep what was last written. Names with an underscore belong to the generators.
 */
export class Locomotion {
  // Placement. Standing, the owner moves the root by `vel`.
  readonly root = new Vector3(); // on the ground under the body
  readonly vel = new Vector3(); // m/s, horizontal
  heading = 0;
  mode: MotionMode = 'stand';

  // Results.
  readonly out = new Float32Array(NP * 3); // target positions in the world; particles 0 to 23 are written
  phase = 0; // of the gait, 0..1
  readonly feet: Sides<Foot> = [new Foot(1), new Foot(-1)];
  pelvisH = REST[3 * P.PELVIS + 1]; // m over the root, standing
  readonly palm = vectors(); // wanted direction of each palm, zero = no wish
  carrying = false; // a long gun across the chest
  readonly carryDir = new Vector3(0, -0.5, 1); // its barrel
  readonly barrel = new Vector3(0, 0, 1); // of a gun that is aimed

  // Events of this frame: the side they happened on, or -1.
  stepEvent = -1; // a foot came down
  braceEvent = -1; // a hand was pressed on a wall
  handPlant = -1; // a crawling hand was planted

  // Goals of the whole body.
  crouch = 0; // each frame. 0 upright, 0.62 crouched, 1 behind a low wall
  leanF = 0; // each frame. Of the torso, forward
  leanS = 0; // each frame. To the left
  limp: Sides<number> = [0, 0]; // each frame. 0..1
  hop = -1; // each frame. The leg that bears no weight
  panic = 0; // each frame. 0..1
  stagger = 0; // each frame. 0..1, dizziness
  handsOnKnees = 0; // each frame. 0..1, out of breath
  exertion = 0; // 0..1, breathing
  weak = 0; // 0..1, stoops, droops and crawls slowly
  readonly look = new Vector3();
  lookActive = false; // each frame

  // Goals of the arms.
  armMode: Sides<ArmMode> = ['swing', 'swing']; // each frame
  readonly armTarget = vectors();
  readonly armNormal: Sides<Vector3> = [new Vector3(0, 0, 1), new Vector3(0, 0, 1)]; // of the skin or wall there
  readonly braceTan: Sides<Vector3> = [new Vector3(1, 0, 0), new Vector3(1, 0, 0)]; // along that wall, forward
  punch: Sides<number> = [0, 0]; // 0..1, how far it is out
  guard = 0.35; // 0..1, height of the fists
  leadArm = 0;
  readonly aimPt = new Vector3();
  aimRifle = false; // the gun has its stock at the shoulder
  swing = -1; // 0..1 through a swing of the bat, below 0 it rests on the shoulder
  swingDown = false; // over the head, at what lies on the ground
  throwT = -1; // 0..1 through a throw
  blind: 0 | 'up' | 'side' = 0; // each frame. Fires over a wall or around its corner without looking
  blindSide = 1; // the corner: 1 left, -1 right
  tight = false; // each frame. A wall right in front: gun at the chest, muzzle down
  readonly supportPt = new Vector3(); // fore-end of the long gun
  supportOn = false;
  stock = 0; // m from its grip back to its butt
  readonly aimWay = new Vector3(0, 0, 1); // where it would point if no wall were in the way
  gunIn = FRACTION; // 0..1, drawn in before a wall
  gunUp = -0.99; // -1..1, and then its muzzle points down or up
  gunLift = FRACTION; // m, over a low wall
  rifleHeld = false;
  lowReady = false; // for one frame: the gun is held, not aimed
  readonly handPt = new Vector3(); // what a seated person reaches for
  handPtR: Vector3 | null = null; // the same for the right hand alone
  sitLean: number | null = null; // toward it: 1 left, -1 right, 0 forward

  // Goals on the ground.
  crawlArm: Sides<number> = [1, 1]; // 0..1, usable strength
  crawlLeg: Sides<number> = [1, 1];
  crawlMove = false;
  crawlSpeed = 0.32; // m/s

  // Of the frame, set by `update` before any generator runs. One person moves at a time: directions are shared by all.
  _t = uniform(0, 100); // s
  _breath = this._t % 1; // of a breath, 0..1: its rate changes, so a share of the clock would leap
  readonly _f = forward;
  readonly _l = left;
  _yaw = 0; // rad, by which local poses are turned into the world
  readonly _torso = torso; // of the standing pose

  // Standing: smoothed goals and habits.
  crouchS = 0;
  leanFS = 0;
  kneesS = 0;
  _runB = 0; // 0 walks .. 1 runs
  _sunk = 0.001; // m that the pelvis is lower so that the feet reach the ground
  _stoodX = Number.NaN; // where the root was and how it faced when both feet were last found in their place;
  _stoodZ = Number.NaN;
  _stoodYaw = Number.NaN; // NaN: they have to be looked at
  airT = FRACTION; // s since the root has left a wall's edge; a runner's legs know a moment before
  _leaps = -1; // the leg that will land first
  hipFlex = 0; // rad, the hips' share of the forward lean
  headYaw = 0;
  headPitch = 0;
  _blindUp = 0;
  _stagT = uniform(0, 10); // s
  readonly sty = {
    arm: 1 + uniform(-0.18, 0.18),
    elb: uniform(-0.12, 0.12),
    abd: uniform(-0.04, 0.04),
    cross: uniform(-0.08, 0.08),
    asym: uniform(-0.1, 0.1),
    p: uniform(0, 6.28),
  };

  // Hits.
  readonly springs = new Float64Array(SPRINGS);
  _shaken = false; // by some of them
  readonly rPitch = new Spring(this, SPRING.PITCH); // rad, forward
  readonly rRoll = new Spring(this, SPRING.ROLL); // rad, to the left
  readonly rYaw = new Spring(this, SPRING.YAW); // rad, to the left
  readonly rCrouch = new Spring(this, SPRING.CROUCH);
  readonly rPushX = new Spring(this, SPRING.PUSH_X); // m, in the world
  readonly rPushZ = new Spring(this, SPRING.PUSH_Z);
  readonly armKick = vectors(); // m, of each hand
  _bendQ = 0; // rad, forward bend still to come

  // Arms: the change from one mode to the next.
  _armPrev: Sides<ArmMode> = ['swing', 'swing'];
  _armBlend: Sides<number> = [1, 1];
  readonly _armFrom: Sides<Float32Array> = [new Float32Array(9), new Float32Array(9)]; // from the shoulder
  readonly _shoPrev = new Float32Array(6); // both shoulders of the last frame

  // A hand on a wall.
  readonly braceAnc = vectors();
  readonly braceN = vectors();
  bracePlanted: Sides<boolean> = [false, false];
  braceSwing: Sides<number> = [-1, -1]; // 0..1 on the way to a new spot
  readonly braceFrom = vectors();
  readonly _braceW = new Vector3();

  readonly cr: CrawlState = {
    t: FRACTION,
    fat: FRACTION,
    rest: FRACTION,
    restB: FRACTION,
    hand: vectors(),
    from: vectors(),
    reaching: [false, false],
  };

  // Sequences of key poses.
  readonly seqPose = Array.from({ length: MAXK }, () => new Float32Array(NP * 3)); // in the world
  readonly seqTime = new Float32Array(MAXK); // s from the start
  readonly seqName: string[] = Array(MAXK).fill('');
  seqN = 0; // keys
  seqT = 0; // s
  seqK = 0; // the key being approached
  seqKind: SeqKind = '';
  seqNext: SeqNext = 'stand';
  seqLaunch = 0; // m/s, carried into standing
  seqHeading: number | null = null; // taken at the end
  seqLead = 1; // how far head and chest run ahead of hands and feet
  seqRound = 0.06; // s, smoothing around keys
  seqDip = 0; // 1..0 through a startled dip
  _seqLook = 0; // rad
  _gRight = true; // the right leg leads the get-up
  _gYaw0 = 0; // heading at its start

  // Sitting.
  sitPose: Float32Array | null = null;
  sitBrace: Seat['brace'] = null;
  sitHold: SeatHold | null = null; // of the vehicle
  sitLeanBack = FRACTION; // rad, as the seat's back does,
  _sitLeaned = FRACTION; // and how far it has come to that
  seatGroundY: number | null = null; // floor in front of the seat
  _sitActs = false; // does something with the arms, or has just done so
  _sitDuck = 0; // 0..1 each, as are those below
  _sitBrace = 0;
  _sitAim = 0;
  _sitArm = 0; // hands up
  _sitHand: Sides<number> = [0, 0]; // reaching out

  // Crossfade of the whole body.
  readonly _blendFrom = new Float32Array(NP * 3);
  _blendT = 1; // 1 = none
  _blendDur = 0.35; // s

  // Kept by the owner after a panicked get-up.
  launched = false;
  launchBrake = false;
  _free = 0; // frames for which nothing is in the root's way,
  _freeX = FRACTION; // unless it goes far from here
  _freeZ = FRACTION;

  /** Puts the body down at rest. Mode and pose stay, but nothing draws it back to where it was. */
  place(x: number, y: number, z: number, heading: number): void {
    this._blendT = 1;
    this.root.set(x, y, z);
    this.heading = heading;
    this.vel.set(0, 0, 0);
    for (const foot of this.feet) {
      const side = foot.side * STANCE;
      foot.plant(x + Math.cos(heading) * side, y, z - Math.sin(heading) * side, heading);
    }
    this._stoodX = Number.NaN;
    this._leaps = -1;
    this.phase = 0.4;
  }

  /** The vehicle that carries the body has moved by `step`, and turned by `turn` rad. */
  carry(step: Matrix4, turn: number): void {
    carry(this, step, turn);
  }

  /** One frame of dt seconds, before the physics. */
  update(dt: number, world: World): void {
    this.stepEvent = this.braceEvent = this.handPlant = -1;
    this._t += dt;
    const s = Math.sin(this.heading);
    const c = Math.cos(this.heading);
    setXYZ(forward, s, 0, c);
    setXYZ(left, c, 0, -s);
    this._yaw = this.heading;
    hits.settle(this, dt);
    this._generate(dt, world);
    if (this._blendT < 1) this._crossfade(dt);
    // In every mode, so that an arm which changes its mode while the body lies somewhere else doesn't fly there.
    const { out, _shoPrev } = this;
    for (let o = 0; o < 6; o++) _shoPrev[o] = out[3 * P.SHO_L + o];
  }

  _generate(dt: number, world: World): void {
    const { mode } = this;
    if (mode === 'crawl') this._crawl(dt, world);
    else if (mode === 'scoot') this._scoot(dt);
    else if (mode === 'sit') this._sit(dt);
    else if (mode === 'seq') {
      this._seq(dt);
      if (this.armMode[0] === 'cuffed') this._cuffArmsOut(this.out);
    } else this._stand(dt, world);
  }

  /** From now on the body moves over from the pose `src` within `dur` seconds. */
  blendFrom(src: Points, dur = 0.35): void {
    for (let o = 0; o < 3 * MAIN; o++) this._blendFrom[o] = src[o];
    this._blendT = 0;
    this._blendDur = dur;
  }

  _crossfade(dt: number): void {
    const { out, _blendFrom: from } = this;
    this._blendT = Math.min(1, this._blendT + dt / this._blendDur);
    const u = smooth(this._blendT);
    for (let o = 0; o < 3 * MAIN; o++) out[o] = from[o] + (out[o] - from[o]) * u;
  }

  /** Plants the feet where the body has its ankles. The one behind steps first; who runs off does so at once. */
  adoptFeet(x: Points): void {
    for (const [i, foot] of this.feet.entries()) {
      const o = 3 * (P.ANK_L + i);
      foot.plant(x[o], this.root.y, x[o + 2], this.heading);
    }
    this._stoodX = Number.NaN;
    this._leaps = -1;
    const { vel, heading, feet } = this;
    const runs = flat(vel.x, vel.z) > 0.1;
    const [left, right] = feet.map(({ pos }) =>
      runs ? pos.x * vel.x + pos.z * vel.z : pos.x * Math.sin(heading) + pos.z * Math.cos(heading),
    );
    const behind = left <= right ? 0 : 1;
    this.phase = ((runs ? 0 : 0.9) + 0.5 * behind) % 1;
    feet[1 - behind].at = runs ? 0.5 : 0.4; // it has had its turn
  }

  // ---- standing

  _stand(dt: number, world: World): void {
    gait.stand(this, dt, world);
  }

  _head(lean: number, dt: number): void {
    gait.head(this, lean, dt);
  }

  _legs(): void {
    gait.legs(this);
  }

  _arms(stride: Stride, dt: number): void {
    arms.arms(this, stride, dt);
  }

  /**
   * A blow of strength k (0..1) along the unit vector `dirWorld`, whose shares along the body's forward and left
   * are `fwd` and `lat`. `off`: how far left of the middle it struck, -1..1. J: momentum in N s.
   */
  hit(
    fwd: number,
    lat: number,
    region: HitRegion,
    off: number,
    k: number,
    dirWorld?: Vector3,
    J = 8 * k,
  ): void {
    hits.hit(this, fwd, lat, region, off, k, dirWorld, J);
  }

  // ---- sequences of key poses

  _seqBegin(kind: SeqKind, x: Points, next: SeqNext): void {
    sequences.seqBegin(this, kind, x, next);
  }

  /** Adds a local pose, placed by the root and yaw of this moment. */
  _seqAdd(name: string, pose: Points | 'stand', dur: number): void {
    sequences.seqAdd(this, name, pose, dur);
  }

  _seq(dt: number): void {
    sequences.seq(this, dt);
  }

  /** Particle i at t seconds, written to dst from `o` on. */
  _seqAt(t: number, i: number, dst: Float32Array, o: number): void {
    sequences.seqAt(this, t, i, dst, o);
  }

  get seqDone(): boolean {
    return this.mode === 'seq' && this.seqT >= this.seqTime[this.seqN - 1];
  }

  /** Name of the key being approached. */
  get seqStage(): string {
    return this.seqName[this.seqK];
  }

  /** m, the pelvis that the targets want, over the root. */
  get targetPelvisY(): number {
    return this.out[3 * P.PELVIS + 1] - this.root.y;
  }

  // ---- getting up and down. `x`: where the ragdoll's particles are; `slow`: 1, more when hurt

  /** `awayYaw`: where to flee. `weakPause`: s of kneeling. `panic`, `rush`: 0..1. `bChest`: index of its frame. */
  startGetup(
    x: Points,
    frames: Points,
    bChest: number,
    legSup: Sides<number>,
    armCap: Sides<number>,
    slow: number,
    weakPause: number,
    panic = 0,
    awayYaw: number | null = null,
    rush = panic,
  ): void {
    getUp.startGetup(this, x, frames, bChest, legSup, armCap, slow, weakPause, panic, awayYaw, rush);
  }

  /** Leaves the share f of the time that the get-up still takes. */
  rushGetup(f: number, panic = 0, awayYaw: number | null = null): void {
    getUp.rushGetup(this, f, panic, awayYaw);
  }

  startGetupFromSit(x: Points, legSup: Sides<number>, slow: number): void {
    getUp.startGetupFromSit(this, x, legSup, slow);
  }

  startRollToProne(x: Points, frames: Points, bChest: number, armCap: Sides<number>): void {
    getUp.startRollToProne(this, x, frames, bChest, armCap);
  }

  startFireRoll(x: Points, frames: Points, bChest: number): void {
    getUp.startFireRoll(this, x, frames, bChest);
  }

  /** Slides down the wall at `wallP` with the outward normal `wallN`. */
  startSlump(x: Points, wallP: Vector3, wallN: Vector3, slow: number): void {
    getUp.startSlump(this, x, wallP, wallN, slow);
  }

  startKneelCuff(x: Points): void {
    getUp.startKneelCuff(this, x);
  }

  startSitChair(x: Points, seat: Seat, groundY: number, slow: number): void {
    getUp.startSitChair(this, x, seat, groundY, slow);
  }

  /** Sits at once; `out` is the seated body. */
  snapSitChair(seat: Seat, groundY: number): void {
    getUp.snapSitChair(this, seat, groundY);
  }

  startStandFromChair(x: Points, slow: number, panic = 0, seat: Seat | null = null): void {
    getUp.startStandFromChair(this, x, slow, panic, seat);
  }

  /** Moves the arms of a pose in the world behind the back. */
  _cuffArmsOut(out: Float32Array): void {
    getUp.cuffArmsOut(this, out);
  }

  // ---- on the ground and seated

  startCrawl(x: Points): void {
    crawl.startCrawl(this, x);
  }

  startScoot(x: Points): void {
    crawl.startScoot(this, x);
  }

  _crawl(dt: number, world: World): void {
    crawl.crawl(this, dt, world);
  }

  _scoot(dt: number): void {
    crawl.scoot(this, dt);
  }

  /** rad, from the heading to what the person looks at. */
  _lookYawLocal(): number {
    return crawl.lookYawLocal(this);
  }

  _sit(dt: number): void {
    sitting.sit(this, dt);
  }

  /** Head down against the seat in front, with the weight k. */
  _braceLoc(k: number): void {
    sitting.braceLoc(this, k);
  }
}
