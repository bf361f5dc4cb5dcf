// arrest.ts: the player arrests people with F: orders them out of a car, tackles them, secures their weapons, restrains them.

import { Vector3 } from 'three';
import { chestOf, headOf, rootOf } from '../body/creature/points';
import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { P } from '../body/skeleton/particles';
import { nearest } from '../cars/aboard/doors';
import type { Car } from '../cars/car';
import type { DoorState } from '../cars/doors/door-state';
import type { SeatSlot } from '../cars/specs/spec';
import { clamp, flat } from '../core/maths';
import { tr } from '../core/text';
import type { Game } from '../game';
import { isHeld } from '../police/drill';
import { drawOut, letGo, type Pulling, takeHold } from '../police/pull-out';
import { armsCuffable, confiscate, restrain, tackle } from '../police/restrain';
import { isDown, isSurrendered, weaponNear, weaponPos } from '../police/suspects';
import { armsMeet, bendArms, cuffTick } from '../police/wrists';
import { STEP } from '../world/floor';
import type { InteractPoint } from './interact';

/** What an arrest asks and tells the scenario that owns it. */
export interface ArrestScene {
  readonly ended: boolean;
  readonly ui: { progress(label: string, k: number): void }; // k below 0 hides the bar
  canOrderOut?(h: Human): boolean;
  orderOut?(h: Human): void;
  /** The player tackles him. */
  onForce?(h: Human): void;
  /** `by`: the officer who did it; nobody when it was the player. */
  onCuffed?(h: Human, by?: Human): void;
}

export type ArrestAct = 'order' | 'tackle' | 'weapon' | 'cuff';

/** Hands at work on somebody. */
interface Work {
  readonly h: Human;
  readonly kind: 'weapon' | 'cuff';
  readonly length: number; // s
  readonly standing: boolean; // he had surrendered on his feet
  readonly strap: boolean; // his arms don't allow handcuffs
  seated: boolean; // still to be pulled out of a car or off a motorbike
  readonly door: DoorState | null; // through that one
  pulls: Pulling | null; // on his way
  t: number; // s
}

interface Lunge {
  readonly from: Vector3;
  readonly to: Vector3;
  readonly pitch: number; // rad, before it
  t: number; // s
}

type Texts = readonly [en: string, zh: string];

const REACH: Record<ArrestAct, number> = { order: 2.2, tackle: 1.9, weapon: 2.2, cuff: 2.2 }; // m over the ground
const HINT: Record<ArrestAct | 'strap', Texts> = {
  order: ['Order out of the vehicle', '叫他下車'],
  tackle: ['Tackle', '撲倒'],
  weapon: ['Secure the weapon', '收走武器'],
  cuff: ['Restrain (handcuffs)', '控制（上手銬）'],
  strap: ['Restrain (leg straps)', '控制（束帶綁腳）'],
};
const PROGRESS: Record<'weapon' | 'cuff' | 'strap', Texts> = {
  weapon: ['Securing the weapon', '收走武器'],
  cuff: ['Restraining: handcuffs', '控制：上手銬'],
  strap: ['Restraining: leg straps', '控制：束帶綁腳'],
};
const TIME = { weapon: 0.6, limp: 1.4, struggling: 2.2, pullOut: 0.6 }; // s
const OPENS = 0.55; // s until somebody can be pulled out of a car
const PULLS = 2.2; // m/s
const OFFERED = 2.6; // m, and how far one may step back from the work
const DOOR_PULL = 600; // N
const CABIN = 0.5; // m from a car's door to who sits behind it: the nearer of the two would be offered wherever one looks

const forward = new Vector3();
const way = new Vector3();
const at = new Vector3();
const normal = new Vector3();

export class Arrest {
  /** Securing or restraining somebody: nothing else can be done meanwhile. */
  busy: Work | null = null;
  private cand: Human | null = null;
  private act: ArrestAct | null = null;
  private lunge: Lunge | null = null;
  private readonly point: InteractPoint;

  constructor(
    readonly game: Game,
    private readonly scene: ArrestScene,
    private readonly people: () => readonly Human[],
    private readonly say: (en: string, zh: string) => string = tr,
  ) {
    this.point = game.interact.add({
      pos: new Vector3(),
      range: OFFERED,
      enabled: () => this.act !== null && !this.busy && this.isFree() && !game.playerDown,
      label: () => this.label(),
      fn: () => this.begin(),
    });
  }

  /** Once a frame of dt s of world time, also after the end: whoever is restrained needs it. */
  update(dt: number): void {
    for (const c of this.game.creatures) {
      if (!isPerson(c)) continue;
      if (c.cuffed) cuffTick(c, dt);
      else if (c.cuffing && this.busy?.h !== c && !isHeld(c)) c.cuffing = null; // whoever began it is gone
    }
    if (this.lunge && lungeOn(this.game, this.lunge, dt)) this.lunge = null;
    if (this.busy) {
      this.workOn(this.busy, dt);
      return;
    }
    this.cand = this.act = null;
    if (this.isFree()) this.choose();
  }

