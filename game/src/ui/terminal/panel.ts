// panel.ts: the terminal's elements and their look.

import { t } from '../../core/text';
import { addStyles, button, element } from '../elements';
import { C, injectTheme } from '../theme';
import type { Terminal } from './terminal';

/**
 * Viewport lengths are divided by --qv-size. With that at 2, a window 1000 px wide gives 1000 / 2
 * - 32 = 468 px; with it at 1 the cap of 580 px holds. The box starts hidden, and the terminal's
 * toggle switches display inline. The .touch rules name one class more than the plain ones and so
 * win over them.
 */
const STYLES = `
.qv-term { position: fixed; left: 16px; bottom: 16px; z-index: 28; box-sizing: border-box; display: none;
  flex-direction: column; width: min(580px, calc(100vw / var(--qv-size) - 32px)); padding: 10px 12px;
  background: ${C.blackSolid}; }
.qv-term header { display: flex; justify-content: space-between; align-items: center; }
.qv-term header b { letter-spacing: 0.24em; text-transform: uppercase; }
.qv-term button { padding: 0 4px; border: 0; background: none; color: ${C.grey}; font: inherit; cursor: pointer; }
.qv-term .log { max-height: calc(34vh / var(--qv-size)); margin-top: 6px; overflow-y: auto; white-space: pre-wrap;
  overflow-wrap: anywhere; }
.qv-term .log p { margin: 0; }
.qv-term .dim, .qv-term .list, .qv-term footer { color: ${C.grey}; }
.qv-term .error { color: ${C.red}; }
.qv-term .list { max-height: calc(34vh / var(--qv-size)); margin-top: 6px; overflow-y: auto; }
.qv-term .list div { flex: none; padding: 1px 6px; overflow: hidden; white-space: pre; text-overflow: ellipsis;
  cursor: pointer; }
.qv-term .list b { color: ${C.white}; font-weight: normal; }
.qv-term .list .lit { background: ${C.red}; color: ${C.white}; }
.qv-term form { display: flex; align-items: baseline; gap: 8px; margin: 6px 0; padding: 4px 6px; border: 1px solid ${C.line}; }
.qv-term form b { color: ${C.red}; }
.qv-term input { flex: 1; min-width: 0; padding: 0; border: 0; outline: 0; background: none; color: ${C.white};
  font: inherit; }
.qv-term footer { font-size: 10px; white-space: pre-wrap; }
.qv-term.touch { left: 50%; top: max(8px, env(safe-area-inset-top)); bottom: auto; transform: translateX(-50%);
  width: min(620px, calc(100vw / var(--qv-size) - 24px)); }
.qv-term.touch button { padding: 5px 12px; background: ${C.red}; color: ${C.white}; }
.qv-term.touch .log, .qv-term.touch .list { max-height: calc(24vh / var(--qv-size)); }
.qv-term.touch .list div { padding: 8px 6px; }
.qv-term.touch input { font-size: 16px; } /* below that a phone zooms in on it */
`;

/** So that no touch of the panel turns the view or fires. */
const STAY = ['mousedown', 'pointerdown', 'touchstart', 'touchmove', 'touchend'];

/**
 * Built once and kept as long as the terminal. Log entries are appended and the list's rows are
 * replaced, while the elements held here stay the same.
 */
export interface Panel {
  el: HTMLElement;
  title: HTMLElement;
  close: HTMLElement;
  log: HTMLElement;
  list: HTMLElement; // of suggestions
  field: HTMLInputElement;
  foot: HTMLElement;
}

/**
 * Runs while the Terminal is still being constructed, before its commands exist. So the terminal
 * is only handed to listeners here, and nothing of it is read or called yet.
 */
export function buildPanel(terminal: Terminal): Panel {
  injectTheme();
  addStyles(STYLES);
  const el = element('div', 'qv-term qv-panel qv-grows');
  const head = element('header', '');
  const title = element('b', '');
  const close = button('', '', () => terminal.toggle(false));
  head.append(title, close);
  const log = element('div', 'log dbg'); // whose text can be selected
  const list = element('div', 'list');
  const field = lineField(terminal);
  const foot = element('footer', '');
  el.append(head, log, list, inForm(terminal, field), foot);
  // These listeners sit on the panel and act as events bubble up, so buttons and rows inside still
  // get theirs first. Click is not among the types stopped.
  for (const type of STAY) el.addEventListener(type, (event) => event.stopPropagation());
  log.addEventListener('click', () => {
    // After a drag or a double click the selection is not collapsed, and the focus stays away so
    // that the text can be copied. With the touch class on, a tap on the log never moves the focus
    // to the field.
    if (!el.classList.contains('touch') && getSelection()?.isCollapsed) field.focus(); // who copies nothing types on
  });
  document.body.append(el);
  return { el, title, close, log, list, field, foot };
}

/** What depends on language and fingers. */
export function writeFrame({ el, title, close, foot }: Panel, touch: boolean): void {
  // Written anew at each opening, so a change of language or from mouse to touch shows the next
  // time the terminal opens. Until the first opening the title, button and foot are empty.
  el.classList.toggle('touch', touch);
  title.textContent = t('term.title');
  close.textContent = touch ? t('term.close') : '~';
  foot.textContent = t(touch ? 'term.footTouch' : 'term.foot');
}

function lineField(terminal: Terminal): HTMLInputElement {
  const field = document.createElement('input');
  field.type = 'text';
  field.spellcheck = false;
  field.autocomplete = 'off';
  field.setAttribute('autocapitalize', 'off');
  field.setAttribute('autocorrect', 'off');
  field.enterKeyHint = 'send';
  // Enter pressed here has its default prevented by fieldKey, so the form is not submitted as well
  // and the line is not handled twice.
  field.addEventListener('keydown', (event) => terminal._key(event));
  // Browsers fire this for typing, not when code sets the value. That is why _write has to call
  // _suggest itself, and why stepping through old lines does not reset the browsing.
  field.addEventListener('input', () => terminal._typed());
  return field;
}

/** A phone's Enter often has no key code, but it sends the form. */
function inForm(terminal: Terminal, field: HTMLInputElement): HTMLElement {
  const form = element('form', '');
  form.append(element('b', '', '>'), field);
  form.addEventListener('submit', (event) => {
    // Without this the browser would submit the form itself and load the page anew, ending the
    // game.
    event.preventDefault();
    terminal._enter();
  });
  return form;
}
