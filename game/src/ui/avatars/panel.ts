// panel.ts: the player's avatars: a tile for each, and what can be done with the chosen one.

import type { VrmLib } from '../../body/avatar/library';
import { megabytes, nameOf, VRM_ROLES, type VrmEntry } from '../../body/avatar/store';
import { t } from '../../core/text';
import { addStyles, button, element } from '../elements';
import { STYLES } from './styles';

const SURE = 3000; // ms in which a second click deletes

/**
 * Nothing on screen is updated in place: each click or change of the library rebuilds the panel
 * from `lib`, `sel` and `disarm`. `lib` has to be set before mount, which otherwise leaves the
 * place empty.
 */
export class VrmPanel {
  lib: VrmLib | null = null;
  /** Asks for a file; `done` gets null when it was none. Works only while a click is handled. */
  pick: (done: (entry: VrmEntry | null) => void) => void = () => {};
  /** Lets the player place somebody who wears that avatar. */
  spawn: (id: string) => void = () => {};
  /**
   * May be null or name an entry that is gone; draw then falls back to the first entry and stores
   * that choice here.
   */
  sel: string | null = null; // an entry's id
  /**
   * 0 means not armed. Timer ids in a browser are above 0, so `disarm > 0` is the test.
   */
  private disarm = 0; // the timer of a Delete that has been clicked once
  private listens = false;
  private el: HTMLElement | null = null;

  constructor() {
    addStyles(STYLES);
  }

  mount(el: HTMLElement, compact: boolean): void {
    const { lib } = this;
    el.replaceChildren();
    if (!lib) return;
    this.el = element('div', compact ? 'qv-av compact' : 'qv-av');
    // Attached before the first draw, which gives up on an element that is not in the document.
    el.append(this.el);
    // Subscribed once, however often the panel is mounted; draw works on the element of the latest
    // mount.
    if (!this.listens) lib.onChange(() => this.draw());
    this.listens = true;
    void lib.fillThumbs();
    this.draw();
  }

  private draw(): void {
    const { el, lib } = this;
    // The library goes on reporting changes after the panel has been closed, and those end here.
    if (!el?.isConnected || !lib) return;
    const chosen = lib.find(this.sel ?? '') ?? lib.list[0] ?? null;
    this.sel = chosen?.id ?? null;
    // The rebuilt columns would start at the top, so their scroll positions are read first, in
    // document order: shelf, then detail. They are put back only once the new columns are in the
    // document, as a detached element cannot scroll.
    const scrolled = [...el.querySelectorAll('.column')].map(({ scrollTop }) => scrollTop);
    const shelf = element('div', 'column');
    const gallery = element('div', 'gallery');
    gallery.append(this.importCell(lib), ...lib.list.map((entry) => this.tile(entry)));
    shelf.append(gallery);
    if (lib.err) {
      const said = lib.err === 'empty' ? t('vrm.err.empty') : t('vrm.err') + lib.err;
      shelf.append(element('p', 'error', said));
    }
    const detail = element('div', 'column detail');
    detail.append(...(chosen ? this.about(chosen) : [element('p', 'qv-dim', t('vrm.empty'))]));
    const columns = element('div', 'shelves');
    columns.append(shelf, detail);
    el.replaceChildren(element('p', 'perf qv-dim', t('vrm.perf')), columns);
    [shelf, detail].forEach((column, i) => {
      column.scrollTop = scrolled[i] ?? 0;
    });
  }

  /** What a click does. Another than the one on Delete takes that one back. */
  private act(what: () => void): () => void {
    return () => {
      // Disarms before the redraw, so that Delete shows its plain label again.
      this.rest();
      what();
      this.draw();
    };
  }

  private rest(): void {
    clearTimeout(this.disarm);
    this.disarm = 0;
  }

  private importCell(lib: VrmLib): HTMLElement {
    const ask = () => {
      // Asked at the click, not when the cell was drawn, as an import may have begun since.
      if (lib.busy) return;
      // The answer can come long after the click's own redraw, so it draws again. Null keeps the
      // present choice.
      this.pick((entry) => {
        if (entry) this.sel = entry.id;
        this.draw();
      });
    };
    const cell = button('import', '', this.act(ask));
    cell.append(element('i', '', '+'), t(lib.busy ? 'vrm.importing' : 'vrm.import'));
    return cell;
  }