  /** At every start of the scenario. */
  reset(): void {
    if (this.busy) this.stop(this.busy);
    this.cand = this.act = this.lunge = null;
  }

  /** What F would do to somebody, wherever he is. */
  actionFor(h: Human): ArrestAct | null {
    if (h.cuffed || h.cuffing) return null;
    if (h.ride && h.state === 'sitchair' && h.alive && h.phys.conscious > 0.5) {
      return this.scene.canOrderOut?.(h) ? 'order' : null;
    }
    if (!isDown(h) && !isSurrendered(h)) return 'tackle';
    return weaponNear(h) ? 'weapon' : 'cuff';
  }

  private isFree(): boolean {
    return !this.game.player.vehicle && !this.scene.ended;
  }

  // ---- whom

  private choose(): void {
    const { game } = this;
    const { player, creatures } = game;
    const { yaw, pitch } = player;
    forward.set(-Math.sin(yaw) * Math.cos(pitch), Math.sin(pitch), -Math.cos(yaw) * Math.cos(pitch));
    let best = Number.NEGATIVE_INFINITY;
    for (const h of this.people()) {
      const act = creatures.includes(h) ? this.actionFor(h) : null;
      if (!act) continue;
      aimPoint(h, act, at);
      const off = this.distanceTo(at);
      if (off > REACH[act]) continue;
      const far = way.subVectors(at, player.eyePos).length();
      const facing = way.divideScalar(far || 1).dot(forward);
      if (facing < (off < 1.1 ? 0.1 : 0.6)) continue;
      const score = facing - 0.15 * far;
      if (score <= best || !(h.ride || inReach(game, at))) continue;
      best = score;
      this.cand = h;
      this.act = act;
      this.point.pos.copy(at);
      if (h.ride) this.point.pos.addScaledVector(way, -CABIN);
    }
  }

  /** m over the ground. */
  private distanceTo({ x, z }: Vector3): number {
    const { player } = this.game;
    return flat(x - player.position.x, z - player.position.z) - player.wider;
  }

  private label(): string {
    const { act, cand } = this;
    if (!act || !cand) return '';
    return this.say(...HINT[act === 'cuff' && !armsCuffable(cand) ? 'strap' : act]);
  }

  // ---- what

  private begin(): void {
    const { cand: h, act, game } = this;
    if (!h || !act || !game.creatures.includes(h) || this.actionFor(h) !== act) return;
    if (act === 'tackle') {
      this.throwDown(h);
      return;
    }
    game.audio.click(0.2);
    if (act === 'order') this.scene.orderOut?.(h);
    else this.layHands(h, act);
  }

  private throwDown(h: Human): void {
    const { player } = this.game;
    rootOf(h, way).sub(player.position).setY(0);
    const d = way.length() || 1;
    way.divideScalar(d);
    tackle(h, way);
    const from = player.position.clone();
    const to = from.clone().addScaledVector(way, Math.max(0, d - SHORT));
    this.lunge = { from, to, pitch: player.pitch, t: 0 };
    player.addShake(0.6);
    this.scene.onForce?.(h);
  }

  private layHands(h: Human, kind: 'weapon' | 'cuff'): void {
    const { phys, ride } = h;
    const limp = phys.dead || phys.conscious < 0.5;
    const time = kind === 'weapon' ? TIME.weapon : limp ? TIME.limp : TIME.struggling;
    const standing = !isDown(h);
    const seated = !!ride && !ride.car.spec.bus;
    const door = seated ? doorTo(ride.car, ride.sl, this.game.player.position) : null;
    if (ride && door && !door.off) ride.car.toggleDoor(door, true, DOOR_PULL);
    const length = time + (seated ? TIME.pullOut : 0);
    const strap = kind === 'cuff' && !armsCuffable(h);
    this.busy = { h, kind, length, standing, strap, seated, door, pulls: null, t: 0 };
    if (kind === 'weapon') return;
    h.cuffing = this.game.player.position;
    if (!standing) h.holdDown = h.time + time + 1;
  }

  // ---- hands at work

  private workOn(work: Work, dt: number): void {
    const { h, kind, length, strap } = work;
    if (this.isCutShort(work)) {
      this.stop(work);
      return;
    }
    work.t += dt;
    if (work.seated && work.t > OPENS) {
      if (h.ride) work.pulls = takeHold(h, h.ride.car, work.door, PULLS);
      work.seated = false;
    }
    if (work.pulls && drawOut(work.pulls, dt)) work.pulls = null;
    const lies = kind === 'cuff' && isDown(h) && !h.ride && !work.pulls;
    if (lies) h.holdDown = Math.max(h.holdDown ?? 0, h.time + 0.5);
    const bends = lies && !strap;
    if (bends) bendArms(h, work.t);
    bendDown(this.game, dt);
    this.scene.ui.progress(this.say(...PROGRESS[strap ? 'strap' : kind]), Math.min(1, work.t / length));
    const done = work.t >= length && !work.pulls;
    if (done && (!bends || armsMeet(h, work.t - length))) this.finish(work);
  }

