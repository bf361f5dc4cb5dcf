// styles.ts: the look of the report on a weapon pack, over everything else.

import { C } from '../theme';

/**
 * Inclusive: at 720 the layout is narrow, at 721 it is wide.
 */
const NARROW = 720; // px

/**
 * The bar spans the top, with the model and the report side by side at 1.2 to 1; narrow screens
 * stack them. `minmax(0, …)` lets a row shrink below its content, so a long report scrolls in
 * `.lines` instead of stretching the grid. The canvas takes its size from here, and `ModelView`
 * reads it back for its resolution. The legend lets the pointer through, so a drag that begins on
 * it still turns the model. `pre-wrap` keeps the runs of spaces in texts.ts. The classes err, warn
 * and ok are the levels of the report's lines, and must keep those names.
 */
export const STYLES = `
.qv-report { position: fixed; inset: 24px; z-index: 60; display: grid; grid-template: auto minmax(0, 1fr) / 1.2fr 1fr;
  background: ${C.blackSolid}; color: ${C.white}; font: 12px/1.45 ${C.font}; border-left: 3px solid ${C.red}; }
.qv-report .top { grid-column: 1 / -1; display: flex; align-items: center; gap: 12px; padding: 8px 12px;
  border-bottom: 1px solid ${C.line}; }
.qv-report .top b { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; letter-spacing: 0.12em;
  text-transform: uppercase; }
.qv-report select { min-width: 0; font: inherit; color: inherit; background: ${C.blackSolid};
  border: 1px solid ${C.line}; }
.qv-report button { margin-left: auto; padding: 4px 12px; font: inherit; font-weight: bold; color: inherit;
  background: ${C.red}; border: 0; cursor: pointer; }
.qv-touch .qv-report :is(button, select) { min-height: 32px; }
.qv-report .stage { position: relative; min-width: 0; min-height: 0; overflow: hidden; }
.qv-report canvas { display: block; width: 100%; height: 100%; cursor: grab; }
.qv-report .legend { position: absolute; left: 10px; bottom: 8px; pointer-events: none; color: ${C.grey};
  font-size: 10px; white-space: pre-wrap; }
.qv-report .legend p { margin: 0; }
.qv-report .lines { overflow-y: auto; padding: 10px 12px; border-left: 1px solid ${C.line}; user-select: text; }
.qv-report h3 { margin: 0 0 8px; font: inherit; color: ${C.grey}; white-space: pre-wrap; text-transform: uppercase; }
.qv-report .lines p { margin: 0 0 4px; padding-left: 8px; border-left: 3px solid transparent; white-space: pre-wrap;
  overflow-wrap: anywhere; }
.qv-report .err { border-left-color: ${C.red}; }
.qv-report .warn { border-left-color: ${C.grey}; }
.qv-report .ok { color: ${C.grey}; }
@media (max-width: ${NARROW}px) {
  .qv-report { inset: 8px; grid-template: auto minmax(0, 1.2fr) minmax(0, 1fr) / minmax(0, 1fr); }
  .qv-report .lines { border-left: 0; border-top: 1px solid ${C.line}; }
}
`;
