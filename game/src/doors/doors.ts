// doors.ts: everything in the world that is a breakable panel: doors on their hinges, panes, the windows of vehicles,
// and the map's windows, which only crack. This file lists what a door can do; the files beside it say how.

import type { Camera, Mesh, Quaternion, Vector3 } from 'three';
import type { FirePatch } from '../fx/fire/patches';
import type { Shards } from '../fx/splinters';
import type { Game } from '../game';
import type { DoorSpec, PaneLook, Point, WindowSpec } from '../world/course';
import * as blast from './blast';
import * as blows from './blows';
import * as breaking from './breaking';
import * as building from './building';
import * as carGlass from './car-glass';
import * as falling from './falling';
import { dragon } from './heat/dragon';
import { heatGlass } from './heat/glass';
import { heatSteel } from './heat/steel';
import { scorch, touchFire } from './heat/touching';
import { burnWood } from './heat/wood';
import { showFirstMarks } from './leaves/clean';
import * as locks from './locks';
import { groundAt } from './loose-contacts';
import * as pieces from './pieces';
import * as pull from './pull';
import * as rays from './rays';
import type {
  Carrier,
  DoorHit,
  DoorPiece,
  DoorRecord,
  GlassSpec,
  Glazing,
  LeafMover,
  MapWindow,
  Panel,
} from './records';
import * as reset from './reset';
import { flushCracks } from './sheet/cracks';
import { GLASS } from './sheet/materials';
import * as shots from './shots';
import * as swing from './swing';
import * as use from './use';
import * as walkers from './walkers';
import * as windows from './windows';

export class Doors {
  readonly GLASS_MAT = GLASS; // of a sheet's glass cells
  kicked: use.Kick | null = null; // in this substep
  /** Main pieces in the order of their doors, the map's windows, then what came later. */
  readonly list: Panel[] = [];
  // Parts of the list, until `_relist`
  private _solid: DoorPiece[] | null = null;
  private _loose: DoorPiece[] | null = null;
  readonly restless: DoorPiece[] = []; // moved since they were last drawn where they stand
  broken = false; // some door waits to be regrouped
  busy = false; // a door or pane was hit or regrouped in this frame
  waited = 0; // frames in which new cracks and edges were not drawn
  readonly rough = new Set<DoorRecord>(); // doors whose pieces have new edges
  readonly doors: DoorRecord[] = [];
  // The same by what carries them, for rays
  readonly built: readonly DoorRecord[]; // the map's own doors and panes
  readonly windows: readonly MapWindow[];
  readonly glazed: Glazing[] = [];

  readonly idle: LeafMover[] = []; // colliders of pieces that are gone
  marked: Mesh | null = null; // a sample that keeps the program of all marked leaves alive,
  marksReady = false; // which has been compiled
  _crackChanges = 0; // that its windows show
  readonly whole = new Map<PaneLook | null, Mesh>(); // windows without cracks, one mesh for each look

  constructor(
    readonly game: Game,
    doorSpecs: readonly DoorSpec[],
    windowSpecs: readonly WindowSpec[],
  ) {
    for (const spec of doorSpecs) building.addDoor(this, spec);
    this.built = [...this.doors];
    this.windows = windowSpecs.map(windows.createWindow);
    this.list.push(...this.windows);
    windows.drawWhole(this);
  }

  /** What of the list people meet. A map's windows stand in its walls, and a vehicle's panes, six in seven of all, in its body. */
  get solid(): readonly DoorPiece[] {
    this._solid ??= this.list.filter((e): e is DoorPiece => !e.window && e.kind !== 'carglass');
    return this._solid;
  }

  /** Pieces that have come loose. */
  get loose(): readonly DoorPiece[] {
    this._loose ??= this.solid.filter(({ free }) => free);
    return this._loose;
  }

  get shards(): Shards {
    return this.game.shards;
  }

  // ---- time

  /** One substep of h seconds. */
  step(h: number): void {
    swing.step(this, h);
  }

  /** Once a frame: shows what moves between its last two poses, 0..1. */
  draw(alpha: number): void {
    pieces.draw(this, alpha);
    showFirstMarks(this);
  }

  /** Once a frame: shows along which faces leaves broke, and the new cracks of at most so many panels. */
  flushCracks(max: number): void {
    if (breaking.waitsToShow(this)) return;
    breaking.drawEdges(this);
    flushCracks(max);
    windows.drawCracked(this);
  }

  // ---- rays

  /** `solid`: cells that are gone count, too. */
  raycast(
    o: Vector3,
    dir: Vector3,
    maxT: number,
    list: readonly Panel[] | null = null,
    solid = false,
  ): DoorHit | null {
    return rays.raycast(this, o, dir, maxT, list, solid);
  }

