// slider.ts: the browser's slider for keys, moved by a hand of our own: browsers move it at the first touch of a finger that
// may only want to scroll the page.

import { once } from '../core/once';
import { onDrag } from './drag';
import { addStyles, element } from './elements';

// Whoever gives it another look also says how wide its thumb is
const injectStyles = once(() =>
  addStyles(`
:root { --thumb: 16px; }
.qv-slider { display: flex; cursor: pointer; }
.qv-slider input { flex: 1; min-width: 0; margin: 0; pointer-events: none; }
`),
);

export interface Range {
  min: number;
  max: number;
  step: number;
  value: number;
  key?: string; // by which others find it
}

/**
 * `move` is called at every step. Who changes more than the value with it gives `keep`, which remembers how things are and
 * returns what brings them back.
 */
export function rangeSlider(
  { min, max, step, value, key }: Range,
  move: (value: number) => void,
  keep?: () => () => void,
): HTMLElement {
  injectStyles();
  const el = element('span', 'qv-slider');
  const input = document.createElement('input');
  Object.assign(input, { type: 'range', min, max, step, value });
  if (key) input.dataset.key = key;
  let now = value;
  const tell = (next: number) => {
    now = next;
    move(next);
  };
  input.addEventListener('input', () => tell(input.valueAsNumber));
  input.addEventListener('keydown', (event) => {
    if (event.code.startsWith('Arrow')) event.stopPropagation(); // the game would take them from the slider
  });
  const keepValue = () => {
    const was = now;
    return () => {
      input.value = String(was);
      tell(was);
    };
  };
  onDrag(el, (from) => {
    const { left, width } = input.getBoundingClientRect();
    const thumb = Number.parseFloat(getComputedStyle(input).getPropertyValue('--thumb'));
    const run = width * (1 - thumb / input.offsetWidth); // px from one end to the other
    const valueAt = (x: number) => min + ((x - left - (width - run) / 2) / run) * (max - min);
    const aside = valueAt(from) - input.valueAsNumber;
    // Taken by its thumb, it stays until the pointer moves
    const grip = Math.abs(aside) * run <= ((width - run) / 2) * (max - min) ? aside : 0;
    const to = (x: number) => {
      const was = input.valueAsNumber;
      input.value = String(valueAt(x) - grip);
      if (input.valueAsNumber !== was) tell(input.valueAsNumber);
    };
    return { to, undo: (keep ?? keepValue)() };
  });
  el.addEventListener('click', () => input.focus({ preventScroll: true })); // from now on keys move it
  el.append(input);
  return el;
}
