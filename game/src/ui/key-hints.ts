// key-hints.ts: the panel of keys at the bottom left of the HUD.

import { t } from '../core/text';

export interface KeyHint {
  key: string; // empty for a plain label
  label: string;
}

export const GAP = '   '; // between two hints
const WIDE = 14; // characters: a longer label takes both columns

/** Splits a text of hints, see core/texts/controls.ts, into keys and what they do. */
export function parseHints(text: string): KeyHint[] {
  return text
    .split(/\s{3,}/)
    .filter(Boolean)
    .map((part) => {
      const [, key, label] = part.match(/^([^:：]*)[:：]\s*(.*)$/s) ?? part.match(/^(\S+)\s+(.*)$/s) ?? [];
      return key === undefined ? { key: '', label: part } : { key: key.trim(), label };
    });
}

/**
 * Fills the panel with the keys that matter now and with all others that do something, or folds it to one line. A
 * key that means something of its own now is named once.
 */
export function fillKeyPanel(panel: HTMLElement, context: string, always: string, folded: boolean): void {
  panel.classList.toggle('min', folded);
  if (folded) {
    panel.replaceChildren(row({ key: 'T', label: t('keys.show') }));
    return;
  }
  const current = parseHints(context);
  const others = parseHints(always).filter(({ key }) => !current.some((hint) => hint.key === key));
  const general = element('div', 'hud-grid');
  for (const hint of [...others, { key: 'T', label: t('keys.hide') }]) {
    const cell = row(hint);
    if (hint.label.length > WIDE) cell.classList.add('wide');
    general.append(cell);
  }
  const now = context ? [heading('keys.now'), ...current.map(row)] : [];
  panel.replaceChildren(...now, heading('keys.all'), general);
}

function heading(key: string): HTMLElement {
  return element('div', 'hud-head', t(key));
}

function row({ key, label }: KeyHint): HTMLElement {
  const line = element('div', 'hud-row');
  if (key) line.append(element('kbd', '', key));
  line.append(element('span', '', label));
  return line;
}

/** Text is only ever text here, never markup. */
export function element(tag: string, className: string, text = ''): HTMLElement {
  const el = document.createElement(tag);
  el.className = className;
  el.textContent = text;
  return el;
}
