// drive.ts: where the two of a crew stand and what their hands do while they get somebody out of a car.

import { Vector3 } from 'three';
import { chestOf } from '../../body/creature/points';
import { layHand, leanTo } from '../../body/human/handwork';
import type { Human } from '../../body/human/human';
import { clamp01, flat } from '../../core/maths';
import { faceTo, look, walk } from '../crew/moves';
import type { EmsTeam, Medic, MedicAction } from '../crew/records';
import { hold, newCan, sprayAt } from '../fire/can';
import { fireBase } from '../fire/firefighter';
import { beside } from './plan';
import type { ExtractionPlan } from './records';

const THERE = 0.25; // m from the spot
const STAYS = 0.6; // m: nobody follows every bit that it moves

const spot = new Vector3();
const at = new Vector3();

/** Every frame in which the medic is on its feet. `settled`: it was at its spot. */
export function extDrive(
  team: EmsTeam,
  ext: ExtractionPlan,
  medic: Medic,
  settled: boolean,
  dt: number,
): void {
  const { job } = medic;
  if (ext.step === 'fire') {
    fightFire(ext, medic, settled, dt);
    return;
  }
  if (job.role === 0 && INSIDE.has(ext.step)) {
    inBus(team, ext, medic);
    return;
  }
  const pulls = ext.step === 'pull';
  if (pulls && job.role === 0) behindShoulders(team, ext, spot);
  else if (pulls) besideLegs(ext, job.act, spot);
  else if (job.role === 0) beside(ext, ext.step === 'spreader' ? SPREADER : 0, 0, spot);
  else beside(ext, 0.9, 0.9, spot);
  go(medic, spot, settled);
  if (!job.at) return;
  if (pulls) backOff(medic, spot);
  chestOf(team.patient, at);
  faceTo(medic.h, job.act?.point ?? at);
  look(medic.h, job.act?.point ?? at);
  reach(medic.h, job.act);
}

const SPREADER = 0.3; // m that it keeps who holds it from the door

const INSIDE: ReadonlySet<string> = new Set(['enter', 'grab', 'drag', 'leave']);

function go({ h, job }: Medic, to: Vector3, settled: boolean): void {
  const { root } = h.loco;
  const d = flat(to.x - root.x, to.z - root.z);
  job.at = d < (settled ? STAYS : THERE);
  if (job.at) h.want.set(0, 0, 0);
  else walk(h, to, d > 3 ? 2.8 : 1.1, 0.8 * THERE);
}

// ---- hands

const LOW: Partial<Record<string, number>> = { pull: 0.5, spreader: 0.4 }; // crouch
const APART = 0.06; // m, each hand from the middle

const hand = new Vector3();

function reach(h: Human, act: MedicAction | null): void {
  if (!act?.point) return;
  const { loco } = h;
  const heavy = LOW[act.name];
  const low = clamp01((1.05 - (act.point.y - loco.root.y)) / 0.6);
  loco.crouch = heavy ? Math.max(heavy, act.name === 'pull' ? low : 0) : 0;
  loco.leanF = act.name === 'pull' ? 0.35 : 0.15;
  loco.leanF = leanTo(loco, act.point, act.oneHand ? 1 : 0);
  for (const s of [0, 1] as const) {
    if (act.oneHand && s === 0) continue;
    hand.copy(act.point);
    if (heavy) hand.y += s === 0 ? -APART : APART;
    layHand(h, s, hand, act.normal);
  }
}

// ---- pulling

const ARMS = 0.45; // m from the casualty's chest
const out = new Vector3();

/** Out of the car's way, behind whom it holds under the arms. */
function behindShoulders({ patient }: EmsTeam, ext: ExtractionPlan, to: Vector3): void {
  beside(ext, 0, 0, to);
  beside(ext, 1, 0, out).sub(to).setY(0).normalize();
  chestOf(patient, at).sub(to);
  to.addScaledVector(out, Math.max(0, at.dot(out) + ARMS));
}

const TAILWARDS = 0.6; // m, beside the body

function besideLegs(ext: ExtractionPlan, act: MedicAction | null, to: Vector3): void {
  beside(ext, 0, TAILWARDS, to);
  if (!act?.point) return;
  beside(ext, 1, TAILWARDS, out).sub(to).setY(0).normalize();
  to.addScaledVector(out, Math.max(0, at.copy(act.point).sub(to).dot(out)));
}

const BACKS = 1.5; // 1/s

/** Backwards, with the eyes on the body. */
function backOff({ h }: Medic, to: Vector3): void {
  const { root } = h.loco;
  h.want.set(BACKS * (to.x - root.x), 0, BACKS * (to.z - root.z));
  h.faceLock = true;
}

// ---- fire

const KEEPS_OFF = 1.7; // m further out than the door: nearer, and it would burn, too
const DRAIN = 6; // % a second
const AIMS = 3.4; // m

function fightFire(ext: ExtractionPlan, medic: Medic, settled: boolean, dt: number): void {
  const { h, job } = medic;
  const { car } = ext;
  if (job.role === 0) beside(ext, KEEPS_OFF, 0, spot);
  else beside(ext, KEEPS_OFF + 0.9, 1.5, spot);
  go(medic, spot, settled);
  fireBase(car, ext.st?.d.zc ?? 0, at);
  const { root } = h.loco;
  const d = flat(at.x - root.x, at.z - root.z);
  if (job.at || d < AIMS) faceTo(h, at);
  if (job.role === 1) return;
  job.ff ??= newCan();
  const near = job.at || d < AIMS;
  hold(h, job.ff, near, dt);
  if (near && job.ff.charge > 0) sprayAt(h.game.ext, h, job.ff, at, DRAIN, dt);
}

// ---- in a bus

const PASSED = 0.3; // m
const WALKS = 1.2; // m/s
const DRAGS = 0.75;

/** Along the aisle, which no map knows. */
function inBus({ patient }: EmsTeam, ext: ExtractionPlan, { h, job }: Medic): void {
  const { path, car, step } = ext;
  const { root } = h.loco;
  chestOf(patient, at);
  while (ext.wp < path.length) {
    const [x, z, y = 0] = path[ext.wp];
    spot.set(x, y, z).applyMatrix4(car.mat);
    if (flat(spot.x - root.x, spot.z - root.z) > PASSED) break;
    ext.wp++;
  }
  const there = ext.wp === path.length;
  job.at = there || step === 'drag'; // who leans over a body doesn't lose its balance
  if (!there) {
    spot
      .sub(root)
      .setY(0)
      .setLength(step === 'drag' ? DRAGS : WALKS);
    h.want.copy(spot);
  }
  if (step === 'drag') {
    h.face = Math.atan2(-h.want.x, -h.want.z); // backwards
    h.faceLock = true;
  } else if (there) faceTo(h, at);
  if (job.at || step !== 'enter') reach(h, job.act);
}
