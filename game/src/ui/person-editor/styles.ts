// styles.ts: the look of the person editor. It stands among the pages of what else the player makes, whose styles reach
// into it: what is laid out in another way has another name.

import { C } from '../theme';

/**
 * Each selector holds .qv-person, so nothing here reaches the neighbouring pages. The order at the
 * end matters: a compact rule wins over its plain one by having a class more, but a .qv-touch rule
 * weighs the same as a compact one and wins only by coming later. A step is thus 24px, in compact
 * form 28px, and by touch 32px even when compact. Drawings in tabs and cells take no pointer
 * events, so the button itself is what gets pressed. The summary keeps its spaces through
 * white-space: pre.
 */
export const STYLES = `
.qv-person { width: min(860px, 100%); box-sizing: border-box; padding: 12px; background: ${C.blackSolid};
  border-top: 3px solid ${C.custom}; }
.qv-person .option { padding: 5px 12px; font-size: 10px; color: ${C.grey};
  border: 1px solid ${C.line}; }
.qv-person .tabs { display: flex; gap: 4px; overflow-x: auto; scrollbar-width: none; }
.qv-person .tabs::-webkit-scrollbar { display: none; }
.qv-person .tabs button { flex: none; width: 58px; height: 50px; padding: 2px; font-size: 9px; letter-spacing: 0;
  color: ${C.grey}; background: ${C.line}; overflow: hidden; }
.qv-person .tabs .lit { color: ${C.white}; background: ${C.red}; }
.qv-person .tabs svg, .qv-person .cell svg { display: block; margin: 0 auto; pointer-events: none; }
.qv-person .studio { display: flex; gap: 16px; padding: 10px 0; }
.qv-person .figure { flex: none; text-align: center; }
.qv-person canvas { display: block; cursor: grab; }
.qv-person canvas:active { cursor: grabbing; }
.qv-person .figure span { font-size: 9px; letter-spacing: 0.1em; text-transform: uppercase; }
.qv-person .controls { flex: 1; min-width: 0; }
.qv-person .heading { display: block; margin: 10px 0 6px; font-size: 11px; letter-spacing: 0.1em;
  text-transform: uppercase; }
.qv-person .heading:first-child { margin-top: 0; }
.qv-person .styles, .qv-person .swatches, .qv-person .pair { display: flex; flex-wrap: wrap; gap: 6px; }
.qv-person .cell { width: 56px; height: 56px; box-sizing: border-box; background: #101113;
  border: 1px solid ${C.line}; }
.qv-person .cell.lit { border: 2px solid ${C.red}; background: ${C.redDim}; }
.qv-person .steps { display: grid; grid-template-columns: repeat(auto-fill, minmax(190px, 1fr)); gap: 6px 16px;
  margin-top: 10px; }
.qv-person .row { display: flex; align-items: center; gap: 6px; font-size: 10px; text-transform: uppercase; }
.qv-person .row span { flex: 1; white-space: nowrap; }
.qv-person .row .value { width: 22px; text-align: center; }
.qv-person .step { width: 24px; height: 24px; background: ${C.line}; }
.qv-person .step.end { color: ${C.grey}; opacity: 0.4; cursor: default; }
.qv-person .swatch { width: 28px; height: 28px; border: 1px solid ${C.line}; }
.qv-person .swatch.lit { border: 3px solid ${C.white}; box-shadow: inset 0 0 0 1px ${C.blackSolid}; }
.qv-person .option.lit { color: ${C.white}; background: ${C.redDim}; border-color: ${C.red}; }
.qv-person .gauge { display: flex; align-items: center; gap: 8px; }
.qv-person .gauge svg { flex: none; width: 44px; color: ${C.grey}; }
.qv-person .gauge .qv-slider { flex: 1; min-width: 0; }
.qv-person .shown { display: block; text-align: center; }
.qv-person .photo { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; }
.qv-person .photo img, .qv-person .photo .none { width: 64px; height: 64px; box-sizing: border-box; }
.qv-person .photo img { opacity: 0.45; }
.qv-person .photo img.worn { opacity: 1; border: 2px solid ${C.red}; }
.qv-person .photo .none { border: 1px dashed ${C.grey}; }
.qv-person .note { margin: 6px 0 0; font-size: 10px; }
.qv-person .note.bad { color: ${C.red}; }
.qv-person .summary { padding-top: 8px; border-top: 1px solid ${C.line}; white-space: pre; }
.qv-person.compact .tabs button { width: 48px; height: 40px; }
.qv-person.compact .cell { width: 44px; height: 44px; }
.qv-person.compact .step { width: 28px; height: 28px; }
.qv-person.compact .steps { grid-template-columns: repeat(auto-fill, minmax(160px, 1fr)); }
.qv-person.compact .gauge svg { width: 34px; }
.qv-person.compact .swatch { width: 26px; height: 26px; }
.qv-touch .qv-person .swatch, .qv-touch .qv-person .step { width: 32px; height: 32px; }
.qv-person.compact .photo img, .qv-person.compact .photo .none { width: 52px; height: 52px; }
`;
