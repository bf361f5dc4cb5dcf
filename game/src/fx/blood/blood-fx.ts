// blood-fx.ts: everything that bodies spill and blows leave behind: drops in the air, stains, pools and runs on
// surfaces, and the blood that wet bodies carry on.

import type { Vector3, WebGLRenderer } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { ShotFx } from '../../body/creature/shots';
import type { Wound } from '../../body/creature/wounds';
import { DROP } from '../../body/health/fluids';
import { hasRoom } from '../../core/frame-time';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Point } from '../../world/course';
import type { Mover } from '../../world/movers';
import type { World } from '../../world/world';
import type { Excreta } from '../excreta/excreta';
import { BloodSurface } from '../paint/blood-surface';
import type { Water } from '../water/water';
import { DropMesh, Drops, spray } from './drops';
import { simulate } from './flight';
import * as hits from './hits';
import { moverAhead, moverImpact, wipeMover } from './on-movers';
import { coughBlood, emit, mouthRun } from './outflow';
import { type BloodPool, feedPool, PoolSpots, updatePools } from './pools';
import { feedWall, updateRuns, type WallCell, type WallRun } from './wall-runs';
import { BodyWetness, bodyContact } from './wet-bodies';

/**
 * s, less than three frames, and less than six. Nobody sees a stain come two frames late, or five from some way off, and
 * each drawing costs the processor as much as hundreds of drops in the air; only the mop and the player's own bullets are
 * followed at once.
 */
const DRAWN_EVERY = { near: 0.045, afar: 0.095 };
const PATIENCE = 0.02; // s more, where a frame has no room for it

/**
 * Without a renderer all but the drawing works. Blood has a clock of its own, which stands still with the world. p, n
 * and dir are a point, a unit normal and a unit direction.
 */
export class BloodFX {
  readonly surf: BloodSurface; // the paint that everything here leaves
  readonly drops = new Drops(S.fx.bloodParticles);
  readonly pMesh: DropMesh | null; // shows them
  time = FRACTION; // s, never reset
  frame = 0; // what can wait takes turns by it
  water: Pick<Water, 'ripple' | 'blood'> | null = null;
  excreta: Pick<Excreta, 'add'> | null = null;
  /** Whether a door, a pane or a vehicle stands within maxT m along d: walls behind it stay clean. */
  isScreened: ((o: Vector3, d: Vector3, maxT: number) => boolean) | null = null;

  readonly pools: BloodPool[] = [];
  readonly _spots = new PoolSpots(); // where they are
  readonly runs: WallRun[] = []; // oldest first
  readonly _wallAcc = new Map<number, WallCell>();
  _mergeT = FRACTION; // s until pools may merge again
  _mergeI = 0; // pool whose neighbours are looked at next
  private undrawn = FRACTION; // s since paint was last drawn
  awaited = false; // the player has a bullet in the air and looks where it strikes, or has had all paint removed

  _bodies = new WeakMap<Creature, BodyWetness>();
  readonly gushing = new WeakSet<Creature>(); // whoever bleeds so hard that each frame counts
  readonly coughs = new WeakMap<Creature, number>(); // s until an animal coughs
  readonly scrapes = new WeakMap<Creature, number>(); // s of `time` before which a body leaves no new one

  constructor(
    readonly world: World,
    readonly renderer: WebGLRenderer | null,
  ) {
    // First: it takes a picture of the bare world
    this.surf = new BloodSurface(renderer, world);
    this.pMesh = renderer && new DropMesh(this.drops, this.surf.uniforms.uRain);
    if (this.pMesh) world.scene.add(this.pMesh);
  }

  /** Drops in the air. */
  get n(): number {
    return this.drops.n;
  }

  /** Tiles of paint. */
  get surfaceTiles(): number {
    return this.surf.slotsUsed;
  }

  /** One frame: dt s of the world's time, 0 while it stands still, and dtReal s of the player's. */
  update(dt: number, creatures: readonly Creature[], dtReal = dt): void {
    const { surf } = this;
    surf.dry = S.fx.bloodDry ? S.fx.bloodDrySpeed : 0;
    if (dt > 0) {
      this.time += dt;
      this.frame++;
      surf.time = this.time;
      surf.syncBodies();
      for (let n = 0; n < creatures.length; n++) emit(this, creatures[n], dt);
      simulate(this, dt, creatures);
      const smears = S.fx.blood && S.fx.bloodSmears ? creatures.length : 0;
      for (let n = 0; n < smears; n++) bodyContact(this, creatures[n], dt);
      updateRuns(this, dt);
      updatePools(this, dt);
    }
    this.undrawn += dtReal;
    const every = surf.isNear ? DRAWN_EVERY.near : DRAWN_EVERY.afar;
    const late = this.undrawn > every + (hasRoom() ? 0 : PATIENCE);
    if (!late && !this.awaited && !surf.isWiped) return;
    surf.flush(this.undrawn);
    this.undrawn = 0;
    this.awaited = false;
  }

