// shark.ts: one great white: its state and what it can do. Nothing harms it. What it does stands in the file of its concern.

import { type Mesh, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import { FRACTION } from '../core/maths';
import { either } from '../core/random';
import type { Game } from '../game';
import * as biting from './biting';
import { think, V_CRUISE } from './decisions';
import * as flooded from './flooded-car';
import { sharkBody, sharkUniforms } from './material';
import { animate, pose } from './pose';
import { push } from './pushing';
import { ram } from './ramming';
import type { SharkSpec } from './sharks';
import * as smell from './smell';
import * as swimming from './swimming';
import * as tearing from './tearing';

export type Mode = 'patrol' | 'approach' | 'circle' | 'charge' | 'ram' | 'hold' | 'gulp';

export class Shark {
  // How it swims. Headings map +Z to (sin h, 0, cos h).
  readonly p = new Vector3(); // m, its middle
  yaw = -Math.PI / 2; // rad
  pitch = FRACTION; // nose up
  yawRate = FRACTION; // rad/s
  v = V_CRUISE; // m/s
  vT = V_CRUISE; // that it wants
  readonly goal = new Vector3();

  // Whom it hunts, and how
  mode: Mode = 'patrol';
  modeT = FRACTION; // s in it
  prey: Creature | null = null;
  pi = -1; // the particle in its jaws,
  grip = -1; // and that by which they hold it
  smellT = FRACTION; // s until it next takes the scent
  readonly ignore = new WeakMap<Creature, number>(); // s of world time until which it leaves somebody alone
  circT = FRACTION; // s that it circles
  circS: 1 | -1 = either(1, -1);
  holdT = FRACTION; // s that it holds on
  biteT = FRACTION; // s until it bites again meanwhile
  mistT = FRACTION; // and until more blood clouds the water
  eatN = 0; // pieces swallowed

  // How it is bent
  jaw = FRACTION; // rad
  jawT = FRACTION; // 0..1 that it wants
  thrash = FRACTION; // 0..1, it shakes its head
  phase = FRACTION; // rad, of its tail's beat
  readonly U = sharkUniforms(0.08);
  readonly mesh: Mesh = sharkBody(this.U);

  // Where it was when the frame began, m
  readonly mouth = new Vector3();
  readonly mouthV = new Vector3(); // m/s
  readonly ax0 = new Vector3(); // tail
  readonly ax1 = new Vector3(); // snout
  private gone = false;

  constructor(
    readonly game: Game,
    readonly cfg: SharkSpec,
    k = 0,
  ) {
    const { area } = cfg;
    this.p.set(area.x1 - 12 - 6 * k, this.sea - 3.5 - 0.8 * k, (area.z0 + area.z1) / 2 - 15 + 9 * k);
    game.world.scene.add(this.mesh);
    this._newWander();
    this._sync();
  }

  /** m, the water's surface. */
  get sea(): number {
    return this.game.world.pool.water;
  }

  /** Once a frame, on world time. */
  update(dt: number): void {
    if (this.gone || dt <= 0) return;
    this.modeT += dt;
    this._think(dt);
    this._move(dt);
    this._anim(dt);
    this.mouthV.copy(this.mouth);
    this._sync();
    this.mouthV.subVectors(this.mouth, this.mouthV).divideScalar(dt);
  }

  /** In every physics substep. Its body stands still between frames. */
  step(): void {
    if (this.gone) return;
    this._push();
    biting.anchor(this);
  }

  dispose(): void {
    if (this.gone) return;
    this._release();
    this.gone = true;
    this.mesh.removeFromParent();
    const { material } = this.mesh;
    for (const each of [material].flat()) each.dispose();
  }

  enter(mode: Mode): void {
    this.mode = mode;
    this.modeT = 0;
  }

  /** Swims round its prey for so many seconds, before it comes again. */
  circle(seconds: number, sense: 1 | -1 = this.circS): void {
    this.enter('circle');
    this.circT = seconds;
    this.circS = sense;
  }

  /** Leaves its prey alone for so many seconds, and looks for another. */
  giveUp(seconds: number): void {
    if (this.prey) this.ignore.set(this.prey, this.game.simTime + seconds);
    this.prey = null;
    this.mode = 'patrol';
  }

  // ---- mind

  _think(dt: number): void {
    think(this, dt);
  }

  _smell(): Creature | null {
    return smell.smell(this);
  }

  /** The part of a body nearest to `from` that the mouth can reach, or -1. `inCar`: in a flooded one. */
  _nearestPart(c: Creature, from: Vector3, inCar: boolean): number {
    return smell.nearestPart(this, c, from, inCar);
  }

  /** The flooded car that somebody is in. */
  _wetCar(c: Creature): Car | null {
    return flooded.wetCar(this, c);
  }

  /** The door behind which somebody sits. */
  _preyDoor(car: Car, c: Creature): DoorState | null {
    return flooded.preyDoor(car, c);
  }

  // ---- motion

  _newWander(): void {
    swimming.newWander(this);
  }

  /** Height of what lies below a point, m. */
  _floor(x: number, y: number, z: number): number {
    return swimming.floor(this, x, y, z);
  }

  _move(dt: number): void {
    swimming.move(this, dt);
  }

  _anim(dt: number): void {
    animate(this, dt);
  }

  _sync(): void {
    pose(this);
  }

  // ---- what it does to others

  _push(): void {
    push(this);
  }

  _ram(car: Car, door: DoorState): void {
    ram(this, car, door);
  }

  _bite(c: Creature, pi: number): void {
    biting.bite(this, c, pi);
  }

  /** `k`: 1 for the first bite, less while it holds on. */
  _chomp(c: Creature, pi: number, k: number): void {
    biting.chomp(this, c, pi, k);
  }

  _holdTick(dt: number): void {
    biting.hold(this, dt);
  }

  _yank(c: Creature, pi: number): void {
    biting.yank(this, c, pi);
  }

  _tear(c: Creature, pi: number): void {
    tearing.tear(this, c, pi);
  }

  /** Swallows piece d, or with -1 the whole body. */
  _eat(c: Creature, d: number): void {
    tearing.eat(this, c, d);
  }

  _release(): void {
    biting.release(this);
  }
}
