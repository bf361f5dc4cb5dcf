// movers.ts: the registry of moving colliders. Whatever moves and pushes bodies or the player (vehicle
// bodies, doors, train cars, blades, containers) is an oriented box that its owner poses every substep.

import { type Object3D, Quaternion, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Ragdoll } from '../body/ragdoll/ragdoll';
import { FRACTION } from '../core/maths';
import type { BloodBody } from '../fx/paint/bodies';
import type { Point } from './course';
import { collide, comes, near, prep, velocity } from './mover-contacts';
import { takeOutline, wayAlong, wayOut } from './outline';

export interface MoverOptions {
  half: readonly [x: number, y: number, z: number]; // half sizes, m
  onHit?: Mover['onHit'];
  owner?: object | null;
  mass?: number; // kg
  noPlayer?: boolean;
  sphere?: number; // m
  ghost?: boolean;
  machine?: boolean; // stops whatever flies
  roof?: boolean; // whoever comes to lie on it can get up there
}

export class Mover {
  // Written by the owner every substep
  readonly pos = new Vector3();
  readonly quat = new Quaternion();
  readonly vel = new Vector3(); // m/s
  readonly angVel = new Vector3(); // rad/s, world

  readonly half: Vector3; // m; who changes it updates `rad` too
  active = true; // false parks the mover: nothing here sees it
  /** A body ran into it: impact speed in m/s, touching mass in kg, the particle hit hardest. */
  onHit: ((c: Creature | null, speed: number, mass: number, particle: number) => void) | null;
  owner: object | null;
  mass: number = FRACTION; // kg
  readonly inv = new Quaternion(); // of `quat`, kept by `sync`
  rad: number = FRACTION; // bounding sphere, m
  readonly idx: number; // place in the registry
  readonly roof: boolean;
  laden = 0; // substeps for which it is ground, see roofs.ts
  noPlayer: boolean;
  blood: BloodBody | null = null; // the blood layer's body painted on it
  drawn: Object3D | null = null; // of a machine: what sticks to it rides on this
  sphere: number = FRACTION; // m; when positive, drops of blood meet a sphere of this radius
  ghost: boolean; // catches blood alone
  pane = false; // blood ends on it and leaves nothing

  // Set by owners that need them
  still = false; // at rest: never wakes a sleeping body
  noDown = false; // its underside crushes instead of pushing down
  /** A particle has come under it. False: it is pushed down after all. */
  crush: ((rag: Ragdoll, particle: number) => boolean) | null = null;
  /** Takes back the impulse (N s) of a push at a world point. */
  react: ((x: number, y: number, z: number, jx: number, jy: number, jz: number) => void) | null = null;
  light = false; // gives way: the push is split by mass, and its first 1.5 m/s do no harm
  pushK: number = FRACTION; // share of the impulse with which the player can push it; needs `react`
  impK: number = FRACTION; // scales the impact speed that counts as injury
  loose = false; // a small thing's: small things don't meet each other

  // Fields of some owners' own, see `Movers.add`. Named here for one shape of all: bodies and drops ask movers hundreds of
  // times a frame, and numbers read of many shapes are allocated.
  readonly lc?: Vector3;
  readonly lq?: Quaternion;
  readonly sg?: 1 | -1;
  readonly part?: object;
  readonly k?: number;
  readonly rc?: number;

  constructor(o: MoverOptions, idx: number) {
    this.half = new Vector3(...o.half);
    this.onHit = o.onHit ?? null;
    this.owner = o.owner ?? null;
    this.mass = o.mass ?? 100000;
    this.rad = this.half.length();
    this.idx = idx;
    this.roof = o.roof ?? false;
    this.noPlayer = o.noPlayer ?? false;
    this.sphere = o.sphere ?? 0;
    this.impK = 1;
    this.ghost = o.ghost ?? false;
  }
}

const FAST = 3; // m/s: from here on a mover flings the player aside instead of pushing
const DRAWS = 0.25; // of its speed that it draws the player along
const LIFT = 2.5; // m/s upwards that the flung player gets
const STEP_ON = 0.35; // m below its top from which the player stands on a mover

