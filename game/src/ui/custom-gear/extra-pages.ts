// extra-pages.ts: cards that lead to pages of somebody else's: what players import, and where they share it.

import { t } from '../../core/text';
import { button, element } from '../elements';
import { card } from './controls';
import { CARD_ICON } from './drawings/icons';

/** The title of each page. */
export const EXTRA_TITLES = { maps: 'mods.maps', mods: 'mods.guns', modio: 'modio.title' } as const;
export type ExtraPage = keyof typeof EXTRA_TITLES;

export interface ExtraPages {
  /** In the order of their cards. */
  offered(): readonly ExtraPage[];
  /** Fills an empty element. */
  draw(id: ExtraPage, container: HTMLElement): void;
}

/** A card for each kind of import, and below them a bar as wide as they are, which leads to the mod service. */
export function extraCards(offered: readonly ExtraPage[], open: (id: ExtraPage) => void): HTMLElement[] {
  const kinds = offered.filter((id) => id !== 'modio');
  const row = element('div', 'things');
  row.append(
    ...kinds.map((id) => card(CARD_ICON[id], EXTRA_TITLES[id], 'cu.cat.mod', 'mod', () => open(id))),
  );
  const rows = kinds.length ? [row] : [];
  if (!offered.includes('modio')) return rows;
  const bar = button('bar', '', () => open('modio'));
  bar.style.setProperty('--cards', String(Math.max(1, kinds.length)));
  bar.append(element('b', '', t('modio.title')), element('span', '', t('modio.sub')));
  return [...rows, bar];
}
