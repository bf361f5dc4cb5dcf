// quad-loco.ts: what an animal's body is trying to do. Its owner moves the root, minds write the goals, and `update` turns
// them into target positions for 24 particles, toward which the ragdoll's muscles pull: a weak or wounded leg lags by
// itself. The work lies in the concern files beside this one.

import { Vector3 } from 'three';
import { FRACTION, smooth } from '../../../core/maths';
import { uniform } from '../../../core/random';
import type { World } from '../../../world/world';
import type { Particle, QuadSize } from '../../shape/body-def';
import type { QuadDef } from '../quadruped/definition';
import { LEGS, restDist } from '../quadruped/particles';
import { stepPaws } from './feet';
import { placeHead } from './head';
import { placeLegs } from './legs';
import * as rise from './rise';
import { type Gait, OFFSETS, strideOf } from './stride';
import { placeTrunk, sway } from './trunk';

/** hold: `update` is not called, the body keeps the pose it has. */
export type QuadMode = 'stand' | 'seq' | 'hold';

const BLEND = 0.4; // s

/** One leg, from the body to the paw. Metres. */
export class Leg {
  readonly pos = new Vector3(); // ground on which the planted paw stands
  readonly cur = new Vector3(); // middle of the paw now
  readonly from = new Vector3(); // at lift-off
  readonly fromRoot = new Vector3();
  readonly length: number; // stretched
  ground = FRACTION; // m, height of the ground where it stands or will come down
  yaw = FRACTION; // rad
  swing = false; // in the air
  at = 0.99; // of the leg's cycle, in the air (below 0 when it left early) or when it last came down
  liftedAt = FRACTION; // the same
  lift = FRACTION; // of a swinging paw over the ground
  over = FRACTION; // m, height of what lies in its way
  stretched = false; // it no longer reaches to where the paw stands

  constructor(
    readonly side: 1 | -1,
    readonly front: boolean,
    readonly joints: readonly [top: Particle, middle: Particle, lower: Particle, paw: Particle],
    readonly lengths: readonly [upper: number, lower: number, paw: number],
    readonly high: number, // its top over the paw, standing
    readonly restX: number, // where the paw stands, seen from the root
    readonly restZ: number,
    readonly sole: number, // middle of the paw over the ground
  ) {
    this.length = lengths[0] + lengths[1] + lengths[2];
  }

  plant(x: number, y: number, z: number, yaw: number): void {
    this.pos.set(x, y, z);
    this.cur.set(x, y + this.sole, z);
    this.ground = y;
    this.yaw = yaw;
    this.swing = false;
    this.at = 1;
    this.lift = 0;
  }
}

/**
 * Metres, seconds, radians. A heading h looks along (sin h, 0, cos h). Legs: front left, front right, hind left, hind right.
 * "Each frame" marks goals that the mind sets back to their default before it thinks. Names with an underscore belong to
 * the generators.
 */
export class QuadLoco {
  readonly Z: QuadSize;

  // Placement. Standing, the owner moves the root by `vel` and turns it by `turn`.
  readonly root = new Vector3(); // on the ground under the loins
  readonly vel = new Vector3(); // m/s, horizontal
  heading = 0;
  turn = 0; // rad/s, of the heading
  mode: QuadMode = 'stand';

  // Results
  readonly out: Float32Array; // target positions in the world; particles 0 to 23 are written
  gait: Gait = 'walk';
  phase = 0; // of the gait, 0..1
  readonly feet: readonly Leg[];
  stepEvent = -1; // the leg whose paw came down in this frame
  seqStage: 'sternal' | 'stand' = 'sternal';

  // Goals
  readonly legCap = new Float32Array(4).fill(1); // 0..1, what injuries have left of each leg
  readonly carry = new Float32Array(4); // 1: held off the ground
  readonly drag = [false, false, false, false];
  crouch = 0; // each frame, 0..1
  headDown = 0; // each frame, 0..1: the muzzle on the ground
  readonly look = new Vector3();
  lookActive = false; // each frame
  weak = 0; // 0..1
  exertion = 0; // 0..1, breathing
  hitV = 0; // m, sway of a hit
  readonly hitDir = new Vector3();

  // Of the frame
  _t = uniform(0, 10); // s
  readonly _f = new Vector3(0, 0, 1); // forward
  readonly _l = new Vector3(1, 0, 0); // left

  _rests = true; // stands on all paws

