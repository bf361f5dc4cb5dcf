// senses.ts: what a mind takes in and spends in every frame, whatever the body does: sight of the player, fear that
// fades, and the reserve for running.

import { Vector3 } from 'three';
import { clamp01, flat } from '../../core/maths';
import { uniform } from '../../core/random';
import { wallBefore } from '../../world/sight';
import type { Creature } from '../creature/creature';
import { chestOf, headOf } from '../creature/points';
import type { Physiology } from '../health/physiology';
import type { Brain } from './brain';
import { threatEye } from './looking';
import { WATER } from './tables';

const LOOK_EVERY = 0.2; // s
const THREAT_EVERY = 0.3; // s
const SIGHT = 60; // m by day
const FIELD = 1.75; // rad, half the field of view
const GAZE = 1.22; // rad, within which somebody notices a gun that points at it
const TOUCHES = 0.3; // m: what a look meets so near to its goal belongs to the goal

const from = new Vector3();
const way = new Vector3();

// ---- the player

/** It looks for the player once somebody asks: in peace nobody does. */
export function tickSight(b: Brain, dt: number): void {
  b._seeT -= dt;
  if (b._seeT > 0) return;
  b._seeT = LOOK_EVERY;
  const { eyeL, eyeR } = b.h.phys;
  b.blind = eyeL + eyeR < 0.3;
  b._looked = false;
}

export function lookForPlayer(b: Brain): void {
  b._looked = true;
  const { phys, rag, def, game } = b.h;
  headOf(b.h, from);
  way.copy(game.player.eyePos).sub(from);
  const d = way.length() || 1;
  way.divideScalar(d);
  const ahead = 16 * def.HEAD_BONE + 8;
  const cos = rag.frames[ahead] * way.x + rag.frames[ahead + 1] * way.y + rag.frames[ahead + 2] * way.z;
  b._playerAng = Math.acos(Math.max(-1, Math.min(1, cos)));
  b._seesPlayer =
    phys.conscious > 0.5 &&
    b.blindT <= 0 &&
    d < (game.flashlight?.sightRange() ?? SIGHT) &&
    b._playerAng < FIELD &&
    inSight(b.h, way) &&
    clearTo(b, d - TOUCHES);
}

function clearTo(b: Brain, d: number): boolean {
  const { x, y, z } = from;
  if (wallBefore(b.h.world, from, way, d)) return false;
  return !b._doorBetween(x, y, z, way.x, way.y, way.z, d);
}

/** Whether injured eyes still see along a unit direction from the head: each covers its own side. */
export function inSight({ phys, rag, def }: Creature, dir: Vector3): boolean {
  const { eyeL, eyeR } = phys;
  if (eyeL >= 1 && eyeR >= 1) return true;
  if (eyeL + eyeR < 0.3) return false;
  const { frames } = rag;
  const o = 16 * def.HEAD_BONE;
  const left = frames[o] * dir.x + frames[o + 1] * dir.y + frames[o + 2] * dir.z;
  const ahead = frames[o + 8] * dir.x + frames[o + 9] * dir.y + frames[o + 10] * dir.z;
  return Math.acos(Math.max(-1, Math.min(1, ahead))) < 0.5 + 1.25 * (left > 0 ? eyeL : eyeR);
}

const doorFrom = new Vector3();
const doorWay = new Vector3();

export function doorBetween(
  { h }: Brain,
  x: number,
  y: number,
  z: number,
  dx: number,
  dy: number,
  dz: number,
  d: number,
): boolean {
  const { doors } = h.game;
  if (!doors?.list.length) return false;
  return doors.occludes(doorFrom.set(x, y, z), doorWay.set(dx, dy, dz), d);
}

// ---- fear

export function tickFear(b: Brain, dt: number): void {
  lookAtThreat(b, dt);
  b._tickSight(dt);
  b._tickFaceOff(dt);
  if (feelsAim(b)) b.fear = Math.min(1.2, b.fear + 0.15 * dt);
  const { phys } = b.h;
  const watched = b.seesThreat && b.threatDist < 15;
  b.fear = Math.max(fearOfPain(phys), b.fear * Math.exp(-dt / (watched ? 22 : 9)));
  b.habit *= Math.exp(-dt / 90);
  b.calmT = b.fear < 0.15 ? b.calmT + dt : 0;
  if (b.wary > 0) b.wary -= dt;
  phys.fear = b.fear;
}

/** Pain and loss of blood leave nobody calm. */
export const fearOfPain = ({ perceivedPain, vf }: Physiology): number =>
  Math.min(0.55, 0.22 * perceivedPain + 0.8 * (1 - vf));

function feelsAim(b: Brain): boolean {
  const { player } = b.h.game;
  return player.aimTarget === b.h && player.ads && b.seesPlayer && b.playerAng < GAZE && b.threatDist < 12;
}

function lookAtThreat(b: Brain, dt: number): void {
  b._losT -= dt;
  if (b._losT > 0 || !b.knowsThreat) return;
  b._losT = THREAT_EVERY;
  threatEye(b, from);
  chestOf(b.h, way).sub(from);
  b.threatDist = flat(way.x, way.z);
  const d = way.length() || 1;
  way.divideScalar(d);
  const reach = d - TOUCHES;
  b.seesThreat = !wallBefore(b.h.world, from, way, reach);
}

/** Nobody stands square to what it fears: the body turns a little aside, now more, now less. */
export function tickFaceOff(b: Brain, dt: number): void {
  b._faceOffT -= dt;
  if (b._faceOffT <= 0) {
    b._faceOffT = uniform(2, 6);
    b._faceOffTo = uniform(-0.45, 0.45);
  }
  b.faceOff += (b._faceOffTo - b.faceOff) * Math.min(1, 0.8 * dt);
}

// ---- stamina

export function tickStamina(b: Brain, dt: number): void {
  if (WATER.has(b.h.state)) return; // swimming has an account of its own
  b.stamina = clamp01(b.stamina + staminaRate(b) * dt);
  b.breath += (1 - b.stamina - b.breath) * Math.min(1, 0.8 * dt);
}

/** 1/s. A fresh and fit person sprints for 18 s. */
function staminaRate({ h, fitness }: Brain): number {
  const { loco, phys, organs, state } = h;
  if (state === 'burning') return -0.05;
  const injured = 1 + 4 * (1 - phys.vf) + 0.3 * phys.perceivedPain + 3.5 * organs.dysp;
  if (loco.mode !== 'stand') return state === 'crawl' ? -0.03 * injured : 0.05;
  const speed = flat(loco.vel.x, loco.vel.z);
  if (speed > 3.2) return (-0.055 * injured) / fitness;
  if (speed > 2) return (-0.018 * injured) / fitness;
  if (speed > 0.3) return 0.03;
  return state === 'recover' ? 0.11 : 0.07;
}
