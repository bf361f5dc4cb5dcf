// styles.ts: how the touch controls look, and where other panels go while fingers play.

import { C } from '../theme';
import { inside } from './layout';

/**
 * These four give a whole declaration with its closing semicolon, so they can be strung together
 * inside a rule and passed through important(). Where a bare length is needed, as in the calc()
 * for the feed's width, inside() is called directly. The number is in vmin, hundredths of the
 * window's shorter side.
 */
const left = (vmin: number) => `left: ${inside('left', vmin)};`;
const right = (vmin: number) => `right: ${inside('right', vmin)};`;
const top = (vmin: number) => `top: ${inside('top', vmin)};`;
const bottom = (vmin: number) => `bottom: ${inside('bottom', vmin)};`;

/** So high at most, down to the buttons. */
const above = (vmin: number) => `max-height: calc(${vmin}vmin - env(safe-area-inset-bottom, 0px));`;

/** Over what an element says of itself. */
const important = (rules: string) => rules.replaceAll(';', ' !important;');

/** In place of where the button stands without pedals. */
function moved(key: string, fromRight: number, fromBottom: number, more = ''): string {
  // Whatever is passed as more has to end each declaration with a semicolon, because important()
  // works by replacing those. 'width: 15vmin; height: 12vmin;' becomes 'width: 15vmin !important;
  // height: 12vmin !important;', while a last declaration without its semicolon would stay
  // unmarked and lose to the element's own style.
  const place = `${right(fromRight)} ${bottom(fromBottom)} ${more}`;
  // Applies just below an element with the class qv-pedals, so taking that class away puts the
  // button back where its own style has it. The key has to equal the button's data-k; a misspelt
  // one matches nothing and raises no error.
  return `.qv-pedals .qv-tb[data-k=${key}] { ${important(place)} }`;
}

/** Out of the way of the second thumb, of the sticks' names and of how to call the drone back. */
const twoSticks = `
.qv-twosticks .qv-row { ${right(50)} ${bottom(22)} }
.qv-twosticks .qv-tb[data-k=reload] { ${important(`${right(7)} ${bottom(28)}`)} }
.qv-twosticks .qv-tb[data-k=lfire] { ${important(bottom(35))} }`;

/** Out of the way of a drone's figures. Those stay where they are above a bar at the window's lower edge. */
const oneStick = `
.qv-onestick .qv-tb[data-k=reload] { ${important(`${left(3)} right: auto; ${bottom(51)}`)} }
.qv-onestick .qv-tb[data-k=crouch] { bottom: 26vmin !important; }`;

/** A drone's figures stand between the buttons; its sights stay where the picture shows what they mark. */
const ASIDE = 'calc(18vmin + max(env(safe-area-inset-left, 0px), env(safe-area-inset-right, 0px)))';
/**
 * The larger of the two side insets is used on both sides, which keeps the figures centred. The
 * marks undo that indent: they start at minus the same length and are as wide as the window. On a
 * window of 800 by 400 px without insets, 18vmin is 72 px, so the figures run from 72 to 728 px
 * while the marks run from 0 to 800. Both rules must share the one constant, or the marks shift
 * away from what they point at.
 */
const goggles = `
.qv-touch .qv-osd { left: ${ASIDE}; right: ${ASIDE}; }
.qv-touch .qv-osd .marks { left: calc(-1 * ${ASIDE}); width: 100vw; }`;

/**
 * The sticks' sizes belong together with stickRadius() in sticks.ts: its 0.13 of the shorter side
 * is 13vmin, and the hint is twice that, 26vmin. The stick's margin of -14vmin, half its width,
 * puts its centre at left and top, and the knob rests at (28 - 11) / 2 = 8.5vmin. The feed's rule
 * after .hud-xrp.on uses ~, so it needs the feed later under the same parent. Among rules of equal
 * weight the later one wins, so order counts. Theme colours are filled in once, when the module
 * loads.
 */