  /** True when a leaf that is not glass lies along the ray. */
  occludes(o: Vector3, dir: Vector3, maxT: number): boolean {
    return rays.occludes(this, o, dir, maxT);
  }

  /** Of that point of the panel, m/s. */
  pointVel(e: Panel, p: Vector3, out: Vector3): Vector3 {
    return rays.pointVel(e, p, out);
  }

  // ---- what hits them

  /** Returns the share of speed left behind the panel; 0: stopped. */
  shot(hit: DoorHit, p: Vector3, dir: Vector3, speed: number, mass: number, frag = false): number {
    return shots.shot(this, hit, p, dir, speed, mass, frag);
  }

  /** A blunt blow of E J. True when a cell broke. */
  bash(hit: DoorHit, p: Vector3, dir: Vector3, E: number): boolean {
    return blows.bash(this, hit, p, dir, E);
  }

  /** An axe's blow: a slit `tilt` rad from upright. True when it cut a hole. */
  chop(hit: DoorHit, p: Vector3, dir: Vector3, E: number, tilt = 0): boolean {
    return blows.chop(this, hit, p, dir, E, tilt);
  }

  /** `OP`: overpressure in kPa at so many metres. */
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    blast.blast(this, centre, OP);
  }

  /** The same as pieces of work, to be done in this order. */
  blastInTurns(centre: Readonly<Vector3>, OP: (d: number) => number): (() => void)[] {
    return blast.blastInTurns(this, centre, OP);
  }

  /** `which`: the lower hinge 0, the upper one 1, the lock 2. */
  damage(e: Panel, which: number, amount: number): void {
    locks.damage(this, e, which, amount);
  }

  /** An impulse in N s at a world point. It moves nothing before the next substep. */
  impulse(e: Panel | null, x: number, y: number, z: number, jx: number, jy: number, jz: number): void {
    swing.impulse(this, e, x, y, z, jx, jy, jz);
  }

  // ---- heat

  /** Glass cracks and breaks; `laminated` glass breaks open at the spot alone. */
  heatGlass(e: Panel, u: number, v: number, amount: number, opts: { laminated?: boolean } = {}): void {
    heatGlass(this, e, u, v, amount, opts);
  }

  /** Wood that has caught fire keeps the `patch` that heats it alive. */
  burnWood(e: Panel, lp: Vector3, ln: Vector3, amount: number, patch: FirePatch | null = null): void {
    burnWood(this, e, lp, ln, amount, patch);
  }

  heatSteel(e: DoorPiece, u: number, v: number, amount: number, melt: boolean): void {
    heatSteel(this, e, u, v, amount, melt);
  }

  /** A pellet of burning magnesium. */
  dragon(hit: DoorHit, p: Vector3, dir: Vector3, speed: number): void {
    dragon(this, hit, p, dir, speed);
  }

  /** Something of radius r burns there for dt s. True where it touches the piece. */
  touchFire(e: Panel, p: Vector3, r: number, dt: number): boolean {
    return touchFire(this, e, p, r, dt);
  }

  /** Soot around a point of the panel, r m wide. */
  scorch(e: Panel, lp: Vector3, ln: Vector3, r: number): void {
    scorch(this, e, lp, ln, r);
  }

  // ---- panes of vehicles

  addAttached(car: Carrier, specs: readonly GlassSpec[]): DoorRecord[] {
    return building.glaze(this, car, specs);
  }

  /** A blunt blow of E J along a ray. True when it met a pane of this car first. */
  hitCarGlass(car: Carrier, o: Vector3, dir: Vector3, maxT: number, E: number): boolean {
    return carGlass.hitCarGlass(this, car, o, dir, maxT, E);
  }

  /** The same, but it only cracks. */
  crackCarGlass(car: Carrier, o: Vector3, dir: Vector3, maxT: number, E: number): boolean {
    return carGlass.crackCarGlass(this, car, o, dir, maxT, E);
  }

  /** The whole pane crumbles. False when nothing was left of it. */
  smashCarGlass(door: DoorRecord, dir: Vector3 | null): boolean {
    return carGlass.smashCarGlass(this, door, dir);
  }

  resetAttached(car: Carrier): void {
    for (const door of this.doors) if (door.attach === car) reset.resetDoor(this, door);
  }

  // ---- who walks

  /** The player pushes leaves open, or is held back. With dt 0 nothing moves but the player. */
  pushPlayer(p: Vector3, vel: Vector3, r: number, height: number, dt: number): void {
    walkers.pushPlayer(this, p, vel, r, height, dt);
  }

  /** The higher of g and what lies there to stand on, up to `fromY`. */
  groundAt(x: number, z: number, fromY: number, g: number): number {
    return groundAt(this, x, z, fromY, g);
  }

  /** People and animals open what they may, and are held back by the rest. True when one was in the way. */
  pushCircle(p: Point, r: number): boolean {
    return walkers.pushCircle(this, p, r);
  }

  /** Horizontal distance to the nearest leaf that people cannot open; writes its normal. */
  ray2D(px: number, pz: number, dx: number, dz: number, maxT: number, margin: number, nOut: Vector3): number {
    return walkers.ray2D(this, px, pz, dx, dz, maxT, margin, nOut);
  }

  /** Whether a leaf that people cannot open stands in the circle. */
  blocks(x: number, z: number, r: number): boolean {
    return walkers.blocks(this, x, z, r);
  }

  // ---- hands

  /** A short F at the handle. */
  toggle(e: DoorPiece | null): void {
    use.toggle(this, e);
  }

  /** F held. */
  kick(door: DoorRecord, camera: Camera): void {
    use.kick(this, door, camera);
  }

  /** Pulls a point of the panel towards `target` with up to `power` N; returns where it is now. */
  pull(e: Panel, lp: Vector3, target: Vector3, dt: number, power = 0): Vector3 {
    return pull.pull(this, e, lp, target, dt, power);
  }

  // ---- as new

  reset(): void {
    reset.reset(this);
  }

  /** Those of the lab's glass room. */
  resetPanes(): void {
    reset.resetPanes(this);
  }

  // ---- latches and locks

  /** Lower hinge 0, upper hinge 1, lock 2; -1 elsewhere. */
  _zone(e: Panel, lp: { x: number; y: number }): number {
    return locks.zone(e, lp);
  }

  /** The piece that opens with the handle. */
  _handleEnt(door: DoorRecord): DoorPiece | null {
    return locks.handlePiece(door);
  }

  _lockedShut(e: DoorPiece | null): boolean {
    return locks.lockedShut(e);
  }

  _canLatch(e: DoorPiece): boolean {
    return locks.canLatch(e);
  }

  /** A body gives back the impulse with which it was pushed off. */
  _react(e: DoorPiece, x: number, y: number, z: number, jx: number, jy: number, jz: number): void {
    swing.react(this, e, x, y, z, jx, jy, jz);
  }

  _unlatch(e: DoorPiece, quiet = false): void {
    swing.unlatch(this, e, quiet);
  }

  // ---- pieces

  /** One more piece is in the list, or one less; or one has come loose. */
  _relist(): void {
    this._solid = this._loose = null;
  }

  _ent(door: DoorRecord, cells: readonly number[], opts: pieces.PieceOptions): DoorPiece {
    return pieces.createPiece(this, door, cells, opts);
  }

  _setCells(e: DoorPiece, cells: readonly number[]): void {
    pieces.setCells(this, e, cells);
  }

  _pose(e: DoorPiece): void {
    pieces.pose(this, e);
  }

  _rotQ(e: DoorPiece, out: Quaternion): Quaternion {
    return pieces.rotation(e, out);
  }

  _resetDoor(door: DoorRecord): void {
    reset.resetDoor(this, door);
  }

  /** People look for their ways again where a steel door has opened or shut one. */
  _navChanged({ kind }: DoorRecord): void {
    if (kind === 'steel' && this.game.nav) this.game.nav.ready = false;
  }

  // ---- breaking

  /** A blow of E J at a point of the panel. Cells die at once; what that does to the pieces waits for the next substep. */
  _damageAt(e: DoorPiece, cell: number, u: number, v: number, E: number, opts: breaking.Blow = {}): void {
    breaking.damageAt(this, e, cell, u, v, E, opts);
  }

  /** Asks for one regrouping before the next substep. What breaks off flies along `kick` with about v m/s. */
  _queue(door: DoorRecord, kick: Vector3 | null, v: number): void {
    this.broken = true;
    breaking.queue(door, kick, v);
  }

  /** Finds anew what still holds together. */
  _restructure(door: DoorRecord, kick: Vector3 | null, kickV = 1): void {
    breaking.restructure(this, door, kick, kickV);
  }

  /** Throws a splinter for every cell that died. */
  _emitKilled(door: DoorRecord, e: DoorPiece | null, kick: Vector3 | null, kickV = 1, all = false): void {
    breaking.emitKilled(this, door, e, kick, kickV, all);
  }

  _shatter(e: DoorPiece): void {
    breaking.shatter(this, e);
  }

  _remove(e: DoorPiece): void {
    pieces.remove(this, e);
  }

  /** It falls, with the pose and the motion of `src`. */
  _makeFree(e: DoorPiece, src: DoorPiece = e): void {
    falling.makeFree(this, e, src);
  }
}