export class Movers {
  readonly list: Mover[] = []; // only grows: an index stays valid
  readonly machines: Mover[] = []; // those that stop whatever flies
  // What `sync` found, for the questions of every body in each of its steps
  readonly solid: Mover[] = []; // the first `solids`: those that push
  solids = 0;
  spheres = new Float64Array(4 * 64); // their centres and radii, m
  readonly moving: Mover[] = []; // the first `movings` of them are under way
  movings = 0;
  readonly roofs: Mover[] = []; // the first `ladens` of them carry somebody
  ladens = 0;
  /** An impact above 5 m/s, for scrape marks. */
  onImpact: ((m: Mover, c: Creature | null, particle: number, speed: number) => void) | null = null;
  playerHit = 0; // m/s: fastest mover that flung the player; the player reads and clears it

  /** Registers a mover. `extra` are fields of the owner's own, kept on the record. */
  add<T extends object>(o: MoverOptions, extra?: T): Mover & T {
    const mover = Object.assign(new Mover(o, this.list.length), extra);
    this.list.push(mover);
    if (o.machine) this.machines.push(mover);
    if (!mover.ghost) this.note(mover);
    return mover;
  }

  /** Once a substep, after all owners have posed their movers and before any body steps. */
  sync(): void {
    this.solids = this.movings = this.ladens = 0;
    for (let i = 0; i < this.list.length; i++) {
      const m = this.list[i];
      if (!m.active) continue;
      if (!isInverse(m)) m.inv.copy(m.quat).conjugate();
      if (!m.ghost) this.note(m);
      if (m.laden === 0) continue;
      m.laden--;
      this.roofs[this.ladens++] = m;
    }
  }

  private note(m: Mover): void {
    const o = 4 * this.solids;
    if (o === this.spheres.length) {
      const more = new Float64Array(2 * o);
      more.set(this.spheres);
      this.spheres = more;
    }
    this.spheres[o] = m.pos.x;
    this.spheres[o + 1] = m.pos.y;
    this.spheres[o + 2] = m.pos.z;
    this.spheres[o + 3] = m.rad;
    this.solid[this.solids++] = m;
    if (!m.still && moves(m)) this.moving[this.movings++] = m; // most are still, and their speeds aren't read
  }

  /** Pushes the player's upright cylinder out of what `sync` found; changes the feet position and the velocity. */
  pushPlayer(
    p: Point,
    vel: Point,
    r: number,
    height: number,
    _dt: number,
    skipOwner: object | null = null,
  ): void {
    const low = p.y + Math.min(STEP_ON, height / 2);
    const high = p.y + height;
    const { spheres } = this;
    for (let i = 0; i < this.solids; i++) {
      const o = 4 * i;
      const rad = spheres[o + 3];
      const dx = p.x - spheres[o];
      const dz = p.z - spheres[o + 2];
      if (dx * dx + dz * dz > (rad + r) * (rad + r)) continue;
      if (low > spheres[o + 1] + rad || high < spheres[o + 1] - rad) continue;
      const m = this.solid[i];
      if (!m.active || m.noPlayer || (skipOwner && m.owner === skipOwner)) continue;
      if (!takeOutline(m, low, high) || !pushOut(m, p, r)) continue;
      if (Math.hypot(m.vel.x, m.vel.z) > FAST) this.fling(m, vel);
      else carry(m, p, vel, r);
    }
  }

  /** Whether one of them, however high, may be within `reach` m of a place. */
  isNear({ x, z }: Point, reach: number): boolean {
    const { spheres } = this;
    for (let o = 0; o < 4 * this.solids; o += 4) {
      const dx = x - spheres[o];
      const dz = z - spheres[o + 2];
      const r = spheres[o + 3] + reach;
      if (dx * dx + dz * dz < r * r) return true;
    }
    return false;
  }

  /** The vector turned by a unit quaternion, in one shared record: read it before the next call. */
  rot(q: Quaternion, x: number, y: number, z: number): Point {
    return turn(q, x, y, z);
  }

  /** True when a moving mover could touch a sleeping body. */
  near(rag: Ragdoll): boolean {
    return near(this, rag);
  }