export const STYLES = `
body { -webkit-user-select: none; user-select: none; -webkit-touch-callout: none; -webkit-tap-highlight-color: transparent; }
.dbg, input, textarea, select, [contenteditable] { -webkit-user-select: text; user-select: text; }
.qv-fingers { position: fixed; inset: 0; z-index: 20; display: none; touch-action: none; overflow: hidden;
  font: bold max(10px, 1.9vmin)/1.15 ${C.font}; letter-spacing: 0.06em; color: ${C.white}; }
.qv-tb { position: absolute; display: flex; align-items: center; justify-content: center; box-sizing: border-box;
  padding: 0 0.6vmin; text-align: center; text-transform: uppercase; white-space: nowrap; background: rgba(9,9,10,0.45);
  border: 1px solid rgba(242,242,242,0.35); }
.qv-tb.on { background: ${C.red}; border-color: ${C.red}; }
.qv-tb.eq { border-color: ${C.white}; }
.qv-tb[data-k=fire], .qv-tb[data-k=lfire], .qv-tb[data-k=m0] { border-color: ${C.red}; }
.qv-tb[data-k=pGas] { border-color: ${C.white}; }
.qv-tb[data-k=pBrk], .qv-tb[data-k=jump], .qv-tb.wrap, .qv-tb[data-k^=peek] { white-space: normal; }
.qv-tb.long, .qv-tb[data-k^=peek] { font-size: max(8px, 1.4vmin); }
.qv-tb[data-k=use] { opacity: 0.55; }
.qv-tb[data-k=use].eq { opacity: 1; }
.qv-tb.high { ${important(bottom(70))} } /* over the instruments */
.qv-cell { ${top(2.5)} width: 12vmin; height: 9vmin; flex-direction: column;
  font-size: max(8px, 1.4vmin); }
.qv-cell svg { width: 10vmin; height: 5vmin; }
.qv-fingers svg { fill: ${C.white}; }
.qv-tray { position: absolute; ${top(13)} left: 50%; transform: translateX(-50%);
  display: none; gap: 1vmin; max-width: calc(100vw - 8vmin); align-items: flex-start; }
.qv-col { display: flex; flex-flow: column wrap; gap: 1vmin; width: min-content; max-height: 60vmin; }
.qv-tile { position: relative; flex-direction: column; width: min-content; min-width: 13vmin; height: 13vmin;
  background: rgba(9,9,10,0.8); font-size: max(8px, 1.4vmin); overflow: hidden; white-space: normal; }
.qv-col .qv-tile { width: auto; }
.qv-col .qv-tile:not(:first-child) { height: 11vmin; }
.qv-tile svg { width: 11vmin; height: 5.5vmin; }
.qv-row { position: absolute; ${left(34)} ${right(56)} ${bottom(16)} display: flex;
  flex-wrap: wrap-reverse; justify-content: center; gap: 1vmin; pointer-events: none; }
.qv-row .qv-tb { position: relative; min-width: 12vmin; height: 9vmin; }
.qv-hint { position: absolute; width: 26vmin; height: 26vmin; border: 1px solid rgba(242,242,242,0.2); border-radius: 50%;
  ${left(3)} ${bottom(3)} }
.qv-hint.second { left: auto; ${right(23)} display: none; }
.qv-name { position: absolute; display: none; width: 40vmin; text-align: center; ${left(-4)} bottom: 30vmin; }
.qv-name + .qv-name { left: auto; ${right(16)} }
.qv-stick { position: absolute; display: none; width: 28vmin; height: 28vmin; margin: -14vmin; border-radius: 50%;
  border: 1px solid rgba(242,242,242,0.5); }
.qv-knob { position: absolute; left: 8.5vmin; top: 8.5vmin; width: 11vmin; height: 11vmin; border-radius: 50%;
  background: rgba(242,242,242,0.55); }
.qv-ask { position: absolute; inset: 0; display: none; flex-flow: column; align-items: center; justify-content: center; gap: 3vmin;
  background: rgba(0,0,0,0.6); }
.qv-ask .qv-tb { position: relative; flex-direction: column; gap: 1vmin; width: 42vmin; min-height: 24vmin; padding: 2vmin; white-space: normal; }
.qv-ask div { display: flex; gap: 3vmin; }
.qv-ask i { font: max(9px, 1.6vmin)/1.3 ${C.font}; color: ${C.grey}; text-transform: none; }
.qv-turn { position: fixed; inset: 0; z-index: 80; display: none; align-items: center; justify-content: center;
  background: #000; color: ${C.white}; font: 16px ${C.font}; }
.qv-touch { --qv-size: 1; }
.qv-touch :is(.hud-hint, .qv-fchint, .qv-keys, .qv-int, .hud-slow span) { display: none !important; }
.qv-touch .hud-ammo { ${left(34)} right: auto; text-align: left; ${bottom(3)} }
.qv-touch .hud-ammo b { font-size: 22px; }
.qv-touch .hud-xr { ${left(3)} ${top(12)} font-size: 10px; }
.qv-touch .qv-hp { ${left(17)} ${top(2.5)} min-width: 150px; padding: 5px 9px 7px; font-size: 10px; }
.qv-touch .qv-hp .qv-label { letter-spacing: 0.04em; }
.qv-touch .hud-stats { ${top(12)} }
.qv-touch .hud-slow { ${top(13)} }
.qv-touch .hud-left { display: contents; }
.qv-touch :is(.hud-xrp, .qv-feed) { position: absolute; margin: 0; }
.qv-touch .hud-xrp { ${left(24)} ${top(16)} width: 24vmin; }
.qv-touch .hud-xrp-title { font-size: 9px; }
.qv-touch .hud-xrp-view { flex-basis: 42vmin; }
.qv-touch .hud-vit { ${right(22)} ${top(16)} width: 150px; ${above(50)} font-size: 10px; }
.qv-touch .hud-vit .row { flex-wrap: wrap; gap: 0 5px; line-height: 1.2; }
.qv-touch .hud-vit .row > :last-child { margin-left: auto; }
.qv-touch .hud-vit .inj { max-height: 20vh; }
.qv-touch .hud-vit :is(.inj, .view) { min-height: 1.3em; }
.qv-touch .qv-feed { ${left(3)} ${top(16)} width: 300px; max-height: 29vmin; font-size: 10px; }
.qv-touch .hud-xrp.on ~ .qv-feed { ${left(49)} ${top(21)} /* up to the readings */
  max-width: calc(100vw - 150px - ${inside('left', 49)} - ${inside('right', 23)}); }
.qv-touch .qv-mods { left: 50%; right: auto; ${top(13)} width: 220px; transform: translateX(-50%); font-size: 11px; }
.qv-touch .qv-pick { ${left(4)} ${top(13)} z-index: 21; transform: none; }
.qv-touch .qv-teamhud { ${top(13)} }
.qv-touch .qv-sc { left: max(3vw, env(safe-area-inset-left, 0px)); ${top(12)} scale: 0.55; transform-origin: top; }
.qv-touch .qv-work { top: auto; ${bottom(39)} }
.qv-touch .qv-scsub { ${bottom(26)} font-size: 12px;
  max-width: calc(100vw - 84vmin - env(safe-area-inset-left, 0px) - env(safe-area-inset-right, 0px)); }
.qv-touch .qv-spawnp { ${top(21)} bottom: auto; font-size: 11px; }
.qv-pedals .hud-ammo { ${left(43)} }
.qv-pedals .hud-vit { ${above(36)} }
.qv-pedals .qv-scsub { ${left(18)} ${right(50)} width: fit-content; max-width: none; margin: 0 auto; transform: none; }
.qv-pedals .qv-row { ${left(41)} ${right(37)} }
${oneStick}
${twoSticks}
${goggles}
${moved('fire', 3, 34, 'width: 15vmin; height: 14vmin; font-size: max(10px, 2vmin);')}
${moved('aim', 20, 35, 'width: 15vmin; height: 12vmin;')}
${moved('reload', 37, 36)}
${moved('use', 5, 51)}
.qv-rcsp { ${important(`${right(20)} ${bottom(23)} width: 15vmin; height: 10vmin;`)} }
`;
