// ragdoll.ts: the physical body of one creature: particles held together by distance constraints, joint
// limits and bone capsules, pulled by muscles toward target positions. People and animals share it; the
// body definition brings every size, mass and table. The work lies in the concern files beside this one.

import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Mover } from '../../world/movers';
import type { World } from '../../world/world';
import type { Creature } from '../creature/creature';
import type { BodyDef, Particle } from '../shape/body-def';
import * as anatomyLimits from './anatomy-limits';
import { HOLDS, PIECES } from './constants';
import * as distance from './distance';
import { poseBetween } from './drawn-pose';
import * as energy from './energy';
import * as forces from './forces';
import { placesLeft } from './gone';
import * as guards from './guards';
import * as jointLimits from './joint-limits';
import { hardlyMoves } from './pace';
import { type Prep, prepare } from './prepare';
import { Props } from './props';
import { Reachable } from './reachable';
import { finite } from './rest';
import * as selfContact from './self-contact';
import { step } from './step';
import { Surroundings } from './surroundings';
import * as twistLimits from './twist-limits';
import * as worldContact from './world-contact';

/** A pull on one particle for the next step, by a grip, a hand or a taut rope. */
export interface Hold {
  i: number; // particle
  t: ArrayLike<number>; // target point, m
  v: ArrayLike<number>; // velocity of the target, m/s
  f: number; // N, strongest pull
  share: number; // of the piece's mass that this hold carries
  swings?: boolean; // a rope, that pulls along itself alone and leaves the body its weight
}

/** A link that two particles can't stretch, such as the chain of handcuffs. */
export interface Tether {
  a: number;
  b: number;
  max: number; // m
}

/** A vehicle whose cabin floor carries bodies. */
export interface CabinFloor {
  /** How deep the sphere is in the floor, m; writes the floor's normal. */
  floorPen(x: number, y: number, z: number, r: number, outN: Normal): number;
}

/** What the world's queries write a normal into. */
export interface Normal {
  set(x: number, y: number, z: number): unknown;
}

interface Point {
  x: number;
  y: number;
  z: number;
}

/**
 * Vectors are flat: particle i lies at 3i, 3i + 1, 3i + 2. Positions in m. A velocity is (x - px) / h, h the
 * physics step: who changes a velocity moves `px` alone, who moves a particle at rest moves both.
 * Names with an underscore belong to the solver.
 */
export class Ragdoll {
  readonly prep: Prep;

  // Motion.
  readonly x: Float32Array;
  readonly px: Float32Array; // one step earlier
  readonly x0: Float32Array; // at the start of the physics substep, copied by the main loop
  readonly xr: Float32Array; // as drawn, written by renderPose
  readonly xs: Float32Array; // after integration, before this step's constraints
  readonly _safe: Float32Array; // at the very start of the step: a failed step returns here

  // Muscles: the creature writes them every frame.
  readonly T: Float32Array; // target positions
  readonly TV: Float32Array; // m/s, target velocities
  readonly k: Float32Array; // strength 0..1, 0 is limp
  readonly gc: Float32Array; // 0..1, share of the weight that the legs carry
  readonly _ma: Float32Array; // m/s2, muscle pull without net force and torque

  // Forces from outside, for one step.
  readonly ext: Float32Array; // N
  readonly invM: Float32Array; // 1/kg; a grabbed or held particle is heavier during the step
  grabI = -1; // particle the drag tool holds
  readonly grabT = new Float32Array(3);
  lastGrab = -1;
  readonly hold: Hold[] = []; // of hands the first two count
  readonly _holdMap: Int8Array; // slot of each held particle, or -1
  readonly _holdA = new Float32Array(HOLDS * 3); // m/s2
  readonly tethers: Tether[] = [];

