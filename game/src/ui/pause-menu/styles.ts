// styles.ts: the look of the pause menu: red, black and white, with two corners cut off.

import { C, chamfer } from '../theme';

/**
 * Both insets are pasted into the stylesheet as text, so each must stay a CSS length that fits
 * bare in a padding shorthand as well as inside max(). The fallback needs its unit for that: a
 * plain 0 in max(20px, 0) is a number, not a length, and the browser would drop the whole padding
 * declaration. The bar takes the bare inset, since its title and tabs bring their own padding.
 */
const SAFE_LEFT = 'env(safe-area-inset-left, 0px)';
/**
 * A padding shorthand runs top, right, bottom, left, so this one comes before SAFE_LEFT wherever
 * both are used. The foot, and the page in compact form, take the larger of their own margin and
 * the inset, not the sum: with an inset of 44px, max(20px, 44px) gives 44px, and with none the
 * 20px remain. The compact rules set the whole padding again, so they have to repeat the insets,
 * or the content would slide under a notch.
 */
const SAFE_RIGHT = 'env(safe-area-inset-right, 0px)';

// Pages are centred by margins: what is too high for the window can still be scrolled to its top.
export const STYLES = `
.qv-pm { position: fixed; inset: 0; z-index: 30; display: none; flex-direction: column; user-select: none;
  background: rgba(9,9,10,0.62); color: ${C.white}; font: 12px/1.45 ${C.font}; }
/* What else lies over the picture would shine through, also what its owner shows now, or a part that is visible in a
   hidden whole. */
body.qv-paused > :is(.hud, .qv-panel, .qv-grows) { display: none !important; }
.qv-pm button { font: inherit; color: inherit; background: none; border: 0; border-radius: 0; padding: 0;
  font-weight: bold; letter-spacing: 0.08em; text-transform: uppercase; white-space: nowrap; cursor: pointer; }

.qv-pm > .bar { flex: none; display: flex; align-items: stretch; height: 46px; overflow-x: auto; scrollbar-width: none;
  padding: 0 ${SAFE_RIGHT} 0 ${SAFE_LEFT}; background: ${C.blackSolid}; border-bottom: 1px solid ${C.line}; }
.qv-pm > .bar::-webkit-scrollbar { display: none; }
.qv-pm .title { align-self: center; padding: 0 22px; font-size: 15px; letter-spacing: 0.24em; }
.qv-pm .tab { padding: 0 18px; color: ${C.grey}; }
.qv-pm .tab.shown { background: ${C.red}; color: ${C.white}; }
.qv-pm .tab small { display: block; font-size: 9px; font-weight: normal; letter-spacing: 0; text-transform: none; }
.qv-pm .gap { flex: 1; }
.qv-pm .main { padding: 0 20px; }
.qv-pm .main:hover { background: ${C.red}; }
.qv-pm .main.none { background: none; color: ${C.grey}; cursor: not-allowed; }

.qv-pm > .body { flex: 1; display: flex; min-height: 0; overflow-y: auto;
  padding: 24px 16px; }
.qv-pm > .body > * { margin: auto; }
.qv-pm > .foot { flex: none; display: flex; align-items: center; justify-content: space-between; height: 48px;
  padding: 0 max(20px, ${SAFE_RIGHT}) 0 max(20px, ${SAFE_LEFT});
  background: ${C.blackSolid}; border-top: 1px solid ${C.line}; letter-spacing: 0.08em; }
.qv-pm .resume { padding: 7px 22px; background: ${C.red}; white-space: pre; ${chamfer(8)} }

.qv-pm .cards { display: flex; flex-wrap: wrap; justify-content: center; gap: 18px; padding-top: 10px; }
.qv-pm .card { flex: none; width: 220px; opacity: 0.62; transition: transform 0.12s, opacity 0.12s; }
.qv-pm .card:has(.face:hover) { opacity: 0.9; }
.qv-pm .card.selected { opacity: 1; transform: translateY(-10px); }
.qv-pm .face { height: 220px; padding: 1px; box-sizing: border-box; background: ${C.line}; cursor: pointer;
  ${chamfer(14)} }
.qv-pm .current .face { background: ${C.red}; }
.qv-pm .selected .face { background: ${C.white}; padding: 3px; }
.qv-pm .face .panel { position: relative; display: flex; flex-direction: column; height: 100%; overflow: hidden;
  background: ${C.blackSolid}; ${chamfer(13)} }
.qv-pm .selected .face .panel { background: #1a0b0d; }
.qv-pm .picture { flex: 0 1 132px; min-height: 24px; background: #101113; } /* makes room for a long text */
.qv-pm .picture svg { display: block; width: 100%; height: 100%; opacity: 0.75; }
.qv-pm .face b { flex: none; margin: 8px 12px 2px; font-size: 13px; }
.qv-pm .face p { flex: none; margin: 0 12px 6px; font-size: 10px; }
.qv-pm .mark { position: absolute; left: 0; right: 0; bottom: 0; height: 4px; background: ${C.red}; }
.qv-pm .badge { position: absolute; left: 10px; top: 10px; padding: 1px 6px; font-size: 9px; font-weight: bold;
  letter-spacing: 0.1em; text-transform: uppercase; background: ${C.white}; color: ${C.blackSolid}; }
.qv-pm .badge.here { left: auto; right: 10px; background: ${C.red}; color: ${C.white}; }
.qv-pm .halves { display: flex; margin-top: 8px; padding: 1px; background: ${C.line}; ${chamfer(6)} }
.qv-pm .halves button { flex: 1 1 0; padding: 5px 2px; font-size: 10px; color: ${C.grey}; background: ${C.blackSolid}; }
.qv-pm .halves .lit { background: ${C.white}; color: ${C.blackSolid}; }
.qv-pm .load { width: 100%; margin-top: 8px; padding: 7px 0; color: ${C.grey}; background: ${C.line}; ${chamfer(8)} }
.qv-pm .selected .load { color: ${C.white}; background: ${C.red}; }

.qv-pm .tiles { --tile: 136px; --gap: 12px; display: grid; gap: var(--gap); justify-content: center; width: 100%;
  max-width: calc(var(--columns) * (var(--tile) + 12px)); grid-template-columns: repeat(auto-fill, var(--tile)); }
.qv-pm .tile { height: var(--tile); padding: 1px; background: ${C.line}; ${chamfer(14)} }
.qv-pm .tile .panel { position: relative; display: block; height: 100%; background: ${C.blackSolid};
  ${chamfer(13)} }
.qv-pm .tile:hover { background: ${C.red}; }
.qv-pm .tile:hover .panel { background: ${C.redDim}; }
.qv-pm .tile svg { position: absolute; left: 50%; top: 16px; width: 56px; height: 56px; margin-left: -28px;
  color: ${C.red}; stroke-linecap: square; stroke-linejoin: miter; pointer-events: none; }
.qv-pm .tile:hover svg { color: ${C.white}; }
.qv-pm .tile .state { position: absolute; left: 12px; top: 10px; font-size: 9px; color: ${C.grey}; }
.qv-pm .tile .state.on { color: ${C.red}; }
.qv-pm .tile b { position: absolute; left: 12px; right: 12px; bottom: 12px; font-size: 12px; line-height: 1.35;
  letter-spacing: 0; text-align: left; text-transform: none; white-space: normal; }

.qv-pm .mods { width: min(760px, 100%); box-sizing: border-box; padding: 12px; background: ${C.blackSolid};
  border-top: 3px solid ${C.catMod}; }
.qv-pm .modio { border-top-color: ${C.modio}; }
.qv-pm .mods .head, .qv-pm .strip { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; padding-bottom: 8px;
  border-bottom: 1px solid ${C.white}; font-weight: bold; letter-spacing: 0.08em; text-transform: uppercase; }
.qv-pm .mods .head small { flex: 1; }
.qv-pm .mods button { padding: 4px 10px; font-size: 10px; color: ${C.grey}; border: 1px solid ${C.line}; }
.qv-pm .mods button.main { color: ${C.white}; background: ${C.red}; border-color: ${C.red}; }
.qv-pm .modio .entry button.main { background: ${C.modio}; border-color: ${C.modio}; }
.qv-pm .mods button.armed { color: ${C.white}; background: ${C.redDim}; border-color: ${C.redDim}; }
.qv-pm .mods input { flex: 1; min-width: 120px; padding: 5px 8px; font: 11px ${C.font}; color: ${C.white};
  background: ${C.blackSolid}; border: 1px solid ${C.line}; border-radius: 0; outline: none; }
.qv-pm .entry { display: flex; align-items: center; gap: 8px; margin-top: 8px; padding: 6px 8px;
  border-left: 3px solid ${C.line}; }
.qv-pm .entry.current { border-left-color: ${C.red}; }
.qv-pm .entry.installed { border-left-color: ${C.modio}; }
.qv-pm .entry .text { flex: 1; min-width: 0; }
.qv-pm .entry .text > * { margin: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; display: block; }
.qv-pm .entry .badge { position: static; margin-left: 8px; background: ${C.red}; color: ${C.white}; }
.qv-pm .entry .text .summary { display: -webkit-box; -webkit-line-clamp: 2; -webkit-box-orient: vertical;
  white-space: normal; opacity: 0.75; }
.qv-pm .thumb { width: 112px; height: 63px; object-fit: cover; background: ${C.line}; }
.qv-pm .message { min-height: 1em; font-size: 10px; }
.qv-pm .message.bad { color: ${C.red}; }
.qv-pm .hint { font-size: 9px; }
.qv-pm .more { display: block; margin: 10px auto 0; }
.qv-pm.compact .mods { padding: 8px; }
.qv-pm.compact .thumb { width: 80px; height: 45px; }

.qv-pm .warning { position: absolute; inset: 0; display: flex; overflow-y: auto; padding: 16px;
  background: rgba(9,9,10,0.72); }
.qv-pm .box { margin: auto; max-width: 460px; box-sizing: border-box; padding: 22px 24px; background: ${C.blackSolid};
  border-top: 3px solid ${C.red}; ${chamfer(14)} }
.qv-pm .box b { color: ${C.red}; font-size: 15px; letter-spacing: 0.12em; text-transform: uppercase; }
.qv-pm .buttons { display: flex; gap: 12px; }
.qv-pm .buttons button { flex: 1; padding: 8px 0; color: ${C.grey}; background: ${C.line}; ${chamfer(8)} }
.qv-pm .buttons .enter { color: ${C.white}; background: ${C.red}; }

.qv-pm.compact > .bar, .qv-pm.compact > .foot { height: 40px; }
.qv-pm.compact > .body { padding: 12px max(10px, ${SAFE_RIGHT}) 12px max(10px, ${SAFE_LEFT}); }
.qv-pm.compact > .foot { padding: 0 max(12px, ${SAFE_RIGHT}) 0 max(12px, ${SAFE_LEFT}); }
.qv-pm.compact .tab { padding: 0 12px; }
/* All cards are as high as the highest, but no higher than the page, from 220 px on, which the lowest face and what is
   below it need: a finger pans only sideways here. */
.qv-pm.compact .cards { flex-wrap: nowrap; justify-content: flex-start; gap: 10px; max-width: 100%;
  max-height: max(100%, 220px); box-sizing: border-box; overflow-x: auto; touch-action: pan-x; }
.qv-pm.compact .card { display: flex; flex-direction: column; width: 138px; }
.qv-pm.compact .face { display: flex; flex: 1 1 auto; height: auto; min-height: 128px; }
.qv-pm.compact .face .panel { flex: 1; min-width: 0; height: auto; }
.qv-pm.compact .picture { flex: none; height: 58px; }
.qv-pm.compact .face b { margin: 5px 8px 1px; font-size: 11px; }
/* Lines that don't fit go to a second column, which nobody sees: none is cut in half. */
.qv-pm.compact .face p { flex: 0 1 auto; min-height: 0; margin: 0 8px 5px; font-size: 9px; overflow: hidden;
  columns: 1; column-fill: auto; orphans: 1; widows: 1; }
.qv-pm.compact .badge { left: 5px; top: 5px; padding: 0 4px; font-size: 8px; letter-spacing: 0.02em; }
.qv-pm.compact .badge.here { left: auto; right: 5px; }
.qv-pm.compact .halves button { font-size: 9px; line-height: 1.2; letter-spacing: 0; white-space: normal; }
.qv-pm.compact .tiles { --tile: 104px; --gap: 10px; }
.qv-pm.compact .tile svg { top: 12px; width: 40px; height: 40px; margin-left: -20px; }
.qv-pm.compact .tile .state { left: 9px; top: 8px; }
.qv-pm.compact .tile b { left: 9px; right: 9px; bottom: 9px; font-size: 10px; }

/* Else a finger hits what is beside it. */
.qv-touch .qv-pm :is(button, input) { min-height: 32px; box-sizing: border-box; }

/* On small phones the way to the title would lie outside. */
@media (max-width: 740px) {
  .qv-pm.compact :is(.tab, .main) { padding: 0 7px; letter-spacing: 0.03em; }
}

/* Held upright, the tabs and the way out need the whole bar. */
@media (max-width: 520px) {
  .qv-pm .title, .qv-pm > .foot .qv-dim { display: none; }
  .qv-pm .tab, .qv-pm .main { padding: 0 10px; }
  .qv-pm .resume { margin-left: auto; }
}
`;