  clear(): void {
    this.drops.n = 0;
    this.pMesh?.show(this.drops);
    this.surf.clear();
    this.pools.length = this._mergeI = 0;
    this.runs.length = 0;
    this._wallAcc.clear();
    this._bodies = new WeakMap();
    this.awaited = true;
  }

  // ---- drops

  /** One drop of radius `size` m and `vol` ml. `kind`: see DROP; `own`: id + 1 of the creature that it never hits. */
  spawn(
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    size: number,
    vol: number,
    kind: number = DROP.BLOOD,
    own = 0,
  ): void {
    this.drops.add(x, y, z, vx, vy, vz, size, vol, kind, own);
  }

  /** `count` drops of vMin..vMax m/s in a cone; see `spray` for the rest. */
  spray(
    p: Point,
    dir: Point,
    count: number,
    vMin: number,
    vMax: number,
    spread: number,
    sMin: number,
    sMax: number,
    volEach: number,
    kind: number = DROP.BLOOD,
    own = 0,
  ): void {
    spray(this.drops, p, dir, count, vMin, vMax, spread, sMin, sMax, volEach, kind, own);
  }

  // ---- bodies

  bulletWound(shot: ShotFx, dir: Vector3): void {
    hits.bulletWound(this, shot, dir);
  }

  severSpray(c: Creature, stump: Wound, piece: Wound): void {
    hits.severSpray(this, c, stump, piece);
  }

  coughBlood(c: Creature): void {
    coughBlood(this, c);
  }

  mouthRun(c: Creature, ml: number): void {
    mouthRun(c, ml);
  }

  /** The blood that a body carries, for whoever adds some. */
  _body(c: Creature): BodyWetness {
    let body = this._bodies.get(c);
    if (!body) {
      body = new BodyWetness(c);
      this._bodies.set(c, body);
    }
    body.dry = false;
    return body;
  }

  // ---- surfaces

  bulletImpact(p: Vector3, n: Vector3, dir: Vector3): void {
    hits.bulletImpact(this, p, n, dir);
  }

  fragImpact(p: Vector3, n: Vector3, dir: Vector3): void {
    hits.fragImpact(this, p, n, dir);
  }

  /** r in m, as in burnMark. `on`: the machine on which it lies. */
  scorch(p: Vector3, n: Vector3, r: number, on: Mover | null = null): void {
    hits.scorch(this, p, n, r, on);
  }

  burnMark(p: Vector3, n: Vector3, r: number): void {
    hits.burnMark(this, p, n, r);
  }

  /** Something that moves struck particle `part` of a body at v m/s. */
  moverImpact(m: Mover, c: Creature | null, part: number, v: number): void {
    moverImpact(this, m, c, part, v);
  }

  /**
   * The mop, R m wide each way, strokes along d and leaves exp(-k) of the paint. One press keeps its seed. False where
   * there was none.
   */
  wipe(
    x: number,
    y: number,
    z: number,
    nx: number,
    ny: number,
    nz: number,
    R: number,
    k: number,
    dx: number,
    dy: number,
    dz: number,
    seed: number,
  ): boolean {
    const wiped = this.surf.wipe(x, y, z, nx, ny, nz, R, k, dx, dy, dz, seed);
    hits.stopUnderMop(this, x, y, z, ny > 0.5, R, k);
    return wiped;
  }

  /** m to the first door, vehicle or other moving thing that the mop meets before maxT, and its normal in `out`. */
  moverAhead(o: Vector3, d: Vector3, maxT: number, out: Vector3): number {
    return moverAhead(this, o, d, maxT, out);
  }

  /** Wipes that thing at p, right after `moverAhead`. */
  wipeMover(p: Vector3, R: number, k: number, d: Vector3, seed: number): void {
    wipeMover(this, p, R, k, d, seed);
  }

  /** Adds `vol` ml to the pool on a floor. */
  _feedPool(x: number, y: number, z: number, vol: number): BloodPool {
    return feedPool(this, x, y, z, vol);
  }

  /** Adds `vol` ml to a wall with the normal n. */
  _wallFeed(p: Vector3, vol: number, n: Readonly<Vector3>): void {
    feedWall(this, p, vol, n);
  }
}
