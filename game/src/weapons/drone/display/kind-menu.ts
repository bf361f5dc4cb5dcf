// kind-menu.ts: the panel in which the player chooses a drone. It looks like that of the guns.

import { getLang, t } from '../../../core/text';
import { element, overlay } from '../../../ui/elements';
import { DRONE_KINDS, type DroneKind } from '../kinds';

export class KindMenu {
  private readonly el = overlay('qv-panel qv-mods qv-kinds qv-grows', 'right:28px;z-index:11');
  /**
   * Empty means closed.
   */
  private drawn = ''; // what it shows: a kind in a language

  /**
   * Cheap to call again and again: with the same kind and language it returns at once. A change of
   * either while open redraws the panel.
   */
  open(kind: DroneKind): void {
    const now = `${kind} ${getLang()}`;
    if (now === this.drawn) return;
    this.drawn = now;
    this.el.style.display = 'block';
    this.draw(kind);
  }

  /**
   * Forgetting what was drawn is what makes the next `open` show the panel again, even for the
   * same kind.
   */
  close(): void {
    if (!this.drawn) return;
    this.drawn = '';
    this.el.style.display = 'none';
  }

  /**
   * Replaces the whole content, so nothing of the former choice or language is left.
   */
  private draw(chosen: DroneKind): void {
    const rows = DRONE_KINDS.map((kind, i) => {
      const row = element('div', `row${kind === chosen ? ' shown' : ''}`);
      row.append(
        element('span', '', t(`dm.k.${kind}`)),
        element('small', '', `${i + 1}/${DRONE_KINDS.length}`),
      );
      return row;
    });
    const title = element('div', 'qv-label', t('dm.title'));
    title.style.fontWeight = 'bold';
    const about = element('div', 'about qv-dim', t(`dm.d.${chosen}`));
    // Keeps room for a longer description, so that the keys below jump less when the choice
    // changes.
    about.style.minHeight = '4.2em';
    const keys = element('div', 'qv-keys');
    keys.append(keyLine(t('key.rmb'), t('dm.kk')), keyLine('L', t('mods.k.close')));
    this.el.replaceChildren(title, ...rows, about, keys);
  }
}

function keyLine(key: string, text: string): HTMLElement {
  const line = element('span', '');
  line.append(element('span', 'qv-key', key), text);
  return line;
}
