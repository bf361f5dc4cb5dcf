// state.ts: the airliner as every flight begins: in cruise, with all that can fly it switched on and nothing broken.

import { FRACTION } from '../core/maths';
import { either, uniform } from '../core/random';
import { pres } from './flight/atmosphere';
import type { CabinAir, Engine, Fall, FlightLaw, FlightMode, Mask } from './records';
import type { Planned } from './rehearse';

export const V_CRZ = 236; // m/s
export const ALT_CRZ = 10670; // m
export const CL_DETENT = 0.32; // rad, of a thrust lever: there the autothrust works

const CABIN_ALT = 2100; // m

/** A reset copies a fresh one. Metres, seconds, radians; `time` and what is counted in it stand still in a pause. */
export class AirlinerState {
  // The flight
  alt = ALT_CRZ;
  V = V_CRZ; // m/s, through the air
  gam = FRACTION; // climb
  phi = FRACTION; // bank, the right wing down
  psi = FRACTION; // heading, grows to the right
  theta = 0.035; // nose up
  alpha = 0.035; // angle of attack
  n = 1; // lift over weight
  nAct = 1; // with the gusts
  fx = FRACTION; // m/s2, thrust less drag
  fz = FRACTION; // m/s2, of a sideslip
  beta = FRACTION; // sideslip
  comp = FRACTION; // share of an engine's thrust that the rudder makes up for
  law: FlightLaw = 'normal';
  stall = false;
  leafT = FRACTION; // in this stall
  leafDir = either(1, -1); // where the falling leaf rolls first
  time = FRACTION;

  // Autopilot and autothrust
  ap = true;
  athr = true;
  mode: FlightMode = 'crz';
  altT = ALT_CRZ; // what they hold
  hdgT = FRACTION;
  vT = V_CRZ;
  apT = FRACTION; // since it was engaged
  apBad = FRACTION; // that it hasn't been able to fly
  levRet = false; // the levers are on their way back to their detent
  cavT = FRACTION; // left of its warning
  pilotAp = -1; // `time` when a pilot engages it again, -1 not planned
  pilotT = { descend: -1, fire: [-1, -1] as [number, number] }; // `time` of their other deeds, fires by engine

  eng: [Engine, Engine] = [engine(0), engine(1)];

  // The cabin
  cab: CabinAir = { P: pres(CABIN_ALT), alt: CABIN_ALT, vs: 0, leak: 0, holes: [], flow: 0, howl: 0 };
  masks = false; // hang down
  masksT = FRACTION; // since then
  cabHighT = -1; // since its air was thinner than at 3,000 m, -1 while it isn't
  decompT = -1; // since the air burst out, -1 before
  turb = { base: 0.025, burst: FRACTION, t: uniform(0, 100) }; // levels of turbulence, and its phase
  fog = FRACTION; // 0..1
  dim = FRACTION; // 0..1, of the light
  flicker = FRACTION; // that it flickers still

  // The player, and the end
  crashT = -1; // since the ground, -1 in the air
  fall: Fall | null = null;
  pHyp = FRACTION; // 0..1, lack of oxygen
  pMask: Mask | null = null; // worn
  blackT = -1; // since everything went black, -1 before

  // Warnings
  warnSig = ''; // what the master warning is for
  silenced = ''; // and what it was for when somebody silenced it
  seatbeltT = FRACTION; // until its chime may sound again

  _planned: Planned[] = []; // by automation
}

function engine(i: number): Engine {
  return {
    i,
    n1: 0.84,
    state: 'run',
    hp: 100,
    fire: FRACTION,
    bottles: [1, 1],
    egt: 640,
    pushed: false,
    surge: FRACTION,
  };
}
