// warnings.ts: what the cockpit warns of: the lines on its display, the master warning, and what is called out.

import { MathUtils, Vector3 } from 'three';
import { uniform } from '../../core/random';
import type { Airbus } from '../airliner';
import { indicated, VMO } from '../flight/aircraft';
import { rho } from '../flight/atmosphere';
import type { Engine, WarningLine } from '../records';

const TOO_HIGH = 2900; // m, of the cabin's air
const TOO_FAST = { ias: VMO + 2, mach: 0.83 }; // m/s
const TOO_SLOW = 112; // m/s
const STEEP = MathUtils.degToRad(35); // of bank
const NEAR_GROUND = 1500; // m
const ROUGH = 0.15; // level of turbulence at which everybody should be belted

const cabin = new Vector3(0, 2, 0); // where its chime hangs

const line = (t: string, c: WarningLine['c']): WarningLine => ({ t, c });
const MESSAGES = {
  dual: [
    line('ENG DUAL FAILURE', 'r'),
    line(' -EMER ELEC GEN 1 LINE.OFF', 'c'),
    line(' -OPT RELIGHT SPD..280 KT', 'c'),
  ],
  cabin: [
    line('CAB PR EXCESS CAB ALT', 'r'),
    line(' -CREW OXY MASKS......USE', 'c'),
    line(' -EMER DESCENT.......INIT', 'c'),
  ],
  stall: [line('STALL', 'r')],
  speed: [line('OVER SPEED', 'r'), line(' -VMO/MMO.......350/.82', 'r')],
  apOff: [line('AUTO FLT AP OFF', 'r')],
  breach: [line('DOOR / WINDOW BREACH', 'a')],
  masks: [line('PAX OXY MASKS DEPLOYED', 'g')],
};
const OF_ENGINE = [1, 2].map((n) => ({
  fire: line(`ENG ${n} FIRE`, 'r'),
  cut: [line(` -THR LEVER ${n}.....IDLE`, 'c'), line(` -ENG ${n} FIRE P/B..PUSH`, 'c')],
  off: line(`ENG ${n} SHUT DOWN`, 'a'),
  fail: line(`ENG ${n} FAIL`, 'a'),
}));
const BOTTLES = [line(' -AGENT 1.......DISCH', 'c'), line(' -AGENT 2.......DISCH', 'c')];

/** Once a frame of dt s, also in a pause. */
export function warnings(a: Airbus, dt: number): void {
  a._overspeed = isOverspeed(a);
  masterWarning(a, list(a), dt);
  a.cavT = Math.max(0, a.cavT - dt);
  const sink = watchGround(a);
  a._bankWarn = Math.abs(a.phi) > STEEP && !a.stall && a.crashT < 0;
  a.seatbeltT -= dt;
  if (a._runs) speak(a, sink);
}

// ---- the display

/** Fills the lines. Returns a letter for each cause of the master warning. */
function list(a: Airbus): string {
  const { ecam } = a.st;
  ecam.length = 0;
  let causes = '';
  for (const e of a.eng) {
    if (e.fire <= 0) continue;
    causes += `F${e.i + 1}`;
    ecam.push(OF_ENGINE[e.i].fire, ...todo(e));
  }
  if (a.eng.every(({ state }) => state !== 'run')) {
    causes += 'D';
    ecam.push(...MESSAGES.dual);
  } else {
    for (const { i, state } of a.eng) {
      if (state !== 'run') ecam.push(state === 'off' ? OF_ENGINE[i].off : OF_ENGINE[i].fail);
    }
  }
  if (a.cab.alt > TOO_HIGH) {
    causes += 'C';
    ecam.push(...MESSAGES.cabin);
  }
  if (a.stall) ecam.push(...MESSAGES.stall);
  if (a._overspeed) {
    causes += 'O';
    ecam.push(...MESSAGES.speed);
  }
  if (!a.ap && a.cavT > 0) ecam.push(...MESSAGES.apOff);
  if (a.cab.holes.length > 0) ecam.push(...MESSAGES.breach);
  if (a.masks) ecam.push(...MESSAGES.masks);
  return causes;
}

/** Against a fire: first the engine, then one bottle after the other. */
function todo({ i, pushed, bottles }: Engine): WarningLine[] {
  if (!pushed) return OF_ENGINE[i].cut;
  const full = bottles.indexOf(1);
  return full < 0 ? [] : [BOTTLES[full]];
}

/** Also by its Mach number: the air is colder up there, and sound slower. */
function isOverspeed({ alt, V, crashT }: Airbus): boolean {
  if (crashT >= 0) return false;
  const sound = Math.sqrt(1.4 * 287 * (288.15 - 0.0065 * Math.min(alt, 11000))); // m/s
  return indicated(V, rho(alt)) > TOO_FAST.ias || V / sound > TOO_FAST.mach;
}

// ---- the master warning

/** Once silenced, it comes back for a new cause, when the causes change, and now and then. */
function masterWarning(a: Airbus, causes: string, dt: number): void {
  if (causes !== a.warnSig) {
    if ([...causes].some((letter) => !a.warnSig.includes(letter))) a.silenced = '';
    a.warnSig = causes;
  }
  a.pulseT = causes && a.silenced ? (a.pulseT ?? uniform(10, 25)) - dt : null;
  if (a.pulseT !== null && a.pulseT <= 0) {
    a.silenced = '';
    a.pulseT = null;
  }
  a._crc = causes !== '' && causes !== a.silenced && a.crashT < 0;
}

// ---- what is called out

/** Whether it sinks too fast for its height. The ground is flat. */
function watchGround(a: Airbus): boolean {
  const vs = a.V * Math.sin(a.gam); // m/s
  const impact = vs < -5 ? a.alt / -vs : Number.POSITIVE_INFINITY; // s
  const armed = a.alt < NEAR_GROUND && a.crashT < 0;
  a._pullUp = armed && (impact < 20 || (a.alt < 300 && vs < -12));
  return armed && !a._pullUp && impact < 30;
}

function speak(a: Airbus, sink: boolean): void {
  if (sink) a.snd.say('SINK RATE. SINK RATE.', 'gpws', 2.2);
  const slow = a.V < TOO_SLOW && a.alt > 30 && !a.stall && a.crashT < 0;
  if (slow) a.snd.say('SPEED. SPEED. SPEED.', 'speed', 3);
  if (a.turb.burst <= ROUGH || a.seatbeltT > 0) return;
  a.seatbeltT = 30;
  a.snd.seatbelt(cabin);
}
