// excretion.ts: what badly injured, dying and dead bodies can't hold any longer, and vomiting. A light wound, a fall or
// plain fear never causes either.

import { Vector3 } from 'three';
import { clamp01, FRACTION } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Creature } from '../creature/creature';
import { P } from '../skeleton/particles';
import { STAIN, type StainType } from '../skin/marks';
import { DROP, FL } from './fluids';
import { particleAt, particleAtRest } from './rest-places';

/** One way out that is open. */
interface Flow {
  left: number; // ml to come
  t: number; // s since it began
}

/**
 * A series of retches. n counts down over the whole series, while t and did start afresh with each
 * retch.
 */
interface Bout {
  n: number; // retches left
  t: number; // s into this one
  bloody: boolean;
  did: boolean; // this one has brought something up
}

/**
 * Marks a moment not drawn yet. It has to be tested for explicitly, since any later time would
 * count as past -1.
 */
const NEVER = -1;

/**
 * Each update first decides whether something starts and then moves on what is running, so a new
 * stream or bout begins in the same step. Whether a stream may still start is kept in urDone and
 * fcDone, whether it runs in ur and fc: a stream flows on although its flag is already set.
 */
export class Excretion {
  // ml held, never filled again
  bladder: number = FRACTION;
  bowel: number = FRACTION;
  stomach: number = FRACTION;

  ur: (Flow & { rate: number }) | null = null; // ml/s
  fc: (Flow & { loose: boolean }) | null = null;
  /**
   * Also set when the draw went against it or the bladder held too little, so that no later cause
   * tries again.
   */
  urDone = false; // decided, once a life
  fcDone = false;
  deathT = NEVER; // s, the creature's time at which a dead body lets go
  cordT = NEVER; // the same after an injury of the spinal cord
  comaT = 0; // s in deep coma
  stainT = 0; // s until the clothes are stained again

  /**
   * In no particular order; an entry waits here until its time has come and no other bout is
   * running.
   */
  readonly vomitQ: { at: number; bloody: boolean }[] = [];
  heave: Bout | null = null;
  headSched = false;
  gutSched = false;
  shockDone = false;

  /** `size`: x the mass of a grown person. */
  constructor(
    private readonly c: Creature,
    size: number,
  ) {
    // The amounts shrink with the body: at size 0.1 the bladder holds 6 to 38 ml, often less than
    // the 25 ml a stream needs to start.
    this.bladder = uniform(60, 380) * size;
    this.bowel = (chance(0.55) ? uniform(40, 200) : uniform(0, 30)) * size;
    this.stomach = (chance(0.7) ? uniform(150, 650) : uniform(30, 90)) * size;
  }

  /** Something is on its way out. */
  get flows(): boolean {
    return this.heave !== null || this.ur !== null || this.fc !== null;
  }

  update(dt: number): void {
    const { excreta, vomit } = S.fx;
    // With both effects off everything stands still, open streams included; they go on once one of
    // the effects is back.
    if (!excreta && !vomit) return;
    if (excreta) this._incontinence(dt);
    if (vomit) this._vomitTrigger();
    else {
      // Episodes queued earlier must not break out when vomiting is switched on again.
      this.vomitQ.length = 0;
      this.heave = null;
    }
    if (this.heave) this._heave(this.heave, dt);
    if (this.ur) this._urine(this.ur, dt);
    if (this.fc) this._feces(this.fc, dt);
  }

  /** Queues an episode `after` seconds from now. */
  _schedule(after: number, bloody: boolean): void {
    this.vomitQ.push({ at: this.c.time + after, bloody });
  }

  /** A burst bladder, awake or not. */
  leak(): void {
    // The flag is set after the start, because a burst bladder empties once and then rules out the
    // other causes.
    if (this.ur || this.urDone) return;
    this._startUrine(0.7);
    this.urDone = true;
  }

  // ---- letting go

