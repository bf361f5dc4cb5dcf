// passing-car.ts: a car that drives through the street now and then, and waits behind the houses in between.

import type { Human } from '../../body/human/human';
import { isLiveZombie } from '../../body/human/states';
import type { Brain } from '../../body/mind/brain';
import { vehicleInDanger } from '../../body/mind/chairs';
import { bodyFirst } from '../../body/mind/scripted';
import type { Car } from '../../cars/car';
import { toot } from '../../cars/horn';
import { flat } from '../../core/maths';
import { either, oneOf, uniform } from '../../core/random';
import { bothArms } from '../../factions/goals';
import { CAR_COLORS, RIMS } from '../../world/street/car-colours';
import { addRider } from '../riders';
import { driverSeat } from './cars';
import { driveLane } from './lane';
import { able } from './occupant';
import type { Scene } from './street-life';

export type Place = readonly [x: number, z: number];

const FOG = 62; // m, |z| where it comes from
const GONE = 61; // and where it leaves
const LANES = { north: [-1.75], south: [1.75, 5.25] }; // m, x; the outer one beside the stopped car stays free

// Before something in its way
const BRAKES = 5; // m/s2
const ROOM = 2.5; // m
const PERSON = 0.55; // m, half as wide

const NEAR_HOME = 2; // m

export class PassingCar {
  private waits = 0; // s until it next sets out
  private driver: Human | null = null;
  private drives = false;
  private manned = false; // a frame ago
  private dir: 1 | -1 = 1; // 1 north
  private lane = 0; // m, x
  private speed = 11; // m/s
  private hornT = 0; // s of world time, before which it is silent
  private hot = false; // there is trouble in the street

  constructor(
    private readonly scene: Scene,
    readonly car: Car,
    private readonly garage: Place,
  ) {
    car.noEnter = car.lockDoors = true;
  }

  /** Out of sight for so many seconds. */
  rest(seconds: number): void {
    const { car } = this;
    this.waits = seconds;
    this.drives = false;
    this.driver = null;
    car.npcDrive = car.npcLights = false;
    Object.assign(car.ctl, { throttle: 0, steer: 0, brake: true });
    car.group.visible = false;
  }

  update(dt: number, hot: boolean): void {
    const { car, dir, scene } = this;
    this.hot = hot;
    if (!this.drives) {
      this.waits -= dt;
      if (this.waits <= 0 && !hot && !scene.ended && !car.bare) this.setOut();
      return;
    }
    const before = this.manned;
    this.manned = this.isDriven();
    if (this.isPutBack()) {
      if (before) this.leave();
      this.rest(uniform(3, 11));
    } else if (!this.manned) {
      Object.assign(car.ctl, { throttle: 0, steer: 0.9 * car.ctl.steer, brake: true });
    } else if (car.pos.z * dir > GONE) {
      this.leave();
      this.rest(uniform(0, 8) + (hot ? 8 : 3));
    } else this.drive();
  }

  /** A menu has put all vehicles where they began. */
  private isPutBack(): boolean {
    const { pos, home } = this.car;
    return flat(pos.x - home.x, pos.z - home.z) < NEAR_HOME;
  }

  private isDriven(): boolean {
    const { driver: h, car } = this;
    return able(h) && !isLiveZombie(h) && h.ride?.car === car && car.dmg.engine > 0;
  }

  // ---- out of the fog, and back into it

  private setOut(): void {
    const { car, scene } = this;
    const { game } = scene;
    const dir = either(1, -1);
    const lane = oneOf(dir > 0 ? LANES.north : LANES.south);
    const z = -dir * FOG;
    const isNear = ({ pos }: Car) => Math.abs(pos.x - lane) < 2 && Math.abs(pos.z - z) < 14;
    if (game.cars.some((o) => o !== car && o.group.visible && isNear(o))) {
      this.waits = 2;
      return;
    }
    Object.assign(this, { dir, lane, speed: uniform(9.5, 13), drives: true });
    car.paint(oneOf(CAR_COLORS));
    car.realWheels(oneOf(RIMS));
    const heading = dir > 0 ? 0 : Math.PI;
    car.placeAt({ x: lane, y: game.world.groundAt(lane, z, 1), z }, heading, this.speed);
    car.group.visible = true;
    car.ctl.brake = false;
    car.npcDrive = car.npcLights = true;
    this.driver = this.addDriver();
  }

