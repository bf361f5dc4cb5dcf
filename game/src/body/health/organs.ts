// organs.ts: how a person shows a hit organ: doubles over and holds the wound, sinks to the knees, fights for
// breath, coughs up blood. Physiology keeps the numbers; the mind's goals for the frame are raised, never lowered.

import { Vector3 } from 'three';
import { clamp01, flat } from '../../core/maths';
import { chance, uniform } from '../../core/random';
import { S } from '../../core/settings';
import type { Wound } from '../creature/wounds';
import type { Human } from '../human/human';
import type { Particle } from '../shape/body-def';
import { P } from '../skeleton/particles';

interface GutOrgan {
  bend: number; // s doubled over
  drop: number; // chance that the knees give way
  peri: number; // how fast the belly inflames; 1 takes under four minutes
  blood?: true; // in the urine
  leak?: true; // urine runs out
}

// Faeces in the belly inflame it worst, stomach acid at once, the contents of the small intestine more slowly.
const GUT: Partial<Record<string, GutOrgan>> = {
  stomach: { bend: 6, drop: 0.3, peri: 1 },
  intestine: { bend: 5, drop: 0.25, peri: 0.7 },
  liver: { bend: 5, drop: 0.35, peri: 0.15 },
  gallbladder: { bend: 5, drop: 0.3, peri: 0.6 },
  spleen: { bend: 4.5, drop: 0.3, peri: 0.1 },
  pancreas: { bend: 7, drop: 0.45, peri: 0.8 },
  kidney_l: { bend: 6, drop: 0.55, peri: 0, blood: true },
  kidney_r: { bend: 6, drop: 0.55, peri: 0, blood: true },
  bladder: { bend: 4, drop: 0.25, peri: 0.4, blood: true, leak: true },
  colon: { bend: 5, drop: 0.25, peri: 1 },
  ureter: { bend: 3, drop: 0.15, peri: 0.3, blood: true },
};

const WORST_PERITONITIS = 0.9; // lasting pain
const MOST_FROTH = 6; // wounds
const PALMS_APART = 0.045; // m from the middle of a wound held with both hands

const at = new Vector3();
const normal = new Vector3();
const spray = new Vector3();

export class OrganReact {
  any = false; // some organ was hit
  bendT = 0; // s doubled over
  bend = 0; // 0..1, now
  dropT = -1; // s until the knees give way, -1 for not at all
  peri = 0; // peritonitis, how fast it grows
  periPain = 0; // and what it has added to the lasting pain
  curl = 0; // 0..1, curls up when lying
  gutW: Wound | null = null; // to be held
  chestW: Wound | null = null;
  dysp = 0; // 0..1, breathlessness
  knees = false; // rests with the hands on them
  breathT = 0; // s to the next laboured breath
  coughT = uniform(1, 3); // s
  readonly froth: Wound[] = []; // open into lung or windpipe
  hematuria = false; // blood in the urine
  leakT = -1; // s until the burst bladder leaks, -1 for not at all

  constructor(private readonly h: Human) {}

  /** A shot or a blade reached an organ. dmg: 0..1; w: the skin wound it came through. */
  onHit(organ: string, dmg: number, w: Wound | null): void {
    this.any = true;
    const gut = GUT[organ];
    if (gut) {
      this.hitGut(gut, dmg, w);
    } else if (organ === 'lung_l' || organ === 'lung_r' || organ === 'trachea') {
      this.bendT = Math.max(this.bendT, 1.2);
      this.coughT = Math.min(this.coughT, uniform(0.4, 1));
      this._gasp(1.6);
      const fresh = w && !w.detached && !this.froth.includes(w);
      if (fresh && this.froth.length < MOST_FROTH) this.froth.push(w);
    } else if (organ === 'heart') {
      this.bendT = Math.max(this.bendT, 1.5);
      this.chestW = w ?? this.chestW;
    }
  }

  /** Between the mind's goals and the gait that follows them. */
  update(dt: number): void {
    if (!this.any) return;
    const { phys } = this.h;
    if (phys.dead) {
      this.bend = 0;
      this.bendT = 0;
      this.dysp = 0;
      this.dropT = -1;
      return;
    }
    const awake = phys.conscious > 0.35;
    this.bendT = Math.max(0, this.bendT - dt);
    this.inflame(dt);
    this.buckle(dt);
    this.fightForBreath(dt, awake);
    this.coughUpBlood(dt, awake);
    this.doubleOver(dt);
    if (awake && this.upright()) {
      this.guardWound();
      this.restOnKnees();
    }
    this.leakUrine(dt);
  }

