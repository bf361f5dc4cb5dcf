// belt.ts: holds people in their seats, and their bodies inside a broken window.

import type { Creature } from '../../body/creature/creature';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { type HumanState, isLiveZombie } from '../../body/human/states';
import type { Hold, Ragdoll } from '../../body/ragdoll/ragdoll';
import type { Particle } from '../../body/shape/body-def';
import type { Seat } from '../../world/course';
import { AB } from '../../world/maps/airliner/outline';
import type { CabinWindow } from '../records';

/** Who faints or dies stays belted. Whoever gets up, or has turned, opens the belt. */
const SEATED: ReadonlySet<HumanState> = new Set(['sitchair', 'unconscious', 'dead', 'fallen']);
const STAYS = 0.3; // s for which the mind takes who is held for seated
const COMES_TO = { after: 0.3, conscious: 0.55 }; // s and 0..1
const ANCHOR = { behind: 0.02, over: 0.1 }; // m from the seat
const SLACK = 0.07; // m
const TAUT = { from: 0.3, end: 0.45, bears: 60_000 }; // m, m and N
const SEAT = 0.5; // m, its width
const SPRING = 900; // 1/s2
const DAMPING = 60; // 1/s: critical, so nobody bounces in the seat
const PRESSED = AB.CZ - 0.06; // |z| in m at which a trunk is stopped
const EDGE = 0.06; // m around a window, in which it stops

export function holdInSeat(c: Creature, h: number): void {
  if (!isPerson(c) || !c._belt) return;
  if (c.grabbed || isLiveZombie(c) || !SEATED.has(c.state)) {
    c._belt = null;
    return;
  }
  c._rocketHold = c.time + STAYS;
  if (c.state === 'fallen') sitUp(c, c._belt);
  if (!c.rag.sleeping) pullBack(c, c._belt, h);
}

/** Who was knocked about, or fainted, still sits there. */
function sitUp(c: Human, seat: Seat): void {
  if (c.stateT < COMES_TO.after || c.phys.conscious < COMES_TO.conscious) return;
  c.loco.snapSitChair(seat, 0);
  c.brain.seat = seat;
  seat.by = c;
  c.setState('sitchair');
}

/** Below is the seat, and its back behind who sits in it: a belt that pulled out of them would let no dead body lie still. */
function pullBack({ rag, def, loco }: Human, seat: Seat, h: number): void {
  const { x, px } = rag;
  const i = def.ROOT;
  const o = 3 * i;
  const dz = x[o + 2] - seat.z;
  const ahead = x[o] - seat.x + ANCHOR.behind;
  const dx = Math.abs(dz) < SEAT / 2 ? Math.max(0, ahead) : ahead;
  const dy = Math.max(0, x[o + 1] - seat.y - ANCHOR.over);
  const d = Math.hypot(dx, dy, dz);
  if (d <= SLACK) return;
  if (d > TAUT.from && loco.mode !== 'seq') {
    rag.hold.push(webbing(seat, i));
    if (d <= TAUT.end) return;
    const back = 1 - TAUT.end / d; // no wind at a hole draws anybody further
    x[o] = px[o] = x[o] - back * dx;
    x[o + 1] = px[o + 1] = x[o + 1] - back * dy;
    x[o + 2] = px[o + 2] = x[o + 2] - back * dz;
    return;
  }
  const speed = ((x[o] - px[o]) * dx + (x[o + 1] - px[o + 1]) * dy + (x[o + 2] - px[o + 2]) * dz) / (d * h);
  const J = (def.MASS[i] * h * (-SPRING * (d - SLACK) - DAMPING * speed)) / d;
  rag.impulse(i, J * dx, J * dy, J * dz, h);
}

const belts = new WeakMap<Seat, Hold>();

/** Its pull on particle i, as of a rope that is tied to the seat. */
function webbing(seat: Seat, i: Particle): Hold {
  let belt = belts.get(seat);
  if (!belt) {
    const t = [seat.x - ANCHOR.behind, seat.y + ANCHOR.over, seat.z];
    belt = { i, t, v: [0, 0, 0], f: TAUT.bears, share: 1, swings: true };
    belts.set(seat, belt);
  }
  return belt;
}

export function stopAtWindow({ x, px }: Ragdoll, i: number, wins: readonly CabinWindow[]): void {
  const o = 3 * i;
  const side = x[o + 2];
  if (Math.abs(side) <= PRESSED) return;
  for (const { sgn, cu, cy, w, h } of wins) {
    if (Math.sign(side) !== sgn) continue;
    if (Math.abs(x[o] - cu) > w / 2 + EDGE || Math.abs(x[o + 1] - cy) > h / 2 + EDGE) continue;
    x[o + 2] = px[o + 2] = sgn * PRESSED;
    return;
  }
}