  _startUrine(frac: number): void {
    // Too little to show. It counts as decided, so it isn't tried again.
    if (this.bladder < 25) {
      this.urDone = true;
      return;
    }
    // A fifth more than asked for, at most everything: 200 ml at 0.6 lets 160 ml go. The rate
    // follows from a duration of 8 to 22 s, so a full bladder runs faster, not longer.
    const left = this.bladder * Math.min(1, frac + 0.2);
    this.ur = { left, rate: left / uniform(8, 22), t: 0 };
  }

  _startFeces(): void {
    // Takes 40 to 90 % of what is there. The flag is set here already, while the stream has yet to
    // run.
    this.fc = { left: this.bowel * uniform(0.4, 0.9), t: 0, loose: chance(0.5) };
    this.fcDone = true;
  }

  /**
   * Death comes first, as it can still open the bowel when the bladder is long decided. The living
   * lose only urine, from the first cause in the chain that applies. Chances are multiplied by dt
   * to make them rates per second: 0.03 * dt means about once in 33 s, whatever the step.
   */
  private _incontinence(dt: number): void {
    if (this.urDone && this.fcDone) return;
    const { phys, time } = this.c;
    const dead = phys.dead || phys.cardiacArrest;
    if (dead) this.afterDeath(time);
    if (this.ur || this.urDone) return;
    if (!dead && phys.vf < 0.6 && phys.conscious < 0.5 && chance(0.03 * dt)) this.decide(0.6);
    else if (this.cordGone(time)) this.decide(0.8, 0.7);
    else if (this.inComa(dt, dead) && chance(0.02 * dt)) this.decide(0.7);
    else if (phys.convulse > 0 && chance(0.08 * dt)) this.decide(0.7);
  }

  /**
   * The draw is made once: if it fails, urDone still closes the matter.
   */
  private decide(frac: number, probability = 1): void {
    if (chance(probability)) this._startUrine(frac);
    this.urDone = true;
  }

  /** The sphincters relax once the brain has had no air for a while. */
  private afterDeath(now: number): void {
    // Drawn at the first look after death or cardiac arrest and then kept; a new draw in each step
    // would keep moving the moment away.
    if (this.deathT === NEVER) this.deathT = now + uniform(20, 120);
    if (now < this.deathT) return;
    if (!this.ur && !this.urDone) this.decide(0.6, 0.8);
    if (!this.fc && !this.fcDone && this.bowel > 25 && chance(0.45)) this._startFeces();
    // From here on nothing more can start, even if both draws failed; what was opened just now
    // still runs out.
    this.urDone = this.fcDone = true;
  }

  /**
   * The delay counts from the first look that finds the injury. The decision that follows sets
   * urDone, so this isn't asked again.
   */
  private cordGone(now: number): boolean {
    if (this.cordT === NEVER && this.c.phys.injuries.some(isCord)) this.cordT = now + uniform(10, 60);
    return this.cordT !== NEVER && now >= this.cordT;
  }

  /**
   * Needs more than 30 s in one piece: a moment of higher consciousness, or death, sets the clock
   * back to 0.
   */
  private inComa(dt: number, dead: boolean): boolean {
    this.comaT = !dead && this.c.phys.conscious < 0.1 ? this.comaT + dt : 0;
    return this.comaT > 30;
  }

  // ---- the streams

  private _urine(ur: NonNullable<Excretion['ur']>, dt: number): void {
    // Never more than is left, so neither the stream nor the bladder drops below zero in a long
    // step.
    const ml = Math.min(ur.left, ur.rate * dt);
    ur.left -= ml;
    this.bladder -= ml;
    ur.t += dt;
    const bloody = Boolean(this.c.organs?.hematuria) && S.fx.blood;
    this.stainT -= dt;
    // The timer starts at 0, so the first stain comes with the first step and the next ones every
    // half second.
    if (this.stainT <= 0) {
      this.stainT = 0.5;
      this.wetClothes(ur.t, bloody);
    }
    if (ml > 0) this.wetGround(ur.t, ml, bloody, dt);
    // The last half millilitre stays in the bladder instead of trickling on.
    if (ur.left > 0.5) return;
    this.ur = null;
    this.urDone = true;
  }

