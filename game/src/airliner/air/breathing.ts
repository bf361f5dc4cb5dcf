// breathing.ts: how people bear thin air, and what they do about it.

import { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { headOf } from '../../body/creature/points';
import type { Human } from '../../body/human/human';
import { isPerson } from '../../body/human/person';
import { clamp } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { filter, hiss, level, wire } from '../../fx/audio/graph';
import type { Airbus } from '../airliner';
import { walkTo } from '../people/seats';
import type { Mask, Symptoms } from '../records';
import { hangsDown, nearestMask } from './masks';

/**
 * From 70 kPa up the share is 1, at 47.5 it is (47.5 - 25) / 45 = 0.5, and from 30.4 down it stays
 * at 0.12.
 */
const AIR = { none: 25, enough: 45, least: 0.12 }; // kPa, kPa above it, and the share that is always left
const REACH = { pilot: 1.5, others: 1.3 }; // m from the head
const TRIES_AGAIN = 2; // s
const ABLE = 0.55; // conscious enough to reach for one
const SHORT = { of: 88, by: 30, sick: 80 }; // %, oxygen in the blood at which somebody grows dizzy, and vomits
const HEARD = 4; // m
const ANY_SEAT = 30; // m

/**
 * Scratch vectors shared by everybody: what they hold lasts only until the next person is worked
 * out.
 */
const mouth = new Vector3();
const head = new Vector3();

/** Once a frame of dt s of world time. */
export function people(a: Airbus, dt: number): void {
  const air = clamp((a.cab.P - AIR.none) / AIR.enough, AIR.least, 1);
  for (const c of a.game.creatures) {
    breathe(c, air);
    c._abDizzy = dizziness(c);
    if (!isPerson(c)) continue;
    // Pilots go by `cabHighT`, others by `masksT` and only once the masks are out. Until then -1
    // stays below any delay of zero or more; who has no delay set never passes infinity.
    const waited = c.pilot ? a.cabHighT : a.masks ? a.masksT : -1;
    if (waited > (c._abReact ?? Number.POSITIVE_INFINITY) && needsMask(c)) a._npcMask(c);
    if (c._abDizzy > 0 && c._abSym) suffer(a, c, c._abSym, dt);
  }
}

function breathe(c: Creature, air: number): void {
  const { phys } = c;
  phys.ambO2 = c._abMask ? 1 : air;
  if (c._abMask) {
    c._abOx = true;
    phys.oxygen = 1;
  } else if (c._abOx) {
    // Runs once, when the mask has gone. Without the flag, each frame would wipe oxygen that comes
    // from elsewhere.
    c._abOx = false;
    phys.oxygen = 0;
  }
}

function dizziness({ phys, _abMask }: Creature): number {
  if (_abMask || phys.dead || phys.spo2 >= SHORT.of || phys.conscious <= 0.25) return 0;
  // At 73 % this gives (88 - 73) / 30 = 0.5. Just below 88 it starts at 0.2, and from 58 down it
  // is 1.
  return clamp((SHORT.of - phys.spo2) / SHORT.by, 0.2, 1);
}

// ---- masks

const needsMask = ({ _abMask, phys }: Human): boolean => !_abMask && !phys.dead && phys.conscious > ABLE;

/** The nearest that hangs free, or another try in a moment. */
export function takeMask(a: Airbus, h: Human): void {
  headOf(h, head);
  const reach = h.pilot ? REACH.pilot : REACH.others;
  const mask = nearestMask(a, head.x, head.z, reach, h.pilot ? isOwn(h.pilot) : hangsDown);
  if (mask) {
    // Both ends of the link are needed: masks.ts moves the mask by `worn`, while breathing goes by
    // `_abMask`.
    mask.worn = h;
    h._abMask = mask;
    return;
  }
  h._abReact = a.masksT + TRIES_AGAIN;
  if (h.crew) a._crewSeat(h);
}

/** Pilots have their own. */
const isOwn =
  (who: number) =>
  ({ quick, pilot }: Mask): boolean =>
    quick && pilot + 1 === who;

/** A free seat has a mask above it. */
export function crewSeat(a: Airbus, h: Human): void {
  const { state, loco, phys, grabbed, cuffed, pinned } = h;
  if (state === 'tochair' || state === 'sitchair' || loco.mode !== 'stand') return;
  // Walking to a seat asks for a clearer head than reaching for a mask, 0.7 against 0.55.
  if (phys.conscious < 0.7 || grabbed || cuffed || pinned) return;
  const seat = a._freeSeat(h, h.pelvis.x, h.pelvis.z, ANY_SEAT);
  if (!seat) return;
  h.stayPut = false;
  h.noFlee = h.duty = true;
  h._abHome = seat;
  walkTo(h, seat);
}

// ---- thin air

function suffer(a: Airbus, h: Human, sym: Symptoms, dt: number): void {
  const { def, rag, brain } = h;
  // The chance is per second: at 60 frames/s it is 0.0025 a frame. `done` lets it happen only
  // once.
  if (sym.vomit && !sym.done && h.phys.spo2 < SHORT.sick && chance(0.15 * dt)) {
    sym.done = true;
    h.excr._schedule(uniform(0.5, 3.5), false);
  }
  sym.breathT -= dt;
  if (sym.breathT <= 0) {
    sym.breathT = uniform(0.45, 0.7);
    mouth.fromArray(rag.x, 3 * def.MOUTH);
    if (mouth.distanceTo(a.game.camera.position) < HEARD) a._breath(mouth);
  }
  // Usually leaves here, so whatever has to run in each frame belongs above.
  if (!chance(0.6 * dt)) return;
  const { x, z } = h.pelvis;
  brain.gaze.set(x + uniform(-1.5, 1.5), uniform(0.4, 1.4), z + uniform(-1.5, 1.5));
  brain.gazeT = uniform(0.6, 1.5);
}

export function breath({ game: { audio } }: Airbus, p: Vector3): void {
  const { ctx } = audio;
  const chain = ctx && audio._chain({ pos: p, gain: 0.22, ref: 1, send: 0.05 });
  if (!ctx || !chain) return;
  const { t } = chain;
  const swell = level(ctx, 0);
  // An exponential ramp can neither start from zero nor reach it, hence 0.0001 at both ends.
  swell.gain.setValueAtTime(0.0001, t);
  swell.gain.exponentialRampToValueAtTime(1, t + 0.06);
  swell.gain.exponentialRampToValueAtTime(0.0001, t + 0.28);
  const source = hiss(audio, ctx, t, t + 0.3, { scatter: 0.2 });
  wire(source, filter(ctx, 'bandpass', uniform(900, 1400), 1.2), swell, chain.input);
  // The noise outlasts the swell by 0.02 s, so it stops when already faded, and then gives the
  // chain back.
  source.onended = () => chain.free();
}
