// paint-picker.ts: mixes a colour with the mouse or a finger, while the game goes on.

import type { Rgb } from '../../cars/mods/choices';
import { t } from '../../core/text';
import { onDragWithin } from '../drag';
import { addStyles, button, element, overlay } from '../elements';
import { C } from '../theme';

const WIDTH = 196; // px

const STYLES = `
.qv-pick { right: 304px; top: 50%; transform: translateY(-50%); z-index: 12; width: ${WIDTH}px; padding: 10px 12px;
  user-select: none; touch-action: none; }
.qv-pick .sv, .qv-pick .hue { position: relative; margin-top: 8px; overflow: hidden; outline: 1px solid ${C.line}; }
.qv-pick .sv { height: 128px; cursor: crosshair; }
.qv-pick .hue { height: 14px; cursor: ew-resize;
  background: linear-gradient(to right, #f00, #ff0, #0f0, #0ff, #00f, #f0f, #f00); }
.qv-pick .at { position: absolute; width: 8px; height: 8px; margin: -4px; box-sizing: border-box; border: 1.5px solid; }
.qv-pick .hue .at { top: 0; width: 2px; height: 100%; margin: 0 -1px; border: 0; background: ${C.white}; }
.qv-pick .line { display: flex; align-items: center; gap: 8px; margin: 8px 0; }
.qv-pick .swatch { width: 22px; height: 22px; }
.qv-pick button { margin: 0 0 0 auto; border: 0; font: inherit; font-weight: bold; cursor: pointer; }
.qv-touch .qv-pick .sv { height: 108px; }
.qv-touch .qv-pick .hue { height: 32px; }
.qv-touch .qv-pick button { min-height: 32px; }
`;

/** Hue, saturation and value, 0..1 each. */
type Hsv = [hue: number, saturation: number, value: number];

export interface PickerEvents {
  /** Another colour than it was opened with. */
  picked(rgb: Rgb): void;
  /** The player is done. `confirmed`: and wants to go on playing. */
  done(confirmed: boolean): void;
}

export class PaintPicker {
  open = false;
  readonly el = overlay('qv-panel qv-pick qv-grows', 'pointer-events:auto');
  private readonly square = element('div', 'sv');
  private readonly strip = element('div', 'hue');
  private readonly marks = [this.square, this.strip].map((field) => {
    const mark = element('div', 'at');
    field.append(mark);
    return mark;
  });
  private readonly swatch = element('div', 'swatch');
  private readonly code = element('span', '');
  private hsv: Hsv = [0, 0, 0.8];

  constructor(private readonly events: PickerEvents) {
    addStyles(STYLES);
    const keep = () => {
      const before = this.hsv;
      return () => this.pick(before);
    };
    const drags = (field: HTMLElement, mix: (u: number, w: number) => Hsv) =>
      onDragWithin(field, (u, w) => this.pick(mix(u, w)), keep, true);
    drags(this.square, (u, w) => [this.hsv[0], u, 1 - w]);
    drags(this.strip, (u) => [u, this.hsv[1], this.hsv[2]]);
    this.el.addEventListener('pointerdown', (e) => e.stopPropagation());
    // On the window and not before: the input's own listener must still find it open, or Escape would pause the game
    window.addEventListener('pointerdown', () => this.finish(true));
    window.addEventListener('keydown', (e) => {
      if (!this.open || (e.code !== 'Enter' && e.code !== 'NumpadEnter' && e.code !== 'Escape')) return;
      if (e.code !== 'Escape') e.preventDefault();
      this.finish(e.code !== 'Escape');
    });
  }

  /** `touch`: fingers mix it, and there are no keys. */
  show(rgb: Readonly<Rgb>, touch: boolean): void {
    this.open = true;
    this.hsv = hsvOf(rgb);
    const line = element('div', 'line');
    const ok = button('qv-key', t('cm.pick.ok'), () => this.finish(true));
    line.append(this.swatch, this.code, ok);
    this.el.replaceChildren(
      element('b', '', t('cm.pick.title')),
      this.square,
      this.strip,
      line,
      element('div', 'qv-dim', t(touch ? 'cm.pick.hintT' : 'cm.pick.hint')),
    );
    this.el.style.display = 'block';
    this.draw();
  }

  hide(): void {
    this.open = false;
    this.el.style.display = 'none';
  }

  private finish(confirmed: boolean): void {
    if (this.open) this.events.done(confirmed);
  }

  private pick(hsv: Hsv): void {
    this.hsv = hsv;
    this.draw();
    this.events.picked(rgbOf(this.hsv));
  }

  private draw(): void {
    const [hue, saturation, value] = this.hsv;
    const [inSquare, inStrip] = this.marks;
    const css = hexText(rgbOf(this.hsv));
    this.square.style.background =
      'linear-gradient(to top, #000, rgba(0,0,0,0)), linear-gradient(to right, #fff, rgba(255,255,255,0)), ' +
      hexText(rgbOf([hue, 1, 1]));
    inSquare.style.left = `${100 * saturation}%`;
    inSquare.style.top = `${100 * (1 - value)}%`;
    inSquare.style.borderColor = value > 0.55 ? '#000' : '#fff';
    inStrip.style.left = `${100 * hue}%`;
    this.swatch.style.background = css;
    this.code.textContent = css;
  }
}

/** "#C8141E" */
export const hexText = (rgb: Readonly<Rgb>): string =>
  `#${rgb.map((c) => c.toString(16).padStart(2, '0')).join('')}`.toUpperCase();

function rgbOf([hue, saturation, value]: Readonly<Hsv>): Rgb {
  const channel = (n: number) => {
    const k = (n + 6 * hue) % 6;
    return Math.round(255 * (value - value * saturation * Math.max(0, Math.min(k, 4 - k, 1))));
  };
  return [channel(5), channel(3), channel(1)];
}

function hsvOf(rgb: Readonly<Rgb>): Hsv {
  const [r, g, b] = rgb.map((c) => c / 255);
  const most = Math.max(r, g, b);
  const span = most - Math.min(r, g, b);
  if (span === 0) return [0, 0, most];
  let sixth = 4 + (r - g) / span;
  if (most === r) sixth = ((g - b) / span + 6) % 6;
  else if (most === g) sixth = 2 + (b - r) / span;
  return [sixth / 6, span / most, most];
}
