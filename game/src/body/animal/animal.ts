// animal.ts: a four-legged animal: a body that stands, runs, falls and gets up by its own muscles, driven by a mind.
// Fields and method names live here, the work in the concern files beside this one.

import { Vector3 } from 'three';
import { FRACTION } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { ShoveKind } from '../creature/brain-stimuli';
import { Creature } from '../creature/creature';
import type { ShotFx } from '../creature/shots';
import type { SkinHit } from '../health/ballistics';
import type { Particle, QuadSize } from '../shape/body-def';
import * as capacities from './capacities';
import { fallOn, spareSkin } from './fall';
import { QuadLoco } from './gait/quad-loco';
import { AnimalBrain } from './mind/animal-brain';
import { Hunt } from './mind/hunt-record';
import { muscles } from './muscles';
import { quadColors } from './quadruped/coat';
import { QUAD } from './quadruped/definition';
import { softenCoat } from './quadruped/soft-coat';
import * as reactions from './reactions';
import type { AnimalState } from './states';
import * as states from './states';
import * as frame from './update';

export type AnimalKind = 'animal_l' | 'animal_s';

/** What injuries have left, 0..1. */
export interface AnimalCaps {
  readonly leg: Float32Array; // front left, front right, hind left, hind right; the gait's `legCap`
  trunk: number;
}

const FUR = 0.9; // s that it burns on each particle

export class Animal extends Creature {
  declare state: AnimalState;

  override readonly loco: QuadLoco;
  override readonly caps: AnimalCaps;
  readonly kT: Float32Array; // 0..1, strength that each muscle moves to
  readonly gT: Float32Array; // 0..1, share of the weight that is carried, likewise
  readonly prevT: Float32Array; // m, targets of the last frame
  readonly _slowV: Float32Array; // m/s, their velocities over the last moment
  support = 1; // 0..1, share of the weight that the legs carry now
  balanceErr = 0; // m, from the loins to where they should be
  _falls = 0; // 1 to its left, -1 to its right, since it lost its legs
  _moved = false; // by physics in this frame: in slow motion many frames have none
  _reels = FRACTION; // s for which its legs only follow a push
  _frame = 0; // counts them
  _owed = FRACTION; // s that the body has still to live through
  _dropV = 0; // m/s, at which the walking root jumps down; 0: it does not

  // Goals that the mind sets back each frame before it thinks
  readonly want = new Vector3(); // m/s, horizontal
  face: number | null = null; // rad, heading while standing

  override readonly hunt = new Hunt();
  override brain: AnimalBrain;

  constructor(game: Game, id: number, kind: AnimalKind, x: number, z: number, heading: number, y = 0) {
    const def = QUAD[kind];
    const { bloodVolume: volume, mass } = def;
    const colors = quadColors(kind, id * 13 + 7);
    super(game, id, def, x, z, heading, colors, { y, volume, mass, clothFuel: FUR });
    softenCoat(def.BODY, colors, this.mesh.geometry.attributes.color);
    this.loco = new QuadLoco(def);
    this.loco.place(x, y, z, heading);
    this.caps = { leg: this.loco.legCap, trunk: 1 };
    this.kT = new Float32Array(def.NP);
    this.gT = new Float32Array(def.NP);
    this.prevT = this.rag.T.slice();
    this._slowV = new Float32Array(3 * def.NP);
    this.brain = new AnimalBrain(this);
  }

  get size(): QuadSize {
    return this.loco.Z;
  }

  /** Asks for a state; read `state` for what came of it. */
  override setState(s: AnimalState): void {
    states.setState(this, s);
  }

  // ---- the frame

  override update(dt: number): void {
    frame.update(this, dt);
  }

  override preStep(): void {
    fallOn(this, 1 / S.sim.physicsHz);
    this._moved = true;
    super.preStep();
  }

  override _wallHit(v: number, part: Particle): void {
    super._wallHit(v * reactions.felt(this, part), part);
  }

  override _scrape(dt: number): void {
    if (!spareSkin(this)) super._scrape(dt);
  }

  override post(dt: number): void {
    frame.post(this, dt);
  }

  _caps(): void {
    capacities.caps(this);
  }

  _muscles(dt: number): void {
    muscles(this, dt);
  }

  // ---- hits and pushes

  override onShot(_p0: SkinHit, fx: ShotFx, d: Vector3, J: number): void {
    reactions.onShot(this, fx, d, J);
  }

  override onBlast(way: Vector3, s: number): void {
    reactions.onBlast(this, way, s);
  }

  override onSevered(ci: number): void {
    reactions.onSevered(this, ci);
  }

  /** A push along (dx, dz) at s m/s. */
  onShove(dx: number, dz: number, s: number, kind: ShoveKind): void {
    reactions.onShove(this, dx, dz, s, kind);
  }
}
