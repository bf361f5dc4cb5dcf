// bullet-marks.ts: what is drawn over the bullet camera's picture: the bars of a film, flight data, and how to skip it.

import { t } from '../../core/text';
import { C } from '../../ui/theme';
import type { BulletCamState } from './bullet-camera';
import type { ScopeOverlay } from './overlay';
import type { Sniper } from './sniper';

const BAR = 0.085; // of the height
const DATA_FONT = `600 12px ${C.font}`;
const KEY_FONT = `700 13px ${C.font}`;
const KEY_HEIGHT = 22; // px

export function drawBulletMarks(
  pen: CanvasRenderingContext2D,
  { width, height }: ScopeOverlay,
  sn: Sniper,
  { st }: BulletCamState,
): void {
  const bar = Math.round(BAR * height);
  pen.globalAlpha = 1;
  pen.fillStyle = '#000';
  pen.fillRect(0, 0, width, bar);
  pen.fillRect(0, height - bar, width, bar);
  // Flights begin and end with both at zero, so there is no ring until the disc has opened.
  if (sn.maskK > 0.02 && sn._maskR > 0) ringDisc(pen, width, height, sn);
  pen.fillStyle = C.white;
  pen.textAlign = 'left';
  pen.font = DATA_FONT;
  pen.fillText(`${Math.round(st.flown)} M   ${Math.round(st.speed)} M/S`, 24, bar + 26);
  // At a height of 1080 the bar is 92 px, so the key starts 35 px into it. A bar too thin for the
  // key still gets 4 px above it. The white fill and left alignment set above serve this text too.
  offerSkip(pen, width / 2, height - bar + Math.max(4, (bar - KEY_HEIGHT) / 2));
}

function ringDisc(
  pen: CanvasRenderingContext2D,
  width: number,
  height: number,
  { maskK, _maskR, _maskC }: Sniper,
): void {
  pen.globalAlpha = 0.7 * maskK;
  pen.strokeStyle = '#fff';
  pen.lineWidth = 1.2;
  pen.beginPath();
  // In _maskC, -1 is the left or lower edge and 1 the right or upper one. _maskR counts half
  // heights, whatever the width, so the ring stays round: 0.5 is 270 px at a height of 1080.
  pen.arc(((1 + _maskC.x) * width) / 2, ((1 - _maskC.y) * height) / 2, (_maskR * height) / 2, 0, 2 * Math.PI);
  pen.stroke();
  pen.globalAlpha = 1;
}

/** A key in its box, and what it does. */
function offerSkip(pen: CanvasRenderingContext2D, middle: number, top: number): void {
  pen.font = KEY_FONT;
  const key = document.body.classList.contains('qv-touch') ? t('tc.jump') : 'SPACE';
  const box = pen.measureText(key).width + 16;
  // Box, gap and word are centred as one, so KEY_FONT must be set before either text is measured.
  const left = Math.round(middle - (box + 10 + pen.measureText(t('skip')).width) / 2);
  pen.strokeStyle = C.white;
  pen.lineWidth = 1;
  pen.strokeRect(left + 0.5, Math.round(top) + 0.5, box, KEY_HEIGHT);
  pen.fillText(key, left + 8, top + 16);
  pen.fillText(t('skip'), left + box + 10, top + 16);
}
