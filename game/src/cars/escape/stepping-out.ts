// stepping-out.ts: somebody sound gets out of an open door as always: turns on the seat until the feet are outside, then
// stands up from the sill.

import { Vector3 } from 'three';
import { rootOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { bodyForGait } from '../../body/human/size';
import { clamp, clamp01, smooth, wrapPi } from '../../core/maths';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Rider } from '../aboard/records';
import { seatSpring } from '../aboard/seated';
import { moves } from '../aboard/under-way';
import type { Car } from '../car';
import type { DoorState } from '../doors/door-state';
import { point } from './attempts';
import { endEscape, handsOff } from './enrol';
import { upright } from './openings';
import type { EscapeState } from './records';

/**
 * Compared with what upright gives for the car: at this value or below, nobody steps out in this
 * way.
 */
const LEVEL = 0.85;
/**
 * A door still on its hinges must be open wider than this all through the turn, or turnStep breaks
 * it off.
 */
const STAYS_OPEN = 0.45; // rad
const BESIDE = 0.32; // m from the car's side
const PELVIS = 0.97; // x its height at rest, on the feet

/**
 * The weaker leg decides, since the body must bear itself on both: legs of 1 and 0.7 fail the
 * limit of 0.75.
 */
export function canStep(car: Car, { state, phys, caps }: Human): boolean {
  const legs = Math.min(caps.legSup[0], caps.legSup[1]);
  const fit = phys.conscious > 0.8 && legs > 0.75 && caps.trunk > 0.6;
  return state === 'sitchair' && fit && upright(car) > LEVEL;
}

/**
 * This is the stamina left, so a higher value means fresher. The floor of 0.2 keeps an exhausted
 * person slow but moving: the turn then takes 1 / 0.64, or about 1.56 times as long as at full
 * stamina.
 */
const tired = (c: Human): number => Math.max(c.brain.stamina, 0.2);

/**
 * For 0.5 m sideways the turn takes 0.6 + 0.3 = 0.9 s at full stamina, and about 1.4 s at 0.2 or
 * less.
 */
export function startStep(car: Car, c: Human, e: EscapeState, R: Rider, st: DoorState): void {
  const { sl } = R;
  const { sg, gap } = st.d;
  const x1 = sg * ((car.spec.cab?.hw ?? 0) - 0.08);
  // Keeps the body 0.15 m clear of both ends of the door's gap, even if the seat lies partly
  // beside it.
  const z1 = clamp(sl.z, gap[0] + 0.15, gap[1] - 0.15);
  const T = (0.6 + 0.6 * Math.abs(x1 - sl.x)) / (0.55 + 0.45 * tired(c));
  e.mode = 'step';
  e.act = null;
  e.lean = 0;
  handsOff(e);
  // The height of the root over the seat is kept in dy, because turn computes the root afresh from
  // the seat in each step and has to add it again.
  e.sw = { st, R, t: 0, T, x0: sl.x, z0: sl.z - 0.05, x1, z1, dy: c.loco.root.y - R.ws.y };
  R.swing = { sg, x: sl.x, z: sl.z - 0.05, cx: sl.x, cz: sl.z - 0.12 };
}

const at = new Vector3();

export function turnStep(car: Car, c: Human, e: EscapeState, h: number): void {
  const { sw } = e;
  if (!sw || !car.riders.includes(sw.R)) {
    endEscape(car, c);
    return;
  }
  const { st, R } = sw;
  // A door that has come off counts as open. Otherwise a door swinging shut, a moving car or a
  // change of state puts the person back to deciding on the seat; the escape itself goes on.
  if ((!st.off && st.a <= STAYS_OPEN) || c.state !== 'sitchair' || moves(car) || !R.swing) {
    R.swing = null;
    e.mode = 'seat';
    e.sw = null;
    e.look.on = false;
    e.delay = uniform(0.3, 0.8);
    return;
  }
  sw.t += h;
  const u = Math.min(1, sw.t / sw.T);
  turn(car, c, e, smooth(u));
  if (u >= 1) standUp(car, c, e, R, st);
}

/**
 * Here k is the eased share of the turn, 0 to 1. Positions are set in the car's frame and then
 * carried into the world by its matrix, so the person stays with the car if it shifts.
 */
