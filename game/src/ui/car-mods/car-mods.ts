// car-mods.ts: the panel in which the player's vehicle is fitted out. All of its kind wear what is chosen, on every map.

import type { Car } from '../../cars/car';
import {
  applyChoice,
  type Choice,
  chosenColour,
  colourOf,
  OPTIONS,
  packed,
  type Slot,
  slotsOf,
  unpacked,
} from '../../cars/mods/choices';
import { type Choices, factory, saveChoices, savedChoices } from '../../cars/mods/saved';
import type { Input } from '../../core/input';
import { getLang, t } from '../../core/text';
import type { Game } from '../../game';
import { element, overlay } from '../elements';
import { injectModPanel, keyHint, partRow } from '../mod-panel';
import { C } from '../theme';
import { hexText, PaintPicker } from './paint-picker';

const DWELL = 0.5; // s on "custom" until the picker opens
const GRACE = 0.3; // s in which the click that closed the picker may still reach the game

/** The part of the car that the view turns to. */
const SHOWN_FROM: Readonly<Partial<Record<Slot, Car['modCam']>>> = { gear: 'front', wheels: 'wheel' };
const TEXTS: Readonly<Record<Slot, { name: string; about: string }>> = {
  paint: { name: 'cm.c.', about: 'cm.d.' },
  gear: { name: 'cm.g.', about: 'cm.d.' },
  wheels: { name: 'cm.w.', about: 'cm.dw.' },
  kit: { name: 'cm.k.', about: 'cm.dk.' },
};

export class CarMods {
  open = false; // stays so behind menus
  onPickClose: (() => void) | null = null;
  readonly el: HTMLElement;
  readonly pk: HTMLElement;
  private readonly picker: PaintPicker;
  private readonly sel: Choices = savedChoices();
  private car: Car | null = null; // the player's, while play runs
  private slot = 0;
  private onCustom = 0; // s
  private picked = false; // the picker has opened already since the player came to "custom"
  private mixing: Choice | null = null; // whose colour the picker changes
  private grace = 0; // s
  private drawn = '';

  constructor(private readonly game: Game) {
    injectModPanel();
    this.el = overlay('qv-panel qv-mods qv-cars qv-grows', '');
    this.picker = new PaintPicker({
      picked: (rgb) => {
        if (this.mixing) this.mixing.rgb = rgb; // `update` paints: the mouse may move many times a frame
      },
      done: (confirmed) => this.closePicker(confirmed),
    });
    this.pk = this.picker.el;
  }

  get picking(): boolean {
    return this.picker.open;
  }

  /** Those of a fresh map. */
  applyAll(cars: readonly Car[]): void {
    for (const car of cars) applyChoice(car, this.choiceFor(car), false);
  }

  /** Once a frame. `car`: the one that the player drives, while play runs. True: the panel is open. */
  update(dt: number, input: Input, car: Car | null): boolean {
    if (car !== this.car) this.leave();
    this.car = car;
    if (!car) {
      if (!this.game.player.vehicle) {
        this.open = false;
        this.closePicker(false);
      }
      this.draw(null);
      return false;
    }
    this.grace -= dt;
    if (input.justPressed('KeyL')) this.toggle();
    else if (this.open && !this.picking && input.mouseJustPressed(0) && this.grace <= 0) this.open = false;
    if (this.open) this.choose(dt, input, car);
    this.turnView(car, this.open ? (SHOWN_FROM[this.slotOf(car)] ?? null) : null);
    car.modOpen = this.open;
    this.draw(this.open ? car : null);
    return this.open;
  }

  private leave(): void {
    if (!this.car) return;
    this.turnView(this.car, null);
    this.car.modOpen = false;
  }

  private toggle(): void {
    this.open = !this.open;
    this.slot = 0;
    this.onCustom = 0;
    this.picked = false;
    this.game.audio.click(0.3);
    if (!this.open) this.closePicker(false);
  }

  private choiceFor({ kind }: Car): Choice {
    this.sel[kind] ??= factory();
    return this.sel[kind];
  }

  private slotOf = ({ spec }: Car): Slot => slotsOf(spec)[this.slot] ?? 'paint';

  // ---- choosing

  private choose(dt: number, input: Input, car: Car): void {
    if (input.mouseJustPressed(2) && !this.picking) {
      this.slot = (this.slot + 1) % slotsOf(car.spec).length;
      this.onCustom = 0;
      this.game.audio.click(0.25);
    }
    if (input.wheel !== 0) this.next(car, input.wheel < 0 ? 1 : -1);
    input.wheel = 0;
    const choice = this.choiceFor(car);
    if (this.picking) this.paintMixed(car, choice);
    else if (this.slotOf(car) === 'paint' && choice.paint === 'custom' && !this.picked) {
      this.onCustom += dt;
      if (this.onCustom >= DWELL) this.openPicker(choice, input);
    } else this.onCustom = 0;
  }

