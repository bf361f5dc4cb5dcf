// flight-data.ts: what the cockpit's screens are told of the flight.

import type { Airbus } from '../airliner';
import { indicated, MASS } from '../flight/aircraft';
import { pres, rho } from '../flight/atmosphere';
import type { FlightData } from '../records';

const TROPOPAUSE = 11000; // m
const COLDEST = -56; // degrees C, there and above
const LAPSE = 0.0065; // degrees C per m
const RAM = 20; // degrees C by which the air warms up at the probe

export function blankData(): FlightData {
  const engine = () => ({ n1: 0, egt: 0, state: 'run' as const, fire: false });
  return {
    power: true,
    pitch: 0,
    bank: 0,
    hdg: 0,
    ias: 0,
    alt: 0,
    vs: 0,
    gs: 0,
    tas: 0,
    trk: 0,
    ap: true,
    athr: true,
    mode: 'crz',
    law: 'normal',
    stall: false,
    dp: 0,
    cabAlt: 0,
    cabVs: 0,
    tat: 0,
    gw: MASS,
    eng: [engine(), engine()],
    ecam: [],
  };
}

/** Fills `st`. Its warning lines are written by cockpit/warnings.ts. */
export function tellScreens(a: Airbus): void {
  const { st, cab, alt, V, gam } = a;
  st.pitch = a.theta;
  st.bank = a.phi;
  st.hdg = a.psi;
  st.ias = indicated(V, rho(alt));
  st.alt = Math.max(0, alt);
  st.vs = V * Math.sin(gam);
  st.gs = V * Math.cos(gam);
  st.tas = V;
  st.trk = 0.5 * a.beta;
  st.ap = a.ap;
  st.athr = a.athr;
  st.mode = a.mode;
  st.law = a.law;
  st.stall = a.stall;
  st.dp = cab.P - pres(alt);
  st.cabAlt = cab.alt;
  st.cabVs = cab.vs;
  st.tat = COLDEST + Math.max(0, TROPOPAUSE - alt) * LAPSE + RAM;
  for (const { i, n1, egt, state, fire } of a.eng) {
    const engine = st.eng[i];
    engine.n1 = n1;
    engine.egt = egt;
    engine.state = state;
    engine.fire = fire > 0;
  }
}