  /** How tightly a lying person curls up. */
  get curlK(): number {
    const { phys } = this.h;
    if (!this.any || this.curl === 0 || phys.dead || phys.conscious < 0.45) return 0;
    return this.curl * clamp01(0.8 * phys.perceivedPain + this.periPain);
  }

  private hitGut(gut: GutOrgan, dmg: number, w: Wound | null): void {
    const felt = 1 - 0.45 * this.h.phys.adrenaline; // in full flight not everybody folds at once
    this.bendT = Math.max(this.bendT, gut.bend * (0.6 + 0.4 * dmg) * (0.5 + 0.5 * felt));
    if (this.dropT < 0 && chance(gut.drop * (0.6 + 0.6 * dmg) * felt)) {
      this.dropT = uniform(0.25, 1.05);
    }
    this.peri = Math.max(this.peri, gut.peri);
    this.curl = Math.max(this.curl, 0.7 + 0.3 * dmg);
    if (gut.blood) this.hematuria = true;
    if (gut.leak && this.leakT < 0) this.leakT = uniform(4, 24);
    this.gutW = w ?? this.gutW;
  }

  private inflame(dt: number): void {
    if (this.peri === 0 || this.periPain >= WORST_PERITONITIS) return;
    const grown = dt * S.sim.physiologyScale * 0.004 * this.peri;
    const more = Math.min(WORST_PERITONITIS - this.periPain, grown);
    this.periPain += more;
    this.h.phys.painBase = Math.min(2.2, this.h.phys.painBase + more);
  }

  private buckle(dt: number): void {
    if (this.dropT < 0) return;
    this.dropT -= dt;
    if (this.dropT >= 0) return;
    this.dropT = -1;
    const { h } = this;
    if (this.onFeet() && h.state !== 'dead' && h.state !== 'fallen') h.setState('fallen');
  }

  private fightForBreath(dt: number, awake: boolean): void {
    const { phys } = this.h;
    const lungs = (phys.lungL + phys.lungR) / 2;
    const blood = Math.min(0.4, 2 * phys.airBleed);
    this.dysp = clamp01(1.6 * (1 - lungs) + 1.2 * (1 - phys.airway) + blood);
    if (this.dysp <= 0.2 || !awake || phys.cardiacArrest) return;
    this.breathT -= dt;
    if (this.breathT > 0) return;
    const perMinute = 16 + 24 * this.dysp;
    this.breathT = (60 / perMinute) * uniform(0.85, 1.15);
    this._gasp(0.5 + 0.9 * this.dysp);
    this._exhaleFroth();
  }

  private coughUpBlood(dt: number, awake: boolean): void {
    const { airBleed, mouthUnder } = this.h.phys;
    if (airBleed <= 0.02 || !awake || mouthUnder) return;
    this.coughT -= dt;
    if (this.coughT > 0) return;
    this.coughT = uniform(2.5, 7.5) * Math.min(3, 0.15 / airBleed + 0.4);
    this._cough();
  }

  private doubleOver(dt: number): void {
    const pain = this.gutW ? 0.12 * this.h.phys.perceivedPain : 0;
    const target = this.bendT > 0 ? 1 : Math.min(0.55, 0.6 * this.periPain + pain);
    this.bend += (target - this.bend) * Math.min(1, dt * (target > this.bend ? 6 : 1.2));
  }

  private onFeet(): boolean {
    const { h } = this;
    return h.loco.mode === 'stand' && !h.ride && !h.inWater;
  }

  private upright(): boolean {
    const { state, medic } = this.h;
    const busy = state === 'surrender' || state === 'burning' || state === 'cuffkneel';
    return this.onFeet() && !busy && !medic;
  }

  private guardWound(): void {
    const { bend } = this;
    if (bend <= 0.02) return;
    const { loco, want } = this.h;
    const acute = this.bendT > 0;
    // Gives way to the stoop of hands on the knees: both together would topple the body.
    loco.leanF = Math.max(loco.leanF, 0.42 * bend * (1 - loco.kneesS));
    loco.crouch = Math.max(loco.crouch, 0.16 * bend);
    loco.stagger = Math.max(loco.stagger, (acute ? 0.3 : 0.12) * bend);
    want.multiplyScalar(1 - (acute ? 0.75 : 0.35) * bend);
    this._hold(this.gutW ?? this.chestW, bend > 0.3 ? 2 : 1);
  }

