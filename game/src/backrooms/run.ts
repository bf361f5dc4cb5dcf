// run.ts: the maze while it is played: it never ends, keeps its car and its computers near the player, breaks, and lets
// nobody out but downwards. Fields and method names live here, the work in the concern files beside this one.

import type { Vector3 } from 'three';
import type { Game } from '../game';
import type { MapHitTarget } from '../ports';
import type { LooseItem } from '../world/loose/loose';
import { CEILING } from '../world/maps/backrooms/hash';
import { nearestPit } from '../world/maps/backrooms/pits';
import type { MazeSpec } from '../world/maps/backrooms/spec';
import { Corpses } from './atmosphere/corpses';
import { Culling } from './atmosphere/culling';
import { Intro } from './atmosphere/intro';
import { MazeLights } from './atmosphere/lights';
import { MazeSounds } from './atmosphere/sounds';
import { Fall } from './fall';
import { type ItemHit, MazeItems } from './items';
import { followPlayer } from './nearest-copy';
import { bringThings } from './things';
import { Walls } from './walls/breaking';
import { wrap } from './wrap';
import { wreckCars } from './wreck';

const RADIO = { fades: 14, over: 10 }; // m from the player
const RADIO_UP = 1.5; // m over the ceiling's height to where it is lost

export class BackroomsRun implements MapHitTarget {
  readonly walls: Walls;
  readonly items: MazeItems;
  readonly intro: Intro;
  readonly lights: MazeLights;
  readonly sounds: MazeSounds;
  readonly corpses: Corpses;
  readonly fall: Fall;
  private readonly culling: Culling;
  private wrecked = false;
  readonly late: MazeSpec['late'];

  constructor(
    readonly game: Game,
    spec: MazeSpec,
    trial: boolean, // a program plays
  ) {
    this.walls = new Walls(game, spec.blocks, (box) => this.items.wakeBeside(box));
    this.lights = new MazeLights(game, spec);
    this.corpses = new Corpses(game, spec.corpses);
    this.items = new MazeItems(game, spec.items);
    this.culling = new Culling(spec.cull);
    this.sounds = new MazeSounds(game.audio);
    this.intro = new Intro(game);
    this.late = spec.late;
    if (!trial) for (const thing of spec.late) thing.visible = false;
    this.fall = new Fall(game, this.intro.sheet, trial);
  }

  /** Set instead of leaving the page while a program plays. */
  get wentMenu(): boolean {
    return this.fall.wentMenu;
  }

  step(h: number): void {
    this.items.step(h);
  }

  /** Once a frame of dt s of real time. */
  update(dt: number): void {
    const { game, intro, fall } = this;
    intro.update(dt);
    if (!this.wrecked) {
      this.wrecked = true;
      wreckCars(game);
    }
    const crossed = wrap(game);
    if (followPlayer(game, this.items) || crossed) bringThings(game);
    this.walls.update(dt);
    this.corpses.update(dt, intro.time);
    if (intro.over) this.culling.update(dt, game.camera.position, this.items);
    const level = this.lights.update(dt);
    this.sounds.hum(fall.begun ? 0 : level);
    if (!intro.over) return;
    if (!fall.begun && this.sounds.tick(dt) === 'buzz') this.lights.surge();
    fall.update(dt);
  }

  /** The scene is new: the car is whole again, and stands where it was. */
  reset(): void {
    this.items.lay();
    if (this.game.cars.every(({ bare }) => !bare)) this.wrecked = false;
  }

  // ---- what strikes it

  ray(o: Vector3, d: Vector3, maxT: number): ItemHit | null {
    return this.items.ray(o, d, maxT);
  }

  /** `E` in J. Returns the share of the bullet's speed that is left. */
  shot({ it }: ItemHit, p: Vector3, dir: Vector3, E: number): number {
    return this.items.shot(it, p, dir, E);
  }

  /** A bullet ends in a surface of the world. */
  wallShot(p: Vector3, n: Vector3, dir: Vector3, E: number): void {
    this.walls.shot(p, n, dir, E);
  }

  punch(o: Vector3, d: Vector3, reach: number, bat: boolean): boolean {
    return this.items.punch(o, d, reach, bat);
  }

  blast(centre: Readonly<Vector3>, OP: (d: number) => number): void {
    this.walls.blast(centre, OP);
    this.items.blast(centre, OP);
  }

  // ---- the drag tool

  dragPick(o: Vector3, d: Vector3, reach: number): ItemGrab | null {
    const hit = this.items.ray(o, d, reach);
    return hit && { ...hit, lp: this.items.inFrame(hit.it, o, d, hit.t) };
  }

  dragPull({ it, lp }: ItemGrab, target: Vector3, dt: number): Vector3 {
    return this.items.pull(it, lp, target, dt);
  }

  dragRelease(): void {}

  // ---- drones

  /** 0..1 */
  droneSignal({ x, y, z }: Vector3): number {
    const { position: p } = this.game.player;
    const away = 1 - Math.max(0, Math.hypot(x - p.x, z - p.z) - RADIO.fades) / RADIO.over;
    const high = y > CEILING ? 1 - (y - CEILING) / RADIO_UP : 1;
    const deep = y < 0 ? 1 + y : 1;
    return Math.max(0, Math.min(away, high, deep));
  }

  nearestPit(p: Vector3): { x: number; z: number } | null {
    return nearestPit(p);
  }
}

export interface ItemGrab extends ItemHit {
  readonly it: LooseItem;
  readonly lp: Vector3; // the point that is held, in its frame
}
