// debug-menu.ts: the panel that tunes and tries everything while the game goes on. It knows nothing of the game: it draws
// the tabs that it is given, and writes into the objects that they name.

import { SECRET } from '../../core/input';
import { FRACTION } from '../../core/maths';
import { store, stored } from '../../core/stored';
import { onLangChange, t } from '../../core/text';
import { button, element } from '../elements';
import { buttonControl, rangeControl, selectControl, toggleControl } from './controls';
import type { DebugItem, DebugTab, InfoItem } from './items';
import { buildPanel } from './panel';

const TAB_KEY = 'quv.dbg.tab';
const REFRESH = 0.25; // s
const OPENS = [...SECRET].map((key) => (key === 'U' ? '↑' : key)).join(' ');

export class DebugMenu {
  open = false;
  passive = false; // seen through, and deaf to the mouse: play has the pointer
  spec: readonly DebugTab[] = [];
  tab = Number(stored(TAB_KEY)); // the selected one's place in `spec`
  private readonly panel = buildPanel();
  private infos: { el: HTMLElement; fn: InfoItem['fn'] }[] = []; // of the tab that is shown
  private infoT = FRACTION; // s since they were asked

  /** `specFn` is asked again whenever the menu is drawn anew, for what it lists may change. */
  constructor(private readonly specFn: () => readonly DebugTab[]) {
    onLangChange(() => this.rebuild());
    this.rebuild();
  }

  toggle(force = !this.open): void {
    this.open = force;
    this.panel.el.style.display = force ? 'flex' : 'none';
    document.body.classList.toggle('qv-debugging', force);
    if (!force) return;
    this.rebuild();
    this.showTab();
  }

  rebuild(): void {
    const { title, tabs } = this.panel;
    this.spec = this.specFn();
    if (!this.spec[this.tab]) this.tab = 0;
    title.textContent = t('dbg.title');
    this._foot();
    tabs.replaceChildren(...this.spec.map(({ label }, i) => button('', label, () => this.select(i))));
    this.markTab();
    this._renderBody();
  }

  select(i: number): void {
    this.tab = i;
    store(TAB_KEY, String(i));
    this.markTab();
    this.showTab();
    this.panel.items.scrollTop = 0;
    this._renderBody();
  }

  setPassive(on: boolean): void {
    this.passive = on;
    this.panel.el.classList.toggle('passive', on);
    this._foot();
  }

  /** Once a frame, on real time. */
  update(dt: number): void {
    if (!this.open || this.infos.length === 0) return;
    this.infoT += dt;
    if (this.infoT <= REFRESH) return;
    this.infoT = 0;
    this._refresh();
  }

  _foot(): void {
    const hint = t(this.passive ? 'dbg.hint.play' : 'dbg.hint.cursor');
    this.panel.foot.textContent = `${hint}    ${t('dbg.close')}: ${OPENS}`;
  }

  _renderBody(): void {
    this.infos = [];
    const items = this.spec[this.tab]?.items ?? [];
    this.panel.items.replaceChildren(...items.map((item) => this._item(item)));
    this._refresh();
  }

  _item(item: DebugItem): HTMLElement {
    if (item.type === 'header') return element('div', 'head', item.label);
    if (item.type === 'info') {
      const el = element('div', 'info');
      this.infos.push({ el, fn: item.fn });
      return el;
    }
    const row = element('div', 'row');
    const label = element('span', '', item.type === 'button' && !item.text ? '' : item.label);
    label.title = item.label;
    row.append(label, this.control(item));
    return row;
  }

  private control(item: Exclude<DebugItem, { type: 'header' | 'info' }>): HTMLElement {
    if (item.type === 'toggle') return toggleControl(item);
    if (item.type === 'range') return rangeControl(item);
    if (item.type === 'select') return selectControl(item);
    return buttonControl(item, () => this._refresh());
  }

  /** What has not changed stays as it is: somebody may be selecting it. */
  _refresh(): void {
    for (const { el, fn } of this.infos) {
      const text = fn();
      if (el.textContent !== text) el.textContent = text;
    }
  }

  private markTab(): void {
    for (const [i, tab] of [...this.panel.tabs.children].entries())
      tab.classList.toggle('lit', i === this.tab);
  }

  private showTab(): void {
    this.panel.tabs.children[this.tab]?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }
}
