// hud-styles.ts: the look of the HUD. Its class names are known to the touch controls, which restyle them.

import { C } from './theme';

/**
 * Shared by the slow motion tag, the key hints and the resume prompt. It is partly transparent, so
 * the picture stays visible behind the words and a change here alters all three.
 */
const PANEL = 'rgba(9, 9, 10, 0.58)';
/**
 * Used as the colour of a 1px box shadow, which takes no room in the layout. The ticks therefore
 * keep their 7 by 1 px, and the distances worked out from those sizes stay right.
 */
const EDGE = 'rgba(9, 9, 10, 0.55)'; // around thin light lines, so that they show on a white wall
/**
 * Used for the tool's name, the suffix of the readout and the keys of slow motion. The large value
 * beside them is drawn in the theme's white, so that it stands out from its surroundings.
 */
const SOFT = '#d2d5d8'; // secondary text that must be read over the picture

/**
 * Code drives parts of this through custom properties: `--gap` and `--ticks` on the crosshair,
 * `--share` on the charge bar. A gap of 4px puts the left tick from -11 to -4 and the right one
 * from 4 to 11. The last rule zooms nearly everything by `--qv-size`, so window lengths inside
 * zoomed elements are divided by it. `.hud-left` is left out because the hints within it are
 * zoomed themselves; its own offsets are multiplied instead. Zooming both would enlarge the hints
 * twice. `dense` and `brief` are tried in that order when the hints overflow.
 */