  private tile(entry: VrmEntry): HTMLElement {
    const { id, sex } = entry;
    const tile = button(
      id === this.sel ? 'avatar chosen' : 'avatar',
      '',
      this.act(() => {
        this.sel = id;
      }),
    );
    // Tags follow the order of VRM_ROLES, not that of the clicks: a female voice with both marks
    // reads Female / CQB / Map.
    const tags = VRM_ROLES.filter((role) => entry[role]).map((role) => t(`vrm.tag.${role}`));
    const plate = element('span', 'plate');
    plate.append(
      picture(entry) ?? element('span', 'blank', 'VRM'),
      element('b', '', nameOf(entry)),
      element('small', '', [t(`yoxi.voice.${sex}`), ...tags].join(' / ')),
    );
    tile.append(plate);
    return tile;
  }

  private about(entry: VrmEntry): HTMLElement[] {
    const { id, title, size, unstored } = entry;
    const names = element('div', 'names');
    // A missing title or a size of 0 becomes an empty string and is dropped, so no blank line is
    // left.
    const known = [title, size ? `${megabytes(entry)} MB` : ''].filter(Boolean);
    names.append(element('b', '', nameOf(entry)), ...known.map((line) => element('p', 'qv-dim', line)));
    if (unstored) names.append(element('p', 'error', t('vrm.unstored')));
    const head = element('div', 'who');
    // A null has to be filtered out, because append would write it as the word null.
    head.append(...[picture(entry), names].filter((part) => part !== null));
    return [
      head,
      element('b', 'heading', t('vrm.sex')),
      this.voices(entry),
      element('p', 'qv-dim', t('vrm.sex.d')),
      element('b', 'heading', t('vrm.roles')),
      ...VRM_ROLES.map((role) => {
        const row = button(
          entry[role] ? 'role set' : 'role',
          '',
          this.act(() => this.lib?.update(id, { [role]: !entry[role] })),
        );
        const text = element('span', '');
        text.append(t(`vrm.role.${role}`), element('small', 'qv-dim', t(`vrm.role.${role}.d`)));
        row.append(element('i', 'tick', entry[role] ? '✓' : ''), text);
        return row;
      }),
      this.deeds(id),
    ];
  }

  private voices({ id, sex }: VrmEntry): HTMLElement {
    const pair = element('div', 'pair');
    for (const voice of ['m', 'f'] as const) {
      const choose = this.act(() => this.lib?.update(id, { sex: voice }));
      pair.append(button(voice === sex ? 'lit' : '', t(`yoxi.voice.${voice}`), choose));
    }
    return pair;
  }

  private deeds(id: string): HTMLElement {
    const armed = this.disarm > 0;
    const row = element('div', 'pair deeds');
    row.append(
      button('lit', t('vrm.spawn'), () => {
        this.rest();
        this.spawn(id);
      }),
      button(armed ? 'lit' : '', t(armed ? 'cu.delete.confirm' : 'cu.delete'), () => this.askOrDelete(id)),
    );
    return row;
  }

  /**
   * The first click arms and starts the timer, a second within 3000 ms deletes, and otherwise the
   * timer disarms and redraws. It must not be wrapped in act, whose rest would wipe out the first
   * click before it is read here.
   */
  private askOrDelete(id: string): void {
    // Read before rest sets `disarm` back to 0.
    const sure = this.disarm > 0;
    this.rest();
    if (sure) {
      // Cleared so that the next draw chooses the first entry that remains.
      this.sel = null;
      this.lib?.remove(id);
    } else {
      this.disarm = window.setTimeout(() => {
        this.rest();
        this.draw();
      }, SURE);
    }
    this.draw();
  }
}

/**
 * Null while there is no thumbnail; the tile then shows a blank plate and the details leave the
 * picture out.
 */
function picture({ thumb }: VrmEntry): HTMLElement | null {
  if (!thumb) return null;
  const img = document.createElement('img');
  img.src = thumb;
  img.alt = '';
  img.draggable = false; // it would be dropped on the game as a file
  return img;
}
