// restraints.ts: what the wand puts on bodies. A lock keeps somebody on the spot, with or without a mind; a ball on a
// chain drags on the body part that it is locked on.

import type { Mesh, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Particle } from '../body/shape/body-def';
import type { Game } from '../game';
import { layOut } from './chain-layout';
import { BALL_R, IronWeight, LINKS } from './iron-weight';
import { placeRing, RestraintDrawing } from './restraint-drawing';
import { stepWeight } from './weight-step';

export interface WeightHit {
  w: IronWeight;
  t: number; // m, where the ray passes it nearest
}

const EASY_BALL = 1.5 * BALL_R; // m round its middle that a click may miss by
const EASY_CUFF = 0.04; // m round the body part

export class Restraints {
  readonly weights: IronWeight[] = []; // oldest first
  readonly pinMarks = new Map<Creature, Mesh>();
  readonly drawing: RestraintDrawing;

  constructor(private readonly game: Game) {
    const { world, blood } = game;
    this.drawing = new RestraintDrawing(world.scene, blood.surf.envRT?.texture ?? null);
  }

  // ---- locks

  /** It can't walk, run or crawl away; its mind goes on. True when it is locked now. */
  togglePin(c: Creature): boolean {
    if (c.pinned) {
      this.free(c);
      return false;
    }
    c.pinned = { x: 0, y: 0, z: 0 };
    const ring = this.drawing.createRing(c);
    this.pinMarks.set(c, ring);
    this.follow(c, ring);
    c.rag.wake();
    return true;
  }

  /** A lock without a mind: it stands while nobody pushes it over, then stays down. */
  togglePuppet(c: Creature): boolean {
    if (c.puppet) {
      this.free(c);
      return false;
    }
    if (!c.pinned) this.togglePin(c);
    c.puppet = true;
    const ring = this.pinMarks.get(c);
    if (ring) this.drawing.redden(ring);
    return true;
  }

  private free(c: Creature): void {
    c.pinned = null;
    c.puppet = false;
    this.dropRing(c);
  }

  private dropRing(c: Creature): void {
    this.pinMarks.get(c)?.removeFromParent();
    this.pinMarks.delete(c);
  }

  /** The ring goes where the body is pushed. */
  private follow({ pinned, rag, def, world }: Creature, ring: Mesh): void {
    if (!pinned) return;
    const o = 3 * def.ROOT;
    pinned.x = rag.x[o];
    pinned.z = rag.x[o + 2];
    pinned.y = world.groundAt(pinned.x, pinned.z, rag.x[o + 1]);
    placeRing(ring, pinned);
  }

  // ---- weights

  addWeight(c: Creature, i: Particle): IronWeight {
    const w = new IronWeight(c, i, this.drawing.createCuff(c, i), this.drawing.createBall());
    layOut(w);
    this.weights.push(w);
    c.rag.wake();
    return w;
  }

  /** The nearest ball or cuff along the ray. */
  hitWeight(o: Vector3, d: Vector3, maxT: number): WeightHit | null {
    let found: WeightHit | null = null;
    for (const w of this.weights) {
      const { c, i } = w;
      for (const t of [
        passes(o, d, w.p, LINKS, EASY_BALL),
        passes(o, d, c.rag.x, i, c.def.RADIUS[i] + EASY_CUFF),
      ]) {
        if (t !== null && t <= (found?.t ?? maxT)) found = { w, t };
      }
    }
    return found;
  }

  removeWeight(w: IronWeight): void {
    const i = this.weights.indexOf(w);
    if (i < 0) return;
    this.weights.splice(i, 1);
    w.cuff.removeFromParent();
    w.ball.removeFromParent();
  }

  // ---- who leaves

  forget(c: Creature): void {
    for (const w of this.weights.filter((w) => w.c === c)) this.removeWeight(w);
    this.dropRing(c);
  }

  clear(): void {
    for (const w of [...this.weights]) this.removeWeight(w);
    for (const c of [...this.pinMarks.keys()]) this.free(c);
  }

  // ---- time

  /** Once per physics substep of h seconds, after every body. */
  step(h: number): void {
    const { world, creatures } = this.game;
    for (const w of this.weights) stepWeight(w, world, creatures, h);
  }

  /** Once a frame, after the physics. */
  update(_simDt: number): void {
    this.drawing.drawWeights(this.weights, this.game.physAlpha);
    for (const [c, ring] of this.pinMarks) this.follow(c, ring);
  }
}

/** How far along the ray it passes point i nearest, null when that is out of `reach` or behind the eye. */
function passes(o: Vector3, d: Vector3, x: ArrayLike<number>, i: number, reach: number): number | null {
  const dx = x[3 * i] - o.x;
  const dy = x[3 * i + 1] - o.y;
  const dz = x[3 * i + 2] - o.z;
  const t = dx * d.x + dy * d.y + dz * d.z;
  const off2 = dx * dx + dy * dy + dz * dz - t * t;
  return t >= 0 && off2 <= reach * reach ? t : null;
}
