// launch.ts: vehicles join the traffic out of the fog, with people in them, and leave it again. A person costs 2 ms to
// make and a vehicle up to 10 ms to renew: each has a frame of its own.

import { equipArmor } from '../../body/armor/wear';
import type { Human } from '../../body/human/human';
import type { Car } from '../../cars/car';
import type { CarSeat } from '../../cars/specs/spec';
import { chance, oneOf, shuffled, uniform } from '../../core/random';
import type { Game } from '../../game';
import type { VehicleKind } from '../../world/course';
import { CAR_COLORS, RIMS } from '../../world/street/car-colours';
import { addRider } from '../riders';
import type { Highway } from './highway';
import { newTraveller, unseen } from './people';
import { type HighwaySlot, isInJam } from './slot';

const MAX_PEOPLE = 40; // who move, or have not come to rest yet
const MAX_BODIES = 2.5 * MAX_PEOPLE;

// ---- which one

const isCar = ({ car }: HighwaySlot): boolean => car.kind === 'sedan' || car.kind === 'ev';

/** Drawn by kind; another when there is none left of it. Null: none is free. */
export function free(hw: Highway): HighwaySlot | null {
  const kind: VehicleKind | 'car' = chance(0.06) ? 'bus' : chance(0.16) ? 'moto' : 'car';
  const idle = hw.cars.filter((T) => hw.mayJoin(T));
  if (idle.length === 0) recycle(hw);
  const wanted = idle.filter((T) => (kind === 'car' ? isCar(T) : T.car.kind === kind));
  if (wanted.length > 0) return oneOf(wanted);
  return idle.find(isCar) ?? idle[0] ?? null;
}

const RECYCLED = { after: 25, from: 50 }; // s, and m from the player

/** Hides the oldest wreck that the player doesn't see, when all are in use. It can join from the next frames on. */
function recycle(hw: Highway): void {
  if (hw.cars.some(({ st }) => st === 'idle')) return; // one is being made ready
  const old = hw.cars.filter((T) => T.st === 'wreck' && T.wreckT >= RECYCLED.after && !T.car.burn);
  const gone = old.filter(({ car: { pos } }) => unseen(hw.game, pos.x, pos.z, RECYCLED.from));
  const [oldest] = gone.sort((a, b) => b.wreckT - a.wreckT);
  if (oldest) hw._hide(oldest);
}

// ---- into the traffic

const SIDES = [-1, 1] as const;

/** Out of the fog, or already under way at `z0`. False: not now. */
export function launch(hw: Highway, T: HighwaySlot, z0: number | null = null): boolean {
  const { game, cfg, lanes } = hw;
  const { car } = T;
  const people = load(game);
  if (people >= MAX_PEOPLE - 1 || game.creatures.length > MAX_BODIES) return false;
  const open = SIDES.filter((way) => !hw.cars.some((o) => o.side === way && isInJam(o))); // or all would end up in it
  if (open.length === 0) return false;
  const side = oneOf(open);
  const dir = hw.oneWay || side === -1 ? 1 : -1;
  const laneAbs = oneOf(car.spec.bus ? lanes.slice(1) : lanes);
  const x = side * laneAbs;
  const z = z0 ?? -dir * cfg.spawnZ;
  if (isBusy(game, car, x, z, z0 === null ? 26 : 16)) return false;
  Object.assign(T, { dir, side, laneAbs, lane: x, vk: uniform(0.94, 1.06) });
  T.v = hw._laneSpeed(T);
  dress(car);
  car.placeAt({ x, y: game.world.groundAt(x, z, 1), z }, dir === 1 ? 0 : Math.PI, T.v);
  car.group.visible = true;
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: false });
  car.npcDrive = car.npcLights = true;
  T.waiting = seatsToFill(car, MAX_PEOPLE - people - 1);
  T.people = [];
  boardNext(hw, T);
  T.drv = T.people[0];
  T.st = 'drive';
  T.react = chance(0.15) ? uniform(1.8, 3) : uniform(0.5, 1.3);
  T.threatT = -1;
  T.panicT = T.blowT = T.waitT = T.lcT = T.stopT = 0;
  T.limp = false;
  Object.assign(T, { blowSeen: car.blowT, shotSeen: car.shotT, crashSeen: car.crashT });
  return true;
}

const load = ({ creatures }: Game): number =>
  creatures.reduce((n, { alive, rag }) => n + (alive || !rag.sleeping ? 1 : 0), 0);

const isBusy = ({ cars }: Game, car: Car, x: number, z: number, room: number): boolean =>
  cars.some(
    (other) =>
      other !== car &&
      other.group.visible &&
      Math.abs(other.pos.x - x) < 2.6 &&
      Math.abs(other.pos.z - z) < room + other.spec.len / 2,
  );

function dress(car: Car): void {
  car.paint(oneOf(CAR_COLORS));
  if (!car.spec.moto) car.realWheels(oneOf(RIMS));
}

// ---- its people

const BUS_LOAD = 11;

/** The driver's seat first. Who rides along in a car begins beside the driver. */
function seatsToFill(car: Car, room: number): CarSeat[] {
  const driver = car.seats.filter((sl) => sl.driver);
  const others = car.seats.filter((sl) => !sl.driver);
  const most = Math.min(others.length, car.spec.bus ? BUS_LOAD : others.length, room);
  const taken = shuffled(others).slice(0, Math.min(most, Math.floor(Math.random() * (others.length + 1))));
  const [front] = others;
  if (!car.spec.bus && taken.length > 0 && !taken.includes(front)) taken[0] = front;
  return [...driver, ...taken];
}

export function boardNext(hw: Highway, T: HighwaySlot): void {
  const sl = T.waiting.shift();
  if (!sl) return;
  const { car } = T;
  const h = addRider(car, sl, (...at) => hw.game.spawn(...at));
  if (car.spec.moto && chance(0.8)) equipArmor(h, 'moto', 'none');
  h.script = (b, dt) => hw._riderScript(T, b, dt);
  hw.travellers.set(h, newTraveller());
  T.people.push(h);
}

// ---- out of the traffic

/** It waits behind the wall from now on, and is made whole in a frame of its own. */
export function hide(hw: Highway, T: HighwaySlot): void {
  const { game } = hw;
  const { car, people } = T;
  for (const h of people) {
    if (game.creatures.includes(h) && (h.rag.rideCar === car || satThere(hw, h))) game.remove(h);
  }
  for (let k = car.riders.length - 1; k >= 0; k--) car._dropRider(k);
  const { x, z, heading } = car.home;
  car.placeAt({ x, y: game.world.groundAt(x, z, 1), z }, heading);
  park(T);
  T.fresh = false;
}

/** A moment ago: the menu that puts all vehicles back does it from under their people. */
const satThere = ({ travellers }: Highway, h: Human): boolean => Number.isNaN(travellers.get(h)?.out);

/** At home already, and as new. */
export function park(T: HighwaySlot): void {
  const { car } = T;
  T.people = [];
  T.waiting = [];
  T.drv = null;
  T.st = 'idle';
  T.fresh = true;
  car.npcDrive = car.npcLights = false;
  car.blinker = 0;
  Object.assign(car.ctl, { throttle: 0, steer: 0, brake: true });
  car.group.visible = false;
}

export function renew(T: HighwaySlot): void {
  T.car.respawn(false, true);
  T.fresh = true;
}