  private addDriver(): Human {
    const { car, scene } = this;
    const h = addRider(car, driverSeat(car), (...at) => scene.game.spawnPop(null, ...at));
    h.script = (b, dt) => this.lead(b, dt);
    return h;
  }

  private leave(): void {
    const { car, driver, garage, scene } = this;
    if (driver && scene.game.creatures.includes(driver)) scene.game.remove(driver);
    car.home = { x: garage[0], z: garage[1], heading: 0 };
    car.respawn(false, true);
  }

  /** He never gets out by himself, unless the car burns. */
  private lead(b: Brain, dt: number): boolean {
    const { h } = b;
    const { car, hot } = this;
    if (h.ride?.car !== car || h.grabbed || vehicleInDanger(car)) return false;
    if (bodyFirst(b, dt)) return true;
    bothArms(h, hot && Math.abs(car.speed) < 1 ? 'duck' : 'swing');
    h.loco.lookActive = false;
    return true;
  }

  // ---- on its way

  private drive(): void {
    const { car, dir, lane, scene, hot } = this;
    let speed = hot ? this.pastTrouble() : this.speed;
    const free = this.freeWay();
    if (free < Number.POSITIVE_INFINITY) {
      const room = Math.max(0, free - car.spec.len / 2 - ROOM);
      speed = Math.min(speed, Math.sqrt(2 * BRAKES * room));
      if (!hot && speed < 1 && car.speed < 1.5 && scene.game.simTime > this.hornT) this.honk();
    }
    driveLane(car, lane, speed, { dir, ahead: 3, turn: 0.4, pullV: Number.POSITIVE_INFINITY });
  }

  /** It waits outside; who is there already drives on quickly. */
  private pastTrouble(): number {
    const { car, dir, scene } = this;
    const ahead = (scene.police.pos.z - car.pos.z) * dir;
    return ahead > 18 && ahead < 45 ? 0 : 15;
  }

  private honk(): void {
    const { car, scene } = this;
    this.hornT = scene.game.simTime + uniform(2.2, 4.2);
    car.honk();
    toot(car);
  }

  /** m to the middle of the first thing in its way. */
  private freeWay(): number {
    const { car, scene } = this;
    const { cars, creatures, player } = scene.game;
    let free = Number.POSITIVE_INFINITY;
    for (const { rag, def } of creatures) {
      const i = 3 * def.ROOT;
      if (rag.rideCar !== car) free = Math.min(free, aheadOf(car, rag.x[i], rag.x[i + 2], PERSON));
    }
    for (const o of cars) {
      if (o !== car && o.group.visible) {
        free = Math.min(free, aheadOf(car, o.pos.x, o.pos.z, o.spec.wid / 2 + 0.3));
      }
    }
    const { x, z } = player.position;
    return player.vehicle ? free : Math.min(free, aheadOf(car, x, z, PERSON));
  }
}

/** m along its way to something `half` m wide to each side; Infinity where it passes by. */
function aheadOf({ pos, heading, speed, spec }: Car, x: number, z: number, half: number): number {
  const s = Math.sin(heading);
  const c = Math.cos(heading);
  const dx = x - pos.x;
  const dz = z - pos.z;
  const ahead = dx * s + dz * c;
  const looks = speed ** 2 / (2 * BRAKES) + 10 + spec.len / 2;
  const isInWay = ahead > 0 && ahead < looks && Math.abs(dx * c - dz * s) < spec.wid / 2 + half;
  return isInWay ? ahead : Number.POSITIVE_INFINITY;
}
