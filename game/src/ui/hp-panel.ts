// hp-panel.ts: the player's hit points, where others fight them outside of any scenario.

import { t } from '../core/text';
import { addStyles, element } from './elements';
import { C, injectTheme } from './theme';

/**
 * This bare division only works inside `calc()`. The panel is zoomed by `--qv-size` through the
 * HUD's styles, so dividing first cancels the zoom: at size 1.25, 3vh / 1.25 drawn at 1.25 is 3vh
 * again.
 */
const TOP = '3vh / var(--qv-size)';

const STYLES = `
.qv-hp { position: absolute; left: calc(3vw / var(--qv-size)); top: calc(${TOP}); display: none; box-sizing: border-box;
  min-width: 190px; padding: 7px 12px 9px; }
.qv-hp.on { display: block; }
.qv-hp > :first-child { display: flex; justify-content: space-between; gap: 16px; }
.qv-hp .bar { height: 6px; margin-top: 5px; background: ${C.line}; }
.qv-hp .bar i { display: block; height: 100%; background: ${C.red}; }

/* What else lies in that corner makes room. */
.hud:has(> .qv-hp.on) {
  > .hud-xr { top: calc(${TOP} + 54px); }
  > .hud-stats { top: calc(${TOP} + 80px); }
  > .hud-left { top: calc(3vh + 82px * var(--qv-size)); }
}
`;

export class HpPanel {
  private readonly el = element('div', 'qv-hp qv-panel');
  private readonly label = element('span', 'qv-label');
  private readonly number = element('b', '');
  private readonly fill = element('i', '');
  /**
   * The last text written. Empty while hidden, which no real text equals, so the next `show` gets
   * through.
   */
  private shown = '';

  /** `hud`: the layer that is hidden with it. */
  constructor(hud: HTMLElement) {
    injectTheme();
    addStyles(STYLES);
    const row = element('div', '');
    row.append(this.label, this.number);
    const bar = element('div', 'bar');
    bar.append(this.fill);
    this.el.append(row, bar);
    hud.append(this.el);
  }

  hide(): void {
    this.el.classList.remove('on');
    // Without this, a `show` with unchanged numbers would return early and the panel would stay
    // hidden.
    this.shown = '';
  }

  /** Once a frame while it is wanted. */
  show(hp: number, most: number, down: boolean): void {
    const left = Math.max(0, Math.round(hp));
    const label = t(down ? 'fun.down' : 'fun.hp');
    // The label is part of the comparison, so going down or changing the language also counts as a
    // change.
    const text = `${label} ${left}/${most}`;
    if (text === this.shown) return;
    this.shown = text;
    this.label.textContent = label;
    this.number.textContent = String(left);
    // Capped at full, as hit points may exceed `most`: 120 of 100 reads "120" but fills 100%.
    this.fill.style.width = `${Math.min(100, (100 * left) / most)}%`;
    this.el.classList.add('on');
  }
}
