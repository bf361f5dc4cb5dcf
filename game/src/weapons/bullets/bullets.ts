// bullets.ts: every bullet and pellet in the air. They fly in world time: at normal speed a rifle bullet crosses a
// room in a frame or two, in slow motion it is seen on its way, and while the world stands still it hangs in the air.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf } from '../../body/creature/points';
import { whoIsAhead } from '../../body/creature/whereabouts';
import { pull } from '../../core/gravity';
import { clamp01 } from '../../core/maths';
import { uniform } from '../../core/random';
import type { Game } from '../../game';
import type { Weapon } from '../weapon';
import { BulletDrawing, MAX, TRAIL_LIFE } from './drawing';
import { RANGE, type ShotState } from './shot-state';

/** One bullet from the muzzle until its trail has faded. */
export interface BulletEntry {
  readonly w: Weapon;
  readonly st: ShotState;
  readonly start: Vector3; // the shooter's eye
  readonly off: Vector3; // from there to the drawn muzzle
  readonly prev: Vector3; // where it was a frame ago
  readonly prev2: Vector3; // and the one before
  dead: number; // s since it stopped; -1 while it flies
  readonly rifle: boolean;
  readonly kind: string; // its look
  readonly pts: Vector3[] | null; // bends of a long trail
  near: Set<Creature> | null; // who has heard it pass
}

const RIFLE = 500; // m/s
const STRAIGHT = 1 / 60; // s: in 1/20 s a straight way would cut 2 cm off a long gun's curve
const BEND = 2; // m between the points of a trail
const MOST_BENDS = 24;
const HEARD = 1.5; // m from a head
const OWN_HEAD = 1.2; // m from where the bullet started

export class Bullets {
  readonly list: BulletEntry[] = []; // oldest first
  private readonly fresh: BulletEntry[] = []; // fired by what another bullet has just struck
  private flying = false; // a bullet is on its way: the list must not change
  private readonly drawing: BulletDrawing;

  constructor(readonly game: Game) {
    this.drawing = new BulletDrawing(game.world.scene, game.blood.surf.envRT?.texture ?? null);
  }

  /** `muzzle`: where the bullet is drawn to start; its true path begins at the eye. */
  add(w: Weapon, st: ShotState, muzzle: Vector3): BulletEntry {
    const start = st.o.clone();
    const entry: BulletEntry = {
      w,
      st,
      start,
      off: muzzle.clone().sub(start),
      prev: start.clone(),
      prev2: start.clone(),
      dead: -1,
      rifle: (st.W.muzzleVelocity || 400) > RIFLE,
      kind: w.projKind,
      pts: st.W.dragK ? [start.clone()] : null,
      near: null,
    };
    this.fresh.push(entry);
    if (!this.flying) this.takeIn();
    return entry;
  }

  /** Once a frame. `simDt`: world time, 0 while it stands still. */
  update(simDt: number, camera: PerspectiveCamera): void {
    // The list may be cleared by what a bullet strikes.
    for (let i = this.list.length - 1; i >= 0 && i < this.list.length; i--) {
      const entry = this.list[i];
      if (entry.dead < 0) this.advance(entry, simDt);
      else if (this.fades(entry, simDt)) this.list.splice(i, 1);
    }
    this.takeIn();
    this.drawing.draw(this.list, camera);
  }

  clear(): void {
    this.list.length = this.fresh.length = 0;
    this.drawing.clear();
  }

  /** dt seconds of falling and drag. dragK: share of the speed lost per metre. */
  gravity(st: Pick<ShotState, 'dir' | 'speed'>, dt: number, dragK: number, gravK = 1): void {
    const { dir, speed } = st;
    dir.multiplyScalar(speed);
    dir.y -= gravK * pull() * dt;
    const fast = dir.length();
    dir.multiplyScalar(1 / fast);
    st.speed = fast * Math.exp(-dragK * speed * dt);
  }

  private takeIn(): void {
    for (let entry = this.fresh.shift(); entry; entry = this.fresh.shift()) {
      if (this.list.length >= MAX) this.finishOldest();
      this.list.push(entry);
    }
  }

  /** Its hits still happen, though nobody sees it fly. */
  private finishOldest(): void {
    const oldest = this.list.shift();
    if (oldest?.st.alive) this.fly(oldest, RANGE);
  }

  private fly({ w, st }: BulletEntry, way: number): void {
    this.flying = true;
    if (!st.npc) this.game.blood.awaited = true;
    try {
      w.step(st, way);
    } finally {
      this.flying = false;
    }
  }

  private advance(entry: BulletEntry, simDt: number): void {
    const { st, prev, prev2 } = entry;
    prev2.copy(prev);
    prev.copy(st.o);
    if (simDt <= 0) return;
    if (entry.kind === 'dragon') shedSpark(this.game, st.o);
    const pieces = entry.pts ? Math.max(1, Math.ceil(simDt / STRAIGHT - 0.01)) : 1;
    for (let n = 0; n < pieces && st.alive; n++) this.curve(entry, simDt / pieces);
    this.passHeads(entry);
    if (!st.alive) entry.dead = 0;
  }

  /** Half of the fall before the way and half after it: the bullet stays on its curve however long a frame is. */
  private curve(entry: BulletEntry, dt: number): void {
    const { st, pts } = entry;
    const { dragK, gravK } = st.W;
    this.gravity(st, dt / 2, dragK ?? 0, gravK || 1);
    this.fly(entry, st.speed * dt);
    if (!st.alive) return;
    this.gravity(st, dt / 2, dragK ?? 0, gravK || 1);
    if (pts) bend(pts, st.o);
  }

  private fades(entry: BulletEntry, simDt: number): boolean {
    entry.dead += simDt;
    entry.prev2.copy(entry.prev);
    entry.prev.copy(entry.st.o);
    return entry.dead > TRAIL_LIFE;
  }

  /** Whoever it has just passed closely hears it, once. */
  private passHeads(entry: BulletEntry): void {
    const { st, prev, start } = entry;
    way.subVectors(st.o, prev);
    const length2 = way.lengthSq();
    if (length2 < 1e-6) return;
    // Nobody on foot who hears it is left out: that list has room round each body
    const ahead = whoIsAhead(this.game.creatures, prev, gap.copy(way).normalize());
    for (let n = 0; n < ahead.length; n++) {
      const c = ahead[n];
      const { brain } = c;
      if (!brain?.onNearMiss || c.phys.dead || entry.near?.has(c)) continue;
      headOf(c, head);
      const own = head.distanceTo(start) < OWN_HEAD;
      const along = clamp01(gap.subVectors(head, prev).dot(way) / length2);
      const d = gap.addScaledVector(way, -along).length();
      if (!own && d >= HEARD) continue;
      entry.near ??= new Set();
      entry.near.add(c);
      if (!own) brain.onNearMiss(start, d, st.by);
    }
  }
}

const way = new Vector3();
const head = new Vector3();
const gap = new Vector3();

function bend(pts: Vector3[], p: Vector3): void {
  if (pts[pts.length - 1].distanceTo(p) <= BEND) return;
  const next = pts.length < MOST_BENDS ? new Vector3() : pts.splice(1, 1)[0]; // the first stays at the muzzle
  pts.push(next.copy(p));
}

function shedSpark({ fire }: Game, { x, y, z }: Vector3): void {
  const aside = () => uniform(-0.3, 0.3);
  const size = uniform(0.02, 0.045);
  const life = uniform(0.12, 0.24);
  fire.flames.spawn(x, y, z, aside(), uniform(0, 0.6), aside(), size, 0.1, life, 1.6);
}
