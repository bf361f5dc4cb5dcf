// card.ts: the newspaper that lies over the picture at the end of a scenario.

import type { Input } from '../../core/input';
import { addStyles, element, overlay } from '../elements';
import { injectPaperCSS, paperPage } from '../newspaper/page';
import type { PaperRecord } from '../newspaper/record';

const WIDTH = 780; // px
const MOST = { width: 0.94, height: 0.95 }; // of the picture
const TAP = 60; // ms that a tapped button holds its key

const STYLES = `
.qv-paper-wrap { left: 50%; top: 50%; z-index: 14; width: ${WIDTH}px; display: none; flex-direction: column;
  align-items: center; }
.qv-paper-wrap.touch { z-index: 21; }
.qv-paper-wrap button { margin-right: 10px; padding: 10px 18px; border: 0; font: inherit; pointer-events: auto; }
`;

let styled = false;

/**
 * Shows a page built by paperPage, scaled to fit the window. The record decides whether there is a
 * card: report sets it, add merges into it and draws again, and clear drops it.
 */
export class ResultCard {
  record: PaperRecord | null = null;
  private readonly el: HTMLElement;

  constructor(private readonly input: Input) {
    injectPaperCSS();
    if (!styled) addStyles(STYLES);
    styled = true;
    this.el = overlay('qv-paper-wrap', '');
    // Load events don't bubble, so the wrapper can hear those of its images only in the capture
    // phase.
    this.el.addEventListener('load', () => this.fit(), true); // of a photo, which is higher than nothing
  }

  report(record: PaperRecord): void {
    this.record = record;
    this.draw(false);
  }

  /** Photos come late. */
  add(more: Partial<PaperRecord>): void {
    // A photo that arrives after the card was cleared is dropped and doesn't bring it back.
    if (!this.record) return;
    // Changes the object that was handed to report, not a copy.
    Object.assign(this.record, more);
    this.draw(true);
  }

  clear(): void {
    this.record = null;
    this.el.style.display = 'none';
  }

  /** Behind a menu it stays in its place. */
  show(on: boolean): void {
    // Uses visibility, as display belongs to draw and clear: showing again can't bring back a
    // cleared card.
    this.el.style.visibility = on ? 'visible' : 'hidden';
  }

  private draw(again: boolean): void {
    const { el, input, record } = this;
    if (!record) return;
    const page = paperPage(record, again);
    el.classList.toggle('touch', input.virtual);
    if (input.virtual) {
      page.querySelector('.qv-paper-keys')?.replaceChildren(...record.keys.map((hint) => this.button(hint)));
    }
    el.replaceChildren(page);
    el.style.display = 'flex';
    // Has to follow the change of display, since a hidden element has a height of 0.
    this.fit();
  }

  private fit(): void {
    const { style, offsetHeight } = this.el;
    const high = (MOST.height * innerHeight) / Math.max(1, offsetHeight);
    // Never enlarges. In a window of 1000 by 600 a page 900 high gets the least of 1, 1.205 and
    // 0.633. offsetHeight ignores the transform, so an earlier scale doesn't distort the next.
    const k = Math.min(1, (MOST.width * innerWidth) / WIDTH, high);
    style.transform = `translate(-50%, -50%) scale(${k.toFixed(3)})`;
  }

  private button([key, label]: PaperRecord['keys'][number]): HTMLElement {
    // A single letter becomes a key code, R to KeyR; anything longer is taken as a code already.
    const code = key.length > 1 ? key : `Key${key}`;
    const el = element('button', 'qv-key', label);
    el.addEventListener('pointerdown', (event) => {
      event.preventDefault();
      this.input.vkey(code, true);
      setTimeout(() => this.input.vkey(code, false), TAP);
    });
    return el;
  }
}
