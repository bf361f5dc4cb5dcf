// chip.ts: a chip that sticks to a body lets the player into it: their eyes, and their keys in place of its decisions.

import type { Vector3 } from 'three';
import type { Creature } from '../../body/creature/creature';
import { isLiveZombie } from '../../body/human/states';
import { unpossess } from '../../body/mind/possession';
import type { Car } from '../../cars/car';
import type { Input } from '../../core/input';
import { t } from '../../core/text';
import type { Game } from '../../game';
import type { PossessInput } from '../../ports';
import type { LiveThrowable } from '../../weapons/thrown/kinds';
import { newPossessInput, readKeys, restKeys } from './host-keys';
import { enterHost, HostView, limitNeck, lookAround, placeCamera } from './host-view';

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
  readonly c: Creature;
}

const isDead = ({ zombie, phys }: Creature): boolean => (zombie ? zombie.dead : phys.dead);

const kindOf = (c: Creature): 'zombie' | 'human' | 'animal' =>
  isLiveZombie(c) ? 'zombie' : c.def.kind === 'human' ? 'human' : 'animal';

export class ChipCtl {
  link: Link | null = null;
  view = false; // looks through it
  third = false; // from behind
  readonly car: Car | null = null; // comes with the cars
  readonly pin: PossessInput = newPossessInput();
  readonly cam = new HostView();

  constructor(
    readonly game: Game,
    private readonly screen: ChipScreen | null = null,
  ) {}

  get viewing(): boolean {
    return this.view && this.link !== null;
  }

  /** Whose eyes the player looks through. */
  get host(): Creature | null {
    return this.view ? (this.link?.c ?? null) : null;
  }

  get label(): string {
    return this.link ? `${t('chip.link')} · ${t(`chip.${kindOf(this.link.c)}`)}` : '';
  }

  get hintKey(): string {
    if (!this.link) return '';
    return this.view ? `hint.chip.${kindOf(this.link.c)}` : 'hint.chip.c';
  }

  focus(out: Vector3): Vector3 {
    const { link } = this;
    return link ? out.fromArray(link.c.rag.x, 3 * link.c.def.ROOT) : out;
  }

  /** A chip has stuck to something. */
  attach(g: LiveThrowable, to: { car: Car } | { c: Creature }): void {
    if (!('c' in to) || isDead(to.c)) return;
    if (this.link) {
      const other = this.link.g !== g;
      this.release();
      if (other) this.screen?.say(t('chip.void'), 1.6);
    }
    g.link = true;
    this.link = { g, c: to.c };
    this.screen?.say(`${t('chip.linked')} · ${t(`chip.${kindOf(to.c)}`)}`, 1.4);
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
    lookAround(this.cam, input);
    if (!this.third) limitNeck(this.cam, link.c);
    if (input.justPressed('KeyB')) this.third = !this.third;
    readKeys(this.pin, this.game, link.c, this.cam, input);
  }

  /** Remote driving comes with the cars. */
  drive(_input: Input, _on: boolean, _dt: number): void {}

  /** After the bodies have been posed. */
  camera(dt: number): void {
    const { host } = this;
    if (!host) return;
    placeCamera(this.cam, this.game, host, this.third, dt);
    const dark = isLiveZombie(host) ? 0 : Math.max(0, Math.min(1, (0.75 - host.phys.conscious) / 0.5));
    this.screen?.tint(dark, this.cam.hitT / 0.25);
  }

  clear(): void {
    if (this.link) this.release();
  }

  private toggle({ c }: Link): void {
    this.view = !this.view;
    if (this.view) {
      enterHost(this.cam, c);
      c.possessed = this.pin;
    } else this.leave(c);
  }

  private leave(c: Creature): void {
    unpossess(c);
    this.screen?.tint(0, 0);
  }

  private checkLink(): void {
    const { link, game } = this;
    if (!link) return;
    const { g, c } = link;
    const holds = game.grenades.live.includes(g) && g.stuck?.to === 'body' && g.stuck.c === c;
    if (holds && game.creatures.includes(c) && !isDead(c)) return;
    const watched = this.view;
    this.release();
    this.screen?.say(t('chip.lost'), watched ? 1.8 : 1.2, watched);
  }

  private release(): void {
    if (!this.link) return;
    this.link.g.link = false;
    this.view = false;
    this.leave(this.link.c);
    this.link = null;
  }
}
