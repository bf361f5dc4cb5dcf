// note.ts: the handwritten note with what is still to be done.

import { HAND_FONT } from '../../world/street/fonts';
import { addStyles, element } from '../elements';

export interface Todo {
  readonly t: string;
  readonly done: boolean;
}

const STYLES = `
.qv-note { position: relative; display: none; width: 236px; box-sizing: border-box; padding: 18px 16px 14px;
  background: #f6ec9f; color: #1f2b57; font: 19px/1.35 ${HAND_FONT}; transform: rotate(-1.3deg);
  box-shadow: 2px 5px 12px rgba(0, 0, 0, 0.35); }
.qv-note::before { content: ''; position: absolute; left: 50%; top: -9px; width: 76px; height: 20px; margin-left: -38px;
  background: rgba(236, 232, 214, 0.72); box-shadow: 0 1px 2px rgba(0, 0, 0, 0.2); transform: rotate(1.6deg); }
.qv-note b { display: block; font-size: 21px; }
.qv-note p { margin: 2px 0 0; }
.qv-touch .qv-note { position: absolute; left: 276px; top: 0; /* beside the heart monitor: below it are buttons */
  padding: 10px 16px 6px; line-height: 1.1; }
.qv-note .done { opacity: 0.6; text-decoration: line-through 2.5px #b3161c; }
`;

let styled = false;

export class StickyNote {
  readonly el = element('div', 'qv-note');
  /**
   * Turns true at the first write and stays so; until then show keeps the note hidden whatever it
   * is asked.
   */
  written = false;
  private shown = '';

  constructor() {
    if (!styled) addStyles(STYLES);
    styled = true;
  }

  /**
   * Writing doesn't make the note visible: this has to be called afterwards, as the scenario's
   * tick does every frame.
   */
  show(on: boolean): void {
    this.el.style.display = on && this.written ? 'block' : 'none';
  }

  write(head: string, items: readonly Todo[]): void {
    // The whole note as one text, to compare with the last one. The sign in front carries the
    // state, so an item going from "+Run" to "-Run" counts as a change, while an equal text leaves
    // the page's elements alone.
    const all = [head, ...items.map(({ t, done }) => `${done ? '-' : '+'}${t}`)].join('\n');
    if (all === this.shown) return;
    this.shown = all;
    this.written = true;
    this.el.replaceChildren(
      element('b', '', head),
      ...items.map(({ t, done }) => element('p', done ? 'done' : '', t)),
    );
  }
}
