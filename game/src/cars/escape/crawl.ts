// crawl.ts: somebody crawls along a path inside a car or out of it: springs at pelvis, chest and feet do what arms and
// legs would, and the sheet metal carries what is already outside.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import { ARM_PTS } from '../../body/human/groups';
import type { Human } from '../../body/human/human';
import type { Particle } from '../../body/shape/body-def';
import { uniform } from '../../core/random';
import type { Car } from '../car';
import { seatTaken } from './choice';
import { glassCuts } from './cuts';
import { getClear, handsOff, letGoOfPull } from './enrol';
import { isFlipped, isFront, REAR_WINDOW, WINDSCREEN } from './openings';
import { along, plan } from './path';
import type { CrawlPath, CrawlRecord, EscapeState, Exit } from './records';
import { takeSeat } from './sit-up';

const NEVER = 1e9; // s: nobody gets up while crawling
const STIFF = 260;
const PULL = 1300; // N
const TIRES = 0.04; // 1/s

const from = new Vector3();

/** `k`: its index in `riders`, -1 when it lies or walks in the cabin. */
export function startCrawl(car: Car, c: Human, e: EscapeState, exit: Exit, k: number): void {
  rootOf(c, from).applyMatrix4(car.inv);
  const path = plan(car, from.clone(), exit);
  const T = (duration(exit, from) * Math.max(1, path.long / USUAL)) / strengthOf(c);
  e.mode = 'move';
  e.mv = { path, exit, T, t: 0, age: 0, cutWin: exit.k === 'win' ? exit.i : -1, cut: false };
  e.act = null;
  e.lean = 0;
  handsOff(e);
  if (k >= 0) car._dropRider(k);
  if (!car.aboard.includes(c)) car._board(c, false);
  c.getupWait = NEVER;
  if (c.state !== 'fallen') c.setState('fallen');
  c.rag.wake();
}

const USUAL = 2; // m, for which the durations are

/** s for somebody fresh and sound. */
function duration(exit: Exit, { z }: Vector3): number {
  if (exit.k === 'door') return uniform(1.4, 2.1);
  if (exit.k === 'win') return uniform(2.4, 3.4);
  return uniform(1.2, 2) * (isFront(z) !== isFront(exit.sl.z) ? 1.5 : 1);
}

function strengthOf({ brain, caps }: Human): number {
  const legs = Math.min(caps.legSup[0], caps.legSup[1]);
  return (0.45 + 0.55 * Math.max(brain.stamina, 0.2)) * (0.6 + 0.4 * legs);
}

export function crawlStep(car: Car, c: Human, e: EscapeState, h: number): void {
  const { mv } = e;
  if (!mv || !car.aboard.includes(c)) {
    leave(car, c, e);
    return;
  }
  mv.age += h;
  const seat = mv.exit.k === 'seat' ? mv.exit.sl : null;
  const out = !seat && isOut(car, c, e);
  const caught = !seat && !out && mv.t >= mv.path.clear * mv.T;
  if (caught) mv.held = (mv.held ?? 0) + h;
  else if (out || keepsUp(car, c, mv)) {
    mv.t += h;
    mv.stuck = 0;
  } else if (!seat) triesAgain(mv, h);
  if ((mv.held ?? 0) > TUGS || isCaught(c, mv)) c.rag.rideOut?.fill(1);
  const u = mv.t / mv.T;
  if (seat && (u >= 1 || mv.age > mv.T + SLOW)) {
    changeSeat(car, c, e);
    return;
  }
  if (out && (u >= 1 || (mv.path.wall && isLow(car, c)))) {
    leave(car, c, e);
    return;
  }
  if (mv.age > STUCK * mv.T + 3) {
    forceOut(car, c, e);
    return;
  }
  pullTo(car, c, e, Math.min(u, 1));
  if (mv.cutWin >= 0 && !mv.cut && u > 0.4) {
    mv.cut = true;
    const left = car.glassLeft(mv.cutWin);
    if (left > 0.05) glassCuts(car, c, mv.cutWin, 1 + Math.round(3 * left + Math.random()));
  }
  c.brain.stamina = Math.max(0, c.brain.stamina - TIRES * h);
}

const GIVES_UP = 1; // s
const BACK = 0.25; // share of the way

/** Who has got stuck backs off a little, and comes anew. */
function triesAgain(mv: CrawlRecord, h: number): void {
  mv.stuck = (mv.stuck ?? 0) + h;
  if (mv.stuck < GIVES_UP) return;
  mv.stuck = 0;
  mv.t = Math.max(0, mv.t - BACK * mv.T);
}

const LOW = 0.65; // m

function isLow({ game }: Car, { rag: { x }, def: { ROOT } }: Human): boolean {
  const o = 3 * ROOT;
  return x[o + 1] < game.world.groundAt(x[o], x[o + 2], x[o + 1]) + LOW;
}

/** The hips are outside, and the head has been behind a pillar for long. */
const isCaught = ({ rag, def }: Human, { age, T }: CrawlRecord): boolean =>
  age > 1.5 * T + 1 && rag.rideOut?.[def.ROOT] === 1;

const TUGS = 2.5; // s at a caught leg, until it comes free
const STUCK = 2; // x its time
const SLOW = 1.5; // s: the seat pulls it down then

const BEHIND = 0.25; // m, of the pelvis
const BENT = 0.4; // of the chest
const AHEAD = 0.08; // share of the way

/** Who is stuck for a moment goes on from there; who is ahead of the path already doesn't wait for it. */
export function keepsUp(car: Car, c: Human, { path, t, T }: CrawlRecord): boolean {
  const u = Math.min(t / T, 1);
  const { ROOT, CHEST } = c.def;
  const behind = lag(car, c, ROOT, path, u, 'pelvis');
  const bent = lag(car, c, CHEST, path, u, 'chest');
  if (behind < BEHIND && bent < BENT) return true;
  return bent < 1.6 * BENT && lag(car, c, ROOT, path, Math.min(1, u + AHEAD), 'pelvis') < behind;
}

