// mod-panel.ts: what the panels have in common in which something is fitted out: a line for each place where a part goes,
// and the keys that change it.

import { t } from '../core/text';
import { addStyles, element } from './elements';
import { C, injectTheme } from './theme';

const STYLES = `
.qv-mods { right: 22px; top: 50%; transform: translateY(-50%); z-index: 22; width: 250px; box-sizing: border-box;
  padding: 10px 12px; }
.qv-mods .row { display: flex; justify-content: space-between; gap: 8px; margin-top: 3px; padding: 3px 8px;
  border-left: 1px solid ${C.line}; }
.qv-mods .row > span, .qv-mods .row small { color: ${C.grey}; }
.qv-mods .row small { margin-left: 7px; font-size: 10px; }
.qv-mods .row.mod { border-color: ${C.orange}; }
.qv-mods .row.custom { border-color: ${C.custom}; }
.qv-mods .row.shown { background: ${C.red}; }
.qv-mods .row.shown.mod { background: ${C.orange}; }
.qv-mods .row.shown, .qv-mods .row.shown * { color: ${C.white}; }
.qv-mods .row.shown.custom { background: ${C.custom}; }
.qv-mods .row.shown.custom, .qv-mods .row.shown.custom * { color: #000; }
.qv-mods .about { min-height: 1.45em; margin: 8px 0; }
.qv-mods .qv-keys { display: flex; flex-wrap: wrap; gap: 4px 12px; font-size: 11px; }
.qv-mods .qv-keys .qv-key { margin-right: 5px; }
.qv-cars { right: 28px; z-index: 11; width: 260px; }
.qv-cars .about { min-height: 4.1em; }
@media (max-height: 460px) { .qv-mods { width: 340px; } } /* phones: long descriptions need the width */
`;

let injected = false;

/** Every such panel calls it before it uses the classes. */
export function injectModPanel(): void {
  if (injected) return;
  injected = true;
  injectTheme();
  addStyles(STYLES);
}

/** What stands there now is said by `choice`. */
export function partRow(label: string, choice: readonly (Node | string)[], look: string): HTMLElement {
  const row = element('div', `row ${look}`);
  const value = element('b', '');
  value.append(...choice);
  row.append(element('span', '', label), value);
  return row;
}

export function keyHint(key: string, text: string): HTMLElement {
  const hint = element('span', '');
  hint.append(element('span', 'qv-key', key), t(text));
  return hint;
}
