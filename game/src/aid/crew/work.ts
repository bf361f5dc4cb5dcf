// work.ts: how paramedics move: to the patient, down on their knees with their hands where they work, and off again.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import { REACH } from '../../body/motion/limb-ik';
import type { Locomotion } from '../../body/motion/locomotion';
import { P } from '../../body/skeleton/particles';
import { clamp, clamp01, flat } from '../../core/maths';
import { wayRound, workingSpot } from './places';
import type { EmsTeam, Medic, MedicAction } from './records';

const spot = new Vector3();
const via = new Vector3();
const at = new Vector3();
const across = new Vector3();
const UP = new Vector3(0, 1, 0);

const THERE = 0.2; // m from the spot: nearer, and hands reach
const STAYS = 0.35; // m: who kneels doesn't get up for every bit that the patient moves

/** Every frame in which the medic is on its feet. */
export function driveMedic(team: EmsTeam, medic: Medic): void {
  const { h, job } = medic;
  const { brain } = h;
  brain.fear = 0;
  brain.knowsThreat = false;
  const settled = job.at;
  job.at = false;
  if (team.phase === 'carry') carry(team, medic);
  else if (team.phase === 'leave') walk(h, team.exit, 1.4, 1);
  else if (h.game.creatures.includes(team.patient)) attend(team, medic, settled);
}

/** Returns whether it is there, and then stands. */
function walk(h: Human, to: Vector3, speed: number, arrive: number): boolean {
  const there = h.brain._steer(to, speed, arrive);
  if (there) h.want.set(0, 0, 0);
  return there;
}

function attend(team: EmsTeam, medic: Medic, settled: boolean): void {
  const { h, job } = medic;
  const { root } = h.loco;
  workingSpot(team, medic, spot);
  const d = flat(spot.x - root.x, spot.z - root.z);
  job.at = d < (settled ? STAYS : THERE);
  if (!job.at) {
    walk(h, wayRound(team.patient, root, spot, via), d > 3 ? 2.8 : 1.1, 0.15);
    return;
  }
  h.want.set(0, 0, 0);
  const { act } = job;
  const { rag, def } = team.patient;
  at.fromArray(rag.x, 3 * def.CHEST);
  if (act?.point && act.name !== 'stow') at.copy(act.point);
  h.face = Math.atan2(at.x - root.x, at.z - root.z);
  look(h, at);
  if (act?.name === 'photo') photograph(h);
  else stoop(h, act, at);
}

function look({ loco }: Human, point: Vector3): void {
  loco.look.copy(point);
  loco.lookActive = true;
}

function photograph(h: Human): void {
  const { loco } = h;
  const a = h.face ?? loco.heading;
  loco.armMode[1] = 'clutch';
  loco.armTarget[1].set(
    loco.root.x + 0.38 * Math.sin(a),
    loco.root.y + 1.42,
    loco.root.z + 0.38 * Math.cos(a),
  );
  loco.armNormal[1].set(-Math.sin(a), 0, -Math.cos(a));
}

/** As low as the hands must go: on the knees for who lies, upright for who stands. */
function stoop({ loco }: Human, act: MedicAction | null, point: Vector3): void {
  const low = clamp01((1.05 - (point.y - loco.root.y)) / 0.6);
  loco.crouch = act?.name === 'stow' ? 0.25 : low;
  loco.leanF = 0.08 + 0.17 * loco.crouch;
  if (!act?.point) return;
  loco.leanF = leanTo(loco, act.point, act.oneHand ? 1 : 0);
  for (const s of [0, 1] as const) {
    if (act.oneHand && s === 0) continue;
    loco.armMode[s] = 'clutch';
    loco.armTarget[s].copy(act.point).addScaledVector(act.normal, -0.05 * act.depth + (s === 1 ? 0.01 : 0));
    loco.armNormal[s].copy(act.normal);
  }
}

const LEANS = 0.85; // rad at most
const ARM = 0.95 * REACH; // m: never quite straight
const shoulder = new Vector3();

/** As far forward as it takes for the shoulder to come within an arm's length of the work. */
function leanTo({ out, leanF, leanFS }: Locomotion, point: Vector3, first: 0 | 1): number {
  let short = 0;
  for (let s = first; s < 2; s++) {
    short = Math.max(short, shoulder.fromArray(out, 3 * (P.SHO_L + s)).distanceTo(point) - ARM);
  }
  return clamp(leanFS + 2 * short, leanF, LEANS);
}

const BEHIND = 1.8; // m
const HALF = 0.8; // m from the bag's middle to where it is gripped

function carry(team: EmsTeam, { h, job }: Medic): void {
  const [first] = team.medics;
  if (job.role === 0) walk(h, team.exit, 1.1, 1);
  else {
    const { root, heading } = first.h.loco;
    spot.set(root.x - BEHIND * Math.sin(heading), 0, root.z - BEHIND * Math.cos(heading));
    const d = flat(spot.x - h.loco.root.x, spot.z - h.loco.root.z);
    if (walk(h, spot, d > 0.6 ? 1.4 : 0.9, 0.2)) h.face = heading;
  }
  if (team.bag) grip(team.bag.position, h);
}

function grip(bag: Vector3, { loco }: Human): void {
  across.subVectors(loco.root, bag).setY(0).normalize();
  at.copy(bag).addScaledVector(across, HALF);
  across.set(across.z, 0, -across.x);
  if (across.x * Math.cos(loco.heading) - across.z * Math.sin(loco.heading) < 0) across.negate(); // to its left
  for (const s of [0, 1] as const) {
    loco.armMode[s] = 'clutch';
    loco.armTarget[s].copy(at).addScaledVector(across, s === 0 ? 0.22 : -0.22);
    loco.armNormal[s].copy(UP);
  }
}
