// daily-panel.ts: the title screen tells what today's effect is, and how to switch it on.

import { onLangChange, t } from '../../core/text';
import type { DailyFx } from '../../modifiers/daily/daily-fx';
import { addStyles, button, element } from '../elements';
import { C, injectTheme } from '../theme';

/**
 * Open, the panel is at most 340px wide and leaves 16px at either side: a 320px screen gives it
 * 288px. On touch screens the header's negative margins cancel its larger padding, so the area to
 * tap grows while the words stay in place.
 */
const STYLES = `
.qv-dfx { position: absolute; right: max(16px, env(safe-area-inset-right)); top: max(16px, env(safe-area-inset-top));
  padding: 10px 14px; color: #d2d5d8; font: 11px/1.45 ${C.font}; text-shadow: 0 1px 3px #000; touch-action: pan-y; }
.qv-dfx.qv-panel { color: ${C.white}; box-sizing: border-box; width: min(340px, calc(100vw - 32px)); }
.qv-dfx header { display: flex; justify-content: space-between; gap: 16px; letter-spacing: 0.12em;
  text-transform: uppercase; white-space: pre; cursor: pointer; }
.qv-dfx.qv-panel header { font-size: 13px; font-weight: bold; }
.qv-dfx header .on { color: ${C.red}; }
.qv-dfx .body { max-height: min(60vh, 420px); margin-top: 8px; padding-top: 8px; border-top: 1px solid ${C.line};
  overflow-y: auto; }
.qv-dfx .small { color: ${C.grey}; font-size: 11px; }
.qv-dfx .name { margin: 2px 0 4px; font-size: 17px; font-weight: bold; }
.qv-dfx .howto { margin-top: 8px; padding-top: 8px; border-top: 1px solid ${C.line}; }
.qv-dfx button { margin-top: 8px; padding: 5px 12px; border: 0; background: ${C.red}; color: ${C.white};
  font: inherit; letter-spacing: 0.12em; text-transform: uppercase; cursor: pointer; }
.qv-touch .qv-dfx header { margin: -8px -14px; padding: 8px 14px; } /* for fingers */
.qv-touch .qv-dfx button { min-height: 32px; }
`;

/**
 * Stopped while bubbling, so the panel's own elements still get them but listeners further up the
 * page do not. Clicks are not in the list and bubble on.
 */
const KEPT = ['pointerdown', 'touchstart', 'wheel', 'keydown']; // from the choices behind it

export class DailyPanel {
  private readonly el = element('div', 'qv-dfx');
  private open = false;

  constructor(
    private readonly daily: DailyFx,
    page: HTMLElement,
  ) {
    injectTheme();
    addStyles(STYLES);
    for (const type of KEPT) this.el.addEventListener(type, (event) => event.stopPropagation());
    page.append(this.el);
    daily.onChange(() => this.draw());
    onLangChange(() => this.draw());
    this.draw();
  }

  /**
   * Builds everything anew from the daily state, the language and `open`, which lives on the
   * object and so outlasts each redraw. The click listener goes with the old header, so none pile
   * up.
   */
  private draw(): void {
    const header = element('header', '', t('dfx.title'));
    header.append(this.status());
    header.addEventListener('click', () => {
      this.open = !this.open;
      this.draw();
    });
    this.el.classList.toggle('qv-panel', this.open);
    this.el.replaceChildren(header);
    if (!this.open) return;
    const body = element('div', 'body');
    body.append(...this.lines());
    this.el.append(body);
  }

  private status(): HTMLElement {
    const { state, on } = this.daily;
    const known = state === 'ok';
    // Three dots while loading, two dashes for any other state but 'ok'. The two spaces before [+]
    // or [-] survive because the header's style keeps white space.
    const word = known ? t(on ? 'dfx.stOn' : 'dfx.stOff') : state === 'loading' ? '...' : '--';
    return element('span', known && on ? 'on' : '', `${word}  ${this.open ? '[-]' : '[+]'}`);
  }

  private lines(): HTMLElement[] {
    const { state, fx } = this.daily;
    if (state === 'loading') return [element('div', 'small', t('dfx.loadingShort'))];
    // Also catches a state of 'ok' without an effect, so `fx.id` below can be read. Retry draws
    // nothing itself: the panel changes when `daily` reports through onChange.
    if (state === 'offline' || !fx) {
      return [
        element('div', '', t('dfx.needNet')),
        button('', t('dfx.retry'), () => void this.daily.fetch()),
      ];
    }
    // Text keys are made from the effect's id: an id of 'x' needs 'dfx.x' for the name and
    // 'dfx.x.d' for the description.
    return [
      element('div', 'small qv-label', t('dfx.today')),
      element('div', 'name', t(`dfx.${fx.id}`)),
      element('div', '', t(`dfx.${fx.id}.d`)),
      element('div', 'small howto', t('dfx.howto')),
    ];
  }
}