  /** True when one that is under way could touch a body in this substep. */
  comes(rag: Ragdoll): boolean {
    return comes(this, rag);
  }

  /** Gathers the movers around a body for one step and returns their number. */
  prep(rag: Ragdoll): number {
    return prep(this, rag);
  }

  /** Pushes the body's particles out of the gathered movers. In every constraint iteration. */
  collide(rag: Ragdoll): void {
    collide(rag);
  }

  /** Lets the touching particles take on the movers' velocity. After the solve of a step of h seconds. */
  velocity(rag: Ragdoll, h: number, creature: Creature | null): void {
    velocity(this, rag, h, creature);
  }

  // Nobody is carried in front of a fast mover: a kick to its side, some of its speed, and off the ground.
  private fling(m: Mover, vel: Point): void {
    const speed = Math.hypot(m.vel.x, m.vel.z);
    const kick = Math.min(9, 2 + 0.3 * speed); // m/s
    const along = vel.x * push.x + vel.z * push.z;
    const raise = Math.max(0, kick - along);
    vel.x += push.x * raise;
    vel.z += push.z * raise;
    // A wall may push the player back into it, again and again: only what is lacking.
    const drawn = Math.max(0, DRAWS - (vel.x * m.vel.x + vel.z * m.vel.z) / speed ** 2);
    vel.x += drawn * m.vel.x;
    vel.z += drawn * m.vel.z;
    vel.y = Math.max(vel.y, LIFT);
    this.playerHit = Math.max(this.playerHit, speed);
  }
}

const moves = ({ vel: v, angVel: w }: Mover): boolean =>
  v.x !== 0 || v.y !== 0 || v.z !== 0 || w.x !== 0 || w.y !== 0 || w.z !== 0;

/** Most movers have not turned since the last substep. */
const isInverse = ({ quat: q, inv }: Mover): boolean =>
  inv.w === q.w && inv.x === -q.x && inv.y === -q.y && inv.z === -q.z;

const turned = { x: 0, y: 0, z: 0 };
const push = { x: 0, z: 0 }; // unit horizontal direction of the last push of the player

// v' = v + 2 w (q x v) + 2 q x (q x v)
function turn(q: Quaternion, x: number, y: number, z: number): Point {
  const tx = 2 * (q.y * z - q.z * y);
  const ty = 2 * (q.z * x - q.x * z);
  const tz = 2 * (q.x * y - q.y * x);
  turned.x = x + q.w * tx + q.y * tz - q.z * ty;
  turned.y = y + q.w * ty + q.z * tx - q.x * tz;
  turned.z = z + q.w * tz + q.x * ty - q.y * tx;
  return turned;
}

/** Moves the player beside the mover whose outline was taken, and sets `push`; false when they don't touch. */
function pushOut({ vel }: Mover, p: Point, r: number): boolean {
  let way = wayOut(p.x, p.z, r, push);
  if (way <= 0) return false;
  const speed = Math.hypot(vel.x, vel.z);
  if (speed > FAST) way = stepAside(p, r, vel.x / speed, vel.z / speed);
  p.x += way * push.x;
  p.z += way * push.z;
  return true;
}

/** Out of the way of what comes along (dx, dz), to the nearer side: sets `push` and returns how far, m. */
function stepAside(p: Point, r: number, dx: number, dz: number): number {
  const left = wayAlong(p.x, p.z, r, dz, -dx);
  const right = wayAlong(p.x, p.z, r, -dz, dx);
  const side = left < right ? 1 : -1;
  push.x = side * dz;
  push.z = -side * dx;
  return Math.min(left, right);
}

// A slow mover takes the player along, or stops who walks into it; a trolley gives way.
function carry(m: Mover, p: Point, vel: Point, r: number): void {
  const lack = m.vel.x * push.x + m.vel.z * push.z - (vel.x * push.x + vel.z * push.z);
  if (lack <= 0) return;
  if (m.pushK && m.react) {
    const j = -lack * m.mass * m.pushK;
    m.react(p.x - push.x * r, m.pos.y, p.z - push.z * r, push.x * j, 0, push.z * j);
  }
  vel.x += push.x * lack;
  vel.z += push.z * lack;
}
