// controls.ts: what one turns and presses on the pages of the player's own gear.

import { t } from '../../core/text';
import { button, element } from '../elements';
import { rangeSlider } from '../slider';
import { picture } from './drawings/pen';

/** A tile of a list; `more` stands below in smaller letters. */
export function choice(label: string, chosen: boolean, press: () => void, more = ''): HTMLElement {
  const el = button(chosen ? 'choice chosen' : 'choice', t(label), press);
  if (more) el.append(element('small', '', more));
  return el;
}

export function grid(columns: number, tiles: readonly HTMLElement[]): HTMLElement {
  const el = element('div', 'grid');
  el.style.gridTemplateColumns = `repeat(${columns}, minmax(0, 1fr))`;
  el.append(...tiles);
  return el;
}

/** The way to a page. `look` says whose thing it is, or that it is there. */
export function card(
  icon: string,
  title: string,
  state: string,
  look: string,
  press: () => void,
): HTMLElement {
  const el = button(`thing ${look}`, '', press);
  const face = element('span', 'front');
  face.append(picture(icon, 120, 80), element('b', '', t(title)), element('small', '', t(state)));
  el.append(face);
  return el;
}

export const heading = (key: string) => element('b', 'heading', t(key));

export interface Slider {
  el: HTMLElement;
  /** What it says beside its name. */
  read(text: string): void;
}

/** `move` and `keep` as in `rangeSlider`. */
export function slider(
  key: string,
  label: string,
  value: number,
  move: (value: number) => void,
  { min = 0, max = 1, keep }: { min?: number; max?: number; keep?: () => () => void } = {},
): Slider {
  const el = element('label', 'slider');
  const readout = element('b', '');
  const head = element('div', 'pair');
  head.append(element('span', 'qv-dim', t(label)), readout);
  const input = rangeSlider({ key, min, max, step: 0.01, value }, move, keep);
  el.append(head, input);
  return {
    el,
    read(text) {
      readout.textContent = text;
    },
  };
}