  // Structure: breaks and cuts last for the life of the body.
  readonly attached: Uint8Array; // 1 = mid particle that rides on its unbroken long bone
  readonly attT: Float32Array; // its place on the bone, 0 near end .. 1 far end
  readonly fractured: Uint8Array; // per long bone
  readonly severed: Uint8Array; // per cut
  readonly detached: Uint8Array; // piece of each particle: 0 the body, c + 1 what cut c took off
  anyCut = false;
  gone: Uint8Array | null = null; // 1 = taken out of the world, see gone.ts
  base: Particle; // its root or, once that is gone, any that is left
  readonly cActive: Uint8Array; // distance constraints in force
  readonly cMin: Float32Array;
  readonly cMax: Float32Array;
  readonly sActive: Uint8Array; // bone capsules in force
  readonly pickOff: Uint8Array; // pick capsules that a cut runs through

  // Joint limits. YT: s held beyond the range; YO: 1 = the ligament yields.
  readonly hActive: Uint8Array;
  readonly hgYT: Float32Array;
  readonly hgYO: Uint8Array;
  readonly coneOn: Uint8Array;
  readonly coneC: Int16Array; // the particle whose direction the cone limits
  readonly coneP: Float32Array; // rad, last pitch seen inside the range; NaN before one was
  readonly coneYT: Float32Array;
  readonly coneYO: Uint8Array;
  readonly twistAng: Float32Array; // rad, current leg twist
  readonly twYT: Float32Array;
  readonly twYO: Uint8Array;
  readonly armP: Float32Array; // rad, last humerus rotation seen inside the range; NaN before one was
  readonly ligT: Float32Array; // per arm twist, then per ball limit
  readonly ligOff: Uint8Array;
  _ajOn = true; // the anatomical limits act
  _ajQuiet = 0; // steps
  _violent = false;

  // Contacts of the last step.
  readonly contact: Uint8Array; // 0 free, 1 within 2 cm of a surface, 2 pressed in
  readonly contactN: Float32Array;
  readonly sphereHit: Uint8Array; // the particle's own sphere was pushed out
  readonly cPush: Float32Array; // sum of all push-outs, m
  readonly wPush: Float32Array; // length pushed out by ground and walls, m: the load of friction
  readonly touchO: Uint8Array; // pushed by another creature in this step
  readonly touchP: Uint8Array; // in the last one
  readonly _prevC: Uint8Array;
  readonly _vin: Float32Array; // m per step into the surface before the push-out, cut pieces only
  readonly nearBoxes = new Int32Array(512);
  nearCount = 0;
  readonly around = new Surroundings();
  readonly reachable = new Reachable();
  readonly through: Uint8Array; // particles that walls and doors don't hold, nor the bones that end there
  squeezes = false; // past the legs of desks and chairs, which stand too close for its own
  cabinFloor: CabinFloor | null = null;
  readonly props = new Props(); // bodies that this one lies on

  // Moving colliders (world/mover-contacts.ts).
  readonly _mvCand: Mover[] = [];
  mvHit: Int32Array | null = null; // 0, or index + 1 of the mover that pushed the particle
  mvN: Float32Array | null = null;
  rideCar: object | null = null; // its movers never push this body
  rideOut: Uint8Array | null = null; // but, from outside, the particles that are out of it already
  rideGap: Mover | null = null; // except this one: its window is the way out
  noCar: object | null = null; // nor those of this one for noCarN more steps
  noCarN = 0;

  // Water.
  readonly sub: Float32Array; // 0..1, submerged share of each sphere
  wet = 0; // particles in water
  air = 3; // l in the lungs

  // Impacts, m/s: the largest since the creature last read and cleared them.
  fallImpact = FRACTION;
  hitImpact = FRACTION;
  hitPart = -1;
  hitStands = false; // what it ran into: a parked car, say
  wallImpact = FRACTION;
  wallPart = -1;
  wallFloor = false;
  tumbleHit = false; // flies sideways fast, so floors count as walls

