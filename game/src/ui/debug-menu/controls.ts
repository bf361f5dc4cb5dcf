// controls.ts: what stands at the right of a row of the debug menu, and changes something.

import { button, element } from '../elements';
import { rangeSlider } from '../slider';
import type { ButtonItem, RangeItem, SelectItem, ToggleItem } from './items';

/**
 * The object holds the state, not the button: `isOn` reads it again on each press, so a change
 * made elsewhere is respected by the next press, though the face shows it only then.
 */
export function toggleControl({ obj, key, onChange }: ToggleItem): HTMLElement {
  const isOn = () => Boolean(Reflect.get(obj, key));
  const el = button('', '', () => {
    const on = !isOn();
    Reflect.set(obj, key, on);
    onChange?.(on);
    show();
  });
  const show = () => {
    el.textContent = isOn() ? 'ON' : 'OFF';
    el.classList.toggle('lit', isOn());
  };
  show();
  return el;
}

export function rangeControl(item: RangeItem): HTMLElement {
  // Without a `step`, a range from 0 to 2 moves in steps of 0.02.
  const { obj, key, min, max, step = (max - min) / 100, digits = 3, onChange } = item;
  const el = element('span', 'range');
  const value = Number(Reflect.get(obj, key));
  const shown = element('output', '', figure(value, digits));
  const slider = rangeSlider({ min, max, step, value }, (next) => {
    Reflect.set(obj, key, next);
    shown.textContent = figure(next, digits);
    onChange?.(next);
  });
  el.append(slider, shown);
  return el;
}

/** As many places as fit beside the slider. */
function figure(value: number, digits: number): string {
  // Size goes by magnitude, so signs don't matter: 250.4 reads "250", -12.34 reads "-12.3", and
  // 0.5 with three digits "0.500".
  const size = Math.abs(value);
  if (size >= 100) return value.toFixed(0);
  return value.toFixed(size >= 10 ? 1 : digits);
}

export function buttonControl({ label, text, fn }: ButtonItem, pressed: () => void): HTMLElement {
  return button('', text ?? label, () => {
    // `pressed` comes second, so that what it refreshes already shows what `fn` did.
    fn();
    pressed();
  });
}

export function selectControl({ options, get, set }: SelectItem): HTMLElement {
  const el = document.createElement('select');
  for (const [value, name] of options) {
    const option = document.createElement('option');
    option.value = value;
    option.textContent = name;
    el.append(option);
  }
  // Only once the options are in: a select can't take a value that none of them has.
  el.value = get();
  el.addEventListener('change', () => set(el.value));
  // Browsers also choose by letters: those are for the game
  el.addEventListener('keydown', (event) => {
    // Named keys such as ArrowDown are longer than one character and still work.
    if (event.key.length === 1) event.preventDefault();
  });
  return el;
}
