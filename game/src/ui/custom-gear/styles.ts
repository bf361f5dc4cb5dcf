// styles.ts: the look of the pages of the player's own gear.

import { C, chamfer } from '../theme';

/**
 * Styles the cards, cutaways and controls under `.qv-cu`, with colours from the theme. `--card`,
 * `--gap` and `--thumb` carry the sizes that `compact` overrides, and extraCards sets `--cards` on
 * the bar: two cards make it 2 * (190 + 18) - 18 = 398px wide, as wide as their row. A card's
 * border is its own background showing through 1px of padding, hence chamfers of 14 and 13. The
 * WebKit thumb's margin centres it on the 4px track: (4 - 18) / 2 = -7, and -11 at a height of 26,
 * so change height and margin together. Up to 639px the cutaway takes a row above both sides.
 */
export const STYLES = `
.qv-cu { width: 100%; max-width: 1080px; text-transform: uppercase; --card: 190px; --gap: 18px;
  --thumb: 12px; }
.qv-cu .things { display: flex; flex-wrap: wrap; justify-content: center; gap: var(--gap); }
.qv-cu .things + * { margin-top: var(--gap); }
.qv-cu .thing { width: var(--card); padding: 1px; background: ${C.catCustom}; ${chamfer(14)} }
.qv-cu .thing.made { background: ${C.white}; }
.qv-cu .thing.mod { background: ${C.catMod}; }
.qv-cu .thing:hover { background: ${C.red}; }
.qv-cu .thing .front { display: block; padding: 14px 8px 12px; background: ${C.blackSolid}; ${chamfer(13)} }
.qv-cu .thing svg { display: block; height: 100px; margin: 0 auto 8px; fill: none; stroke: currentColor;
  stroke-width: 1.4; }
.qv-cu .thing b, .qv-cu .thing small { display: block; }
.qv-cu .thing small { margin-top: 3px; font-size: 10px; font-weight: normal; color: ${C.grey}; }
.qv-cu .thing.made small { color: ${C.white}; }

.qv-cu .bar { display: block; width: calc(var(--cards) * (var(--card) + var(--gap)) - var(--gap)); max-width: 100%;
  margin: var(--gap) auto 0; padding: 11px 14px; overflow: hidden; text-overflow: ellipsis; background: ${C.modio};
  ${chamfer(10)} }
.qv-cu .bar span { margin-left: 12px; font-size: 10px; font-weight: normal; }

.qv-cu .whose { width: 10px; height: 10px; background: ${C.catMod}; }
.qv-cu .whose.shared { background: ${C.modio}; }
.qv-cu .extra { text-transform: none; }
.qv-cu:has(.extra) { max-width: 760px; }
.qv-cu .head { display: flex; align-items: center; gap: 14px; margin-bottom: 12px; }
.qv-cu .head b { font-size: 15px; letter-spacing: 0.12em; }
.qv-cu .head .back { padding: 6px 16px; background: ${C.white}; color: ${C.blackSolid}; ${chamfer(8)} }
.qv-cu .head .delete { padding: 5px 12px; font-size: 10px; color: ${C.grey}; border: 1px solid ${C.line}; }
.qv-cu .head .armed { color: ${C.white}; background: ${C.red}; border-color: ${C.red}; }
.qv-cu .qv-person { width: 100%; text-transform: none; }

.qv-cu .columns { display: grid; grid-template-columns: 250px minmax(0, 1fr) 250px; align-items: center;
  background: #101113; }
.qv-cu .cutaway { background: #101113; }
.qv-cu .cutaway svg { display: block; width: 100%; }
.qv-cu .side { padding: 12px; background: ${C.blackSolid}; }
.qv-cu .side.left { border-right: 1px solid ${C.white}; }
.qv-cu .side.right { border-left: 1px solid ${C.white}; }
.qv-cu .narrow { max-width: 680px; margin: 0 auto; }
.qv-cu .layers { display: grid; grid-template-columns: repeat(3, minmax(0, 1fr)); gap: 10px; padding: 10px;
  background: ${C.blackSolid}; }

.qv-cu .heading { display: block; margin: 12px 0 6px; font-size: 11px; letter-spacing: 0.1em; }
.qv-cu .heading:first-child, .qv-cu div:first-child > .heading:first-child { margin-top: 0; }
.qv-cu .grid { display: grid; gap: 5px; }
.qv-cu .choice { padding: 6px 3px; min-width: 0; font-size: 10px; letter-spacing: 0.04em; text-align: center;
  white-space: normal; border: 1px solid ${C.line}; }
.qv-cu .choice.chosen { background: ${C.red}; border-color: ${C.red}; }
.qv-cu .choice small { display: block; font-size: 9px; font-weight: normal; opacity: 0.7; text-transform: none; }
.qv-cu .slider { display: block; margin-top: 10px; font-size: 11px; }
.qv-cu .slider .pair { display: flex; justify-content: space-between; }
.qv-cu .slider b { text-transform: none; }

.qv-cu .foot { padding: 10px 12px; background: ${C.blackSolid}; border-top: 1px solid ${C.line}; font-size: 11px; }
.qv-cu .foot .qv-dim { margin-top: 4px; text-transform: none; }
.qv-cu .facts { display: flex; flex-wrap: wrap; gap: 2px 3ch; }
.qv-cu .facts b { text-transform: none; }

.qv-cu input[type=range] { -webkit-appearance: none; appearance: none; height: 22px; background: none; outline: none; }
.qv-cu input[type=range]::-webkit-slider-runnable-track { height: 4px; background: ${C.line}; }
.qv-cu input[type=range]::-moz-range-track { height: 4px; background: ${C.line}; }
.qv-cu input[type=range]::-webkit-slider-thumb { -webkit-appearance: none; width: var(--thumb); height: 18px; margin-top: -7px;
  border: 0; border-radius: 0; background: ${C.red}; }
.qv-cu input[type=range]::-moz-range-thumb { width: var(--thumb); height: 18px; border: 0; border-radius: 0;
  background: ${C.red}; }

.qv-cu.compact { --card: 132px; --gap: 10px; --thumb: 18px; }
.qv-cu.compact .thing svg { height: 64px; }
.qv-cu.compact .bar { padding: 11px 8px; }
.qv-cu.compact .bar span { margin-left: 8px; letter-spacing: 0; }
.qv-cu.compact .columns { grid-template-columns: minmax(150px, 1fr) 1.3fr minmax(150px, 1fr); }
.qv-cu.compact .narrow { max-width: 560px; }
.qv-cu.compact input[type=range] { height: 30px; }
.qv-cu.compact input[type=range]::-webkit-slider-thumb { height: 26px; margin-top: -11px; }
.qv-cu.compact input[type=range]::-moz-range-thumb { height: 26px; }

@media (max-width: 639px) {
  .qv-cu .columns, .qv-cu.compact .columns { grid-template-columns: repeat(2, minmax(0, 1fr)); align-items: stretch; }
  .qv-cu .columns .cutaway { grid-column: 1 / 3; grid-row: 1; }
}
`;
