// fun-fx.ts: rules bent for fun. Most flags of `S.debug` are read where they matter; here is what has to be done when one
// is switched, what newcomers need, and what goes on every frame.

import type { Vector3 } from 'three';
import type { Creature } from '../body/creature/creature';
import type { ShotTrace } from '../body/health/ballistics';
import type { Human } from '../body/human/human';
import { isPerson } from '../body/human/person';
import { S } from '../core/settings';
import type { Game } from '../game';
import { Couples, followPartner, holdHands } from './couples';
import { burnFuses, putOutFuses } from './creeper';
import { dressSteve, isOrdinary, maskDeveloper, zombify } from './dressing-up';
import { FullWhite } from './full-white';
import { ironHit, lookIron, prepareSteel } from './iron';
import { LongDark } from './long-dark';
import { flipView } from './mirror';
import type { MyTurn } from './my-turn';
import { setPlanet } from './planets';
import { bulletStops } from './special-bullets';

type Debug = typeof S.debug;
/** Flags that are on or off. */
export type FunFlag = { [K in keyof Debug]: Debug[K] extends boolean ? K : never }[keyof Debug];

export const isFunFlag = (key: string): key is FunFlag => typeof Reflect.get(S.debug, key) === 'boolean';

const SCAN = 0.3; // s between two looks for newcomers
const REPAIRS = 4; // s
const MOST = 24; // creatures up to which everybody gets a partner at once

export class FunFx {
  private scanT = 0; // s
  private fixT = 0; // s
  private fuses = false; // the dead hiss
  private steel: Promise<void> | null = null; // programs of the iron look
  private dark: LongDark | null = null;
  private white: FullWhite | null = null;
  private readonly couples: Couples;

  constructor(
    private readonly game: Game,
    readonly myTurn: MyTurn,
  ) {
    this.couples = new Couples(game);
  }

  /** Writes the flag, and does what its change asks for. */
  set(key: FunFlag, on: boolean): void {
    const was = S.debug[key];
    Object.assign(S.debug, { [key]: on });
    if (on !== was) this.switched(key, on);
  }

  private switched(key: FunFlag, on: boolean): void {
    const { game } = this;
    const { creatures } = game;
    if (key === 'safehouse' && on) for (const c of creatures) zombify(c);
    else if (key === 'steve') for (const h of creatures.filter(isOrdinary)) dressSteve(h, on);
    else if (key === 'devDay') for (const h of creatures.filter(isOrdinary)) maskDeveloper(h, on);
    else if (key === 'couple') this.pairEverybody(on);
    else if (key === 'myTurn') this.myTurn[on ? 'begin' : 'end']();
    else if (key === 'ironNpc') void this.castIron(on);
    else if (key === 'longDark') {
      this.dark?.end();
      this.dark = on ? new LongDark(game) : null;
    } else if (key === 'fullWhite') {
      this.white?.end();
      this.white = on ? new FullWhite(game) : null;
    } else if (key === 'mirror') flipView(game, on);
  }

  private pairEverybody(on: boolean): void {
    const { creatures } = this.game;
    if (!on) this.couples.part();
    else for (const c of [...creatures]) if (creatures.length < MOST) this.pairUp(c);
  }

  private pairUp(c: Creature): void {
    const partner = isPerson(c) ? this.couples.pairUp(c) : null;
    if (partner) this.welcome(partner);
  }

  private async castIron(on: boolean): Promise<void> {
    if (on) {
      this.steel ??= prepareSteel(this.game);
      await this.steel;
    }
    for (const c of this.game.creatures) lookIron(c, S.debug.ironNpc);
  }

  /** False when there is no such planet. */
  setPlanet(name: string): boolean {
    return setPlanet(this.game, name);
  }

  /** Where a bullet of the player's has stopped. */
  bulletFx(p: Vector3, n: Vector3, dir: Vector3, pellets: number): void {
    bulletStops(this.game, p, n, dir, pellets);
  }

  /** True when an iron body stopped the bullet. */
  ironHit(
    c: Creature,
    res: Pick<ShotTrace, 't0'>,
    o: Vector3,
    dir: Vector3,
    speed: number,
    mass: number,
    by?: Creature,
  ): boolean {
    return ironHit(c, res, o, dir, speed, mass, by);
  }

  /** True when `h` went where a partner leads. */
  coupleTick(h: Human): boolean {
    return followPartner(h);
  }

  coupleHold(h: Human): void {
    holdHands(h);
  }

  /** Once a frame, also while the world stands still: then simDt is 0. */
  update(dt: number, simDt: number): void {
    const { game } = this;
    const { mirror, creeper, autoFix, myTurn } = S.debug;
    this.scanT -= dt;
    const scans = this.scanT <= 0;
    if (scans) {
      this.scanT = SCAN;
      for (const c of [...game.creatures]) if (!c._fun) this.welcome(c);
      this.couples.dropBroken();
    }
    if (myTurn) this.myTurn.update(dt, scans);
    this.dark?.update();
    if (mirror) flipView(game, true);
    if (this.fuses && !creeper) putOutFuses(game);
    this.fuses = creeper;
    if (creeper && simDt > 0) burnFuses(game);
    if (autoFix) this.repair(dt);
  }

  private welcome(c: Creature): void {
    const { safehouse, ironNpc, steve, devDay, couple } = S.debug;
    c._fun = true;
    if (safehouse) zombify(c);
    if (ironNpc) void this.steel?.then(() => lookIron(c, S.debug.ironNpc));
    if (!isOrdinary(c)) return;
    if (steve) dressSteve(c, true);
    if (devDay) maskDeveloper(c, true);
    if (couple) this.pairUp(c);
  }

  private repair(dt: number): void {
    const { vehicle } = this.game.player;
    if (!vehicle) return;
    this.fixT -= dt;
    if (this.fixT > 0) return;
    this.fixT = REPAIRS;
    vehicle.repair(true);
  }
}