export const HUD_STYLES = `
.hud { position: fixed; inset: 0; font: 13px/1.45 ${C.font}; color: #e4e6e8; }
.hud { z-index: 10; pointer-events: none; user-select: none; text-shadow: 0 1px 2px rgba(0, 0, 0, 0.55); }
.hud-white { position: fixed; inset: 0; z-index: 9; background: #fff; opacity: 0; pointer-events: none;
  display: none; }

.hud-cross { position: absolute; left: 50%; top: 50%; width: 0; height: 0; }
.hud-cross i { position: absolute; background: ${C.white}; box-shadow: 0 0 0 1px ${EDGE}; }
.hud-cross .tick { visibility: var(--ticks, hidden); }
.hud-cross .left, .hud-cross .right { width: 7px; height: 1px; top: 0; }
.hud-cross .top, .hud-cross .bottom { width: 1px; height: 7px; left: 0; }
.hud-cross .left { left: calc(-7px - var(--gap, 4px)); }
.hud-cross .right { left: var(--gap, 4px); }
.hud-cross .top { top: calc(-7px - var(--gap, 4px)); }
.hud-cross .bottom { top: var(--gap, 4px); }
.hud-cross .dot { left: -1px; top: -1px; width: 2px; height: 2px; }

.hud-chg { position: absolute; left: calc(50% - 32px); top: calc(50% + 18px); width: 64px; height: 4px;
  background: #000; display: none; }
.hud-chg i { display: block; height: 100%; background: ${C.red}; transform-origin: left;
  transform: scaleX(var(--share, 0)); }
.hud-chg.full i { background: #fff; }

.hud-xr { position: absolute; left: 24px; top: 20px; display: none;
  color: ${C.custom}; font-weight: bold; letter-spacing: 0.24em; text-transform: uppercase; }
.hud-stats { position: absolute; left: 24px; top: 46px; display: none; font-size: 11px; white-space: pre; }
@media (min-width: 941px) { .hud:where(:has(.hud-xrp.on)) > .hud-stats { left: 304px; } } /* beside the x-ray panel */
.hud-slow { position: absolute; left: 50%; top: 20px; transform: translateX(-50%); display: none;
  padding: 4px 12px 4px 10px; background: ${PANEL}; border-left: 3px solid ${C.red};
  white-space: pre; letter-spacing: 0.06em; }
.hud-slow span { color: ${SOFT}; }

/* From the top: x-ray panel, damage report, key hints. With too little room the first two give way. */
.hud-left { position: absolute; left: 0; top: calc(48px * var(--qv-size)); bottom: calc(22px * var(--qv-size));
  display: flex; flex-direction: column; justify-content: flex-end; align-items: flex-start; }
.hud-left.raised { bottom: calc(110px * var(--qv-size)); } /* above the spawn tool's bar */

.hud-hint { flex: none; margin-left: 24px; box-sizing: border-box; overflow: hidden; padding: 10px 14px 11px 12px;
  max-width: min(560px, 66vw / var(--qv-size), max(414px, 50vw / var(--qv-size) - 110px)); /* beside the prompts */
  max-height: calc(100vh / var(--qv-size) - 140px);
  background: ${PANEL}; border-left: 3px solid ${C.red}; font-size: 11px; }
.hud-hint.min { padding: 0; background: none; border: 0; }
.hud-head { margin: 9px 0 4px; color: #ff5a62; font-size: 10px; font-weight: bold; letter-spacing: 0.2em;
  text-transform: uppercase; }
.hud-head:first-child { margin-top: 0; }
.hud-row { display: flex; align-items: baseline; padding: 1.5px 0; }
.hud-row kbd { flex: none; min-width: 9px; margin-right: 8px; padding: 0 4px; text-align: center;
  font: inherit; font-size: 0.9em; color: ${C.white};
  background: rgba(9, 9, 10, 0.5); border: 1px solid rgba(242, 242, 242, 0.34); }
.hud-list, .hud-grid { display: grid; grid-template-columns: auto 1fr; } /* keys, then what they do */
.hud-grid { grid-template-columns: auto 1fr auto 1fr; }
.hud-list .hud-row, .hud-grid .hud-row { display: grid; grid-column: span 2; grid-template-columns: subgrid; }
.hud-list kbd, .hud-grid kbd { justify-self: start; }
.hud-grid .hud-row:not(.wide) { padding-right: 18px; }
.hud-grid .wide, .hud-row span:only-child { grid-column: 1 / -1; }
.hud-grid .wide span { grid-column: 2 / -1; }

/* One after the other, as in a text, where columns would be too high. */
:is(.hud-hint.dense, .hud-xrp.on ~ .hud-hint):not(.min) { padding: 6px 10px; font-size: 10px;
  .hud-head { display: none; }
  .hud-list, .hud-grid { display: flex; flex-wrap: wrap; column-gap: 10px; }
  .hud-list { margin-bottom: 4px; padding-bottom: 4px; border-bottom: 1px solid ${C.line}; }
  .hud-row { display: flex; padding: 1px 0; }
  .hud-row kbd { margin-right: 5px; }
}
/* The keys of the thing in hand matter more than the general ones. */
.hud-hint.brief .hud-list ~ .hud-grid .hud-row:not(:last-child) { display: none; }
@media (max-height: 599px) { .hud-xrp.on ~ .hud-hint .hud-list ~ .hud-grid .hud-row:not(:last-child) { display: none; } }
@media (max-width: 940px) {
  .hud-slow { font-size: 10px; }
  .hud-hint { max-height: calc(50vh - 30px); } /* below the crosshair, which they would reach */
  .hud-left:is(.raised, .beside) .hud-hint { visibility: hidden; } /* a panel that names its own keys needs the room */
}

.hud-resume { position: absolute; left: 50%; top: calc(50% + 28px); transform: translateX(-50%);
  display: none; padding: 8px 16px; background: ${PANEL}; border: 1px solid rgba(242, 242, 242, 0.4);
  letter-spacing: 0.12em; white-space: nowrap; }

.hud-ammo { position: absolute; right: 26px; bottom: 20px; text-align: right;
  max-width: max(150px, 100vw / var(--qv-size) - 474px); /* the widest key hints lie beside it */
  text-shadow: 0 1px 2px rgba(0, 0, 0, 0.85), 0 0 8px rgba(0, 0, 0, 0.55); }
.hud-tool { color: ${SOFT}; font-size: 12px; letter-spacing: 0.12em; text-transform: uppercase; }
.hud-ammo b { font-size: 30px; font-weight: 600; line-height: 1.15; color: ${C.white}; }
.hud-ammo span { color: ${SOFT}; }
@media (max-width: 1100px) { .hud-ammo b.words { font-size: 18px; } }
@media (max-width: 860px) { .hud-ammo span.long { display: block; font-size: 11px; } }

/* All but the crosshair, which keeps its thin lines. */
.hud > :not(.hud-cross, .hud-chg, .hud-left), .hud-hint, .qv-feed { zoom: var(--qv-size); }
`;
