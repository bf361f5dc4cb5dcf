// styles.ts: the look of the small x-ray panel and of the inspector that grows out of it.

import { C } from '../theme';

/**
 * The same colour as DARK below, 0x0b0c0d being 11, 12, 13, but as a number for the drawing side.
 * Change both together, or the bars and the picture will no longer match.
 */
export const BACKDROP = 0x0b0c0d; // behind the bodies
/**
 * Slightly see-through, so a little of what lies behind a title, label or column still shows.
 */
const DARK = 'rgba(11, 12, 13, 0.96)';
/**
 * A whole declaration with its semicolon, to be dropped into a rule as it is, not used as a value.
 */
const RED_EDGE = `border-left: 3px solid ${C.red};`;
/**
 * A factor for lengths inside calc(), so the property must hold a plain number: at 1 the small
 * panel is 260 px wide, at 1.5 it is 390 px. With a unit the product would be invalid and the
 * declaration would be dropped.
 */
const WIDE = 'var(--qv-size)';

// Where the small panel lies in the HUD's left column. The inspector's scale starts from its corner.
const CORNER = { left: `calc(28px * ${WIDE})`, top: `calc(48px * ${WIDE})` };

/**
 * The inspector opens in two steps: `on` lays it out, still transparent and at 0.18 of its size,
 * and `open` lets it grow from the small panel's corner. Both set at once would skip the growth,
 * since nothing can move from display: none; to shrink, `open` must go first and `on` after the
 * 0.24 s. The layer of mask bars ignores the pointer so that drags reach the view, while each bar
 * takes it back. A bar is 16 px wide to be easy to grab, and its margin of -8 px puts the 2 px
 * line, at 7 to 9 px, right on its position.
 */
export const STYLES = `
.hud-xrp { display: none; flex-direction: column; min-height: 0; margin: 0 0 auto ${CORNER.left};
  width: calc(260px * ${WIDE}); border: 1px solid rgba(242, 242, 242, 0.22); pointer-events: none; }
.hud-xrp.on { display: flex; }
@media (max-width: 940px) { .hud-xrp { width: 160px; } }
.hud-xrp-title { padding: 4px 8px; background: ${DARK}; ${RED_EDGE} color: ${C.white};
  font: calc(11px * ${WIDE})/1.5 ${C.font}; letter-spacing: 0.14em; text-transform: uppercase; }
.hud-xrp-view { flex: 0 1 calc(360px * ${WIDE}); }

.xrb { position: fixed; inset: 0; z-index: 40; display: none; flex-direction: column; user-select: none;
  color: ${C.white}; font: calc(12px * ${WIDE})/1.5 ${C.font};
  transform-origin: ${CORNER.left} ${CORNER.top}; transform: scale(0.18); opacity: 0;
  transition: transform 0.24s cubic-bezier(0.2, 0.8, 0.2, 1), opacity 0.2s; }
.xrb.on { display: flex; }
.xrb.open { transform: none; opacity: 1; }

.xrb-top { flex: none; display: flex; align-items: center; gap: 18px; padding: 8px 10px 8px 14px;
  background: ${DARK}; ${RED_EDGE} }
.xrb-top b { letter-spacing: 0.2em; text-transform: uppercase; white-space: nowrap; }
.xrb-top span { flex: 1; max-height: 3em; overflow: hidden; color: ${C.grey}; }
.xrb button { font: inherit; color: inherit; text-align: left; background: none; border: 0; border-radius: 0;
  cursor: pointer; }
.xrb-top button { padding: 4px 12px; border: 1px solid ${C.line}; white-space: nowrap; }
.xrb-top button:hover { background: ${C.red}; }
.qv-touch .xrb button { min-height: 32px; }

.xrb-main { flex: 1; display: flex; min-height: 0; }
.xrb-view { position: relative; flex: 1; min-width: 0; overflow: hidden; cursor: grab; touch-action: none; }
.xrb-view.drag { cursor: grabbing; }
.xrb-side { flex: none; width: calc(320px * ${WIDE}); box-sizing: border-box; padding: 14px 16px; overflow-y: auto;
  background: ${DARK}; border-left: 1px solid ${C.line}; }
@media (max-width: 760px) {
  .xrb-main { flex-direction: column; }
  .xrb-side { width: auto; height: 38%; border-left: 0; border-top: 1px solid ${C.line}; }
}

.xrb-side h3 { margin: 0 0 8px; font-size: 1.1em; letter-spacing: 0.06em; }
.xrb-side h4 { margin: 14px 0 6px; color: #ff5a62; font-size: 0.85em; letter-spacing: 0.18em; text-transform: uppercase; }
.xrb-side p { margin: 0 0 8px; color: ${C.grey}; }
.xrb-side div { display: flex; justify-content: space-between; gap: 12px; padding: 2px 0; }
.xrb-side small { color: ${C.grey}; font-size: 1em; text-align: right; }
.xrb-side button { display: flex; justify-content: space-between; gap: 12px; width: 100%; padding: 5px 8px; margin: 2px 0;
  background: rgba(242, 242, 242, 0.06); }
.xrb-side button:hover { background: ${C.red}; }
.xrb-side button:hover small { color: inherit; }

.xrb-masks { position: absolute; inset: 0; pointer-events: none; }
.xrb-mask { position: absolute; top: 0; bottom: 0; width: 16px; margin-left: -8px; pointer-events: auto;
  cursor: ew-resize; touch-action: none; }
.xrb-mask::before { content: ''; position: absolute; left: 7px; top: 0; bottom: 0; width: 2px;
  background: rgba(242, 242, 242, 0.32); }
.xrb-mask:hover::before, .xrb-mask.on::before { background: ${C.red}; }
.xrb-mask label { position: absolute; left: 9px; display: flex; align-items: center; gap: 7px; padding: 2px 8px 2px 6px;
  background: ${DARK}; border: 1px solid ${C.line}; white-space: nowrap; cursor: inherit; font-size: 0.92em; }
.xrb-mask.far label { left: auto; right: 9px; }
.xrb-mask.on label { background: ${C.red}; }
.xrb-mask i { width: 7px; height: 9px;
  background: repeating-linear-gradient(90deg, currentColor 0 1px, transparent 1px 3px); }
.xrb-mask small { color: ${C.grey}; font-size: 1em; }
.xrb-mask.on small { color: inherit; }

.xrb-tip { position: fixed; left: 0; top: 0; display: none; padding: 3px 9px; background: ${DARK}; ${RED_EDGE}
  white-space: nowrap; pointer-events: none; }
`;
