// containers.ts: the loose boxes of a map, from shipping containers to crates: rigid bodies that fall, pile up, sink and
// crush what is below.

import { Box3, type BufferGeometry, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { pull } from '../../core/gravity';
import { FRACTION } from '../../core/maths';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { ContainerSpec, Course, Point } from '../../world/course';
import type { DynamicSet, Out3 } from '../../world/world';
import * as blows from './blows';
import { ContainerBody, sizeOf } from './body';
import { type CarPress, pressCar, pushCars } from './cars';
import { ContactList, touchEachOther, touchThings } from './contacts';
import { type CrushPin, crush, holdCrushed } from './crushing';
import { dent, undent } from './dents';
import { makeRoom } from './making-room';
import { move, partsOf, rest, wakeNeighbours } from './motion';
import * as query from './queries';
import { containerGeo, crateGeo, restGeo } from './shapes';
import { isFree, solve } from './solver';
import { float } from './water';

const MOST_PAINTED = 10; // boxes that show blood
const BUTTON_RANGE = 2.4; // m
const WARNS = { from: 2.5, every: 0.2 }; // m/s down, s

export class Containers implements DynamicSet {
  readonly list: ContainerBody[] = [];
  readonly templates = new Map<string, BufferGeometry>(); // shared by all undented boxes of a kind
  readonly crushed = new Map<Creature, CrushPin[]>();
  lastHit: ContainerBody | null = null; // of the last `raycast`
  lastSph: ContainerBody | null = null; // of the last `sphere`
  readonly _contacts = new ContactList(); // of this substep
  _warnT = FRACTION; // s

  constructor(
    readonly game: Game,
    specs: readonly ContainerSpec[],
    button: Course['boxReset'] = undefined,
  ) {
    for (const spec of specs) this._add(spec);
    game.world.dyn = this;
    if (!button) return;
    const { x, y, z, range = BUTTON_RANGE } = button;
    const label = () => t('int.boxes.reset');
    const fn = () => {
      this.reset();
      game.audio.click();
    };
    game.interact.add({ pos: new Vector3(x, y, z), range, label, fn });
  }

  _add(spec: ContainerSpec): ContainerBody {
    const { world, blood } = this.game;
    const { L, W, H } = sizeOf(spec);
    const kind = spec.kind === 'crate' ? `crate_${L}_${H}_${W}` : spec.kind;
    const shape = this.templates.get(kind) ?? shapeOf(spec);
    this.templates.set(kind, shape);
    const b = new ContainerBody(world.movers, spec, kind, shape);
    world.scene.add(b.mesh, ...b.extra);
    b.draw(1);
    b.mover.crush = (rag, i) => crush(this, b, rag, i);
    if (this.list.length < MOST_PAINTED)
      b.mover.blood = blood?.surf.addBody(b.mesh, new Box3(b.half.clone().negate(), b.half)) ?? null;
    this.list.push(b);
    return b;
  }

  /** Lets the last of that kind fall from there. */
  drop(kind: string, from: Point): void {
    const b = this.list.findLast((each) => each.kind === kind);
    if (!b) throw new Error(`There is no "${kind}" on this map.`);
    b.placeAt(from);
    this.wake(b);
  }

  /** One physics substep of h seconds, after whatever holds boxes has posed them. */
  step(h: number): void {
    if (h <= 0) return;
    const { list, game } = this;
    wakeNeighbours(this);
    for (const b of list) {
      if (b.hitCD > 0) b.hitCD -= h;
      if (!b.asleep) b.turn();
      if (!isFree(b)) continue;
      b.car = null;
      b.vel.y -= pull() * h;
      float(game, b, h);
    }
    pushCars(this);
    const parts = partsOf(list, h);
    for (let n = 0; n < parts; n++) this.advance(h / parts);
    for (const b of list) {
      if (isFree(b)) rest(b, h);
      if (!b.asleep || !b.mover.still) b.sync();
    }
    holdCrushed(this);
    this.warn(h);
  }

  /** Once a frame, between the last two substeps. */
  draw(alpha: number): void {
    for (const b of this.list) b.draw(alpha);
  }

  wake(b: ContainerBody): void {
    if (!b.asleep) return;
    b.asleep = false;
    b.sleep = 0;
  }

  wakeAll(): void {
    for (const b of this.list) this.wake(b);
  }

  /** Refreshes `R` and `Iw`: before anything pushes a box. */
  _inertia(b: ContainerBody): void {
    b.turn();
  }

  /** Presses a car's roof flat, in a substep of h seconds. */
  _pressCar(press: CarPress, h: number): void {
    pressCar(press, h);
  }

  private advance(h: number): void {
    const { list, _contacts } = this;
    _contacts.count = 0;
    for (let i = 0; i < list.length; i++) {
      const b = list[i];
      if (isFree(b)) touchThings(this, b);
      for (let j = 0; j < i; j++) if (isFree(b) || isFree(list[j])) touchEachOther(this, b, list[j]);
    }
    solve(_contacts, h);
    for (let i = 0; i < _contacts.count; i++) blows.land(this, _contacts.all[i], h);
    for (const b of list) if (isFree(b)) move(b, h);
  }

  private warn(h: number): void {
    this._warnT -= h;
    if (this._warnT > 0) return;
    this._warnT = WARNS.every;
    for (const b of this.list) {
      if (!isFree(b) || b.vel.y > -WARNS.from) continue;
      const radius = b.half.x + 2;
      for (const { brain } of this.game.creatures) {
        if (brain?.onOverhead) brain.onOverhead(b.pos, radius, true);
        else brain?.onDanger(b.pos, radius, 1.5);
      }
    }
  }

  // ---- the world asks

  raycast(
    ox: number,
    oy: number,
    oz: number,
    dx: number,
    dy: number,
    dz: number,
    maxT: number,
    outN: Out3,
  ): number {
    hit.n = outN;
    this.lastHit = query.rayBoxes(this.list, ox, oy, oz, dx, dy, dz, maxT, hit);
    return this.lastHit ? hit.t : Number.POSITIVE_INFINITY;
  }

  sphere(x: number, y: number, z: number, r: number, outN: Out3): number {
    let deepest = 0;
    this.lastSph = null;
    for (const b of this.list) {
      const depth = query.sphereIn(b, x, y, z, r, normal);
      if (depth <= deepest) continue;
      deepest = depth;
      this.lastSph = b;
      outN.set(normal.x, normal.y, normal.z);
    }
    return deepest;
  }

  groundAt(x: number, z: number, fromY: number, g: number): number {
    return query.topAt(this.list, x, z, fromY, g);
  }

  pushCircle(p: Point, r: number): boolean {
    return query.pushWalker(this.list, p, r);
  }

  blocks(x: number, z: number, r: number): boolean {
    return query.blocksWay(this.list, x, z, r);
  }

  // ---- blows

  /** A bullet of E J strikes a box that `world.rayDyn` has named. */
  shot(b: ContainerBody, p: Readonly<Vector3>, dir: Readonly<Vector3>, E: number): void {
    blows.shot(this, b, p, dir, E);
  }

  /** Pushes the steel in at a point along a direction, up to `depth` m deep and `rad` m around. */
  dent(b: ContainerBody, p: Readonly<Vector3>, dir: Readonly<Vector3>, depth: number, rad: number): void {
    dent(b, p, dir, depth, rad);
  }

  /** `OP`: kPa at d m from the centre. */
  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    for (const b of this.list) if (!b.holdBy) blows.blast(this, b, centre, OP);
  }

  /** All boxes as the map had them. Nobody is hurt by those that come back to where somebody stands. */
  reset(): void {
    const { game, list, crushed } = this;
    game.crane?.dropAll();
    game.crane?.repairGlass();
    game.cooler?.refill();
    for (const b of list) {
      b.goHome();
      undent(b);
      if (b.mover.blood) game.blood.surf.clearBody(b.mover.blood);
    }
    crushed.clear();
    makeRoom(this);
  }
}

function shapeOf({ kind, meshes, ...spec }: ContainerSpec): BufferGeometry {
  if (meshes?.length) return restGeo(meshes[0].geometry);
  const size = sizeOf({ kind, ...spec });
  return kind === 'crate' ? crateGeo(size) : containerGeo(size);
}

const hit: { t: number; n: Out3 } = { t: 0.5, n: new Vector3() };
const normal = new Vector3();
