// key-hints.ts: the panel of keys at the bottom left of the HUD.

import { t } from '../core/text';
import { element } from './elements';

export interface KeyHint {
  key: string; // empty for a plain label
  label: string;
}

const WIDE = 14; // characters: a longer label takes both columns

const WITH_COLON = /^([^:：]*)[:：]\s*(.*)$/s; // "LMB on a person: call"
const WITH_SPACE = /^(\S+)\s+(.*)$/s; // "W/S throttle"

/** Splits a text of hints, see core/texts/controls.ts, into keys and what they do. */
export function parseHints(text: string): KeyHint[] {
  return text
    .split(/\s{3,}/)
    .filter(Boolean)
    .map((part) => {
      const [, key, label] = part.match(WITH_COLON) ?? part.match(WITH_SPACE) ?? [];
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
    panel.replaceChildren(hintRow({ key: 'T', label: t('keys.show') }));
    return;
  }
  const current = parseHints(context);
  const others = parseHints(always).filter(({ key }) => !current.some((hint) => hint.key === key));
  const general = element('div', 'hud-grid');
  for (const hint of [...others, { key: 'T', label: t('keys.hide') }]) {
    const cell = hintRow(hint);
    if (hint.label.length > WIDE) cell.classList.add('wide');
    general.append(cell);
  }
  const now = element('div', 'hud-list');
  now.append(...current.map(hintRow));
  panel.replaceChildren(...(context ? [heading('keys.now'), now] : []), heading('keys.all'), general);
}

function heading(key: string): HTMLElement {
  return element('div', 'hud-head', t(key));
}

/** A key's cap and what it does. */
function hintRow({ key, label }: KeyHint): HTMLElement {
  const line = element('div', 'hud-row');
  if (key) line.append(element('kbd', '', key));
  line.append(element('span', '', label));
  return line;
}
