// pause-menu.ts: the menu between play and everything else: maps, scenarios, actions, and the way back.

import { onLangChange, t } from '../../core/text';
import { addStyles, button, element } from '../elements';
import { injectTheme } from '../theme';
import { drawCards } from './cards';
import type { PauseMaps, PauseTab } from './content';
import type { Message } from './mod-lists';
import { STYLES } from './styles';
import { drawTiles } from './tiles';

const LOW_WINDOW = 520; // px: below it everything is drawn smaller

/**
 * Holds the state that the pages share and redraws everything from it: whoever changes the tab,
 * the selection or the message calls build or redraws the page, instead of mending single
 * elements.
 */
export class PauseMenu {
  open = false;
  tab = 0; // never one that only acts
  /** Phones and low windows. */
  compact = false;
  selMap: string;
  modMsg: Message | null = null;
  readonly npcSel = new Map<string, boolean>(); // by map: load it with people
  readonly el = element('div', 'qv-pm');
  readonly body = element('div', 'body');
  private tabs: PauseTab[] = [];
  private readonly bar = element('div', 'bar');
  private readonly foot = element('div', 'foot');

  constructor(
    private readonly getTabs: () => PauseTab[],
    readonly maps: PauseMaps,
    private readonly onResume: () => void,
  ) {
    injectTheme();
    addStyles(STYLES);
    this.selMap = maps.current;
    for (const map of [...maps.list, ...(maps.scen ?? [])]) {
      // Maps start with people, except that the running one takes over its present state: with
      // maps.npc false its entry is false.
      this.npcSel.set(map, map !== maps.current || maps.npc);
    }
    this.el.append(this.bar, this.body, this.foot);
    document.body.append(this.el);
    window.addEventListener('keydown', (event) => this.onKey(event));
    onLangChange(() => {
      if (this.open) this.build();
    });
  }

  /**
   * The order matters: drawModList gives up unless `open` is set, and the cards and the bar can be
   * measured and scrolled only once the menu is displayed.
   */
  show(): void {
    this.open = true;
    this.el.style.display = 'flex';
    document.body.classList.add('qv-paused');
    this.build();
  }

  hide(): void {
    this.open = false;
    this.el.style.display = 'none';
    document.body.classList.remove('qv-paused');
    // Otherwise a warning left open would still lie over the menu at the next show.
    this.el.querySelector('.warning')?.remove();
  }

  resume(): void {
    this.hide();
    this.onResume();
  }

  /** Arrow keys give the `step` by which they go on, past tabs that only act; without one such a tab acts. */
  setTab(index: number, step = 0): void {
    const count = this.tabs.length;
    // The remainder keeps the sign in JavaScript, hence the second step: with 5 tabs, index -1
    // gives -1, then 4, the last tab; index 5 gives 0.
    const k = ((index % count) + count) % count;
    const { action } = this.tabs[k];
    if (action && step === 0) action();
    else if (action && count > 1) this.setTab(k + step, step);
    else if (!action) {
      this.tab = k;
      this.build();
    }
  }

  build(): void {
    // Decided anew at each build, before anything is drawn, as the bar, the foot and the pages
    // depend on it.
    this.compact = document.body.classList.contains('qv-touch') || innerHeight < LOW_WINDOW;
    this.el.classList.toggle('compact', this.compact);
    this.tabs = this.getTabs();
    // The new list may be shorter: tab 4 of a list that now has three becomes 2.
    this.tab = Math.min(this.tab, this.tabs.length - 1);
    this.drawBar();
    this.drawFoot();
    // Pages may append instead of replacing, so they need to start from an empty body.
    this.body.replaceChildren();
    this.drawPage(this.tabs[this.tab]);
  }

  private drawPage({ id, items = [], page }: PauseTab): void {
    if (page) page(this.body, this.compact);
    else if (id === 'map') drawCards(this, this.maps.list, false);
    else if (id === 'scen') drawCards(this, this.maps.scen ?? [], true);
    else drawTiles(this, items);
  }

  private drawBar(): void {
    const title = this.compact ? [] : [element('b', 'title', t('title'))];
    const tabs = this.tabs.map(({ id, sub }, i) => {
      const el = button(i === this.tab ? 'tab shown' : 'tab', t(`menu.tab.${id}`), () => this.setTab(i));
      if (sub) el.append(element('small', '', sub));
      return el;
    });
    const { mainMenu } = this.maps;
    const leave = button(mainMenu ? 'main' : 'main none', t('menu.main'), () => {
      if (!mainMenu) return;
      // Hides without resuming: onResume is not called on the way to the main menu.
      this.hide();
      mainMenu();
    });
    this.bar.replaceChildren(...title, ...tabs, element('i', 'gap'), leave);
    // Works only after the tabs have been put into the bar above.
    tabs[this.tab].scrollIntoView({ block: 'nearest', inline: 'nearest' }); // on phones the bar may be too short
  }

  private drawFoot(): void {
    // The text contains a 5 that stands for the number of tabs; the first one found is replaced.
    const hint = element(
      'span',
      'qv-dim',
      this.compact ? '' : t('menu.foot').replace('5', String(this.tabs.length)),
    );
    const resume = button('resume', t('menu.resume') + (this.compact ? '' : '  ESC'), () => this.resume());
    this.foot.replaceChildren(hint, resume);
  }

  private onKey(event: KeyboardEvent): void {
    // Keys typed in a field belong to it, for instance arrows that move the cursor.
    if (!this.open || event.target instanceof HTMLInputElement) return;
    if (event.code === 'ArrowRight' || event.code === 'ArrowLeft') {
      const step = event.code === 'ArrowRight' ? 1 : -1;
      event.preventDefault();
      this.setTab(this.tab + step, step);
      return;
    }
    // Goes by the place of the key, not its character. Digit3 opens index 2; no match gives 0,
    // which is ignored like a digit beyond the last tab.
    const digit = Number(event.code.match(/^Digit([1-6])$/)?.[1] ?? 0);
    if (digit > 0 && digit <= this.tabs.length) this.setTab(digit - 1);
  }
}
