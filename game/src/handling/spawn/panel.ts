// panel.ts: the bar that names what will be placed, and the keys.

import { t } from '../../core/text';
import { addStyles, element, overlay } from '../../ui/elements';
import { C, injectTheme } from '../../ui/theme';

const STYLES = `
.qv-spawnp { left: 50%; bottom: 64px; z-index: 11; padding: 8px 14px; transform: translateX(-50%);
  white-space: nowrap; }
@media (max-width: 940px) {
  .qv-spawnp { bottom: 86px; width: max-content; max-width: calc(100vw - 60px); white-space: normal; }
}
.qv-spawnp > div > span { margin-right: 14px; }
.qv-spawnp .red { color: ${C.red}; }
.qv-spawnp .qv-keys > span { margin-right: 14px; }
.qv-spawnp .qv-keys > span:last-child { margin-right: 0; }
`;

/** A key's cap and what it does, as keys of texts. Of two labels the second says which. */
export type PanelKey = readonly [cap: string, label: string, which?: string];

/** A text in the player's language, and how it is set; without that it is plain. */
export type PanelDetail = readonly [text: string, look?: 'qv-label' | 'qv-label red' | 'qv-dim'];

export class SpawnPanel {
  readonly el = typeof document === 'undefined' ? null : create();
  private shown = '';

  /** `about`: a line under the rest. It and the kind are already in the player's language. */
  show(kind: string, details: readonly PanelDetail[], keys: readonly PanelKey[], about = ''): void {
    if (!this.el) return;
    const labels = keys.map(([cap, label, which]) => [t(cap), which ? `${t(label)}: ${t(which)}` : t(label)]);
    const text = [t('spawn.title'), kind, ...details.map(([detail]) => detail), about, ...labels.flat()].join(
      '\n',
    );
    if (text === this.shown) return;
    this.shown = text;
    const row = element('div', '');
    row.append(
      element('span', 'qv-label red', t('spawn.title')),
      element('span', 'qv-label', kind),
      ...details.map(([detail, look = '']) => element('span', look, detail)),
      keyList(labels),
    );
    this.el.replaceChildren(row);
    if (about) this.el.append(element('div', 'qv-dim', about));
    this.el.style.display = 'block';
  }

  hide(): void {
    this.shown = '';
    if (this.el) this.el.style.display = 'none';
  }
}

function create(): HTMLElement {
  injectTheme();
  addStyles(STYLES);
  return overlay('qv-panel qv-spawnp qv-grows', '');
}

function keyList(labels: readonly string[][]): HTMLElement {
  const list = element('span', 'qv-keys');
  for (const [cap, label] of labels) {
    const key = element('span', '');
    key.append(element('span', 'qv-key', cap), element('span', 'qv-dim', label));
    list.append(key);
  }
  return list;
}
