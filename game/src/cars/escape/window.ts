// window.ts: somebody beats on a window with fists and elbows until the glass gives.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { P } from '../../body/skeleton/particles';
import { chance } from '../../core/random';
import type { Car } from '../car';
import { fails } from './attempts';
import { strikePane } from './blows';
import { outwards, passable, REAR_WINDOW, WINDSCREEN, windowPoint } from './openings';
import type { EscapeAction, EscapeState } from './records';

const LANDS = 0.55; // share of its period, at which a blow meets the glass
const DRAWN_BACK = 0.24; // m
const LAMINATED = 0.6;
const PUSH = 1.2; // N s

/**
 * Scratch vectors shared by the whole module: tryWindow fills both before aim and strike read
 * them.
 */
const target = new Vector3();
const out = new Vector3();

/**
 * Time is only read here, so the caller has to advance act.t. With a period of 0.6 s, act.t = 1.5
 * gives blow 2 at phase 0.5, just before it lands.
 */
export function tryWindow(car: Car, c: Human, e: EscapeState, act: EscapeAction, i: number, h: number): void {
  windowPoint(car.spec, i, act.u, act.v, target).applyMatrix4(car.mat);
  out.copy(outwards(car, i));
  const blow = Math.floor(act.t / act.per);
  const phase = act.t / act.per - blow;
  const ahead = i === WINDSCREEN || i === REAR_WINDOW;
  const side = Math.sign(car.spec.windows[i].Z.x);
  // At the windscreen or rear window the hands take turns. At a side window it is the hand on that
  // side: 0, the left, where side is positive.
  const hand = ahead ? blow % 2 : side > 0 ? 0 : 1;
  aim(e, hand, phase);
  e.lean = ahead ? 0 : 0.7 * side;
  // The phase stays past LANDS for several steps, so the number of the last blow is kept to let
  // each one strike once.
  if (phase >= LANDS && act.n !== blow) {
    act.n = blow;
    strike(car, c, e, i, hand, h);
    if (passable(car, i)) {
      e.act = null;
      return;
    }
  }
  if (act.t >= act.T) fails(e);
}

/** The fist draws back from the glass and flies at it. */
function aim(e: EscapeState, hand: number, phase: number): void {
  const back = phase < LANDS ? phase / LANDS : (1 - phase) / (1 - LANDS);
  e.arm[hand].on = true;
  e.arm[hand].at.copy(target).addScaledVector(out, -0.04 - DRAWN_BACK * back);
  e.arm[1 - hand].on = false;
  e.look.on = true;
  e.look.at.copy(target);
}

/**
 * A calm, rested fist brings 345 J, an elbow 1.7 times that, and on the windscreen 0.6 of it
 * counts. The windscreen is also never smashed out whole from here.
 */
function strike(car: Car, c: Human, e: EscapeState, i: number, hand: number, h: number): void {
  const { brain, rag } = c;
  const { audio } = car.game;
  const elbow = chance(0.2 + 0.2 * e.panic);
  const E = blowOf(brain.stamina, e.panic) * (elbow ? 1.7 : 1) * (i === WINDSCREEN ? LAMINATED : 1);
  const gone = strikePane(car, i, target, E);
  if (i !== WINDSCREEN && gone && chance((elbow ? 0.5 : 0.22) + 0.15 * e.panic)) car.smashWindow(i, out);
  audio.thud(3 + E / 60, 0, target);
  // That blow of 345 J costs about 0.07 of the stamina, so the next is weaker. At zero a calm fist
  // still has 45 J.
  brain.stamina = Math.max(0, brain.stamina - 0.03 - E / 9000);
  // The right hand's particle has to come directly after HAND_L.
  rag.impulse(P.HAND_L + hand, PUSH * out.x, PUSH * out.y, PUSH * out.z, h);
}

/** J of a fist. */
const blowOf = (stamina: number, panic: number): number => (45 + 300 * stamina ** 1.3) * (1 + 0.4 * panic);
