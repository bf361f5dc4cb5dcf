// begin.ts: a stop is set up: once for the page, and anew at every start.

import type { Human } from '../../body/human/human';
import { whenDressed } from '../../cars/build';
import { drawPlate, writePlate } from '../../cars/details/number-plate';
import type { CarSeat } from '../../cars/specs/spec';
import { chance, oneOf } from '../../core/random';
import { tr } from '../../core/text';
import { equipCars, placeCars, stillCars } from './cars';
import { carWords } from './descriptions';
import { rollEvent, VIOLATIONS } from './events';
import { addOccupant } from './in-seat';
import { drawName } from './names';
import type { TrafficStop } from './stop';
import { StreetLife } from './street-life';
import { dispatch } from './talk';
import { addWindowPoints } from './window';

export function setUp(stop: TrafficStop): void {
  equipCars(stop);
  stop.card.visible = stop.ticket.visible = false;
  stop.game.world.scene.add(stop.card, stop.ticket);
  addWindowPoints(stop);
  hearShots(stop);
  const { traffic = [], trafficGarage = [] } = stop.cfg;
  const passing = traffic.map((i) => stop.game.cars[i]);
  if (passing.length > 0) stop.life = new StreetLife(stop, passing, trafficGarage);
}

const AT_EYE = 0.2; // m: the player's own shots are heard from there
const NO_GUNS: ReadonlySet<string> = new Set(['taser', 'flamer']); // though they are heard, too

function hearShots(stop: TrafficStop): void {
  const { game } = stop;
  const { onGunshot } = game;
  game.onGunshot = (pos, loud, by) => {
    onGunshot(pos, loud, by);
    if (!stop.begun || stop.ended) return;
    const own = !by && pos.distanceTo(game.camera.position) < AT_EYE;
    if (by || (own && !NO_GUNS.has(game.tool))) stop.shotT = game.simTime;
    if (own) stop._playerShot();
    else if (!by) stop._blast(pos, loud);
  };
}

export function begin(stop: TrafficStop): void {
  forget(stop);
  stillCars(stop);
  placeCars(stop);
  addPlate(stop);
  stop.name = drawName(fillCar(stop));
  stop.viol = oneOf(VIOLATIONS);
  rollEvent(stop);
  stop.life?.begin();
  takeSeat(stop);
  stop._goal(
    tr(
      'You pulled a car over. Step out of the patrol car to start (F).',
      '你攔下了一台車。下車開始執勤（F）。',
    ),
  );
  reportStop(stop);
}

/** A new one, which the player can read off the car. */
function addPlate(stop: TrafficStop): void {
  const { car } = stop;
  const plate = drawPlate();
  stop.plate = plate;
  whenDressed(car, () => writePlate(car.deform.geo, plate));
}

/** As soon as time runs: the page may still wait for a click. */
function reportStop(stop: TrafficStop): void {
  const { car, plate, game } = stop;
  const [en, zh] = carWords(car);
  const text = tr(
    `Unit 12, traffic stop logged. ${en}, plate ${plate}.`,
    `12 號車，攔檢已登錄。${zh}，車牌 ${plate}。`,
  );
  stop.talk([{ who: dispatch(), text, dur: 4.5, fn: () => game.audio.radio() }]);
}

/** Nothing of the last stop goes on. */
function forget(stop: TrafficStop): void {
  stop._interrupt();
  stop.stage = 'incar';
  stop.prog = stop.checkT = stop.cardT = stop.handT = stop.leaveT = 0;
  stop.hornT = stop.screenAt = 0;
  stop.winK = stop.winWant = 0;
  for (const list of [stop.hostiles, stop.runners, stop.held, stop.victims, stop.cops, stop.later]) {
    list.length = 0;
  }
  stop.walker = stop.custody = stop.panicky = null;
  stop.firedOn.clear();
  stop.once.clear();
  stop.discharges = stop.panicT = stop.aimT = stop.doorT = 0;
  stop.trig = stop.fogTold = stop.callIn = stop.bombed = false;
  stop.fleeCar = stop.carStopped = false;
  stop.fleeT = stop.fleeV = stop.carStopT = stop.backupStuckT = 0;
  stop.shotT = stop.fightT = stop.panicAt = stop.backupAt = stop.backupT = -1;
  stop.backupState = 'home';
  stop.policeHome.copy(stop.police.pos);
}

const isFront = ({ low }: CarSeat): boolean => low === 1;

const BESIDE = 0.45; // chance of somebody beside the driver
const BEHIND = 0.15;

/** The driver. */
function fillCar(stop: TrafficStop): Human {
  const { car, drvSeat } = stop;
  const others = car.seats.filter((seat) => seat !== drvSeat);
  const [beside] = others.filter(isFront);
  const taken: CarSeat[] = [drvSeat];
  if (chance(BESIDE) || asksForPassenger()) taken.push(beside);
  if (chance(BEHIND)) taken.push(oneOf(others.filter((seat) => !isFront(seat))));
  stop.people = taken.map((seat): Human => addOccupant(stop, seat));
  const [driver] = stop.people;
  stop.driver = driver;
  return driver;
}

/** By the page's address, to try the events that need one. */
const asksForPassenger = (): boolean => location.search.includes('pax=1');

/** At the wheel of the patrol car, with empty hands. */
function takeSeat({ game, police }: TrafficStop): void {
  const { player, wheel } = game;
  game.tool = 'fists';
  wheel.select('fists');
  game.enterCar(police);
  police.fp = true;
  player.pitch = -0.05;
}