  private next(car: Car, way: 1 | -1): void {
    const choice = this.choiceFor(car);
    const slot = this.slotOf(car);
    const options = OPTIONS[slot];
    choice[slot] = options[(options.indexOf(choice[slot]) + way + options.length) % options.length];
    if (slot === 'paint') {
      if (choice.paint === 'custom' && !choice.rgbSet) choice.rgb = unpacked(colourOf(car));
      this.onCustom = 0;
      this.picked = false;
    }
    applyChoice(car, choice, true);
    saveChoices(this.sel);
    this.game.audio.click(0.4);
    if (choice.paint !== 'custom') this.closePicker(true);
  }

  private openPicker(choice: Choice, input: Input): void {
    this.picked = true;
    this.mixing = choice;
    this.picker.show(choice.rgb, input.virtual);
    input.releaseLockForMenu();
  }

  private paintMixed(car: Car, { paint, rgb }: Choice): void {
    const colour = packed(rgb);
    if (paint === 'custom' && !car.fixedPaint && colour !== colourOf(car)) car.paint(colour);
  }

  /** `relock`: the player goes on playing. */
  private closePicker(relock: boolean): void {
    if (!this.picking) return;
    this.picker.hide();
    this.picked = true;
    this.onCustom = 0;
    this.grace = GRACE;
    if (this.mixing) this.mixing.rgbSet = true;
    if (this.car && this.mixing) this.paintMixed(this.car, this.mixing); // moved since the last frame
    this.mixing = null;
    saveChoices(this.sel);
    if (relock) this.game.input.requestLock();
    this.onPickClose?.();
  }

  // ---- what is seen

  private turnView(car: Car, part: Car['modCam']): void {
    if (part === car.modCam) return;
    if (!car.modCam) {
      car._fpWas = car.fp;
      car.fp = false;
    } else if (!part && car._fpWas) {
      car._fpWas = false;
      this.lookOut(car);
    }
    car.modCam = part;
    car._modCamT = 0;
  }

  /** Through the driver's eyes again, straight ahead. */
  private lookOut(car: Car): void {
    const { player } = this.game;
    if (player.vehicle !== car) return;
    car.fp = true;
    player.pitch = 0;
    player.yaw = car.rheading + Math.PI;
  }

  /** Anew only when something has changed. */
  private draw(car: Car | null): void {
    const choice = car && this.choiceFor(car);
    const now = car ? [getLang(), car.kind, this.slot, JSON.stringify(choice)].join() : '';
    if (now === this.drawn) return;
    this.drawn = now;
    this.el.style.display = car ? 'block' : 'none';
    if (car && choice) this.el.replaceChildren(...this.content(car, choice));
  }

  private content(car: Car, choice: Choice): HTMLElement[] {
    const shown = this.slotOf(car);
    const title = element('div', 'qv-label');
    title.append(element('b', '', t('cm.title')), element('span', 'qv-dim', `  ${t(`cm.kind.${car.kind}`)}`));
    const rows = slotsOf(car.spec).map((slot) => {
      const name = t(TEXTS[slot].name + known(choice, slot));
      const value = slot === 'paint' ? [swatch(chosenColour(choice, car)), name] : [name];
      return partRow(t(`cm.slot.${slot}`), value, slot === shown ? 'shown' : '');
    });
    const keys = element('div', 'qv-keys');
    keys.append(
      keyHint(t('key.rmb'), 'mods.k.slot'),
      keyHint(t('key.wheel'), 'mods.k.part'),
      keyHint('L', 'mods.k.close'),
    );
    return [title, ...rows, element('div', 'about qv-dim', about(choice, shown)), keys];
  }
}

const known = (choice: Choice, slot: Slot): string =>
  OPTIONS[slot].includes(choice[slot]) ? choice[slot] : 'stock';

function about(choice: Choice, slot: Slot): string {
  if (slot === 'paint') return t(choice.paint === 'custom' ? 'cm.d.custom' : 'cm.d.paint');
  return t(TEXTS[slot].about + known(choice, slot));
}

function swatch(colour: number): HTMLElement {
  const el = element('span', '');
  el.style.cssText = `display:inline-block;width:10px;height:10px;margin-right:7px;outline:1px solid ${C.line};`;
  el.style.background = hexText(unpacked(colour));
  return el;
}
