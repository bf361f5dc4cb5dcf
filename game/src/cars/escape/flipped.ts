// flipped.ts: people who hang or lie in the cabin of a wreck on its side or roof, and push at whatever doesn't lie on the
// ground until it gives.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { chance, uniform } from '../../core/random';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import { npcPush } from '../water/pressure';
import { fails, rests } from './attempts';
import { strikePane } from './blows';
import { attempt, draw, type Option } from './choice';
import { startCrawl } from './crawl';
import { endEscape, getClear, handsOff, letGoOfPull } from './enrol';
import {
  doorUsable,
  gapMiddle,
  letsOut,
  outwards,
  passable,
  WINDSCREEN,
  windowPoint,
  windowUsable,
} from './openings';
import type { EscapeAction, EscapeState, Exit } from './records';

const NEVER = 1e9; // s
const PERIOD = 0.65; // s between pushes
const PUSH = 2.2; // N s
const COSTS = 0.035; // stamina
const REACH = 0.9; // m from the hand

const l = new Vector3();
const target = new Vector3();
const hand = new Vector3();
const out = new Vector3();

export function flippedStep(car: Car, c: Human, e: EscapeState, h: number): void {
  if (e.mode !== 'flip' && !hangs(car, c, e)) return;
  if (!car.aboard.includes(c)) {
    getClear(car, c, e);
    return;
  }
  if (c.state !== 'fallen') lieDown(c); // a fright made it rise
  rootOf(c, l).applyMatrix4(car.inv);
  if (e.delay > 0) {
    e.delay -= h;
    return;
  }
  const exit = openNear(car);
  if (exit) {
    startCrawl(car, c, e, exit, -1);
    return;
  }
  if (rests(e, c.brain, h)) {
    letGoOfPull(c);
    return;
  }
  e.act ??= choose(car, e);
  if (!e.act) {
    e.rest = 3;
    return;
  }
  struggle(car, c, e, e.act, h);
}

/** False: it is neither in a seat nor in the cabin, and no longer escapes. */
function hangs(car: Car, c: Human, e: EscapeState): boolean {
  const k = car.riders.findIndex((rider) => rider.c === c);
  if (k >= 0) car._unseat(k);
  else if (!car.aboard.includes(c)) {
    endEscape(car, c);
    return false;
  }
  e.mode = 'flip';
  e.act = null;
  e.lean = 0;
  handsOff(e);
  e.delay = Math.max(e.delay, uniform(0.5, 1.5));
  lieDown(c);
  return true;
}

function lieDown(c: Human): void {
  if (c.state !== 'fallen') c.setState('fallen');
  c.getupWait = NEVER;
}

/** The nearest way out from `l`. */
function openNear(car: Car): Exit | null {
  const { doorSt, spec } = car;
  let best = Number.POSITIVE_INFINITY;
  let door: DoorState | null = null;
  let window = -1;
  for (const st of doorSt) {
    const { d } = st;
    const far = Math.abs(d.zc - l.z) + 0.5 * Math.abs((d.sg * spec.wid) / 2 - l.x);
    if (far >= best || d.bus !== undefined || !letsOut(st) || !doorUsable(car, st)) continue;
    best = far;
    door = st;
  }
  for (let i = 0; i < spec.windows.length; i++) {
    const far = Math.abs(spec.windows[i].o.z - l.z) + 0.4;
    if (far >= best || !windowUsable(car, i) || !passable(car, i)) continue;
    best = far;
    window = i;
  }
  if (window >= 0) return { k: 'win', i: window };
  return door && { k: 'door', st: door };
}

function choose(car: Car, e: EscapeState): EscapeAction | null {
  const { doorSt, spec } = car;
  const doors = doorSt.flatMap((st, i): Option[] => {
    if (st.off || st.d.bus !== undefined || !doorUsable(car, st)) return [];
    const key = `d${i}`;
    const tried = e.tries.get(key) ?? 0; // a jammed one doesn't open the third time either
    return [{ exit: { k: 'door', st }, key, w: 2 / (1 + Math.abs(st.d.zc - l.z)) / (1 + 1.5 * tried) }];
  });
  const windows = spec.windows.flatMap(({ o }, i): Option[] => {
    if (!windowUsable(car, i)) return [];
    return [{ exit: { k: 'win', i }, key: `w${i}`, w: (1 + e.panic) / (1 + Math.abs(o.z - l.z)) }];
  });
  const all = [...doors, ...windows];
  const others = all.filter(({ key }) => key !== e.last);
  const chosen = draw(others.length > 0 ? others : all);
  if (!chosen) return null;
  e.last = chosen.key;
  e.tries.set(chosen.key, (e.tries.get(chosen.key) ?? 0) + 1);
  return attempt(car, chosen, uniform(2, 4.5));
}

