// player.ts: the first-person player: an upright cylinder that walks the static world, with a view on top.

import { type PerspectiveCamera, type Quaternion, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import type { Input } from '../core/input';
import { FRACTION } from '../core/maths';
import { S } from '../core/settings';
import type { Crane } from '../rigs/crane/crane';
import type { Ladder, Point, Pool, Seat } from '../world/course';
import type { World } from '../world/world';
import * as aboard from './aboard';
import type { Bystander } from './bystanders';
import * as collision from './collision';
import { ladderGrab, ladderStep } from './ladder';
import { onFoot } from './on-foot';
import { taller, wider } from './stature';
import { swimming, wade } from './swimming';
import * as view from './view';

/** What the feet do, as the eye feels it: `steps` is the way down a stair. */
export type Footing = 'stands' | 'steps' | 'falls';

/** A hold on a ladder. */
export interface LadderGrip {
  L: Ladder;
  y: number; // m, climb height
  ph: number; // rung phase
}

/** A scripted move out of the water or off a ladder's top. */
export interface ClimbMove {
  x0: number;
  y0: number;
  z0: number;
  x1: number;
  y1: number;
  z1: number;
  t: number; // 0..1
  T: number; // s
}

/** A request to turn the view toward a point. */
export interface LookRequest {
  x: number;
  z: number;
  delay: number; // s before the turn begins
  t: number; // s since the request
}

/**
 * Built from camera and world alone: what else it needs comes through its fields and the arguments of
 * `update`. A record of the hub's systems, it lives as long as the page. Null fields are unset.
 */
export class Player {
  // Where it is. Whoever moves it without a step of its own calls `placeAt`.
  readonly position = new Vector3(0, 0, -9); // m, the feet: bottom centre of the cylinder
  readonly velocity = new Vector3(); // m/s
  yaw = Math.PI; // rad: the view looks along (-sin yaw, 0, -cos yaw)
  pitch = -0.05; // rad, positive looking up
  onGround = true;

  // How it moves
  crouch = FRACTION; // 0..1
  sprinting = false;
  sprintK = FRACTION; // 0..1, smoothed, for the pose of held items
  speed2D = FRACTION; // m/s over the ground, after this frame's movement
  stride = FRACTION; // x of the walking speed, smoothed, 0 in the air: how far the view and what is held bob
  noJump = false; // Space does something else
  onStep: ((run: boolean, k: number) => void) | null = null; // a footstep of strength k, 0..1

  // Aiming, written by the held tool and the main step
  ads = false; // down the sights
  adsBlend = FRACTION; // 0 hip .. 1 sights
  scopeZoom = 1; // x, narrows the whole view
  lensZoom = 1; // x, inside a lens only: lowers the look sensitivity alone
  swayP = FRACTION; // rad of hold sway; shots follow the camera
  swayY = FRACTION;
  aimTarget: Creature | null = null; // under the crosshair, nearer than the world, within 40 m

  // View kicks
  punchPitch = FRACTION; // rad
  punchPitchVel = FRACTION; // rad/s
  punchYaw = FRACTION;
  punchYawVel = FRACTION;
  punchBack = FRACTION; // m backwards
  shake = FRACTION; // 0..3
  fovPunch = FRACTION; // degrees, 0..8
  bobT = FRACTION; // rad, phase of the head's bob

  // The view
  readonly eyePos = new Vector3(); // m, the camera after its last placement
  eyeCap = Number.POSITIVE_INFINITY; // m above the feet, in a car's cabin
  _cap = Number.POSITIVE_INFINITY; // and how far the eye has come down to it
  peekTouch = 0; // -1, 0, 1: lean of the touch controls
  peekK = FRACTION; // -1 left .. 1 right
  zoom = 1; // 1..30, of the picture of the world alone
  lookTo: LookRequest | null = null;

  // What carries it. The first that is set decides what `update` does.
  crane: Crane | null = null;
  seat: Seat | null = null;
  vehicle: Car | null = null;
  onLadder: LadderGrip | null = null;
  climbBob = FRACTION; // m added to the eye
  _climb: ClimbMove | null = null;
  _swim = false;
  _pool: Pool | null = null; // under the player

  // Between frames
  _lowCeil = false; // too low to stand up
  _size = 1; // x of the ordinary size: as large as there was room for
  _prevHead: number | null = null; // m, head height of the last collided frame
  _eyeY: number | null = null; // m, smoothed height of the feet under the eye
  _feetY = FRACTION; // m, height of the feet when the eye last followed them,
  _footing: Footing = 'stands'; // and what they did then
  _lean = FRACTION; // m that the eye is out to the right
  _sprintT = FRACTION; // 0..1, unshaped
  _dt = FRACTION; // s of the move that is being collided
  _idleLook = FRACTION; // s since the mouse last moved while driving
  _fpHd: number | null = null; // rad, heading that the driver's view saw last
  _crTh: number | null = null; // rad, slew angle that the crane's view saw last
  _zoomTap = 0; // ms, last tap of a zoom key

  // The chest camera: where the gun shall point and does point, relative to the body, then the camera. rad
  aimYaw = FRACTION;
  aimPitch = FRACTION;
  aimVYaw = FRACTION;
  aimVPitch = FRACTION;
  aimVYawV = FRACTION; // rad/s
  aimVPitchV = FRACTION;
  camYaw: number | null = null;
  camPitch = FRACTION;
  camYawV = FRACTION;
  camPitchV = FRACTION;
  _lastYaw: number | null = null;
  _lastPitch: number | null = null;

  constructor(
    readonly camera: PerspectiveCamera,
    readonly world: World,
  ) {}

  /** x of the walking speed, at most 1.6. */
  get speedRatio(): number {
    return Math.min(1.6, this.speed2D / S.player.walkSpeed);
  }

  /** m that the eye is higher over the feet than usual, and the body wider to each side. */
  get taller(): number {
    return taller(this);
  }
  get wider(): number {
    return wider(this);
  }

  /** The camera is worn on the chest, and the gun aims freely. */
  get bodycam(): boolean {
    return S.player.bodycam && !this.vehicle;
  }

  /** One frame of control, on real time. In a vehicle or the crane the camera follows later, by `syncCamera`. */
  update(dt: number, input: Input, humans: readonly Bystander[]): void {
    if (this.crane) aboard.crane(this, this.crane, input);
    else if (this.seat) aboard.seated(this, this.seat, dt, input);
    else if (this.vehicle) aboard.driving(this, this.vehicle, input);
    else onFoot(this, dt, input, humans);
  }

  /** Puts the feet elsewhere, at rest, free of ladder and climb move. */
  placeAt({ x, y, z }: Point): void {
    this.position.set(x, y, z);
    this.velocity.set(0, 0, 0);
    this.letGo();
    this._prevHead = null;
  }

  /** Ends a hold on a ladder or a climb move. */
  letGo(): void {
    this.onLadder = null;
    this._climb = null;
    this.climbBob = 0;
  }

  // ---- the view

  /** Places the camera. With dt = 0 no spring, bob or decay moves on. */
  syncCamera(dt: number): void {
    view.syncCamera(this, dt);
  }

  /** Writes the direction in which the held gun points. */
  aimQuat(out: Quaternion): Quaternion {
    return view.aimQuat(this, out);
  }

  /** Angles in degrees, `back` in m. Part of the climb stays until it is pulled down. */
  addRecoil(pitchDeg: number, yawDeg: number, back: number): void {
    view.addRecoil(this, pitchDeg, yawDeg, back);
  }

  addShake(a: number): void {
    this.shake = Math.min(this.shake + a, 3);
  }

  /** Degrees by which the view widens for a moment. */
  addFovPunch(a: number): void {
    this.fovPunch = Math.min(this.fovPunch + a, 8);
  }

  // ---- collision

  _collide(humans: readonly Bystander[]): void {
    collision.collide(this, humans);
  }

  /** Pushes a circle out of the boxes that reach into the layer from yLo to head. */
  _pushBoxes(p: Vector3, r: number, yLo: number, head: number): void {
    collision.pushBoxes(this, p, r, yLo, head);
  }

  /** True when somebody can stand there. */
  _roomAt(x: number, y: number, z: number, r: number): boolean {
    return collision.roomAt(this, x, y, z, r);
  }

  // ---- ladders and water

  _ladderGrab(input: Input): boolean {
    return ladderGrab(this, input);
  }

  _ladderStep(dt: number, input: Input): void {
    ladderStep(this, dt, input);
  }

  _swimming(): boolean {
    return swimming(this);
  }

  /** 0 dry .. 1 up to the neck. */
  _wade(): number {
    return wade(this);
  }
}
