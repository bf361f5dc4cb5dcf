// highway.ts: the traffic of the highway. Vehicles come out of the fog at one end and vanish at the other, with people in
// them. The player may do with it what he likes: there is nothing to win.

import { type Mesh, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Brain } from '../../body/mind/brain';
import { whenDressed } from '../../cars/build';
import type { Car } from '../../cars/car';
import { Moto } from '../../cars/moto/moto';
import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { scenOpt } from '../../core/scenario-options';
import { t } from '../../core/text';
import type { Game, ScenarioLike } from '../../game';
import type { HighwaySpec } from '../../world/course';
import { RIMS } from '../../world/street/car-colours';
import { able, drive } from './driver';
import { lampMesh, lightLamps } from './lamps';
import { boardNext, free, hide, launch, park, renew } from './launch';
import { loose, toLoose, toWreck, wreck } from './lost-driver';
import { laneClear } from './obstacles';
import { removeGone, riderScript, sweep, type Traveller, unseen } from './people';
import { type HighwaySlot, idleSlot, isInJam } from './slot';

export type Flow = 'low' | 'mid' | 'high';
export type Speed = 'slow' | 'fast';

/** How many vehicles drive, and s between two that join them. */
export const FLOW: Readonly<Record<Flow, { cars: number; gap: readonly [number, number] }>> = {
  low: { cars: 4, gap: [2.6, 5] },
  mid: { cars: 8, gap: [1.2, 2.6] },
  high: { cars: 13, gap: [0.55, 1.3] },
};
export const SPEED: Readonly<Record<Speed, number>> = { slow: 16.7, fast: 30 }; // m/s

// In the order in which a button goes through them
const FLOW_IDS: readonly Flow[] = ['low', 'mid', 'high'];
const SPEED_IDS: readonly Speed[] = ['slow', 'fast'];

const LANE_SPEED = [1.08, 1, 0.9]; // x, from the median outwards
const PRESSED_FROM = 2.2; // m
const RETRY = 0.4; // s
const SOON = 0.25; // s between those that the start still owes, or the player would look at an empty road
const WRECKS = 7; // m/s of a crash after which nobody drives on
const UNSEEN = 50; // m from the player, behind his back
const BEHIND_WALL = 36; // m, |x|: where idle vehicles wait

export class Highway implements ScenarioLike {
  readonly lanes: readonly number[]; // m, |x| of their middles, from the median outwards
  flow: Flow = 'mid';
  speed: Speed = 'fast';
  readonly oneWay = scenOpt('hwRoad') === 'one'; // towards +z, on both carriageways
  readonly cars: readonly HighwaySlot[];
  readonly travellers = new WeakMap<Creature, Traveller>();
  readonly lamp: Mesh;
  private spawnT = 0; // s until the next vehicle may come
  private sweepT = 1; // s until people are looked over
  private owed = 0; // vehicles that the start has not placed yet
  private worked = false; // this frame has made a person or renewed a vehicle

  constructor(
    readonly game: Game,
    readonly cfg: HighwaySpec,
  ) {
    this.lanes = cfg.lanes;
    this.cars = cfg.pool.flatMap(({ index }) => game.cars[index] ?? []).map(idleSlot);
    for (const { car } of this.cars) prepare(car);
    this.lamp = lampMesh(cfg.pillars);
    game.world.scene.add(this.lamp);
    this._lampSync();
    this.addButtons();
  }

  // ---- the buttons on the footbridge

  private addButtons(): void {
    this.button(
      'flow',
      () => `${t('int.hw.flow')}: ${t(`hw.${this.flow}`)}`,
      () => {
        this.flow = following(FLOW_IDS, this.flow);
      },
    );
    this.button(
      'speed',
      () => `${t('int.hw.speed')}: ${t(`hw.${this.speed}`)}`,
      () => {
        this.speed = following(SPEED_IDS, this.speed);
        this._retarget();
      },
    );
    this.button(
      'reset',
      () => t('int.hw.reset'),
      () => this.clearRoad(),
    );
  }

  private button(id: keyof HighwaySpec['pillars'], label: () => string, press: () => void): void {
    const { game, cfg } = this;
    const { x, y, z } = cfg.pillars[id];
    game.interact.add({
      ...{ pos: new Vector3(x, y, z), range: PRESSED_FROM, label },
      fn: () => {
        game.audio.click();
        press();
        this._lampSync();
      },
    });
  }

  _lampSync(): void {
    const { flow, speed } = this;
    lightLamps(this.lamp, { flow: FLOW_IDS.indexOf(flow) + 1, speed: SPEED_IDS.indexOf(speed) + 1 });
  }

  _retarget(): void {
    for (const T of this.cars) if (T.st === 'drive' && !T.limp) T.v = this._laneSpeed(T);
  }

  /** m/s that this driver likes in this lane. */
  _laneSpeed({ car: { spec }, laneAbs, vk }: HighwaySlot): number {
    const kind = spec.bus ? 0.85 : spec.moto ? 1.05 : 1;
    return SPEED[this.speed] * LANE_SPEED[this.lanes.indexOf(laneAbs)] * kind * vk;
  }

  // ---- a fresh scene, an empty road

  /**
   * Everybody has left, and every vehicle is at home and as new. Some traffic is there from the start. While the page opens
   * none has a body yet: with the first ones behind the cover, the first picture would take twice as long.
   */
  begin(): void {
    for (const T of this.cars) park(T);
    const wanted = Math.round(0.6 * FLOW[this.flow].cars);
    this.owed = this.cars.some(({ car }) => car.bare) ? wanted : 0;
    for (let n = this.owed; n < wanted; n++) {
      const T = this._free();
      if (!T || !this._launch(T, this.somewhere())) continue;
      while (T.waiting.length > 0) boardNext(this, T);
    }
    this.spawnT = this.owed > 0 ? 0 : 1;
  }

