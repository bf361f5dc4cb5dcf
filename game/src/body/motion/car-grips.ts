// car-grips.ts: a person brushed by a slow car holds on to its body, runs alongside while the legs keep up, and is
// dragged from then on.

import { Vector3 } from 'three';
import type { Car } from '../../cars/car';
import { clamp } from '../../core/maths';
import { chance } from '../../core/random';
import type { Game } from '../../game';
import type { Mover } from '../../world/movers';
import type { Human } from '../human/human';
import { P } from '../skeleton/particles';
import { type GripHand, gripHand } from './grip-hand';
import type { GripState, Grips } from './grips';

const MISSES = 0.25; // chance that the hands slip off
const NEAR = 0.6; // m, from the hand to the car's body
const ARM = 0.75; // m, from the hand to an edge that it can hold

const FASTEST = 16; // m/s
const RUNS = 4.5; // m/s
const LIES = 1; // rad, of the trunk
const STANDS = 0.4; // m/s
const STOOD = 1; // s after which the car is let go

const hand = new Vector3();
const skin = new Vector3();
const anchor = new Vector3();

const carOf = ({ cars }: Game, { owner }: Mover): Car | undefined => cars.find((car) => car === owner);

/** m/s, signed. */
export const speedOf = (game: Game, m: Mover): number => carOf(game, m)?.speed ?? 0;

export function grabMover(grips: Grips, c: Human, m: Mover): boolean {
  // Who gets up beside a wreck only brushes it
  if (Math.abs(speedOf(grips.game, m)) < STANDS || chance(MISSES)) return false;
  const hands: GripHand[] = [];
  for (let s = 0; s < 2; s++) {
    if (grips._handOk(c, s) && findHold(grips.game, c, s, m)) {
      hands.push(gripHand(c.def.HANDS[s][1], anchor, true));
    }
  }
  if (hands.length === 0) return false;
  c.grip = { hands, str: grips._strength(c), t: 0, climb: 0, box: -1, mover: m, stopT: 0, run: true };
  c.phys.scare(1);
  c.rag.wake();
  return true;
}

/** Puts `anchor` where hand s holds the car, in its frame; false when that is out of reach. */
function findHold(game: Game, { def, rag }: Human, s: number, m: Mover): boolean {
  const i = def.HANDS[s][1];
  hand
    .fromArray(rag.x, 3 * i)
    .sub(m.pos)
    .applyQuaternion(m.inv);
  const { x, y, z } = m.half;
  skin.set(clamp(hand.x, -x, x), clamp(hand.y, -y, y), clamp(hand.z, -z, z));
  if (skin.distanceTo(hand) > NEAR) return false;
  const car = carOf(game, m);
  if (car) car.gripPoint(hand.x, hand.y, hand.z, anchor);
  else anchor.copy(skin);
  anchor.y += def.RADIUS[i] / 2;
  return anchor.distanceTo(hand) <= ARM;
}

export function carTick(grips: Grips, c: Human, grip: GripState, m: Mover, dt: number): void {
  const speed = Math.abs(speedOf(grips.game, m));
  grip.stopT = speed < STANDS ? grip.stopT + dt : 0;
  if (!m.active || speed > FASTEST || grip.stopT > STOOD) {
    grips.release(c);
    return;
  }
  if (!grip.run || (speed <= RUNS && keepsUp(c))) return;
  grip.run = false;
  c.setState('fallen');
}

function keepsUp(c: Human): boolean {
  const { caps, def, rag, state, world } = c;
  const { x } = rag;
  const y = x[3 * P.PELVIS + 1];
  const low = y - world.groundAt(x[3 * P.PELVIS], x[3 * P.PELVIS + 2], y) < 0.4 * def.height;
  const lies = c.torsoTilt() > LIES; // on its bonnet
  return state !== 'fallen' && !low && !lies && Math.min(caps.legSup[0], caps.legSup[1]) >= 0.5;
}
