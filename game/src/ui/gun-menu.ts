// gun-menu.ts: the panel in which the held gun is changed: a line for each place where a part goes.

import { getCustom } from '../core/custom';
import { getLang, t } from '../core/text';
import type { Game } from '../game';
import type { GunMods } from '../weapons/attachments/gun-mods';
import { SINGLE } from '../weapons/attachments/menu';
import { GUN_OPTS, isModPart, type Slot, slotsOf } from '../weapons/attachments/offer';
import { IL_TYPES } from '../weapons/attachments/saved';
import { RL_TYPES } from '../weapons/rocket/kinds';
import { element, overlay } from './elements';
import { injectModPanel, keyHint, partRow } from './mod-panel';

/**
 * One line of the panel, already translated. `about` is shown only for the selected line, below
 * them all.
 */
interface Row {
  label: string;
  name: string;
  at: number; // place in its list, from 0
  of: number;
  look: 'plain' | 'mod' | 'custom';
  about: string;
}

/**
 * Draws what `GunMods` holds and changes nothing in it. The game calls `update` each frame; that
 * compares two remembered values, and only a difference leads to `draw`, which builds the whole
 * content afresh.
 */
export class GunMenu {
  private readonly el: HTMLElement;
  private shown = false;
  /**
   * Together with `lang` it tells what the panel shows now. The first opening finds no language
   * remembered and so draws.
   */
  private drawn = -1; // of the changes
  private lang = '';

  constructor() {
    injectModPanel();
    this.el = overlay('qv-panel qv-mods qv-grows', '');
  }

  /** Once a frame. It is drawn anew only when something has changed. */
  update({ mods }: Game): void {
    if (mods.open !== this.shown) {
      this.shown = mods.open;
      this.el.style.display = mods.open ? 'block' : 'none';
    }
    // Nothing is drawn while closed. Changes made meanwhile are caught at the next opening, as
    // `drawn` is still the old count.
    if (!mods.open || (this.drawn === mods.changes && this.lang === getLang())) return;
    this.drawn = mods.changes;
    this.lang = getLang();
    this.draw(mods);
  }

  private draw(mods: GunMods): void {
    const single = SINGLE[mods.kind];
    const rows = single ? [singleRow(mods, single)] : gunRows(mods);
    // With a single line `mods.slot` has no meaning, so the first is taken.
    const shown = single ? 0 : mods.slot;
    const title = element('div', 'qv-label', t('mods.title'));
    title.append(element('span', 'qv-dim', `  ${t(`tool.${mods.kind}`)}`));
    const keys = element('div', 'qv-keys');
    if (!single) keys.append(keyHint(t('key.rmb'), 'mods.k.slot'));
    keys.append(keyHint(t('key.wheel'), 'mods.k.part'), keyHint('L', 'mods.k.close'));
    // If no line stands at that place, the text is undefined and `element` falls back to its
    // default.
    const about = element('div', 'about qv-dim', rows[shown]?.about);
    this.el.replaceChildren(title, ...rows.map((row, i) => line(row, i === shown)), about, keys);
  }
}

function line({ label, name, at, of, look }: Row, shown: boolean): HTMLElement {
  // Counted from 1 for the reader: place 0 in a list of 4 reads "1/4".
  const place = element('small', '', `${at + 1}/${of}`);
  return partRow(label, [name, place], `${look}${shown ? ' shown' : ''}`);
}

/**
 * For kinds that offer one choice instead of slots. The rocket and `il` kinds take their texts
 * straight from the chosen id; the grenade only tells its own make from the standard one.
 */
function singleRow(mods: GunMods, what: 'gren' | 'rl' | 'il'): Row {
  const plain = (slot: string, list: readonly string[], id: string, name: string, about: string): Row => ({
    label: t(`mods.slot.${slot}`),
    name: t(name),
    at: list.indexOf(id),
    of: list.length,
    look: 'plain',
    about: t(about),
  });
  if (what === 'rl') return plain('rtype', RL_TYPES, mods.rl, `mods.rl.${mods.rl}`, `mods.d.rl.${mods.rl}`);
  if (what === 'il') return plain('il', IL_TYPES, mods.il, `il.${mods.il}`, `mods.d.il.${mods.il}`);
  const own = mods.gren === 'custom';
  const row = plain(
    'gren',
    ['frag', 'custom'],
    mods.gren,
    own ? 'mods.custom' : 'mods.grenStd',
    own ? 'mods.d.grenC' : 'mods.d.grenStd',
  );
  return { ...row, look: own ? 'custom' : 'plain' };
}

function gunRows(mods: GunMods): Row[] {
  const { kind, sel } = mods;
  // The order of `slotsOf` must agree with `mods.slot`, which `draw` uses as an index into these
  // rows.
  return slotsOf(kind).map((slot): Row => {
    // A kind or slot with nothing recorded gives no id, and a missing list below counts as one
    // without entries.
    const id = sel.get(kind)?.[slot] ?? '';
    const list = GUN_OPTS.get(kind)?.[slot] ?? [];
    // Either the id itself is a mod's part, or a variant is set for this slot. Both take their
    // name from a key made of kind and id, and share one description.
    const mod = isModPart(id) || mods.variant(kind, slot) !== null;
    return {
      label: t(`mods.slot.${slot}`),
      name: t(mod ? `modpart.${kind}|${id}` : `mods.${id}`),
      at: list.indexOf(id),
      of: list.length,
      look: mod ? 'mod' : id === 'custom' ? 'custom' : 'plain',
      about: mod ? t('modpart.d') : about(slot, id),
    };
  });
}

/**
 * Asked only for parts that are no mod's. An id of `none` has one text for all slots but the
 * muzzle, which has its own.
 */
function about(slot: Slot, id: string): string {
  if (id === 'custom') return ownRound();
  return t(id === 'none' && slot !== 'muzzle' ? 'mods.d.bare' : `mods.d.${id}`);
}

/** "Your round: Steel / Smokeless / Medium" */
function ownRound(): string {
  // Without a saved bullet there is nothing to list, and the line stays empty.
  const bullet = getCustom('bullet');
  if (!bullet) return '';
  const { mat, powder, charge } = bullet;
  return `${t('mods.d.custom')} ${t(`cu.mat.${mat}`)} / ${t(`cu.pw.${powder}`)} / ${t(`cu.ch.${charge}`)}`;
}
