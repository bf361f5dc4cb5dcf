// custom-panel.ts: the pause menu's page of all that the player has made: a card for each thing, and its editor.

import type { WebGLRenderer } from 'three';
import { deleteYoxi, ensureYoxi, getYoxi } from '../../body/design/record';
import { deleteCustom, ensureCustom, getCustom } from '../../core/custom';
import { t } from '../../core/text';
import { VrmPanel } from '../avatars/panel';
import { addStyles, button, element } from '../elements';
import { YoxiPanel } from '../person-editor/panel';
import { bulletPage } from './bullet-page';
import { card } from './controls';
import { CARD_ICON } from './drawings/icons';
import type { GearPage } from './editor';
import { EXTRA_TITLES, type ExtraPage, type ExtraPages, extraCards } from './extra-pages';
import { grenadePage } from './grenade-page';
import { STYLES } from './styles';
import { vestPage } from './vest-page';

/** In the order of the cards. */
const SECTIONS = ['yoxi', 'vrm', 'bullet', 'grenade', 'vest'] as const;
export type Section = (typeof SECTIONS)[number];
type Made = Exclude<Section, 'vrm'>; // there is one of each, or none

/**
 * Each builder gets a function that draws the whole panel again, for changes that its own refresh
 * doesn't cover.
 */
const PAGES: Readonly<Record<Exclude<Made, 'yoxi'>, (redraw: () => void) => GearPage>> = {
  bullet: bulletPage,
  grenade: grenadePage,
  vest: vestPage,
};

const SURE = 3000; // ms in which a second click deletes

/**
 * The avatars' page can be opened even with no avatar in it; the others exist once their record
 * isn't null.
 */
const exists = (id: Section) => id === 'vrm' || (id === 'yoxi' ? getYoxi() : getCustom(id)) !== null;

/**
 * Looks at own keys only, so inherited names such as 'toString' don't pass.
 */
const isExtra = (id: string | null): id is ExtraPage => id !== null && Object.hasOwn(EXTRA_TITLES, id);

/**
 * Shows either the cards or the one page that `section` names. Each change of page sets `section`
 * and then renders everything anew into the same body, so the DOM holds no state that render
 * relies on.
 */
export class CustomPanel {
  /** The open page; null: the cards. It is still open when the menu is opened again. */
  section: Section | ExtraPage | null = null;
  /** Other pages that are reached from here. */
  extras: ExtraPages | null = null;
  readonly vrm = new VrmPanel();
  private readonly person = new YoxiPanel();
  private body: HTMLElement | null = null;
  private compact = false;

  constructor(renderer: WebGLRenderer | null) {
    this.person.renderer = renderer;
    addStyles(STYLES);
  }

  /**
   * Keeps body and compact for later redraws. The remembered section is checked each time: if its
   * extra page is no longer offered or its thing no longer exists, section goes back to null and
   * the cards appear.
   */
  render(body: HTMLElement, compact: boolean): void {
    this.body = body;
    this.compact = compact;
    const { section } = this;
    const root = element('div', compact ? 'qv-cu compact' : 'qv-cu');
    body.replaceChildren(root);
    if (isExtra(section) && this.offered().includes(section)) this.drawExtra(root, section);
    else if (section && !isExtra(section) && exists(section)) this.drawPage(root, section);
    else {
      this.section = null;
      root.append(...this.cards());
    }
  }

  /** Makes what isn't there yet. */
  open(id: Section): void {
    // Has to come before go, because render falls back to the cards for a thing that doesn't exist
    // yet.
    if (id === 'yoxi') ensureYoxi();
    else if (id !== 'vrm') ensureCustom(id);
    this.go(id);
  }

  private go(section: Section | ExtraPage | null): void {
    this.section = section;
    this.redraw();
  }

  private redraw(): void {
    // Before the first render there is no body; the section is then only remembered, and shown
    // when render comes.
    if (this.body) this.render(this.body, this.compact);
  }

  private cards(): HTMLElement[] {
    const row = element('div', 'things');
    for (const id of SECTIONS) {
      const [state, look] = this.stateOf(id);
      // A press on the card of something not yet made creates it and goes straight to its editor.
      row.append(card(CARD_ICON[id], `cu.${id}`, state, look, () => this.open(id)));
    }
    return [row, ...extraCards(this.offered(), (id) => this.go(id))];
  }

  private stateOf(id: Section): [text: string, look: string] {
    if (id !== 'vrm') return exists(id) ? ['cu.created', 'made'] : ['cu.none', ''];
    // Counts as 0 as long as there is no library. With 4 avatars, '{n}' becomes 4.
    const count = this.vrm.lib?.list.length ?? 0;
    return count ? [t('vrm.count').replace('{n}', String(count)), 'made'] : ['vrm.none', ''];
  }

  private offered(): readonly ExtraPage[] {
    // Without extras nothing is offered, so no extra page can be drawn either.
    return this.extras?.offered() ?? [];
  }

  private drawExtra(root: HTMLElement, id: ExtraPage): void {
    const page = element('div', 'extra');
    root.append(this.head(EXTRA_TITLES[id], element('i', id === 'modio' ? 'whose shared' : 'whose')), page);
    // The page is already in the document tree of the panel when its content is drawn into it.
    this.extras?.draw(id, page);
  }

  private drawPage(root: HTMLElement, id: Section): void {
    // Comes first because avatars have no deletion here; after this return, id can only be
    // something that deletion accepts.
    if (id === 'vrm') {
      const page = element('div', '');
      root.append(this.head('cu.vrm'), page);
      this.vrm.mount(page, this.compact);
      return;
    }
    const head = this.head(`cu.${id}`, element('i', 'gap'), this.deletion(id));
    if (id === 'yoxi') {
      const editor = element('div', this.compact ? 'qv-person compact' : 'qv-person');
      root.append(head, editor);
      this.person.mount(editor, this.compact);
      return;
    }
    const page = PAGES[id](() => this.redraw());
    root.append(head, page.el);
    // Only now do the parts that depend on the values get filled; the bullet's readouts, for one,
    // are empty before.
    page.refresh();
  }

  private head(title: string, ...more: HTMLElement[]): HTMLElement {
    const el = element('div', 'head');
    // Leads back to the cards and leaves what was made as it is.
    const back = button('back', `< ${t('cu.back')}`, () => this.go(null));
    el.append(back, element('b', '', t(title)), ...more);
    return el;
  }

  /** The first click only asks. */
  private deletion(id: Made): HTMLElement {
    // Flips the button between its two states and tells whether it is armed now. Click and timer
    // share it, and the class is the only record of the state.
    const ask = () => {
      el.classList.toggle('armed');
      const armed = el.classList.contains('armed');
      el.textContent = t(armed ? 'cu.delete.confirm' : 'cu.delete');
      return armed;
    };
    let timer = 0;
    const el = button('delete', t('cu.delete'), () => {
      // Stops the pending disarming, which would otherwise flip the button once more after the
      // second click.
      clearTimeout(timer);
      // The first click arms and starts the timer; after 3000 ms without another, the timer flips
      // it back. A click at 1000 ms flips it back too, so ask returns false and the deletion below
      // runs.
      if (ask()) {
        timer = window.setTimeout(ask, SURE);
        return;
      }
      if (id === 'yoxi') deleteYoxi();
      else deleteCustom(id);
      // The record is gone by now, so the page can't stay open.
      this.go(null);
    });
    return el;
  }
}
