// pack-report.ts: what the game has recognised in a weapon pack, shown to its author: each model with marks on it, and
// the report.

import type { AttachmentItem, GunItem, MeleeItem, PackValidation } from '../../packs/validate';
import { freeModel } from '../../world/model/free';
import { addStyles, button, element } from '../elements';
import { injectTheme } from '../theme';
import { markGun, markMelee } from './marks';
import { STYLES } from './styles';
import { LEGEND, LEVELS, UI } from './texts';
import { ModelView } from './view';

type Item = (GunItem | AttachmentItem | MeleeItem) & { kind: 'gun' | 'attachment' | 'melee' };

/**
 * The worst comes first. Within a level the lines keep the order of the report, and a level not
 * named here would not be shown.
 */
const ORDER = ['err', 'warn', 'ok'] as const;

let styled = false;
let shown: ModPreview | null = null; // each has a graphics context, and browsers give a page few of them

/** Open from the beginning until `close`. The models of what it shows are its own, and go with it. */
export class ModPreview {
  private readonly el = element('div', 'qv-report');
  private readonly legend = element('div', 'legend');
  private readonly view: ModelView;
  private readonly items: readonly Item[];
  private readonly lang: 'zh' | 'en';

  constructor(
    private readonly pack: PackValidation,
    chinese: boolean,
  ) {
    // Before the new `ModelView` is made, so that the old graphics context is gone by then.
    shown?.close();
    shown = this;
    this.lang = chinese ? 'zh' : 'en';
    // Shallow copies: `info` and its scene are still those of `pack`, and `close` frees them. The
    // order is also that of the options in the list, whose index `show` takes.
    this.items = [
      ...pack.guns.map((item) => ({ ...item, kind: 'gun' as const })),
      ...pack.attachments.map((item) => ({ ...item, kind: 'attachment' as const })),
      ...pack.melee.map((item) => ({ ...item, kind: 'melee' as const })),
    ];
    injectTheme();
    if (!styled) addStyles(STYLES);
    styled = true;
    const stage = element('div', 'stage');
    this.view = new ModelView(stage);
    stage.append(this.legend);
    this.el.append(this.bar(), stage, this.report());
    document.body.append(this.el);
    // In the capture phase, to come before listeners further down the page. Removing it takes the
    // same flag.
    window.addEventListener('keydown', this.onKey, { capture: true });
    // Without items the report still stands, beside the bare floor and with the list hidden.
    if (this.items.length) this.show(0);
  }

  close(): void {
    // A second call does nothing, so the button, Escape and a newer preview can all close it.
    if (shown !== this) return;
    shown = null;
    window.removeEventListener('keydown', this.onKey, { capture: true });
    // The models are still in the scene at this point, but no frame can fall between here and
    // `view.close`, as it all runs in one go.
    for (const { info } of this.items) if (info) freeModel(info.scene);
    this.view.close();
    this.el.remove();
  }

  /** Before the game hears of it: the menu below stays open. */
  private readonly onKey = (event: KeyboardEvent): void => {
    if (event.code !== 'Escape') return;
    event.stopImmediatePropagation();
    event.preventDefault();
    this.close();
  };

  private bar(): HTMLElement {
    const ui = UI[this.lang];
    const choice = document.createElement('select');
    choice.hidden = this.items.length === 0;
    // Non-breaking spaces, because a browser would fold ordinary ones into one.
    choice.append(
      ...this.items.map(({ kind, fullId }) => element('option', '', `${ui[kind]}\u00a0\u00a0${fullId}`)),
    );
    choice.addEventListener('change', () => this.show(choice.selectedIndex));
    choice.addEventListener('keydown', (event) => event.stopPropagation()); // its arrows don't turn the menu's pages
    const bar = element('div', 'top');
    bar.append(
      element('b', '', this.title()),
      choice,
      button('', ui.close, () => this.close()),
    );
    return bar;
  }

  private title(): string {
    const { pack } = this.pack;
    const { name } = pack ?? {};
    // `||` passes over empty names as well as absent ones. With only an English name, a Chinese
    // reader gets that before the id.
    return name?.[this.lang] || name?.zh || name?.en || pack?.id || UI[this.lang].pack;
  }

  private report(): HTMLElement {
    const { lang } = this;
    const { list, errors, warnings } = this.pack.report;
    const el = element('div', 'lines');
    const lines = ORDER.flatMap((level) => list.filter(({ lvl }) => lvl === level));
    el.append(
      element('h3', '', UI[lang].report(errors, warnings)),
      ...lines.map((line) => element('p', line.lvl, LEVELS[lang][line.lvl] + line[lang])),
    );
    return el;
  }

  private show(index: number): void {
    const { info, kind } = this.items[index];
    // Attachments share the legend of guns, as they are marked by `markGun` too.
    const lines = LEGEND[this.lang][kind === 'melee' ? 'melee' : 'gun'];
    this.legend.replaceChildren(...lines.map((line) => element('p', '', line)));
    // A model that could not be inspected leaves its legend and the bare floor.
    if (!info) this.view.show(null);
    else this.view.show(info.scene, 'melee' in info ? markMelee(info) : markGun(info));
  }
}
