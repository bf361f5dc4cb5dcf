// styles.ts: how the touch controls look, and where other panels go while fingers play.

import { C } from '../theme';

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
.qv-tb[data-k=pBrk], .qv-tb.wrap, .qv-tb[data-k^=peek] { white-space: normal; }
.qv-tb.long, .qv-tb[data-k^=peek] { font-size: max(8px, 1.4vmin); }
.qv-tb[data-k=use] { opacity: 0.55; }
.qv-tb[data-k=use].eq { opacity: 1; }
.qv-cell { top: calc(2.5vmin + env(safe-area-inset-top)); width: 12vmin; height: 9vmin; flex-direction: column;
  font-size: max(8px, 1.4vmin); }
.qv-cell svg { width: 10vmin; height: 5vmin; }
.qv-fingers svg { fill: ${C.white}; }
.qv-tray { position: absolute; top: calc(13vmin + env(safe-area-inset-top)); left: 50%; transform: translateX(-50%);
  display: none; gap: 1vmin; max-width: calc(100vw - 8vmin); align-items: flex-start; }
.qv-col { display: flex; flex-flow: column wrap; gap: 0.5vmin; max-height: 60vmin; }
.qv-tile { position: relative; flex-direction: column; width: 13vmin; height: 13vmin; background: rgba(9,9,10,0.8);
  font-size: max(8px, 1.4vmin); overflow: hidden; white-space: normal; }
.qv-tile svg { width: 11vmin; height: 5.5vmin; }
.qv-row { position: absolute; left: 34vmin; right: 56vmin; bottom: calc(15vmin + env(safe-area-inset-bottom)); display: flex;
  flex-wrap: wrap-reverse; justify-content: center; gap: 1vmin; pointer-events: none; }
.qv-row .qv-tb { position: relative; min-width: 12vmin; height: 9vmin; }
.qv-hint { position: absolute; width: 26vmin; height: 26vmin; border: 1px solid rgba(242,242,242,0.2); border-radius: 50%;
  left: calc(3vmin + env(safe-area-inset-left)); bottom: calc(3vmin + env(safe-area-inset-bottom)); }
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
.qv-touch :is(.hud-hint, .qv-fchint, .qv-keys, .qv-int, .hud-slow .qv-key) { display: none !important; }
.qv-touch .hud-ammo { left: calc(34vmin + env(safe-area-inset-left)); right: auto; text-align: left;
  bottom: calc(3vmin + env(safe-area-inset-bottom)); }
.qv-touch .hud-ammo b { font-size: 22px; }
.qv-touch .hud-xr { left: 3vmin; top: 12vmin; font-size: 10px; }
.qv-touch .hud-xrp { left: 3vmin; top: 16vmin; width: 24vmin; }
.qv-touch .hud-vit { left: 29vmin; top: 16vmin; width: 150px; max-height: calc(100vh - 46vmin); font-size: 10px; }
.qv-touch :is(.hud-stats, .hud-slow) { top: 12vmin; }
.qv-touch .qv-mods { left: 50%; right: auto; top: 13vmin; width: 220px; transform: translateX(-50%); font-size: 11px; }
.qv-touch .qv-teamhud { top: calc(13vmin + env(safe-area-inset-top)); }
.qv-touch .qv-spawnp { bottom: 26vmin; font-size: 11px; }
.qv-pedals .qv-tb[data-k=fire] { right: 3vmin !important; bottom: 34vmin !important; width: 15vmin !important; height: 14vmin !important; }
.qv-pedals .qv-tb[data-k=aim] { right: 20vmin !important; bottom: 35vmin !important; width: 15vmin !important; height: 12vmin !important; }
.qv-pedals .qv-tb[data-k=reload] { right: 37vmin !important; bottom: 36vmin !important; }
.qv-pedals .qv-tb[data-k=use] { bottom: 51vmin !important; }
.qv-pedals .hud-ammo { left: 43vmin; }
`;
