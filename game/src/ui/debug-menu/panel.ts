// panel.ts: the debug menu's elements and their look: dark, without colours, and as small as can be read.

import { pixels } from '../../core/input';
import { addStyles, element } from '../elements';
import { C, injectTheme } from '../theme';

/**
 * Before the size factor: the rule for `.hud-left` below multiplies it by that factor to find
 * where the panel ends.
 */
const WIDTH = 440; // px
const EDGE = 16; // px from the window's
const SIZE = 'var(--qv-size)';
/**
 * The share of the window is divided by the size factor, the 720px are not. At factor 1 a window
 * 800px high gives 624px, one of 1000px would give 780px and so stops at 720px.
 */
const HEIGHT = `min(78vh / ${SIZE}, 720px)`;

/**
 * Two classes switched by `DebugMenu` drive the states: `passive` on the panel, and `qv-debugging`
 * on the body, which makes room beside it. Only `.items` may shrink and scroll, for which it needs
 * `min-height: 0`; header, tabs and footer keep their height.
 */
const STYLES = `
.qv-debug { position: fixed; left: calc(${EDGE}px / ${SIZE}); top: calc(${EDGE}px / ${SIZE}); z-index: 26;
  display: none; flex-direction: column; box-sizing: border-box; padding: 10px 0 8px;
  width: min(${WIDTH}px, calc((100vw - ${2 * EDGE}px) / ${SIZE})); height: ${HEIGHT};
  background: #0b0b0c; border: 1px solid #3a3a3d; color: #dcdcde; color-scheme: dark; font: 12px/1.45 ${C.font}; }
.qv-debug.passive { opacity: 0.78; pointer-events: none; }
.qv-debug > * { flex: none; padding: 0 12px; }
.qv-debug header { display: flex; justify-content: space-between; }
.qv-debug header span, .qv-debug footer, .qv-debug .info { color: #98989c; }
.qv-debug nav { display: flex; gap: 4px; margin-top: 8px; padding-bottom: 6px; overflow-x: auto; scrollbar-width: thin;
  border-bottom: 1px solid #2a2a2d; }
.qv-debug button, .qv-debug select { flex: none; box-sizing: border-box; padding: 2px 8px; border: 1px solid #3a3a3d;
  border-radius: 0; background: #19191b; color: inherit; font: inherit; white-space: nowrap; cursor: pointer; }
.qv-debug button:hover { border-color: #98989c; }
.qv-debug button.lit { background: #dcdcde; color: #0b0b0c; }
.qv-debug .items { flex: 1; min-height: 0; padding-block: 4px 8px; overflow: hidden auto; scrollbar-width: thin; }
.qv-debug .row { display: flex; align-items: center; justify-content: space-between; gap: 10px; min-height: 26px; }
.qv-debug .row > :first-child { min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.qv-debug .head { margin: 14px 0 3px; color: #98989c; font-size: 10px; letter-spacing: 0.12em;
  text-transform: uppercase; }
.qv-debug .info { padding: 4px 0; font-size: 11px; white-space: pre-wrap; overflow-wrap: anywhere; }
.qv-debug .range { display: flex; flex: none; align-items: center; }
.qv-debug .qv-slider { width: 120px; accent-color: #dcdcde; }
.qv-debug output { width: 48px; text-align: right; }
.qv-debug footer { padding-top: 7px; border-top: 1px solid #2a2a2d; font-size: 11px; white-space: pre-wrap; }
.qv-debug.passive footer { color: #dcdcde; }

/* What lies at that edge moves aside, or gives way where it would reach the middle of the picture. */
body.qv-debugging .hud-left { left: calc(${WIDTH}px * ${SIZE} + ${EDGE}px); }
body.qv-debugging .hud-hint { display: none; }
body.qv-debugging :is(.hud-xr, .qv-hp, .qv-sc) { left: calc(${EDGE}px / ${SIZE} + ${WIDTH + 24}px); }
body.qv-debugging .hud .hud-stats { left: 24px; top: calc(${EDGE + 8}px / ${SIZE} + ${HEIGHT}); }
@media (max-width: 1500px) { body.qv-debugging .hud-left { display: none; } }
`;

/**
 * `DebugMenu` swaps the children of `tabs` and `items` but keeps these elements, so listeners for
 * the whole panel belong here and not on the rows.
 */
export interface DebugPanel {
  el: HTMLElement;
  title: HTMLElement;
  tabs: HTMLElement;
  items: HTMLElement; // rows of the selected tab
  foot: HTMLElement;
}

/**
 * Puts the panel into the page at once, hidden by its style until `toggle` sets `display`. Each
 * call would add another panel and another style sheet, so one menu calls it once.
 */
export function buildPanel(): DebugPanel {
  injectTheme();
  addStyles(STYLES);
  const el = element('div', 'qv-debug qv-grows dbg'); // whose text can be selected
  const head = element('header', '');
  const title = element('b', '');
  head.append(title, element('span', '', 'velmar9'));
  const tabs = element('nav', '');
  const items = element('div', 'items');
  const foot = element('footer', '');
  el.append(head, tabs, items, foot);
  document.body.append(el);
  // `scrollAside` calls `preventDefault`, which a passive listener may not do.
  tabs.addEventListener('wheel', (event) => scrollAside(tabs, event), { passive: false });
  for (const press of ['mousedown', 'pointerdown', 'touchstart']) {
    // Presses end at the panel, so listeners further up, on the body or the window, don't hear
    // them bubble. `click` is not among them and still travels on.
    el.addEventListener(press, (event) => event.stopPropagation());
  }
  // A select keeps the focus here, or its list would close again; the `change` below takes it away
  // once something is chosen.
  el.addEventListener('click', () => leaveFocus(el, 'select')); // which has only just opened its list
  el.addEventListener('change', () => leaveFocus(el));
  return { el, title, tabs, items, foot };
}

function scrollAside(tabs: HTMLElement, event: WheelEvent): void {
  // A wheel or touchpad that already goes mostly sideways is left to the browser.
  if (Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
  event.preventDefault();
  tabs.scrollLeft += pixels(event);
}

/** Space and the keys to walk with are for the game, not for what was last used here. */
function leaveFocus(el: HTMLElement, except = ''): void {
  const { activeElement } = document;
  // Focus that lies outside the panel is not ours to take.
  if (!(activeElement instanceof HTMLElement) || !el.contains(activeElement)) return;
  // `tagName` is in capitals for HTML elements, hence the lower case before comparing.
  if (activeElement.tagName.toLowerCase() !== except) activeElement.blur();
}
