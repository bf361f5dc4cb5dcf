// chip.ts: a chip that sticks to a body lets the player into it: their eyes, and their keys in place of its decisions.
// On a car it lets them drive from afar.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { rootOf } from '../../body/creature/points';
import { isLiveZombie } from '../../body/human/states';
import { unpossess } from '../../body/mind/possession';
import type { Car } from '../../cars/car';
import type { Input } from '../../core/input';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { LiveThrowable } from '../../weapons/thrown/kinds';
import { newPossessInput, type PossessInput, readKeys, restKeys } from './host-keys';
import { enterHost, HostView, limitNeck, lookAround, placeCamera } from './host-view';
import { RemoteDriving } from './remote-driving';

/** What the player sees over the picture. */
export interface ChipScreen {
  /** `lost`: over everything. */
  say(text: string, seconds: number, lost?: boolean): void;
  update(dt: number): void;
  /** Shares 0..1 of darkness and of red. */
  tint(dark: number, red: number): void;
  clear(): void;
}

interface Link {
  readonly g: LiveThrowable; // the chip
  readonly c: Creature | null; // a body,
  readonly car: Car | null; // or else a car
}

const isDead = ({ zombie, phys }: Creature): boolean => (zombie ? zombie.dead : phys.dead);

function kindOf({ c }: Link): 'car' | 'zombie' | 'human' | 'animal' {
  if (!c) return 'car';
  if (isLiveZombie(c)) return 'zombie';
  return c.def.kind === 'human' ? 'human' : 'animal';
}

export class ChipCtl {
  link: Link | null = null;
  view = false; // looks through it
  third = false; // from behind
  readonly pin: PossessInput = newPossessInput();
  readonly cam = new HostView();
  private readonly remote: RemoteDriving;

  constructor(
    readonly game: Game,
    private readonly screen: ChipScreen | null = null,
  ) {
    this.remote = new RemoteDriving(game);
  }

  get viewing(): boolean {
    return this.view && this.link !== null;
  }

  /** Whose eyes the player looks through. */
  get host(): Creature | null {
    return this.view ? (this.link?.c ?? null) : null;
  }

  get car(): Car | null {
    return this.link?.car ?? null;
  }

  get label(): string {
    return this.link ? `${t('chip.link')} · ${t(`chip.${kindOf(this.link)}`)}` : '';
  }

  get hintKey(): string {
    if (!this.link) return '';
    if (this.car) return this.view ? 'hint.chip.carv' : 'hint.chip.car';
    return this.view ? `hint.chip.${kindOf(this.link)}` : 'hint.chip.c';
  }

  focus(out: Vector3): Vector3 {
    const { host, car } = this;
    if (car) return out.copy(car.pos);
    return host ? rootOf(host, out) : out;
  }

  /** A chip has stuck to something. */
  attach(g: LiveThrowable, to: { car: Car } | { c: Creature }): void {
    if ('c' in to ? isDead(to.c) : to.car === this.game.player.vehicle) return;
    if (this.link) {
      const other = this.link.g !== g;
      this.release();
      if (other) this.screen?.say(t('chip.void'), 1.6);
    }
    g.link = true;
    this.link = { g, c: null, car: null, ...to };
    this.screen?.say(`${t('chip.linked')} · ${t(`chip.${kindOf(this.link)}`)}`, 1.4);
  }

  /** Once a frame on real time, before the player moves. `can`: nothing else has the player's eyes or hands. */
  update(dt: number, input: Input, running: boolean, can: boolean): void {
    this.checkLink();
    this.screen?.update(dt);
    const { link } = this;
    if (!link) return;
    if ((running && can && input.justPressed('KeyV')) || (this.view && !can)) this.toggle(link);
    if (!this.view || !running) {
      restKeys(this.pin);
      return;
    }
    const { c } = link;
    if (!c) {
      this.remote.lookAround(input);
      return;
    }
    lookAround(this.cam, input);
    if (!this.third) limitNeck(this.cam, c);
    if (input.justPressed('KeyB')) this.third = !this.third;
    readKeys(this.pin, this.game, c, this.cam, input);
  }

  /** Each frame, before physics. `on`: the keys are the game's. */
  drive(input: Input, on: boolean, dt: number): void {
    if (this.car) this.remote.drive(this.car, input, on, this.view, dt);
  }

  /** After the bodies have been posed. */
  camera(dt: number): void {
    const { host, car } = this;
    if (car && this.view) this.remote.placeCamera(car, dt);
    if (!host) return;
    placeCamera(this.cam, this.game, host, this.third, dt);
    const dark = isLiveZombie(host) ? 0 : Math.max(0, Math.min(1, (0.75 - host.phys.conscious) / 0.5));
    this.screen?.tint(dark, this.cam.hitT / 0.25);
  }

  clear(): void {
    if (this.link) this.release();
  }

  /** Back to the player's own body; the link stays. */
  leaveView(): void {
    if (this.link && this.view) this.toggle(this.link);
  }

  private toggle(link: Link): void {
    this.view = !this.view;
    const { c, car } = link;
    if (!this.view) this.leave(link);
    else if (car) this.remote.enter(car);
    else if (c) {
      enterHost(this.cam, c);
      this.pin.enter = null;
      c.possessed = this.pin;
    }
  }

  private leave({ c, car }: Link): void {
    if (car) this.remote.leave(car);
    if (!c) return;
    unpossess(c);
    this.screen?.tint(0, 0);
  }

  private checkLink(): void {
    const { link, game } = this;
    if (!link) return;
    const { g, c, car } = link;
    const drives = car !== null && game.cars.includes(car) && car.group.visible; // traffic leaves into the fog
    const there = c ? game.creatures.includes(c) && !isDead(c) : drives;
    if (there && game.grenades.live.includes(g) && holdsOn(link)) return;
    const watched = this.host !== null;
    this.release();
    this.screen?.say(t('chip.lost'), watched ? 1.8 : 1.2, watched);
  }

  private release(): void {
    if (!this.link) return;
    const { link } = this;
    link.g.link = false;
    this.view = false;
    this.leave(link);
    if (link.car) this.remote.release(link.car);
    this.link = null;
  }
}

function holdsOn({ g: { stuck }, c, car }: Link): boolean {
  if (stuck?.to === 'body') return stuck.c === c;
  if (stuck?.to === 'door') return car !== null && stuck.door.door?.attach === car; // in its window
  return stuck?.to === 'car' && stuck.car === car;
}