  private isCutShort({ h, kind, standing }: Work): boolean {
    const { creatures, playerDown } = this.game;
    if (!this.isFree() || playerDown || !creatures.includes(h)) return true;
    if (kind === 'weapon' && !weaponNear(h)) return true; // somebody else has taken it
    if (standing ? !isSurrendered(h) && !h.cuffing : !isDown(h)) return true;
    aimPoint(h, kind, at);
    return this.distanceTo(at) > OFFERED;
  }

  private finish(work: Work): void {
    const { h, kind } = work;
    this.stop(work);
    if (kind === 'weapon') confiscate(h);
    else {
      restrain(h);
      this.scene.onCuffed?.(h);
    }
  }

  private stop({ h, pulls }: Work): void {
    if (pulls) letGo(pulls);
    if (h.cuffing === this.game.player.position) h.cuffing = null; // or it is an officer's by now
    this.busy = null;
    this.scene.ui.progress('', -1);
  }
}

/** The one beside that seat; who reaches across the car pulls him out on his own side. */
function doorTo(car: Car, sl: SeatSlot, from: Vector3): DoorState | null {
  const own = car._exitDoor(sl);
  const side = Math.sign(at.copy(from).applyMatrix4(car.inv).x);
  if (!own || own.d.sg === side) return own;
  const beside = car.doorSt.filter(({ d }) => d.sg === side);
  return nearest(beside, (st) => Math.abs(st.d.zc - sl.z) + (car.doorJammed(st) ? car.spec.len : 0)) ?? own;
}

/** Where the hands go. */
function aimPoint(h: Human, act: ArrestAct, out: Vector3): Vector3 {
  if (act === 'order') return headOf(h, out);
  if (act === 'tackle' || (act === 'cuff' && h.ride)) return chestOf(h, out); // his lap is behind the door's handle
  const weapon = act === 'weapon' ? weaponNear(h) : null;
  if (weapon) return weaponPos(weapon, out);
  return betweenWrists(h, out);
}

/** The mean of the hips and those wrists that are still on the body. */
function betweenWrists({ rag: { x, detached } }: Human, out: Vector3): Vector3 {
  out.fromArray(x, 3 * P.PELVIS).multiplyScalar(2);
  let parts = 2;
  for (const i of [P.WRI_L, P.WRI_R]) {
    if (detached[i]) continue;
    out.add(wrist.fromArray(x, 3 * i));
    parts++;
  }
  return out.divideScalar(parts);
}

const wrist = new Vector3();

const BODY = 0.3; // m: what a hand meets so near to its goal belongs to the goal

const BENT = 0.55; // m over the feet: the head of who reaches under a table

const head = new Vector3();
const line = new Vector3();

function inReach(game: Game, to: Vector3): boolean {
  const { eyePos, position } = game.player;
  return isClear(game, eyePos, to) || isClear(game, head.copy(position).setY(position.y + BENT), to);
}

/** Neither a wall nor a pane between. */
function isClear({ world, doors }: Game, from: Vector3, to: Vector3): boolean {
  const d = line.subVectors(to, from).length() - BODY;
  if (d <= 0) return true;
  line.normalize();
  const wall = world.raycast(from.x, from.y, from.z, line.x, line.y, line.z, d, normal);
  return wall >= d && !doors?.raycast(from, line, d);
}

const LOOKS_DOWN = [-1.1, -0.55] as const; // rad

/** The view follows the hands. */
function bendDown({ player }: Game, dt: number): void {
  const to = clamp(player.pitch, ...LOOKS_DOWN);
  player.pitch += (to - player.pitch) * Math.min(1, 6 * dt);
}

// ---- the lunge of a tackle

const SHORT = 0.55; // m before whom it brings down
const LUNGE = 0.28; // s
const DIP = 0.45; // rad
const ROOM = 0.25; // m
const STRIDE = 0.08; // m: thinner than any wall

/** True at its end: after its time, or before the first place without room. */
function lungeOn({ player, world }: Game, lunge: Lunge, dt: number): boolean {
  const { from, to, pitch } = lunge;
  const before = ease(lunge.t);
  lunge.t += dt;
  const now = ease(lunge.t);
  player.pitch = pitch - DIP * Math.sin(Math.PI * Math.min(1, lunge.t / LUNGE));
  const steps = Math.ceil(((now - before) * from.distanceTo(to)) / STRIDE);
  for (let i = 1; i <= steps; i++) {
    at.lerpVectors(from, to, before + ((now - before) * i) / steps);
    const { position } = player;
    const low = position.y < 1; // the only floor of which `blocked` knows
    if ((low && world.blocked(at.x, at.z, ROOM)) || !player._roomAt(at.x, position.y + STEP, at.z, ROOM)) {
      player.pitch = pitch;
      return true;
    }
    position.x = at.x;
    position.z = at.z;
  }
  return lunge.t >= LUNGE;
}

function ease(t: number): number {
  const u = Math.min(1, t / LUNGE);
  return u * u * (3 - 2 * u);
}
