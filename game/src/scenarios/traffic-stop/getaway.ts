// getaway.ts: the driver speeds off, in a panic, and what becomes of that.

import type { Car } from '../../cars/car';
import { clamp } from '../../core/maths';
import { chance, either, uniform } from '../../core/random';
import { tr } from '../../core/text';
import { ZONE_ESC } from '../../world/street/zones';
import { driveLane, LANE_X } from './lane';
import { able, roleOf, seated } from './occupant';
import type { TrafficStop } from './stop';

/** The flight begins, by car or on foot. */
export function bolt(stop: TrafficStop): void {
  const { trig, event, car, driver, people, runners } = stop;
  // A second call does nothing while a flight is under way, but trig alone doesn't block it: with
  // no car fleeing and no runners, it goes on.
  if (trig && (stop.fleeCar || runners.length > 0)) return;
  stop._interrupt();
  stop.trig = true;
  // Without a driver fit to drive from his seat, or with a dead engine, a planned drive becomes a
  // flight on foot.
  if (event === 'drive' && able(driver) && seated(driver) && car.dmg.engine > 0) {
    driveOff(stop);
    return;
  }
  for (const h of people) if (able(h) && roleOf(h).plan === 'run') stop._footRun(h);
  // If the runners list is still empty after the loop, the driver runs whatever his plan says.
  if (runners.length === 0 && able(driver)) stop._footRun(driver);
}

function driveOff(stop: TrafficStop): void {
  stop.fleeCar = true;
  stop.stage = 'flee';
  // heedTrouble measures its grace period from here, so this must start at zero.
  stop.fleeT = 0;
  stop.car.blinker = 0;
  const goal = tr(
    'The car is taking off. Stop it before it disappears into the fog.',
    '嫌犯開車逃跑了。在他開進霧裡之前攔下來。',
  );
  stop._goal(goal, tr('FLEEING VEHICLE', '車輛逃逸'));
  const sound = tr(
    'The engine roars. The car lurches out of the parking lane.',
    '引擎猛催，車子從路邊衝出去。',
  );
  stop._say('', sound, 2.5);
}

// ---- a frame of it

const STUCK = { from: 2.5, speed: 1, s: 1.6 }; // s of flight, m/s, s
const CRASH = 3.5; // m/s lost from one frame to the next

/** How it ends, too. */
export function fleeCarTick(stop: TrafficStop, dt: number): void {
  const { car, driver } = stop;
  stop.fleeT += dt;
  // The absolute value makes either end of the street count as an escape.
  if (Math.abs(car.pos.z) > ZONE_ESC) {
    const line = tr('The car disappeared into the fog.', '車子開進霧裡不見了。');
    stop.end(false, tr('Suspect fled', '嫌犯開車逃逸'), [...stop.statLines(), line]);
    return;
  }
  const drives = able(driver) && seated(driver) && driver.ride?.car === car;
  if (drives && !stop.carStopped) {
    stop.panicky ??= new PanicDriver();
    stop.panicky.drive(car, dt);
    heedTrouble(stop, dt);
  } else rollOut(stop);
  // Stored last, because heedTrouble needs the speed of the frame before: from 19 to 15 m/s in one
  // frame loses 4, more than CRASH, and stops him with a chance of 0.6.
  stop.fleeV = car.speed;
}

function heedTrouble(stop: TrafficStop, dt: number): void {
  const { speed } = stop.car;
  const stuck = stop.fleeT > STUCK.from && speed < STUCK.speed;
  // One frame at speed sets this back to zero, so only an unbroken crawl counts: at the earliest
  // he gives up about 4.1 s into the flight, 2.5 and then 1.6.
  stop.carStopT = stuck ? stop.carStopT + dt : 0;
  const crashed = stop.fleeV - speed > CRASH && chance(0.6);
  if (crashed || stop.carStopT > STUCK.s) stop.carStopped = true;
}

function rollOut(stop: TrafficStop): void {
  const { car, driver, people } = stop;
  const { ctl, speed } = car;
  ctl.throttle = 0;
  ctl.brake = true;
  ctl.steer *= 0.95;
  const awake = able(driver);
  // Brakes frame after frame until the car is slow enough. A driver who is awake jumps out below
  // 1.2 m/s; otherwise the car must drop below 0.5.
  if (Math.abs(speed) >= (awake ? 1.2 : 0.5)) return;
  stop.fleeCar = false;
  car.npcDrive = false;
  for (const h of people) {
    if (!able(h)) continue;
    // Passengers without a plan to run stay seated, and raise their hands only when the driver is
    // out of action.
    if (h === driver || roleOf(h).plan === 'run') stop._footRun(h);
    else if (!awake) roleOf(h).handsT = 30;
  }
  if (!awake) secureDriver(stop);
}

/** He may come round. */
function secureDriver(stop: TrafficStop): void {
  const { driver, hostiles } = stop;
  if (driver && !hostiles.includes(driver)) hostiles.push(driver);
  stop.stage = 'fight';
  const goal = tr('Secure the driver: pull him out and restrain him.', '控制駕駛：把他拖出來、控制住。');
  stop._goal(goal, tr('SUSPECT DOWN', '嫌犯倒下'));
}

// ---- at the wheel

const SPEED = 19; // m/s
const PULLS_OUT = 8; // m/s

/** Steers as somebody who is afraid, and keeps looking back. Seconds. */
export class PanicDriver {
  private drift = 0; // m beside his lane
  private driftT = 0.3; // until it changes
  private lookT = uniform(0.8, 2.3); // until he looks back,
  private backT = 0; // and left of that
  private held = 0; // his steering meanwhile
  private clock = uniform(0, 10);

  drive(car: Car, dt: number): void {
    const { ctl } = car;
    this.clock += dt;
    this.driftT -= dt;
    if (this.driftT <= 0) {
      this.driftT = uniform(0.5, 1.6);
      // Half the time he may stray up to 3.2 m from the lane, otherwise up to 1.5 m.
      this.drift = chance(0.5) ? uniform(-3.2, 3.2) : uniform(-1.5, 1.5); // onto parked cars and pavements
    }
    this.lookT -= dt;
    if (this.lookT <= 0) {
      this.backT = uniform(0.5, 1);
      this.held = clamp(ctl.steer + either(1, -1) * uniform(0.2, 0.55), -1, 1);
      // At least 1.5 s, while a look back lasts at most 1 s, so one look is over before the next
      // begins.
      this.lookT = uniform(1.5, 4);
    }
    if (this.backT > 0) {
      this.backT -= dt;
      car.npcDrive = true;
      // Returns before driveLane, so for this long he holds one wrong steering angle at full
      // throttle and corrects nothing.
      Object.assign(ctl, { steer: this.held, throttle: 1, brake: false });
      return;
    }
    driveLane(car, LANE_X + this.drift, SPEED, { thr: 1, pullV: PULLS_OUT });
    const shakes = 0.16 * Math.sin(5.3 * this.clock) + 0.1 * Math.sin(2.1 * this.clock);
    // Must follow driveLane, which overwrites the steering. The shaking adds at most 0.26 either
    // way.
    ctl.steer = clamp(1.5 * ctl.steer + shakes, -1, 1);
    // driveLane eases off near its target speed; this keeps the throttle open until it brakes,
    // above 20.2 m/s in the lane or 9.2 while pulling out.
    if (!ctl.brake) ctl.throttle = 1;
  }
}
