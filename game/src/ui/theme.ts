// theme.ts: the look of the whole interface: flat solid colours, square corners, one monospaced font.

/** The palette, as CSS colours for markup and canvases alike. */
export const C = {
  red: '#c8141e', // current selection, key badges, warnings
  redDim: '#6e0c12', // selected swatches, inside of hovered buttons
  orange: '#d9731a', // selection of things from mod packs
  custom: '#7cc6ee', // selection of things the player made, with black text on it
  lockGreen: '#3fd24c', // missile lock frame before acquisition; then orange, then red
  black: 'rgba(9,9,10,0.9)', // panels
  blackSolid: '#09090a', // solid panels, text on light ground
  white: '#f2f2f2', // main text, dividers
  grey: '#8b8e92', // secondary text
  line: 'rgba(242,242,242,0.16)', // thin separators and frames
  catCustom: 'rgba(111,183,255,0.5)', // frames of player-made categories
  catMod: 'rgba(255,162,111,0.5)', // frames of mod categories
  modio: '#1f5fd1', // the mod service's button and screen
  font: 'ui-monospace,SFMono-Regular,Menlo,Consolas,monospace',
} as const;

/** A rule that cuts off two corners, `cut` px of them. */
export const chamfer = (cut: number): string =>
  `clip-path: polygon(${cut}px 0, 100% 0, 100% calc(100% - ${cut}px), calc(100% - ${cut}px) 100%, 0 100%, 0 ${cut}px);`;

// Beside a tall picture, letters of 11 px are lost.
const SHARED_CLASSES = `
:root { --qv-size: 1 }
@media (min-height: 1000px) { :root { --qv-size: 1.25 } }
@media (min-height: 1400px) { :root { --qv-size: 1.6 } }
.qv-grows { zoom: var(--qv-size); }
.qv-panel {
  background: ${C.black}; color: ${C.white}; font: 12px/1.45 ${C.font};
  border-left: 3px solid ${C.red}; text-shadow: none;
}
.qv-key {
  display: inline-block; min-width: 18px; padding: 1px 5px; margin-right: 8px;
  background: ${C.red}; color: ${C.white}; font-weight: bold; text-align: center; letter-spacing: 0;
}
.qv-label { letter-spacing: 0.12em; text-transform: uppercase; }
.qv-dim { color: ${C.grey}; }
`;

let injected = false;

/** Adds the classes that panels share to the page. Every panel calls it before it uses them. */
export function injectTheme(): void {
  if (injected) return;
  injected = true;
  const style = document.createElement('style');
  style.textContent = SHARED_CLASSES;
  document.head.append(style);
}
