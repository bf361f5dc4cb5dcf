// stop.ts: the player is a police officer who has just stopped a car. Most of it is routine, and then it may not be. All
// fields and method names; the work stands in the file of its concern.

import { Vector3 } from 'three';
import type { Human } from '../../body/human/human';
import type { Car } from '../../cars/car';
import type { Police } from '../../cars/police/dress';
import type { CarSeat } from '../../cars/specs/spec';
import type { Input } from '../../core/input';
import { tr } from '../../core/text';
import type { Game } from '../../game';
import type { ArmKind } from '../../weapons/carried/record';
import type { StopSpec } from '../../world/course';
import { cardModel, ticketModel } from '../papers';
import { Scenario } from '../scenario';
import * as attack from './attack';
import * as backup from './backup';
import { begin, setUp } from './begin';
import { driverSeat, stillCars } from './cars';
import { type EventId, setEvent, VIOLATIONS, type Violation } from './events';
import * as getaway from './getaway';
import * as incident from './incident';
import { footRun } from './on-foot';
import type * as records from './records';
import { rehearse } from './rehearse';
import { conduct } from './result';
import * as seat from './seat-fire';
import { step } from './step';
import { copSuspectsOf, suspectsOf } from './suspects';
import * as talk from './talk';
import { trigger } from './tricks';
import * as warrant from './warrant';
import { watchScene } from './watch';

export class TrafficStop extends Scenario {
  // The street's cars
  readonly police: Car; // the player's
  readonly backup: Car;
  readonly pool: readonly Car[]; // one of which is stopped
  life: records.Street | null = null; // passing cars and people

  // What is handed over
  readonly card = cardModel();
  readonly ticket = ticketModel();
  readonly cardPos = new Vector3();
  readonly winPos = new Vector3(); // at the driver's window

  // ---- of this stop: all that `begin` sets back. Seconds; `...At` are world time, -1: not yet

  stage: records.Stage = 'incar';

  // Whom the player has stopped
  car: Car;
  drvSeat: CarSeat;
  winIdx = 2; // the driver's window
  people: Human[] = []; // the driver, who is in front beside him, who is in the back
  driver: Human | null = null;
  name = '';
  plate = '';
  viol: Violation = VIOLATIONS[0];

  // Drawn and hidden
  override event: EventId = 'none';
  idResult: records.IdResult = 'valid';
  attacker: Human | null = null;
  when: records.Moment = 'check';
  trigAt = 0; // share of the licence check

  // The routine
  prog = 0; // 0..1, of the check, then of the citation
  checkT = 0;
  cardT = 0; // that the licence has been held out
  handT = 0; // since the driver's hand came out
  leaveT = 0;
  winK = 0; // 0 shut .. 1 down
  winWant = 0;
  offer: records.Offer | null = null;
  readonly once = new Set<records.Once>();
  hornT = 0; // world time until which the leaving car doesn't sound its horn again

  screenAt = 0; // world time from which the laptop may show something else

  // Who is dealt with, besides `hostiles`
  runners: Human[] = [];
  walker: Human | null = null; // comes up to the player, unarmed as it seems
  custody: Human | null = null; // was told to get out last
  held: Human[] = []; // everybody who did as told
  victims: Human[] = []; // attacked nobody, and was hurt or ordered out
  readonly firedOn = new Set<Human>(); // on whom the player used force without cause
  discharges = 0; // shots without cause
  shotT = -1; // world time of anybody's last one
  bombed = false; // something went off near the car: a grenade, a burning bottle, a tank

  // Trouble
  trig = false; // the event has begun
  panicT = 0; // left of everybody's fright after a shot
  aimT = 0; // that a gun has pointed at the car
  doorT = 0; // that the one in custody can't open his door
  fogTold = false; // the player is on the way out, and knows it
  fightT = -1;

  // The getaway
  fleeCar = false;
  fleeT = 0;
  fleeV = 0; // m/s, a frame ago
  carStopped = false; // it has given up
  carStopT = 0; // that it has been stuck
  panicky: getaway.PanicDriver | null = null;

  // Backup
  panicAt = -1; // the panic button is pressed
  backupAt = -1; // the other car sets out
  backupT = -1; // it arrived
  backupState: records.BackupState = 'home';
  backupStuckT = 0; // that it stands on its way
  cops: Human[] = [];
  callIn = false; // for a chase on foot

  later: records.Delayed[] = [];
  private readonly asked: Human[] = [];
  private readonly askedByCops: Human[] = [];
  readonly policeHome = new Vector3();

  constructor(
    game: Game,
    readonly cfg: StopSpec,
  ) {
    super(game);
    const { cars } = game;
    this.police = cars[cfg.police];
    this.backup = cars[cfg.backup];
    this.pool = cfg.civ.map((i) => cars[i]);
    this.car = this.pool[0];
    this.drvSeat = driverSeat(this.car);
    setUp(this);
  }

