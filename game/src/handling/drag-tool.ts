// drag-tool.ts: the player's wand. It takes hold of a body part or a door and carries it before the eye, on a spring that
// only pulls so hard. The held body can be flung.

import { type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { nearestBody } from '../body/creature/picking';
import type { Particle } from '../body/shape/body-def';
import type { Input } from '../core/input';
import { clamp } from '../core/maths';
import { S } from '../core/settings';
import type { Game } from '../game';
import { CLICKS } from './drag-clicks';
import { type DoorGrab, isLost, pickDoor, pullDoor, shoveDoor } from './drag-doors';
import { DragLine, type TipFn } from './drag-line';
import { pickThing, pullThing, type ThingGrab } from './drag-things';
import { chargedThrow, fling } from './drag-throw';
import { handReach } from './reach';

export interface BodyGrab {
  h: Creature;
  i: Particle;
  dist: number; // m from the eye
}

const POWER = [0.4, 1, 1.8, 3]; // x the spring's greatest force

const REACH = 6; // m
const CHARGE_T = 1.2; // s to the full throw
const NOTCH = 0.25; // m
const NEAREST = 0.8; // of `minDist`: the charge draws a body no closer to the eye
const DRAWN_BACK = 0.45; // m, by a full charge
const LIFTED = 0.12; // m, likewise

const ahead = new Vector3();
const held = new Vector3();

export class DragTool {
  mode = 'grab'; // one of DRAG_MODES
  power = 1; // place in POWER
  lobo = false; // a lock also switches the mind off
  lastAction = ''; // of a click, for inspection
  grab: BodyGrab | null = null;
  // Never two of them together
  doorGrab: DoorGrab | null = null;
  thingGrab: ThingGrab | null = null;
  readonly target = new Vector3(); // where the held part is pulled
  charge = -1; // 0..1 of a throw, -1 while none is prepared
  tipFn: TipFn | null = null;
  private readonly line: DragLine;
  private readonly force = S.drag.maxForce; // N at power 1

  constructor(private readonly game: Game) {
    this.line = new DragLine(game.world.scene);
  }

  /** Once a frame, on real time. `active`: it is in the hand, and the hands are free. */
  update(
    dt: number,
    input: Input,
    camera: PerspectiveCamera,
    creatures: readonly Creature[],
    active: boolean,
  ): void {
    if (!active) {
      this.release();
      return;
    }
    if (input.justPressed('KeyL')) this.change();
    if (this.mode === 'team') this.chooseLoadout(input.wheel);
    S.drag.maxForce = this.force * POWER[this.power];
    camera.getWorldDirection(ahead);
    if (this.mode !== 'grab') {
      this.release();
      if (input.mouseJustPressed(0)) this.click(camera.position, creatures);
      return;
    }
    if (!this.holding && input.mouseJustPressed(0)) this.take(camera.position, creatures);
    if (this.grab) this.hold(this.grab, dt, input, camera);
    else if (this.doorGrab) this.holdDoor(this.doorGrab, dt, input, camera);
    else if (this.thingGrab) this.holdThing(this.thingGrab, dt, input, camera);
  }

  get holding(): boolean {
    return Boolean(this.grab || this.doorGrab || this.thingGrab);
  }

  /** Once per physics substep. */
  apply(): void {
    const { grab, target } = this;
    if (grab) grab.h.rag.setGrab(grab.i, target.x, target.y, target.z);
  }

  release(): void {
    this.charge = -1;
    if (this.grab) this.grab.h.grabbed = false;
    this.grab = null;
    this.doorGrab = null;
    const { thingGrab } = this;
    this.thingGrab = null;
    thingGrab?.place.dragRelease?.(thingGrab.thing);
    this.line.hide();
  }

  /** What the L key changes depends on the mode. */
  private change(): void {
    const { factions, audio } = this.game;
    if (this.mode === 'grab') {
      this.power = (this.power + 1) % POWER.length;
      this.lastAction = 'power';
    } else if (this.mode === 'pin') {
      this.lobo = !this.lobo;
      this.lastAction = this.lobo ? 'lobo' : 'pin';
    } else if (this.mode === 'team') factions.cycle();
    else return;
    audio.click(0.3);
  }

  /** The weapons for a fight: toward the player is the next. */
  private chooseLoadout(wheel: number): void {
    const { factions } = this.game;
    if (wheel !== 0 && factions.mode === 'fight') factions.cycleLoad(-Math.sign(wheel));
  }

  private click(eye: Vector3, creatures: readonly Creature[]): void {
    this.lastAction = CLICKS[this.mode]?.(this.game, eye, ahead, creatures, this.lobo) ?? this.lastAction;
  }

  private take(eye: Vector3, creatures: readonly Creature[]): void {
    const reach = handReach(this.game, eye, ahead, REACH);
    const found = nearestBody(creatures, eye, ahead, reach);
    this.thingGrab = pickThing(this.game, eye, ahead, found?.t ?? reach);
    if (this.thingGrab) return;
    this.doorGrab = pickDoor(this.game, eye, ahead, found?.t ?? reach);
    if (this.doorGrab || !found) return;
    const { c: h, particle, t } = found;
    this.grab = { h, i: particle, dist: Math.max(S.drag.minDist, t) };
    h.grabbed = h.rag.detached[particle] === 0; // who has lost the limb in the hand stands on
    h.rag.wake();
  }

  private hold(grab: BodyGrab, dt: number, input: Input, camera: PerspectiveCamera): void {
    const { minDist, maxDist } = S.drag;
    if (!input.mouseDown(0)) {
      this.release();
      return;
    }
    grab.dist = clamp(grab.dist + NOTCH * input.wheel, minDist, maxDist);
    if (input.down('KeyF')) this.charge = Math.min(1, Math.max(0, this.charge) + dt / CHARGE_T);
    else if (this.charge >= 0) {
      chargedThrow(grab, ahead, this.charge, POWER[this.power]);
      this.release();
      return;
    }
    this.pullTo(grab.dist, camera.position);
    if (input.mouseJustPressed(2)) {
      fling(grab, ahead, S.drag.throwSpeed * Math.sqrt(POWER[this.power]), 1);
      this.release();
      return;
    }
    held.fromArray(grab.h.rag.renderPose(this.game.physAlpha), 3 * grab.i);
    this.line.show(camera, held, this.charge, this.tipFn);
  }

  private holdDoor(grab: DoorGrab, dt: number, input: Input, camera: PerspectiveCamera): void {
    const { game, target } = this;
    const { minDist, maxDist, maxForce } = S.drag;
    if (!input.mouseDown(0)) {
      this.release();
      return;
    }
    grab.dist = clamp(grab.dist + NOTCH * input.wheel, minDist, maxDist);
    target.copy(camera.position).addScaledVector(ahead, grab.dist);
    const at = pullDoor(game, grab, target, dt, maxForce);
    const shoved = grab.d !== undefined && input.mouseJustPressed(2);
    if (shoved) shoveDoor(game, grab, at, ahead);
    if (shoved || isLost(grab, at, target)) this.release();
    else this.line.show(camera, at, -1, this.tipFn);
  }

  private holdThing(grab: ThingGrab, dt: number, input: Input, camera: PerspectiveCamera): void {
    const { minDist, maxDist } = S.drag;
    grab.dist = clamp(Math.max(grab.dist, minDist / 2) + NOTCH * input.wheel, NOTCH, maxDist);
    this.target.copy(camera.position).addScaledVector(ahead, grab.dist);
    const at = input.mouseDown(0) ? pullThing(grab, this.target, dt) : null;
    if (at) this.line.show(camera, at, -1, this.tipFn);
    else this.release();
  }

  /** A throw that is prepared draws the body back and up. */
  private pullTo(dist: number, eye: Vector3): void {
    const charge = Math.max(0, this.charge);
    const back = Math.min(dist - NEAREST * S.drag.minDist, DRAWN_BACK * charge);
    this.target.copy(eye).addScaledVector(ahead, dist - back);
    this.target.y += LIFTED * charge;
  }
}
