// styles.ts: the look of the settings panel.

import { C } from '../theme';

export const STYLES = `
.qv-set { position: fixed; right: 0; top: 0; bottom: 0; z-index: 42; width: min(440px, 100vw); display: none;
  box-sizing: border-box; overflow-y: auto; touch-action: pan-y; user-select: none;
  padding: max(18px, env(safe-area-inset-top)) max(18px, env(safe-area-inset-right)) 18px 22px;
  background: ${C.blackSolid}; border-left: 3px solid ${C.red}; color: ${C.white}; font: 12px/1.45 ${C.font};
  transform: translateX(100%); transition: transform 0.22s cubic-bezier(.2,.8,.2,1); }
.qv-set.in { transform: none; }
.qv-set button { font: inherit; color: ${C.grey}; background: none; border: 0; border-radius: 0; cursor: pointer;
  font-weight: bold; letter-spacing: 0.06em; text-transform: uppercase; }
.qv-set .head { display: flex; justify-content: space-between; align-items: center; }
.qv-set .head b { font-size: 15px; letter-spacing: 0.24em; }
.qv-set .close { padding: 5px 12px; background: ${C.red}; color: ${C.white}; }
.qv-set h3 { margin: 18px 0 0; font: bold 12px/1.45 ${C.font}; color: ${C.red}; }
.qv-set .row { display: flex; flex-wrap: wrap; align-items: center; justify-content: space-between; gap: 4px 12px;
  padding: 7px 0; border-bottom: 1px solid ${C.line}; }
.qv-set .row p { flex-basis: 100%; margin: 0; font-size: 10px; }
.qv-set .seg { display: flex; border: 1px solid ${C.line}; }
.qv-set .seg button { padding: 4px 9px; font-size: 11px; }
.qv-set .seg .lit { background: ${C.white}; color: ${C.blackSolid}; }
.qv-set .wide .seg { flex-basis: 100%; }
.qv-set .wide .seg button { flex: 1 1 0; padding: 5px 0; }
.qv-set .slider { display: flex; align-items: center; }
.qv-set .bar { position: relative; width: 150px; height: 22px; cursor: pointer; }
.qv-set .bar::before { content: ''; position: absolute; left: 0; right: 0; top: 9px; height: 4px;
  background: ${C.line}; }
.qv-set .bar i { position: absolute; left: 0; top: 9px; height: 4px; background: ${C.red}; }
.qv-set .value { width: 44px; text-align: right; }
.qv-set .restore { display: block; margin: 18px 0 0 auto; padding: 5px 12px; border: 1px solid ${C.line}; }
.qv-touch .qv-set button { min-height: 32px; }
.qv-touch .qv-set .bar { height: 32px; }
.qv-touch .qv-set .bar::before, .qv-touch .qv-set .bar i { top: 14px; }
`;
