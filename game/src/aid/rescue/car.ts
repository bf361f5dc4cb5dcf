// car.ts: how a crew gets somebody out of a car: by the door, or where that is jammed through its window or with a spreader.
// Off a motorbike they lift them at once.

import { Vector3 } from 'three';
import { chestOf, rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import type { Car } from '../../cars/car';
import type { DoorState, LooseDoor } from '../../cars/doors/door-state';
import { isOut, keepsUp, pullTo } from '../../cars/escape/crawl';
import { downFromSaddle, outOfWreck, throughDoor, throughWindow } from '../../cars/escape/helped-route';
import { outwards, windowPoint } from '../../cars/escape/openings';
import type { CrawlPath, CrawlRecord } from '../../cars/escape/records';
import { takeOver } from '../../cars/escape/take-over';
import { chance, uniform } from '../../core/random';
import type { EmsTeam, Medic } from '../crew/records';
import type { FirstAid } from '../first-aid';
import { atWork, climbIn, liesDeep } from './overturned';
import { extEnd } from './plan';
import { enter, handle, tell } from './progress';
import type { ExtractionPlan } from './records';

const WIDE = 0.92; // share of its full angle
const AJAR = 0.6; // rad, enough when it opens no further
const PULLS_AT = 0.7; // s at the handle
const OPENS = 180; // substeps
const JAMMED = 4; // s
const LEFT = 0.3; // share of its glass through which nobody is pulled
const BREATHLESS = 85; // % of oxygen in the blood: no time for the spreader

const point = new Vector3();
const normal = new Vector3();

/** Once a frame, unless it burns. */
export function atCar(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan, c: Human, dt: number): void {
  const [a] = team.medics;
  switch (ext.step) {
    case 'goto':
      if (a.job.at) enter(ext, 'access');
      break;
    case 'access':
      tell(aid, team, ext, 'fa.ems.extract');
      if (ext.exit.k === 'door') openDoor(aid, team, ext, ext.exit.st);
      else if (ext.exit.k === 'win') byWindow(aid, team, ext, ext.exit.i);
      else enter(ext, 'pull');
      break;
    case 'punch':
      punch(a, ext);
      break;
    case 'spreader':
      spread(team, ext, dt);
      break;
    case 'pull':
      if (!ext.mv && liesDeep(ext, c)) climbIn(ext, c);
      else pull(team, ext, c, dt);
      break;
    case 'enter':
    case 'grab':
    case 'drag':
      atWork(team, ext, c);
      break;
  }
}

function openDoor(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan, st: DoorState): void {
  const { car, t } = ext;
  const { max, win } = st.d;
  if (st.off || st.a > WIDE * max || (st.a > AJAR && t > 3)) enter(ext, 'pull');
  else if (!car.doorJammed(st) && t < JAMMED) {
    handle(team.medics[0], 'door', st.hp);
    if (t < PULLS_AT || ext.opened) return;
    ext.opened = true;
    car.toggleDoor(st, true);
    keepOff(team, car);
  } else if (win.length === 0) enter(ext, 'pull');
  else if (isHurried(team) || car.glassLeft(win[0]) < LEFT || chance(0.5)) byWindow(aid, team, ext, win[0]);
  else {
    enter(ext, 'spreader');
    tell(aid, team, ext, 'fa.ems.spreader');
  }
}

/** A door opens past those who stand at it. */
function keepOff({ medics }: EmsTeam, car: Car): void {
  for (const { h } of medics) {
    h.rag.noCar = car;
    h.rag.noCarN = OPENS;
  }
}

/** No time for the spreader. */
const isHurried = ({ patient: { phys } }: EmsTeam): boolean => phys.cardiacArrest || phys.spo2 < BREATHLESS;

// ---- through the window

function byWindow(aid: FirstAid, team: EmsTeam, ext: ExtractionPlan, i: number): void {
  ext.exit = { k: 'win', i };
  if (ext.car.glassLeft(i) < LEFT) {
    enter(ext, 'pull');
    return;
  }
  enter(ext, 'punch');
  tell(aid, team, ext, 'fa.ems.punch');
}

const STRIKES_AT = 1.1; // s
const CLEARED = 2; // s

function punch(a: Medic, ext: ExtractionPlan): void {
  const { car, exit, t } = ext;
  if (exit.k !== 'win') return;
  normal.copy(outwards(car, exit.i));
  handle(a, 'punch', windowPoint(car.spec, exit.i, 0.5, 0.5, point).applyMatrix4(car.mat), normal);
  if (t > STRIKES_AT && !ext.smashed) {
    ext.smashed = true;
    car.smashWindow(exit.i, normal.negate()); // inwards
  }
  if (t > CLEARED) enter(ext, 'pull');
}

// ---- with the spreader

const CUTS = 6.5; // s
const HEARD = 0.7; // s
const JAWS = 0.26; // m from their tips to the hands

function spread(team: EmsTeam, ext: ExtractionPlan, dt: number): void {
  const { car, exit, t } = ext;
  if (exit.k !== 'door') return;
  const { st } = exit;
  const { audio } = car.game;
  normal.set(st.d.sg, 0, 0).transformDirection(car.mat);
  const act = handle(team.medics[0], 'spreader', point.copy(st.hp).addScaledVector(normal, JAWS));
  act.open = 0.05 + 0.25 * Math.min(1, t / 5) * (0.7 + 0.3 * Math.sin(2 * t));
  ext.sndT -= dt;
  if (ext.sndT <= 0) {
    ext.sndT = HEARD;
    audio.clank(uniform(0.35, 0.55), st.hp);
    audio.scrape(st.hp);
  }
  if (t < CUTS) return;
  keepOff(team, car);
  car.forceDoor(st);
  if (st.off) layAside(car, st.off);
  enter(ext, 'pull');
}

const ASIDE = 2.2; // m/s

/** The door, where nobody stands and nobody will lie. */
function layAside(car: Car, { v, w }: LooseDoor): void {
  car.vel(v).addScaledVector(car.forward, ASIDE);
  w.set(0, 0, 0);
}

// ---- out of it

const PACE = 0.45; // m/s
const TUGS = 0.2; // of that, while the body is stuck

function pull(team: EmsTeam, ext: ExtractionPlan, c: Human, dt: number): void {
  const { car } = ext;
  if (chestOf(c, point).distanceTo(team.medics[0].h.loco.root) > car.spec.len) {
    startAnew(ext, c);
    return;
  }
  if (ext.exit.k === 'door') keepOpen(car, ext.exit.st);
  ext.mv ??= begin(ext, c);
  const { mv } = ext;
  mv.age += dt;
  const out = isOut(car, c, ext);
  if (ext.lies && ext.exit.k === 'win') freeLegs(c, mv, out ? 0 : dt);
  else c.rag.rideOut = null; // the walls of the cabin hold whatever hangs out; the colliders know no openings
  mv.t += out || keepsUp(car, c, mv) ? dt : TUGS * dt;
  const u = Math.min(1, mv.t / mv.T);
  if (out && u === 1) {
    layDown(car, c);
    extEnd(team);
    return;
  }
  pullTo(car, c, ext, u);
  const [a, b] = team.medics;
  handle(a, 'pull', chestOf(c, point));
  handle(b, 'pull', kneesOf(c, point));
}

const kneesOf = ({ rag }: Human, out: Vector3): Vector3 =>
  out.fromArray(rag.x, 3 * P.KNEE_L).lerp(other.fromArray(rag.x, 3 * P.KNEE_R), 0.5);

const other = new Vector3();

function begin({ car, exit, lies, pull }: ExtractionPlan, c: Human): CrawlRecord {
  takeOver(car, c);
  rootOf(c, point).applyMatrix4(car.inv);
  const from = point.clone();
  let path: CrawlPath;
  if (exit.k === 'saddle') path = downFromSaddle(car, exit, from);
  else if (lies) path = outOfWreck(car, exit, from);
  else if (exit.k === 'door') path = throughDoor(car, exit.st, from);
  else path = throughWindow(car, exit.i, from);
  const cutWin = exit.k === 'win' ? exit.i : -1;
  if (lies) pull.window = cutWin;
  return { path, exit, T: path.long / PACE, t: 0, age: 0, cutWin, cut: false };
}

const CAUGHT = 2.5; // s that a leg stays behind the edge of a window, until it comes free

function freeLegs({ rag }: Human, mv: CrawlRecord, dt: number): void {
  if (mv.t > mv.path.clear * mv.T) mv.held = (mv.held ?? 0) + dt;
  if ((mv.held ?? 0) > CAUGHT) rag.rideOut?.fill(1);
}

/** The car has driven off, or was put elsewhere. */
function startAnew(ext: ExtractionPlan, c: Human): void {
  c.extractPull = c.rag.rideOut = c.rag.rideGap = null;
  ext.mv = null;
  ext.opened = ext.smashed = false;
  enter(ext, 'goto');
}

function keepOpen(car: Car, st: DoorState): void {
  const { max, gull } = st.d;
  if (st.off || gull || car.doorJammed(st) || st.a > 0.9 * max) return;
  st.target = max;
  st.latched = false;
}

/** The car's body has borne it all the time: no need to pass through that any longer. */
function layDown(car: Car, c: Human): void {
  const k = car.aboard.indexOf(c);
  if (k >= 0) car._unboard(k);
  if (c.rag.rideOut) c.rag.noCarN = 0;
}
