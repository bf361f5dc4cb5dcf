// ground.ts: people who lie: whether they stay down, get up or crawl away; and people whom somebody pins to the spot.

import { Vector3 } from 'three';
import { clamp01, flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import { floorAt } from '../../world/floor';
import { heldDown } from '../biting/attack';
import type { Human } from '../human/human';
import { isAdrift } from '../ragdoll/rest';
import { LONG, P } from '../skeleton/particles';
import type { Brain } from './brain';
import { stepsLead } from './edges';
import { lookAt, watchThreat } from './looking';
import { fearOfPain } from './senses';

const way = new Vector3();
const normal = new Vector3();

// ---- what the body is able to do

const PRESSURE = 50; // mmHg, below which it would faint on the way up

export function canStand({ h }: Brain): boolean {
  const { caps, phys } = h;
  const awake = caps.trunk > 0.45 && phys.conscious > 0.62 && phys.vf > 0.6 && phys.map > PRESSURE;
  return awake && (Math.min(caps.legSup[0], caps.legSup[1]) > 0.5 || risesOnOneLeg(h));
}

/** With strong arms and the other leg whole; not with a broken thigh, a stump or a broken pelvis. */
function risesOnOneLeg({ caps, phys, rag }: Human): boolean {
  const bad = caps.legSup[0] < caps.legSup[1] ? 0 : 1;
  if (caps.legSup[1 - bad] <= 0.8 || armsOf(caps) <= 1.1 || !phys.pelvisIntact) return false;
  return (
    !rag.fractured[LONG.FEMUR_L + bad] && !rag.severed[LONG.FEMUR_L + bad] && !rag.severed[LONG.TIBIA_L + bad]
  );
}

export function canCrawl({ h }: Brain): boolean {
  return armsOf(h.caps) > 0.6 && h.caps.trunk > 0.3 && h.phys.conscious > 0.55;
}

const armsOf = ({ arm }: Human['caps']): number => arm[0] + arm[1];

const STILL = 1.2; // m/s

/** Whether it still slides or tumbles from the fall. */
export function sliding({ h }: Brain): boolean {
  return speedOf(h, P.PELVIS) > STILL || speedOf(h, P.CHEST) > STILL;
}

function speedOf({ rag }: Human, i: number): number {
  const { x, px } = rag;
  const o = 3 * i;
  const across = flat(x[o] - px[o], x[o + 2] - px[o + 2]);
  return flat(across, x[o + 1] - px[o + 1]) * S.sim.physicsHz;
}

/** Pushes itself along on the back. */
function canScoot({ caps, phys, rag, def }: Human): boolean {
  const onBack = rag.frames[16 * def.CHEST_BONE + 9] > 0.45;
  const { fractured } = rag;
  let push = 0;
  for (let s = 0; s < 2; s++) {
    if (!fractured[LONG.FEMUR_L + s] && !fractured[LONG.TIBIA_L + s]) push = Math.max(push, caps.legMot[s]);
  }
  return onBack && push > 0.45 && armsOf(caps) > 0.5 && caps.trunk > 0.4 && phys.conscious > 0.6;
}

// ---- fallen

const TRIES = 4;
const SCOOTS = 9; // m to the threat, within which it keeps its eyes on it

/** Somebody kneels on it, or has a gun on it there. */
export const keptDown = ({ holdDown = 0, time }: Human): boolean => holdDown > time;

export function fallen(b: Brain, _dt: number): void {
  const { h } = b;
  if (keptDown(h)) {
    watchThreat(b, 1.4);
    return;
  }
  if (S.body.euphoria && h.eu && h.eu.stun > 0) return; // by a hard landing
  const wait = waitBeforeRising(b);
  if (h.phys.conscious > 0.6) watchThreat(b, 1.4);
  if (h.stateT < wait || hasToLie(b)) return;
  if (b.attempts < TRIES && (b.canStand() || climbsOut(b))) {
    h.setState('getup');
    b.lag = 0;
    return;
  }
  if (!b.knowsThreat || !isDriven(b, FRESH) || h.pinned || h.noFlee) return;
  if (canScoot(h) && threatAt(b) < SCOOTS) h.crawlStyle = 'scoot';
  else if (b.canCrawl()) h.crawlStyle = 'prone';
  else return;
  h.setState('crawl');
}

const CALM = 0.2;
const FRESH = 0.25; // over what pain alone keeps up,
const WORN_OFF = 0.03; // so that nobody sets off again whenever it throbs or he retches

/** By fear of something. Pain alone, which leaves nobody calm, makes nobody crawl for minutes. */
const isDriven = ({ h, fear }: Brain, more: number): boolean =>
  fear >= CALM && fear > fearOfPain(h.phys) + more;

/** Out of a car's seat one also gets on one's arms. */
const climbsOut = (b: Brain): boolean => !!b.h.ride?.car.spec.car && b.canCrawl();

/** s. Who is hunted tries at once; pain and failures teach patience. */
function waitBeforeRising(b: Brain): number {
  const { h, attempts, fear, knowsThreat } = b;
  if (h.getupWait !== undefined) return h.getupWait;
  const haste = knowsThreat && fear > 0.5 ? 0.4 : fear > 0.8 ? 0.7 : 1;
  const pain = 1 + 0.15 * h.phys.perceivedPain;
  return (1.4 + 1.8 * attempts + recovers(b)) * haste * pain;
}

/** s more that somebody takes after this fall, or all would rise together. Fire or a car that comes gets them up at once. */
function recovers(b: Brain): number {
  if (b.h.burning || b.dangerT > 0) return 0;
  if (b.shaken < 0) b.shaken = uniform(0, 1.5);
  return b.shaken;
}

const COUGHS_UP = 25; // ml of water, and s that it takes at most
const BLAST = 6; // m, within which lying is safer

function hasToLie(b: Brain): boolean {
  const { h } = b;
  if (h.grabbed || h.grip || heldDown(h)) return true;
  if (h.tazed > 0.02 || (h.tz?.hold ?? 0) > 0) return true;
  if (h.phys.lungWater > COUGHS_UP && h.stateT < COUGHS_UP) return true;
  return (b.dangerT > 0 && pelvisTo(h, b.danger) < BLAST) || b._sliding();
}

function pelvisTo({ rag }: Human, p: Vector3): number {
  return flat(rag.x[3 * P.PELVIS] - p.x, rag.x[3 * P.PELVIS + 2] - p.z);
}

const threatAt = (b: Brain): number => pelvisTo(b.h, b.threat);

// ---- getting up

export function getup(b: Brain, dt: number): void {
  const { h } = b;
  const { loco } = h;
  b.shaken = -1;
  const wanted = loco.targetPelvisY;
  const lags = wanted > 0.28 && h.pelvis.y - loco.root.y < 0.55 * wanted;
  b.lag = lags ? b.lag + dt : Math.max(0, b.lag - dt);
  const late = loco.seqStage === 'halfKneel' || loco.seqStage === 'stand';
  const drifts = isAdrift(h.rag);
  if (drifts || b.lag > 0.5 || (late && h.support < 0.3) || h.grabbed || heldDown(h)) {
    if (!drifts) b.attempts++;
    h.setState('fallen');
    return;
  }
  watchThreat(b, 1.4);
  if (loco.seqDone) isUp(b);
}

function isUp(b: Brain): void {
  b.attempts = 0;
  b.slumpTried = false;
  b.rushT = b.rush > 0.4 ? 0.6 + 0.6 * b.rush : 0;
  b.rush = b.repath = 0;
  b.h.setState(b.knowsThreat && b.fear > 0.35 ? 'flee' : 'calm');
}

// ---- crawling. The wish is only a direction: the body sets the pace

const ARRIVED = 0.2; // m
const RISES = 0.6; // chance per s, once the legs bear it again

export function crawl(b: Brain, dt: number): void {
  const { h } = b;
  const { caps, loco, phys, want } = h;
  const scoots = h.crawlStyle === 'scoot';
  const can = (scoots || armsOf(caps) >= 0.45) && phys.conscious >= 0.5;
  if (!can || h.grabbed || keptDown(h)) {
    h.setState('fallen');
    return;
  }
  if (loco.mode === 'seq') return; // turns onto its front
  if (h._aidHold !== undefined && h.time - h._aidHold < 0.3) return; // lies still for who helps
  if (h.crawlTo && !scoots) {
    way.subVectors(h.crawlTo, loco.root).setY(0);
    if (way.length() > ARRIVED) want.copy(way).normalize();
    lookAt(b, h.crawlTo.x, 0.6, h.crawlTo.z);
    return;
  }
  if (!scoots && !isDriven(b, WORN_OFF)) {
    if (h.stateT > 6 && chance(0.2 * dt)) h.setState('fallen');
    return;
  }
  awayAlongWalls(b, want);
  if (scoots || looksBack(b, dt)) lookAt(b, b.threat.x, 1.2, b.threat.z);
  if (scoots && h.stateT > 4 && threatAt(b) > 11) {
    h.crawlStyle = 'prone';
    h.setState('fallen');
  } else if (h.stateT > 5 && chance(RISES * dt) && mayRise(h)) {
    h.setState('getup');
    b.lag = 0;
  }
}

const mayRise = ({ caps, phys }: Human): boolean =>
  caps.legSup[0] > 0.55 && caps.legSup[1] > 0.55 && phys.conscious > 0.7 && caps.trunk > 0.5;

function looksBack(b: Brain, dt: number): boolean {
  b.lookT -= dt;
  if (b.lookT < 0) b.lookT = uniform(3, 7);
  return b.lookT < 0.9;
}

const FEELS = 1.1; // m
const LOW = 0.2; // m, height of the ray

/** No wish in a corner or before an edge: there it lies still. */
function awayAlongWalls({ h, threat }: Brain, out: Vector3): void {
  const { root, heading } = h.loco;
  out.subVectors(root, threat).setY(0);
  if (out.length() < 0.01) out.set(Math.sin(heading), 0, Math.cos(heading));
  out.normalize();
  let open = !meetsWall(h, out);
  if (!open) {
    const side = out.z * normal.x - out.x * normal.z >= 0 ? 1 : -1;
    out.set(-side * normal.z, 0, side * normal.x);
    open = !meetsWall(h, out);
  }
  open &&= stepsLead(h.world, root, root.x + FEELS * out.x, root.z + FEELS * out.z);
  if (!open) out.set(0, 0, 0);
}

/** Then `normal` is that of the wall. */
function meetsWall({ world, loco: { root } }: Human, { x, z }: Vector3): boolean {
  const low = floorAt(world, root.x, root.z) + LOW;
  return world.raycast(root.x, low, root.z, x, 0, z, FEELS, normal) < FEELS;
}

// ---- pinned to the spot

export function pinned(b: Brain, dt: number): void {
  const { h, fear } = b;
  const aimed = b._aimed(10);
  if (aimed && b._canSurrender('calm')) {
    h.setState('surrender');
    b.notAimedT = 0;
  }
  if (h.state === 'surrender') {
    h.loco.armMode[0] = h.loco.armMode[1] = 'surrender';
    lookAt(b, b.threat.x, 1.55, b.threat.z);
    b.notAimedT = aimed ? 0 : b.notAimedT + dt;
    if (b.notAimedT > 1.2) h.setState(fear > 0.4 ? 'flee' : 'calm');
  } else if (fear > 0.4 && h.phys.conscious > 0.5) {
    h.setState('flee');
    strain(b, dt);
  } else {
    if (h.state !== 'calm' && h.state !== 'alert') h.setState('calm');
    b._idleGaze(dt, h.loco.root);
    if (fear > 0.15) watchThreat(b, 1.5);
  }
}

/** Pulls away from the threat in bouts of about two seconds. */
function strain(b: Brain, dt: number): void {
  const { h, threat } = b;
  const { loco, rag } = h;
  b.struggleT += dt;
  const t = b.struggleT;
  const on = Math.sin(1.7 * t) > -0.3 && b.stamina > 0.08;
  b.stamina = clamp01(b.stamina + (on ? -0.02 : 0.03) * dt);
  const toX = threat.x - rag.x[3 * P.PELVIS];
  const toZ = threat.z - rag.x[3 * P.PELVIS + 2];
  if (on) {
    const ahead = (toX * Math.sin(loco.heading) + toZ * Math.cos(loco.heading)) / (flat(toX, toZ) || 1);
    loco.armMode[0] = loco.armMode[1] = 'struggle';
    loco.panic = 0.7;
    loco.leanF = -0.08 * ahead;
    loco.leanS = 0.15 * Math.sin(5.3 * t);
  }
  h.face = Math.atan2(toX, toZ) + 0.8 * Math.sin(0.9 * t);
  lookAt(b, threat.x, 1.4, threat.z);
}
