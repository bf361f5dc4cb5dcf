// message.ts: one line at the bottom of the screen that says what has just been done.

import { overlay } from '../ui/elements';
import { injectTheme } from '../ui/theme';

const STAYS = 3.2; // s

export class Message {
  private el: HTMLElement | null = null; // made when there is first something to say
  private left = 0; // s

  show(text: string, dur = STAYS): void {
    if (typeof document === 'undefined') return;
    if (!this.el) {
      injectTheme();
      this.el = overlay(
        'qv-panel',
        'left:50%;bottom:92px;transform:translateX(-50%);padding:6px 14px;letter-spacing:0.04em;max-width:70vw;' +
          'text-align:center;z-index:12',
      );
    }
    this.el.textContent = text;
    this.el.style.display = 'block';
    this.left = dur;
  }

  update(dt: number): void {
    if (this.left <= 0) return;
    this.left -= dt;
    if (this.left <= 0 && this.el) this.el.style.display = 'none';
  }
}
