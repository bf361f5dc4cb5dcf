// grips.ts: hands that save their owner. Who drops past a ledge catches it, hangs, tries once to climb up and lets go
// when the grip is spent; who is brushed by a slow car holds on to it, runs along and is dragged.

import { Vector3 } from 'three';
import { clamp01 } from '../../core/maths';
import { S } from '../../core/settings';
import type { Game } from '../../game';
import type { Mover } from '../../world/movers';
import type { Creature } from '../creature/creature';
import type { Human } from '../human/human';
import { isPerson } from '../human/person';
import type { Hold } from '../ragdoll/ragdoll';
import { LONG } from '../skeleton/particles';
import { carTick, grabMover, speedOf } from './car-grips';
import type { GripHand } from './grip-hand';
import { ledgeTick, tryLedge } from './ledges';

export interface GripState {
  readonly hands: GripHand[]; // one or two
  str: number; // 0..1, strength left
  t: number; // s
  climb: number; // s left of the climb; 0: not tried yet, -1: failed
  readonly box: number; // of the world, whose edge is held; -1 for a car
  readonly mover: Mover | null; // body of the car
  stopT: number; // s that the car has nearly stood
  run: boolean; // runs alongside; else it is dragged
}

const PAUSE = 1.5; // s after a grip or a try until the next
const SPENT = 0.06; // strength at which the fingers open
const CAUGHT = 0.12; // m from the anchor: a falling body pulls the hand 10 cm off
const REACH_TIME = 0.45; // s for the first hand
const JOIN_TIME = 1.2; // s for the other: with 0.45 it stops 15 cm short, and nearly everybody hangs by one hand
const TORN = 0.5; // m from the anchor
const FIRMER = 2; // x, under small steps, where nothing but its hands stops a falling body

export class Grips {
  constructor(readonly game: Game) {}

  /** Once per frame, after physics. */
  update(dt: number): void {
    if (dt <= 0) return;
    const { creatures } = this.game;
    for (let n = 0; n < creatures.length; n++) {
      const c = creatures[n];
      if (!isPerson(c)) continue;
      if (c.grip) this.hang(c, c.grip, dt);
      else if (this._canGrab(c)) this._tryLedge(c);
    }
  }

  /** Before each step of the ragdoll: the pull of every hand. */
  pre(c: Creature, _h: number): void {
    const { grip, rag } = c;
    if (!grip) return;
    let holding = 0;
    for (const hand of grip.hands) if (!hand.reach) holding++;
    // The posture alone can't lift a hanging body.
    if (holding > 0 && !grip.run) rag.held = true;
    let reaches = false;
    for (const hand of grip.hands) {
      if (hand.reach && reaches) continue; // one arm after the other
      reaches ||= hand.reach;
      rag.hold.push(this.pull(grip, hand, holding));
    }
  }

  post(_c: Creature, _h: number): void {}

  /** A slow car has run into a person: true when they hold on to it. */
  grabMover(c: Creature, m: Mover): boolean {
    // Who works at a car touches it all the time
    return isPerson(c) && !c.medic && this._canGrab(c) && grabMover(this, c, m);
  }

  release(c: Creature): void {
    const { grip } = c;
    if (!grip) return;
    if (isPerson(c)) c.brain.stamina = Math.min(c.brain.stamina, Math.max(0, grip.str));
    c.grip = null;
    this.rest(c);
    c.rag.wake();
  }

  /** No new grip for a while. */
  rest(c: Creature): void {
    c._gripCD = this.game.simTime + PAUSE;
  }

  // ---- who can

  _canGrab(c: Human): boolean {
    const { phys } = c;
    if (c.grip || phys.dead || phys.cardiacArrest || phys.conscious <= 0.5) return false;
    if (c.grabbed || c.inWater || this.game.simTime < c._gripCD) return false;
    return this._handOk(c, 0) || this._handOk(c, 1);
  }