  // Smoothed
  headYaw = 0;
  headPitch = 0;
  readonly _off: Float32Array; // of each leg's cycle against the phase
  _period = 1.2; // s, of a cycle
  _air = 0.3; // share of it that a paw swings
  _gallop = 0; // 0..1
  _frontLow = 0; // m that the shoulders are lower than at rest
  _hindLow = 0; // and the hips
  _frontGround = FRACTION; // m, height of the ground under the forepaws
  _hindGround = FRACTION;
  _bend = 0; // rad, of the spine into a turn
  _bow = 0; // 0..1, the muzzle to the ground
  _breath = this._t % 1; // of a breath, 0..1: its rate changes, so a share of the clock would leap
  _wag = this._t; // rad, of the tail, likewise
  _wagFar = 0.03; // x the height, m to each side
  _duck = 0; // 0..1, crouched

  // Crossfade from another pose
  readonly _blendFrom: Float32Array;
  _blendT = 1; // 1 = none

  // The get-up
  seqT = 0; // s
  seqDur = 1.6; // s
  readonly seqFrom: Float32Array; // how the body lay, in the frame of its own trunk
  readonly _seqTo: Float32Array; // lying on the chest
  readonly _lay = new rise.Lying();

  constructor(readonly def: QuadDef) {
    const { REST, NP } = def;
    this.Z = def.size;
    this.out = REST.slice();
    this._blendFrom = new Float32Array(3 * NP);
    this.seqFrom = new Float32Array(3 * NP);
    this._seqTo = new Float32Array(3 * NP);
    this._off = Float32Array.from(OFFSETS.walk);
    this.feet = LEGS.map(([top, , middle, , lower, paw], leg) => {
      const lengths = [
        restDist(REST, top, middle),
        restDist(REST, middle, lower),
        restDist(REST, lower, paw),
      ] as const;
      const sole = REST[3 * paw + 1];
      return new Leg(
        leg % 2 === 0 ? 1 : -1,
        leg < 2,
        [top, middle, lower, paw],
        lengths,
        REST[3 * top + 1] - sole,
        REST[3 * paw],
        REST[3 * paw + 2],
        sole,
      );
    });
  }

  /** Puts the body down, standing square. */
  place(x: number, y: number, z: number, heading: number): void {
    this.root.set(x, y, z);
    this.heading = heading;
    this.vel.set(0, 0, 0);
    this.turn = 0;
    this.level();
    this.plantAll();
  }

  /** Sets every paw on its place under the body. */
  plantAll(): void {
    const { root, heading } = this;
    const s = Math.sin(heading);
    const c = Math.cos(heading);
    for (const leg of this.feet) {
      const { restX, restZ } = leg;
      leg.plant(root.x + restX * c + restZ * s, root.y, root.z - restX * s + restZ * c, heading);
    }
  }

  /** The trunk lies along the ground from now on, without a way there. */
  level(): void {
    this._frontGround = this._hindGround = this.root.y;
  }

  /** Falls by so many metres, and its paws with it: one that stayed up on the ledge would hold up its end of the body. */
  drop(by: number): void {
    const { feet, root } = this;
    root.y -= by;
    this.level();
    for (const leg of feet) {
      const down = Math.min(by, leg.pos.y - root.y);
      if (down <= 0) continue;
      leg.pos.y -= down;
      leg.cur.y -= down;
      leg.from.y -= down;
      leg.ground = leg.pos.y;
    }
  }

  /** Sets every paw down where it is. */
  adoptFeet(x: ArrayLike<number>): void {
    this.level();
    for (const leg of this.feet) {
      const o = 3 * leg.joints[3];
      leg.plant(x[o], this.root.y, x[o + 2], this.heading);
    }
  }

  /** Rises from where the body lies; `slow` stretches the time. */
  startGetup(x: ArrayLike<number>, slow: number): void {
    rise.startGetup(this, x, slow);
  }

  /** One frame of dt seconds, before the physics. */
  update(dt: number, world: World): void {
    this.stepEvent = -1;
    this._t += dt;
    this._f.set(Math.sin(this.heading), 0, Math.cos(this.heading));
    this._l.set(this._f.z, 0, -this._f.x);
    if (this.mode === 'seq') rise.rise(this, dt, world);
    else this._stand(dt, world);
  }

  _stand(dt: number, world: World): void {
    const stride = strideOf(this, dt);
    stepPaws(this, stride, dt, world);
    placeTrunk(this, stride, dt);
    placeHead(this, dt);
    placeLegs(this, stride);
    sway(this, dt);
    if (this._blendT < 1) this._crossfade(dt);
  }

  /** From now on the body moves over from the pose x into its own. */
  blendFrom(x: ArrayLike<number>): void {
    for (let o = 0; o < this._blendFrom.length; o++) this._blendFrom[o] = x[o];
    this._blendT = 0;
  }

  _crossfade(dt: number): void {
    const { out, _blendFrom: from } = this;
    this._blendT = Math.min(1, this._blendT + dt / BLEND);
    const u = smooth(this._blendT);
    for (let o = 0; o < out.length; o++) out[o] = from[o] + (out[o] - from[o]) * u;
  }
}
