// work.ts: how paramedics move: to the patient, down on their knees with their hands where they work, and off again.

import { Vector3 } from 'three';
import { chestOf } from '../../body/creature/points';
import { layHand, leanTo } from '../../body/human/handwork';
import type { Human } from '../../body/human/human';
import { wayRound } from '../../body/mind/beside-body';
import { clamp, clamp01, flat } from '../../core/maths';
import { extDrive } from '../rescue/drive';
import { makesWay } from './make-way';
import { faceTo, look, walk } from './moves';
import { isCutOff } from './reach';
import type { EmsTeam, Medic } from './records';
import { workingSpot } from './spots';

const spot = new Vector3();
const via = new Vector3();
const at = new Vector3();
const across = new Vector3();
const hand = new Vector3();
const UP = new Vector3(0, 1, 0);

const THERE = 0.2; // m from the spot: nearer, and hands reach
const STAYS = 0.35; // m: who kneels doesn't get up for every bit that the patient moves
const BESIDE = 1; // m: who gets no nearer for a while
const TRIES = 7; // s
const STRETCHES = 0.15; // m further each second,
const FARTHEST = 0.6; // up to this, works from there

const GONE = 0.5; // m from the exit

/** Every frame in which the medic is on its feet. */
export function driveMedic(team: EmsTeam, medic: Medic, dt: number): void {
  const { h, job } = medic;
  const { brain } = h;
  brain.fear = 0;
  brain.knowsThreat = false;
  const settled = job.at;
  job.at = false;
  job.driven = true;
  if (makesWay(h, settled)) kneel(medic, 0, dt);
  else if (team.phase === 'carry' || team.phase === 'leave') {
    job.place.work = null; // and free for others
    if (team.phase === 'carry') carry(team, medic);
    else walk(h, team.exit, 1.4, GONE);
    kneel(medic, 0, dt);
  } else if (!h.game.creatures.includes(team.patient)) return;
  else if (team.ext && !team.ext.done) extDrive(team, team.ext, medic, settled, dt);
  else if (isCutOff(team.patient)) watch(team, medic, dt);
  else attend(team, medic, settled, dt);
}

/** From where they are: he may still get out, or be brought. */
function watch({ patient }: EmsTeam, medic: Medic, dt: number): void {
  const { h } = medic;
  kneel(medic, 0, dt);
  chestOf(patient, at);
  faceTo(h, at);
  look(h, at);
}

function attend(team: EmsTeam, medic: Medic, settled: boolean, dt: number): void {
  const { h, job } = medic;
  const { root } = h.loco;
  workingSpot(team, medic, spot);
  const d = flat(spot.x - root.x, spot.z - root.z);
  job.lateT = d > THERE && d < BESIDE ? job.lateT + dt : 0;
  const stretch = Math.min(FARTHEST, STRETCHES * (job.lateT - TRIES));
  job.at = d < Math.max(settled ? STAYS : THERE, stretch);
  if (!job.at) {
    job.detour.begin(spot, h.time);
    walk(h, wayRound(team.patient, root, spot, via, job.detour), d > 3 ? 2.8 : 1.1, 0.15);
    kneel(medic, 0, dt);
    return;
  }
  h.want.set(0, 0, 0);
  const { act } = job;
  chestOf(team.patient, at);
  if (act?.point && act.name !== 'stow') at.copy(act.point);
  faceTo(h, at);
  look(h, at);
  if (act?.name === 'photo') {
    kneel(medic, 0, dt);
    photograph(h);
  } else stoop(medic, at, dt);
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

const KNEELS = 1.6; // 1/s: who drops onto the knees hurts them
const RISES = 2.2; // 1/s

function kneel({ h: { loco }, job }: Medic, low: number, dt: number): void {
  job.low += clamp(low - job.low, -RISES * dt, KNEELS * dt);
  loco.crouch = job.low;
}

/** As low as the hands must go: on the knees for who lies, upright for who stands. */
function stoop(medic: Medic, point: Vector3, dt: number): void {
  const { h } = medic;
  const { act } = medic.job;
  const { loco } = h;
  const low = clamp01((1.05 - (point.y - loco.root.y)) / 0.6);
  kneel(medic, act?.name === 'stow' ? 0.25 : low, dt);
  loco.leanF = 0.08 + 0.17 * loco.crouch;
  if (!act?.point) return;
  loco.leanF = leanTo(loco, act.point, act.oneHand ? 1 : 0);
  for (const s of [0, 1] as const) {
    if (act.oneHand && s === 0) continue;
    hand.copy(act.point).addScaledVector(act.normal, -0.05 * act.depth + (s === 1 ? 0.01 : 0));
    layHand(h, s, hand, act.normal);
  }
}

const BEHIND = 1.8; // m
const CLOSES_UP = 0.9; // m, once the first stands at the exit: out of the door, too
const HALF = 0.8; // m from the bag's middle to where it is gripped

function carry(team: EmsTeam, medic: Medic): void {
  const { h } = medic;
  const [a, b] = team.medics;
  team.first ??= toExit(team, a) < toExit(team, b) ? a : b; // in an aisle they can't change places
  const { first } = team;
  if (medic === first) walk(h, team.exit, 1.1, GONE);
  else {
    const { root, heading } = first.h.loco;
    const behind = toExit(team, first) > GONE ? BEHIND : CLOSES_UP;
    spot.set(root.x - behind * Math.sin(heading), 0, root.z - behind * Math.cos(heading));
    const d = flat(spot.x - h.loco.root.x, spot.z - h.loco.root.z);
    if (walk(h, spot, d > 0.6 ? 1.4 : 0.9, 0.2)) h.face = heading;
  }
  if (team.bag) grip(team.bag.position, h);
}

function grip(bag: Vector3, h: Human): void {
  const { loco } = h;
  across.subVectors(loco.root, bag).setY(0).normalize();
  at.copy(bag).addScaledVector(across, HALF);
  across.set(across.z, 0, -across.x);
  if (across.x * Math.cos(loco.heading) - across.z * Math.sin(loco.heading) < 0) across.negate(); // to its left
  for (const s of [0, 1] as const) {
    layHand(h, s, hand.copy(at).addScaledVector(across, s === 0 ? 0.22 : -0.22), UP);
  }
}

const toExit = ({ exit }: EmsTeam, { h: { loco } }: Medic): number =>
  flat(loco.root.x - exit.x, loco.root.z - exit.z);