  // State.
  owner: Creature | null = null;
  held = false; // for this step: carried or hanging, so muscles can't hold the weight
  _climbs = 0; // steps for which hands and feet have a hold that the world's boxes don't show; small steps ask for it
  frozen = false; // a vehicle carries the body rigidly
  sleeping = false;
  tends: Ragdoll | null = null; // whom it kneels over, and never pushes
  steady = false; // stands or walks in peace: its steps may be longer
  speed2 = Number.POSITIVE_INFINITY; // (m/s)2, of its fastest particle when the last step began
  _slow = 0; // steps in which it hardly moved
  _busy = 0; // substeps until whatever held, hit or wetted it is forgotten
  _late = 0; // substeps left out since its last step
  _told = 0; // substeps since its muscles were told another pose
  _lasts = 0; // substeps that this pose was worked out for
  _spread = 0; // substeps that this one makes up for
  _slides = 0; // substeps until it is drawn where this step wants it
  readonly _slide: Float32Array; // m, the way there when that began
  _still = 0; // steps
  readonly _stillX: Float32Array; // positions at the first of them
  _settle = 0; // steps
  _wait = 0; // steps since `_waitX` was taken
  readonly _waitX: Float32Array;
  _roused = 0; // times that a neighbour's weight woke it, since anything else did
  _air = 0; // steps without contact and water
  _kick = 0; // steps left in which contacts stay elastic
  _peakVy = FRACTION; // m/s
  _peakT = FRACTION; // s since the peak
  _h = 1 / 120; // s
  _ih = 1 / this._h; // 1/s
  _v2 = false; // the small-step solver is at work
  limp = false; // without consciousness, also while its muscles still let go
  _ank2 = false; // its wider ankles are in force
  _buried = 0; // substeps until what it was pushed out of no longer gives it speed
  readonly _cAge: Uint8Array; // steps since each particle touched something, 255 at most; kept by that solver alone

  // Corpse physics.
  _dpe = FRACTION; // J per step, running mean
  readonly _gu = new Float64Array(3);
  readonly _gt0 = new Float64Array(3);
  _gripN = 0; // steps
  readonly _vcmP = new Float64Array(PIECES * 3); // m per step, mean of each piece
  readonly _pcm = new Float64Array(PIECES); // kg

  // What skin, wounds and hands read.
  readonly _frames: Float32Array; // see `frames`; they may be those of some frames ago
  _unposed = false; // they are
  poses = 0; // times that they were worked out
  readonly _posed: Float32Array; // of which positions
  readonly _posedPalm = new Float32Array(6); // and palms
  readonly zt: Float32Array; // twist memory of the frames
  readonly palm = new Float32Array(6); // wanted palm directions, left then right; 0 = no wish

  // Counters for diagnosis.
  pelvisFixN = 0;
  chestFixN = 0;
  spineFixN = 0;
  nanCount = 0;

