// weapon-wheel.ts: the wheel of all tools. It opens while Q is held; the mouse points, letting go takes.

import type { Input } from '../../core/input';
import { leansByKeys } from '../../weapons/aimed';
import { ToolChoice } from '../tool-choice';
import { WheelDrawing } from './drawing';

// px of mouse movement from the middle
const STILL = 28; // up to here the category stays
const PUSHED = 112; // from here on the ring of guns opens
const PULLED = 70; // below, it closes
const REACH = 150;
const RING_REACH = 175;

const TAU = 2 * Math.PI;

export class WeaponWheel extends ToolChoice {
  open = false;
  cx = 0; // px, the pointer
  cy = 0; // downwards
  private drawing: WheelDrawing | null = null; // from the first opening on

  /** Once a frame while the player's hands are free. True while it is open: it takes the mouse. */
  update(_dt: number, input: Input): boolean {
    if (!this.open) {
      if (!input.justPressed('KeyQ') || !this.mayOpen() || leansByKeys(this.game, input)) return false;
      this.show();
    } else if (!this.mayOpen()) {
      this.close(); // the driver has changed to the camera behind the car
      return false;
    }
    this.movePointer(input);
    this.point();
    this.step(input);
    this.pointAtRing();
    input.mouse.dx = input.mouse.dy = input.wheel = 0;
    if (!input.down('KeyQ')) {
      this._apply();
      this.close();
      return false;
    }
    this.drawing?.draw();
    return true;
  }

  /** Takes nothing. */
  close(): void {
    if (!this.open) return;
    this.open = this.exp = false;
    this.outer = -1;
    this.drawing?.show(false);
  }

  /** Clockwise from straight up, in turns. */
  private get angle(): number {
    return Math.atan2(this.cx, -this.cy) / TAU;
  }

  private mayOpen(): boolean {
    const { ads, vehicle } = this.game.player;
    return !ads && (!vehicle || vehicle.fp || vehicle._fpWas); // the menu of its equipment gives the view back
  }

  private show(): void {
    this.open = true;
    this.exp = false;
    this.outer = -1;
    this.cx = this.cy = 0;
    this.hover = this._equippedCat();
    if (typeof document === 'undefined') return;
    this.drawing ??= new WheelDrawing(this);
    this.drawing.show(true);
  }

  /** The mirrored world does not mirror the wheel. */
  private movePointer({ mouse, mirror }: Input): void {
    this.cx += mirror ? -mouse.dx : mouse.dx;
    this.cy += mouse.dy;
    const length = Math.hypot(this.cx, this.cy);
    const most = this.exp ? RING_REACH : REACH;
    if (length <= most) return;
    this.cx *= most / length;
    this.cy *= most / length;
  }

  private point(): void {
    const length = Math.hypot(this.cx, this.cy);
    const { cats } = this;
    if (this.exp) {
      if (length < PULLED) this.exp = false;
    } else if (length > STILL) {
      this.hover = wrap(Math.round(this.angle * cats.length), cats.length);
    }
    if (!this.exp && length > PUSHED && this.groups(cats[this.hover])) this.exp = true;
  }

  /** However many notches: one place a frame. */
  private step(input: Input): void {
    const cat = this.cats[this.hover];
    const keys = Number(input.justPressed('ArrowRight')) - Number(input.justPressed('ArrowLeft'));
    const step = keys - Math.sign(input.wheel);
    if (!cat || !step) return;
    const groups = this.groups(cat);
    if (groups) {
      this.setGroup(cat, groups[wrap(this.gIndex(cat, groups) + step, groups.length)]);
      return;
    }
    cat.sel = wrap(cat.sel + step, cat.items.length);
  }

  /** The first cell lies straight outside the sector, the others follow clockwise around the whole wheel. */
  private pointAtRing(): void {
    const cat = this.cats[this.hover];
    const groups = this.exp && cat ? this.groups(cat) : null;
    if (!groups) {
      this.outer = -1;
      return;
    }
    const { length } = groups[this.gIndex(cat, groups)].items;
    this.outer = wrap(Math.round((this.angle - this.hover / this.cats.length) * length), length);
  }
}

const wrap = (i: number, n: number) => ((i % n) + n) % n;