  private restOnKnees(): void {
    const { loco } = this.h;
    const speed = flat(loco.vel.x, loco.vel.z);
    const still = speed < (this.knees ? 0.9 : 0.6); // m/s; slow walking must not flicker between the two
    const free = loco.armMode[0] !== 'clutch' && loco.armMode[1] !== 'clutch';
    this.knees = this.dysp > 0.4 && still && this.bendT <= 0 && free;
    if (this.knees) loco.handsOnKnees = Math.max(loco.handsOnKnees, 1);
  }

  private leakUrine(dt: number): void {
    if (this.leakT < 0) return;
    this.leakT -= dt;
    if (this.leakT >= 0) return;
    this.leakT = -1;
    if (S.fx.excreta) this.h.excr.leak();
  }

  /** Presses up to `hands` free hands on a wound, the left one first. */
  _hold(w: Wound | null, hands: 1 | 2): void {
    if (!w || w.detached) return;
    const { h } = this;
    const { loco, caps } = h;
    h.woundWorld(w, at);
    h.woundNormal(w, normal);
    const left = 16 * h.def.CHEST_BONE; // the chest's x axis points to the person's left
    let used = 0;
    for (let s = 0; s < 2 && used < hands; s++) {
      if (h.bracing === s || caps.arm[s] < 0.35 || caps.hand[s] < 0.15) continue;
      if (hands === 1 && loco.armMode[s] === 'clutch') return; // that hand presses where it already is
      if (!h.clutchReach(s, at, normal)) continue;
      const aside = hands === 1 ? 0 : s === 0 ? PALMS_APART : -PALMS_APART;
      const { frames } = h.rag;
      loco.armMode[s] = 'clutch';
      loco.armTarget[s].set(
        at.x + aside * frames[left],
        at.y + aside * frames[left + 1],
        at.z + aside * frames[left + 2],
      );
      loco.armNormal[s].copy(normal);
      used++;
    }
  }

  /** Chest and shoulders rise with a breath of strength k. */
  _gasp(k: number): void {
    this.push(P.CHEST, 0.6 * k, 0.9 * k);
    this.push(P.SHO_L, 0, 0.45 * k);
    this.push(P.SHO_R, 0, 0.45 * k);
  }

  _cough(): void {
    const { rag, game, brain } = this.h;
    this.push(P.CHEST, -3, -2);
    this.push(P.HEAD, 1.2, -1.2);
    rag.wake();
    game.blood.coughBlood(this.h);
    brain?.cough?.(0.8, false);
  }

  /** An impulse in N s, the way the chest faces and upwards. */
  private push(part: Particle, forward: number, up: number): void {
    const { rag, def } = this.h;
    const z = 16 * def.CHEST_BONE + 8;
    rag.impulse(part, forward * rag.frames[z], up, forward * rag.frames[z + 2], 1 / S.sim.physicsHz);
  }

  /** Air that leaves through a hole in the chest or neck blows bloody froth. */
  _exhaleFroth(): void {
    if (!S.fx.blood) return;
    const { h } = this;
    for (const w of this.froth) {
      if (w.detached || w.dressed) continue;
      h.woundWorld(w, at);
      h.woundNormal(w, normal);
      const drops = 3 + Math.floor(4 * Math.random());
      for (let i = 0; i < drops; i++) blowDrop(h);
      h.marks.stainWorld(w.bone, at.x, at.y, at.z, uniform(0.02, 0.03), 0.12);
    }
  }
}

// From the wound in `at`, along its `normal`.
function blowDrop(h: Human): void {
  spray
    .set(Math.random() - 0.5, Math.random() - 0.5, Math.random() - 0.5)
    .multiplyScalar(0.8)
    .add(normal);
  spray.y += 0.2;
  spray.setLength(uniform(0.15, 0.5)); // m/s
  const size = uniform(0.0008, 0.0018); // m
  const { x, y, z } = at;
  h.game.blood.spawn(
    x + 0.01 * normal.x,
    y + 0.01 * normal.y,
    z + 0.01 * normal.z,
    spray.x,
    spray.y,
    spray.z,
    size,
    0.01, // ml
    0,
    h.id + 1,
  );
}