  constructor(
    readonly world: World,
    readonly def: BodyDef,
  ) {
    this.prep = prepare(def);
    this.base = def.ROOT;
    const { NP, NC, NB, NSEG, LONG_BONES, CUTS, HINGES, CONES } = def;
    const floats = () => new Float32Array(NP);
    const vectors = () => new Float32Array(NP * 3);
    const flags = () => new Uint8Array(NP);

    this.x = vectors();
    this.px = vectors();
    this.x0 = vectors();
    this.xr = vectors();
    this.xs = vectors();
    this._safe = vectors();
    this._slide = vectors();
    this._stillX = vectors();
    this._waitX = vectors();
    this.T = vectors();
    this.TV = vectors();
    this.k = floats();
    this.gc = floats();
    this._ma = vectors();
    this.ext = vectors();
    this.invM = def.MASS.map((m) => 1 / m);
    this._holdMap = new Int8Array(NP).fill(-1);

    this.attached = flags();
    this.attT = floats();
    for (const { mid } of LONG_BONES) {
      this.attached[mid] = 1;
      this.attT[mid] = 0.5;
    }
    this.fractured = new Uint8Array(LONG_BONES.length);
    this.severed = new Uint8Array(CUTS.length);
    this.detached = flags();
    this.through = flags();
    this.cActive = Uint8Array.from({ length: NC }, (_, c) => (def.C_GROUP[c] >= 0 ? 1 : 0));
    this.cMin = def.C_MIN.slice();
    this.cMax = def.C_MAX.slice();
    this.sActive = Uint8Array.from({ length: NSEG }, (_, s) => (def.SEG_GROUP[s] >= 0 ? 1 : 0));
    this.pickOff = new Uint8Array(def.PICK_CAPSULES.length);

    const twists = def.TWISTS?.length ?? 0;
    const arms = def.ARM_TWISTS?.length ?? 0;
    const ligaments = arms + (def.BALL_LIMITS?.length ?? 0);
    this.hActive = new Uint8Array(HINGES.length).fill(1);
    this.hgYT = new Float32Array(HINGES.length);
    this.hgYO = new Uint8Array(HINGES.length);
    this.coneOn = new Uint8Array(CONES.length).fill(1);
    this.coneC = Int16Array.from(CONES, (cone) => cone.c);
    this.coneP = new Float32Array(CONES.length).fill(Number.NaN);
    this.coneYT = new Float32Array(CONES.length);
    this.coneYO = new Uint8Array(CONES.length);
    this.twistAng = new Float32Array(twists);
    this.twYT = new Float32Array(twists);
    this.twYO = new Uint8Array(twists);
    this.armP = new Float32Array(arms).fill(Number.NaN);
    this.ligT = new Float32Array(ligaments);
    this.ligOff = new Uint8Array(ligaments);

    this.contact = flags();
    this.contactN = vectors();
    this.sphereHit = flags();
    this.cPush = vectors();
    this.wPush = floats();
    this.touchO = flags();
    this.touchP = flags();
    this._prevC = flags();
    this._vin = floats();
    this._cAge = flags().fill(255);
    this.sub = floats();
    this._frames = new Float32Array(NB * 16);
    this._posed = vectors();
    this.zt = new Float32Array(NB * 3);
  }

  /** Places the rest pose with its feet on `groundY`, facing `heading` (0 is +Z). Breaks and cuts stay. */
  reset(x: number, groundY: number, z: number, heading: number): void {
    const { REST, NP, NB } = this.def;
    const s = Math.sin(heading);
    const c = Math.cos(heading);
    for (let o = 0; o < NP * 3; o += 3) {
      this.x[o] = x + REST[o] * c + REST[o + 2] * s;
      this.x[o + 1] = groundY + REST[o + 1];
      this.x[o + 2] = z - REST[o] * s + REST[o + 2] * c;
    }
    this.px.set(this.x);
    this.T.set(this.x);
    this.TV.fill(0);
    for (let b = 0; b < NB; b++) {
      this.zt[b * 3] = s;
      this.zt[b * 3 + 1] = 0;
      this.zt[b * 3 + 2] = c;
    }
    this.sleeping = false;
    this._peakVy = 0; // a fall cut short by a teleport is no landing
    this.x0.set(this.x);
    this._late = this._spread = this._slides = 0; // or it would be drawn on its way from where it was
    this.updateFrames();
  }

  /** Advances the body by one physics step of h seconds. */
  step(h: number): void {
    step(this, h);
  }

  /** True when every coordinate is a number; else the body is back where the step began, at rest. */
  _finite(): boolean {
    return finite(this);
  }

  /** For a while now, while its muscles were at work. */
  get hardlyMoves(): boolean {
    return hardlyMoves(this);
  }

  /** Whoever acts on a body wakes it. */
  wake(): void {
    this.sleeping = false;
    this._still = 0;
    this._settle = 0;
    this._wait = 0;
    this._roused = 0;
    this._slow = 0;
  }

  // ---- what others do to a body

  /** An impulse in N s on particle i. `h` must be the physics step. */
  impulse(i: number, jx: number, jy: number, jz: number, h: number): void {
    forces.impulse(this, i, jx, jy, jz, h);
  }

