// masks.ts: the inspector's five bars. Each hides one kind of thing on its left, as if it were wiped away.

import { clamp01 } from '../../core/maths';
import { t } from '../../core/text';
import { element } from '../elements';
import type { Figure } from './figure';
import type { XRayPanel } from './panel';

export interface MaskBar {
  readonly key: string;
  readonly el: HTMLElement;
  readonly name: HTMLElement;
  f: number; // how far it is across the view, 0..1; 0 hides nothing
}

/** In the order of MASKS. */
export const MASK = { BONE: 0, ORGAN: 1, VESSEL: 2, INTACT: 3, TRACKS: 4 } as const;
const MASKS = ['bone', 'organ', 'vessel', 'intact', 'chan'];

const FIRST_LABEL = 8; // px from the top
const LABELS = 30; // px between two
const FLIPS = 0.75; // of the view, from where a label stands on its bar's left
const UNTOUCHED = 0.002;

export function createMasks(view: HTMLElement): MaskBar[] {
  const layer = element('div', 'xrb-masks');
  view.append(layer);
  return MASKS.map((key, i) => {
    const el = element('div', 'xrb-mask');
    const name = element('span', '');
    const label = element('label', '');
    label.style.top = `calc(${FIRST_LABEL + i * LABELS}px * var(--qv-size))`;
    label.append(element('i', ''), name, element('small', '', '‹ ›'));
    el.append(label);
    layer.append(el);
    const bar: MaskBar = { key, el, name, f: 0 };
    letDrag(bar, view);
    return bar;
  });
}

/** Puts every bar where it was left, and names it. */
export function placeMasks(masks: readonly MaskBar[]): void {
  for (const bar of masks) {
    place(bar);
    const name = t(`xr.mask.${bar.key}`);
    if (name !== bar.name.textContent) bar.name.textContent = name;
  }
}

function place({ el, f }: MaskBar): void {
  el.style.left = `${(100 * f).toFixed(3)}%`;
  el.classList.toggle('far', f > FLIPS);
}

function letDrag(bar: MaskBar, view: HTMLElement): void {
  const { el } = bar;
  let held = -1; // pointer
  const stop = () => {
    held = -1;
    el.classList.remove('on');
  };
  el.addEventListener('pointerdown', (e) => {
    e.preventDefault();
    e.stopPropagation(); // the body must not turn
    held = e.pointerId;
    el.setPointerCapture(held);
    el.classList.add('on');
  });
  el.addEventListener('pointermove', (e) => {
    if (e.pointerId !== held) return;
    e.stopPropagation();
    const letGo = e.pointerType === 'mouse' && (e.buttons & 1) === 0; // outside the window, where nobody told us
    if (letGo) {
      stop();
      return;
    }
    const { left, width } = view.getBoundingClientRect();
    bar.f = clamp01((e.clientX - left) / width);
    place(bar);
  });
  for (const end of ['pointerup', 'pointercancel', 'lostpointercapture'] as const)
    el.addEventListener(end, stop);
  window.addEventListener('blur', stop);
}

/** Tells the materials what to leave out, in device pixels. `x` and `width`: of the view, in px of the page. */
export function sendMasks(
  { inspected, masks, chanMask }: XRayPanel,
  { mask }: Figure['mats'],
  x: number,
  width: number,
  pixelRatio: number,
): void {
  const at = (i: number) => {
    const { f } = masks[i];
    return inspected && f > UNTOUCHED ? (x + f * width) * pixelRatio : -1;
  };
  mask?.uMaskA.value.set(at(MASK.BONE), at(MASK.ORGAN), at(MASK.VESSEL), at(MASK.INTACT));
  chanMask.value = at(MASK.TRACKS);
}