  /** Their equipment as patrol cars, once they have a body. */
  get pc(): Police | null {
    return this.police.police;
  }
  get bc(): Police | null {
    return this.backup.police;
  }

  // ---- its life

  override begin(): void {
    super.begin();
    begin(this);
  }

  /** Also after the end: lights flash, and who passes by goes on. */
  override update(dt: number, simDt: number, input: Input, showUI: boolean): void {
    const over = this.ended;
    super.update(dt, simDt, input, showUI);
    if (over && this.ended) this.life?.update(simDt);
    const { simTime } = this.game;
    this.pc?.flash(simTime, true);
    this.bc?.flash(simTime, this.backupState !== 'home');
  }

  protected tick(_dt: number, simDt: number): void {
    step(this, simDt);
  }

  override end(ok: boolean, title: string, lines: string[]): void {
    if (!this.trig && this.fightT < 0) this.event = 'none'; // it never came to that: no witness tells of it
    super.end(ok, title, lines);
    stillCars(this);
  }

  protected override combat(): boolean {
    return this.life?.hot() ?? false;
  }

  protected override gunfire(): boolean {
    return this.shotT >= 0;
  }

  /** For scripts: begins anew, with that event and at that stage. */
  rehearse(event: string, stage?: string): void {
    rehearse(this, event, stage);
  }

  /** Fixes the hidden event. `accK`: chance that another occupant takes part. */
  setEvent(event: EventId, accK?: number): void {
    setEvent(this, event, accK);
  }

  protected override blame(): string[] {
    return conduct(this);
  }

  // ---- what is said

  protected override _dialog(dt: number): void {
    if (talk.goesOn(this)) super._dialog(dt);
  }
  /** At once, whatever else is said. Without `who` the narrator speaks. */
  _say(who: string, text: string, dur: number): void {
    this.ui.say(who, text, dur);
  }
  /** The stop turns away from what it was about. */
  _interrupt(): void {
    talk.interrupt(this);
  }
  /** What the player is to do. */
  _goal(text: string, head = tr('TRAFFIC STOP', '交通攔檢')): void {
    this.ui.setObjective(head, text);
  }
  /** In so many seconds of world time, unless the stop has ended. */
  _after(seconds: number, fn: () => void): void {
    this.later.push({ at: this.game.simTime + seconds, fn });
  }
  /** True only the first time in a stop. */
  _once(what: records.Once): boolean {
    if (this.once.has(what)) return false;
    this.once.add(what);
    return true;
  }

  // ---- the routine

  /** Gets out, and waits with raised hands to be restrained. */
  _comply(h: Human): void {
    warrant.comply(this, h);
  }
  /** A wanted driver is told to get out. */
  _orderDriver(): void {
    warrant.orderDriver(this);
  }

  // ---- somebody attacks

  /** The event's trick, or flight, during the licence check. */
  _trigger(): void {
    trigger(this);
  }
  _hostile(h: Human, arm: ArmKind, o: records.HostileOptions = {}): void {
    attack.turnHostile(this, h, arm, o);
  }
  _fight(): void {
    attack.startFight(this);
  }
  _accomplice(h: Human): void {
    attack.joinAttack(this, h);
  }
  _turned(h: Human): void {
    attack.attackAsTurned(this, h);
  }
  /** Shoots from his seat from now on, */
  _attackWindow(h: Human): void {
    seat.attackFromSeat(this, h);
  }
  /** frame by frame. */
  _winShoot(h: Human, dt: number): boolean {
    return seat.shootFromSeat(this, h, dt);
  }

  // ---- what the player does to them

  /** May end the stop. */
  _watch(dt: number): void {
    watchScene(this, dt);
  }
  _playerShot(): void {
    incident.playerShot(this);
  }
  /** Something goes off that nobody holds, `loud` x a pistol. */
  _blast(at: Vector3, loud?: number): void {
    incident.blast(this, at, loud);
  }
  _incident(h: Human, byPlayer: boolean): void {
    incident.incident(this, h, byPlayer);
  }

  // ---- flight and backup

  _bolt(): void {
    getaway.bolt(this);
  }
  _footRun(h: Human): void {
    footRun(this, h);
  }
  _backupTick(dt: number): void {
    backup.backupTick(this, dt);
  }

  // ---- arrests: the player's, and those of the officers who come

  /** One list, filled anew at each question, as the next one. */
  override suspects(): readonly Human[] {
    return suspectsOf(this, this.asked);
  }
  copSuspects(): readonly Human[] {
    return copSuspectsOf(this, this.askedByCops);
  }
  canOrderOut(h: Human): boolean {
    return incident.canOrderOut(this, h);
  }
  orderOut(h: Human): void {
    incident.orderOut(this, h);
  }
  onForce(h: Human): void {
    incident.onForce(this, h);
  }
  onExtracted(h: Human): void {
    backup.onExtracted(this, h);
  }
  say(_h: Human, what: 'taser' | 'staydown'): void {
    backup.officerSays(this, what);
  }
}
