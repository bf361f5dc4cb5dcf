// strain.ts: what a substep has done to the ropes. Who has been carried too far is taken back, a rope slips through the
// player's hand, and each loop learns what it bears.

import { Vector3 } from 'three';
import { smoothstep } from '../../core/maths';
import { S } from '../../core/settings';
import { type BodyEnd, endAt, leafOf, type MoverEnd, type RopeEnd } from './ends';
import { F_ROPE, isOnBody, massAt, strongest, tensionAt } from './holds';
import { MAXL, type Rope } from './rope';
import type { Ropes } from './ropes';

const STRETCH = 0.1; // m that holds may give
const SMOOTHING = 0.04; // s, of the tension

// Two thresholds and two times, or a body that bobs would hang and not hang in turn.
const HANGS = 0.012; // m too far apart, for HANGS_IN s
const HANGS_IN = 0.2;
const STANDS = 0.004; // m, for STANDS_IN s
const STANDS_IN = 0.5;

const A = new Vector3();
const B = new Vector3();

/** After every body has made its step of h seconds. */
export function strain(ropes: Ropes, h: number): void {
  const { list } = ropes;
  for (let n = list.length - 1; n >= 0; n--) {
    const rope = list[n];
    const { a, b } = rope;
    measure(rope);
    if (isRetired(a) || isRetired(b) || (rope.inHand && slipsAway(rope))) {
      ropes._remove(rope);
      continue;
    }
    if ((isShutIn(a) || isShutIn(b)) && holdsFast(a) && holdsFast(b) && gives(rope)) {
      ropes._remove(rope);
      ropes.game.audio.click(0.8);
      continue;
    }
    const excess = rope.inHand ? 0 : Math.max(0, rope.ex - STRETCH);
    const wa = lightness(a);
    const wb = lightness(b);
    const back = excess / (wa + wb || 1);
    const way = B.sub(A).divideScalar(rope.d || 1);
    if (a.k === 'body') strainEnd(rope, a, b, way, back * wa, h);
    way.negate();
    if (b.k === 'body') strainEnd(rope, b, a, way, back * wb, h);
  }
}

const isRetired = (end: RopeEnd): boolean => end.k === 'mover' && !(staysOnDoor(end) && end.m.active);

/** A rope doesn't get anybody out through the side of a car: the car would leave half of them behind. */
const isShutIn = (end: RopeEnd): boolean =>
  end.k === 'body' && Boolean(end.c.inCab ?? end.c.ride?.car.spec.cab);

/** Before a limb does, which comes off only under a pull that lasts. */
const gives = ({ a, b }: Rope): boolean => Math.max(tensionAt(a), tensionAt(b)) > F_ROPE;

const holdsFast = (end: RopeEnd): boolean => end.k === 'world' || end.k === 'mover' || isShutIn(end);

/** A piece that breaks out of a door takes its nails along; where there is a hole, none holds. */
function staysOnDoor(end: MoverEnd): boolean {
  const leaf = leafOf(end.m);
  const cell = leaf ? leaf.sheet.cellAt(end.lp.x, end.lp.y) : -1;
  if (!leaf || cell < 0) return true;
  const { door, pid, sheet } = leaf;
  if (!sheet.alive[cell]) return false;
  if (sheet.owner[cell] === pid) return true;
  const [m] = door.ents.find((piece) => piece.pid === sheet.owner[cell])?.movers ?? [];
  if (m) end.m = m;
  return Boolean(m);
}

/** 1/kg; nothing moves a wall or a car from here. */
const lightness = (end: RopeEnd): number => (end.k === 'body' ? end.c.rag.invM[end.i] : 0);

function measure(rope: Rope): void {
  rope.d = endAt(rope.a, A).distanceTo(endAt(rope.b, B));
  rope.ex = rope.d - rope.L;
}

/** The hand lets a rope run that pulls too hard. True when its end has gone through it. */
function slipsAway(rope: Rope): boolean {
  if (rope.ex <= STRETCH) return false;
  rope.setLength(rope.d - STRETCH); // also the chosen length: it would reel itself in again
  return rope.d > MAXL + 3 * STRETCH;
}

/** `way`: unit direction of the pull. `back`: m that the end is taken along it. */
function strainEnd({ ex }: Rope, end: BodyEnd, other: RopeEnd, way: Vector3, back: number, h: number): void {
  const { c, i } = end;
  const { x } = c.rag;
  judgeHanging(end, isOnBody(end) ? ex * end.hold.share : 0, h);
  pressNeck(end, other, ex);
  if (back > 0) {
    x[3 * i] += way.x * back;
    x[3 * i + 1] += way.y * back;
    x[3 * i + 2] += way.z * back;
  }
  let tension = 0;
  if (ex > 0) {
    const mass = end.hold.share * massAt(end);
    const spring = S.drag.stiffness * mass * Math.min(ex, STRETCH);
    tension = Math.min(strongest(other), spring) + (mass * back) / (h * h);
    end.nx = way.x;
    end.ny = way.y;
    end.nz = way.z;
  }
  end.T += (tension - end.T) * Math.min(1, h / SMOOTHING);
}

/** A noose shuts windpipe and carotids. The physiology asks each frame, and some frames have no substep. */
export function pressNeck(end: RopeEnd, other: RopeEnd, ex: number): void {
  if (ex <= 0 || end.k !== 'body' || end.i !== end.c.def.NECK) return;
  const { phys } = end.c;
  if (other.k === 'body' && other.c === end.c) return; // tied to the own hand
  phys.neckPress = Math.max(phys.neckPress, smoothstep(0.004, 0.035, ex * end.hold.share));
}

function judgeHanging(end: BodyEnd, ex: number, h: number): void {
  const changes = end.hang ? ex < STANDS : ex > HANGS;
  end.hT = changes ? end.hT + h : 0;
  if (end.hT <= (end.hang ? STANDS_IN : HANGS_IN)) return;
  end.hang = !end.hang;
  end.hT = 0;
}
