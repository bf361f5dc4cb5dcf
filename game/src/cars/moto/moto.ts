// moto.ts: the motorbike: a vehicle like cars, with its own body, riding, riders and damage. What it does stands in the
// file of its concern.

import type { Group, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import type { HumanState } from '../../body/human/states';
import type { Game } from '../../game';
import type { SeatPoint } from '../../ports';
import type { CarEntry, Point } from '../../world/course';
import type { World } from '../../world/world';
import type { WorldSeat } from '../aboard/records';
import { Car } from '../car';
import type { CarSurfaceHit } from '../damage/ray';
import { stir } from '../driving/parked';
import type { VehicleHit } from '../ray-vehicles';
import type { CarSeat, SeatSlot } from '../specs/spec';
import { build, dress } from './build';
import * as crashes from './crash';
import { update } from './drawing';
import * as hits from './hits';
import { type Fade, paint } from './paint';
import { type BikePart, shed } from './parts';
import { type Lean, syncMover } from './pose';
import { raycast } from './ray';
import * as reset from './reset';
import * as people from './riders';
import { gripK, ride, sink } from './riding';
import type { Rig } from './rig';
import { MOTO_SPEC } from './spec';
import { type Thrown, thrownStep } from './thrown';

export class Moto extends Car {
  // Written by `_build`, within the car's constructor: a value given here would come later and wipe it.
  declare down: boolean; // it has fallen over,
  declare downSide: 1 | -1; // onto its left or its right side
  declare _over: number; // s that its tyres have been asked for more than they hold
  declare _lift: number; // m by which what touches the ground raises it
  declare _was: Lean; // before the last substep
  declare thrown: Thrown[]; // who flew off it a moment ago
  declare lean: Group; // leans in the group; all of the bike hangs on it
  declare rig: Rig | null; // what is drawn, once there is something
  declare parts: BikePart[]; // that may come off
  declare _fade: Fade | null;

  constructor(
    game: Game,
    x: number,
    z: number,
    heading: number,
    color?: number,
    button: CarEntry['button'] | null = null,
    bare?: boolean,
  ) {
    super(game, MOTO_SPEC, x, z, heading, color, button, bare);
  }

  override _build(_color: number, button: CarEntry['button'] | null): void {
    build(this, button);
  }
  override _dress(): Iterable<void> {
    return dress(this);
  }

  // ---- motion

  override step(h: number): void {
    ride(this, h);
    this._debris(h);
  }
  /** 0..1, what is left of its grip. */
  _gripK(): number {
    return gripK(this);
  }
  override _syncMover(): void {
    syncMover(this);
  }
  override _water(_h: number, world: World): number {
    sink(this, world);
    return 0; // it doesn't float
  }
  override placeAt(pos: Readonly<Point>, heading: number, speed = 0): void {
    this.down = false;
    this._over = 0;
    super.placeAt(pos, heading, speed);
  }
  override update(simDt: number, alpha = 1): void {
    update(this, simDt, alpha);
  }

  // ---- riders

  override seatWorld<T extends SeatPoint>(sl: SeatSlot, out: T): T {
    return people.seatWorld(this, sl, out);
  }
  override addRider(c: Human, sl: CarSeat, ws: WorldSeat): void {
    super.addRider(c, sl, ws);
    people.settle(this, c, sl);
  }
  override _carry(h: number): void {
    people.carry(this, h);
  }
  override exitRider(c: Human, want: HumanState | null = null): boolean {
    return people.exitRider(this, c, want);
  }
  /** At once, at any speed. */
  override forceOut(c: Human): void {
    people.forceOut(this, c);
  }
  _thrownStep(h: number): void {
    thrownStep(this, h);
  }

  // ---- crashes and damage

  override crash(
    lx: number,
    ly: number,
    lz: number,
    _dx: number,
    _dy: number,
    _dz: number,
    depth: number,
    impact: number,
  ): void {
    stir(this);
    crashes.crash(this, lx, ly, lz, depth, impact);
  }
  /** Lays it down after a blow of `impact` m/s, and throws everybody off. `side`: 1 onto its left, else to where it leans. */
  _crashDown(impact: number, side: 1 | -1 | null = null): void {
    stir(this);
    crashes.crashDown(this, impact, side);
  }
  override _standUp(): void {
    stir(this);
    reset.standUp(this);
  }
  override raycast(o: Vector3, d: Vector3, maxT: number, out: CarSurfaceHit): number {
    return raycast(this, o, d, maxT, out);
  }
  override shot(hit: VehicleHit, p: Vector3, dir: Vector3, frag = false, E = 500): boolean {
    stir(this);
    return hits.shot(this, hit, p, dir, frag, E);
  }
  override blast(centre: Readonly<Vector3>, OP: (r: number) => number): void {
    stir(this);
    hits.blast(this, centre, OP);
  }
  override _hit(c: Creature | null, speed: number, mass: number): void {
    hits.hit(this, c, speed, mass);
  }
  /** Parts come off, as easily as k says, 0..1. */
  _shed(k: number): void {
    shed(this, k);
  }
  _sparks(): void {
    hits.sparks(this);
  }

  // ---- repair and looks

  override respawn(_bags = false, quiet = false): void {
    reset.respawn(this, quiet);
  }
  override repair(quiet = false): void {
    reset.repair(this, quiet);
  }
  override paint(hex: number, anim = false): void {
    paint(this, hex, anim);
  }

  // ---- what has no doors, panes or cabin

  override toggleAll(): void {}
  override doorJammed(): boolean {
    return false;
  }
  override glassLeft(): number {
    return 1;
  }
  override raySolids(): number {
    return -1;
  }
  /** A hand holds on where it touches. */
  override gripPoint(lx: number, ly: number, lz: number, out: Vector3): Vector3 {
    return out.set(lx, ly, lz);
  }
}
