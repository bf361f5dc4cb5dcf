// message.ts: one line at the bottom of the screen that says what has just been done.

import { addStyles, overlay } from '../ui/elements';
import { injectTheme } from '../ui/theme';

const STAYS = 3.2; // s

// The damage feed takes 448 px, or the left half of a small window: there the line begins beside it.
const STYLES = `
.qv-message { left: 50%; transform: translateX(-50%); max-width: calc(100vw - 920px); }
@media (max-width: 1200px) { .qv-message { transform: none; max-width: calc(50vw - 40px); } }
`;

export class Message {
  private el: HTMLElement | null = null; // made when there is first something to say
  private left = 0; // s

  show(text: string, dur = STAYS): void {
    if (typeof document === 'undefined') return;
    if (!this.el) {
      injectTheme();
      addStyles(STYLES);
      this.el = overlay(
        'qv-panel qv-message',
        'bottom:92px;padding:6px 14px;letter-spacing:0.04em;text-align:center;z-index:12',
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
