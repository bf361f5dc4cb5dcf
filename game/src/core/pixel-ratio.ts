// pixel-ratio.ts: how many pixels are rendered for each pixel of the page's layout.

import { S } from './settings';

const WIDEST_RENDER = 7680; // pixels across that supersampling may reach
const SHARP_SHORT_SIDE = 720; // pixels along the window's short side that stay, however slow the device

/** The ratio to render at now. */
export function renderPixelRatio(): number {
  const limit = maxPixelRatio();
  if (!(S.fx.dynPR > 0)) return limit;
  return Math.max(Math.min(limit, sharpFloor()), Math.min(limit, S.fx.dynPR));
}

/** Its upper limit: the screen's own ratio, or beyond it with supersampling. */
export function maxPixelRatio(): number {
  const { pixelRatio, ssaa } = S.fx;
  if (ssaa === 0) return Math.min(screenRatio(), pixelRatio);
  return Math.min(pixelRatio, screenRatio() * ssaa, WIDEST_RENDER / Math.max(1, innerWidth));
}

/** The lowest ratio that dynamic resolution may choose. */
export function sharpFloor(): number {
  const shortSide = Math.max(1, Math.min(innerWidth, innerHeight));
  return Math.min(screenRatio(), Math.max(1, SHARP_SHORT_SIDE / shortSide));
}

function screenRatio(): number {
  return devicePixelRatio || 1;
}