  _handOk({ def, rag }: Creature, s: number): boolean {
    return (
      !rag.detached[def.HANDS[s][1]] &&
      !rag.fractured[LONG.HUMERUS_L + s] &&
      !rag.fractured[LONG.FOREARM_L + s]
    );
  }

  _strength({ brain, phys }: Human): number {
    const pain = 1 - Math.min(0.5, 0.1 * phys.perceivedPain);
    return clamp01(brain.stamina * Math.min(1, phys.motor) * pain);
  }

  // ---- the two kinds

  _tryLedge(c: Human): void {
    tryLedge(this, c);
  }

  _ledgeTick(c: Human, grip: GripState, dt: number): void {
    ledgeTick(this, c, grip, dt);
  }

  _carTick(c: Human, grip: GripState, mover: Mover, dt: number): void {
    carTick(this, c, grip, mover, dt);
  }

  /** Where a hand holds, in the world. */
  _anchor({ mover }: GripState, { a, local }: GripHand, out: Vector3): Vector3 {
    out.copy(a);
    return local && mover ? out.applyQuaternion(mover.quat).add(mover.pos) : out;
  }

  // ---- while it lasts

  private hang(c: Human, grip: GripState, dt: number): void {
    if (this.helpless(c) || this.spent(c, grip, dt) || !this.keepHands(c, grip, dt)) this.release(c);
    else if (grip.mover) this._carTick(c, grip, grip.mover, dt);
    else this._ledgeTick(c, grip, dt);
  }

  private helpless({ grabbed, phys }: Human): boolean {
    return phys.dead || phys.cardiacArrest || phys.conscious < 0.35 || grabbed;
  }

  private spent(c: Human, grip: GripState, dt: number): boolean {
    if (!grip.hands.some(({ reach }) => reach)) grip.str -= this.drain(c, grip) * dt;
    grip.t += dt;
    return grip.str < SPENT;
  }

  /** Strength lost per second. */
  private drain({ phys }: Human, { climb, hands, mover, run }: GripState): number {
    const hanging = hands.length > 1 ? 0.045 : 0.11;
    const car = mover ? (run ? 0.004 : 0.012) * Math.abs(speedOf(this.game, mover)) : 0;
    return hanging + 0.015 * phys.perceivedPain + car + (climb > 0 ? 0.2 : 0);
  }

  /** Takes off the hands that came too late or were torn away. False: none is left. */
  private keepHands(c: Human, grip: GripState, dt: number): boolean {
    const { hands } = grip;
    const reaching = hands.find(({ reach }) => reach);
    if (reaching) {
      reaching.rt += dt;
      if (this.gap(c, grip, reaching) < CAUGHT) reaching.reach = false;
      else if (reaching.rt > (hands[0].reach ? REACH_TIME : JOIN_TIME))
        hands.splice(hands.indexOf(reaching), 1);
    }
    for (let n = hands.length - 1; n >= 0; n--) {
      if (!hands[n].reach && this.gap(c, grip, hands[n]) > TORN) hands.splice(n, 1);
    }
    return hands.length > 0;
  }

  private gap({ rag }: Human, grip: GripState, hand: GripHand): number {
    return this._anchor(grip, hand, anchor).distanceTo(tip.fromArray(rag.x, 3 * hand.i));
  }

  /** The strongest pull is the grip itself: a weak hand slides off. */
  private pull(grip: GripState, hand: GripHand, holding: number): Hold {
    const { hold, reach } = hand;
    const { mover, str } = grip;
    this._anchor(grip, hand, anchor).toArray(hold.t);
    speed.set(0, 0, 0);
    if (mover) speed.crossVectors(mover.angVel, anchor.sub(mover.pos)).add(mover.vel);
    speed.toArray(hold.v);
    hold.f = (reach ? 500 : 600 + 800 * str) * (S.body.ragdollV2 && !mover ? FIRMER : 1); // N
    hold.share = reach ? 0.25 : 1 / holding;
    return hold;
  }
}

const anchor = new Vector3();
const tip = new Vector3();
const speed = new Vector3();