function turn(car: Car, c: Human, e: EscapeState, k: number): void {
  const swing = e.sw?.R.swing;
  if (!e.sw || !swing) return;
  const { x0, x1, z0, z1, dy } = e.sw;
  const { sl } = e.sw.R;
  const { loco } = c;
  const { sg } = swing;
  swing.x = x0 + (x1 - x0) * k;
  swing.z = z0 + (z1 - z0) * k;
  swing.cx = swing.x - 0.06 * sg * k;
  // At k = 0 this gives sl.z - 0.05 - 0.07, the sl.z - 0.12 that startStep has set, so nothing
  // jumps at the start.
  swing.cz = swing.z - 0.07 * (1 - k);
  const outwards = (sg * Math.PI) / 2;
  loco.heading = wrapPi(car.heading + outwards * k);
  loco.root.copy(at.set(swing.x, sl.y, swing.z).applyMatrix4(car.mat));
  loco.root.y += dy;
  point(car, e.look, 3 * sg, 1.3, swing.z);
}

function standUp(car: Car, c: Human, e: EscapeState, R: Rider, st: DoorState): void {
  const { brain, loco, rag, def } = c;
  const { world } = car.game;
  const { sg } = st.d;
  const stand = new Vector3(sg * (car.spec.wid / 2 + BESIDE), 0, e.sw?.z1 ?? 0).applyMatrix4(car.mat);
  stand.y = world.groundAt(stand.x, stand.z, car.pos.y + 1);
  loco.seatGroundY = stand.y;
  R.swing = null;
  // The index is valid because turnStep has just found R among the riders.
  car._dropRider(car.riders.indexOf(R));
  c.state = 'getup'; // asked for, it would begin another way of getting up
  c.stateT = 0;
  brain.lag = 0;

  // Fear counts from 0.3 and is full at 0.8, so 0.55 gives half. A burning car sets 0.7 whatever
  // the fear.
  const fear = brain.knowsThreat ? clamp01((brain.fear - 0.3) / 0.5) : 0;
  const panic = car.burn ? 0.7 : fear;
  const slow = 1 / (0.6 + 0.4 * tired(c));
  const seat = { ...R.ws, ex: stand.x - loco.root.x, ez: stand.z - loco.root.z };
  loco.startStandFromChair(bodyForGait(c), slow, panic, seat);
  // Fresh and beside a fire: 1.25 * (1 - 0.315), about 0.86 s.
  const T = 1.25 * slow * (1 - 0.45 * panic);
  const p0 = rootOf(c, new Vector3());
  const p1 = stand.clone();
  p1.y += PELVIS * def.REST[3 * def.ROOT + 1];
  e.mode = 'rise';
  e.sw = null;
  e.rs = { t: 0, T, p0, p1 };
  rag.noCar = car;
  // Counted in physics steps and rounded up. It covers T + 0.6 s, longer than the T + 0.3 s after
  // which riseStep ends the escape.
  rag.noCarN = Math.ceil((T + 0.6) * S.sim.physicsHz);
  c.exitGraceT = c.time + T + 0.5;
}

/**
 * Draws pelvis and chest from sill to standing height by springs. It ends when the state is no
 * longer getup, or 0.3 s after the planned time.
 */
export function riseStep(car: Car, c: Human, e: EscapeState, h: number): void {
  const { rs } = e;
  if (rs) rs.t += h;
  if (!rs || c.state !== 'getup' || rs.t > rs.T + 0.3) {
    endEscape(car, c);
    return;
  }
  const { rag, def } = c;
  const { ROOT, CHEST, REST } = def;
  const u = Math.min(1, rs.t / rs.T);
  const { x, y, z } = at.lerpVectors(rs.p0, rs.p1, smooth(u));
  // The last figure fades from 2200 to 550 during the rise, and the chest's from 420 to 126.
  seatSpring(rag, def, ROOT, x, y, z, 300, 2200 * (1 - 0.75 * u));
  if (CHEST >= 0) {
    const up = REST[3 * CHEST + 1] - REST[3 * ROOT + 1];
    seatSpring(rag, def, CHEST, x, y + up, z, 60, 420 * (1 - 0.7 * u));
  }
  c.euQuietT = c.time + 0.3;
}
