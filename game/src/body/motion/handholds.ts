// handholds.ts: a falling person reaches for the wall top, rail or table edge beside the shoulder and hangs on to it
// for a moment.

import { Vector3 } from 'three';
import { G } from '../../core/gravity';
import { uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Human } from '../human/human';
import type { Ragdoll } from '../ragdoll/ragdoll';
import { LONG, P } from '../skeleton/particles';
import type { ReflexState } from './fall-reflexes';

/** The hold of one hand. */
export interface ReflexGrab {
  readonly x: number; // m, where the wrist goes
  readonly y: number;
  readonly z: number;
  readonly nx: number; // horizontal normal of the wall, toward the person
  readonly nz: number;
  readonly max: number; // s, longest hold
  held: boolean; // the wrist has arrived
  t: number; // s held
}

export const isHeld = (grab: ReflexGrab | false | null): grab is ReflexGrab => (grab ? grab.held : false);

const SEARCH = 0.1; // s from one look for holds to the next
const REACH = 0.75; // m, from the shoulder to the wall
const IN_TIME = 1.5; // s of the fall in which a hand must have arrived

const shoulder = new Vector3();
const wrist = new Vector3();
const hold = new Vector3();
const normal = new Vector3();
const point = new Vector3();

/** Looks for holds, and moves the targets of the hands that have one. */
export function reachForHolds(h: Human, eu: ReflexState, dt: number): void {
  const { grab } = eu;
  eu.scanT -= dt;
  for (let s = 0; s < 2; s++) {
    if (!canHold(h, s)) {
      grab[s] = null;
      continue;
    }
    shoulder.fromArray(h.rag.x, 3 * (P.SHO_L + s));
    if (grab[s] === null && eu.scanT <= 0) grab[s] = findHold(h);
    const found = grab[s];
    if (!found) continue;
    aimHand(h.rag.T, s, found);
    if (follow(h.rag.x, s, found, eu.t, dt)) tighten(h, eu);
    else grab[s] = false;
  }
  if (eu.scanT <= 0) eu.scanT = SEARCH;
}

/** The same once the body lies: nothing new is looked for. True while a hand still holds on. */
export function holdOn(h: Human, eu: ReflexState, dt: number): boolean {
  const { grab } = eu;
  if (!grab[0] && !grab[1]) return false;
  eu.scanT = 1;
  reachForHolds(h, eu, dt);
  return !!(grab[0] || grab[1]);
}

function canHold(h: Human, s: number): boolean {
  const { caps, rag } = h;
  const able = caps.arm[s] >= 0.4 && caps.hand[s] >= 0.3;
  return able && !rag.fractured[LONG.HUMERUS_L + s] && !rag.fractured[LONG.FOREARM_L + s] && !hangsBy(h, s);
}

/** The hand has caught a ledge or a car. */
export const hangsBy = ({ grip }: Human, s: number): boolean =>
  !!grip?.hands.some(({ i }) => i === P.HAND_L + s);

/** The nearest wall beside the shoulder: over its top when that is low enough, else flat on its face. */
function findHold({ world }: Human): ReflexGrab | null {
  const { x, y, z } = shoulder;
  const floor = world.groundAt(x, z, y);
  const lowest = Math.max(y - 0.7, (Number.isFinite(floor) ? floor : 0) + 0.35);
  if (world.nearestWall(x, y, z, REACH, lowest, hold, normal) >= REACH) return null;
  const { lastTop: top } = world;
  if (top >= y + 0.4) return null;
  const edge = top < y + 0.15;
  const off = edge ? -0.05 : 0.03; // m, in over the top or off the face
  return {
    x: hold.x + off * normal.x,
    y: edge ? top + 0.02 : Math.min(y, top - 0.1),
    z: hold.z + off * normal.z,
    nx: normal.x,
    nz: normal.z,
    max: uniform(0.5, 1.2),
    held: false,
    t: 0,
  };
}

function aimHand(T: Float32Array, s: number, { x, y, z, nx, nz, held }: ReflexGrab): void {
  hold.set(x, y, z).toArray(T, 3 * (P.WRI_L + s));
  point.set(x - 0.08 * nx, held ? y - 0.02 : y, z - 0.08 * nz).toArray(T, 3 * (P.HAND_L + s));
  point.lerpVectors(shoulder, hold, 0.5);
  point.set(point.x + 0.05 * nx, point.y - 0.06, point.z + 0.05 * nz).toArray(T, 3 * (P.ELB_L + s));
}

/** False when the hand lets go: torn away, out of reach, tired or too late. */
function follow(x: Float32Array, s: number, grab: ReflexGrab, fallT: number, dt: number): boolean {
  point.set(grab.x, grab.y, grab.z);
  const fingers = wrist.fromArray(x, 3 * (P.HAND_L + s)).distanceTo(point);
  const far = wrist.fromArray(x, 3 * (P.WRI_L + s)).distanceTo(point);
  // Fingers hook over an edge before the wrist gets there: without them, hands hold on in 15 falls instead of 40.
  if (Math.min(far, fingers) < 0.12) grab.held = true;
  if (!grab.held) return far <= 0.9 && fallT <= IN_TIME;
  grab.t += dt;
  return far <= 0.28 && grab.t <= grab.max;
}

function tighten(h: Human, { least }: ReflexState): void {
  if (!h._euK) {
    least.leg = 0.16;
    least.neck = 0.45;
    least.trunk = 0.2;
    h._euK = least;
  }
  least.arm = 0.75;
}

// ---- the pull

const SPRING = 4200; // N/m
const DAMPER = 260; // N s/m
const STRONGEST = 380; // N, half the body's weight: it can hang and swing from one hand

/** Holds the wrist at its place for one physics substep. `able`: 0..1, of the hand. */
export function pullHand(rag: Ragdoll, s: number, { x, y, z }: ReflexGrab, able: number): void {
  const i = P.WRI_L + s;
  if (rag.detached[i]) return;
  wrist.fromArray(rag.x, 3 * i);
  const speed = point
    .fromArray(rag.px, 3 * i)
    .sub(wrist)
    .multiplyScalar(-S.sim.physicsHz);
  const force = hold.set(x, y, z).sub(wrist).multiplyScalar(SPRING).addScaledVector(speed, -DAMPER);
  force.y += rag.def.MASS[i] * G;
  force.clampLength(0, STRONGEST * able);
  rag.force(i, force.x, force.y, force.z);
}