function struggle(car: Car, c: Human, e: EscapeState, act: EscapeAction, h: number): void {
  if (act.exit.k !== 'seat') getCloser(car, c, e, act.exit);
  if (act.rises < RISES && !inReach(c)) act.rises += h;
  else act.t += h;
  const push = Math.floor(act.t / PERIOD);
  if (push > act.n) {
    act.n = push;
    pushAt(car, c, e, act, push % 2 === 0 ? 1 : 0, h);
  }
  if (act.t < act.T) return;
  letGoOfPull(c);
  fails(e, 0.3, 1);
}

const RISES = 2; // s that it takes at most

const inReach = ({ rag: { x } }: Human): boolean =>
  Math.min(
    target.distanceTo(hand.fromArray(x, 3 * P.HAND_L)),
    target.distanceTo(hand.fromArray(x, 3 * P.HAND_R)),
  ) < REACH;

const ABOVE = 0.5; // height of an opening's normal, from which one has to stand up to it
const ARMS = 0.72; // m from the pelvis up to it then
const ASIDE = 0.5; // m from the pelvis otherwise

/** Gets up on whatever is below now, so that the hands reach the door or window. */
function getCloser(car: Car, c: Human, e: EscapeState, exit: Exit & { k: 'door' | 'win' }): void {
  const { pull } = e;
  const way = aimAt(car, exit);
  const above = way.y > ABOVE;
  const back = above ? 0 : ASIDE;
  pull.x = target.x - back * way.x;
  pull.z = target.z - back * way.z;
  pull.y = Math.max(
    car.game.world.groundAt(pull.x, pull.z, target.y) + 0.28,
    target.y - (above ? ARMS : 0.1),
  );
  pull.cx = above ? 0 : 0.3 * way.x;
  pull.cy = above ? 0.36 : 0.15;
  pull.cz = above ? 0 : 0.3 * way.z;
  pull.kp = 150;
  pull.f = 1000;
  pull.legs = null;
  c.extractPull = pull;
}

function pushAt(car: Car, c: Human, e: EscapeState, act: EscapeAction, side: number, h: number): void {
  const { brain, rag } = c;
  const { exit } = act;
  if (exit.k === 'seat') return;
  aimAt(car, exit);
  const i = P.HAND_L + side;
  hand.fromArray(rag.x, 3 * i);
  const far = hand.distanceTo(target);
  out.subVectors(target, hand).multiplyScalar(PUSH / (far || 1));
  rag.impulse(i, out.x, out.y, out.z, h);
  brain.stamina = Math.max(0, brain.stamina - COSTS);
  if (exit.k === 'win') {
    if (far < REACH) beat(car, e, exit.i, brain.stamina);
    return;
  }
  const { st } = exit;
  if (!act.tried && !car.doorJammed(st)) car.toggleDoor(st, true, npcPush(c));
  act.tried = true;
  car._jamRattle(st);
}

/** Writes `target` and returns the way out there, both in the world. */
function aimAt(car: Car, exit: Exit & { k: 'door' | 'win' }): Vector3 {
  const { cab } = car.spec;
  if (exit.k === 'win') windowPoint(car.spec, exit.i, 0.5, 0.5, target);
  else target.set(exit.st.d.sg * ((cab?.hw ?? 0) - 0.05), (cab?.floor ?? 0) + 0.5, gapMiddle(exit.st));
  target.applyMatrix4(car.mat);
  if (exit.k === 'win') return outwards(car, exit.i);
  return out.set(exit.st.d.sg, 0, 0).transformDirection(car.mat);
}

const HAMMER = 0.4; // chance that a bus' emergency hammer finds its window

function beat(car: Car, e: EscapeState, i: number, stamina: number): void {
  const { spec, game } = car;
  const E = (40 + 260 * stamina ** 1.3) * (1 + 0.4 * e.panic) * (i === WINDSCREEN ? 0.6 : 1);
  const gone = strikePane(car, i, target, E);
  const bursts = spec.bus
    ? i > 1 && chance(HAMMER)
    : i !== WINDSCREEN && gone && chance(0.25 + 0.15 * e.panic);
  if (bursts) car.smashWindow(i, outwards(car, i));
  game.audio.thud(3, 0, target);
}
