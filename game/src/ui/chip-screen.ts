// chip-screen.ts: what lies over the picture while the player looks through somebody else's eyes: darkness, red, and words.

import { onLangChange, t } from '../core/text';
import type { ChipScreen } from '../player/chip/chip';
import { element, overlay } from './elements';
import { C, injectTheme } from './theme';

const FULL = 'inset:0;';

export class ChipOverlays implements ChipScreen {
  private els: {
    dim: HTMLElement;
    red: HTMLElement;
    ko: HTMLElement;
    top: HTMLElement;
    lost: HTMLElement;
  } | null = null;
  private left = 0; // s that the words stay

  say(text: string, seconds: number, lost = false): void {
    const { top, lost: screen } = this.made();
    this.left = seconds;
    const [on, off] = lost ? [screen, top] : [top, screen];
    on.replaceChildren(element('span', '', text));
    on.style.display = 'block';
    off.style.display = 'none';
  }

  update(dt: number): void {
    if (this.left <= 0) return;
    this.left -= dt;
    if (this.left > 0 || !this.els) return;
    this.els.top.style.display = this.els.lost.style.display = 'none';
  }

  tint(dark: number, red: number): void {
    if (!this.els && dark === 0 && red === 0) return;
    const { dim, red: flash, ko } = this.made();
    show(dim, 0.96 * dark);
    show(flash, 0.32 * red);
    ko.style.display = dark > 0.95 ? 'block' : 'none';
  }

  clear(): void {
    this.tint(0, 0);
  }

  private made() {
    if (this.els) return this.els;
    injectTheme();
    const dim = overlay('', `${FULL}background:#000`);
    const red = overlay('', `${FULL}background:${C.red}`);
    const centred = 'left:50%;transform:translateX(-50%);';
    const ko = overlay('', `${centred}top:46%;font:13px ${C.font};letter-spacing:0.4em;color:${C.grey}`);
    const top = overlay('qv-panel qv-label', `${centred}top:13%;padding:6px 14px`);
    const lost = overlay(
      '',
      `${FULL}background:#000;padding-top:45vh;text-align:center;font:bold 22px ${C.font};letter-spacing:0.4em;color:${C.red}`,
    );
    const name = () => {
      ko.textContent = t('chip.ko');
    };
    name();
    onLangChange(name);
    this.els = { dim, red, ko, top, lost };
    return this.els;
  }
}

function show(el: HTMLElement, opacity: number): void {
  el.style.display = opacity > 0 ? 'block' : 'none';
  el.style.opacity = opacity.toFixed(2);
}