function lag(
  car: Car,
  { rag }: Human,
  i: Particle,
  path: CrawlPath,
  u: number,
  part: 'pelvis' | 'chest',
): number {
  along(path, u, part, pelvis);
  return pelvis.applyMatrix4(car.mat).distanceTo(chest.fromArray(rag.x, 3 * i));
}

const pelvis = new Vector3();
const chest = new Vector3();
const feet = new Vector3();

/** Also for who is pulled by others. */
export function pullTo(car: Car, c: Human, e: Pick<EscapeState, 'mv' | 'pull'>, u: number): void {
  const { mv, pull } = e;
  if (!mv) return;
  const { world } = car.game;
  along(mv.path, u, 'pelvis', pelvis);
  along(mv.path, u, 'chest', chest);
  pelvis.applyMatrix4(car.mat);
  chest.applyMatrix4(car.mat);
  pull.x = pelvis.x;
  pull.y = pelvis.y;
  pull.z = pelvis.z;
  pull.cx = chest.x - pelvis.x;
  pull.cy = chest.y - pelvis.y;
  pull.cz = chest.z - pelvis.z;
  pull.kp = STIFF;
  pull.f = PULL;
  const led = along(mv.path, u, 'feet', feet);
  feet.applyMatrix4(car.mat);
  if (led) {
    pull.legs ??= { x: 0, y: 0, z: 0 };
    pull.legs.x = feet.x;
    pull.legs.y = Math.max(feet.y, world.groundAt(feet.x, feet.z, feet.y + 0.3) + 0.09);
    pull.legs.z = feet.z;
  } else pull.legs = null;
  c.extractPull = pull;
}

const l = new Vector3();

/** Notes what of the body has left the car: from then on its sheet metal bears it from outside. True: all of it. */
export function isOut(car: Car, c: Human, { mv }: Pick<EscapeState, 'mv'>): boolean {
  if (!mv) return false;
  const { rag, def } = c;
  rag.rideOut ??= new Uint8Array(def.NP);
  rag.rideGap = mv.cutWin === WINDSCREEN || mv.cutWin === REAR_WINDOW ? (car.upper[mv.cutWin] ?? null) : null;
  const yields = Math.min(0.1, 0.2 * (mv.held ?? 0)); // m: a foot that lies in the opening
  let left = 0;
  for (let i = 0; i < def.NP; i++) {
    if (rag.rideOut[i]) continue;
    l.fromArray(rag.x, 3 * i).applyMatrix4(car.inv);
    if (hasLeft(car, mv.path, HALFWAY * def.RADIUS[i] - yields)) rag.rideOut[i] = 1;
    else if (!rag.attached[i] && !IS_ARM.has(i)) left++;
  }
  if (left === 0) rag.rideOut.fill(1); // an arm may have slipped back in
  return left === 0;
}

const IS_ARM: ReadonlySet<Particle> = new Set(ARM_PTS.flat());

const HALFWAY = 0.4; // x its radius: soon enough that no head slips back under the bonnet

/** A point `l`: r m through the opening, or past an edge of the car. */
function hasLeft({ spec }: Car, { way, plane, past }: CrawlPath, r: number): boolean {
  const { wid, y0, y1, hoodY = y1 } = spec;
  if (l.dot(way) > plane + r || Math.abs(l.x) > wid / 2 + r) return true;
  return l.y > y1 || l.y < y0 || (l.y > hoodY && Math.abs(l.z) > past + r / 2);
}

/** Its colliders have borne it all the time: no need to pass through them any longer. */
function leave(car: Car, c: Human, e: EscapeState): void {
  getClear(car, c, e);
  if (c.rag.rideOut) c.rag.noCarN = 0;
  c.rag.rideOut = c.rag.rideGap = null;
}

function forceOut(car: Car, c: Human, e: EscapeState): void {
  const { mv } = e;
  const last = mv?.path.way.x ?? 0;
  const own = mv?.exit.k === 'door' ? mv.exit.st : null;
  const door = own ?? car.doorSt.find(({ d }) => d.sg * last > 0) ?? car.doorSt[0];
  c.rag.rideOut = c.rag.rideGap = null;
  car.forceOut(c, door);
  leave(car, c, e);
}

/** Who faints on the way stays where it is: in the car, unless all of it is outside. */
export function stopCrawl(car: Car, c: Human, e: EscapeState): void {
  const out = e.mv?.exit.k !== 'seat' && isOut(car, c, e);
  letGo(c, e);
  const k = car.aboard.indexOf(c);
  if (k < 0 || !out) return;
  car._unboard(k);
  c.rag.noCarN = 0;
}

function letGo(c: Human, e: EscapeState): void {
  letGoOfPull(c);
  c.getupWait = undefined;
  c.rag.rideOut = c.rag.rideGap = null;
  e.mv = null;
}

function changeSeat(car: Car, c: Human, e: EscapeState): void {
  const wanted = e.mv?.exit.k === 'seat' ? e.mv.exit.sl : null;
  if (isFlipped(car) || !wanted) {
    letGoOfPull(c);
    e.mode = 'flip';
    e.mv = null;
    return;
  }
  letGo(c, e);
  const k = car.aboard.indexOf(c);
  if (k >= 0) car._unboard(k);
  const free = seatTaken(car, wanted) ? car.seats.find((sl) => !seatTaken(car, sl)) : wanted;
  takeSeat(car, c, free ?? wanted);
  e.mode = 'seat';
  e.delay = uniform(0.2, 0.6);
}