  /** m, z of a vehicle that is under way already. */
  private somewhere(): number {
    const far = 0.85 * this.cfg.zone;
    return uniform(-far, far);
  }

  clearRoad(): void {
    const { game } = this;
    for (const T of this.cars) if (T.st !== 'idle') this._hide(T);
    game.clearHumans();
    game.cleanUp();
    game.firstAid.clear();
    game.ext.clear();
    this.owed = 0;
    this.spawnT = 0.5;
  }

  // ---- each frame

  update(_dt: number, simDt: number): void {
    if (simDt <= 0) return;
    this.worked = false;
    this.admit(simDt);
    for (const T of this.cars) if (T.st !== 'idle') this._tick(T, simDt);
    this.prepareNext();
    removeGone(this);
    this.sweepT -= simDt;
    if (this.sweepT <= 0) {
      this.sweepT = 1;
      sweep(this);
    }
    this.holdPlayer();
  }

  /** Lets the next vehicle out of the fog when there is room for it. */
  private admit(dt: number): void {
    this.spawnT -= dt;
    if (this.spawnT > 0) return;
    const { cars, gap } = FLOW[this.flow];
    if (this.cars.filter((T) => T.st === 'drive' && !isInJam(T)).length >= cars) {
      this.spawnT = 0.5;
      return;
    }
    const T = this._free();
    const z0 = this.owed > 0 && chance(0.5) ? this.somewhere() : null;
    if (z0 !== null && !unseen(this.game, 0, z0, UNSEEN)) return; // another place in the next frame
    this.worked = !!T && this._launch(T, z0);
    if (this.worked && this.owed > 0) this.owed--;
    this.spawnT = this.owed > 0 ? SOON : this.worked ? uniform(...gap) : RETRY;
  }

  /** One piece of work a frame, still unseen: a passenger sits down, or a vehicle that has left is made whole. */
  private prepareNext(): void {
    if (this.worked) return;
    const boards = this.cars.find(({ waiting }) => waiting.length > 0);
    if (boards) {
      boardNext(this, boards);
      return;
    }
    const worn = this.cars.find(({ fresh }) => !fresh);
    if (worn) renew(worn);
  }

  /** The road has no walls where the fog begins. */
  private holdPlayer(): void {
    const { player } = this.game;
    const { walk } = this.cfg;
    if (!player.vehicle) player.position.z = clamp(player.position.z, -walk, walk);
  }

  _tick(T: HighwaySlot, dt: number): void {
    if (this.isGone(T, dt)) {
      this._hide(T);
      return;
    }
    T.panicT = Math.max(0, T.panicT - dt);
    if (T.st !== 'wreck' && hasCrashed(T)) {
      this._toWreck(T);
      return;
    }
    if (T.st === 'drive' && !able(T.drv, T.car)) this._toLoose(T);
    if (T.st === 'wreck') this._wreck(T, dt);
    else if (T.st === 'loose') this._loose(T, dt);
    else this._drive(T, dt);
  }

  private isGone(T: HighwaySlot, dt: number): boolean {
    const { goneZ, full } = this.cfg;
    const { pos, speed } = T.car;
    const far = Math.abs(pos.z);
    if (pos.z * T.dir > goneZ || far > goneZ + 4) return true;
    if (Math.abs(pos.x) > BEHIND_WALL) return true; // a menu has put all vehicles back
    if (far <= full + 3) return false;
    if (T.st === 'drive') return T.waitT > 15; // in a jam
    if (Math.abs(speed) < 2) T.stopT += dt;
    return T.stopT > 3;
  }

  // ---- what others do with its vehicles and people

  /** Idle, as new, and with a body: one that is made ready to be drawn shows meanwhile. */
  mayJoin({ st, fresh, car }: HighwaySlot): boolean {
    return st === 'idle' && fresh && !car.bare && !!car.group.parent && !car.group.visible;
  }
  _free(): HighwaySlot | null {
    return free(this);
  }
  _launch(T: HighwaySlot, z0: number | null = null): boolean {
    return launch(this, T, z0);
  }
  _hide(T: HighwaySlot): void {
    hide(this, T);
  }
  _drive(T: HighwaySlot, dt: number): void {
    drive(this, T, dt);
  }
  _laneClear(self: Car, lx: number, dir: number, a0: number, a1: number): boolean {
    return laneClear(this.game, self, lx, dir, a0, a1);
  }
  _toLoose(T: HighwaySlot): void {
    toLoose(T);
  }
  _loose(T: HighwaySlot, dt: number): void {
    loose(this, T, dt);
  }
  _toWreck(T: HighwaySlot): void {
    toWreck(T);
  }
  _wreck(T: HighwaySlot, dt: number): void {
    wreck(T, dt);
  }
  _riderScript(T: HighwaySlot, b: Brain, dt: number): boolean {
    return riderScript(T, b, dt);
  }
}

const following = <I>(ids: readonly I[], id: I): I => ids[(ids.indexOf(id) + 1) % ids.length];

function prepare(car: Car): void {
  car.noEnter = true;
  car.lockDoors = false;
  car.topSpeed = 45;
  if (car.spec.bus) car.accelK = 2.6;
  if (car.spec.moto) return;
  // The wheels that it may get, or the first of each colour would stop the game for a moment
  whenDressed(car, () => RIMS.forEach((rim) => void car.realWheels(rim)));
}

function hasCrashed(T: HighwaySlot): boolean {
  const { car } = T;
  const hard = car.crashT > T.crashSeen && car.crashV > WRECKS;
  T.crashSeen = Math.max(T.crashSeen, car.crashT);
  return hard || !!car.tumble || (car instanceof Moto && car.down);
}
