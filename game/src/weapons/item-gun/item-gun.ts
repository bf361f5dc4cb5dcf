// item-gun.ts: the item launcher: vehicles, people and animals fly out of it, as fast as the player likes.

import { type PerspectiveCamera, Quaternion, Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import type { Input } from '../../core/input';
import { clamp, FRACTION } from '../../core/maths';
import { pick, uniform } from '../../core/random';
import { store, stored } from '../../core/stored';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { Player } from '../../player/player';
import { raise } from '../aimed';
import { IL_TYPES, type Payload } from '../attachments/saved';
import type { GunModel } from '../long-guns/model-data';
import type { Viewmodel } from '../viewmodel';
import { type Aim, findRoom, launchBody, launchVehicle } from './launching';
import { type MakeVehicle, VehiclePool } from './vehicle-pool';
import { ItemGunView } from './view';

export type Kind = Exclude<Payload, 'random'>;

const KMH_MIN = 10;
const KMH_MAX = 300;
const KMH_STEP = 10;
const KMH = 80; // at first
const STORE_KEY = 'quv.itemgun.kmh';

const ANYTHING: readonly (readonly [Kind, number])[] = [
  ['vehicle', 1],
  ['human', 1.4],
  ['animal', 1],
];
/**
 * Counted from the launch. A vehicle that is still being made starts no cooldown until it flies.
 */
const CD: Readonly<Record<Kind, number>> = { vehicle: 0.9, human: 0.4, animal: 0.4 }; // s until the next
const JAMMED = 0.35; // s, after a launch that came to nothing
const MAX_C = 40; // people and animals that stay
const RAISE = 2.2 / 0.3; // 1/s
const HEARD = 0.5; // x a pistol

const HEAVY = { kick: 5, climb: 1.6, shake: 0.35 }; // degrees of climb
const LIGHT = { kick: 3, climb: 0.8, shake: 0.15 };

const turn = new Quaternion();
const place = new Vector3();

/**
 * Decides when something flies and what it is. `update` runs down the cooldown, has the pool
 * prepare a vehicle and calls `fire`, which settles the kind, fills `aim` and hands over to one of
 * the two launch methods. Their answer, whether anything flew, chooses between recoil with the
 * full cooldown and a dry click with a short one.
 */
export class ItemGun {
  kmh = restoreSpeed();
  cd = FRACTION; // s
  last: Kind | null = null; // what flew
  /**
   * Holds just what this launcher fired, so `trim` doesn't touch other people or animals. Who has
   * left the game in another way stays listed until `trim` comes to them.
   */
  readonly launched: Creature[] = []; // the latest last
  readonly pool: VehiclePool;
  readonly view: ItemGunView;
  /**
   * Keeps the kind that was drawn, so that a random choice isn't drawn anew while the vehicle is
   * being made.
   */
  private due: Kind | null = null; // asked for, but not made yet
  /**
   * One object, filled again at each launch; `recoil` still reads the eye and the speed from it
   * afterwards.
   */
  private readonly aim: Aim = { eye: new Vector3(), way: new Vector3(), speed: 0 };

  constructor(
    readonly game: Game,
    vm: Pick<Viewmodel, 'scene' | 'camera'>,
    make: MakeVehicle,
  ) {
    this.pool = new VehiclePool(game, make);
    this.view = new ItemGunView(vm);
  }

  get type(): Payload {
    const { il } = this.game.mods;
    // A setting that isn't among the known types counts as a vehicle.
    return IL_TYPES.includes(il) ? il : 'vehicle';
  }

  get label(): string {
    return `${this.kmh} km/h`;
  }

  get what(): string {
    return t(`il.${this.type}`);
  }

  get visible(): boolean {
    return this.view.visible;
  }

  /** Once a frame, on real time. `active`: it is in the hand, and the hands are free. */
  update(dt: number, input: Input, camera: PerspectiveCamera, active: boolean): void {
    // Comes before the check of `active`, so the cooldown also runs down while the launcher is put
    // away.
    this.cd = Math.max(0, this.cd - dt);
    if (!active) {
      // Putting it away cancels a vehicle that was asked for; otherwise it would fly when the
      // launcher is next taken up.
      this.due = null;
      return;
    }
    const { player } = this.game;
    if (this.type === 'vehicle' || this.type === 'random') this.pool.prepare();
    this.turnSpeed(input);
    raise(player, input, false, RAISE, dt);
    player.scopeZoom = 1;
    // What is due flies without the button being held: one short click is enough, even if the
    // vehicle takes some frames to make.
    if ((input.mouseDown(0) || this.due) && this.cd <= 0) this.fire(camera);
  }

  fire(camera: PerspectiveCamera): void {
    const { game, aim, type, pool } = this;
    const kind = this.due ?? (type === 'random' ? pick(ANYTHING) : type);
    // While the pool isn't ready this returns before the aim is read and before `cd` is set. So
    // `update` tries again the next frame, and the vehicle follows the aim of the moment when it
    // leaves.
    this.due = kind === 'vehicle' && !pool.isReady ? kind : null;
    if (this.due) return;
    aim.eye.copy(camera.position);
    // Turning a unit vector keeps its length at 1, as `Aim` demands; the speed is kept apart from
    // it.
    aim.way.set(0, 0, -1).applyQuaternion(game.player.aimQuat(turn));
    aim.speed = this.kmh / 3.6;
    const flew = kind === 'vehicle' ? this.launchVehicle() : this.launchBody(kind);
    this.cd = flew ? CD[kind] : JAMMED;
    if (!flew) game.audio.dryFire();
    else {
      this.last = kind;
      this.recoil(kind);
    }
  }

  private launchVehicle(): boolean {
    const { game, pool, aim } = this;
    const car = pool.next();
    if (!car) return false;
    // Asked before `take`, so a vehicle without room stays in the pool. `refuse` draws the next
    // kind anew, or a bus in a narrow place could block the launcher for good.
    if (!findRoom(game, car, aim, place)) {
      pool.refuse();
      return false;
    }
    // The argument `pool.take(car)` is evaluated first: the vehicle is in the game's list, or
    // repainted and moved to the end, before it is placed and sent off.
    launchVehicle(car, aim, place, pool.take(car));
    return true;
  }

  private launchBody(kind: 'human' | 'animal'): boolean {
    const { game, launched } = this;
    const c = launchBody(game, kind, this.aim);
    if (!c) return false;
    game.lastTouched = c;
    launched.push(c);
    // Runs after the push, so the new one counts: the 41st makes the first one that may go leave.
    trim(game, launched);
    return true;
  }

  private recoil(kind: Kind): void {
    const { game, aim, view } = this;
    const { kick, climb, shake } = kind === 'vehicle' ? HEAVY : LIGHT;
    // Added to the speed that the spring still has, so quick shots build on each other.
    view.kick.speed += kick;
    game.player.addRecoil(climb, uniform(-0.2, 0.2), 0.05);
    game.player.addShake(shake);
    game.audio.itemLaunch(kind, aim.speed);
    game.onGunshot(aim.eye, HEARD);
  }

  private turnSpeed(input: Input): void {
    if (!input.wheel) return;
    // Counts the direction of the wheel, not how far it turned: one call changes 10 km/h at most.
    // At 300 a further turn up stays at 300.
    const kmh = clamp(this.kmh + KMH_STEP * Math.sign(input.wheel), KMH_MIN, KMH_MAX);
    // Used up even at the limits, so that whoever reads the wheel later in the frame doesn't act
    // on it too.
    input.wheel = 0;
    if (kmh === this.kmh) return;
    this.kmh = kmh;
    store(STORE_KEY, String(kmh));
    // The tone rises with the speed: 640 at 10 km/h, 920 at 80, 1800 at 300.
    this.game.audio.lockBeep(600 + 4 * kmh, 0.035, 0.07);
  }

  // ---- what is seen

  setModel(model: GunModel): void {
    this.view.setModel(model);
  }

  updateView(
    dt: number,
    tool: string,
    player: Player,
    mouseDX: number,
    mouseDY: number,
    camera: PerspectiveCamera,
  ): void {
    this.view.update(dt, this, tool === 'itemgun', player, mouseDX, mouseDY, camera);
  }
}

/** The first leave, except who is possessed or held. */
function trim(game: Game, launched: Creature[]): void {
  const { creatures, drag } = game;
  // `i` moves on only past those who are kept; after a splice the next one has slipped into the
  // same place. If too many are possessed or held, the list stays longer than 40.
  for (let i = 0; i < launched.length && launched.length > MAX_C; ) {
    const c = launched[i];
    const present = creatures.includes(c);
    if (present && (c.possessed || drag?.grab?.h === c)) {
      i++;
      continue;
    }
    launched.splice(i, 1);
    // Who is no longer among the creatures just drops off the list.
    if (present) game.remove(c);
  }
}

function restoreSpeed(): number {
  const kmh = Number.parseFloat(stored(STORE_KEY) ?? '');
  // What doesn't parse is NaN and fails both comparisons, so it gives 80, as does a number out of
  // range such as 500.
  return kmh >= KMH_MIN && kmh <= KMH_MAX ? kmh : KMH;
}