  private wetClothes(t: number, bloody: boolean): void {
    const { c } = this;
    const crotch = this._crotch();
    // The patch widens by 8 mm/s, from 3.5 cm to 12.5 cm after about 11 s.
    stain(c, crotch, 0.035 + Math.min(0.09, 0.008 * t), 0.35, STAIN.URINE);
    if (bloody) stain(c, crotch, 0.02 + Math.min(0.06, 0.005 * t), 0.18, STAIN.BLOOD);
    if (c.def.kind !== 'human') return;
    if (this._lying()) {
      // Lying, it soaks towards the back, which is -z in the rest pose, instead of running down
      // the legs.
      crotch.y += 0.02;
      crotch.z -= 0.1;
      stain(c, crotch, 0.05 + Math.min(0.08, 0.006 * t), 0.3, STAIN.URINE);
      return;
    }
    for (const s of [0, 1]) if (chance(0.8)) this.runDownLeg(s, t);
  }

  /** It has reached the knee after ten seconds. */
  private runDownLeg(s: number, t: number): void {
    const { c } = this;
    // s is 0 for left and 1 for right; this relies on the right particle following the left one.
    const hip = particleAtRest(c.def, P.HIP_L + s);
    const knee = particleAtRest(c.def, P.KNEE_L + s);
    // How far down from hip (0) to knee (1). After 5 s that is 0.3 to 0.5: the scatter wets the
    // whole stretch, not just its lower end.
    const f = Math.min(1, t / 10) * uniform(0.6, 1);
    // Stays nearer the middle of the body than the joints do, on the inner side of the leg.
    const x = 0.45 * hip.x + (0.8 * knee.x - 0.45 * hip.x) * f;
    const at = new Vector3(x, hip.y + (knee.y - hip.y) * f - 0.04, (hip.z + knee.z) / 2);
    stain(c, at, uniform(0.03, 0.05), 0.3, STAIN.URINE);
  }

  private wetGround(t: number, ml: number, bloody: boolean, dt: number): void {
    const { c } = this;
    const { blood, excreta } = c.game;
    // With no trouser legs in the way it lands under the pelvis at once, and 85 % of it reaches
    // the ground.
    if (c.def.kind !== 'human' || this._lying()) {
      const at = particleAt(c, c.def.ROOT);
      excreta?.add(at.x + uniform(-0.04, 0.04), at.y, at.z + uniform(-0.04, 0.04), FL.URINE, 0.85 * ml);
      if (bloody && chance(4 * dt)) {
        blood.spawn(at.x, at.y - 0.05, at.z, 0, -0.2, 0, 0.003, 0.5 * ml + 0.3, DROP.BLOOD, c.id + 1);
      }
      return;
    }
    if (t < 3) return; // the trousers soak it up
    // Either ankle, drawn anew in each step, so that a puddle grows at both feet.
    const at = particleAt(c, chance(0.5) ? P.ANK_L : P.ANK_R);
    excreta?.add(at.x + uniform(-0.03, 0.03), at.y, at.z + uniform(-0.03, 0.03), FL.URINE, 0.7 * ml);
    if (!chance(12 * dt)) return;
    const kind = bloody && chance(0.6) ? DROP.BLOOD : DROP.URINE;
    blood.spawn(at.x, at.y + 0.05, at.z, 0, -0.3, 0, 0.002, 0.3, kind, c.id + 1);
  }

  private _feces(fc: NonNullable<Excretion['fc']>, dt: number): void {
    const { c } = this;
    // At most 12 ml/s: 120 ml take about ten seconds.
    const ml = Math.min(fc.left, 12 * dt);
    fc.left -= ml;
    this.bowel -= ml;
    fc.t += dt;
    this.stainT -= dt;
    if (this.stainT <= 0) {
      this.stainT = 0.6;
      stain(c, this._buttock(), 0.04 + Math.min(0.07, 0.01 * fc.t), 0.4, STAIN.FAECES);
    }
    // A clothed person keeps it in the trousers unless it is loose and they are lying.
    const reaches = c.def.kind !== 'human' || (fc.loose && this._lying());
    if (reaches && chance(2 * dt)) {
      const at = particleAt(c, c.def.ROOT);
      c.game.excreta?.add(at.x + uniform(-0.05, 0.05), at.y, at.z + uniform(-0.05, 0.05), FL.FECES, 3 * ml);
    }
    if (fc.left <= 0.5) this.fc = null;
  }

