// layout.ts: where the buttons that never move are, in hundredths of the window's shorter side (vmin).

import { t } from '../../core/text';
import { element } from '../elements';

/** Distances from the edges named, then width and height. */
type Place = readonly [
  edges: Partial<Record<'left' | 'right' | 'top' | 'bottom', number>>,
  w: number,
  h: number,
];

const FIXED: Readonly<Record<string, Place>> = {
  menu: [{ left: 3, top: 2.5 }, 12, 9],
  more: [{ right: 3, top: 2.5 }, 12, 9],
  fire: [{ right: 3, bottom: 3 }, 21, 21],
  lfire: [{ left: 3, bottom: 31 }, 13, 13],
  peekL: [{ left: 3, bottom: 46 }, 9.5, 8],
  peekR: [{ left: 13.5, bottom: 46 }, 9.5, 8],
  aim: [{ right: 26, bottom: 5 }, 14, 13],
  reload: [{ right: 42, bottom: 5 }, 12, 10],
  jump: [{ right: 5, bottom: 27 }, 16, 11],
  crouch: [{ right: 26, bottom: 21 }, 14, 10],
  use: [{ right: 5, bottom: 41 }, 16, 10],
  pL: [{ left: 3, bottom: 3 }, 17, 17],
  pR: [{ left: 22, bottom: 3 }, 17, 17],
  pGas: [{ right: 3, bottom: 3 }, 15, 28],
  pBrk: [{ right: 20, bottom: 3 }, 15, 18],
  xray: [{ right: 3, top: 13 }, 16, 8],
  mods: [{ right: 3, top: 22 }, 16, 8],
  slow: [{ right: 3, top: 31 }, 16, 8],
  freeze: [{ right: 3, top: 40 }, 16, 8],
};

export const DRAWER = ['xray', 'mods', 'slow', 'freeze'] as const;
export const PEDALS = ['pL', 'pR', 'pGas', 'pBrk'] as const;

const TEXT: Readonly<Record<string, string>> = {
  pL: '◀',
  pR: '▶',
  pGas: 'tc.gas',
  pBrk: 'tc.brakeRev',
  lfire: 'tc.fire',
};

/** So far from an edge of the window, and clear of its round corners and notches. */
export const inside = (edge: string, vmin: number): string =>
  `calc(${vmin}vmin + env(safe-area-inset-${edge}, 0px))`;

export function buildButtons(): Map<string, HTMLElement> {
  const buttons = new Map<string, HTMLElement>();
  for (const [key, [edges, w, h]] of Object.entries(FIXED)) {
    const name = TEXT[key] ?? `tc.${key}`;
    const el = touchButton(key, name.startsWith('tc.') ? t(name) : name);
    for (const [edge, at] of Object.entries(edges)) {
      el.style.setProperty(edge, inside(edge, at));
    }
    el.style.width = `${w}vmin`;
    el.style.height = `${h}vmin`;
    buttons.set(key, el);
  }
  return buttons;
}

/** Found by its key, whatever of it the finger meets. */
export function touchButton(key: string, text: string): HTMLElement {
  const el = element('div', 'qv-tb', text);
  el.dataset.k = key;
  return el;
}
