// icons.ts: every silhouette of the weapon wheel, in both of its sizes.

import { ICON, NONZERO } from '../../../game/src/ui/wheel/icons';
import type { Show } from '../stage';

/**
 * Width and height in pixels. Both pairs are 2 to 1 like the viewBox of 100 by 50, so the shapes
 * are scaled evenly, by 1.04 and 0.8.
 */
const SIZES = [
  [104, 52],
  [80, 40],
];

export const show: Show = () => {
  const sheet = document.createElement('div');
  sheet.style.cssText =
    'position:fixed;inset:0;background:#09090a;display:flex;flex-wrap:wrap;gap:8px;padding:8px;align-content:flex-start;font:9px monospace;color:#8b8e92';
  for (const [key, d] of Object.entries(ICON)) {
    const cell = document.createElement('div');
    // With evenodd, a part drawn inside another becomes a hole. Icons listed in NONZERO have
    // overlapping parts wound the same way stay filled.
    const rule = NONZERO.has(key) ? 'nonzero' : 'evenodd';
    for (const [w, h] of SIZES) {
      cell.innerHTML += `<svg width="${w}" height="${h}" viewBox="0 0 100 50"><path fill="#f2f2f2" fill-rule="${rule}" d="${d}"/></svg>`;
    }
    cell.append(document.createElement('br'), key);
    sheet.append(cell);
  }
  document.body.append(sheet);
  return {};
};
