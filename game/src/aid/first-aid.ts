// first-aid.ts: helping people by hand: compressions, a defibrillator, dressings and injections. What the drugs do is the
// body's own affair; here it is decided what is done to whom, and what the player is told.

import { type Mesh, type PerspectiveCamera, Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import { groundTo } from '../body/creature/points';
import type { Wound } from '../body/creature/wounds';
import { infect } from '../body/zombie/infection';
import type { Input } from '../core/input';
import { t } from '../core/text';
import type { Game } from '../game';
import type { Player } from '../player/player';
import { reachTo } from '../player/stature';
import { firstHit } from '../world/first-hit';
import { callCrew, calledTo, PhoneScreen } from './calls';
import { compress, type Rhythm } from './compressions';
import { drawProp } from './crew/hand-props';
import { stepTeam } from './crew/phases';
import type { EmsTeam } from './crew/records';
import { abortTeam, endTeam, mustAbort, startTeam } from './crew/team';
import { type Device, drawAed, placeAed, removeAed, stepAed } from './defibrillator';
import { dress, openWound, tourniquet } from './dressings';
import { dropFollowers, type Follower, syncFollowers } from './followers';
import { HeldItems, USE } from './held-items';
import { Message } from './message';
import { type Released, stepReleased } from './released';

const REACH = 2.2; // m
const STAYS = 30; // s that a bag which a crew leaves behind lies about
const CARES = 10; // s after a treatment in which the player still has to do with somebody
const TAKES_BACK = 2.7; // m
const SHAKE = 0.004; // in each frame of a push

const HEARD = 25; // m from the patient at which a crew is understood

const eye = new Vector3();
const ahead = new Vector3();

interface Target {
  readonly h: Creature;
  readonly point: Vector3;
}

export class FirstAid implements Rhythm {
  readonly devices: Device[] = [];
  readonly tqs: Follower[] = [];
  readonly teams: EmsTeam[] = [];
  readonly pending: { h: Creature; t: number }[] = []; // s until a crew comes
  readonly bags: { bag: Mesh; t: number }[] = []; // left behind, s ago
  readonly released: Released[] = []; // medics no longer at work
  useT = -1; // s of real time since something was used, -1 when the hand is free
  cprPhase = 0;
  cprTime = 0;
  readonly held: HeldItems;
  private readonly message = new Message();
  private readonly phone = new PhoneScreen();
  private simDt = 0; // s, of the last step
  private readonly cared = { c: null as Creature | null, t: 0 }; // whom the player treated last, s ago

  constructor(readonly game: Game) {
    this.held = new HeldItems(game.vm.scene);
  }

  get visible(): boolean {
    return this.held.visible;
  }

  /** Once a frame on real time. `active`: the hand is free to use `tool`. */
  update(
    dt: number,
    simDt: number,
    input: Input,
    camera: PerspectiveCamera,
    active: boolean,
    tool: string,
  ): void {
    this.message.update(dt);
    this.cared.t += dt;
    if (this.useT >= 0) this.useT += dt;
    if (this.useT > USE) this.useT = -1;
    if (!active) return;
    if (tool === 'cpr') this.pump(simDt, input, camera);
    else if (tool === 'aed' && input.mouseJustPressed(2)) this.takeBack(camera);
    else if (input.mouseJustPressed(0) && this.useT < 0) this.use(tool, camera);
  }

  /** Once a frame on world time. */
  step(dt: number): void {
    this.simDt = dt;
    if (dt <= 0) return;
    this.stepCrews(dt);
    if (this.devices.length > 0) for (const device of [...this.devices]) stepAed(this, device, dt);
    const { creatures } = this.game;
    for (let i = 0; i < creatures.length; i++) {
      const c = creatures[i];
      if (c.state === 'dead' && !c.phys.dead) revive(c);
    }
  }

  /** Moves what rides on bodies, after they have been posed for the picture. */
  sync(): void {
    const { devices, tqs, teams } = this;
    for (let i = 0; i < devices.length; i++) drawAed(this, devices[i], this.simDt);
    syncFollowers(this.game, tqs);
    for (let i = 0; i < teams.length; i++) teams[i].medics.forEach(drawProp);
  }

  updateView(dt: number, tool: string, player: Player): void {
    this.held.update(dt, tool, player, this.useT);
    const { audio } = this.game;
    const rings = this.phone.update(dt, this.held.shows('ems'), this.pending.length > 0);
    if (rings && !audio.still) audio.notify();
  }

  clear(): void {
    for (const team of [...this.teams]) endTeam(this, team);
    for (const { bag } of this.bags) this.game.world.scene.remove(bag);
    this.pending.length = this.bags.length = this.released.length = 0;
    for (const device of [...this.devices]) removeAed(this, device);
    dropFollowers(this.game, this.tqs);
  }

  msg(text: string, dur?: number): void {
    this.message.show(text, dur);
  }

  dress(h: Creature, w: Wound): 'bandaid' | 'gauze' {
    return dress(h, w);
  }

  tourniquet(h: Creature, w: Wound): void {
    this.tqs.push(tourniquet(h, w));
  }

  compress(h: Creature, dt: number, rhythm: Rhythm): number {
    return compress(h, dt, rhythm);
  }

  /** Somebody leaves the world: what was on the body goes too. */
  forget(c: Creature): void {
    for (const device of this.devices.filter(({ h }) => h === c)) removeAed(this, device);
    const own = this.tqs.filter(({ h }) => h === c);
    for (const follower of own) this.tqs.splice(this.tqs.indexOf(follower), 1);
    dropFollowers(this.game, own);
  }

  /** A crew speaks. */
  say({ patient }: EmsTeam, text: string, dur = 3.5): void {
    if (this.isNear(patient, HEARD)) this.msg(`${t('fa.ems')}: ${t(text)}`, dur);
  }

  /** What a crew says on the phone, which the player hears anywhere. */
  answer(text: string): void {
    this.msg(`${t('fa.ems')}: ${t(text)}`, 3.5);
  }

  /** Whether the player is treating somebody. */
  caresFor(c: Creature): boolean {
    return this.cared.c === c && this.cared.t < CARES;
  }

  isNear(c: Creature, m: number): boolean {
    const { x, z } = this.game.camera.position;
    return groundTo(c, x, z) < m;
  }

  private stepCrews(dt: number): void {
    if (this.pending.length + this.teams.length + this.bags.length + this.released.length === 0) return;
    for (const call of [...this.pending]) {
      call.t -= dt;
      if (call.t > 0) continue;
      this.pending.splice(this.pending.indexOf(call), 1);
      startTeam(this, call.h);
    }
    for (const team of [...this.teams]) {
      if (mustAbort(this, team)) abortTeam(this, team);
      else stepTeam(this, team, dt);
    }
    for (const left of [...this.bags]) {
      left.t += dt;
      if (left.t > STAYS) left.bag.position.y -= 0.15 * dt;
      if (left.t <= STAYS + 3) continue;
      this.game.world.scene.remove(left.bag);
      this.bags.splice(this.bags.indexOf(left), 1);
    }
    stepReleased(this.game, this.released, dt);
  }

  // ---- what the player does

  private target(camera: PerspectiveCamera, reach: number): Target | null {
    camera.getWorldPosition(eye);
    camera.getWorldDirection(ahead);
    const { player } = this.game;
    const bends = player.taller + player.wider; // m
    const { body, t: far } = firstHit(this.game, eye, ahead, reach + bends, true);
    if (!body) return null;
    const point = eye.clone().addScaledVector(ahead, far);
    return bends > 0 && reachTo(player, point) > reach ? null : { h: body, point };
  }

  private touch(c: Creature): void {
    this.game.lastTouched = this.cared.c = c;
    this.cared.t = 0;
  }

  /** Compressions run on world time: none pile up while it stands still. */
  private pump(simDt: number, input: Input, camera: PerspectiveCamera): void {
    if (!input.mouseDown(0)) {
      this.cprTime = 0;
      return;
    }
    const target = this.target(camera, REACH);
    const pressed = input.mouseJustPressed(0);
    if (!target) {
      if (pressed) this.msg(t('fa.noTarget'), 1.5);
      return;
    }
    this.touch(target.h);
    compress(target.h, simDt, this);
    if (simDt > 0 && this.cprPhase < 0.5) this.game.player.addShake(SHAKE);
    if (pressed && !target.h.phys.cardiacArrest) this.msg(t('fa.cpr.hasPulse'), 2.5);
  }

  private takeBack(camera: PerspectiveCamera): void {
    const target = this.target(camera, TAKES_BACK);
    const device = this.devices.find(({ h, owner }) => h === target?.h && owner === 'player');
    if (!device) return;
    removeAed(this, device);
    this.msg(t('fa.aed.removed'));
  }

  private call(camera: PerspectiveCamera): void {
    this.useT = 0;
    const { car, body } = calledTo(this.game, camera);
    let answer = 'fa.ems.noTarget';
    if (car) answer = this.game.ext.callCrew(car);
    else if (body) answer = callCrew(this, body);
    const placed = answer.endsWith('.called');
    this.msg(t(answer), placed ? undefined : 2);
    if (!placed) return;
    this.phone.callT = 0;
    this.game.audio.click();
  }

  private use(tool: string, camera: PerspectiveCamera): void {
    if (tool === 'ems') {
      this.call(camera);
      return;
    }
    const target = this.target(camera, REACH);
    if (!target) {
      this.msg(t('fa.noTarget'), 1.5);
      return;
    }
    this.useT = 0;
    const { h, point } = target;
    this.touch(h);
    if (tool === 'aed') placeAed(this, h, 'player');
    else if (tool === 'bandage') this.bandage(h, point);
    else if (tool === 'zserum') this.injectSerum(h, point);
    else this.inject(tool, h, point);
  }

  private bandage(h: Creature, point: Vector3): void {
    const wound = openWound(h, point);
    this.msg(t(wound ? `fa.${dress(h, wound)}` : 'fa.noWound'), 2);
  }

  private injectSerum(h: Creature, point: Vector3): void {
    this.game.audio.med('syringe', point);
    this.msg(t(infect(h, true) ? 'fa.zserum' : 'fa.zserum.no'), 2.5);
  }

  private inject(tool: string, { phys }: Creature, point: Vector3): void {
    if (tool === 'painkiller') phys.giveAnalgesic();
    else if (tool === 'hemostat') phys.giveTXA();
    else if (tool === 'sedative') phys.giveSedative();
    else return;
    this.game.audio.med('syringe', point);
    this.msg(t(`fa.${tool}`), 2);
  }
}

/** Whatever has brought the pulse back. The setter of states never leaves death. */
function revive(c: Creature): void {
  c.state = 'unconscious';
  c.stateT = 0;
}