  /** A force in N on particle i for the next step; forces add up. */
  force(i: number, fx: number, fy: number, fz: number): void {
    forces.force(this, i, fx, fy, fz);
  }

  /** The drag tool pulls particle i toward a point for the next step. */
  setGrab(i: number, tx: number, ty: number, tz: number): void {
    forces.setGrab(this, i, tx, ty, tz);
  }

  /** Breaks long bone `li` at the share `t` of its length; false when it was broken already. */
  fracture(li: number, t: number): boolean {
    return forces.fracture(this, li, t);
  }

  /** Cuts the body at cut point `ci`; false when that cut was made already. */
  sever(ci: number): boolean {
    return forces.sever(this, ci);
  }

  _reapplyCuts(): void {
    forces.reapplyCuts(this);
  }

  // ---- read-outs

  /**
   * A column-major 4x4 matrix per skin bone. Who is out of sight has them worked out rarely, or here, when somebody asks for
   * them: a bullet, a blade, a drop of blood.
   */
  get frames(): Float32Array {
    if (this._unposed) this.updateFrames();
    return this._frames;
  }

  /** Rebuilds the bone matrices from the positions p. */
  updateFrames(p: Float32Array = this.x): void {
    this._unposed = false;
    this.poses++;
    this._posed.set(p);
    this._posedPalm.set(this.palm);
    this.def.computeFrames(p, this._frames, this.zt, this.fractured, this.severed, this.palm);
  }

  /**
   * The positions to draw, `alpha` of the way from the start of the substep to its end. A step that stands for several is
   * drawn while as many pass. A view that the next call overwrites.
   */
  renderPose(alpha: number): Float32Array {
    return poseBetween(this, alpha);
  }

  /** Centre of mass of the main body, m. */
  com<V extends Point>(out: V): V {
    const { MASS, NP } = this.def;
    let m = 0;
    let cx = 0;
    let cy = 0;
    let cz = 0;
    for (let i = 0; i < NP; i++) {
      if (this.detached[i]) continue;
      m += MASS[i];
      cx += MASS[i] * this.x[i * 3];
      cy += MASS[i] * this.x[i * 3 + 1];
      cz += MASS[i] * this.x[i * 3 + 2];
    }
    out.x = cx / m;
    out.y = cy / m;
    out.z = cz / m;
    return out;
  }

  /** Its velocity in m/s, without the mid particles that ride on their bones. */
  comVel<V extends Normal>(out: V): V {
    const { MASS, NP } = this.def;
    const { x, px } = this;
    let m = 0;
    let vx = 0;
    let vy = 0;
    let vz = 0;
    for (let i = 0; i < NP; i++) {
      if (this.detached[i] || this.attached[i]) continue;
      m += MASS[i];
      vx += MASS[i] * (x[i * 3] - px[i * 3]);
      vy += MASS[i] * (x[i * 3 + 1] - px[i * 3 + 1]);
      vz += MASS[i] * (x[i * 3 + 2] - px[i * 3 + 2]);
    }
    const rate = m > 0 ? S.sim.physicsHz / m : 0;
    out.set(vx * rate, vy * rate, vz * rate);
    return out;
  }

  /** Velocity of particle i in m/s, h the physics step. */
  vel<V extends Point>(i: number, h: number, out: V): V {
    out.x = (this.x[i * 3] - this.px[i * 3]) / h;
    out.y = (this.x[i * 3 + 1] - this.px[i * 3 + 1]) / h;
    out.z = (this.x[i * 3 + 2] - this.px[i * 3 + 2]) / h;
    return out;
  }

  /** Where it is, without what is gone: for its bounds. The next call for any body overwrites it. */
  get placesLeft(): Float32Array {
    return placesLeft(this, this.x);
  }

  // ---- stages of the solver

  /** Puts the mid particles of unbroken long bones back on their bones. */
  _syncAttached(): void {
    distance.syncAttached(this);
  }