  // ---- vomiting

  private _vomitTrigger(): void {
    const { phys, time } = this.c;
    // The dead start no new bout, but one already running is finished by update.
    if (phys.dead) return;
    // Each of the three causes has its own flag and queues its episodes once. Only the gut wound
    // makes them bloody.
    if (!this.headSched && phys.brainDamage > 0.12 && phys.conscious > 0.2) {
      this.headSched = true;
      this._schedule(uniform(4, 39), false);
      if (chance(0.45)) this._schedule(uniform(40, 100), false);
    }
    if (!this.gutSched && phys.injuries.some(isGut)) {
      this.gutSched = true;
      this._schedule(uniform(6, 26), true);
      this._schedule(uniform(30, 70), true);
    }
    if (!this.shockDone && phys.conscious > 0.35 && (phys.vf < 0.68 || phys.perceivedPain > 2.6)) {
      // Set before the draw, so the 35 % chance is taken once and not in every step that the shock
      // lasts.
      this.shockDone = true;
      if (chance(0.35)) this._schedule(uniform(2, 17), false);
    }
    // Backwards, so that splice doesn't make the loop skip an entry. Once a bout has started,
    // other due episodes stay queued until it is over.
    for (let i = this.vomitQ.length - 1; i >= 0; i--) {
      const { at, bloody } = this.vomitQ[i];
      if (this.heave || at > time) continue;
      this.vomitQ.splice(i, 1);
      if (this.stomach < 20 && !bloody) continue; // nothing left to bring up
      this.heave = { n: 1 + Math.floor(3 * Math.random()), t: 0, bloody, did: false };
    }
  }

  /**
   * A retch takes 1.4 s and brings something up after 0.45 s; did keeps that to once per retch.
   * Three retches last a little over four seconds.
   */
  private _heave(bout: Bout, dt: number): void {
    bout.t += dt;
    if (!bout.did && bout.t > 0.45) {
      bout.did = true;
      this.retch(bout.bloody);
    }
    if (bout.t <= 1.4) return;
    bout.n--;
    bout.t = 0;
    bout.did = false;
    if (bout.n <= 0) this.heave = null;
  }

  private retch(bleeds: boolean): void {
    const { c } = this;
    const { rag, def, phys, brain } = c;
    // Frames hold 16 numbers per bone; from the eighth on comes the z axis, the way the chest
    // faces.
    const o = 16 * def.CHEST_BONE + 8;
    const [fx, fz] = [rag.frames[o], rag.frames[o + 2]];
    // Chest back and head forward, both downwards: together they bend the body over.
    rag.impulse(def.CHEST, -5 * fx, -3, -5 * fz, 1 / 120);
    rag.impulse(def.HEAD, 2 * fx, -2.5, 2 * fz, 1 / 120);
    rag.wake();
    // Blood comes from the wound and doesn't depend on the stomach, hence the floor at 0 below.
    // Without it an almost empty stomach soon yields 15 ml or less, and the body only heaves.
    const amount = bleeds ? uniform(60, 180) : Math.min(this.stomach, uniform(80, 300));
    this.stomach = Math.max(0, this.stomach - amount);
    if (amount > 15) this.bringUp(amount, bleeds && S.fx.blood, bleeds);
    if (amount > 15 && this._lying() && phys.conscious < 0.4) phys.lungWater += uniform(15, 55); // breathes it in
    brain?.onTrauma(0.1);
  }

