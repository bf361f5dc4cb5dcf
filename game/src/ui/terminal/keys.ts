// keys.ts: what keys do to the terminal, on the page and in its field.

import type { Terminal } from './terminal';

const CLOSES = /[~`～·｀]/; // what keyboards and input methods make of the backquote key
const ALL_CLOSES = /[~`～·｀]/g;

/** Hears every key of the page before anybody else. */
export function pageKey(terminal: Terminal, event: KeyboardEvent): void {
  if (event.code === 'Escape' && terminal.open) {
    swallow(event, !event.isComposing); // which an input method takes to drop what it composes
    if (!event.isComposing) terminal.toggle(false);
    return;
  }
  if (!isTilde(event)) return;
  if (terminal.open) {
    swallow(event);
    if (!event.repeat) terminal.toggle(false);
  } else if (!event.repeat && !writes(event.target) && terminal.options.canOpen()) {
    swallow(event); // or its character would land in the field
    terminal.toggle(true);
  }
}

/** Of the others, those that mean something in the field. None of them reaches the game. */
export function fieldKey(terminal: Terminal, event: KeyboardEvent): void {
  event.stopPropagation(); // key-ups do: what was held before must not stay held
  if (composes(event)) return;
  const { code, key } = event;
  if (code === 'ArrowUp' || code === 'ArrowDown') {
    event.preventDefault();
    upOrDown(terminal, code === 'ArrowUp' ? -1 : 1);
  } else if (code === 'Tab') {
    event.preventDefault();
    terminal._complete();
  } else if (code === 'Enter' || code === 'NumpadEnter' || key === 'Enter') {
    event.preventDefault();
    terminal._enter();
  }
}

/** Input methods deliver the backquote key as text. */
export function fieldText(terminal: Terminal): void {
  const { field } = terminal.panel;
  if (CLOSES.test(field.value)) {
    field.value = field.value.replace(ALL_CLOSES, '');
    terminal.toggle(false);
    return;
  }
  terminal.sel = 0;
  terminal.browsing = null;
  terminal._suggest();
}

function upOrDown(terminal: Terminal, step: 1 | -1): void {
  const { hist, browsing, cands, panel } = terminal;
  const blank = panel.field.value.trim() === '';
  if (hist.length > 0 && (blank || browsing !== null)) browse(terminal, step);
  else if (cands.length > 0) {
    terminal.sel = (terminal.sel + step + cands.length) % cands.length;
    terminal._suggest();
  }
}

/** From the newest line, whichever key comes first. */
function browse(terminal: Terminal, step: 1 | -1): void {
  const { hist, browsing } = terminal;
  const at = browsing === null ? hist.length - 1 : Math.max(0, browsing + step);
  terminal.browsing = at < hist.length ? at : null;
  terminal._write(hist[at] ?? '');
}

const isTilde = ({ code, key }: KeyboardEvent) => code === 'Backquote' || CLOSES.test(key);

/** Keys that choose among composed characters, and the Enter that accepts them. Safari tells that one after the
 * composition, by this code alone. */
const composes = ({ isComposing, keyCode }: KeyboardEvent) => isComposing || keyCode === 229;

const writes = (target: EventTarget | null) =>
  target instanceof HTMLInputElement ||
  target instanceof HTMLTextAreaElement ||
  (target instanceof HTMLElement && target.isContentEditable);

function swallow(event: KeyboardEvent, whole = true): void {
  if (whole) event.preventDefault();
  event.stopImmediatePropagation();
}