  /** Cleans the muscle targets after the creature wrote them: nothing inside walls, no broken back. */
  sanitizeTargets(): void {
    guards.sanitizeTargets(this);
  }

  _lumbarTarget(T: Float32Array): void {
    guards.lumbarTarget(this, T);
  }

  _pelvisFlip(): void {
    guards.pelvisFlip(this);
  }

  _chestFlip(): void {
    guards.chestFlip(this);
  }

  _spineHinge(X: Float32Array, lim: number, target: boolean): void {
    guards.spineHinge(this, X, lim, target);
  }

  _neutralMuscles(ih: number): void {
    distance.neutralMuscles(this, ih);
  }

  _distance(): void {
    distance.distance(this);
  }

  _constraintDamping(beta: number): void {
    distance.constraintDamping(this, beta);
  }

  _muscleDamping(): void {
    distance.muscleDamping(this);
  }

  _distalDamp(beta: number): void {
    distance.distalDamp(this, beta);
  }

  _splint(): void {
    distance.splint(this);
  }

  _hinges(first: boolean, passive: boolean): void {
    jointLimits.hinges(this, first, passive);
  }

  _cones(first: boolean, passive: boolean): void {
    jointLimits.cones(this, first, passive);
  }

  _headTwist(): void {
    twistLimits.headTwist(this);
  }

  _limbTwist(first: boolean, passive: boolean): void {
    twistLimits.limbTwist(this, first, passive);
  }

  _anatomy(x: Float32Array, g: number, tgt: boolean): void {
    anatomyLimits.anatomy(this, x, g, tgt);
  }

  _ligament(k: number, ex: number, tgt: boolean, p0: number, p1: number, p2: number, p3: number): boolean {
    return anatomyLimits.ligament(this, k, ex, tgt, p0, p1, p2, p3);
  }

  _armTwist(x: Float32Array, g: number, tgt: boolean, m: number): void {
    anatomyLimits.armTwist(this, x, g, tgt, m);
  }

  _ballLimits(x: Float32Array, g: number, tgt: boolean, m: number): void {
    anatomyLimits.ballLimits(this, x, g, tgt, m);
  }

  _counterTwist(
    mask: Uint8Array,
    cx: number,
    cy: number,
    cz: number,
    ax: number,
    ay: number,
    az: number,
    e: number,
  ): void {
    anatomyLimits.counterTwist(this, mask, cx, cy, cz, ax, ay, az, e);
  }

  _gripDamp(): void {
    energy.gripDamp(this);
  }

  _energyParts(ih: number, out: Float64Array): void {
    energy.energyParts(this, ih, out);
  }

  _shed(dE: number): void {
    energy.shed(this, dE);
  }

  _internalKE(): number {
    return energy.internalKE(this);
  }

  _adaptiveDamp(): void {
    energy.adaptiveDamp(this);
  }

  _capCorrection(h: number): void {
    energy.capCorrection(this, h);
  }

  _broadphase(): void {
    worldContact.broadphase(this);
  }

  _collide(first: boolean): void {
    worldContact.collide(this, first);
    distance.syncAttached(this);
  }

  _inelastic(gI: number, limpOnly: boolean): void {
    worldContact.inelastic(this, gI, limpOnly);
  }

  _collideSegs(): void {
    worldContact.collideSegs(this);
  }

  _friction(h: number, coul: boolean, limpLive: boolean): void {
    worldContact.friction(this, h, coul, limpLive);
  }

  _bodyCollide(x: Float32Array, stiff: number, tgt: boolean): void {
    selfContact.bodyCollide(this, x, stiff, tgt);
  }

  _selfCollide(stiff: number): void {
    selfContact.selfCollide(this, stiff);
  }

  _pieceCollide(stiff: number): void {
    selfContact.pieceCollide(this, stiff);
  }

  _pieceBounce(h: number): void {
    selfContact.pieceBounce(this, h);
  }
}