  /** `red`: as it looks; without gore there is no blood in it. */
  private bringUp(amount: number, red: boolean, bleeds: boolean): void {
    const { c } = this;
    const { def, marks, phys } = c;
    const { blood, excreta } = c.game;
    const lips = lipsOf(c);
    const dir = particleAt(c, def.MOUTH)
      .sub(particleAt(c, def.HEAD))
      .setY(0)
      .normalize()
      .multiplyScalar(0.55);
    // The flattened direction has length 0.55, so after normalizing it points down by 0.84 and
    // forward by 0.54. If the mouth lies straight above or below the head, it points straight
    // down.
    dir.y = -0.85;
    dir.normalize();
    const lying = this._lying();
    // The amount is shared out among the drops: 100 ml make 50 drops of 2 ml. From 180 ml on it
    // stays at 70 drops, which get bigger.
    const n = Math.round(Math.min(70, 25 + 0.25 * amount));
    const [slow, fast] = lying ? [0.2, 0.8] : [0.8, 2];
    const kind = red ? DROP.BLOODY_VOMIT : DROP.VOMIT;
    blood.spray(lips, dir, n, slow, fast, 0.3, 0.003, 0.009, amount / n, kind, c.id + 1);
    const dirt = red ? STAIN.BLOODY_VOMIT : STAIN.VOMIT;
    marks.stainWorld(def.HEAD_BONE, lips.x, lips.y - 0.01, lips.z, 0.03, 0.7, dirt);
    if (def.kind === 'human') {
      const [x, z] = [lips.x + 0.05 * dir.x, lips.z + 0.05 * dir.z];
      marks.stainWorld(def.CHEST_BONE, x, lips.y - 0.2, z, 0.05, 0.5, dirt);
    }
    if (bleeds) blood.mouthRun(c, uniform(8, 18));
    // Only somebody lying and barely conscious gets a puddle right at the lips.
    if (!lying || phys.conscious >= 0.4) return;
    excreta?.add(lips.x, lips.y, lips.z, red ? FL.BVOMIT : FL.VOMIT, 0.4 * amount);
  }

  // ---- places on the body, at rest

  _crotch(): Vector3 {
    const { def } = this.c;
    const pelvis = particleAtRest(def, def.ROOT);
    // Animals have no fixed measures here; the offset follows the pelvis radius, or 0.1 where that
    // is missing or 0.
    if (def.kind !== 'human') return pelvis.setY(pelvis.y - 0.7 * (def.RADIUS[def.ROOT] || 0.1));
    return new Vector3(0, hipHeight(this.c) - 0.07, pelvis.z + 0.03);
  }

  _buttock(): Vector3 {
    const { def } = this.c;
    const pelvis = particleAtRest(def, def.ROOT);
    if (def.kind === 'human') return new Vector3(0, hipHeight(this.c) - 0.02, pelvis.z - 0.11);
    const r = def.RADIUS[def.ROOT] || 0.1;
    return pelvis.add(new Vector3(0, -0.3 * r, -0.6 * r));
  }

  /**
   * A person is judged by the live ragdoll, not by state: head and pelvis less than 35 cm apart in
   * height. Animals carry their heads about level with the pelvis, so for them state and death
   * decide.
   */
  _lying(): boolean {
    const { def, rag, state, phys } = this.c;
    if (def.kind !== 'human') return state === 'fallen' || phys.dead;
    return Math.abs(rag.x[3 * def.HEAD + 1] - rag.x[3 * def.ROOT + 1]) < 0.35;
  }
}

const isCord = ({ type }: { type: string }): boolean => type === 'cord';
const isGut = ({ key }: { key: string }): boolean => key === 'a.stomach' || key === 'a.intestine';

const hipHeight = ({ def }: Creature): number =>
  (particleAtRest(def, P.HIP_L).y + particleAtRest(def, P.HIP_R).y) / 2;

/**
 * The position is copied, so wetClothes may go on to move its vector for the next stain.
 */
function stain({ marks }: Creature, at: Vector3, r: number, amount: number, type: StainType): void {
  marks.stainRest(new Float32Array(at.toArray()), r, clamp01(amount), type);
}

const TO_LIPS = 0.035; // m down the head's own axis: the particle lies at the tip of the nose

/**
 * The axis read here points up the head, hence the negative distance. Animals use the mouth
 * particle as it is.
 */
function lipsOf(c: Creature): Vector3 {
  const down = new Vector3().fromArray(c.rag.frames, 16 * c.def.HEAD_BONE + 4);
  return particleAt(c, c.def.MOUTH).addScaledVector(down, c.def.kind === 'human' ? -TO_LIPS : 0);
}
